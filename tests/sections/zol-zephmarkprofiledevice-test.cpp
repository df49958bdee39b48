/*
 * Builds device class sections from a hardware type and a few statements, then compares their
 * answers or PXL messages with tables of expected results. Target sets follow an order of calls:
 * LVM attributes are attached first where a clone is involved, then loadTargetSets runs, and after
 * that names can be listed and one set selected. Attributes and passwords come from the calling
 * program instead of the profile, and the tests check that they survive copying and serialization.
 * The static switch for the QOR conversion is shared by all sections, so the test that sets it
 * also resets it.
 */
#include "sections/zol-zephmarkprofiledevice.h"

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-system.h"
#include "profile/zol-hvtfile.h"
#include "repository/zol-storagedevicecapabilities.h"
#include "repository/zol-targetnamingtargetset.h"
#include "sections/zol-zephmarkprofileoracle.h"
#include "sections/zol-zephmarkprofilevmware.h"
#include "tests/failure.h"
#include "tests/places.h"
#include "tests/recording-writer.h"
#include "tests/releases.h"
#include "tests/repository/volumes.h"
#include "tests/sections/outcome.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;
using Section = ZOL_ZephmarkProfileDevice;

// Puts the type first and ends it with a line break, so callers pass further statements without a
// leading one. With none given, the section holds the type alone, plus whatever the section
// derives from it.
Section sectionOf(const std::string& type, const std::string& statements = "") {
    Section section("DEVICE_CLASS");
    parse("COPYSERVICES_HARDWARE_TYPE " + type + "\n" + statements, section);
    return section;
}

// Fills in the clone name alone. A test that needs more attributes sets them on the result, as the
// serialization test does with volumeManager.
Section::Lvm forClone(const char* database) {
    Section::Lvm attributes;
    attributes.cloneDatabaseName = database;
    return attributes;
}

TEST(DeviceSection, ChecksItsValues) {
    // The verdict on a keyword can depend on the type and on other keywords: TARGET_SETS suits QOR
    // but not SAN_DORSEN, and nocopy for a clone suits MVR but not HR5577. Validation reports
    // PXL8304W for bad intervals too, whereas the getters tested further down raise messages of
    // their own for the same values.
    const struct {
        const char* type;
        const char* statements;
        const char* result;
    } cases[] = {
        {"mvr", "COPYSERVICES_USERNAME user", "valid"},
        {"\"dont use\"", "", "PXL8304W"},
        {"MOUNT", "", "PXL8304W"},
        {"MVR", "STORAGE_SYSTEM_ID 1", "PXL8304W"},
        {"MVR", "LVM_MIRRORING MAYBE", "PXL8304W"},
        {"MVR", "CLONE_DATABASE MAYBE", "valid"},
        {"MVR", "RECON_INTERVAL 25", "PXL8304W"},
        {"MVR", "GRACE_PERIOD -5", "PXL8304W"},
        {"MVR", "ALLOW_NOCOPY_ZEPHMARK YES", "valid"},
        {"MVR", "CLONE_DATABASE YES\nALLOW_NOCOPY_ZEPHMARK YES", "valid"},
        {"HR5577", "CLONE_DATABASE YES\nALLOW_NOCOPY_ZEPHMARK YES", "PXL8304W"},
        {"QOR", "TARGET_SETS A", "valid"},
        {"SAN_DORSEN", "TARGET_SETS A", "PXL8304W"},
    };
    for (const auto& [type, statements, result] : cases) {
        Section section = sectionOf(type, statements);
        EXPECT_EQ(validity(section), result) << type << ": " << statements;
    }
}

