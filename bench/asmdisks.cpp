// What a storage check of a database in ASM costs on a real host is its logins and its runs of
// sqlplus. Both are counted here: more disks need no more of them.
#include <sstream>

#include "tests/host/database-host.h"

namespace {

constexpr std::size_t LIMIT = 7;

// By default every disk is a failure group of its own.
std::string describe(int disks) {
    std::ostringstream text;
    text << "group rootvg\nlun /dev/sda LOCAL 1\nvolume root / ext4\n";
    for (int i = 0; i < disks; ++i)
        text << "asmlun /dev/sd" << i << " 8801QOR 80A1" << 1000 + i << '\n';
    text << "owner oracle\ndatabase ORCL\ntablespace SYSTEM\nfile +DATA/system\n"
            "controlfile +DATA/control\nredolog +LOG/redo\n"
            "asm +ASM\ndiskgroup LOG redundancy EXTERN\ndisk ORCL:VOL0\n"
            "diskgroup DATA redundancy NORMAL\n";
    for (int i = 1; i < disks; ++i)
        text << "disk ORCL:VOL" << i << " failgroup VOL" << i << '\n';
    return text.str();
}

void count(const char* function, int disks) {
    const CallLog callsOfDatabase("/home/oracle/oracle/calls.log");
    const CallLog callsOfAsm("/home/grid/oracle/calls.log");
    const CallLog allLogins = countLogins();
    const Result result = check(function, "oracle");
    const std::size_t logins = allLogins.take();
    const std::size_t sqlplus = callsOfDatabase.take("sqlplus") + callsOfAsm.take("sqlplus");
    std::printf("%-27s %3d ASM disks: %.*s, %zu logins, %zu runs of sqlplus, limit %zu%s\n",
                function, disks, int(result.output.find('\n')), result.output.c_str(), logins,
                sqlplus, LIMIT, std::max(logins, sqlplus) > LIMIT ? "  TOO MANY" : "");
}

}  // namespace

int main() {
    if (geteuid() != 0) {
        std::puts("Only root can make the host for the checks of ASM disks.");
        return 0;
    }
    enterDatabaseHost();
    for (int disks : {3, 100}) {
        describeHost(describe(disks));
        // The first check of a series collects the facts of the database as well.
        for (const char* function : {"get_storage_type", "same_storage_device", "same_storage_type",
                                     "validate_volumegroup_layout"})
            count(function, disks);
    }
}
