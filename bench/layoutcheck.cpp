// The layout check of a large database takes hardly longer than that of a small one on the same
// file systems, because nothing is started, asked or searched for once per file. And no program is
// started once per file system.
#include "bench/compare.h"
#include "bench/process.h"
#include "tests/host/database-host.h"

namespace {

constexpr int RUNS = 5;

struct Database {
    int files;
    int fileSystems;
    // Puts file 51 at ".../1/51/file" instead of ".../1/51", which gives as many directories as
    // files.
    bool hasDirectoryForEachFile;
    bool isOracle = false;
};

// Writes the database in the words of describeHost(). The mount points must be those of
// describeStorage(), as both texts describe one host.
std::string describe(const Database& database) {
    std::string text = "group vg\nvolume log /home/db/log xfs\n";
    for (int i = 0; i < database.fileSystems; ++i)
        text += "volume " + std::to_string(i) + " /home/db/" + std::to_string(i) + " xfs\n";
    text += database.isOracle ? "owner oracle\ndatabase PRD\ncontrolfile /home/db/log/control\n"
                                "redolog /home/db/log/redo\ntablespace USERS\n"
                              : "instance kv7prd\nversion 9.7\ndatabase PRD\npath /home/db/0/PRD\n"
                                "config LOGPATH /home/db/log/PRD\ntablespace USERSPACE\n";
    // Files go round the file systems, of which there must be at least one: with 50, file 51 lies
    // under /home/db/1.
    for (int i = 0; i < database.files; ++i)
        text += (database.isOracle ? "file /home/db/" : "container /home/db/") +
                std::to_string(i % database.fileSystems) + "/" + std::to_string(i) +
                (database.hasDirectoryForEachFile ? "/file\n" : "\n");
    return text;
}

// Each file system in a volume group of its own, on a disk of its own.
std::string describeStorage(const Database& database) {
    std::string text;
    // Adding to 10,000,000 gives each disk a serial number of its own with eight digits: number 3
    // becomes 10000003.
    const auto add = [&](const std::string& name, int number) {
        const std::string serial = std::to_string(10'000'000 + number);
        text += "sd" + name + " disk 8801QOR " + serial + "\nvg" + name + " group sd" + name +
                "\nlv" + name + " volume vg" + name + "\n/home/db/" + name + " mounted lv" + name +
                "\n";
    };
    for (int i = 0; i < database.fileSystems; ++i)
        add(std::to_string(i), i);
    // The loop has used the numbers below fileSystems, so the log takes the next free one: 50
    // after 0 to 49.
    add("log", database.fileSystems);
    return text;
}

// Returns the best time of five runs, which disturbances of the machine affect least, but prints
// the highest memory use of them.
double secondsToCheck(const Database& database) {
    describeHost(describe(database));
    describeStack(describeStorage(database));
    const char* const owner = database.isOracle ? "oracle" : "kv7prd";
    // Higher than a run can take, so the first run replaces it.
    double seconds = 1e9;
    long kilobytes = 0;
    for (int i = 0; i < RUNS; ++i) {
        // The first check of a series collects all facts.
        beginChecks();
        seconds = std::min(seconds, secondsFor([&] {
                               // run() aborts if the program fails, so a check that breaks off
                               // early cannot count as a fast one. The usage is that of the
                               // program, not of this benchmark.
                               const rusage usage = run({"/home/hostready/hostreadybin", "-u",
                                                         owner, "-l", "/home/run/check.log", "-f",
                                                         "validate_volumegroup_layout"});
                               kilobytes = std::max(kilobytes, usage.ru_maxrss);
                           }));
    }
    std::printf("%-6s check the layout of %5d files on %4d file systems %9.2f s, %.0f MiB\n", owner,
                database.files, database.fileSystems, seconds, kilobytes / 1024.0);
    return seconds;
}

}  // namespace

int main() {
    if (geteuid() != 0) {
        std::puts("Only root can mount the file systems for the layout check.");
        return 0;
    }
    enterDatabaseHost();
    // run() hands its environment on, so the checker sees this as well.
    setenv("KDRXRBENVIRONMENT", "/home/run/state", 1);
    // The first three pairs multiply the files by 100 on the same file systems. The fourth has
    // four times the files on one file system and may take four times as long, so growth in step
    // with the files still passes. The last keeps 1,000 files and has 20 times the file systems.
    const struct {
        Database small;
        Database large;
        double limit;
    } pairs[] = {
        {{100, 50, false}, {10'000, 50, false}, 2},
        {{100, 50, false, true}, {10'000, 50, false, true}, 2},
        {{200, 200, true}, {20'000, 200, true}, 2.5},
        {{10'000, 1, false}, {40'000, 1, false}, 4},
        {{1'000, 50, false}, {1'000, 1'000, false}, 3},
    };
    for (const auto& pair : pairs) {
        // The smaller one is the divisor: 0.5 s and then 0.9 s give 1.8, which is within a limit
        // of 2.
        const double small = secondsToCheck(pair.small);
        const double ratio = secondsToCheck(pair.large) / small;
        std::printf("%-58s %5.2f times the time of the smaller, limit %.2f%s\n",
                    "the larger of these two", ratio, pair.limit,
                    ratio > pair.limit ? "  TOO SLOW" : "");
    }
}
