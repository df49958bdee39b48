// The sections for storage that a storage adapter drives.
#include "library/base/zol-stringserialization.h"
#include "sections/zol-mvrdtadeviceprofile.h"
#include "sections/zol-qorbivaneprofile.h"
#include "tests/failure.h"
#include "tests/releases.h"
#include "tests/sections/copyservices.h"

namespace {

using Generic = ZOL_GenericDeviceProfile;
using Mvr = ZOL_MvrDtaDeviceProfile;
using Qor = ZOL_QorBivaneProfile;

// googletest builds a new fixture for each test, so a test may change or remove files of the
// adapters without effect on the next one.
class StorageAdapter : public InstalledProduct {
protected:
    StorageAdapter() { installAdapters(mFolder); }
    // Replaces the description that came with the sample. Sections read the file while they are
    // built, so call this before sectionFor.
    void describeParameters(const std::string& text) {
        writeFile(mFolder + "/filer/customparameters.cfg", text);
    }

    const std::string mFolder = mInstalled / "storageadapters";
};

// Ends with a line break so that tests can append statements. The hardware mode is left out, which
// makes this text alone fail validation with PXL8307E.
constexpr char FILER[] =
    "GENERIC\nCOPYSERVICES_ADAPTERNAME filer/FilerAdapter.jar\nCOPYSERVICES_SERVERNAME host\n";
// Complete enough to be valid by itself. A table entry that states MVR_POOLNAME again therefore
// counts as a repetition and gives PXL8306E.
constexpr char APPLIANCE[] =
    "GENERIC\nCOPYSERVICES_ADAPTERNAME mvr/MvrAdapter.jar\nCOPYSERVICES_SERVERNAME host\n"
    "MVR_POOLNAME pool\nMVR_SSHKEY_FULLPATH /key\n";

TEST_F(StorageAdapter, ChecksTheKeywordsOfAnyAdapter) {
    // The mode is understood in lower case too. A keyword of another adapter gives PXL8310E.
    // Arguments for the virtual machine are refused if they hold characters that a shell would act
    // on, such as a semicolon or backquotes. Target sets A and B pass with a naming pattern but
    // clash with VOLUMES_FILE.
    const std::pair<const char*, const char*> cases[] = {
        {"COPYSERVICES_HARDWARE_MODE nas", "valid"},
        {"", "PXL8307E"},
        {"COPYSERVICES_HARDWARE_MODE TAPE", "PXL8327E"},
        {"COPYSERVICES_HARDWARE_MODE NAS\nMVR_POOLNAME pool", "PXL8310E"},
        {"COPYSERVICES_HARDWARE_MODE NAS\nRECON_INTERVAL 25", "PXL4018E"},
        {"COPYSERVICES_HARDWARE_MODE NAS\nDEBUG_VM_ARGUMENTS \"-Xmx1g; reboot\"", "PXL8327E"},
        {"COPYSERVICES_HARDWARE_MODE NAS\nDEBUG_VM_ARGUMENTS \"-Dx=`reboot`\"", "PXL8327E"},
        {"COPYSERVICES_HARDWARE_MODE NAS\nCOPYSERVICES_PASSWORD secret", "valid"},
        {"COPYSERVICES_HARDWARE_MODE NAS\nTARGET_SETS A B\nTARGET_NAMING %SOURCE%TARGETSET",
         "valid"},
        {"COPYSERVICES_HARDWARE_MODE NAS\nTARGET_SETS A B\nVOLUMES_FILE /file", "PXL8333E"},
    };
    for (const auto& [statements, result] : cases)
        EXPECT_EQ(validity(*sectionFor<Generic>(FILER + std::string(statements))), result)
            << statements;
}

TEST_F(StorageAdapter, ListsTheKeywordsOfItsFile) {
    const auto section = sectionFor<Generic>(FILER);
    // FILER_EXPORT comes from the adapter's customparameters.cfg, as isCustom tells below; the
    // hardware mode does not count as custom although it is listed next to it.
    EXPECT_EQ(keywordsOf(*section, 3),
              "COPYSERVICES_HARDWARE_TYPE|COPYSERVICES_ADAPTERNAME|COPYSERVICES_SERVERNAME|"
              "COPYSERVICES_USERNAME|CLONE_DATABASE|LVM_MIRRORING|BACKUP_HOST_NAME|RECON_INTERVAL|"
              "TARGET_SETS|COPYSERVICES_HARDWARE_MODE|FILER_EXPORT");
    EXPECT_FALSE(section->hasProperty("COPYSERVICES_REMOTE"));
    EXPECT_EQ(section->getSingleProperty("FILER_EXPORT", true), "/exports/snapshots");
    EXPECT_TRUE(section->getParameterDescriptor("FILER_EXPORT").isCustom());
    EXPECT_FALSE(section->getParameterDescriptor("COPYSERVICES_HARDWARE_MODE").isCustom());

    // Tools that show a profile get the list in spite of a bad value.
    const auto bad = sectionFor<Generic>(FILER + std::string("TARGET_SETS A.B"));
    EXPECT_NE(keywordsOf(*bad, 2, Generic::KEYWORDS_TOLERANT).find("FILER_EXPORT"),
              std::string::npos);

    // Until the adapter is known, any keyword may be one of its own.
    const auto unknown = sectionFor<Generic>("GENERIC\nANY keyword");
    ZOL_Profile::Values none;
    EXPECT_NO_THROW(unknown->checkKeywords(none));
    // Naming the adapter on the finished section is enough for its file to be read: the next
    // question lists FILER_EXPORT, and ANY, accepted a moment ago, is refused.
    unknown->addProperties("COPYSERVICES_ADAPTERNAME", ZOL_CString("filer/FilerAdapter.jar"));
    EXPECT_NE(keywordsOf(*unknown, 2).find("FILER_EXPORT"), std::string::npos);
    EXPECT_TRUE(raises("PXL8310E", "", [&] { unknown->checkKeywords(none); }));
}

TEST_F(StorageAdapter, RefusesABadFile) {
    // Builds a description with the single parameter SPEED. An empty value leaves out its default,
    // which an OPTIONAL parameter needs.
    const auto parameter = [](const char* type, const char* value) {
        return std::string("<PARAMETERS>\nType = \"") + type +
               "\"\n<PARAMETER>\nName = \"SPEED\"\n" + value + "</PARAMETER>\n</PARAMETERS>\n";
    };
    // Each call builds a section and with it reads the file again, so every expectation sees what
    // was written last.
    const auto load = [] { sectionFor<Generic>(FILER); };
    describeParameters(parameter("mandatory", ""));
    EXPECT_TRUE(raises("PXL8674E", "mandatory", load));
    describeParameters(parameter("OPTIONAL", ""));
    EXPECT_TRUE(raises("PXL8675E", "SPEED", load));
    describeParameters("\n<PARAMETERS>\n</PARAMETERS>\n");
    EXPECT_THROW(load(), ZOL_ResourceNotAvailableException);
    EXPECT_TRUE(
        raises("PXL8280E", "cfg, the section that begins in line 2, PARAMETERS, lacks its", load));
    describeParameters("speed = fast");
    EXPECT_TRUE(
        raises("PXL8277E Line 1 ", "file " + mFolder + "/filer/customparameters.cfg", load));
    // Comments and blank lines take nothing away from the file.
    describeParameters(std::string(200, '\n') + parameter("OPTIONAL", "Default = \"5\"\n"));
    EXPECT_EQ(sectionFor<Generic>(FILER)->getSingleProperty("SPEED", true), "5");
    std::filesystem::remove(mFolder + "/filer/customparameters.cfg");
    EXPECT_TRUE(raises("PXL8577E", mFolder + "/filer/customparameters.cfg", load));
}

TEST_F(StorageAdapter, StartsFromItsFolderOnly) {
    const std::string java = mInstalled / "jre/jre/bin/java ";
    const std::string archive = "-jar " + mFolder + "/filer/FilerAdapter.jar";
    EXPECT_EQ(sectionFor<Generic>(FILER)->getFlash(), (java + archive).c_str());
    const auto traced = sectionFor<Generic>(
        FILER + std::string("DEBUG_VM_ARGUMENTS \"-Xmx1g -Xss1m\""), nullptr, true);
    // Java takes options for the virtual machine only in front of the archive; what follows it
    // goes to the adapter, as -t does when tracing is on.
    EXPECT_EQ(traced->getMount(), (java + "-Xmx1g -Xss1m " + archive + " -t").c_str());

    // This archive exists, so its refusal below is due to its place outside the adapters' folder
    // and not to a missing file.
    writeFile(mInstalled / "foreign.jar", "");
    writeFile(mFolder + "/filer/a;b $(c).jar", "");
    // Names are taken relative to the adapters' folder, even with a leading slash. A path with ..
    // is resolved first: /filer/../filer stays inside and appears in its short form. The last name
    // holds a blank, a semicolon and $(c), which a shell would interpret, so the archive is put in
    // single quotes.
    const std::pair<const char*, std::string> cases[] = {
        {"../foreign.jar", "PXL8345E"},
        {"filer/missing.jar", "PXL8345E"},
        {"/filer/../filer/FilerAdapter.jar", java + archive},
        {"\"filer/a;b $(c).jar\"", java + "-jar '" + mFolder + "/filer/a;b $(c).jar'"},
    };
    for (const auto& [name, command] : cases) {
        const auto section =
            sectionFor<Generic>("GENERIC\nCOPYSERVICES_ADAPTERNAME " + std::string(name));
        EXPECT_EQ(outcome(*section, &Generic::composeCommand), command) << name;
    }
}

TEST_F(StorageAdapter, ChecksTheKeywordsOfAnMvr) {
    // NOCOPY is the default type, so a rate of 0 passes alone but fails once COPY is stated.
    // Numbers out of range give PXL8465E, text that is no number PXL8327E. 4294967297 is 2 to the
    // power of 32 plus 1: cut to 32 bits it would look like 1.
    const std::pair<const char*, const char*> cases[] = {
        {"", "valid"},
        {"MVR_COPY_RATE 0", "valid"},
        {"MVR_COPY_RATE 0\nZEPHMARK_TYPE COPY", "PXL8465E"},
        {"MVR_COPY_RATE 101", "PXL8465E"},
        {"MVR_TARGET_VOLUME_REAL_SIZE -5", "PXL8465E"},
        {"MVR_TARGET_VOLUME_REAL_SIZE 4294967297", "PXL8465E"},
        {"MVR_TARGET_VOLUME_REAL_SIZE much", "PXL8327E"},
        {"MVR_TARGET_VOLUME_SPACE_EFFICIENT maybe", "PXL8327E"},
        {"MVR_POOLNAME another", "PXL8306E"},
        {"MVR_IOGROUP 1", "PXL8310E"},
        {"MVR_COPY_RATE -", "PXL8327E"},
        {"ZEPHMARK_TYPE INCR", "PXL8327E"},
        {"CLONE_DATABASE YES\nZEPHMARK_TYPE NOCOPY", "PXL1046E"},
        {"CLONE_DATABASE YES\nZEPHMARK_TYPE NOCOPY\nALLOW_NOCOPY_ZEPHMARK YES", "valid"},
    };
    for (const auto& [statements, result] : cases)
        EXPECT_EQ(validity(*sectionFor<Mvr>(APPLIANCE + std::string(statements))), result)
            << statements;
}

std::string lowerCased(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), ::tolower);
    return text;
}