TEST(DeviceSection, ListsNocopyForClonesOnly) {
    Section section = sectionOf("MVR");
    // Asks the section anew on each call, because the list depends on the properties it holds at
    // that moment.
    const auto list = [&] {
        return textOf(section.getKeywords(Section::KEYWORDS_ALL, Section::KEYWORDS_STRICT));
    };
    const std::string start =
        "COPYSERVICES_HARDWARE_TYPE|RECON_INTERVAL|GRACE_PERIOD|TARGET_SETS|VOLUMES_FILE|"
        "TARGET_NAMING|LVM_MIRRORING|CLONE_DATABASE|MOUNT_OPTIONS|ALLOW_ALL_ZEPHMARK_TYPES|";
    EXPECT_EQ(list(), start + "STORAGE_SYSTEM_ID");
    // Adding the property after parsing must be enough to make ALLOW_NOCOPY_ZEPHMARK appear, just
    // before STORAGE_SYSTEM_ID.
    section.addProperties("CLONE_DATABASE", ZOL_CString("YES"));
    EXPECT_EQ(list(), start + "ALLOW_NOCOPY_ZEPHMARK|STORAGE_SYSTEM_ID");
}

TEST(DeviceSection, TurnsQorIntoAGenericType) {
    for (const char* type : {"QOR", "qor"}) {
        Section section = sectionOf(type);
        // The conversion has already happened when parsing ends: the type reads as generic, and an
        // adapter name that no statement gave is present.
        EXPECT_EQ(section.getCopyServicesType(), Section::TYPE_GENERIC);
        EXPECT_EQ(valuesOf(section, "COPYSERVICES_ADAPTERNAME"), "qor/QorAdapter.jar");
    }
    // This static switch applies to sections of the whole program, so it must be set before the
    // section is parsed.
    Section::smSuppressAutomaticQORtoGenericConversion = true;
    EXPECT_EQ(sectionOf("QOR").getCopyServicesType(), Section::TYPE_QOR);
    // Without this reset, later tests in the same process would see QOR unconverted. A failed
    // EXPECT_EQ does not leave the test, so the line is still reached.
    Section::smSuppressAutomaticQORtoGenericConversion = false;
}

TEST(DeviceSection, OffersOnlyTypesThatBackupsCanUse) {
    for (const char* type : {"MOUNT", "RQV4NTR", "TAPE"}) {
        // Parsing takes these types without complaint; it is validate that refuses them. Its text
        // repeats the type and lists the permitted ones, QOR included although that becomes
        // GENERIC.
        Section section = sectionOf(type);
        const std::string complaint = "HARDWARE_TYPE is not valid: " + std::string(type) +
                                      "\nAllowed values: NAS_DORSEN, SAN_DORSEN, HR5577, HR3355, "
                                      "KLT455, MVR, GENERIC, QOR, ZNRX\n";
        EXPECT_TRUE(raises("PXL8304W", complaint, [&] { section.validate(); })) << type;
    }
}

TEST(DeviceSection, WritesAllThatItWasGiven) {
    // The blank in the user name checks that saving quotes it; otherwise it would come back as two
    // values.
    Section section = sectionOf("QOR", "COPYSERVICES_USERNAME \"a user\"\nGRACE_PERIOD 5");
    Section copy("DEVICE_CLASS");
    parse(save(section), copy);
    for (const char* keyword : {"COPYSERVICES_HARDWARE_TYPE", "COPYSERVICES_ADAPTERNAME",
                                "COPYSERVICES_USERNAME", "GRACE_PERIOD"})
        EXPECT_EQ(valuesOf(copy, keyword), valuesOf(section, keyword));
    // Restricted to mandatory keywords, the output is the type statement alone, and it names the
    // converted type, not the QOR that was parsed.
    EXPECT_EQ(save(section, Section::KEYWORDS_MANDATORY), "COPYSERVICES_HARDWARE_TYPE GENERIC\n");
}

