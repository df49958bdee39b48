/*
 * Checks the section for the copy services of a device class with each kind of storage. sectionFor
 * parses a few statements into a device section and builds a ZOL_CimBivaneProfile on it; the tests
 * then compare its answers, as text or as the first eight characters of the message raised. Tables
 * hold the cases for validation, keyword lists and defaults. Other tests change a finished section
 * to see that dependent keywords follow, or send it through a serialization stream and compare it
 * with the records of each release.
 */
#include "sections/zol-cimbivaneprofile.h"

#include "library/base/zol-defaultlog.h"
#include "repository/zol-targetnamingtargetset.h"
#include "tests/failure.h"
#include "tests/releases.h"
#include "tests/sections/copyservices.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;
using Section = ZOL_CimBivaneProfile;

Section::BivaneReference* referenceOf(Client::ApplicationType application) {
    auto* reference =
        new Section::BivaneReference("STD", Section::TYPE_MVR, "instance", "host", "YES");
    reference->setApplicationType(application);
    return reference;
}

class CopyServicesSection : public InstalledProduct {};

TEST_F(CopyServicesSection, ChecksTheKeywordsOfEachStorage) {
    // A keyword that the storage does not know gives PXL8310E, a required one that is absent
    // PXL8307E. Ports are tried at the edges: 1024 is refused, and 65536 is one above the largest
    // port. 4294967297 is 2 to the power of 32 plus 1 and must not be cut to a small number; 50x
    // is no number and gets a different message. TAKEOVER_HOST_NAME is known only with
    // COPYSERVICES_REMOTE YES.
    const struct {
        const char* statements;
        const char* result;
    } cases[] = {
        {"NAS_DORSEN", "valid"},
        {"NAS_DORSEN\nLVM_MIRRORING NO", "PXL8310E"},
        {"NAS_DORSEN\nCOPYSERVICES_COMMPROTOCOL FTP", "PXL8327E"},
        {"SAN_DORSEN\nLVM_MIRRORING YES", "valid"},
        {"SAN_DORSEN\nTARGET_SETS A", "PXL8310E"},
        {"SAN_DORSEN\nLVM_MIRRORING MAYBE", "PXL8354E"},
        {"HR5577\nVOLUMES_FILE /volumes", "valid"},
        {"HR5577", "PXL8307E"},
        {"HR5577\nMVR_COPY_RATE 50", "PXL8310E"},
        {"HR5577\nTARGET_SETS A B", "PXL8399E"},
        {"HR5577\nCOPYSERVICES_SERVERPORT 1024", "PXL8460E"},
        {"HR5577\nBACKUP_HOST_NAME host", "PXL1154E"},
        {"HR5577\nCOPYSERVICES_REMOTE MAYBE", "PXL8327E"},
        {"HR3355\nVOLUMES_FILE /volumes\nZEPHMARK_TYPE INCR", "valid"},
        {"HR3355\nRECON_INTERVAL 25", "PXL4018E"},
        {"HR3355\nCLONE_DATABASE YES\nZEPHMARK_TYPE NOCOPY", "PXL1046E"},
        {"KLT455\nVOLUMES_FILE /volumes", "valid"},
        {"KLT455\nCOPYSERVICES_TIMEOUT soon", "PXL8327E"},
        {"KLT455\nCOPYSERVICES_SERVERPORT 65536", "PXL8460E"},
        {"KLT455\nCOPYSERVICES_SERVERPORT 4294967297", "PXL8460E"},
        {"KLT455\nCOPYSERVICES_SERVERPORT 50x", "PXL8352E"},
        {"MVR", "PXL8307E"},
        {"MVR\nTARGET_SETS A B\nTARGET_NAMING %SOURCE_%TARGETSET", "valid"},
        {"MVR\nTARGET_SETS A B", "PXL8307E"},
        {"MVR\nTARGET_SETS VOLUMES_FILE\nMVR_CLEAN_RATE 101", "PXL8327E"},
        {"MVR\nTARGET_SETS VOLUMES_FILE\nMVR_GRAIN_SIZE 128", "PXL8327E"},
        {"MVR\nTARGET_SETS VOLUMES_FILE\nGRACE_PERIOD 5", "PXL8310E"},
        {"MVR\nTARGET_SETS VOLUMES_FILE\nTAKEOVER_HOST_NAME host", "PXL8310E"},
        {"MVR\nTARGET_SETS VOLUMES_FILE\nVOLUMES_FILE /volumes\nTAKEOVER_HOST_NAME host\n"
         "COPYSERVICES_REMOTE YES",
         "valid"},
        {"MVR\nTARGET_SETS VOLUMES_FILE\nCLONE_DATABASE YES\nZEPHMARK_TYPE NOCOPY", "PXL1046E"},
        {"MVR\nTARGET_SETS VOLUMES_FILE\nCLONE_DATABASE YES\nZEPHMARK_TYPE NOCOPY\n"
         "ALLOW_NOCOPY_ZEPHMARK YES\nVOLUMES_FILE /volumes",
         "valid"},
    };
    for (const auto& [statements, result] : cases)
        EXPECT_EQ(validity(*sectionFor<Section>(statements)), result) << statements;
}

