// Runs one registered function once, when the process exits.
//
// Every source unit that wants to take part defines a static ZOL_Unloader named __unloader. The
// function runs at the first destruction among them, so before any unit that it needs is gone.
#pragma once

class ZOL_Unloader {
public:
    ~ZOL_Unloader();

    // Registers the function; a later call replaces it. What it throws is dropped.
    static void setFini(void (*function)()) { fini = function; }

private:
    static void (*fini)();
};
