/*
 * Parses keyword text into a section and compares its validation outcome, its getters and its
 * stored form with expected values. The fixture supplies the statements that a valid section needs
 * and pretends a program path, from which the section derives the place of its library. Further
 * tests follow the section as it rewrites a client section, and as its tape keyword comes and goes
 * with offload support.
 */
#include "sections/zol-kv7standbyprofile.h"

#include "tests/failure.h"
#include "tests/releases.h"
#include "tests/sections/outcome.h"
#include "tests/started-as.h"

namespace {

using Section = ZOL_Kv7StandbyProfile;

class StandbySection : public testing::Test {
protected:
    // What every profile must tell.
    std::string mandatory() {
        // Both flash commands name this one empty file, written on each call, so they point at a
        // path that exists.
        const std::string script = mFiles / "script";
        writeFile(script, "");
        return "KV7_PRODUCTIVE_SERVER Host 50000\nKV7_ALIAS prd\nPRE_FLASH_CMD " + script +
               "\nPOST_FLASH_CMD " + script + "\n";
    }

    ScratchDirectory mFiles;
    // Must stay below mFiles: members are initialized in the order of their declaration, and this
    // one takes its path from the directory.
    StartedAs mProgram{mFiles / "program"};
};

TEST_F(StandbySection, ChecksItsValues) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "valid"},
        {"KV7_AUTH_TYPE gssplugin", "valid"},
        {"KV7_AUTH_TYPE kerberos", "PXL8368E"},
        {"APPLICATION_TYPE anything", "valid"},
        {"INFILE /file", "PXL8310E"},
        // The rules of the CLIENT section.
        {"RQV_BACKUP YES LATEST", "valid"},
        {"RQV_BACKUP YES RQV_ONLY", "PXL8404E"},
        {"MAX_VERSIONS 3", "valid"},
        {"MAX_VERSIONS 0", "PXL8327E"},
        {"DEVICE_CLASS A USE_AT MON\nDEVICE_CLASS B USE_AT TUE", "valid"},
        {"DEVICE_CLASS A USE_AT MON\nDEVICE_CLASS B USE_AT MON", "PXL8566E"},
    };
    for (const auto& [statement, result] : cases) {
        // A fresh section for each case keeps one statement from leaking into the next. The empty
        // statement shows that the mandatory ones are enough alone.
        Section section;
        parse(mandatory() + statement, section);
        EXPECT_EQ(validity(section), result) << statement;
    }
}

TEST_F(StandbySection, AnswersWhatConnectsToTheProductionServer) {
    Section section;
    // Nothing is parsed yet, so 4 is the answer for a missing KV7_AUTH_TYPE.
    EXPECT_EQ(section.getAuthType(), 4);
    // The library is sought relative to the directory of the program, and the ".." stays in the
    // text unresolved.
    EXPECT_EQ(section.getKv7LibraryName(), (mFiles.path() + "/../lib64/libkv7.so.1").c_str());
    parse(mandatory(), section);
    // The alias was stated as prd and is answered in upper case, while the host name below keeps
    // its spelling.
    EXPECT_EQ(section.getDBAlias(), "PRD");
    for (const auto& [type, code] : {std::pair("data_encrypt", 11), std::pair("GSSPLUGIN", 9)}) {
        section.replaceProperties("KV7_AUTH_TYPE", ZOL_CString(type));
        EXPECT_EQ(section.getAuthType(), code);
    }
    EXPECT_EQ(section.getProductiveServerHostname(), "Host");
    EXPECT_EQ(section.getProductiveServerPort(), "50000");
    // One value lacks the port and three are too many. The host name is still taken from the first
    // value, but asking for the port raises the message.
    for (const auto& server : {listOf({"host"}), listOf({"host", "1", "2"})}) {
        section.replaceProperties("KV7_PRODUCTIVE_SERVER", server);
        EXPECT_EQ(section.getProductiveServerHostname(), "host");
        EXPECT_TRUE(raises("PXL8311E", "Allowed values: kv7prd.example.com 50000",
                           [&] { section.getProductiveServerPort(); }));
    }
}

TEST_F(StandbySection, DescribesARepeatedDeviceClass) {
    const std::pair<const char*, int> cases[] = {
        {"", 1},
        {"DEVICE_CLASS MIRROR", 1},
        {"DEVICE_CLASS MIRROR use_at MON", -1},
        {"DEVICE_CLASS A\nDEVICE_CLASS B", -1},
    };
    // A plain device class may occur once. A USE_AT clause in either case, or a second statement,
    // changes the multiplicity from 1 to -1.
    for (const auto& [statements, multiplicity] : cases) {
        Section section;
        parse(statements, section);
        EXPECT_EQ(section.getParameterDescriptor("DEVICE_CLASS").getMultiplicity(), multiplicity)
            << statements;
    }
}

TEST_F(StandbySection, MakesTheClientSectionWorkForIt) {
    Section section;
    parse("RQV_BACKUP\nRQV_BACKUP yes USE_FOR MIRROR\nDEVICE_CLASS mirror\nPRE_FLASH_CMD /before",
          section);
    // The client brings one command that the section lacks, which must survive, and a MAX_VERSIONS
    // that the section must override.
    ZOL_Profile client = parsed("POST_FLASH_CMD /after\nMAX_VERSIONS 2");
    section.updateClientSection(client);
    EXPECT_EQ(valuesOf(client, "PRE_FLASH_CMD"), "/before");
    EXPECT_EQ(valuesOf(client, "POST_FLASH_CMD"), "/after");
    EXPECT_EQ(valuesOf(client, "MAX_VERSIONS"), "ADAPTIVE");
    EXPECT_EQ(valuesOf(client, "DEVICE_CLASS"), "MIRROR");
    // The bare RQV_BACKUP arrives as NO and the second statement follows in upper case, so both
    // are carried over in their order.
    EXPECT_EQ(valuesOf(client, "RQV_BACKUP"), "NO|/|YES|USE_FOR|MIRROR");
    EXPECT_EQ(valuesOf(client, "OFFLOAD_SECTION_TO_USE"), "OFFLOAD_KV7STANDBY");
}

TEST_F(StandbySection, IsStoredWithItsSupportForTapes) {
    const auto answers = [](Section& section) {
        return textOf(section.getKeywords(Section::KEYWORDS_OPTIONAL, Section::KEYWORDS_STRICT));
    };
    // With int=0 as its stored form, the section lists no RQV_BACKUP among its optional keywords.
    expectReleases(Section(), answers,
                   {{1, "\nint=0", "KV7_USERNAME|KV7_AUTH_TYPE|MAX_VERSIONS|DEVICE_CLASS"}});
}

TEST_F(StandbySection, KnowsTapeBackupsOnlyWithTheirSupport) {
    Section section;
    parse(mandatory(), section);
    // The support is switched after parsing, so the section has to drop or supply RQV_BACKUP on an
    // existing profile. Switched on, it answers LATEST although no statement named it.
    section.setOffloadSupport(false);
    EXPECT_FALSE(section.hasProperty("RQV_BACKUP"));
    EXPECT_EQ(validity(section), "valid");
    section.setOffloadSupport(true);
    EXPECT_EQ(valuesOf(section, "RQV_BACKUP"), "LATEST");
    EXPECT_EQ(validity(section), "valid");
}

}  // namespace
