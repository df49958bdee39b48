// What a check costs where each login takes its time, and each call of another host: counted, as
// the described hosts answer at once.
#include <cstdio>

#include "tests/host/database-host.h"

namespace {

constexpr int PARTITIONS = 64;
constexpr int HOSTS = 8;

// A count equal to the limit still passes. Exceeding it changes only the printed line, not the
// exit status.
void report(const std::string& what, std::size_t count, std::size_t limit) {
    std::printf("%-58s %5zu, limit %zu%s\n", what.c_str(), count, limit,
                count > limit ? "  TOO MANY" : "");
}

// The log is made after the host is described and read after the check, so it must stand between
// the two.
void reportLogins(const std::string& description, const std::string& owner, std::size_t limit) {
    describeHost(sample(description));
    const CallLog logins = countLogins();
    check("validate_volumegroup_layout", owner);
    report("logins of the first check of a database of " + owner, logins.take(), limit);
}

// Spreads the partitions over the hosts in turn, eight on each, while all their data shares one
// file system and all their logs another. Storage thus gives no reason for more calls as
// partitions are added.
std::string manyPartitions() {
    std::string text =
        "group datavg\nlun /dev/sda 8801QOR 80A10001\nvolume data /home/db/data xfs\n"
        "group logvg\nlun /dev/sdb 8801QOR 80A10002\nvolume log /home/db/log xfs\n"
        "instance kv7prd\nversion 9.7\ndatabase PRD\n";
    // Partition 9 becomes "partition 9 host1", with its path /home/db/data/9 and its LOGPATH
    // /home/db/log/9.
    for (int i = 0; i < PARTITIONS; ++i) {
        const std::string number = std::to_string(i);
        text += "partition " + number + " host" + std::to_string(i % HOSTS) + "\n@" + number +
                " path /home/db/data/" + number + "\n@" + number + " config LOGPATH /home/db/log/" +
                number + "\n";
    }
    return text;
}

}  // namespace

int main() {
    if (geteuid() != 0) {
        std::puts("Only root can log in as the owner of a database.");
        return 0;
    }
    enterDatabaseHost();
    reportLogins("sound", "kv7prd", 4);
    reportLogins("oracle", "oracle", 4);
    describeHost(manyPartitions());
    const CallLog calls("/home/kv7prd/sqllib/calls.log");
    // Two calls per host make the limit 16. One call per partition would already be 64 and would
    // be reported.
    check("validate_volumegroup_layout");
    // The database of a host, and then its storage.
    report("calls of " + std::to_string(HOSTS) + " hosts for " + std::to_string(PARTITIONS) +
               " partitions",
           calls.take("kv7_all"), 2 * HOSTS);
}
