// Keeps the return code that a run ends with: 0, 4, 8 (warning) or 12 (error).
//
// Every catalogue message that is issued is offered by its number, and the highest code stays. The
// message routines look at gRC, which is null unless a program installs a keeper there.
#pragma once

#include <string>

#include "unx/pkmutex.h"

class GlobalRC {
public:
    // The one keeper, created on first use.
    static GlobalRC* Instance();
    ~GlobalRC();

    // 1 when the message raised the current code.
    int set(int messageNumber);

    int get();          // the current code
    int getMacroMax();  // the highest since the last clearMacroRC
    int getMax();       // the highest since the last clearAllRC

    // Each clears what it names and everything above it in this list.
    int clearRC();
    int clearMacroRC();
    int clearAllRC();

    // All three codes take the value; 0 when the mutex failed.
    int overrideMaxRCs(int value);

private:
    GlobalRC();

    enum Counter { RC, MACRO_MAX, MAX, COUNTERS };

    int read(Counter counter, const char* operation);
    int clear(Counter last, const char* operation);
    int raise(int messageNumber, int code);
    // The counters up to the last one wanted, as the trace shows them.
    std::string values(Counter last = MAX) const;
    bool acquire();
    bool release();
    void reportFailure(const char* text);

    static GlobalRC* instanceP;

    int counters[COUNTERS] = {};  // none is higher than the next one
    bool reporting = false;       // the report is a message and comes back here
    pkMutex_t* mutex;
};

extern GlobalRC* gRC;
