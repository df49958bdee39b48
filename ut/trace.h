// The common layer's own trace: one line per statement into a file, standard output, standard error
// or a console routine, when the statement's trace class is on (ut/trace-classes.h). Most of it is
// there for the product's other programs.
//
// Code traces with TRACE(TR_NLS, "Severity is %d\n", severity). Without a trace object, and the
// checker creates none, nothing is written. A trace file can be bounded: it then wraps in place or
// goes on in a ring of numbered segment files.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdio>
#include <string>

#include "cu/clitype.h"
#include "cu/parse.h"
#include "ut/trace-classes.h"

// One trace line from a file that has its SOURCE constant. The condition is a flag or several,
// as in TRACE(TR_FILEOPS || TR_ERROR, ...).
#define TRACE(condition, ...) \
    ((condition) ? TRACE_VA<char>(1, SOURCE, __LINE__, __VA_ARGS__) : static_cast<void>(0))

// The formatted length, 0 when nothing can be written. The text brings its own line end.
int trPrintf(const char* file, unsigned int line, const char* format, ...)
    __attribute__((format(printf, 3, 4)));
int trPrintf(const char* file, unsigned int line, const wchar_t* format, ...);
int trVPrintf(const char* file, unsigned int line, const char* format, std::va_list args);
int trVPrintf(const char* file, unsigned int line, const wchar_t* format, std::va_list args);

// A trace line when the flag's value is not 0; errno stays as it is.
template <typename Char>
void TRACE_VA(unsigned char flag, const char* file, unsigned int line, const Char* format, ...);
template <>
void TRACE_VA<char>(unsigned char flag, const char* file, unsigned int line, const char* format,
                    ...) __attribute__((format(printf, 4, 5)));

// What the console routine is asked to do: 0 from it accepts the opening.
enum trConsoleMsg_t : int { TR_CONSOLE_OPEN = 0, TR_CONSOLE_TEXT = 1, TR_CONSOLE_CLOSE = 2 };
using trConsole_t = int (*)(trConsoleMsg_t code, const char* text, void* userData);
// Fills the header line for a thread that did not write the last line, and the tag of every line.
using trThreadTag_t = void (*)(char* header, char* tag);

// What bounds a trace of several files: name.1, name.2 and so on, used in a ring.
struct TraceSegments {
    static constexpr unsigned int UNBOUNDED = 4294967295;

    unsigned int size = 0;      // MB; 0 for no segments
    unsigned int lastSize = 0;  // of the last segment, which takes what is left of the maximum
    unsigned int count = 0;     // 0 or 1 for a single file
    unsigned int current = 1;
};

struct TraceObject {
    cliType_t clientType = 0;
    unsigned long lastThread = 0;  // wrote the last line
    trThreadTag_t threadTag = nullptr;

    std::FILE* output = nullptr;      // owned unless it is standard output or standard error
    std::FILE* errorRoute = nullptr;  // catalogue messages are copied here as well
    std::string configuredName;       // as it was first given
    std::string activeName;           // with the segment's number, or STDOUT, STDERR, CONSOLE
    std::string errorProgram;

    // Of the open file. The settings below are for the next one.
    bool outputWraps = false;
    long wrapStart = 0;
    long nextWrite = 0;

    unsigned int maxSize = 0;  // MB; 0 for no limit
    bool wrapping = false;
    bool limitsSet = false;
    TraceSegments segments;

    bool begun = false;
    bool tracingOn = false;
    bool commTracing = false;
    bool firstEnablePending = true;
    bool consoleAllowed = true;  // standard output and standard error too

    bool consoleMode = false;
    trConsole_t consoleRoutine = nullptr;
    void* consoleData = nullptr;
};

// Null until new_TraceObject has run, and after delete_TraceObject. Then only trCanOutPut, trClose
// and the functions that format may be called.
extern TraceObject* traceObj;

int new_TraceObject(cliType_t clientType, unsigned long lastThread, trThreadTag_t threadTag);
void delete_TraceObject();

// Opens the output: a file name, STDOUT, STDERR or CONSOLE.
int trBegin(const char* name, int announce);
void trClose(int reset);
void trReset(int close);

int trSetTraceFileNameNoLink(const char* name);
int trSetTraceFileName(const char* name);
const char* trGetTraceFileName();
int trSetMaxTraceSize(unsigned int megabytes);
int trSetMaxTraceSegSize(unsigned int megabytes);

void trStartTracing();
void trStopTracing();
int trGetTraceState();
int trIsStarted();
int trTraceIsRunning();
int trIsCommTracingEnabled();
int trCanOutPut();
void trSetNoStdout();
void trInstallConsoleCallback(trConsole_t routine, void* userData);
void trSetErrorProg(const char* text);
const char* trGetErrorProg();
std::FILE* trRouteErrToFile(std::FILE* stream);

// A piece: written as it stands, without the prefix of a line.
void trPrint(const char* format, ...) __attribute__((format(printf, 1, 2)));
void trPrint(const wchar_t* format, ...);
int trOutTSTrMessage(const char* line);
int trOutTrMessage(const char* piece);
void trPrintFormattedDump(const void* address, std::size_t length, unsigned char bytesPerLine);
void trPrintStr(const char* bytes, std::size_t length, CharForm form);
void trTIDProc(char* header, char* tag);

// The steps of every write to a wrapping file.
void SetNextWrite(std::FILE* stream);
void ckwrap(std::size_t length);