TEST(DeviceSection, TellsHowTargetSetsAreNamed) {
    // A result is the number of the target set type as text, or a message. For MVR, A B with
    // TARGET_NAMING gives 2, but the same sets with VOLUMES_FILE raise PXL8333E. VOLUMES_FILE as
    // the value of TARGET_SETS is recognized in either case and must stand alone. A blank
    // TARGET_SETS gives 3 for GENERIC and 2 for MVR.
    const struct {
        const char* type;
        const char* statements;
        const char* result;
    } cases[] = {
        {"MVR", "", "0"},
        {"HR5577", "TARGET_SETS volumes_file\nVOLUMES_FILE /f", "1"},
        {"HR5577", "TARGET_SETS VOLUMES_FILE\nTARGET_NAMING x", "PXL8331E"},
        {"MVR", "TARGET_SETS VOLUMES_DIR", "PXL8408E"},
        {"MVR", "TARGET_SETS A volumes_file", "PXL8408E"},
        {"MVR", "TARGET_SETS A B\nTARGET_NAMING x", "2"},
        {"MVR", "TARGET_SETS A B\nVOLUMES_FILE /f", "PXL8333E"},
        {"GENERIC", "TARGET_SETS \" \"", "3"},
        {"MVR", "TARGET_SETS \" \"", "2"},
        {"SAN_DORSEN", "VOLUMES_FILE /f", "PXL8310E"},
        {"ZNRX", "TARGET_NAMING x", "PXL8310E"},
        {"SAN_DORSEN", "LVM_MIRRORING YES", "0"},
        {"NAS_DORSEN", "LVM_MIRRORING YES", "PXL8310E"},
    };
    for (const auto& [type, statements, result] : cases) {
        Section section = sectionOf(type, statements);
        EXPECT_EQ(outcome(section, &Section::getTargetSetType), result) << type << statements;
    }
}

TEST(DeviceSection, LoadsTargetSetsByName) {
    Section section = sectionOf("MVR", "TARGET_SETS A B\nTARGET_NAMING %TARGETSET_%SOURCE");
    // The names cannot be asked for before loadTargetSets has run.
    EXPECT_THROW(section.getTargetSetNames(), ZOL_IllegalAccessException);
    Volumes backup("b1");
    EXPECT_TRUE(raises("PXL8564E", "", [&] { section.validateTargetSetsForRestore(backup); }));

    // The device class is passed with its keyword in front, and the target set must keep just the
    // part after the colon.
    section.loadTargetSets("KV7.PRD.0", "DEVICE_CLASS:STD", "NODE0000", false);
    EXPECT_EQ(section.peekTargetSet()->getDeviceClass(), "STD");
    // The names keep the order of the statement, so index 1 is set B.
    const ZOL_CString id = section.getTargetSetNames()[1];
    // The id contains the stored form of its parts. A length of 7 shows that the database is kept
    // as KV7.PRD, without the .0 that was passed in.
    EXPECT_GT(id.index("string=7,KV7.PRD"), 0) << id;
    // Target sets can be loaded once per section; a second call is refused instead of replacing
    // them.
    EXPECT_THROW(section.loadTargetSets("KV7.PRD", "STD", "", false), ZOL_IllegalAccessException);

    // The counted pointer in the default log owns the writer, and this raw pointer merely looks at
    // it. The text therefore has to be read before the log is cleared.
    auto* log = new RecordingWriter;
    ZOL_DefaultLog::addToDefault(ZOL_CountedPointer<ZOL_LogWriter>(log));
    section.selectTargetSet(id, {});
    EXPECT_NE(log->received.find("Selected target set: B"), std::string::npos);
    ZOL_DefaultLog::clear();
    ZOL_List<ZOL_CString> sources = listOf({"v1"});
    // Set B is selected, so %TARGETSET_%SOURCE turns source v1 into B_v1.
    EXPECT_TRUE(section.getTargetSet()->getMatchingList(sources).contains("B_v1"));
}

