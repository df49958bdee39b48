// The CLIENT section: what its keywords answer, and how it is listed, validated and written.
#include "profile/zol-zephmarkprofileclient.h"

#include <gtest/gtest.h>

#include <functional>

#include "library/system/zol-system.h"
#include "profile/zol-multisegmentprofile.h"
#include "tests/environment.h"
#include "tests/failure.h"
#include "tests/places.h"
#include "tests/profile/client-section.h"
#include "tests/releases.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;

// Getters by the name of what they answer.
const struct {
    const char* name;
    std::function<ZOL_CString(Client&)> answer;
} GETTERS[] = {
    {"application", [](Client& s) { return ZOL_System::toCString(s.getApplicationType()); }},
    {"volume manager", [](Client& s) { return ZOL_System::toCString(s.getVolumeManager()); }},
    {"suspend", [](Client& s) { return ZOL_System::toCString(s.getSuspendType()); }},
    {"freeze", [](Client& s) { return s.getLvmFreeze(); }},
    {"flash",
     [](Client& s) { return ZOL_System::toCString(s.getTimeoutOfPhase("TIMEOUT_FLASH")); }},
    {"close",
     [](Client& s) { return ZOL_System::toCString(s.getTimeoutOfPhase("TIMEOUT_CLOSE")); }},
    {"identifier", [](Client& s) { return s.getGlobalSystemIdentifier("prd"); }},
    {"prefix", [](Client& s) { return s.getBackupIdPrefix(); }},
    {"group", [](Client& s) { return s.getHaClusterName(); }},
    {"versions", [](Client& s) { return ZOL_System::toCString(s.getMaxVersions()); }},
    {"full", [](Client& s) { return s.getAllowFullFileBackup(); }},
};

// A misspelt name in a table of cases gives "no getter", which matches no expected answer, so the
// case fails instead of being skipped.
ZOL_CString ask(const std::string& what, Client& section) {
    for (const auto& [name, answer] : GETTERS)
        if (what == name)
            return answer(section);
    return "no getter";
}

TEST(ClientSection, AppliesTheRulesOfItsKeywords) {
    // Enumerations are compared by their numbers, so ORACLE is 3 and AUTO is 0. Some keywords
    // count only in certain sections: TARGET_DATABASE_SUSPEND NO changes nothing for KV7, and with
    // ASM the freeze is NO whatever LVM_FREEZE_THAW says, even the otherwise invalid ICE. A number
    // may have a unit behind it, as 10min gives 10. An identifier that is not set is built from
    // the application and the argument: SAP and prd give KV7_PRD.
    const struct {
        const char* text;
        const char* what;
        const char* answer;
    } cases[] = {
        {"APPLICATION_TYPE oracle", "application", "3"},
        {"APPLICATION_TYPE AUTO", "application", "0"},
        {"APPLICATION_TYPE ORACLE\nVOLUME_MGR asm", "volume manager", "1"},
        {"APPLICATION_TYPE ORACLE", "suspend", "1"},
        {"APPLICATION_TYPE ORACLE\nTARGET_DATABASE_SUSPEND offline", "suspend", "2"},
        {"APPLICATION_TYPE KV7\nTARGET_DATABASE_SUSPEND NO", "suspend", "1"},
        {"APPLICATION_TYPE VMWARE", "suspend", "0"},
        {"APPLICATION_TYPE KV7", "freeze", "AUTO"},
        {"APPLICATION_TYPE VMWARE", "freeze", "NO"},
        {"APPLICATION_TYPE ORACLE\nVOLUME_MGR ASM\nLVM_FREEZE_THAW ICE", "freeze", "NO"},
        {"APPLICATION_TYPE GENERIC\nTARGET_DATABASE_SUSPEND NO\nLVM_FREEZE_THAW yes", "freeze",
         "YES"},
        {"APPLICATION_TYPE KV7", "flash", "120"},
        {"APPLICATION_TYPE KV7\nTIMEOUT_FLASH 5", "flash", "5"},
        {"APPLICATION_TYPE KV7\nLVM_FREEZE_THAW NO\nTIMEOUT_FLASH 3", "flash", "3"},
        {"APPLICATION_TYPE KV7\nTIMEOUT_CLOSE 10min", "close", "10"},
        {"APPLICATION_TYPE SAP", "identifier", "KV7_PRD"},
        {"APPLICATION_TYPE SAP_ORACLE", "identifier", "ORA_PRD"},
        {"APPLICATION_TYPE GENERIC_ZNRX", "identifier", "GEN_PRD"},
        {"GLOBAL_SYSTEM_IDENTIFIER own", "identifier", "OWN"},
        {"APPLICATION_TYPE SAP_ORACLE", "prefix", "SAP___"},
        {"APPLICATION_TYPE KV7\nBACKUPIDPREFIX abc", "prefix", "ABC"},
        {"APPLICATION_TYPE KV7", "group", "NODE0007"},
        {"APPLICATION_TYPE KV7\nPARTITION_GROUP a 6\nPARTITION_GROUP b 5 7", "group", "B"},
        {"APPLICATION_TYPE GENERIC", "group", "GENERIC"},
        {"APPLICATION_TYPE ORACLE", "group", "ORACLE"},
        {"APPLICATION_TYPE KV7\nMAX_VERSIONS 3", "versions", "3"},
        {"APPLICATION_TYPE SAP_ORACLE", "full", "NO"},
    };
    for (const auto& [text, what, answer] : cases) {
        // The 7 is the number of the node. Without partition groups a KV7 section answers
        // NODE0007; with them it answers the group that lists 7, which is B for "a 6" and "b 5 7".
        Client section = client(text, 7);
        EXPECT_EQ(ask(what, section), answer) << text;
    }
}

