// The layout check of a large database takes hardly longer than that of a small one on the same
// file systems, because nothing is started, asked or searched for once per file.
#include "bench/compare.h"
#include "bench/process.h"
#include "tests/host/database-host.h"

namespace {

constexpr int RUNS = 5;

struct Database {
    int files;
    int fileSystems;
    bool hasDirectoryForEachFile;
    bool isOracle = false;
};

std::string describe(const Database& database) {
    std::string text = "group logvg\nlun /dev/sda 8801QOR 80A10001\nvolume log /home/db/log xfs\n";
    for (int i = 0; i < database.fileSystems; ++i) {
        const std::string name = std::to_string(i);
        text += "group vg" + name + "\nlun /dev/sd" + name + " 8801QOR 80A10001\nvolume lv" + name +
                " /home/db/" + name + " xfs\n";
    }
    text += database.isOracle ? "owner oracle\ndatabase PRD\ncontrolfile /home/db/log/control\n"
                                "redolog /home/db/log/redo\ntablespace USERS\n"
                              : "instance kv7prd\nversion 9.7\ndatabase PRD\npath /home/db/0/PRD\n"
                                "config LOGPATH /home/db/log/PRD\ntablespace USERSPACE\n";
    for (int i = 0; i < database.files; ++i)
        text += (database.isOracle ? "file /home/db/" : "container /home/db/") +
                std::to_string(i % database.fileSystems) + "/" + std::to_string(i) +
                (database.hasDirectoryForEachFile ? "/file\n" : "\n");
    return text;
}

double secondsToCheck(const Database& database) {
    describeHost(describe(database));
    const char* const owner = database.isOracle ? "oracle" : "kv7prd";
    double seconds = 1e9;
    long kilobytes = 0;
    for (int i = 0; i < RUNS; ++i) {
        // The first check of a series collects all facts.
        beginChecks();
        seconds = std::min(seconds, secondsFor([&] {
                               const rusage usage = run({"/home/hostready/hostreadybin", "-u",
                                                         owner, "-l", "/home/run/check.log", "-f",
                                                         "validate_volumegroup_layout"});
                               kilobytes = std::max(kilobytes, usage.ru_maxrss);
                           }));
    }
    std::printf("%-6s check the layout of %5d files on %3d file systems %10.2f s, %.0f MiB\n",
                owner, database.files, database.fileSystems, seconds, kilobytes / 1024.0);
    return seconds;
}

}  // namespace

int main() {
    if (geteuid() != 0) {
        std::puts("Only root can mount the file systems for the layout check.");
        return 0;
    }
    enterDatabaseHost();
    setenv("KDRXRBENVIRONMENT", "/home/run/state", 1);
    const struct {
        Database small;
        Database large;
        double limit;
    } pairs[] = {
        {{100, 50, false}, {10'000, 50, false}, 2},
        {{100, 50, false, true}, {10'000, 50, false, true}, 2},
        {{200, 200, true}, {20'000, 200, true}, 2},
        {{10'000, 1, false}, {40'000, 1, false}, 4},
    };
    for (const auto& pair : pairs) {
        const double small = secondsToCheck(pair.small);
        const double ratio = secondsToCheck(pair.large) / small;
        std::printf("%-58s %5.2f times the time of the smaller, limit %.2f%s\n",
                    "the larger of these two", ratio, pair.limit,
                    ratio > pair.limit ? "  TOO SLOW" : "");
    }
}