TEST(DeviceSection, LoadsTheTargetSetsOfItsFile) {
    Section section = sectionOf("MVR", "TARGET_SETS VOLUMES_FILE\nVOLUMES_FILE \"" SAMPLE_DIR
                                       "/target-volumes\"\nCLONE_DATABASE YES");
    // The clone name is attached first, and the names listed after loading are those that fit it:
    // QAS leads to QUALITY.
    section.updateLvm(forClone("QAS"));
    section.loadTargetSets("KV7.PRD", "STANDARD", "NODE0000", true);
    EXPECT_EQ(textOf(section.getTargetSetNames()), "QUALITY");
    // Nothing is loaded again here, yet the answer changes, so the clone name is applied when the
    // names are asked for and not while loading. No set fits DEV, which raises a message naming
    // the partition.
    section.updateLvm(forClone("DEV"));
    EXPECT_TRUE(raises("PXL8202E", "PARTITION NODE0000", [&] { section.getTargetSetNames(); }));
}

TEST(DeviceSection, ChoosesTheNamingOfAClone) {
    const std::string clones = "CLONE_DATABASE YES\nTARGET_SETS A\n";
    // Two namings with separate clones: C1 and C2 belong to the first, C3 to the second. The digit
    // in front tells which one was chosen.
    const std::string two =
        "TARGET_NAMING 1%SOURCE%TARGETSET USE_FOR_CLONING C1 C2\n"
        "TARGET_NAMING 2%SOURCE%TARGETSET USE_FOR_CLONING C3\n";
    // Loading has to find exactly one naming for the clone. An empty TARGET_NAMING is passed over,
    // but one without USE_FOR_CLONING beside others, or a clone named twice, raises a message. The
    // keyword is matched in either case, the clone name is not: c3 does not find C3.
    const struct {
        std::string naming;
        const char* database;
        // A message, or the statement that is left.
        const char* result;
    } cases[] = {
        {two, "C3", "2%SOURCE%TARGETSET|USE_FOR_CLONING|C3"},
        {two, "C2", "1%SOURCE%TARGETSET|USE_FOR_CLONING|C1|C2"},
        {"TARGET_NAMING\n" + two, "C3", "2%SOURCE%TARGETSET|USE_FOR_CLONING|C3"},
        {two, "c3", "PXL1052E"},
        {"TARGET_NAMING %SOURCE%TARGETSET use_for_cloning C1", "C1",
         "%SOURCE%TARGETSET|use_for_cloning|C1"},
        {two + "TARGET_NAMING x USE_FOR_CLONING C2", "C1", "PXL6286E"},
        {"TARGET_NAMING x\n" + two, "C3", "PXL1051E"},
        {"TARGET_NAMING x for C4\n" + two, "C3", "PXL6287E"},
    };
    for (const auto& [naming, database, result] : cases) {
        SCOPED_TRACE(naming + database);
        Section section = sectionOf("MVR", clones + naming);
        // Has to come before loading, since loading picks the naming by this clone name.
        section.updateLvm(forClone(database));
        // Remembers the statements, because a failed load must leave them as they were.
        const std::string before = valuesOf(section, "TARGET_NAMING");
        const auto load = [&] { section.loadTargetSets("KV7", "STD", "", false); };
        // rfind with position 0 tests for a prefix, so results that begin with PXL are messages
        // and the others are statements.
        if (std::string(result).rfind("PXL", 0) == 0)
            EXPECT_TRUE(raises(result, "", load));
        else
            EXPECT_NO_THROW(load());
        // Target sets exist after a successful load alone. In that case the chosen naming is the
        // only one left, for C2 the one listing C1 and C2; after a message all namings are still
        // there.
        EXPECT_EQ(valuesOf(section, "TARGET_NAMING"), section.hasTargetSets() ? result : before);
    }
    // Without attributes there is no clone name to choose by, which is a programming error and not
    // a message for the user.
    EXPECT_THROW(sectionOf("MVR", clones + two).loadTargetSets("KV7", "STD", "", false),
                 ZOL_IllegalParameterException);
}

