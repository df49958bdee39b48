/*
 * Values and objects are written as typed text records and read back from them. Demo serves as the
 * example object: pushing it writes its class name, the versions and then its fields, and popping
 * goes the same way back, down into the object inside. The expected texts are spelled out byte by
 * byte, so a change of the format shows here. Damaged texts must end in an exception, with the
 * place that noticed the damage. A stream built from a text only reads.
 */
#include "library/base/zol-stringserialization.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <functional>
#include <limits>
#include <memory>
#include <string>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-number.h"

namespace {

// The example of the format: every kind of record, and an object inside an object.
class Demo : public ZOL_Serializable {
    ZOL_SERIALIZABLE(Demo, ZOL_Serializable, L"Demo", 2)

public:
    Demo() = default;
    Demo(int count, const ZOL_WString& text, ZOL_Serializable* inner)
        : mCount(count), mText(text), mInner(inner) {}
    // The inner object is cloned because mInner is its only owner; two Demos with the same pointer
    // would both delete it.
    Demo(const Demo& other)
        : ZOL_Serializable(other),
          mCount(other.mCount),
          mText(other.mText),
          mInner(other.mInner.clone()) {}

private:
    int mCount = 0;
    ZOL_WString mText;
    ZOL_OnlyPointer<ZOL_Serializable> mInner;
};

ZOL_PROTOTYPE(Demo);

// The records carry types but no field names, so readFields must take them in exactly this order.
// peek lends the inner object to the stream, and the Demo keeps it.
void Demo::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushInt(mCount);
    stream.pushString(mText);
    stream.push(mInner.peek());
}

void Demo::readFields(ZOL_Serialization& stream, unsigned int) {
    mCount = stream.popInt();
    mText = stream.popString();
    mInner = stream.pop();
}

// A record is a newline, its type, an equals sign and the value. The length before a string makes
// the comma in "a,b" plain text. An object stands in parentheses: class name, one version per
// class from the base down, then the fields.
const std::string DEMO_TEXT =
    "\n(\nstring=4,Demo\nversion=16,ZOL_Serializable,1\nversion=4,Demo,2\nint=42\nstring=3,a,b"
    "\n(\nstring=10,ZOL_Number\nversion=16,ZOL_Serializable,1\nversion=10,ZOL_Number,1\nint=0"
    "\nint=7\n)\n)";

class StringSerialization : public testing::Test {
protected:
    // The result owns the popped object, so it is deleted even when a caller only waits for an
    // exception.
    static ZOL_OnlyPointer<ZOL_Serializable> read(const std::string& text) {
        ZOL_StringSerialization stream(ZOL_CString(text.data(), text.size()));
        return ZOL_OnlyPointer<ZOL_Serializable>(stream.pop());
    }
};

TEST_F(StringSerialization, objectsTravelInTheAgreedBytes) {
    const Demo demo(42, L"a,b", new ZOL_Number(7));
    ZOL_StringSerialization stream;
    stream.push(&demo);
    EXPECT_EQ(stream.getData(), DEMO_TEXT.c_str());
    EXPECT_TRUE(*read(DEMO_TEXT) == demo);
}

TEST_F(StringSerialization, everyValueReadsBackAsItWasWritten) {
    ZOL_StringSerialization out;
    out.pushInt(INT_MIN);
    out.pushUInt(UINT_MAX);
    out.pushLong(LONG_MIN);
    out.pushULong(ULONG_MAX);
    out.pushNumber(ULONG_MAX);
    out.pushFileSize(6442450944);
    // Unsigned values are written as signed ones, hence -1 for UINT_MAX. The file size is split
    // into two halves, the high one first: 6442450944 is 1 * 4294967296 + 2147483648, and the low
    // half shows as -2147483648.
    EXPECT_EQ(out.getData(),
              "\nint=-2147483648\nuint=-1\nlong=-9223372036854775808\nulong=-1\nnum=-1"
              "\nuint=1\nuint=-2147483648");
    // Newline, parenthesis, comma and zero byte all mean something in the format or in C strings.
    // Only the length 5 tells the reader where the text ends.
    const ZOL_CString bytes("\n),\0x", 5);
    out.pushString(bytes);
    out.pushString(ZOL_CString());
    const long longs[] = {-1, 0, LONG_MAX};
    out.pushLong(longs, 3);
    const ZOL_WString texts[] = {L"a", L"\xe4\x1e4"};
    out.pushString(texts, 2);

    ZOL_StringSerialization in(out.getData());
    EXPECT_EQ(in.popInt(), INT_MIN);
    EXPECT_EQ(in.popUInt(), UINT_MAX);
    EXPECT_EQ(in.popLong(), LONG_MIN);
    EXPECT_EQ(in.popULong(), ULONG_MAX);
    EXPECT_EQ(in.popNumber(), ULONG_MAX);
    EXPECT_EQ(in.popFileSize(), 6442450944);
    EXPECT_EQ(in.popCString(), bytes);
    EXPECT_EQ(in.popCString(), "");
    unsigned long count = 0;
    // The array is allocated by the stream and belongs to the caller; its size comes back through
    // count.
    std::unique_ptr<long[]> readLongs(in.popLong(count));
    ASSERT_EQ(count, 3UL);
    EXPECT_TRUE(std::equal(longs, longs + 3, readLongs.get()));
    std::unique_ptr<ZOL_WString[]> readTexts(in.popString(count));
    ASSERT_EQ(count, 2UL);
    EXPECT_EQ(readTexts[0].toAscii(), "a");
    // toAscii keeps the low byte of a wide character, so 0x1e4 compares as 0xe4.
    EXPECT_EQ(readTexts[1].toAscii(), "\xe4\xe4");
}