TEST(ClientSection, RefusesWrongValues) {
    // Each case names the message and a part of its text, mostly the value and what is allowed
    // instead. The large numbers guard against cutting to 32 bits: 4294967297 is 2 to the power of
    // 32 plus 1 and would pass as 1, and 4294967303 would pass as partition 7. TIMEOUT_FLASH 4 is
    // refused here but 3 is accepted above, because the lower limit of 5 applies only while the
    // file system freeze is not switched off. INFILE fails for ORACLE because the keyword does not
    // belong there, not because of the file.
    const struct {
        const char* text;
        const char* identifier;
        const char* complaint;
    } cases[] = {
        {"", "PXL8307E", "APPLICATION_TYPE"},
        {"APPLICATION_TYPE db", "PXL8327E", "APPLICATION_TYPE is not valid: DB"},
        {"APPLICATION_TYPE ORACLE\nVOLUME_MGR ZFS", "PXL8327E", "ZFS\nAllowed values: LVM, ASM\n"},
        {"APPLICATION_TYPE ORACLE\nTARGET_DATABASE_SUSPEND ON", "PXL8327E", "SUSPEND is not valid"},
        {"APPLICATION_TYPE KV7\nLVM_FREEZE_THAW ICE", "PXL8330E", "says: LVM_FREEZE_THAW ICE\n"},
        {"APPLICATION_TYPE VMWARE\nLVM_FREEZE_THAW YES", "PXL8367E", "suspended"},
        {"APPLICATION_TYPE KV7\nTIMEOUT_FLASH 4", "PXL8327E", "4\nAllowed values: 5, 6, 7 ...\n"},
        {"APPLICATION_TYPE KV7\nTIMEOUT_CLOSE soon", "PXL8327E", "TIMEOUT_CLOSE is not valid: SO"},
        {"APPLICATION_TYPE KV7\nTIMEOUT_VERIFY -5", "PXL8327E",
         "-5\nAllowed values: 1, 2, 3 ...\n"},
        {"APPLICATION_TYPE KV7\nTIMEOUT_PREPARE 4294967297", "PXL8327E", "4294967297"},
        {"APPLICATION_TYPE ORACLE\nBACKUPIDPREFIX ABC", "PXL1002E",
         "6 characters.\nThe profile says: BACKUPIDPREFIX ABC\n"},
        {"APPLICATION_TYPE KV7\nPARTITION_GROUP A 6 7\nPARTITION_GROUP B 7", "PXL8406E", "7"},
        {"APPLICATION_TYPE KV7\nPARTITION_GROUP A 6 X", "PXL8407E", "group A"},
        {"APPLICATION_TYPE KV7\nPARTITION_GROUP A 4294967303", "PXL8407E", "group A"},
        {"APPLICATION_TYPE KV7\nMAX_VERSIONS many", "PXL8327E", "MAX_VERSIONS is not valid: MANY"},
        {"APPLICATION_TYPE KV7\nMAX_VERSIONS 0", "PXL8327E",
         "0\nAllowed values: ADAPTIVE, 1, 2, 3 ...\n"},
        {"APPLICATION_TYPE KV7\nMAX_VERSIONS 4294967297", "PXL8327E", "4294967297"},
        {"APPLICATION_TYPE KV7\nNEGATIVE_LIST files", "PXL8332E",
         "says: NEGATIVE_LIST files\nAllowed values: NO_CHECK, WARN, ERROR, /"},
        {"APPLICATION_TYPE KV7\nNEGATIVE_LIST /No/Such", "PXL8345E", "/No/Such"},
        {"APPLICATION_TYPE KV7\nEXTERNAL_LVM_PLUGIN plugin", "PXL8332E", "EXTERNAL_LVM_PLUGIN"},
        {"APPLICATION_TYPE GENERIC\nINFILE /No/Such", "PXL8345E", "/No/Such"},
        {"APPLICATION_TYPE GENERIC\nPRE_FLASH_CMD /No/Such now", "PXL8345E", "/No/Such"},
        {"APPLICATION_TYPE KV7\nRQV_BACKUP MAYBE", "PXL8603E",
         "RQV_BACKUP.\nAllowed values: NO, YES, RQV"},
        {"APPLICATION_TYPE KV7\nDEVICE_CLASS A USE_AT MONDAY", "PXL8368E",
         "Allowed values: SUN, MON"},
        {"APPLICATION_TYPE ORACLE\nINFILE /etc/passwd", "PXL8310E", "INFILE"},
        {"APPLICATION_TYPE KV7\nBID 1", "PXL8310E", "BID"},
    };
    for (const auto& [text, identifier, complaint] : cases) {
        Client section = client(text, 7);
        EXPECT_TRUE(raises(identifier, complaint, [&] { section.validate(); })) << text;
    }
    // Without a node number the members of the groups are not examined, so X is no error here.
    EXPECT_NO_THROW(client("APPLICATION_TYPE KV7\nPARTITION_GROUP A X").validate());
}