TEST(DeviceSection, CarriesWhatProgramsAttach) {
    Section section = sectionOf("MVR", "TARGET_SETS A\nTARGET_NAMING %TARGETSET_%SOURCE");
    // Nothing is attached yet, and these getters throw instead of answering with empty values. The
    // exception for the repository location differs from the other two.
    EXPECT_THROW(section.getLvm(), ZOL_NullPointerException);
    EXPECT_THROW(section.getPassword(), ZOL_NullPointerException);
    EXPECT_THROW(section.getRepositoryLocation(), ZOL_IllegalStateException);
    Section::Lvm attributes = forClone("QAS");
    attributes.volumeManager = "LVM";
    section.setTransferAttributes(attributes, "host1", "/repository");
    section.loadTargetSets("KV7.PRD", "STD", "", false);
    // Set before the master password on purpose, to show that setPassword discards it.
    section.setServerPassword("server", "secret1");
    section.setPassword("secret2");
    EXPECT_EQ(section.getServerPassword("server"), "") << "forgotten with the master password";
    // Given again, because a server password has to follow the master password to be kept.
    section.setServerPassword("server", "secret3");
    ZOL_ZephmarkProfileOracle oracle(Client::LVM);
    section.setOracleProfileSection(oracle);
    ZOL_ZephmarkProfileVmware vmware;
    section.setVmwareProfileSection(vmware);

    // One serialization writes and a second one reads its text, so the copy can share nothing with
    // the original but what was written.
    ZOL_StringSerialization written;
    written.push(&section);
    ZOL_StringSerialization stream(written.getData());
    const auto copy = Section::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()));
    EXPECT_TRUE(*copy == section);
    // The copy constructor has to carry the same state as the stored form.
    EXPECT_TRUE(Section(section) == section);
    EXPECT_EQ(copy->getPassword(), "secret2");
    EXPECT_EQ(copy->getServerPassword("server"), "secret3");
    EXPECT_EQ(copy->getProductionHost(), "host1");
    EXPECT_TRUE(copy->hasTargetSets() && copy->hasOracleProfileSection() &&
                copy->hasVmwareProfileSection());

    // The passwords share a prefix, so a single search shows that none of them reaches the trace.
    std::ostringstream trace;
    trace << &section;
    EXPECT_EQ(trace.str().find("secret"), std::string::npos);
}

TEST(DeviceSection, IsReadAndWrittenAsInEachRelease) {
    const ZOL_TargetNamingTargetSet targetSet;
    ZOL_HvtFile passwords;
    passwords.setPassword("secret");
    const ZOL_ZephmarkProfileOracle oracle(Client::LVM);
    const ZOL_ZephmarkProfileVmware vmware;
    // Joins the attributes with bars, so a value that a release did not store shows as an empty
    // place, and closes with five digits: freeze policy, forced clone, target sets, Oracle section
    // and VMware section.
    const auto answers = [](Section& section) {
        const Section::Lvm lvm = section.getLvm();
        std::ostringstream text;
        for (const ZOL_CString& attribute :
             {lvm.externalLvmPlugin, lvm.lvmFreezeThaw, lvm.lvmFreezeTimeout, lvm.diskMapperScript,
              lvm.ignoreLvmMirrorCheckError, lvm.originalDatabaseName, lvm.cloneDatabaseName,
              lvm.originalInstance, lvm.cloneInstance, lvm.volumeManager,
              section.getProductionHost(), section.getRepositoryLocation(), section.getPassword()})
            text << attribute << "|";
        text << lvm.automaticFreezePolicy << lvm.isForceClone << section.hasTargetSets()
             << section.hasOracleProfileSection() << section.hasVmwareProfileSection();
        return text.str();
    };
    // Each release builds on the one before. The second puts a target set in front, the third
    // appends two database names and two instances, the fourth an int that sets isForceClone. The
    // fifth adds the volume manager.
    const std::string first = textOf(&passwords) +
                              "\nint=1\nstring=6,plugin\nint=0\nstring=3,YES\nstring=2,60\nstring="
                              "6,mapper\nstring=6,ignore";
    const std::string second = textOf(&targetSet) + first;
    const std::string third =
        second + "\nstring=3,PRD\nstring=3,QAS\nstring=6,prdins\nstring=6,qasins";
    const std::string fourth = third + "\nint=1";
    const std::string places = "\nstring=5,host1\nstring=11,/repository\nint=7";
    const std::string sections = places + textOf(&oracle) + textOf(&vmware);
    const std::string lvm = "plugin|YES|60|mapper|ignore|";
    const std::string names = lvm + "PRD|QAS|prdins|qasins|";
    // Starts with the bar that closes the volume manager, so that place is empty until ASM is put
    // before it in release 5.
    const std::string others = "|host1|/repository|secret|";
    // Release 1 ends after the places and has neither target sets nor sections, hence its five
    // zeros.
    expectReleases(Section(""), answers,
                   {{1, first + places, lvm + "||||" + others + "00000"},
                    {2, second + sections, lvm + "||||" + others + "00111"},
                    {3, third + sections, names + others + "00111"},
                    {4, fourth + sections, names + others + "01111"},
                    {5, fourth + "\nstring=3,ASM" + sections, names + "ASM" + others + "01111"}});
}