TEST_F(StringSerialization, doublesKeepSixDecimals) {
    struct {
        double value;
        const char* text;
        double read;
    } cases[] = {
        {0.1, "\ndouble=0.100000", 0.1},
        {1e-7, "\ndouble=0.000000", 0},
        {-2.5, "\ndouble=-2.500000", -2.5},
        {1e300, nullptr, 1e300},
        {std::numeric_limits<double>::lowest(), nullptr, std::numeric_limits<double>::lowest()},
        {INFINITY, "\ndouble=inf", INFINITY},
    };
    for (const auto& each : cases) {
        ZOL_StringSerialization out;
        out.pushDouble(each.value);
        // Rows without a text check only the value that is read back, as 1e300 has 301 digits
        // before its decimal point.
        if (each.text) {
            EXPECT_EQ(out.getData(), each.text);
        }
        EXPECT_EQ(ZOL_StringSerialization(out.getData()).popDouble(), each.read);
    }
}

// As strtoul reads them: what other writers may leave in a text is no damage.
TEST_F(StringSerialization, numbersEndAtTheFirstStrangeCharacter) {
    struct {
        const char* text;
        int value;
    } cases[] = {{"\nint=12x\nint=3", 12}, {"\nint=", 0}, {"\nint= +7,", 7}, {"\nint=\n5", 0}};
    // A blank and a sign may come before the digits, and a missing number is 0. The newline ends
    // the value: the 5 in the last row is not read, although strtoul itself would skip a newline
    // as white space.
    for (const auto& each : cases)
        EXPECT_EQ(ZOL_StringSerialization(each.text).popInt(), each.value) << each.text;
    // The number is above the largest 64-bit value, about 1.8 * 10^19, and must not be cut to it
    // silently.
    EXPECT_THROW(ZOL_StringSerialization("\nulong=99999999999999999999").popULong(),
                 ZOL_ErrnoException);
    EXPECT_EQ(ZOL_StringSerialization("\ndouble= +1.5x").popDouble(), 1.5);
    // Two signs make no number, so the value is 0 as for an empty one.
    EXPECT_EQ(ZOL_StringSerialization("\ndouble=+-1.5").popDouble(), 0);
}

TEST_F(StringSerialization, versionsAboveTheHighestAreRefused) {
    const char* text = "\nversion=4,Demo,3";
    // The name given by the caller is not compared with the one in the record. Only the number
    // counts, and 3 is still allowed here.
    EXPECT_EQ(ZOL_StringSerialization(text).popVersion(L"Other", 3), 3U);
    try {
        ZOL_StringSerialization(text).popVersion(L"Demo", 2);
        FAIL();
    } catch (const ZOL_IllegalParameterException& failure) {
        // The message ends with the place in the stream's source that threw, so editing that
        // source can make a new text necessary here.
        EXPECT_EQ(failure.getMessage().toAscii(),
                  "PXL9206E Demo version 3 is not acceptable as Demo version 2 "
                  "(zol-stringserialization, line 382).\n");
    }
}

TEST_F(StringSerialization, aTextCutAnywhereIsRefused) {
    // The loop stops one short of the full length, because the whole text is valid. Its last step
    // lacks just the closing parenthesis.
    for (std::size_t length = 0; length < DEMO_TEXT.size(); ++length)
        EXPECT_THROW(read(DEMO_TEXT.substr(0, length)), ZOL_InstantiationException) << length;
}

// Opens so many objects and closes none. A level ends after its text field, where the inner object
// is due, so the next level becomes that inner object.
std::string nested(int levels) {
    std::string text;
    for (int i = 0; i < levels; ++i)
        text +=
            "\n(\nstring=4,Demo\nversion=16,ZOL_Serializable,1\nversion=4,Demo,2\nint=1\nstring=0,";
    return text;
}