TEST_F(StorageAdapter, UnderstandsWordsInAnyCase) {
    // Joins validity, keywords and copy type to one text, so a difference in any of them fails the
    // comparison. The two spellings are only compared with each other, which does not tell whether
    // an answer is right.
    const auto answers = [](const std::string& statement) {
        const auto section = sectionFor<Mvr>(
            APPLIANCE + std::string("MVR_REMOTE_SSHKEY_FULLPATH /key\n") + statement);
        return validity(*section) + " " + keywordsOf(*section, 7) + " " +
               std::to_string(section->getZephmarkType());
    };
    for (const char* statement :
         {"COPYSERVICES_REMOTE YES", "CLONE_DATABASE YES", "ZEPHMARK_TYPE NOCOPY",
          "COPYSERVICES_REMOTE_MIRRORING_SUPPORT YES", "TARGET_SETS VOLUMES_FILE"})
        EXPECT_EQ(answers(lowerCased(statement)), answers(statement)) << statement;
}

TEST_F(StorageAdapter, CopiesCompletelyForClones) {
    const auto section = sectionFor<Mvr>(APPLIANCE);
    // Both lambdas ask the section anew on each call, because the default and the options follow
    // the current value of CLONE_DATABASE.
    const auto type = [&] { return section->getSingleProperty("ZEPHMARK_TYPE", true); };
    const auto offered = [&] {
        return textOf(section->getParameterDescriptor("ZEPHMARK_TYPE").getOptions());
    };
    EXPECT_EQ(type(), "NOCOPY");
    EXPECT_EQ(offered(), "COPY|NOCOPY");
    section->addProperties("CLONE_DATABASE", ZOL_CString("yes"));
    EXPECT_EQ(type(), "COPY");
    EXPECT_EQ(offered(), "COPY");
    EXPECT_NE(keywordsOf(*section, 2).find("|ALLOW_NOCOPY_ZEPHMARK|ZEPHMARK_TYPE|"),
              std::string::npos);
    section->replaceProperties("CLONE_DATABASE", ZOL_CString("NO"));
    EXPECT_EQ(type(), "NOCOPY");
}