TEST(ClientSection, TakesValuesFromTheEnvironment) {
    // A named object, so that the variables stay set until the end of the test.
    const Environment environment({{"KDR_TIMEOUT_PREPARE", "600"},
                                   {"KDR_VOLUME_MGR", "asm"},
                                   {"KDR_ALLOW_FULL_FILE_BACKUP", "yes"},
                                   {"KDR_GLOBAL_SYSTEM_IDENTIFIER", "here"}});
    Client section = client("APPLICATION_TYPE ORACLE\nTIMEOUT_PREPARE 1200");
    // The variable wins over the 1200 of the profile, and the section then holds 600 as its own
    // value. The identifier from the environment is also kept, in its own case, whereas one from
    // the profile is turned into upper case.
    EXPECT_EQ(section.getTimeoutOfPhase("TIMEOUT_PREPARE"), 600);
    EXPECT_EQ(section.getVolumeManager(), Client::ASM);
    EXPECT_TRUE(section.isFullFileBackupAllowed());
    EXPECT_EQ(section.getGlobalSystemIdentifier("prd"), "here");
    EXPECT_EQ(valuesOf(section, "TIMEOUT_PREPARE"), "600");
    EXPECT_EQ(valuesOf(section, "GLOBAL_SYSTEM_IDENTIFIER"), "here");
    EXPECT_EQ(valuesOf(section, "VOLUME_MGR"), "not set") << "for hosts that the section goes to";
    EXPECT_EQ(valuesOf(section, "ALLOW_FULL_FILE_BACKUP"), "not set") << "unknown to ORACLE";

    // All but the time-outs leave the last word to the profile.
    Client own = client("APPLICATION_TYPE ORACLE\nVOLUME_MGR LVM");
    EXPECT_EQ(own.getVolumeManager(), Client::LVM);

    EXPECT_NO_THROW(client("APPLICATION_TYPE KV7").validate()) << "whose keyword it is not";
}

