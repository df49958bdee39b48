// For destructors and clean-up, whose failures go no further than into the trace:
//
//     try {
//         close();
//     } catch (...) {
//         ZOL_traceIgnoredException(SOURCE, __LINE__);
//     }
#pragma once

// To be called inside a catch block.
void ZOL_traceIgnoredException(const char* file, int line);
