// Runs one registered function once, when the process exits: at the first destruction among the
// unloaders of all source units that include this header.
#pragma once

class ZOL_Unloader {
public:
    ~ZOL_Unloader();

    // Registers the function; a later call replaces it. What it throws is dropped.
    static void setFini(void (*function)()) { fini = function; }

private:
    static void (*fini)();
};

static ZOL_Unloader __unloader;