TEST(ClientSection, ListsTheKeywordsOfItsApplication) {
    // Takes the section by value, because listing needs a section that may change and the calls
    // pass temporaries.
    const auto list = [](Client section, int type = Client::KEYWORDS_ALL) {
        return textOf(section.getKeywords(Client::KeywordType(type), Client::KEYWORDS_STRICT));
    };
    EXPECT_EQ(list(client("APPLICATION_TYPE KV7")),
              "BACKUPIDPREFIX|APPLICATION_TYPE|RQV_BACKUP|MAX_VERSIONS|LVM_FREEZE_THAW|"
              "NEGATIVE_LIST|ENHANCED_PARTITIONING|TIMEOUT_FLASH|GLOBAL_SYSTEM_IDENTIFIER|"
              "DEVICE_CLASS|OFFLOAD_SECTION_TO_USE|PARTITION_GROUP|EXTERNAL_LVM_PLUGIN|"
              "IGNORE_LVM_MIRROR_CHECK_ERROR|DELETE_FORCE|TIMEOUT_PARTITION|TIMEOUT_PREPARE|"
              "TIMEOUT_VERIFY|TIMEOUT_CLOSE|TIMEOUT_FLASHRESTORE|TIMEOUT_COMPLETERESTORE");
    // Only the optional group: APPLICATION_TYPE is missing because it is mandatory, and the longer
    // time-outs because they are advanced.
    EXPECT_EQ(list(client("APPLICATION_TYPE SAP_ORACLE"), Client::KEYWORDS_OPTIONAL),
              "BACKUPIDPREFIX|TARGET_DATABASE_SUSPEND|RQV_BACKUP|MAX_VERSIONS|LVM_FREEZE_THAW|"
              "ENHANCED_PARTITIONING|TIMEOUT_FLASH|GLOBAL_SYSTEM_IDENTIFIER|DEVICE_CLASS");

    // Without an application type it cannot be decided which keywords apply, so the tolerant list
    // is empty.
    Client unknown(-1);
    EXPECT_EQ(textOf(unknown.getKeywords(Client::KEYWORDS_ALL, Client::KEYWORDS_TOLERANT)), "");

    // Validation can change the section: LVM_FREEZE_THAW has no meaning with ASM, and the
    // statement is gone afterwards instead of being refused.
    Client asmSection = client("APPLICATION_TYPE ORACLE\nVOLUME_MGR ASM\nLVM_FREEZE_THAW YES");
    EXPECT_NO_THROW(asmSection.validate());
    EXPECT_FALSE(asmSection.hasProperty("LVM_FREEZE_THAW"));
}

// A derived section has keywords of its own for snapshots of SAP on Oracle.
class CloneSection : public Client {
public:
    using Client::Client;
    // Apart from its type, this name is all that sets the class apart from Client.
    ZOL_WString getClassName() const override { return L"CloneSection"; }
};

TEST(ClientSection, DerivedSectionsCountSnapshotsApart) {
    // In such a section MAX_SNAPSHOT_VERSIONS and RQV_BACKUP_FROM_SNAPSHOT take over the roles of
    // MAX_VERSIONS and RQV_BACKUP. The general getters answer from them, and MAX_VERSIONS itself
    // is refused.
    CloneSection section(-1);
    parse("APPLICATION_TYPE SAP_ORACLE\nMAX_SNAPSHOT_VERSIONS 2\nRQV_BACKUP_FROM_SNAPSHOT YES",
          section);
    EXPECT_NO_THROW(section.validate());
    EXPECT_EQ(section.getMaxVersions(), 2);
    EXPECT_TRUE(section.isOffloadTapeBackup(""));
    section.replaceProperties("MAX_VERSIONS", ZOL_CString("3"));
    EXPECT_TRUE(raises("PXL8310E", "MAX_VERSIONS", [&] { section.validate(); }));
}