TEST(DeviceSection, ReconcilesInHours) {
    // Without statements the answers are 12 and 24 hours. The interval may be 24 but not 25, and a
    // negative grace period is refused. 4294967297 is 2 to the power of 32 plus 1: cut to 32 bits
    // it would become a valid 1, so it has to be refused before any narrowing.
    const struct {
        const char* type;
        const char* statement;
        const char* interval;
        const char* gracePeriod;
    } cases[] = {
        {"MVR", "", "12", "24"},
        {"MVR", "RECON_INTERVAL 24\nGRACE_PERIOD 1000", "24", "1000"},
        {"MVR", "RECON_INTERVAL 25\nGRACE_PERIOD -5", "PXL4018E", "PXL8386E"},
        {"MVR", "RECON_INTERVAL 4294967297\nGRACE_PERIOD 4294967297", "PXL4018E", "PXL8386E"},
        {"MVR", "RECON_INTERVAL x\nGRACE_PERIOD x", "PXL4018E", "PXL8386E"},
    };
    for (const auto& [type, statement, interval, gracePeriod] : cases) {
        Section section = sectionOf(type, statement);
        EXPECT_EQ(outcome(section, &Section::getReconInterval), interval) << statement;
        EXPECT_EQ(outcome(section, &Section::getGracePeriod), gracePeriod) << statement;
    }
    for (const char* type : {"MVR", "GENERIC"}) {
        auto* log = new RecordingWriter;
        ZOL_DefaultLog::addToDefault(ZOL_CountedPointer<ZOL_LogWriter>(log));
        // Zero is a valid interval for both types, but GENERIC is expected to log a warning with
        // it, which the comparison with the letter G selects.
        EXPECT_EQ(sectionOf(type, "RECON_INTERVAL 0").getReconInterval(), 0);
        EXPECT_EQ(log->received.find("PXL1571W") != std::string::npos, type[0] == 'G') << type;
        ZOL_DefaultLog::clear();
    }
}

