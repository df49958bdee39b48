/*
 * Checks the values, defaults and messages of a section by parsing single statements and asking
 * one getter or the validation. The keyword for the administration assistant depends on the
 * application passed to the constructor. The repository path is derived from the directory of the
 * running program, which the fixture redirects into a scratch directory, and is judged by what
 * that directory contains at the time of the call.
 */
#include "sections/zol-zephmarkprofilentrd.h"

#include "tests/failure.h"
#include "tests/releases.h"
#include "tests/sections/outcome.h"
#include "tests/started-as.h"

namespace {

using Section = ZOL_ZephmarkProfileNtrd;

class NtrdSection : public testing::Test {
protected:
    ScratchDirectory mInstalled;
    // Declared after mInstalled because its initializer uses that directory, and members are
    // initialized in the order of their declaration.
    StartedAs mProgram{mInstalled / "program"};
};

TEST_F(NtrdSection, ChecksItsValues) {
    // The answer is a plain function pointer, to which lambdas without captures convert, so one
    // table can mix getters and validation. A host alone gets port 5191, and "no" counts as no
    // server. The label p1x is answered as P1X, while the two characters of P1 and the dash in P-1
    // are refused.
    const struct {
        const char* statement;
        std::string (*answer)(Section&);
        const char* result;
    } cases[] = {
        {"", [](Section& s) { return outcome(s, &Section::getAdminAssistantServer); }, ""},
        {"", [](Section& s) { return outcome(s, &Section::getAdminAssistantPort); }, ""},
        {"ADMIN_ASSISTANT no",
         [](Section& s) { return outcome(s, &Section::getAdminAssistantServer); }, ""},
        {"ADMIN_ASSISTANT Host",
         [](Section& s) { return outcome(s, &Section::getAdminAssistantServer); }, "Host"},
        {"ADMIN_ASSISTANT Host",
         [](Section& s) { return outcome(s, &Section::getAdminAssistantPort); }, "5191"},
        {"ADMIN_ASSISTANT Host 99",
         [](Section& s) { return outcome(s, &Section::getAdminAssistantPort); }, "99"},
        {"ADMIN_ASSISTANT Host 99 more", validity<Section>, "PXL8311E"},
        {"REPOSITORY_LABEL p1x", [](Section& s) { return outcome(s, &Section::getSnapPrefix); },
         "P1X"},
        {"REPOSITORY_LABEL P1", validity<Section>, "PXL1183E"},
        {"REPOSITORY_LABEL P-1", validity<Section>, "PXL1183E"},
        {"SYNCHRONOUS_RECONCILE yes", validity<Section>, "valid"},
        {"SYNCHRONOUS_RECONCILE maybe", validity<Section>, "PXL8310E"},
        {"NTR_REPOSITORY relative", validity<Section>, "PXL8332E"},
        {"NTR_REPOSITORY /missing/repository", validity<Section>, "PXL8312E"},
        {"RID 5", validity<Section>, "PXL8310E"},
    };
    for (const auto& [statement, answer, result] : cases) {
        Section section("");
        parse(statement, section);
        EXPECT_EQ(answer(section), result) << statement;
    }

    Section section("");
    // Without a statement the default depends on the operation: a restore reconciles
    // synchronously, a backup does not.
    EXPECT_TRUE(section.isSynchronousReconcile("restore"));
    EXPECT_FALSE(section.isSynchronousReconcile("backup"));
}

TEST_F(NtrdSection, KnowsTheAdministrationAssistantForSapOnly) {
    // An empty application name is treated like an SAP one, and sap_oracle is recognized in lower
    // case.
    for (const auto& [application, result] :
         {std::pair("", "valid"), std::pair("sap_oracle", "valid"), std::pair("KV7", "PXL8310E")}) {
        Section section(application);
        parse("ADMIN_ASSISTANT host", section);
        EXPECT_EQ(validity(section), result) << application;
    }
    Section section("KV7");
    // Where the keyword does not exist, the getter still answers with an empty server instead of a
    // message.
    EXPECT_EQ(outcome(section, &Section::getAdminAssistantServer), "");
    EXPECT_EQ(validity(section), "valid");
}

TEST_F(NtrdSection, AcceptsOnlyRepositoriesOfItsOwn) {
    Section section("");
    const std::string repository = mInstalled / "ntrrepository";
    // The directory does not exist yet, which is accepted. The steps below change it one at a
    // time, and the same section must judge it anew on each call.
    EXPECT_EQ(section.getRepositoryPath(), repository.c_str());
    std::filesystem::create_directory(repository);
    // An existing directory without the root file is not taken for a repository.
    EXPECT_TRUE(raises("PXL9316E", repository, [&] { section.getRepositoryPath(); }));
    writeFile(repository + "/root", "");
    EXPECT_EQ(section.getRepositoryPath(), repository.c_str());
    // Even with the root file in place, a qpm directory inside makes the path unacceptable, and
    // the message names that subdirectory.
    std::filesystem::create_directory(repository + "/qpm");
    EXPECT_TRUE(raises("PXL0213E", repository + "/qpm", [&] { section.getRepositoryPath(); }));
}

TEST_F(NtrdSection, IsStoredAsItsKeywords) {
    // Both the stored addition and the answer are empty, so the section must add nothing of its
    // own to what is stored.
    expectReleases(Section(""), [](Section&) { return ""; }, {{1, "", ""}});
}

TEST_F(NtrdSection, WritesWhereTheRepositoryIs) {
    const std::string statement = "NTR_REPOSITORY " + (mInstalled / "ntrrepository") + "\n";
    Section section("");
    // Position 0 means that the statement opens the saved text. No path was ever given, so saving
    // has to fill in the default one.
    EXPECT_EQ(save(section).find(statement), 0u) << save(section);
    // Also when the profile names none.
    Section empty("");
    parse("NTR_REPOSITORY", empty);
    EXPECT_EQ(save(empty).find(statement), 0u) << save(empty);
}

}  // namespace
