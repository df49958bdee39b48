/*
 * Wide strings are made from bytes, cut, extended and searched. The ranges are the main concern: a
 * position may equal the length in some calls and not in others.
 */
#include "library/base/zol-wstring.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"

namespace {

using W = ZOL_WString;

TEST(WString, widensBytesWithTheirSignAndNarrowsBack) {
    const ZOL_CString bytes("A\xE9\0z", 4);
    const W wide(bytes, W::ascii);
    EXPECT_EQ(wide.length(), 4U);
    // 0xE9 is 233, as a signed byte 233 - 256 = -23. The sign is kept, which is why this character
    // sorts before A below.
    EXPECT_EQ(wide[1], static_cast<wchar_t>(-23));
    EXPECT_EQ(wide.toAscii(), bytes);
    EXPECT_EQ(W(L"\x20AC").toAscii(), "\xAC");
    EXPECT_EQ(W('\xE9', 2)[1], static_cast<wchar_t>(-23));
    EXPECT_TRUE(W("\xE9", W::ascii) < W(L"A"));
}

// Where the 8-bit string cuts, the wide one refuses; a path of slashes keeps one.
TEST(WString, keepsItsOwnLimits) {
    const W text = L"abc";
    EXPECT_EQ(text(1, 2), L"bc");
    EXPECT_EQ(text(3, 0), L"");
    EXPECT_THROW(text(1, 5), ZOL_IllegalAccessException);
    // Start plus count would wrap around to 0 here and must not pass as a valid range.
    EXPECT_THROW(text(1, -1UL), ZOL_IllegalAccessException);
    EXPECT_THROW(text(4, 0), ZOL_IllegalAccessException);

    EXPECT_EQ(W(text).remove(2), L"ab");
    // A count beyond the end is cut here, but the start must lie inside the text.
    EXPECT_EQ(W(text).remove(1, 9), L"a");
    EXPECT_THROW(W(text).remove(3), ZOL_IllegalAccessException);
    EXPECT_THROW(W(text).remove(3, 1), ZOL_IllegalAccessException);

    EXPECT_EQ(W(L"///").strip(W::trailing, L'/'), L"/");
    EXPECT_EQ(W(L"///").strip(W::both, L'/'), L"");
    EXPECT_EQ(W(L"/a//").strip(W::trailing, L'/'), L"/a");
    EXPECT_EQ(W(L"  ").trim(W::trailing), L"");
}

TEST(WString, growsInElementsAndRefusesSizesBeyondAllMemory) {
    W text;
    text.append(L"0123456789").append(L"0123456789").append(L'x');
    // Capacity is given in bytes: the 21 characters have room for 40.
    EXPECT_EQ(text.capacity(), 40 * sizeof(wchar_t));
    // Four times this count fits in 64 bits again.
    EXPECT_THROW(W(0x4000000000000001UL), ZOL_OutOfMemoryException);
}

TEST(WString, findsAndCompares) {
    EXPECT_EQ(W(L"bcad").index(L"ad"), 2);
    EXPECT_EQ(W(L"hello").index(L"LO", 0, W::ignoreCase), 3);
    EXPECT_EQ(W(L"hello").index(L"x", 9), -1);
    // An empty pattern is found at the start position, even behind the end of the text.
    EXPECT_EQ(W(L"hello").index(L"", 9), 9);
    EXPECT_EQ(W(L"abc").compareTo(L"ABC", W::ignoreCase), 0);
    // The result is 1 and not the distance of 32 between the two letters.
    EXPECT_EQ(W(L"abc").compareTo(L"ABC"), 1);
    // 97 * 16 + 98, from the codes of a and b.
    EXPECT_EQ(W(L"ab").hash(), 1650U);
    EXPECT_EQ(W(L"n=").append(-42L), L"n=-42");
}

}  // namespace
