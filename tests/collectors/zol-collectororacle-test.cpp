/*
 * Restores Oracle collectors from written texts and asks them for their facts. The first text
 * holds everything, so no program may be started for an answer. The second holds little more than
 * user and partition, so the collector must ask the database itself. Both tests run with the
 * rights of root on top of the described Oracle.
 */
#include "collectors/zol-collectororacle.h"

#include "collectors/zol-collectororacleasm.h"
#include "library/base/zol-stringserialization.h"
#include "tests/oracle/described-oracle.h"
#include "tests/run/called-with.h"

namespace {

// As other releases write it. The uid is wrong.
constexpr char IN_ASM[] = R"(
version=16,ZOL_Serializable,1
version=24,ZOL_CollectorApplication,2
string=6,oracle
int=0
string=4,ORCL
int=1
string=8,19.3.0.0
int=0
int=0
int=1
int=1
string=4,+D/c
string=0,
long=1
string=1,0
string=9,localhost
long=1
string=9,localhost
long=1
string=1,0
long=1
string=1,0
long=2
string=4,+D/1
string=4,+D/t
long=1
string=1,0
long=1
string=4,+L/1
int=0
version=19,ZOL_CollectorOracle,1
int=1
int=1
string=4,+D/t
int=1
int=1
int=1
int=1
int=1
num=7
version=24,ZOL_CollectorOraclePlain,1
int=1
int=1
version=22,ZOL_CollectorOracleASM,1
string=6,asm@+A)";

// The flags are 0, so no fact counts as known; only the user and partition 0 on localhost are
// given.
constexpr char UNREAD[] = R"(
version=16,ZOL_Serializable,1
version=24,ZOL_CollectorApplication,2
string=6,oracle
int=0
string=0,
int=0
string=0,
int=0
int=0
int=0
string=0,
long=1
string=1,0
string=9,localhost
long=0
long=0
long=0
int=0
version=19,ZOL_CollectorOracle,1
int=0
int=0
int=0
int=0
int=0
int=0
num=0)";

class CollectorOracle : public DescribedOracle {
protected:
    void SetUp() override {
        DescribedOracle::SetUp();
        // Goes on only if the base's SetUp has left the process with this effective uid.
        if (geteuid() != UID)
            GTEST_SKIP() << "needs root";
        workAsRoot();
    }

    template <class Collector>
    static ZOL_OnlyPointer<Collector> read(const char* text) {
        // The object is made from its class name alone, then cast to the wanted type, and has no
        // facts before the stream is read.
        ZOL_OnlyPointer<Collector> collector = Collector::cast(
            ZOL_OnlyPointer<ZOL_Serializable>(ZOL_Serializable::getInstance(Collector::className)));
        ZOL_StringSerialization stream(text);
        collector->deserialize(stream);
        return collector;
    }
};

TEST_F(CollectorOracle, answersFromWhatOtherReleasesWrote) {
    const auto database = read<ZOL_CollectorOracleASM>(IN_ASM);
    EXPECT_EQ(database->getDbVersion(), "19.3.0.0");
    EXPECT_EQ(database->getOracleDbId(), 7u);
    // The temporary file is also listed among the data files, so +D/t appears in both answers.
    EXPECT_EQ(joined(database->getDbFiles()), "+D/1 +D/t");
    EXPECT_EQ(joined(database->getTempFiles()), "+D/t");
    EXPECT_EQ(joined(database->getLogFiles()), "+L/1");
    EXPECT_EQ(joined(database->getControlFiles()), "+D/c");
    EXPECT_TRUE(database->getForbiddenFiles().isEmpty());
    // Compared to the last character: like the written stream, the text begins with a line break
    // and ends without one.
    EXPECT_EQ(database->toCString(), IN_ASM);
    EXPECT_EQ(starts(), 0);
}

// The user who has borrowed the rights of root may have written the facts himself.
TEST_F(CollectorOracle, asksAsTheOwnerWhateverUidIsWrittenDown) {
    CalledWith params({"-u", "oracle"});
    const auto database = read<ZOL_CollectorOracle>(UNREAD);
    // The text carries no command line, so it is set before the first question that has to start a
    // program.
    database->setParams(params);
    EXPECT_TRUE(database->hasLogFiles("0"));
    EXPECT_EQ(database->getDbVersion(), "19.3.0.0");
    EXPECT_EQ(database->getDbName(), "orcl");
    EXPECT_EQ(joined(database->getLogFiles()), "/db/redo.log");
    // Four questions cost three starts, so not every one of them starts a program of its own.
    EXPECT_EQ(starts(), 3);
    // Both uids are unsigned and must be 0 for this sum: after asking as the owner, the process is
    // root again.
    EXPECT_EQ(getuid() + geteuid(), 0u);
}

}  // namespace