TEST(ClientSection, IsWrittenWithWhatItAnswers) {
    Client section = client("APPLICATION_TYPE SAP\nPARTITION_GROUP A 0 1\nRQV_BACKUP\n");
    // The commented lines show what the section would answer, including values derived from
    // others: the prefix KV7___ follows from SAP. RQV_BACKUP is set without a value, and that
    // alone makes the result incomplete.
    EXPECT_EQ(save(section),
              "# BACKUPIDPREFIX KV7___\nAPPLICATION_TYPE SAP\nPARTITION_GROUP A 0 1\n"
              "# RQV_BACKUP !!! WARNING: PARAMETER IS USER DEFINED BUT HAS NO VALUE SET !!!\n"
              "# MAX_VERSIONS ADAPTIVE\n# LVM_FREEZE_THAW AUTO\n# NEGATIVE_LIST NO_CHECK\n"
              "# ENHANCED_PARTITIONING YES\n# TIMEOUT_FLASH 120\n# GLOBAL_SYSTEM_IDENTIFIER \n"
              "# DEVICE_CLASS STANDARD\nincomplete");
    Client generic = client("APPLICATION_TYPE GENERIC");
    // A keyword whose default is empty is written as its name and a blank.
    EXPECT_NE(save(generic, Client::KEYWORDS_OPTIONAL)
                  .find("# INFILE \n# PRE_FLASH_CMD \n# POST_FLASH_CMD \n# RQV_BACKUP NO\n"),
              std::string::npos);
}

TEST(ClientSection, OffersItsKeywordsToTools) {
    Client section(-1);
    EXPECT_EQ(textOf(section.getParameterDescriptor("APPLICATION_TYPE").getOptions()),
              "SAP|KV7|ORACLE|SAP_ORACLE|GENERIC|VMWARE|GENERIC_ZNRX");
    // The multiplicity follows the values present: one plain statement gives 1, but USE_AT or a
    // second statement makes the keyword repeatable, shown as -1.
    const auto repetitions = [](const char* text) {
        return client(text).getParameterDescriptor("DEVICE_CLASS").getMultiplicity();
    };
    EXPECT_EQ(repetitions("DEVICE_CLASS A B"), 1);
    EXPECT_EQ(repetitions("DEVICE_CLASS A USE_AT MON"), -1);
    EXPECT_EQ(repetitions("DEVICE_CLASS A\nDEVICE_CLASS B"), -1);
}

TEST(ClientSection, IsReadAndWrittenAsInEachRelease) {
    // A keyword list needs an application type, so one is set before asking. There is no direct
    // question for tape here; a KV7 section normally lists RQV_BACKUP, so its absence shows what
    // the record said.
    const auto answers = [](Client& section) {
        section.addProperties("APPLICATION_TYPE", ZOL_CString("KV7"));
        const bool goesToTape = section.getKeywords(Client::KEYWORDS_ALL, Client::KEYWORDS_STRICT)
                                    .contains("RQV_BACKUP");
        return std::string(section.getZephmarkType().data()) + " " +
               section.getHaClusterName().data() + (goesToTape ? " tape" : "") +
               (section.isKv7Standby() ? " standby " : " ") +
               textOf(section.peekToleratedAdditionalFiles());
    };
    // The 3 in the record is the node that appears in NODE0003. Version 2 appends a count and the
    // tolerated files, so a record of version 1 yields an empty list and the answer ends with a
    // blank.
    const std::string first = "\nint=1\nstring=4,INCR\nint=3\nint=0\nint=1";
    expectReleases(
        Client(-1), answers,
        {{1, first, "INCR NODE0003 standby "},
         {2, first + "\nlong=1\nstring=9,/db/notes", "INCR NODE0003 standby /db/notes"}});
}

