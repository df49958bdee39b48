/*
 * Checks how one section of a configuration is parsed, validated, asked and stored. Tests of
 * statements parse them into a Section and compare a message code or an answer, often from a table
 * that pairs input with result. HOSTS makes a section valid by itself, so a case adds just the
 * statement it is about. The last two tests share attached(), a section filled by its setters
 * instead of by parsing, and look at its stored form and its trace.
 */
#include "sections/zol-zephmarkprofilevmware.h"

#include "library/base/zol-defaultlog.h"
#include "library/system/zol-system.h"
#include "sections/zol-zephmarkprofiledevice.h"
#include "tests/base/elements.h"
#include "tests/failure.h"
#include "tests/recording-writer.h"
#include "tests/releases.h"
#include "tests/sections/outcome.h"

namespace {

using Section = ZOL_ZephmarkProfileVmware;

// Ends with a line feed so that a further statement can be appended directly.
constexpr char HOSTS[] = "VCENTER_SERVER center.example.com\nAUXILIARY_ESX_HOST esx9\n";

TEST(VmwareSection, ChecksItsValues) {
    // 4294967297 is 2^32 + 1 and would turn into a valid 1 if it were cut to 32 bits, so it must
    // be refused just as 0 is. Text in place of a number (two) and a number out of range (-2) have
    // different messages. A mapping needs one colon with a name on both sides, and no blank in the
    // name.
    const std::pair<const char*, const char*> cases[] = {
        {"", "valid"},
        {"MAX_VERSIONS adaptive", "valid"},
        {"MAX_VERSIONS 12", "valid"},
        {"MAX_VERSIONS 0", "PXL8327E"},
        {"MAX_VERSIONS 4294967297", "PXL8327E"},
        {"VM_BACKUP_MODE suspend", "valid"},
        {"VM_BACKUP_MODE SNAPSHOT", "PXL8327E"},
        {"NUMBER_CONCURRENT_VM_TASKS two", "PXL8352E"},
        {"NUMBER_CONCURRENT_VM_TASKS -2", "PXL8353E"},
        {"TIMEOUT_CLOSE 0", "PXL8327E"},
        {"COPYSERVICES_USERNAME root", "PXL8310E"},
        {"HOST_NAME_MAPPING esx1:backup1 use_for std", "valid"},
        {"HOST_NAME_MAPPING esx1:backup1:more", "PXL8368E"},
        {"HOST_NAME_MAPPING esx1:", "PXL8368E"},
        {"HOST_NAME_MAPPING esx1", "PXL8368E"},
        {"HOST_NAME_MAPPING \"esx1:backup 1\"", "PXL8368E"},
    };
    for (const auto& [statement, result] : cases) {
        Section section;
        parse(HOSTS + std::string(statement), section);
        EXPECT_EQ(validity(section), result) << statement;
    }
    // Without HOSTS a section is refused even though it holds no wrong statement.
    Section section;
    EXPECT_EQ(validity(section), "PXL8307E");
}

TEST(VmwareSection, AnswersDefaults) {
    // Nothing is parsed, so the answers are defaults: the getters give them typed,
    // createDefaultValueString gives them as text for a keyword.
    Section section;
    EXPECT_EQ(section.getCreateVmSnapshot(), 1);
    EXPECT_EQ(section.getNumberTasksInParallel(), 1);
    EXPECT_EQ(section.getVcenterServerUser(), "Administrator");
    EXPECT_TRUE(section.restoreCtkFiles());
    bool computed = false;
    EXPECT_EQ(section.createDefaultValueString("TIMEOUT_FLASH", 0, computed), "300");
    EXPECT_EQ(section.createDefaultValueString("TIMEOUT_CLOSE", 0, computed), "3600");
}

TEST(VmwareSection, RefusesTheMachinesThatMakeTheBackup) {
    const std::string host = ZOL_System::getHostname().data();
    // Without a dot, find returns npos and substr keeps the whole name.
    const std::string shortHost = host.substr(0, host.find('.'));
    // While no VM name is configured, the short host name is searched for: "the center" contains
    // the center of center.example.com and is refused. Once VCENTER_SERVER_VM_NAME says vc, "the
    // center" passes and vc is refused. KDR_VM_NAME does the same for the machine that runs the
    // test.
    const struct {
        std::string statements;
        std::string vm;
        std::string message;
    } cases[] = {
        {"", "the center", "PXL0513E"},
        {"VCENTER_SERVER_VM_NAME vc", "the center", ""},
        {"VCENTER_SERVER_VM_NAME vc", "vc", "PXL0512E"},
        {"", "on " + shortHost, "PXL0508E"},
        {"KDR_VM_NAME kdr", "on " + shortHost, ""},
        {"KDR_VM_NAME kdr", "kdr", "PXL0514E"},
    };
    for (const auto& [statements, vm, message] : cases) {
        Section section;
        parse(HOSTS + statements, section);
        // A C++17 lambda cannot capture the structured binding vm itself, so an init-capture makes
        // a reference to it.
        const auto validate = [&, &vm = vm] { section.validateVmNameIsUncritial(vm.c_str()); };
        if (message.empty())
            EXPECT_NO_THROW(validate()) << vm;
        else
            EXPECT_TRUE(raises(message, vm, validate));
    }

    // An address is no name, and does not end the search for the other machine.
    Section section;
    // Cut at its first dot, the address would give 10, which "disk 10" contains.
    parse("VCENTER_SERVER 10.1.2.3\nKDR_VM_NAME kdr", section);
    EXPECT_NO_THROW(section.validateVmNameIsUncritial("disk 10"));
    EXPECT_TRUE(raises("PXL0514E", "kdr", [&] { section.validateVmNameIsUncritial("kdr"); }));
}

TEST(VmwareSection, KnowsTheDeviceClassesOfItsMappings) {
    Section section;
    // Index 0 gives an empty list even when there is no mapping, while 1 is out of range and
    // throws.
    EXPECT_EQ(textOf(section.getReferencedDeviceClassesOfHostnameMappings(0)), "");
    EXPECT_THROW(section.getReferencedDeviceClassesOfHostnameMappings(1),
                 ZOL_IllegalAccessException);
    parse(
        "HOST_NAME_MAPPING Esx1:Backup1 use_for std device_class:mirror\n"
        "HOST_NAME_MAPPING esx2:backup2\n"
        "HOST_NAME_MAPPING esx3:backup3 USE_FOR MIRROR LAST\n",
        section);
    section.assertBackupHostNameMappings();
    // Host names keep their spelling, while keywords and device classes come out in upper case.
    EXPECT_EQ(valuesOf(section, "HOST_NAME_MAPPING"),
              "Esx1:Backup1|USE_FOR|STD|DEVICE_CLASS:MIRROR|/|esx2:backup2|/|"
              "esx3:backup3|USE_FOR|MIRROR|LAST");
    // -1 asks for all mappings; other indexes count from 0, so 2 is the mapping of esx3. A class
    // written without the prefix DEVICE_CLASS: gets it, and MIRROR is listed once although two
    // mappings name it.
    EXPECT_EQ(textOf(section.getReferencedDeviceClassesOfHostnameMappings(-1)),
              "DEVICE_CLASS:STD|DEVICE_CLASS:MIRROR|DEVICE_CLASS:LAST");
    EXPECT_EQ(textOf(section.getReferencedDeviceClassesOfHostnameMappings(2)),
              "DEVICE_CLASS:MIRROR|DEVICE_CLASS:LAST");

    Section::Values existing = listOf({"DEVICE_CLASS:MIRROR"});
    // Holds existing by reference, so the list assigned below is the one that the last check sees.
    const auto check = [&] { section.assertDeviceClasses(existing); };
    EXPECT_TRUE(raises("PXL8601E", "DEVICE_CLASS:STD", check));
    EXPECT_TRUE(raises("PXL8601E", "DEVICE_CLASS:LAST", check));
    existing = listOf({"DEVICE_CLASS:STD", "DEVICE_CLASS:MIRROR", "DEVICE_CLASS:LAST"});
    EXPECT_NO_THROW(check());
}

TEST(VmwareSection, FindsTheBackupHostOfADeviceClass) {
    Section section;
    parse(
        "HOST_NAME_MAPPING esx1:all1\nHOST_NAME_MAPPING esx1:all2\n"
        "HOST_NAME_MAPPING esx1:some use_for std LAST\nHOST_NAME_MAPPING esx2:nobody USE_FOR",
        section);
    // A mapping that names the class wins over earlier ones without classes: ESX1 with STD gets
    // some, not all1, and the case of the host name does not matter. For OTHER the first mapping
    // without USE_FOR applies. A USE_FOR with no class behind it serves none, so esx2 gets itself
    // back, as does the unmapped esx3.example.com in its short form. For HR5577 the answer is
    // PREASSIGNED_VOLUMES even where a mapping would fit.
    const struct {
        const char* host;
        const char* deviceClass;
        const char* type;
        const char* backupHost;
    } cases[] = {
        {"ESX1", "STD", "MVR", "some"},
        {"esx1", "OTHER", "MVR", "all1"},
        {"esx2", "STD", "MVR", "esx2"},
        {"esx3.example.com", "STD", "MVR", "esx3"},
        {"esx1", "STD", "HR5577", "PREASSIGNED_VOLUMES"},
    };
    for (const auto& [host, deviceClass, type, backupHost] : cases) {
        ZOL_ZephmarkProfileDevice device("DEVICE_CLASS");
        device.setSectionInstanceName(deviceClass);
        device.addProperties("COPYSERVICES_HARDWARE_TYPE", ZOL_CString(type));
        EXPECT_EQ(section.getBackupHostNameForAuxEsxHost(host, device), backupHost) << host;
    }
}

TEST(VmwareSection, FindsTheAuxiliaryHostOfADataMover) {
    Section section;
    parse(HOSTS, section);
    // With no QN_DATAMOVER_AUXHOST, the answer falls back to AUXILIARY_ESX_HOST.
    EXPECT_EQ(section.getOffloadAuxiliaryHost("dm1"), "esx9");
    parse(
        "QN_DATAMOVER_AUXHOST dm@1:aux1\nQN_DATAMOVER_AUXHOST aux2\n"
        "QN_DATAMOVER_AUXHOST dm@1:aux3\nQN_DATAMOVER_AUXHOST aux4\nQN_DATAMOVER_AUXHOST a&b",
        section);
    // The counted pointer takes over the writer; the raw pointer is kept only to read what was
    // logged.
    auto* const writer = new RecordingWriter;
    ZOL_DefaultLog::addToDefault(ZOL_CountedPointer<ZOL_LogWriter>(writer));
    // The first match counts: dm@1 gets aux1 although a later statement says aux3. dm2 has no
    // statement of its own and gets aux2, the first host given without a data mover.
    EXPECT_EQ(section.getOffloadAuxiliaryHost("dm@1"), "aux1");
    EXPECT_NE(writer->received.find("warning: PXL8270W"), std::string::npos) << writer->received;
    EXPECT_NE(writer->received.find("warning: PXL8272W"), std::string::npos) << writer->received;
    // The log lets go of the writer here, so its text must be read before.
    ZOL_DefaultLog::clear();
    EXPECT_EQ(section.getOffloadAuxiliaryHost("dm2"), "aux2");
}

// Holds everything that programs attach.
Section attached() {
    Section section;
    section.setPassword("secr\xe9t");
    section.addIncludedVmInstanceUuid("vm", "included");
    section.addSource2TargetInstanceUuid("vm", "target");
    // Cast from a plain number so that it can be recognised in the stored form as int=7; the same
    // goes for 8 below.
    section.setPostMountAction(static_cast<Section::PostMountAction>(7));
    section.addVmInstanceUuid2TargetName("vm", "name");
    section.addVmInstanceUuid2TargetDatastoreUrl("vm", "store");
    section.addVmInstanceUuid2TargetEsx("vm", "esx");
    // Both keys of the same vm are kept, and are stored as two pairs behind int=2.
    section.addVmInstanceUuid2DiskHwKey("vm", 1);
    section.addVmInstanceUuid2DiskHwKey("vm", 2);
    section.addInstanceUuidToExcludeFromBackupMode("vm2");
    section.setPreUnmountAction(static_cast<Section::PreUnmountAction>(8));
    section.addDsUrl2wasAlreadyAttached("url", true);
    section.addDatastoreUrl("url2");
    return section;
}

TEST(VmwareSection, IsReadAndWrittenAsInEachRelease) {
    // Nothing where the release had nothing.
    const auto answers = [](Section& s) {
        // The order has to be that of NEWS, because the expected answers of a release are those of
        // the release before with more text at the end.
        std::ostringstream text;
        text << s.getPassword() << elements(s.getIncludedVmInstanceUuids())
             << elements(s.getSource2TargetInstanceUuids())
             << (s.getPostMountAction() == 7 ? " mounted " : "")
             << elements(s.getInstanceUuid2TargetName())
             << elements(s.getInstanceUuid2TargetDatastore())
             << elements(s.getInstanceUuid2TargetEsx()) << elements(s.getInstanceUuid2DiskHwKey())
             << elements(s.getInstanceUuidsToExcludeFromBackupMode())
             << (s.getPreUnmountAction() == 8 ? " unmounted " : "")
             << elements(s.getDsUrl2wasAlreadyAttached());
        return text.str();
    };
    // A row holds what one release added to the stored form and to the answers. Strings are stored
    // behind their length in bytes and collections behind their number of entries: one pair of vm
    // and included gives int=1, string=2,vm and string=8,included. The last row adds no answer, as
    // the lambda does not ask for that value.
    constexpr struct {
        const char* fields;
        const char* answers;
    } NEWS[] = {
        {"\nstring=6,secr\xe9t\nint=1\nstring=2,vm\nstring=8,included", "secr\xe9tvm=included"},
        {"\nint=1\nstring=2,vm\nstring=6,target", "vm=target"},
        {"\nint=7", " mounted "},
        {"\nint=1\nstring=2,vm\nstring=4,name\nint=1\nstring=2,vm\nstring=5,store"
         "\nint=1\nstring=2,vm\nstring=3,esx",
         "vm=namevm=storevm=esx"},
        {"\nint=2\nstring=2,vm\nuint=1\nstring=2,vm\nuint=2", "vm=1 vm=2"},
        {"\nint=1\nstring=3,vm2", "vm2"},
        {"\nint=8", " unmounted "},
        {"\nint=0\nint=1\nstring=3,url\nint=1", "url=1"},
        {"\nint=1\nstring=4,url2", ""},
    };
    std::vector<Release> releases;
    Release latest{0, "", ""};
    for (const auto& [fields, answer] : NEWS) {
        // Rows add up: release 2 expects the fields of rows 1 and 2, release 9 those of all nine.
        // A row for a new release must go at the end, or the expectations for older ones change.
        latest = {latest.version + 1, latest.fields + fields, latest.answers + answer};
        releases.push_back(latest);
    }
    expectReleases(withoutKeywords(attached()), Section(), answers, releases);
}

TEST(VmwareSection, HidesItsPasswordInTraces) {
    const Section section = attached();
    std::ostringstream trace;
    trace << &section;
    // Shows that the contents are traced at all; otherwise the missing password would prove
    // nothing. The search for secr stops before the byte \xe9, so it does not depend on how that
    // byte is printed.
    EXPECT_NE(trace.str().find("included"), std::string::npos);
    EXPECT_EQ(trace.str().find("secr"), std::string::npos);
}

}  // namespace
