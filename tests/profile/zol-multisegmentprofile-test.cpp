#include "profile/zol-multisegmentprofile.h"

#include <gtest/gtest.h>

#include "library/base/zol-stringserialization.h"
#include "tests/failure.h"
#include "tests/profile/statements.h"
#include "tests/releases.h"

namespace {

using Pointer = ZOL_OnlyPointer<ZOL_Profile>;

Pointer prototype(const char* typeName = "") {
    return Pointer(new ZOL_Profile(ZOL_Profile::VALIDATE_KEYWORDS, typeName));
}

// Knows the type DEVICE_CLASS, and TARGET_SET with the sections PARTITION in it.
ZOL_MultiSegmentProfile sections(const std::string& text, Pointer defaultPrototype = Pointer()) {
    ZOL_OnlyPointer<ZOL_MultiSegmentProfile> targetSet(new ZOL_MultiSegmentProfile(Pointer()));
    targetSet->addSegment("PARTITION", prototype());
    ZOL_MultiSegmentProfile profile(defaultPrototype);
    profile.addSegment("DEVICE_CLASS", prototype());
    profile.addSegment("TARGET_SET", targetSet);
    parse(text, profile);
    return profile;
}

constexpr char NESTED[] =
    ">>> TARGET_SET T1\n"
    ">>> PARTITION P0\nK V\n<<<\n"
    "L W\n"
    "<<<\n"
    "M X\n";

TEST(MultiSegmentProfile, ReadsSectionsAndTheirSections) {
    ZOL_MultiSegmentProfile profile = sections(NESTED);
    auto& targetSet = ZOL_MultiSegmentProfile::cast(*profile.peekUniqueSegment("TARGET_SET:T1"));
    EXPECT_EQ(valuesIn(targetSet, "PARTITION:P0", "K"), "V");
    EXPECT_EQ(valuesOf(targetSet, "L"), "W");
    EXPECT_EQ(valuesOf(profile, "M"), "X");
    EXPECT_EQ(textOf(profile.getFoundSegmentNames()), "TARGET_SET:T1");
}

TEST(MultiSegmentProfile, NamesSectionsByTypeAndInstance) {
    const struct {
        const char* line;
        const char* defaultType;
        const char* found;
        const char* instance;
        const char* values;
    } cases[] = {
        {"device_class standard fast", "", "DEVICE_CLASS:STANDARD", "STANDARD", "standard|fast"},
        {"DEVICE_CLASS", "", "DEVICE_CLASS", "", ""},
        {"FOO BAR", "", "FOO:BAR", "BAR", "BAR"},
        {"FOO BAR", "X", "X:FOO", "FOO", "BAR"},
        // As saved profiles have it.
        {"DEVICE_CLASS:STANDARD", "", "DEVICE_CLASS:STANDARD", "STANDARD", "STANDARD"},
        {"X:FOO", "X", "X:FOO", "FOO", "FOO"},
        {"DEVICE_CLASS:ONE two", "", "DEVICE_CLASS:ONE:TWO", "ONE:TWO", "ONE:two"},
    };
    for (const auto& [line, defaultType, found, instance, values] : cases) {
        ZOL_MultiSegmentProfile profile =
            sections(">>> " + std::string(line) + "\n<<<\n", prototype(defaultType));
        ASSERT_EQ(textOf(profile.getFoundSegmentNames()), found) << line;
        EXPECT_EQ(profile.peekUniqueSegment(found)->getSectionInstanceName(), instance) << line;
        EXPECT_EQ(textOf(profile.peekFoundSegments()(found, ZOL_MapCreationType::CREATE).values),
                  values);
    }
}

TEST(MultiSegmentProfile, SaysWhatIsWrongWithASection) {
    const struct {
        const char* text;
        const char* message;
        const char* subject;
    } cases[] = {
        {">>>", "PXL8337E", ""},
        {">>> DEVICE_CLASS A\nK V\n>>> device_class B", "PXL8338E", "DEVICE_CLASS"},
        {">>> FOO", "PXL8339E", "FOO"},
        {">>> DEVICE_CLASS A\n<<<\n>>> DEVICE_CLASS a", "PXL8340E", "DEVICE_CLASS:A"},
    };
    for (const auto& [text, message, subject] : cases)
        EXPECT_TRUE(raises(message, subject, [text = text] { sections(text); })) << text;

    ZOL_MultiSegmentProfile profile = sections("");
    EXPECT_TRUE(raises("PXL8341E", "FOO", [&] { profile.getUniqueSegment("FOO"); }));
    EXPECT_TRUE(raises("PXL8303E", "A", [&] { profile.getSegmentWithID("DEVICE_CLASS", "A"); }));
}

// Otherwise the next section would be taken for one inside itself, or a missing end go unnoticed.
TEST(MultiSegmentProfile, GoesOnAfterABadSection) {
    ZOL_MultiSegmentProfile profile = sections("<<<\n<<<\n");
    EXPECT_THROW(profile.addProperties(">>>", listOf({"FOO"})), ZOL_IllegalStateException);
    parse(NESTED, profile);
    EXPECT_EQ(textOf(profile.getFoundSegmentNames()), "TARGET_SET:T1");
    EXPECT_EQ(valuesOf(profile, "M"), "X");
}

TEST(MultiSegmentProfile, HandsOutSections) {
    ZOL_MultiSegmentProfile profile = sections(">>> TARGET_SET\nL W\n<<<\n");
    EXPECT_EQ(valuesOf(*profile.getSegmentWithID("TARGET_SET", "any"), "L"), "W");
    EXPECT_EQ(textOf(profile.getSegments()), "TARGET_SET|DEVICE_CLASS");

    // A type that the file lacks becomes a section when it is asked for.
    ZOL_Profile* device = profile.peekUniqueSegment("DEVICE_CLASS");
    device->addProperties("K", ZOL_CString("V"));
    EXPECT_EQ(profile.peekUniqueSegment("DEVICE_CLASS"), device);
    EXPECT_TRUE(profile.isFoundSegment("DEVICE_CLASS"));
}

TEST(MultiSegmentProfile, IsReadAsItWasWritten) {
    ZOL_MultiSegmentProfile profile =
        sections(std::string(NESTED) + ">>> DEVICE_CLASS \"A #1\"\nK \"a#b\"\n<<<\n");
    ScratchDirectory scratch;
    ZOL_File file((scratch / "profile").c_str(), "w");
    profile.saveProfile(file, ZOL_Profile::KEYWORDS_ALL);
    file.close();

    ZOL_MultiSegmentProfile read = sections(readFile(scratch / "profile"));
    auto& targetSet = ZOL_MultiSegmentProfile::cast(*read.peekUniqueSegment("TARGET_SET:T1"));
    EXPECT_EQ(valuesIn(targetSet, "PARTITION:P0", "K"), "V");
    EXPECT_EQ(valuesOf(targetSet, "L"), "W");
    EXPECT_EQ(valuesIn(read, "DEVICE_CLASS:A #1", "K"), "a#b");
}

// Knows QUEUE, which it needs, and PAPER. With BROKEN it does not know its keywords.
class Printer : public ZOL_Profile {
public:
    Printer() : ZOL_Profile(VALIDATE_KEYWORDS, "") {}
    Printer* clone() const override { return new Printer(*this); }
    Values getKeywords(KeywordType type, KeywordMode) override {
        if (hasProperty("BROKEN"))
            getSingleProperty("KIND", true);
        return type & KEYWORDS_MANDATORY ? listOf({"QUEUE", "PAPER"}) : Values();
    }
};

std::string saved(const std::string& text, std::string& complaint) {
    ZOL_MultiSegmentProfile profile;
    profile.addSegment("PRINTER", Pointer(new Printer));
    parse(text, profile);
    ScratchDirectory scratch;
    ZOL_File file((scratch / "profile").c_str(), "w");
    try {
        profile.saveProfile(file, ZOL_Profile::KEYWORDS_ALL);
    } catch (const ZOL_Exception& failure) {
        complaint = failure.getMessage().toAscii().data();
    }
    file.close();
    return readFile(scratch / "profile");
}

TEST(MultiSegmentProfile, LosesNothingInSilence) {
    std::string complaint;
    const std::string printer = "FLAG \nPAPERZ 7\nQUEUE q\nPAPER a4\n<<<\n";
    const std::string text = "OUTSIDE 1\n>>> PRINTER:HALL\n" + printer;
    EXPECT_EQ(saved(text, complaint), text);
    EXPECT_EQ(complaint, "");

    const std::string lacking = ">>> PRINTER:ROOM\nPAPER a4\n<<<\n";
    EXPECT_NE(saved(lacking + text, complaint).find(printer), std::string::npos);
    EXPECT_NE(complaint.find("section PRINTER:ROOM"), std::string::npos) << complaint;
    EXPECT_NE(complaint.find("have a value: QUEUE\n"), std::string::npos) << complaint;

    EXPECT_EQ(saved(text + ">>> PRINTER ROOM\nBROKEN\n<<<\n", complaint), "");
    EXPECT_NE(complaint.find("section PRINTER:ROOM"), std::string::npos) << complaint;
    EXPECT_NE(complaint.find("PXL8307E The keyword KIND"), std::string::npos) << complaint;
}

TEST(MultiSegmentProfile, CanTakeTheContentOfItsSection) {
    ZOL_MultiSegmentProfile profile = sections(NESTED);
    profile = ZOL_MultiSegmentProfile::cast(*profile.peekUniqueSegment("TARGET_SET:T1"));
    EXPECT_EQ(valuesIn(profile, "PARTITION:P0", "K"), "V");
    EXPECT_EQ(valuesOf(profile, "M"), "not set");
}

TEST(MultiSegmentProfile, IsStoredWithPrototypesAndSections) {
    const ZOL_Profile plain = parsed("");
    const std::string record = recordOf<ZOL_MultiSegmentProfile>(
        1, textOf(nullptr) + "\nint=1\nstring=4,TYPE" + textOf(&plain) +
               "\nint=1\nstring=8,TYPE:ONE" + textOf(&plain) + "\nint=1\nstring=3,one");
    ZOL_MultiSegmentProfile profile;
    readRecord(profile, record);
    EXPECT_EQ(writtenAs(1, profile), record);
    EXPECT_EQ(textOf(profile.getSegments()), "TYPE:ONE|TYPE");
}

TEST(MultiSegmentProfile, TravelsWithItsSectionsAndPrototypes) {
    ZOL_MultiSegmentProfile profile = sections(NESTED);
    parse(">>> DEVICE_CLASS open", profile);

    ZOL_StringSerialization written;
    written.push(&profile);
    ZOL_StringSerialization stream(written.getData());
    const auto read =
        ZOL_MultiSegmentProfile::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()));
    ZOL_MultiSegmentProfile copy(profile);
    for (ZOL_MultiSegmentProfile* each : {read.peek(), &copy}) {
        EXPECT_TRUE(*each == profile);
        EXPECT_NE(each->peekUniqueSegment("TARGET_SET:T1"),
                  profile.peekUniqueSegment("TARGET_SET:T1"));
        // The section that was open is not open there.
        parse("N Y\n>>> DEVICE_CLASS new\n<<<", *each);
        EXPECT_EQ(valuesOf(*each, "N"), "Y");
    }
}

}  // namespace
