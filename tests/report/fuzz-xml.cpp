// Feeds random texts to the XML parser, as they are and as the content of an XML check log.
// Whatever the text, the parser answers with a document, which it can read again once it is
// written, or with its exception.
//
// tests/fuzz.h tells how to build and run it, with -max_len=5000.
#include <string_view>

#include "report/xml/zol-ilvo.h"
#include "report/zol-xmlchecklog.h"

namespace {

void parse(const std::string& text) {
    Ilvo::cXML_Utility document(Ilvo::READ);
    try {
        document.ParseString(text);
    } catch (const cTextException&) {
        return;
    }
    std::string written;
    document.SaveToString(written);
    // A reference to the character 0 ends what is written.
    if (written.find('\0') == written.npos)
        document.ParseString(written);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t count) {
    const std::string_view text(bytes, count);
    parse(std::string(text));
    parse("<?xml ?>" + std::string(text));
    parse(ZOL_makeDocument(text));
    return 0;
}
