/*
 * Checks a section whose keywords depend on the volume manager, on a restriction to cloning
 * parameters and on a flag for the backup server. Each of these can change on an existing section,
 * and the tests switch them between questions to see keywords, defaults and mandatory values
 * follow. The section is also parsed as a segment of the sample profile, and its stored forms and
 * catalog password are compared.
 */
#include "sections/zol-zephmarkprofileoracle.h"

#include "profile/zol-multisegmentprofile.h"
#include "tests/catalogue.h"
#include "tests/failure.h"
#include "tests/places.h"
#include "tests/profile/statements.h"
#include "tests/releases.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;
using Section = ZOL_ZephmarkProfileOracle;

// Computes the list on each call, so a test can compare it before and after changing the state of
// the section.
std::string keywords(Section& section) {
    return textOf(section.getKeywords(Section::KEYWORDS_ALL, Section::KEYWORDS_STRICT));
}

}  // namespace

TEST(ProfileOracle, hasAsmKeywordsUnderAsmOnly) {
    Section section(Client::ASM);
    EXPECT_EQ(keywords(section),
              "CATALOG_DATABASE_CONNECT_STRING|CATALOG_DATABASE_USERNAME|"
              "DATABASE_BACKUP_SCRIPT_FILE|TARGET_DATABASE_PARAMETER_FILE|"
              "DATABASE_CONTROL_FILE_RESTORE|ASM_INSTANCE_USER|ASM_ROLE|ASM_INSTANCE_ID");
    // The restriction removes the catalog, script and control file keywords and leaves the three
    // for ASM.
    section.setRequireCloningParametersOnly(true);
    EXPECT_EQ(keywords(section), "ASM_INSTANCE_USER|ASM_ROLE|ASM_INSTANCE_ID");
    // No statement was parsed, so these are the defaults under ASM.
    EXPECT_EQ(section.getAsmRole(), "SYSASM");
    EXPECT_EQ(section.getAsmInstanceUser(), "grid");

    section.setVolumeManagerType(Client::LVM);
    // The restriction is still in force. With the ASM keywords gone under LVM, nothing is left,
    // and asking for the role raises a message instead of giving the default.
    EXPECT_EQ(keywords(section), "");
    EXPECT_TRUE(raises("PXL8307E", "ASM_ROLE", [&] { section.getAsmRole(); }));
    // Parsed while LVM is set, the role has to be kept, so that it replaces the default after the
    // switch back to ASM. It is answered in upper case.
    parse("asm_role sysdba", section);
    section.setVolumeManagerType(Client::ASM);
    EXPECT_EQ(section.getAsmRole(), "SYSDBA");
    EXPECT_EQ(section.getAsmInstanceUser(), "grid");
}

TEST(ProfileOracle, checksItsValues) {
    const std::pair<const char*, const char*> cases[] = {
        {"ASM_ROLE SYSOPER", "PXL8327E"},
        {"ASM_INSTANCE_USER AUTO", "PXL0862E"},
        {"ASM_INSTANCE_USER auto", "PXL0862E"},
        {"DATABASE_CONTROL_FILE_RESTORE maybe", "PXL8354E"},
        {"TARGET_DATABASE_PARAMETER_FILE /missing", "PXL8345E"},
    };
    // Supplies the catalog values that validation demands, so the message of a case comes from its
    // own statement and not from a missing one.
    const std::string good =
        "CATALOG_DATABASE_CONNECT_STRING cat\nCATALOG_DATABASE_USERNAME Rman\n";
    for (const auto& [statement, message] : cases) {
        Section section(Client::ASM);
        parse(good + statement, section);
        EXPECT_TRUE(raises(message, "", [&] { section.validate(); })) << statement;
    }

    Section section(Client::LVM);
    // The catalog connect string is mandatory under LVM as well, and its absence is what gets
    // reported here.
    EXPECT_TRUE(raises("PXL8307E", "CONNECT", [&] { section.validate(); }));
    parse(good, section);
    section.validate();
    EXPECT_EQ(section.getCatalogUser(), "Rman");
    // Optional values that were not stated: an empty file name, and NO for the control file.
    EXPECT_EQ(section.getParamFile(), "");
    EXPECT_EQ(section.getControlFileRestore(), "NO");
    // The backup script is a matter of the backup server.
    section.setIsBackupServerProfile(true);
    // The same statements passed above; the flag alone makes the missing script an error.
    EXPECT_TRUE(raises("PXL8307E", "SCRIPT", [&] { section.validate(); }));
}

TEST(ProfileOracle, isPartOfTheSampleProfile) {
    const auto plain = [] { return new ZOL_Profile(ZOL_Profile::SKIP_KEYWORD_CHECK, ""); };
    ZOL_MultiSegmentProfile profile{ZOL_OnlyPointer<ZOL_Profile>(plain())};
    // The typed segment has to be in place before parsing, so that the ORACLE statements are read
    // into a Section and the cast below finds one.
    profile.addSegment("ORACLE", ZOL_OnlyPointer<ZOL_Profile>(new Section(Client::LVM)));
    ZOL_Profile::StandardParser(SAMPLE_DIR "/profile").parse(profile);
    Section& section = Section::cast(*profile.peekUniqueSegment("ORACLE"));
    section.validate();
    EXPECT_EQ(section.getControlFileRestore(), "YES");
}

TEST(ProfileOracle, isReadAndWrittenAsInEachRelease) {
    ZOL_HvtFile passwords;
    // The catalog password is stored under this name, and getCatalogDBPassword has to find it
    // there in the stored form.
    passwords.updatePassword("ORACLE_CATDB", "secret");
    const auto answers = [](Section& section) {
        return std::string(section.getVolumeManager() == Client::ASM ? "ASM " : "LVM ") +
               section.getCatalogDBPassword().data() +
               (section.getRequireCloningParametersOnly() ? " clones" : "");
    };
    // Release 1 adds nothing and answers LVM. The two ints of release 2 turn the answer to ASM,
    // release 3 appends the passwords, and release 4 appends an int that restricts the section to
    // cloning parameters.
    const std::string second = "\nint=1\nint=0";
    const std::string third = second + textOf(&passwords);
    expectReleases(Section(Client::LVM), answers,
                   {{1, "", "LVM "},
                    {2, second, "ASM "},
                    {3, third, "ASM secret"},
                    {4, third + "\nint=1", "ASM secret clones"}});
}

TEST(ProfileOracle, keepsOnePasswordForTheCatalog) {
    Section section(Client::ASM);
    // A password that was never set is answered as an empty text, not with an exception.
    EXPECT_EQ(section.getCatalogDBPassword(), "");
    section.setCatalogDBPassword("old");
    section.setCatalogDBPassword("secret");
    // The second call replaced the first password, and a copied section must carry the newer one.
    EXPECT_EQ(Section(section).getCatalogDBPassword(), "secret");
}
