// Formatting and writing: lines, which have a prefix, and pieces, which have none.
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <string>

#include "cu/date.h"
#include "cu/errno-guard.h"
#include "cu/format.h"
#include "cu/text.h"
#include "cu/wide.h"
#include "unx/psthread.h"
#include "unx/stream.h"
#include "ut/trace-output.h"
#include "ut/trace.h"

namespace {

constexpr std::size_t LINE_SIZE = 17469;

// The same for every client that has no threads of its own kind.
constexpr char PLAIN_THREAD[] = "       ";

const struct {
    const char* tag;
    const char* threadWord;
} CLIENTS[] = {
    {"[ctCLBackup  ]", PLAIN_THREAD}, {"[ctCLAdmin   ]", PLAIN_THREAD},
    {"[ctGUIBackup ]", PLAIN_THREAD}, {"[ctODBCDriver]", PLAIN_THREAD},
    {"[ctCLAPI     ]", PLAIN_THREAD}, {"[ctCLSpaceMGT]", PLAIN_THREAD},
    {"[ctDICAD     ]", "CAD    "},    {"[ctDIWebClien]", "Agent  "},
    {"[ctJBBDaemon ]", PLAIN_THREAD}, {"[ctUtlAppl   ]", PLAIN_THREAD},
    {"[ctCLUtlAppl ]", PLAIN_THREAD}, {"[ctGUIUtlAppl]", PLAIN_THREAD},
    {"[ctDIJavaGUI ]", "Agent  "},    {"[ctUnkown    ]", PLAIN_THREAD},
};

const auto& client() {
    const std::size_t type = static_cast<std::size_t>(traceObj->clientType);
    return CLIENTS[std::min(type, std::size(CLIENTS) - 1)];
}

int writeToConsole(const char* text) {
    return traceObj->consoleRoutine(TR_CONSOLE_TEXT, text, traceObj->consoleData);
}

void giveUp(const std::string& reason) {
    const std::string name = traceObj->activeName;
    trReset(1);
    tellUser("Unable to write to trace file %s%s. Tracing disabled.\n", name.c_str(),
             reason.c_str());
}

bool isSilenced() {
    return isConsole(traceObj->output) && !traceObj->consoleAllowed;
}

// The parts of a line's prefix, as the classes with these roles ask for them.
class LinePrefix {
public:
    LinePrefix() {
        if (TR_TIMESTAMP)
            appendTime();
        if (TR_PID)
            append("[%.6u] ", static_cast<unsigned int>(getpid()));
        if (TR_TID && traceObj->threadTag)
            appendThread();
        if (TR_CLIENTTYPE)
            append("%s", client().tag);
        if (TR_TIMESTAMP || TR_PID || TR_TID)
            append(": ");
    }

    const char* text() const { return prefix; }
    // A line of its own ahead of the first line of a thread; empty for any other.
    const char* threadHeader() const { return header; }

private:
    void append(const char* format, ...) __attribute__((format(printf, 2, 3))) {
        const std::size_t length = std::strlen(prefix);
        std::va_list args;
        va_start(args, format);
        std::vsnprintf(prefix + length, sizeof prefix - length, format, args);
        va_end(args);
    }
    void appendTime() {
        nfDate now;
        std::int64_t microseconds;
        char date[16];
        char time[16];
        GetTimeOfDay(&now, &microseconds);
        dateFmt(&now, date, time);
        append("%s %s.%03d ", date, time, static_cast<int>(microseconds / 1000));
    }
    void appendThread() {
        char tag[32] = "";
        traceObj->threadTag(header, tag);
        append("%s", tag);
    }

    char prefix[128] = "";
    char header[128] = "";
};

int appendText(char* line, const char* format, std::va_list args) {
    const std::size_t length = std::strlen(line);
    return std::vsnprintf(line + length, LINE_SIZE - length, format, args);
}

int appendText(char* line, const wchar_t* format, std::va_list args) {
    const std::wstring text = vformatText(format, args);
    StrnCat(line, narrowAnyway(text).c_str(), LINE_SIZE - 1 - std::strlen(line));
    return static_cast<int>(text.size());
}

template <typename Char>
int printLine(const char* file, unsigned int line, const Char* format, std::va_list args) {
    if (!trCanOutPut())
        return 0;
    const ErrnoGuard keepErrno;
    char text[LINE_SIZE];
    *text = '\0';
    if (TR_PREFIX)
        std::snprintf(text, sizeof text, "%-20s(%4u): ", file, line);
    const int length = appendText(text, format, args);
    trOutTSTrMessage(text);
    return length;
}

template <typename Char>
void printPiece(const Char* format, std::va_list args) {
    if (!trCanOutPut())
        return;
    const ErrnoGuard keepErrno;
    char text[LINE_SIZE];
    *text = '\0';
    appendText(text, format, args);
    trOutTrMessage(text);
}

// One line of a dump: the bytes in hexadecimal, and behind them as characters.
std::string dumpLine(const unsigned char* bytes, std::size_t length, std::size_t width) {
    std::string text;
    std::string characters;
    for (std::size_t at = 0; at < length; ++at) {
        text += formatText("%02X ", bytes[at]);
        const char character = static_cast<char>(bytes[at]);
        characters += IsGraph(character) ? character : '.';
    }
    text.append(3 * (width - length) + 4, ' ');
    return text + characters;
}

}  // namespace

