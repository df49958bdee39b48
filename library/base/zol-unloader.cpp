#include "library/base/zol-unloader.h"

#include <utility>

void (*ZOL_Unloader::fini)() = nullptr;

ZOL_Unloader::~ZOL_Unloader() {
    static bool called = false;
    if (std::exchange(called, true) || !fini)
        return;
    try {
        fini();
    } catch (...) {
    }
    fini = nullptr;
}
