// Where a program can hang its own measuring into the common layer. Here nothing is measured.
#pragma once

class instrObject {
public:
    void instrStart(int) {}
    void instrStop(int) {}
    void newThread(unsigned long) {}
    void endThread(unsigned long) {}
    void beginCategory(int) {}
    void endCategory(int) {}
    void chgCategory(int) {}
};

constexpr int INSTR_DELAY = 17;
constexpr int INSTR_WAIT = 34;

inline instrObject instrObj;
