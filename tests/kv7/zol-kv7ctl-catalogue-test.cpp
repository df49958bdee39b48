#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"

namespace {

class Kv7Catalogue : public DescribedKv7 {
protected:
    ZOL_OnlyPointer<ZOL_KV7Ctl> controlWith(const char* service) const {
        const std::string library = file("lib64/libkv7.so.1");
        ZOL_OnlyPointer<ZOL_KV7Ctl> control(
            new ZOL_KV7Ctl(library.c_str(), "server.site", service, "", "", "PRD", 0));
        control->InitializeLib();
        return control;
    }

    // The name by which the object addresses the database now.
    std::string databaseOf(ZOL_KV7Ctl& control) {
        logged();
        control.disconnectDB();
        return logged();
    }
};

}  // namespace

TEST_F(Kv7Catalogue, leadsToTheProductionDatabase) {
    describe("instance kv7cln\ndatabase CLN\n");
    auto control = controlWith("kv7prd");
    control->doCatalogLocalDB();
    EXPECT_FALSE(control->isNodeCataloged());
    EXPECT_FALSE(control->isDBCataloged());
    EXPECT_NE(logged().find("PXL6808I"), std::string::npos);
    control->doCatalogDB();
    EXPECT_NE(databaseOf(*control).find("R_PRD"), std::string::npos);
    EXPECT_NE(readFile(file("kv7instance.cfg")).find("\"server.site\" \"kv7prd\""),
              std::string::npos);

    control = this->control();
    EXPECT_TRUE(control->isNodeCataloged());
    EXPECT_EQ(control->getRemoteNodeName(), "SBYSBYSE") << "the node's name is the server's now";
    EXPECT_TRUE(control->isDBCataloged());
    EXPECT_NE(databaseOf(*control).find("R_PRD"), std::string::npos);
}

TEST_F(Kv7Catalogue, findsOnlyWhatIsLookedFor) {
    const std::tuple<const char*, bool, bool, const char*> cases[] = {
        // Whether node and database are found, and the name behind the alias PRD.
        {"node SBYSERVE server.site kv7\nalias R_PRD PRD node SBYSERVE", true, true, ""},
        {"node SBYSERVE other.site kv7\nalias R_PRD PRD", false, false, ""},
        {"node OTHER server.site kv7\nalias R_PRD OTHER node OTHER", false, false, ""},
        {"alias PRD CLN node OTHER", false, false, ""},
        {"alias PRD CLN", false, false, "CLN"},
        {"node SBYSERVE server.site kv7\nalias R_PRD PRD node SBYSERVE\n"
         "fail sqlengne_api -1\nfail kv7DbDirGetNextEntry -1",
         false, false, ""},
    };
    for (const auto& [entries, hasNode, hasDatabase, name] : cases) {
        SCOPED_TRACE(entries);
        describe(std::string("instance kv7cln\n") + entries);
        EXPECT_EQ(control()->isNodeCataloged(), hasNode);
        EXPECT_EQ(control()->isDBCataloged(), hasDatabase);
        if (*name)
            EXPECT_EQ(control()->isDBAliasCataloged(), name);
        else
            EXPECT_TRUE(raises("PXL1244E", "PRD", [this] { control()->isDBAliasCataloged(); }));
    }
}

TEST_F(Kv7Catalogue, refusesWhatTheLibraryRefuses) {
    describe("instance kv7cln\nfail sqlectnd_api -1\n");
    EXPECT_TRUE(raises("PXL6806E", "server.site", [this] { control()->doCatalogDB(); }));
    describe("instance kv7cln\nfail sqlecadb_api -1\n");
    EXPECT_TRUE(raises("PXL6809E", "R_PRD", [this] { control()->doCatalogDB(); }));
    EXPECT_TRUE(raises("PXL6809E", "PRD", [this] { control()->doCatalogLocalDB(); }));

    // A service name that does not fit would lead to another service.
    describe("instance kv7cln\n");
    EXPECT_TRUE(raises("PXL6806E", "server.site",
                       [this] { controlWith("service-of-kv7prd")->doCatalogNode(); }));
}
