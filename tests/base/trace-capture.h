// Traces into a text while it lives.
#pragma once

#include <regex>
#include <sstream>
#include <string>

#include "library/base/zol-defaulttrace.h"

class TraceCapture {
public:
    explicit TraceCapture(unsigned int mask) {
        ZOL_DefaultTrace::setTraceStream(&mStream, false);
        ZOL_DefaultTrace::setContext(mask);
        clear();
    }
    ~TraceCapture() { ZOL_DefaultTrace::endTrace(); }

    // Without times and thread ids: a line reads "400 source:12 text".
    std::string text() const {
        static const std::regex head("[0-9:]{8}\\.[0-9]{3} +([0-9a-f]+) \\([0-9a-f]+\\)");
        return std::regex_replace(mStream.str(), head, "$1");
    }
    void clear() { mStream.str(""); }

private:
    std::ostringstream mStream;
};
