/*
 * Collects the messages of a run in memory, and takes the text of such a log apart again in the
 * run that receives it. ZOL_keepRunLog() must come before the messages that ZOL_runLog() is to
 * return. The reading side relies on nextMessage(): a message reaches from one identifier at the
 * start of a line to the next, so lines without one belong to the message above.
 */
#include "run/zol-runlog.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <string_view>
#include <vector>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exception.h"
#include "library/system/zol-filelogwriter.h"

namespace {

constexpr char SOURCE[] = "zol-runlog";

// What the log's stream has written.
char* kept = nullptr;
// The stream sets this and the pointer anew when it is flushed or closed, and the buffer may move,
// so neither should be remembered elsewhere.
std::size_t keptLength = 0;

// "PXL9080E "
bool isIdentifier(const char* line) {
    // The tests stop at the first mismatch, so a short text is not read beyond its terminating
    // zero.
    return std::strncmp(line, "PXL", 3) == 0 && std::strspn(line + 3, "0123456789") == 4 &&
           std::isupper(static_cast<unsigned char>(line[7])) && line[8] == ' ';
}

// Where the next line that begins with an identifier starts, or the end.
std::size_t nextMessage(std::string_view log, std::size_t line) {
    while (line < log.size() && !isIdentifier(log.data() + line))
        line = std::min(log.find('\n', line), log.size() - 1) + 1;
    return line;
}

std::vector<ZOL_MsgString> messagesIn(const ZOL_CString& text) {
    const std::string_view log(text.data(), text.length());
    std::vector<ZOL_MsgString> messages;
    for (std::size_t start = nextMessage(log, 0); start < log.size();) {
        // The search starts at the line end, not at the identifier, so it cannot find the same
        // message again.
        const std::size_t end = nextMessage(log, log.find('\n', start));
        messages.emplace_back(ZOL_MsgString::NON_CATALOGED_ID,
                              ZOL_WString(text(start, end - start), ZOL_WString::ascii));
        start = end;
    }
    return messages;
}

}  // namespace

void ZOL_keepRunLog() {
    ZOL_DefaultLog::addToDefault(
        new ZOL_FileLogWriter(L"PXL", 4, ::open_memstream(&kept, &keptLength), nullptr));
}

ZOL_CString ZOL_runLog() {
    return ZOL_CString(kept, keptLength);
}

ZOL_CString ZOL_runLogIn(const ZOL_CString& output) {
    return output(nextMessage({output.data(), output.length()}, 0));
}

void ZOL_passOnRunLog(const ZOL_CString& log) {
    for (const ZOL_MsgString& message : messagesIn(log))
        ZOL_DefaultLog::writeMessage(message);
}

void ZOL_raiseFailureOf(const ZOL_CString& log) {
    std::vector<ZOL_MsgString> messages = messagesIn(log);
    if (messages.empty())
        return;
    // Made before pop_back() destroys the message. It is not written here, since the exception
    // carries it.
    const ZOL_Exception failure(messages.back());
    messages.pop_back();
    for (const ZOL_MsgString& message : messages)
        ZOL_DefaultLog::writeMessage(message);
    throw failure;
}

void ZOL_passOnRunLog(const ZOL_CString& log, int returnCode, const ZOL_RunLogFrame& frame) {
    if (!log.isNull()) {
        ZOL_DefaultLog::writeMessage(returnCode == 0   ? frame.success
                                     : returnCode == 1 ? frame.warnings
                                                       : frame.errors);
        ZOL_DefaultLog::writeMessage(frame.end);
    } else if (returnCode > 1) {
        throw ZOL_Exception(SOURCE, __LINE__);
    }
}
