#include "dbcontrol/zol-kv7ctl.h"

#include "library/base/zol-exceptionfamily.h"
#include "tests/catalogue.h"
#include "tests/dbcontrol/kv7-owner.h"
#include "tests/failure.h"

namespace {

class Kv7Ctl : public Kv7Owner {};

constexpr char ONE_PARTITION[] = R"(
instance kv7prd
database PRD
path /db/PRD
config LOGPATH /db/log
storage /storage1
storage /storage2
tablespace REGULAR type 1 content 0
container /db/regular/1
container /db/regular/2
tablespace TEMPORARY type 1 content 2 state 0x20
container /db/temporary
tablespace AUTOMATIC type 1 automatic yes
container /storage1/PRD/c1
container /storage2/PRD/c2
container /storage1/PRD/c3
)";

}  // namespace

TEST_F(Kv7Ctl, collectsWhereTheDatabaseLies) {
    describe(ONE_PARTITION);
    const auto control = boundControl();
    EXPECT_EQ(control->peekLogPath(), "");
    control->getTablespacesLocal();
    EXPECT_EQ(joined(control->peekDBTablespaceContainers()),
              "/db/regular/1 /db/regular/2 /db/temporary /storage1 /storage2 /db/PRD");
    EXPECT_EQ(joined(control->getInvalidTablespacesIterator()), "REGULAR");
    EXPECT_EQ(control->getDBPath(), "/db/PRD");
    control->dbGetLogPath();
    EXPECT_EQ(control->peekLogPath(), "/db/log");
    EXPECT_EQ(logged(), "");
}