// Each with the step that notices the damage, before any memory is taken that the text cannot fill.
TEST_F(StringSerialization, damagedTextsAreRefused) {
    using Stream = ZOL_StringSerialization;
    // The lambdas below hold a reference to this variable, as reading an array needs somewhere to
    // put the count.
    unsigned long count = 0;
    struct {
        std::string text;
        // Makes the one call that has to fail. A record of the wrong type, as a long where an int
        // is wanted, is refused and not converted.
        std::function<void(Stream&)> read;
        const wchar_t* step;
        int line;
    } cases[] = {
        {"", [](Stream& in) { in.pop(); }, L"pop", 264},
        {"x\n(", [](Stream& in) { in.pop(); }, L"pop", 264},
        {"\n(\nstring=1,-", [](Stream& in) { in.pop(); }, L"pop", 270},
        {nested(100000), [](Stream& in) { in.pop(); }, L"pop", 264},
        {"\nlong=1", [](Stream& in) { in.popInt(); }, L"_popD", 292},
        {"\nint=10", [](Stream& in) { in.popDouble(); }, L"_popS", 347},
        {"\nstring=1", [](Stream& in) { in.popDouble(); }, L"_popF", 311},
        {"\nstring=4,abc", [](Stream& in) { in.popCString(); }, L"_popS", 347},
        {"\nstring=-1,abc", [](Stream& in) { in.popString(); }, L"_popS", 347},
        {"\narr=-1\nint=1", [&](Stream& in) { in.popInt(count); }, L"_popS", 347},
        {"\narr=2\nint=1", [&](Stream& in) { in.popInt(count); }, L"_popS", 347},
        {"\narr=2\nint=1\nlong=1", [&](Stream& in) { in.popInt(count); }, L"_popD", 292},
    };
    for (const auto& each : cases) {
        Stream stream(ZOL_CString(each.text.data(), each.text.size()));
        // Built from the expected step and place, so that comparing the messages also shows where
        // the damage was noticed, not just that it was. The 100000 open objects must end in this
        // exception too, and not in an exhausted stack.
        const ZOL_InstantiationException expected(each.step, "zol-stringserialization", each.line);
        try {
            each.read(stream);
            ADD_FAILURE() << each.text;
        } catch (const ZOL_InstantiationException& failure) {
            EXPECT_EQ(failure.getMessage().toAscii(), expected.getMessage().toAscii())
                << each.text.substr(0, 40);
        }
    }
    // The record is well formed up to the name, but no class is known as Nemo.
    EXPECT_THROW(read("\n(\nstring=4,Nemo\n)"), ZOL_InstantiationException);
}

TEST_F(StringSerialization, aReadingStreamHandsOutNoTextAndTakesNone) {
    ZOL_StringSerialization stream("\nint=1\nint=2");
    EXPECT_EQ(stream.popInt(), 1);
    EXPECT_THROW(stream.getData(), ZOL_IllegalAccessException);
    // Neither refused call moves the reading position: the next popInt still finds the 2.
    EXPECT_THROW(stream.pushString(ZOL_CString("text")), ZOL_IllegalAccessException);
    EXPECT_EQ(stream.popInt(), 2);
}

TEST_F(StringSerialization, passwordsPassThroughTheLastEncryption) {
    ZOL_EncryptedStringSerialization out;
    const ZOL_WString password(L"twenty times the same letter: aaaaaaaaaaaaaaaaaaaa");
    out.pushPassword(password);
    {
        // While this object lives, passwords are written as three stars. The block ends its life
        // before the next push, and an empty password stays empty in the text.
        ZOL_Serialization::TraceEncryption mask(out);
        out.pushPassword(password);
    }
    out.pushPassword(ZOL_WString());
    const ZOL_CString text = out.getData();
    // Texts outlive the release that wrote them.
    EXPECT_EQ(text,
              "\nstring=50,\xc3\x95\xf8\xa6\x85\xff\xfb\xd0\x97\xfe\xa8\xc3\xc9\xfe\xbe\xca\xd4"
              "\xf2\xa2\xd3\xfd\xcd\xbd\xc2\x8e\xfb\xa3\xcb\xde\xb5\xbd\xc3\x96\xed\xaa\xd4\x89"
              "\xfb\xb2\xcd\x98\xd6\x83\xfc\xa9\x90\xe7\xba\xc5\x9f\nstring=3,***\nstring=0,");

    ZOL_EncryptedStringSerialization in(text);
    EXPECT_EQ(in.popPassword().toAscii(), password.toAscii());
    ZOL_Serialization::TraceEncryption mask(in);
    // The next record holds only the stars, from which no password can be won back, so reading
    // under the mask throws.
    EXPECT_THROW(in.popPassword(), ZOL_IllegalStateException);
}

}  // namespace