TEST_F(CopyServicesSection, ListsTheKeywordsOfTheStorage) {
    const std::string server =
        "COPYSERVICES_COMMPROTOCOL|COPYSERVICES_CERTIFICATEFILE|COPYSERVICES_SERVERPORT|"
        "ZEPHMARK_TYPE|COPYSERVICES_TIMEOUT|RESTORE_FORCE|LVM_MIRRORING|RECON_INTERVAL|"
        "BACKUP_HOST_NAME";
    const std::string remote =
        "COPYSERVICES_REMOTE|COPYSERVICES_REMOTE_SERVERNAME|COPYSERVICES_REMOTE_USERNAME|";
    // The order counts as well, since whole lists are compared. The groups are the bits 1, 2 and
    // 4: NAS_DORSEN with 3 gets its type from the first group and the rest from the second.
    const struct {
        const char* statements;
        int groups;
        std::string keywords;
    } cases[] = {
        {"NAS_DORSEN", 3, "COPYSERVICES_HARDWARE_TYPE|CLONE_DATABASE|COPYSERVICES_COMMPROTOCOL"},
        {"SAN_DORSEN", 2, "CLONE_DATABASE|LVM_MIRRORING|COPYSERVICES_COMMPROTOCOL"},
        {"HR5577", 2,
         "COPYSERVICES_SECONDARY_SERVERNAME|COPYSERVICES_USERNAME|CLONE_DATABASE|" + server},
        {"HR5577", 1,
         "COPYSERVICES_HARDWARE_TYPE|COPYSERVICES_PRIMARY_SERVERNAME|TARGET_SETS|VOLUMES_FILE"},
        {"MVR\nCOPYSERVICES_REMOTE YES", 2,
         "COPYSERVICES_USERNAME|CLONE_DATABASE|MVR_COPY_RATE|MVR_CLEAN_RATE|MVR_GRAIN_SIZE|" +
             remote + "TAKEOVER_HOST_NAME|" + server},
        {"QOR\nCOPYSERVICES_REMOTE YES", 2,
         "CLONE_DATABASE|LVM_MIRRORING|" + remote + "TAKEOVER_HOST_NAME"},
        {"GENERIC", 4,
         "TRACEFLAGS|SPACE_WARNING|IGNORE_PSI|FRONTEND|BACKEND|MOUNT_OPTIONS|RID|BID|"
         "REPOSITORY_LABEL|USE_WRITABLE_SNAPSHOTS|COPYSERVICES_SECONDARY_SERVERNAME|"
         "COPYSERVICES_PRIMARY_SERVERNAME|VOLUME_MGR|NQF"},
    };
    for (const auto& [statements, groups, keywords] : cases)
        EXPECT_EQ(keywordsOf(*sectionFor<Section>(statements), groups), keywords) << statements;

    // Virtual machines are not taken over.
    const auto vmware =
        sectionFor<Section>("MVR\nCOPYSERVICES_REMOTE YES", referenceOf(Client::VMWARE));
    // Without the reference the same statements list TAKEOVER_HOST_NAME, as the table shows; the
    // application type VMWARE takes it away.
    EXPECT_EQ(keywordsOf(*vmware, 2).find("TAKEOVER_HOST_NAME"), std::string::npos);
    EXPECT_FALSE(vmware->hasProperty("TAKEOVER_HOST_NAME"));

    const auto broken = sectionFor<Section>("MVR");
    // Replaced in the finished section, so the list has to follow the current type. With an
    // unknown storage the tolerant mode lists just the type itself, while the strict one raises a
    // message with the bad value.
    broken->replaceProperties("COPYSERVICES_HARDWARE_TYPE", ZOL_CString("TAPE"));
    EXPECT_EQ(keywordsOf(*broken, 7, Section::KEYWORDS_TOLERANT), "COPYSERVICES_HARDWARE_TYPE");
    EXPECT_TRUE(raises("PXL8327E", "TAPE", [&] { keywordsOf(*broken, 7); }));
}