TEST(ClientSection, SectionsAreEquivalentThatKeepAndFreezeAlike) {
    Client three = client("APPLICATION_TYPE KV7\nMAX_VERSIONS 3");
    // Asks in both directions, and once with each value of the flag, so an answer that depends on
    // the order of the sections fails.
    const auto isLike = [&](const char* text) {
        Client other = client(text);
        return three.isEquivalent(other, false) && other.isEquivalent(three, true);
    };
    // The application type does not count, only how many versions are kept and how the file
    // systems are frozen. A section without MAX_VERSIONS is adaptive and so not like one that
    // keeps 3.
    EXPECT_TRUE(isLike("APPLICATION_TYPE ORACLE\nMAX_VERSIONS 3"));
    EXPECT_FALSE(isLike("APPLICATION_TYPE KV7"));
    EXPECT_FALSE(isLike("APPLICATION_TYPE KV7\nMAX_VERSIONS 4"));
    EXPECT_FALSE(isLike("APPLICATION_TYPE KV7\nMAX_VERSIONS 3\nLVM_FREEZE_THAW NO"));
}

TEST(ClientSection, KnowsThePartitionsOfAGroup) {
    // Statements with the same name form one group, and names match in either case. 65536 does not
    // fit into a short and would become 0 if cut, so it is left out: the partitions are 0, 1 and
    // 5.
    Client section =
        client("PARTITION_GROUP a 0 1\nPARTITION_GROUP b 2\nPARTITION_GROUP a 65536 5");
    const ZOL_List<short> partitions = section.getNodesForPartitionGroupName("A");
    ASSERT_EQ(partitions.entries(), 3);
    EXPECT_EQ(partitions[2], 5);
    EXPECT_TRUE(raises("PXL8407E", "group C", [&] { section.getNodesForPartitionGroupName("C"); }));
}

TEST(ClientSection, TheSampleProfileIsInOrder) {
    // The CLIENT segment has to be added before parsing, so that the parser finds a section to
    // fill. The profile keeps the section; the reference below is valid only as long as the
    // profile lives.
    ZOL_MultiSegmentProfile profile;
    profile.addSegment("CLIENT", ZOL_OnlyPointer<ZOL_Profile>(new Client(1)));
    ZOL_Profile::StandardParser(SAMPLE_DIR "/profile").parse(profile);
    Client& section = Client::cast(*profile.peekUniqueSegment("CLIENT"));
    EXPECT_NO_THROW(section.validate());
    const struct {
        const char* what;
        const char* answer;
    } cases[] = {
        {"application", "2"}, {"volume manager", "0"}, {"suspend", "1"},
        {"freeze", "AUTO"},   {"flash", "60"},         {"identifier", "KV7_PRD"},
        {"prefix", "KV7___"}, {"group", "DATA"},       {"close", "3600"},
        {"full", "NO"},
    };
    for (const auto& [what, answer] : cases)
        EXPECT_EQ(ask(what, section), answer) << what;
    EXPECT_TRUE(section.hasAdaptiveVersioning());
    EXPECT_TRUE(section.hasAutomaticFreezePolicy());
    // The sum is empty only if all four texts are, so one comparison covers them.
    EXPECT_EQ(section.getInFile() + section.getPreFlashCmdFile() + section.getPostFlashCmdFile() +
                  section.getExternalLvmPlugin(),
              "");
    EXPECT_TRUE(section.doCreateConsolidatedPartitionMessage());
    EXPECT_FALSE(section.isDeleteForce());
    EXPECT_TRUE(section.hasNegativeWarning());
    EXPECT_FALSE(section.isOffloadTapeBackup("DEVICE_CLASS:MIRROR"));
    EXPECT_TRUE(section.isOffloadTapeBackup("DEVICE_CLASS:STANDARD"));
    // The device classes are checked against the segments found in the file, which the section
    // cannot know by itself.
    ZOL_Profile::Values sections = profile.getFoundSegmentNames();
    EXPECT_NO_THROW(section.assertDeviceClasses(sections));
}

}  // namespace
