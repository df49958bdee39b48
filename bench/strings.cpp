/*
 * Times ZOL_CString against the standard types in three loops of 1,000,000 rounds: copying and
 * passing a text of 100,000 characters against a shared pointer to a std::string, and appending
 * against std::string itself.
 */
#include <memory>
#include <string>

#include "bench/compare.h"
#include "library/base/zol-cstring.h"

// Beyond the compiler's sight, as a function of another source file.
template <class Text>
__attribute__((noinline)) void pass(Text text) {
    keep(text);
}

int main() {
    constexpr int TIMES = 1'000'000;
    const std::string longText(100'000, 'x');
    const ZOL_CString text = longText.c_str();
    // Copying this pointer raises a count and leaves the characters alone, so a text that
    // duplicated its 100,000 characters would stand out against it.
    const auto sharedText = std::make_shared<std::string>(longText);

    compare(
        "copy a long text", 1.0,
        [&] {
            for (int i = 0; i < TIMES; ++i)
                keep(ZOL_CString(text));
        },
        [&] {
            for (int i = 0; i < TIMES; ++i)
                keep(std::shared_ptr<std::string>(sharedText));
        });
    compare(
        "pass a long text by value", 1.0,
        [&] {
            for (int i = 0; i < TIMES; ++i)
                pass(text);
        },
        [&] {
            for (int i = 0; i < TIMES; ++i)
                pass(sharedText);
        });
    compare(
        "append 1,000,000 short texts", 1.5,
        [&] {
            // Starts empty in each measurement, so the growth to 10,000,000 characters is part of
            // the time.
            ZOL_CString all;
            for (int i = 0; i < TIMES; ++i)
                all.append("short text");
            keep(all);
        },
        [&] {
            std::string all;
            for (int i = 0; i < TIMES; ++i)
                all.append("short text");
            keep(all);
        });
}
