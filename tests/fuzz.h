// For fuzz drivers: exceptions without texts, which nobody reads there.
#pragma once

#include "library/base/zol-nlswrapper.h"

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    try {
        ZOL_NlsWrapper_init("kdr.cat", "/nowhere", false, nullptr);
    } catch (const ZOL_MsgCatException&) {
    }
    return 0;
}
