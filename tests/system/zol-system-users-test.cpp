/*
 * Checks lookups of users and groups, and the switching of uids and groups, as root on a private
 * host. expectUids compares the real, effective and saved uid after each switch, since the saved
 * one decides whether root can be regained. ZOL_UidGuard lends an identity for a scope and must
 * restore the previous one however the scope is left, while setUID and ZOL_switchThread last until
 * the next switch.
 */
#include <grp.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <fstream>

#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"
#include "tests/failure.h"
#include "tests/root-test.h"

namespace {

class SystemUsers : public RootTest {
protected:
    static void SetUpTestSuite() { enterPrivateHost("alice:1500:staff,dba product:1600"); }

    static void expectUids(uid_t real, uid_t effective, uid_t saved) {
        uid_t uids[3];
        getresuid(&uids[0], &uids[1], &uids[2]);
        EXPECT_EQ(uids[0], real);
        EXPECT_EQ(uids[1], effective);
        EXPECT_EQ(uids[2], saved);
    }
};

TEST_F(SystemUsers, answersWhoIsWho) {
    EXPECT_EQ(ZOL_System::getUserID("alice"), 1500u);
    EXPECT_EQ(ZOL_System::getUserName(1500), L"alice");
    EXPECT_EQ(ZOL_System::getUserHomeDir(L"alice"), L"/home/alice");
    EXPECT_EQ(ZOL_System::getUserGroupName("alice"), "staff");
    EXPECT_EQ(ZOL_System::getGroupName(ZOL_System::getGroupID(1500)), "staff");
    EXPECT_TRUE(ZOL_System::isExistingUser("alice"));
}

TEST_F(SystemUsers, answersNobodyForThoseThatDoNotExist) {
    // Unknown users and groups raise nothing: ids come back as -1 and names as null.
    EXPECT_EQ(ZOL_System::getUserID("bob"), -1u);
    EXPECT_FALSE(ZOL_System::isExistingUser("bob"));
    EXPECT_TRUE(ZOL_System::getUserName(1501).isNull());
    EXPECT_TRUE(ZOL_System::getUserHomeDir(L"bob").isNull());
    EXPECT_EQ(ZOL_System::getGroupID(1501), -1u);
    EXPECT_TRUE(ZOL_System::getGroupName(1501).isNull());
    EXPECT_TRUE(ZOL_System::getUserGroupName("bob").isNull());
}

TEST_F(SystemUsers, findsAGroupWithThousandsOfMembers) {
    // The 5000 members make a line of about 44 KB, more than a small lookup buffer holds.
    std::ofstream group("/etc/group", std::ios::app);
    group << "everybody:x:3000:alice";
    for (int i = 0; i < 5000; ++i)
        group << ",user" << i;
    // The flush matters, as the stream is still open during the lookup.
    group << std::endl;
    EXPECT_EQ(ZOL_System::getGroupName(3000), "everybody");
}

TEST_F(SystemUsers, refusesToLoseRoot) {
    // Runs in a child process because root is gone for good afterwards. Setting both uids to 1500
    // raises but still changes all three, the saved one included. From then on each way back to 0
    // is refused and leaves the uids as they are.
    EXPECT_EXIT(
        {
            StartedBy alice(1500);
            ZOL_System::setUID(0);
            ZOL_System::setREUID(1500, 0);
            expectUids(1500, 0, 0);
            EXPECT_TRUE(raises("PXL6911E", "1500", [] { ZOL_System::setREUID(1500, 1500); }));
            expectUids(1500, 1500, 1500);
            EXPECT_TRUE(raises("PXL6910E", "not permitted", [] { ZOL_System::setEUID(0); }));
            EXPECT_TRUE(raises("PXL6910E", "not permitted", [] { ZOL_System::setUID(0); }));
            EXPECT_TRUE(raises("PXL6911E", "not permitted", [] { ZOL_System::setREUID(0, 0); }));
            expectUids(1500, 1500, 1500);
            _exit(HasFailure());
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(SystemUsers, lendsUidsForAScope) {
    struct Interruption {};
    const StartedBy alice(1500);
    try {
        // The guard makes the real uid 0 too, and the exception shows that unwinding restores
        // 1500.
        const ZOL_UidGuard guard = ZOL_UidGuard::rootIfPossible();
        expectUids(0, 0, 0);
        throw Interruption();
    } catch (const Interruption&) {
        expectUids(1500, 0, 0);
    }
    {
        const ZOL_UidGuard guard = ZOL_UidGuard::root();
        expectUids(0, 0, 0);
    }
    expectUids(1500, 0, 0);
    try {
        const ZOL_UidGuard guard = ZOL_UidGuard::effective(1500);
        // The saved uid stays 0, which is the guard's way back to root.
        expectUids(1500, 1500, 0);
        throw Interruption();
    } catch (const Interruption&) {
        expectUids(1500, 0, 0);
    }
    // The unknown user gives -1, which setresuid would take as "leave unchanged". The guard must
    // raise, or its scope would run as root.
    EXPECT_TRUE(raises("PXL6910E", "Invalid argument",
                       [] { ZOL_UidGuard::effective(ZOL_System::getUserID("bob")); }));
}

// He may reach his home only through his group, and his files must not go to that of root, whose
// own may be shared with the product's group.
TEST_F(SystemUsers, lendsTheGroupsOfAUser) {
    // Creates a file and returns the name of its group, or "none" if it cannot be reached.
    const auto create = [](const std::string& file) {
        std::ofstream(file.c_str());
        struct stat status;
        return stat(file.c_str(), &status) == 0 ? ZOL_System::getGroupName(status.st_gid) : "none";
    };
    mkdir("/home/dba", 0);
    EXPECT_EQ(chown("/home/dba", 0, getgrnam("dba")->gr_gid), 0);
    // Open only to root and the group dba, so alice gets in through her second group alone. Access
    // is granted last, after the group is set.
    chmod("/home/dba", 0770);
    // Files created as root now go to "product", which tells them from those of alice in "staff".
    EXPECT_EQ(setgid(getgrnam("product")->gr_gid), 0);
    {
        const ZOL_UidGuard alice = ZOL_UidGuard::effective(1500);
        EXPECT_EQ(create("/home/dba/alice"), "staff");
        // A guard inside another one must bring back root's group as well as its uid.
        const ZOL_UidGuard root = ZOL_UidGuard::root();
        EXPECT_EQ(create("/home/dba/root"), "product");
    }
    {
        const ZOL_UidGuard alice = ZOL_UidGuard::effective(1500);
        // The groups must follow at once, while the guard for alice is still alive.
        ZOL_System::setUID(0);
        EXPECT_EQ(create("/home/dba/root-at-once"), "product");
    }
    // Nothing of alice's groups may stay with the process after her guard.
    EXPECT_FALSE(group_member(getgrnam("dba")->gr_gid));
    EXPECT_EQ(create("/home/dba/root-again"), "product");
    // No guard ends this switch; it lasts until setUID below.
    ZOL_switchThread(0, 1500);
    EXPECT_EQ(create("/home/dba/alice-for-good"), "staff");
    ZOL_System::setUID(0);
    EXPECT_EQ(create("/home/dba/root-for-good"), "product");
    // Gives the process its group back for the tests that follow.
    EXPECT_EQ(setgid(0), 0);
}

}  // namespace
