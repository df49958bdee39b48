// Writes messages where they are kept: into the error log and the schedule log (ut/logutils.h),
// into a caller's event buffer, and into the trace.
//
// Before the logs are open nothing is written. Messages of severity W and above count as severe:
// those are logged without being asked. Every function leaves errno as it found it.
#pragma once

#include <cstdarg>
#include <cstdint>

#include "cu/date.h"

// 1 while the process runs scheduled work; printed messages then go to the schedule log as well.
extern int ScheduleMode;

// An event record, owned by the caller. The first four fields are filled here.
struct eventLog_t {
    std::uint16_t number;  // set by the caller
    std::uint16_t textLength;
    std::uint8_t type;
    std::uint8_t insertCount;
    std::uint8_t flags;
};

enum eventFlags_t : std::uint8_t {
    EVENT_ADD_NEWLINE = 0x01,
    EVENT_TO_STDOUT = 0x02,
    EVENT_TO_ERROR_LOG = 0x04,
    EVENT_WITH_ITEMS = 0x08,
    EVENT_TO_OUTPUT_ROUTINE = 0x20,
    EVENT_NOT_TO_SCHEDULE_LOG = 0x40,
};

// One dated record of the error log. The characters written; 0 while logging is off.
int LogMsg(const char* text);
int LogMsg(const wchar_t* text);
// The schedule log joins the pieces of a line under one date.
int LogSchedMsg(const char* text);
int LogSchedMsg(const wchar_t* text);
int LogAuditMsg(const char* text);
int LogAuditMsg(const wchar_t* text);
void SetMsgLoggingMode(int mode);
// What the console shows in front of a severe message: the time that it has in the error log, so
// that both can be laid side by side.
nfDate timeOfMessage() __attribute__((visibility("hidden")));

// Format a catalogue message into a new text, which the caller releases with free, and log it when
// it is severe. The first returns the text, the others its length.
char* nlLogMessage(char*& text, int number, ...);
wchar_t* nlLogMessage(wchar_t*& text, int number, ...);
int nlLogsprintf(char*& text, int number, ...);
int nlLogsprintf(wchar_t*& text, int number, ...);
int nlLogvsprintf(char*& text, int number, std::va_list args);
int nlLogvsprintf(wchar_t*& text, int number, std::va_list args);

// Writes an event's items and text into the buffer and wherever its flags ask. The bytes used in
// the buffer; 0 on failure, also when they do not fit.
std::uint16_t nlLogPrintf(eventLog_t* event, char* buffer, std::uint16_t available,
                          std::va_list args);

// Trace a catalogue message; the second also logs it. A class is given by its flag's value.
int trNlsPrintf(const char* file, unsigned int line, int number, ...);
int trNlsLogPrintf(const char* file, unsigned int line, unsigned char traceClass, int number, ...);

// Traces and logs a free text that tells what went wrong inside the program.
int trLogDiagMsg(const char* file, unsigned int line, unsigned char traceClass, const char* format,
                 ...) __attribute__((format(printf, 4, 5)));
int trLogDiagMsg(const char* file, unsigned int line, unsigned char traceClass,
                 const wchar_t* format, ...);

// Our own lookups are compared with the catalogue (messages/lookup.h). Only the files that define
// these functions leave that out.
#ifdef COMPARED_LOOKUPS
#include "messages/lookup.h"

#define nlLogMessage(text, number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), nlLogMessage(text, number, ##__VA_ARGS__))
#define nlLogsprintf(text, number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), nlLogsprintf(text, number, ##__VA_ARGS__))
#define trNlsPrintf(file, line, number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), trNlsPrintf(file, line, number, ##__VA_ARGS__))
#define trNlsLogPrintf(file, line, traceClass, number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__),                  \
     trNlsLogPrintf(file, line, traceClass, number, ##__VA_ARGS__))
#endif