TEST_F(StorageAdapter, ForgetsTheRemoteKeyWithoutARemoteSite) {
    const auto section =
        sectionFor<Mvr>(APPLIANCE + std::string("MVR_REMOTE_SSHKEY_FULLPATH /key"));
    // The text states no COPYSERVICES_REMOTE, so the key is dropped while the section is built.
    // One that is added later passes validation instead of raising a message.
    EXPECT_FALSE(section->hasProperty("MVR_REMOTE_SSHKEY_FULLPATH"));
    section->addProperties("MVR_REMOTE_SSHKEY_FULLPATH", ZOL_CString("/key"));
    EXPECT_EQ(validity(*section), "valid");
}

TEST_F(StorageAdapter, ChecksTheKeywordsOfAQor) {
    // The switch is static and thus shared by all tests of the process, so the end of this test
    // sets it back to false.
    ZOL_ZephmarkProfileDevice::smSuppressAutomaticQORtoGenericConversion = true;
    const std::string directory = mInstalled / "qcli tools";
    std::filesystem::create_directory(directory);
    const std::string statements =
        "QOR\nCOPYSERVICES_SERVERNAME host\nPATH_TO_QCLI \"" + directory + "/\"\n";
    // Has to run before the file is written: the directory alone is not enough, qcli must lie in
    // it.
    EXPECT_EQ(validity(*sectionFor<Qor>(statements)), "PXL8345E");
    writeFile(directory + "/qcli", "");

    const std::pair<const char*, const char*> cases[] = {
        {"", "valid"},
        {"USE_WRITABLE_SNAPSHOTS no", "valid"},
        {"USE_WRITABLE_SNAPSHOTS maybe", "PXL8327E"},
        {"QCLI_EXECUTION_MODE cli", "PXL8327E"},
        {"BACKUP_HOST_NAME PREASSIGNED_VOLUMES", "PXL1213E"},
        {"MVR_COPY_RATE 50", "PXL8310E"},
        {"RECON_INTERVAL -1", "PXL4018E"},
    };
    for (const auto& [statement, result] : cases)
        EXPECT_EQ(validity(*sectionFor<Qor>(statements + statement)), result) << statement;
    EXPECT_EQ(validity(*sectionFor<Qor>("QOR\nCOPYSERVICES_SERVERNAME host")), "PXL8307E");
    EXPECT_EQ(validity(*sectionFor<Qor>("QOR\nPATH_TO_QCLI qcli")), "PXL8332E");

    const auto section = sectionFor<Qor>(statements, nullptr, true);
    // installAdapters has put an archive of this name into storageadapters/qor, but the command
    // takes it from the install directory itself. It is looked up again on each call, so the same
    // section succeeds once the file is there.
    EXPECT_EQ(outcome(*section, &Qor::composeCommand), "PXL9318E");
    writeFile(mInstalled / "QorAdapter.jar", "");
    EXPECT_EQ(section->getRestore(),
              (mInstalled / "jre/jre/bin/java -classpath " + (mInstalled / "QorAdapter.jar") +
               " QorAdapter  -x '" + directory + "/' -t")
                  .c_str());
    ZOL_ZephmarkProfileDevice::smSuppressAutomaticQORtoGenericConversion = false;
}