TEST_F(CopyServicesSection, AnswersWhatIsNotSet) {
    // Some answers are defaults, others come from the helpers: production and /repository from
    // sectionFor, the directory named instance from referenceOf.
    const auto section = sectionFor<Section>("HR5577", referenceOf(Client::KV7));
    EXPECT_EQ(section->getCopyServicesServerName(), "localhost");
    EXPECT_EQ(section->getCopyServicesUserName(), "superuser");
    EXPECT_EQ(section->getCopyServicesCertificateFile(), "NO_CERTIFICATE");
    EXPECT_EQ(section->getReconInterval(), 12u);
    EXPECT_EQ(section->getProdInitiatorGroup(), "production");
    EXPECT_EQ(section->getQpmControlFile(), "/repository/qpm/instance/qpmsave");
    EXPECT_FALSE(section->isPropertyUserDefined("RECON_INTERVAL", 0));
    EXPECT_FALSE(sectionFor<Section>("GENERIC")->hasProperty("COPYSERVICES_USERNAME"));

    // The default depends on storage and protocol: HR5577 has 6989, or 6988 with HTTP, while MVR
    // has 5989 and KLT455 with HTTP 5988. A stated port wins. GENERIC answers with an empty text,
    // and QOR with a stated port raises a message.
    const std::pair<const char*, const char*> ports[] = {
        {"HR5577", "6989"},
        {"HR5577\nCOPYSERVICES_COMMPROTOCOL http", "6988"},
        {"MVR", "5989"},
        {"KLT455\nCOPYSERVICES_COMMPROTOCOL HTTP", "5988"},
        {"KLT455\nCOPYSERVICES_SERVERPORT 1025", "1025"},
        {"GENERIC", ""},
        {"QOR\nCOPYSERVICES_SERVERPORT 5000", "PXL8331E"}};
    for (const auto& [statements, port] : ports)
        EXPECT_EQ(outcome(*sectionFor<Section>(statements), &Section::getCopyServicesServerPort),
                  port)
            << statements;
}

TEST_F(CopyServicesSection, ChecksThePatternForTargetVolumes) {
    // The first words are values of TARGET_SETS, which the loop puts in front. With this pattern a
    // name of 13 characters fits and one of 14 does not. VOLUMES_FILE is a reserved word that goes
    // neither with names nor with a pattern. %SOURCE is understood in lower case, %TARGETSET is
    // not. A database name needs USE_FOR_CLONING before it.
    const std::pair<const char*, const char*> cases[] = {
        {"A\nTARGET_NAMING %source_%TARGETSET", "%source_%TARGETSET"},
        {"A\nTARGET_NAMING %SOURCE_%targetset", "PXL8327E"},
        {"A\nTARGET_NAMING %SOURCE.%TARGETSET", "PXL8327E"},
        {"A 1234567890123\nTARGET_NAMING %SOURCE_%TARGETSET", "%SOURCE_%TARGETSET"},
        {"A 12345678901234\nTARGET_NAMING %SOURCE_%TARGETSET", "PXL9215E"},
        {"A.B\nTARGET_NAMING %SOURCE_%TARGETSET", "PXL8327E"},
        {"A VOLUMES_FILE\nTARGET_NAMING %SOURCE_%TARGETSET", "PXL8408E"},
        {"A\nVOLUMES_FILE /volumes\nTARGET_NAMING %SOURCE_%TARGETSET", "PXL8333E"},
        {"VOLUMES_FILE\nTARGET_NAMING %SOURCE_%TARGETSET", "PXL8331E"},
        {"A\nTARGET_NAMING %SOURCE_%TARGETSET USE_FOR_CLONING QAS", "%SOURCE_%TARGETSET"},
        {"A\nTARGET_NAMING %SOURCE_%TARGETSET QAS", "PXL8327E"},
    };
    for (const auto& [statements, result] : cases) {
        const auto section = sectionFor<Section>("MVR\nTARGET_SETS " + std::string(statements));
        EXPECT_EQ(outcome(*section, &Section::getTargetNaming), result) << statements;
    }
}

