#include "collectors/zol-runlog.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <string_view>
#include <vector>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exception.h"
#include "library/base/zol-filelogwriter.h"

namespace {

constexpr char SOURCE[] = "zol-runlog";

// What the log's stream has written.
char* kept = nullptr;
std::size_t keptLength = 0;

// "PXL9080E "
bool isIdentifier(const char* line) {
    return std::strncmp(line, "PXL", 3) == 0 && std::strspn(line + 3, "0123456789") == 4 &&
           std::isupper(static_cast<unsigned char>(line[7])) && line[8] == ' ';
}

// A message goes from an identifier at the start of a line to the next one.
std::vector<ZOL_MsgString> messagesIn(const ZOL_CString& log) {
    std::vector<ZOL_CString> texts;
    std::string_view rest(log.data(), log.length());
    while (!rest.empty()) {
        const std::size_t size = std::min(rest.find('\n'), rest.size() - 1) + 1;
        if (isIdentifier(rest.data()))
            texts.emplace_back();
        if (!texts.empty())
            texts.back().append(ZOL_CString(rest.data(), size));
        rest.remove_prefix(size);
    }
    std::vector<ZOL_MsgString> messages;
    for (const ZOL_CString& text : texts)
        messages.emplace_back(ZOL_MsgString::NON_CATALOGED_ID,
                              ZOL_WString(text, ZOL_WString::ascii));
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

void ZOL_passOnRunLog(const ZOL_CString& log) {
    for (const ZOL_MsgString& message : messagesIn(log))
        ZOL_DefaultLog::writeMessage(message);
}

void ZOL_raiseFailureOf(const ZOL_CString& log) {
    std::vector<ZOL_MsgString> messages = messagesIn(log);
    if (messages.empty())
        return;
    const ZOL_Exception failure(messages.back());
    messages.pop_back();
    for (const ZOL_MsgString& message : messages)
        ZOL_DefaultLog::writeMessage(message);
    throw failure;
}

void ZOL_passOnRunLog(const ZOL_CString& log, int returnCode, const ZOL_RunLogFrame& frame) {
    if (!log.isNull()) {
        ZOL_DefaultLog::writeMessage(frame.starts[std::clamp(returnCode, 0, 2)]);
        ZOL_DefaultLog::writeMessage(frame.end);
    } else if (returnCode > 1) {
        throw ZOL_Exception(SOURCE, __LINE__);
    }
}
