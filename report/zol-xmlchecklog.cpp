#include "report/zol-xmlchecklog.h"

#include <algorithm>
#include <iterator>

#include "report/zol-preregcheckxmllogwriter.h"

namespace {

using Writer = ZOL_PreRegCheckXmlLogWriter;

const std::string START = std::string("<") + Writer::EL_CHECK_START + " ";
const std::string END = std::string("</") + Writer::EL_CHECK_START + ">";

bool startsWith(std::string_view text, std::string_view start) {
    return text.substr(0, start.length()) == start;
}

bool startsWithReference(std::string_view text) {
    constexpr std::string_view NAMED[] = {"&amp;", "&lt;", "&gt;", "&quot;"};
    if (startsWith(text, "&#")) {
        const std::size_t end = text.find_first_not_of("0123456789", 2);
        return end > 2 && end < text.length() && text[end] == ';';
    }
    return std::any_of(std::begin(NAMED), std::end(NAMED),
                       [&](std::string_view name) { return startsWith(text, name); });
}

void append(std::string& document, std::string_view text) {
    for (std::size_t next; (next = text.find('&')) != text.npos; text.remove_prefix(next + 1)) {
        document += text.substr(0, next);
        document += startsWithReference(text.substr(next)) ? "&" : "&amp;";
    }
    document += text;
}

// The end tags that a broken check lacks. Its texts hold no "<".
std::string missingTags(std::string_view check) {
    if (!startsWith(check, START) || check.find(END) != check.npos)
        return "";
    const std::string_view last = check.substr(check.rfind('<') + 1);
    if (last[0] == '/' || startsWith(last, Writer::EL_CHECK_START))
        return END + "\n";
    return "</" + std::string(last.substr(0, last.find(' '))) + ">\n" + END + "\n";
}

void appendCheck(std::string& document, std::string_view check) {
    const std::size_t lastTag = check.rfind('<');
    if (lastTag != check.npos && check.find('>', lastTag) == check.npos)
        check = check.substr(0, lastTag);
    append(document, check);
    document += missingTags(check);
}

}  // namespace

std::string ZOL_makeDocument(std::string_view log) {
    const std::string root = Writer::EL_CHECK_ROOT;
    std::string document = std::string(ZOL_XML_DECLARATION) + "\n<" + root + ">\n";
    document.reserve(log.length() + log.length() / 8);
    for (std::size_t start = 0; start < log.length();) {
        const std::size_t next = std::min(log.find(START, start + 1), log.length());
        appendCheck(document, log.substr(start, next - start));
        start = next;
    }
    return document + "</" + root + ">\n";
}
