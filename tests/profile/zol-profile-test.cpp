/*
 * Exercises a profile as a store of keys, each with numbered instances that hold lists of values,
 * and with further profiles behind it as defaults. Most tests parse a short text, act on the
 * profile and compare its values as one text, where | separates values and a lone / separates
 * instances. The stream tests send a profile through a string serialization and back in each
 * version of its record. The remaining tests cover typed reading, that is numbers, file names and
 * commands, and copying.
 */
#include "profile/zol-profile.h"

#include <gtest/gtest.h>

#include <climits>
#include <functional>
#include <sstream>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-stringserialization.h"
#include "tests/catalogue.h"
#include "tests/failure.h"
#include "tests/profile/statements.h"
#include "tests/recording-writer.h"
#include "tests/releases.h"

namespace {

// In front of those that the profile has.
void addDefault(ZOL_Profile& profile, const char* key, const char* value) {
    // Defaults are themselves a profile. Prepending means that the latest call answers first when
    // two calls use the same key.
    ZOL_OnlyPointer<ZOL_Profile> defaults(new ZOL_Profile(ZOL_Profile::VALIDATE_KEYWORDS, ""));
    defaults->addProperties(key, ZOL_CString(value));
    profile.addDefaults(defaults, ZOL_Profile::DEFAULTS_PREPEND);
}

TEST(Profile, ChangesSingleInstances) {
    // In the expected texts, a|b|/|c says that instance 0 holds a and b and instance 1 holds c. An
    // empty text is an instance without values, which differs from "not set", the answer for a key
    // that has no instance left. The second case passes a profile its own list of values, so
    // adding must not lose the source while it grows the target.
    const struct {
        const char* statements;
        std::function<void(ZOL_Profile&)> change;
        const char* expected;
    } cases[] = {
        {"K a b\nK c", [](auto& p) { p.addProperties("k", listOf({"d"})); }, "a|b|/|c|/|d"},
        {"K a b\nK c",
         [](auto& p) { p.addProperties("K", *p.peekAllNonDefaultProperties().peekValue("K")); },
         "a|b|/|c|/|a|b|/|c"},
        {"K a b\nK c", [](auto& p) { p.replaceProperties("k", ZOL_CString("d")); }, "d"},
        {"K a\nK b c\nK d", [](auto& p) { p.replacePropertiesForInstance("k", 1, listOf({"e"})); },
         "a|/|e|/|d"},
        {"K a\nK",
         [](auto& p) {
             // The second statement has no values but still counts as instance 1, so there is
             // something to replace.
             p.replacePropertiesForInstance("K", 1, listOf({"e", "f"}));
         },
         "a|/|e|f"},
        {"", [](auto& p) { p.replacePropertiesForInstance("K", 0, listOf({"e"})); }, "e"},
        {"K a b\nK c",
         [](auto& p) { EXPECT_EQ(textOf(p.removeInstanceForMultiKey("K", 0)), "a|b"); }, "c"},
        {"K a\nK b\nK c",
         [](auto& p) { EXPECT_EQ(textOf(p.removeInstanceForMultiKey("K", 1)), "b"); }, "a|/|c"},
        {"K a\nK", [](auto& p) { p.removeInstanceForMultiKey("K", 0); }, ""},
        {"K a", [](auto& p) { p.removeInstanceForMultiKey("K", 0); }, "not set"},
    };
    for (const auto& [statements, change, expected] : cases) {
        ZOL_Profile section = parsed(statements);
        change(section);
        EXPECT_EQ(valuesOf(section, "K"), expected) << statements;
    }
}

// K has instances 0 and 1, so 2 is the first index out of range. For a key that is not set, index
// 0 may be replaced, as the table above shows, but index 1 is refused because it would leave a
// gap.
TEST(Profile, RefusesInstancesThatDoNotExist) {
    ZOL_Profile profile = parsed("K a\nK b");
    EXPECT_THROW(profile.replacePropertiesForInstance("K", 2, listOf({"c"})),
                 ZOL_IllegalAccessException);
    EXPECT_THROW(profile.replacePropertiesForInstance("L", 1, listOf({"c"})),
                 ZOL_IllegalAccessException);
    EXPECT_THROW(profile.removeInstanceForMultiKey("K", 2), ZOL_IllegalAccessException);
    EXPECT_THROW(profile.peekPropertiesForMultiKey("K", true, 2), ZOL_IllegalAccessException);
    // A refused call must leave the values as they were. Asking whether a missing instance is user
    // defined is no error and just answers false.
    EXPECT_EQ(valuesOf(profile, "K"), "a|/|b");
    EXPECT_FALSE(profile.isPropertyUserDefined("K", 2));
}

TEST(Profile, SaysWhatIsWrongWithTheNumberOfValues) {
    // The three readers differ in what they refuse: the first wants one instance with one value,
    // the second takes several instances but wants one value in each, and the third objects to a
    // second instance.
    const auto single = [](auto& p) { p.getSingleProperty("K", true); };
    const auto each = [](auto& p) { p.getSinglePropertyForMultiKey("K", true); };
    const auto unrepeated = [](auto& p) { p.peekProperties("K", true); };
    const struct {
        const char* statements;
        std::function<void(ZOL_Profile&)> read;
        const char* message;
    } cases[] = {
        {"", single, "PXL8307E"},
        {"K", single, "PXL8309E"},
        {"K a\nK b", single, "PXL8306E"},
        {"K a b", single, "PXL8308E"},
        {"K\nK b", each, "PXL8309E"},
        {"K a\nK b c", each, "PXL8308E"},
        {"K a\nK b", unrepeated, "PXL8306E"},
    };
    for (const auto& [statements, read, message] : cases) {
        ZOL_Profile section = parsed(statements);
        // Before C++20 a lambda cannot capture a structured binding, so the init-capture gives it
        // an ordinary reference to the reader.
        EXPECT_TRUE(raises(message, "K", [&, &read = read] { read(section); })) << statements;
    }
}

TEST(Profile, DefaultsAnswerForWhatIsNotSet) {
    ZOL_Profile profile = parsed("");
    addDefault(profile, "K", "second");
    addDefault(profile, "L", "other");
    addDefault(profile, "K", "first");
    // The default added last is found first, and the one for L still answers behind it. Neither
    // makes the key user defined.
    EXPECT_EQ(profile.getSingleProperty("K", true), "first");
    EXPECT_EQ(profile.getSingleProperty("L", true), "other");
    EXPECT_FALSE(profile.isPropertyUserDefined("K", 0));

    // Defaults stand in for single instances too: instance 1 has no values of its own and answers
    // "first", while instance 2 keeps b.
    parse("K a\nK\nK b", profile);
    EXPECT_EQ(textOf(profile.getPropertiesForInstance("K", true, 1)), "first");
    EXPECT_EQ(textOf(profile.getPropertiesForInstance("K", true, 2)), "b");

    // With true only the profile's own instances go, so the defaults still answer for K. With
    // false the key leaves the defaults as well.
    profile.removeProperty("K", true);
    EXPECT_TRUE(profile.hasProperty("K"));
    profile.removeProperty("K", false);
    EXPECT_FALSE(profile.hasProperty("K"));
}

// Passing false turns the value into upper case and keeps it that way in the profile, so a later
// read that asks for the original case gets VALUE too. The order of the two reads therefore
// matters.
TEST(Profile, ReadingInUpperCaseLasts) {
    ZOL_Profile profile = parsed("K value");
    EXPECT_EQ(profile.getSingleProperty("K", false), "VALUE");
    EXPECT_EQ(profile.getSingleProperty("K", true), "VALUE");
}

TEST(Profile, KeepsNumbersInTheirBounds) {
    // The raw pointer is read only while the default log still holds the writer, so the comparison
    // has to come before clear().
    auto* const log = new RecordingWriter;
    ZOL_DefaultLog::addToDefault(ZOL_CountedPointer<ZOL_LogWriter>(log));
    ZOL_Profile profile = parsed(
        "HIGH 12\nLOW -3\nHALF 9223372036854775808\nGOOD 7\nWORD seven\n"
        "HUGE 99999999999999999999999");
    // A number outside the bounds is moved to the nearer one with a warning: 12 becomes 10 and -3
    // becomes 1. A number inside them passes silently, and so does the fourth argument, which
    // answers for a missing key. Text that is no number, or has too many digits to convert, raises
    // an error instead.
    EXPECT_EQ(profile.getDecimalProperty("HIGH", 1, 10), 10);
    EXPECT_EQ(profile.getDecimalProperty("LOW", 1, 10), 1);
    EXPECT_EQ(profile.getDecimalProperty("HALF", 1, 10), 1);
    EXPECT_EQ(profile.getDecimalProperty("GOOD", 1, 10), 7);
    EXPECT_EQ(profile.getDecimalProperty("MISSING", 1, 10, 5), 5);
    EXPECT_TRUE(raises("PXL8368E", "WORD", [&] { profile.getDecimalProperty("WORD", 1, 10); }));
    EXPECT_TRUE(raises("PXL8368E", "HUGE", [&] { profile.getDecimalProperty("HUGE", 1, 10); }));
    EXPECT_EQ(log->received,
              "warning: PXL1003W The value of HIGH must be from 1 to 10. The program uses 10.\n\n"
              "warning: PXL1003W The value of LOW must be from 1 to 10. The program uses 1.\n\n"
              "warning: PXL1003W The value of HALF must be from 1 to 10. The program uses 1.\n\n");
    ZOL_DefaultLog::clear();
}

TEST(Profile, FindsFilesAndCommands) {
    ScratchDirectory scratch;
    writeFile(scratch / "script", "");
    ZOL_Profile profile = parsed("");
    profile.addProperties("SCRIPT", ZOL_CString((scratch / "./%NAME").c_str()));
    profile.addProperties("BARE", ZOL_CString("script"));
    profile.addProperties("NOWHERE", ZOL_CString("/no/where"));
    profile.addProperties("COMMAND", listOf({(scratch / "script").c_str(), "-v", "all"}));

    // The mode sets how much must exist: 0 asks only for an absolute path, 1 for the file itself
    // and 2 for its directory, which is why the last complaint names /no. The name is also
    // resolved first: "./%NAME" becomes "script" in the scratch directory.
    const auto file = [&](const char* key, int mode) {
        return profile.getFileNameProperty(key, ZOL_File::TYPE_FILE, mode, "%NAME", "script");
    };
    EXPECT_EQ(file("SCRIPT", 1), (scratch / "script").c_str());
    EXPECT_EQ(file("NOWHERE", 0), "/no/where");
    EXPECT_TRUE(raises("PXL8332E", "BARE", [&] { file("BARE", 0); }));
    EXPECT_TRUE(raises("PXL8345E", "no such file.", [&] { file("NOWHERE", 1); }));
    EXPECT_TRUE(raises("PXL8312E", "/no\n", [&] { file("NOWHERE", 2); }));
    // Only the first word has to be found as a file; the others are appended with blanks between
    // them.
    EXPECT_EQ(profile.getCommandProperty("COMMAND"), (scratch / "script -v all").c_str());
    EXPECT_TRUE(raises("PXL8345E", "script", [&] { profile.getCommandProperty("BARE"); }));
}

// The version has to be set before push(), which writes the record. The object that pop() returns
// passes to the caller, hence the owning pointer.
ZOL_OnlyPointer<ZOL_Profile> throughStream(const ZOL_Profile& profile, unsigned int version) {
    ZOL_StringSerialization written;
    written.setVersionForSerializable(ZOL_Profile::className, version);
    written.push(&profile);
    ZOL_StringSerialization read(written.getData());
    return ZOL_Profile::cast(ZOL_OnlyPointer<ZOL_Serializable>(read.pop()));
}

TEST(ProfileStream, CarriesWhatItsVersionKnows) {
    ZOL_Profile profile = parsed("K a\nK\nL b c");
    addDefault(profile, "K", "default");
    profile.setSectionTypeName("CLIENT");
    profile.setSectionInstanceName("ONE");
    profile.peekParameterDescriptors().insert(
        "K", ZOL_ParameterDescriptor("K", ZOL_ParameterDescriptor::TYPE_OPTION, "YES|NO", -1));

    // Every version carries the values, even the empty second instance of K, and the defaults. The
    // section type arrives from version 2 on, the instance name and the descriptors from version 3
    // on; earlier records leave them empty. Equality is therefore asked of version 3 only.
    for (unsigned int version : {1, 2, 3}) {
        const ZOL_OnlyPointer<ZOL_Profile> read = throughStream(profile, version);
        EXPECT_EQ(valuesOf(*read, "K"), "a|/");
        EXPECT_EQ(valuesOf(*read, "L"), "b|c");
        EXPECT_EQ(valuesOf(read->peekDefaults(), "K"), "default");
        EXPECT_EQ(read->getSectionTypeName(), version >= 2 ? "CLIENT" : "");
        EXPECT_EQ(read->getSectionInstanceName(), version >= 3 ? "ONE" : "");
        EXPECT_EQ(read->peekParameterDescriptors().entries(), version >= 3 ? 1 : 0);
    }
    EXPECT_EQ(throughStream(profile, 3)->getParameterDescriptor("K").getOption(1), "NO");
    EXPECT_TRUE(*throughStream(profile, 3) == profile);
}

TEST(ProfileStream, IsReadAndWrittenAsInEachRelease) {
    // The explicit length of 11 keeps the trailing NUL, at which a plain C string would end. In
    // the record, K has three values: a, this string of one NUL, and b. The middle one marks where
    // the next instance begins, so they are read as a|/|b.
    const std::string nextKey("\nstring=1,\0", 11);
    const std::string keywords =
        textOf(nullptr) + "\nint=1\nstring=1,K\nint=3\nstring=1,a" + nextKey + "\nstring=1,b";
    const std::string type = "\nint=1\nstring=6,CLIENT";
    const ZOL_ParameterDescriptor descriptor("K", ZOL_ParameterDescriptor::TYPE_OPTION, "YES|NO",
                                             -1);
    // After the key and the type come the multiplicity -1 and the number of options, 2, then each
    // option followed by a 1.
    EXPECT_EQ(
        writtenAs(1, descriptor),
        recordOf<ZOL_ParameterDescriptor>(
            1, "\nstring=1,K\nint=3\nint=-1\nint=2\nstring=3,YES\nint=1\nstring=2,NO\nint=1"));
    const auto answers = [](ZOL_Profile& profile) {
        return valuesOf(profile, "K") + " " + profile.getSectionTypeName().data() +
               profile.getSectionInstanceName().data();
    };
    // Versions 1 and 2 have int=0 after the keywords. Version 3 has none there and goes on from
    // the section type to one descriptor and the instance name.
    expectReleases(
        parsed(""), answers,
        {{1, keywords + "\nint=0", "a|/|b "},
         {2, keywords + "\nint=0" + type, "a|/|b CLIENT"},
         {3, keywords + type + "\nint=1\nstring=1,K" + textOf(&descriptor) + "\nstring=3,ONE",
          "a|/|b CLIENTONE"}});
}

// Only the trace output leaves the password out. The serialization has to carry it, because the
// reader needs the value.
TEST(ProfileStream, HidesPasswordsWhereTheStreamDoes) {
    ZOL_Profile profile = parsed("COPYSERVICES_PASSWORD secret\nUSER root");
    std::ostringstream trace;
    trace << &profile;
    EXPECT_EQ(trace.str().find("secret"), std::string::npos);
    EXPECT_NE(trace.str().find("root"), std::string::npos);
    EXPECT_EQ(valuesOf(*throughStream(profile, 3), "COPYSERVICES_PASSWORD"), "secret");
}

// Each call puts one more profile in front of the defaults. A chain of a thousand ends in an
// exception on the way through the stream instead of in unbounded recursion.
TEST(ProfileStream, EndlessDefaultsAreDamage) {
    ZOL_Profile profile = parsed("");
    for (int i = 0; i < 1000; ++i)
        addDefault(profile, "K", "V");
    EXPECT_THROW(throughStream(profile, 3), ZOL_InstantiationException);
}

// peekDefaults() gives access to the copy's own defaults. If copying shared them, the change would
// show in the original.
TEST(Profile, CopiesShareNothing) {
    ZOL_Profile profile = parsed("");
    addDefault(profile, "K", "default");
    ZOL_Profile copy(profile);
    copy.peekDefaults().replaceProperties("K", ZOL_CString("changed"));
    EXPECT_EQ(profile.getSingleProperty("K", true), "default");
}

// The source of the assignment is part of its target, so the defaults must not be released before
// their content has been taken over. L disappears because only the profile itself had it.
TEST(Profile, CanTakeTheContentOfItsDefaults) {
    ZOL_Profile profile = parsed("K own\nL own");
    addDefault(profile, "K", "default");
    profile = profile.peekDefaults();
    EXPECT_EQ(valuesOf(profile, "K"), "default");
    EXPECT_FALSE(profile.hasProperty("L"));
}

}  // namespace
