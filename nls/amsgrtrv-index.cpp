// The binary message repository, an older form of the catalogues: a table of 16-bit indexes by
// message number.
#include "cu/bytes.h"
#include "cu/format.h"
#include "nls/amsgrtrv.h"
#include "ut/globalrc.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "nls/amsgrtrv";
constexpr long INDEX_TABLE = 64;
constexpr int INTERNAL_ERROR = 9999;

// Sends the text to the error output, sets the return code if there is a gRC to hold it, and
// traces the text.
void reportFailure(const std::string& text) {
    msgOut(NLS_E, text.c_str());
    if (gRC)
        gRC->set(INTERNAL_ERROR);
    TRACE(TR_NLS, "%s", text.c_str());
}

}  // namespace

unsigned int nlsObject_t::ReadIndex(unsigned int number, int secondFile) {
    const CatalogueHold hold;
    // Both members may now hold the same handle, which is why termMsgSys compares them before
    // closing.
    if (!repositoryFile)
        repositoryFile = secondRepositoryFile;
    std::FILE* const file = secondFile ? secondRepositoryFile : repositoryFile;
    // Entries are two bytes wide and numbered from 1: message 1 is at offset 64, message 10 at 64
    // + 2 * 9 = 82.
    const long offset = INDEX_TABLE + 2 * (static_cast<long>(number) - 1);
    TRACE(TR_NLS, "ReadIndex: msgNum %u indexOffset = %ld\n", number, offset);

    unsigned char bytes[2];
    // A missing file, a failed seek and a short read all end in the same report and a result of 0.
    if (!file || std::fseek(file, offset, SEEK_SET) != 0 ||
        std::fread(bytes, sizeof bytes, 1, file) != 1) {
        reportFailure(
            formatText("TLV0105E Error trying to read index for message %u from repository '%s'.\n",
                       number, repository.c_str()));
        return 0;
    }
    const unsigned int index = GetTwo(bytes);
    TRACE(TR_NLS, "ReadIndex: msgIndex = %u\n", index);
    // An index of 0 marks a message without an entry. It is reported and still returned, so
    // callers see 0 for this case as well as for a failed read.
    if (index == 0) {
        const std::string text =
            formatText("TLV0106E Message index not found for message %u.\n", number);
        LogMsg(text.c_str());
        reportFailure(text);
    }
    return index;
}
