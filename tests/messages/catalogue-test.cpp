#include <gtest/gtest.h>

#include <cstdlib>

#include "messages/kdr-inserts.h"
#include "nls/amsgrtrv.h"
#include "nls/settings.h"
#include "tests/environment.h"
#include "tests/places.h"

// The engine drops a message whose letter or inserts it cannot read. "xx" is not installed.
TEST(Catalogue, EveryMessageReachesTheReaderInEveryLocale) {
    for (const char* language : {"C", "en_US.UTF-8", "xx_XX.UTF-8"}) {
        const Environment environment{{"LANG", language}, {"LC_ALL", nullptr}};
        newDefaultNlsGlobalObject();
        nlsReturnInfo_t info = {};
        ASSERT_EQ(nlinit("kdr.cat", 10, CATALOGUE_DIR, 9, 0, 0, 0, &info, "kdr.cat"), 0);
        int messages = 0;
        for (int number = 0; number <= 65535; ++number) {
            if (messageInserts(number) == nullptr)
                continue;
            ++messages;
            char* text = nullptr;
            EXPECT_GT(nlsprintfNoInserts(text, number), 0) << number;
            std::free(text);
        }
        EXPECT_GT(messages, 0);
        nlterm();
    }
}