int trOutTSTrMessage(const char* line) {
    if (!traceObj->output)
        return 0;
    const ErrnoGuard keepErrno;
    const LinePrefix prefix;
    if (*prefix.threadHeader())
        trOutTrMessage(prefix.threadHeader());
    if (traceObj->consoleMode)
        return writeToConsole(line);
    if (isSilenced())
        return 0;
    const int written = writeToTrace(prefix.text(), line);
    if (written < 0)
        giveUp("");
    return written;
}

int trOutTrMessage(const char* piece) {
    if (!traceObj->output)
        return 0;
    const ErrnoGuard keepErrno;
    if (traceObj->consoleMode) {
        writeToConsole(piece);
        return 0;
    }
    if (isSilenced())
        return 0;
    const int written = writeToTrace("", piece);
    if (written < 0)
        giveUp(formatText(" error is (%d) %s", errno, std::strerror(errno)));
    return written;
}

int trVPrintf(const char* file, unsigned int line, const char* format, std::va_list args) {
    return printLine(file, line, format, args);
}

int trVPrintf(const char* file, unsigned int line, const wchar_t* format, std::va_list args) {
    return printLine(file, line, format, args);
}

template <>
void TRACE_VA<char>(unsigned char flag, const char* file, unsigned int line, const char* format,
                    ...) {
    if (!flag)
        return;
    const ErrnoGuard keepErrno;
    std::va_list args;
    va_start(args, format);
    trVPrintf(file, line, format, args);
    va_end(args);
}

int trPrintf(const char* file, unsigned int line, const char* format, ...) {
    std::va_list args;
    va_start(args, format);
    const int length = printLine(file, line, format, args);
    va_end(args);
    return length;
}

int trPrintf(const char* file, unsigned int line, const wchar_t* format, ...) {
    std::va_list args;
    va_start(args, format);
    const int length = printLine(file, line, format, args);
    va_end(args);
    return length;
}

void trPrint(const char* format, ...) {
    std::va_list args;
    va_start(args, format);
    printPiece(format, args);
    va_end(args);
}

void trPrint(const wchar_t* format, ...) {
    std::va_list args;
    va_start(args, format);
    printPiece(format, args);
    va_end(args);
}

void trPrintFormattedDump(const void* address, std::size_t length, unsigned char bytesPerLine) {
    if (!trCanOutPut())
        return;
    const auto* const bytes = static_cast<const unsigned char*>(address);
    const std::size_t width = std::max<std::size_t>(bytesPerLine, 1);
    std::string dump = formatText("\nDumping Memory Range %p - %p (%zu Bytes)\n\n\n\n%p: ", address,
                                  bytes + length, length, address);
    for (std::size_t at = 0; at < length; at += width) {
        if (at > 0)
            dump +=
                formatText("\n%08X: ",
                           static_cast<unsigned int>(reinterpret_cast<std::uintptr_t>(bytes + at)));
        dump += dumpLine(bytes + at, std::min(width, length - at), width);
        trOutTrMessage(dump.c_str());
        dump.clear();
    }
    trOutTrMessage((dump + "\n\n").c_str());
}

void trPrintStr(const char* bytes, std::size_t length, CharForm form) {
    if (length == 0 || !trCanOutPut())
        return;
    std::string text(bytesTextSize(length, form), '\0');
    PrintStrToBuf(text.data(), bytes, length, form);
    trOutTrMessage(text.c_str());
}

// The threads have no names here, so each is a new one.
void trTIDProc(char* header, char* tag) {
    const unsigned long thread = psThreadSelf();
    *header = '\0';
    if (thread != traceObj->lastThread) {
        traceObj->lastThread = thread;
        std::sprintf(header, "\n%32s thread %s%2d================>\n", "New", client().threadWord,
                     0);
    }
    std::sprintf(tag, "[%u] ", static_cast<unsigned int>(thread));
}
