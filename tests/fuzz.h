// For the fuzz drivers, which are no part of the build. By hand, from the top of the sources, with
// clang:
//
//     export CXXFLAGS="-w -O1 -fsanitize=fuzzer-no-link,address,undefined"
//     cmake -S . -B build/fuzz -G Ninja -DCMAKE_CXX_COMPILER=clang++
//     cmake --build build/fuzz --target hostready-archive
//     clang++ -std=gnu++17 -g -fsanitize=fuzzer,address,undefined -I. -Ibuild/fuzz
//         tests/profile/fuzz-profile.cpp -Wl,--whole-archive build/fuzz/libhostready-archive.a
//         -Wl,--no-whole-archive -o build/fuzz/fuzz
//     export ASAN_OPTIONS=quarantine_size_mb=1
//     build/fuzz/fuzz -timeout=5 -max_len=20000 -malloc_limit_mb=64
//
// Each driver tells its own limits. With its usual quarantine the address sanitizer itself stops
// for seconds now and then, which looks like a slow reader. Exceptions have no texts here: nobody
// reads them.
#pragma once

#include "library/base/zol-nlswrapper.h"

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    try {
        ZOL_NlsWrapper_init("kdr.cat", "/nowhere", false, nullptr);
    } catch (const ZOL_MsgCatException&) {
    }
    return 0;
}