TEST_F(StorageAdapter, TellsTheDeviceClassAboutWritableSnapshots) {
    // Without a statement the answer depends on the adapter, AUTO for the filer and NO for the MVR
    // one; a stated value wins. The hardware type MVR gets an answer that stands for neither.
    const std::pair<const char*, const char*> cases[] = {
        {"GENERIC\nCOPYSERVICES_ADAPTERNAME filer/FilerAdapter.jar", "AUTO"},
        {"GENERIC\nCOPYSERVICES_ADAPTERNAME mvr/MvrAdapter.jar", "NO"},
        {"GENERIC\nCOPYSERVICES_ADAPTERNAME mvr/MvrAdapter.jar\nUSE_WRITABLE_SNAPSHOTS yes", "YES"},
        {"MVR", "WRITABLE_SNAPS_UNDEFINED"},
    };
    for (const auto& [statements, answer] : cases) {
        ZOL_ZephmarkProfileDevice device("");
        parse("COPYSERVICES_HARDWARE_TYPE " + std::string(statements), device);
        EXPECT_EQ(device.getUseWritableSnapshots(), answer) << statements;
    }
}

TEST_F(StorageAdapter, IsOneOfItsClass) {
    const auto qor = sectionFor<Qor>("QOR");
    EXPECT_TRUE(qor->instanceOf(L"ZOL_ScriptedProfileInterface"));
    EXPECT_THROW(Generic::cast(*qor), ZOL_IllegalParameterException);
    const auto generic = sectionFor<Generic>(FILER);
    EXPECT_THROW(Mvr::cast(*generic), ZOL_IllegalParameterException);

    const std::string record = withoutKeywords(*qor).toCString().data();
    // Only the end of the record is compared, from the last entry with version 28 on; what comes
    // before it is not fixed by this test.
    EXPECT_EQ(record.substr(record.rfind("\nversion=28,")),
              "\nversion=28,ZOL_ScriptedProfileInterface,1\nversion=20,ZOL_QorBivaneProfile,1");

    // In streams any of them but that for a QOR is a plain one, which starts nothing.
    ZOL_StringSerialization stream;
    stream.push(generic.get());
    ZOL_StringSerialization received(stream.getData());
    const auto read =
        ZOL_ScriptedProfileInterface::cast(ZOL_OnlyPointer<ZOL_Serializable>(received.pop()));
    EXPECT_TRUE(*read == *generic);
    EXPECT_THROW(read->getMount(), ZOL_IllegalAccessException);
}

}  // namespace