TEST_F(CopyServicesSection, KeepsOneWayOfNamingTargets) {
    const auto section =
        sectionFor<Section>("MVR\nTARGET_SETS A\nTARGET_NAMING %SOURCE_%TARGETSET");
    // Named target sets go with a pattern and VOLUMES_FILE with a file, so changing TARGET_SETS
    // removes the keyword of the way that was left.
    section->replaceProperties("TARGET_SETS", ZOL_CString("VOLUMES_FILE"));
    EXPECT_FALSE(section->hasProperty("TARGET_NAMING"));
    section->addProperties("VOLUMES_FILE", ZOL_CString("/volumes"));
    // If the word in lower case were taken for the name of a target set, VOLUMES_FILE would be
    // dropped, as happens with A and B below.
    section->replaceProperties("target_sets", ZOL_CString("volumes_file"));
    EXPECT_TRUE(section->hasProperty("VOLUMES_FILE"));
    section->replacePropertiesForInstance("TARGET_SETS", 0, listOf({"A", "B"}));
    EXPECT_FALSE(section->hasProperty("VOLUMES_FILE"));
}

TEST_F(CopyServicesSection, UnderstandsSectionsFromOlderPrograms) {
    const auto section = sectionFor<Section>("HR5577\nVOLUMES_FILE /volumes");
    ZOL_StringSerialization old;
    // Must be set before push, which writes the record. Only the version of the ZOL_Profile part
    // is changed.
    old.setVersionForSerializable(ZOL_Profile::className, 2);
    old.push(section.get());
    ZOL_StringSerialization stream(old.getData());
    const auto read = Section::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()));
    EXPECT_EQ(validity(*read), "valid");
    EXPECT_EQ(textOf(read->getParameterDescriptor("TARGET_SETS").getOptions()), "VOLUMES_FILE");

    read->peekParameterDescriptors().clear();
    EXPECT_EQ(validity(*read), "valid") << "also when nothing describes its keywords";
}

TEST_F(CopyServicesSection, DescribesWhatFitsAClone) {
    const auto offers = [](const char* statements, const char* key) {
        return textOf(sectionFor<Section>(statements)->getParameterDescriptor(key).getOptions());
    };
    // A clone loses NOCOPY from its options until ALLOW_NOCOPY_ZEPHMARK is set, the same rule that
    // validation applies with PXL1046E.
    EXPECT_EQ(offers("MVR", "ZEPHMARK_TYPE"), "INCR|COPY|NOCOPY");
    EXPECT_EQ(offers("MVR\nCLONE_DATABASE YES", "ZEPHMARK_TYPE"), "INCR|COPY");
    EXPECT_EQ(offers("MVR\nCLONE_DATABASE YES\nALLOW_NOCOPY_ZEPHMARK YES", "ZEPHMARK_TYPE"),
              "INCR|COPY|NOCOPY");
    const auto section = sectionFor<Section>("HR5577\nCLONE_DATABASE YES");
    EXPECT_EQ(section->getParameterDescriptor("TARGET_NAMING").getMultiplicity(), -1);
    for (const char* type : {"HR5577", "SAN_DORSEN"}) {
        const auto asked = sectionFor<Section>(type);
        // The result is not needed: what counts is that the options are still these after the list
        // was asked for.
        keywordsOf(*asked, 1);
        EXPECT_EQ(textOf(asked->getParameterDescriptor("TARGET_SETS").getOptions()), "VOLUMES_FILE")
            << type;
    }
}