TEST(DeviceSection, TellsWhenABackupMustBeMounted) {
    const struct {
        const char* type;
        const char* statements;
        bool isFreezable;
        // The answer, or a message.
        const char* result;
        // Defaults that a row may leave out, so most rows state just what they change. HR5577 that
        // cannot be frozen gives 1 with AUTO, raises PXL1200E with YES, and gives 0 with YES under
        // ASM.
        const char* freeze = "AUTO";
        const char* volumeManager = "LVM";
    } cases[] = {
        {"HR5577", "", true, "0"},
        {"HR5577", "", false, "1"},
        {"HR5577", "", true, "1", "NO"},
        {"HR5577", "", false, "PXL1200E", "YES"},
        {"HR5577", "", false, "0", "YES", "ASM"},
        {"HR5577", "BACKUP_HOST_NAME host2", true, "1"},
        {"HR5577", "BACKUP_HOST_NAME none", true, "0"},
        {"HR5577", "LVM_MIRRORING YES", true, "1"},
        {"MVR", "", false, "0"},
        {"MVR", "BACKUP_HOST_NAME PREASSIGNED_VOLUMES", true, "1"},
        {"MVR", "BACKUP_HOST_NAME preassigned_volumes", true, "1"},
        {"ZNRX", "", false, "0"},
        {"GENERIC", "", false, "1"},
        {"GENERIC", "", true, "0"},
    };
    ZOL_StorageDeviceCapabilities capabilities;
    // Replaces the known capabilities of the shared object. The lambda below refers to that
    // object, so a change takes effect on its next call.
    const auto supportGroups = [&](const char* answer) {
        ZOL_StorageDeviceCapabilities::Capabilities known;
        known.insert(capabilities.CAPKEY_CONSISTENCY_GROUP_SUPPORT, listOf({answer}));
        capabilities.setCapabilities(known);
    };
    // Holds for the whole table; the other answer follows after it.
    supportGroups("NO");
    const auto answer = [&](Section& section, bool isFreezable, Client::ApplicationType type) {
        return section.isForcedMountNeeded(isFreezable, type, capabilities, {});
    };
    for (const auto& [type, statements, isFreezable, result, freeze, volumeManager] : cases) {
        SCOPED_TRACE(std::string(type) + statements + freeze + volumeManager);
        Section section = sectionOf(type, statements);
        Section::Lvm attributes;
        attributes.lvmFreezeThaw = freeze;
        attributes.volumeManager = volumeManager;
        section.updateLvm(attributes);
        // The first letter tells a message from a 0 or 1. The inner lambda copies isFreezable
        // under a new name, because before C++20 a structured binding cannot be captured itself.
        if (result[0] == 'P')
            EXPECT_TRUE(raises(result, "", [&, freezable = isFreezable] {
                answer(section, freezable, Client::ORACLE);
            }));
        else
            EXPECT_EQ(answer(section, isFreezable, Client::ORACLE), result[0] == '1');
    }

    Section section = sectionOf("GENERIC");
    section.updateLvm({});
    // In the table, GENERIC without freezing needed a mount. Once the device reports consistency
    // groups, it no longer does.
    supportGroups("YES");
    EXPECT_FALSE(answer(section, false, Client::ORACLE));
    // For VMware the decision needs the VMware section, and an empty pointer in its place is
    // refused.
    EXPECT_THROW(answer(section, false, Client::VMWARE), ZOL_IllegalStateException);
    ZOL_OnlyPointer<ZOL_ZephmarkProfileVmware> vmware(new ZOL_ZephmarkProfileVmware);
    // Mapping the ESX host to PREASSIGNED_VOLUMES forces the mount despite the consistency groups,
    // much as BACKUP_HOST_NAME does in the table.
    parse("AUXILIARY_ESX_HOST esx1\nHOST_NAME_MAPPING esx1:PREASSIGNED_VOLUMES", *vmware);
    EXPECT_TRUE(section.isForcedMountNeeded(false, Client::VMWARE, capabilities, vmware));
}

TEST(DeviceSection, FindsTheServerOfAnMvr) {
    // All three servers are stated in each case, so the type and COPYSERVICES_REMOTE alone decide
    // which one is answered. HR5577 gives an empty name although servers are present.
    const std::string servers =
        "COPYSERVICES_PRIMARY_SERVERNAME first\nCOPYSERVICES_SERVERNAME adapters\n"
        "COPYSERVICES_REMOTE_SERVERNAME remote\nCOPYSERVICES_ADAPTERNAME mvr/MvrAdapter.jar\n";
    const struct {
        const char* type;
        const char* statement;
        const char* server;
    } cases[] = {{"MVR", "", "first"},
                 {"MVR", "COPYSERVICES_REMOTE YES", "remote"},
                 {"GENERIC", "", "adapters"},
                 {"HR5577", "", ""}};
    for (const auto& [type, statement, server] : cases)
        EXPECT_EQ(sectionOf(type, servers + statement).getStorageServerNameFromMvrProfile(), server)
            << type << statement;
}

}  // namespace
