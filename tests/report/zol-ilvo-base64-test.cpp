/*
 * Checks the Base64 functions in both directions: first on strings with known results, then on raw
 * buffers of small sizes, where the returned code has to tell whether the output fitted.
 */
#include "report/xml/zol-ilvo-base64.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

TEST(Base64, turnsTextsThereAndBack) {
    const struct {
        std::string plain;
        std::string text;
    } cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFF\xFE\xFD?", "//79Pw=="}};
    for (const auto& [plain, text] : cases) {
        // The old content shows that an empty input, too, sets the result.
        std::string result = "before";
        EXPECT_TRUE(Ilvo::ConvertStringToBase64(plain, result));
        EXPECT_EQ(result, text);
        EXPECT_TRUE(Ilvo::ConvertBase64ToString(text, result));
        EXPECT_EQ(result, plain);
    }
}

// Each buffer is as small as it says, so that the sanitizers see every byte too many.
TEST(Base64, staysWithinItsBuffer) {
    for (unsigned long length = 0; length < 8; ++length) {
        const std::vector<unsigned char> bytes(length, 'x');
        std::string text;
        ASSERT_TRUE(Ilvo::ConvertBinaryToBase64(bytes.data(), length, text));
        for (unsigned long capacity = 0; capacity < 20; ++capacity) {
            std::vector<char> encoded(capacity);
            unsigned long count = capacity;
            // Encoding asks for five characters more than the text has, or for one if there are no
            // bytes: a single byte gives 4 characters and needs a capacity of 9. The longest
            // input, 7 bytes, needs 12 + 5 = 17, so capacities up to 19 show both outcomes for
            // each length.
            const bool fits = capacity >= (length > 0 ? text.length() + 5 : 1);
            EXPECT_EQ(Ilvo::Base64Encode(bytes.data(), length, encoded.data(), count),
                      fits ? 0 : -1);
        }
    }
    for (const std::string text : {"", "e", "eA", "eHg", "eHh4"}) {
        // As large as the text: the two characters eA give one byte and the 0, which just fill it.
        std::vector<unsigned char> decoded(text.length());
        unsigned long count = decoded.size();
        // One character is a byte and leaves no room for the 0.
        EXPECT_EQ(Ilvo::Base64Decode(text.data(), text.length(), decoded.data(), count),
                  text.length() > 1 ? 0 : -1);
    }
}

}  // namespace