TEST_F(CopyServicesSection, IsReadAndWrittenAsInEachRelease) {
    const ZOL_TargetNamingTargetSet targetSet;
    const ZOL_OnlyPointer<Section::BivaneReference> reference(referenceOf(Client::KV7));
    // Each text ends with a bar, then four values follow without separators. In 58011 these are a
    // freeze timeout of 58, no automatic policy, a forced clone and target sets that are present.
    const auto answers = [](Section& section) {
        std::ostringstream text;
        for (const ZOL_CString& answer :
             {section.getNtrDir(), section.getTrace(), section.getExternalLvmPlugin(),
              section.getLvmFreezeThaw(), section.getDiskMapperScript(),
              section.getIgnoreLvmMirrorCheckError(), section.getOriginalDatabaseName(),
              section.getCloneDatabaseName(), section.getOriginalInstance(),
              section.getCloneInstance(), section.getProductionHostname(),
              section.peekBivaneReference()->getInstanceName()})
            text << answer << "|";
        text << section.getLvmFreezeTimeout() << section.hasAutomaticFreezePolicy()
             << section.isForceCloneDatabase() << section.hasTargetSets();
        return text.str();
    };
    // The number after string= is the length of the text and has to change with it: plugin has 6
    // characters. The timeout 60 is answered as 58 because a margin of 2 is taken off.
    const std::string first =
        "\nstring=4,/ntr\nint=1\nint=1\nstring=6,plugin\nint=0\nstring=3,YES\nstring=2,60"
        "\nstring=6,mapper\nstring=6,ignore";
    // Release 2 puts the target set in front, release 3 adds four names after the common fields,
    // which answer DUMMY before that, and release 4 adds a number that turns the digit for the
    // forced clone to 1. The end is the same in all four.
    const std::string second = textOf(&targetSet) + first;
    const std::string third =
        second + "\nstring=3,PRD\nstring=3,QAS\nstring=6,prdins\nstring=6,qasins";
    const std::string last = "\nstring=5,host1\nint=0" + textOf(reference.peek());
    const std::string lvm = "/ntr|YES|plugin|YES|mapper|ignore|";
    const std::string others = "|host1|instance|58";
    expectReleases(Section(), answers,
                   {{1, first + last, lvm + "DUMMY|DUMMY|DUMMY|DUMMY" + others + "000"},
                    {2, second + last, lvm + "DUMMY|DUMMY|DUMMY|DUMMY" + others + "001"},
                    {3, third + last, lvm + "PRD|QAS|prdins|qasins" + others + "001"},
                    {4, third + "\nint=1" + last, lvm + "PRD|QAS|prdins|qasins" + others + "011"}});
}

TEST_F(CopyServicesSection, CopiesWhatItIsBuiltOn) {
    const auto section = sectionFor<Section>("MVR", referenceOf(Client::KV7), true);
    Section::Lvm attributes;
    // With the margin of 2 that turns 60 into 58 in the test of releases, 1 would fall below zero;
    // the answer has to be 0 and must not wrap around to a huge unsigned number.
    attributes.lvmFreezeTimeout = "1";
    attributes.cloneDatabaseName = "QAS";
    section->setTransferAttributes(attributes);
    // A timeout shorter than the margin is none.
    EXPECT_EQ(section->getLvmFreezeTimeout(), 0u);

    Section copy(*section);
    EXPECT_TRUE(copy == *section);
    Section other;
    other = *section;
    EXPECT_EQ(other.getCloneDatabaseName(), "QAS");
    EXPECT_EQ(other.getMvrCopyRate(), "80");
    // Assignment carries over the attributes and the profile but leaves out the reference, so the
    // target stays without one.
    EXPECT_EQ(other.peekBivaneReference(), nullptr);
}

TEST_F(CopyServicesSection, HidesItsPasswords) {
    const auto section = sectionFor<Section>("GENERIC\nCOPYSERVICES_PASSWORD secret1");
    // Set directly in the device section that the profile is built on, this password wins over the
    // one from the statements.
    ZOL_ZephmarkProfileDevice::cast(section->peekDefaults()).setPassword(ZOL_CString("secret2"));
    EXPECT_EQ(section->getPassword(), "secret2");
    std::ostringstream text;
    text << static_cast<ZOL_Serializable*>(section.get());
    EXPECT_NE(text.str().find("***"), std::string::npos);
    // Both passwords begin with the same word, so one search covers them.
    EXPECT_EQ(text.str().find("secret"), std::string::npos) << text.str();
}

}  // namespace
