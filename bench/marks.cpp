// Nearly every function opens a mark, so with tracing off it has to cost next to nothing: about as
// much as holding a free mutex in a program of one thread.
#include <mutex>

#include "bench/compare.h"
#include "library/base/zol-stacktracemark.h"

int main() {
    constexpr char SOURCE[] = "marks";
    constexpr int TIMES = 1'000'000;
    ZOL_StackTraceMark::initialize();
    ZOL_OPERATION(APPLICATION_MIN);
    std::mutex mutex;

    compare(
        "open and close a mark without a trace; std::lock_guard", 2.0,
        [&] {
            for (int i = 0; i < TIMES; ++i) {
                ZOL_OPERATION(APPLICATION_MIN);
                keep(i);
            }
        },
        [&] {
            for (int i = 0; i < TIMES; ++i) {
                std::lock_guard guard(mutex);
                keep(i);
            }
        });
}
