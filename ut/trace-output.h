// What the sources of ut/trace.h share.
#pragma once

#include "unx/psmutex.h"

#pragma GCC visibility push(hidden)

// Holds the trace while its output is opened, changed or written to. Recursive, since a full
// segment is closed and the next one opened in the middle of a line.
class TraceLock : psMutexHold {
public:
    TraceLock();
};

// Prints on standard output, unless the program keeps that for itself.
void tellUser(const char* format, ...) __attribute__((format(printf, 1, 2)));

// Sets the active name from the configured one: a segment has its number at the end.
void nameActiveFile();
// Opens the file of the active name in the way that the settings ask, and writes its first line. On
// failure the user is told and the trace reset.
bool openTraceFile(const char* firstLine);
void closeTraceFile();
// Writes to the open stream; negative on failure, with errno. A wrapping file then has its
// end-of-data marker behind the text.
int writeToTrace(const char* prefix, const char* text);

#pragma GCC visibility pop
