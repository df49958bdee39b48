// The layout check of a large database takes hardly longer than that of a small one on the same 50
// file systems, because nothing is started, asked or searched for once per file.
#include "bench/compare.h"
#include "bench/process.h"
#include "tests/host/database-host.h"

namespace {

constexpr int FILE_SYSTEMS = 50;
constexpr int RUNS = 5;

std::string databaseWith(int files) {
    std::string text = "group logvg\nlun /dev/sda 8801QOR 80A10001\nvolume log /home/db/log xfs\n";
    for (int i = 0; i < FILE_SYSTEMS; ++i) {
        const std::string name = std::to_string(i);
        text += "group vg" + name + "\nlun /dev/sd" + name + " 8801QOR 80A10001\nvolume lv" + name +
                " /home/db/" + name + " xfs\n";
    }
    text +=
        "instance kv7prd\nversion 9.7\ndatabase PRD\npath /home/db/0/PRD\n"
        "config LOGPATH /home/db/log/PRD\ntablespace USERSPACE\n";
    for (int i = 0; i < files; ++i)
        text += "container /home/db/" + std::to_string(i % FILE_SYSTEMS) + "/" + std::to_string(i) +
                "\n";
    return text;
}

}  // namespace

int main() {
    if (geteuid() != 0) {
        std::puts("Only root can mount the file systems for the layout check.");
        return 0;
    }
    enterDatabaseHost();
    setenv("KDRXRBENVIRONMENT", "/home/run/state", 1);
    double least = 0, most = 0;
    for (const int files : {100, 1'000, 10'000}) {
        describeHost(databaseWith(files));
        double seconds = 1e9;
        long kilobytes = 0;
        for (int i = 0; i < RUNS; ++i) {
            // The first check of a series collects all facts.
            beginChecks();
            seconds = std::min(seconds, secondsFor([&] {
                                   const rusage usage = run({"/home/hostready/hostreadybin", "-u",
                                                             "kv7prd", "-l", "/home/run/check.log",
                                                             "-f", "validate_volumegroup_layout"});
                                   kilobytes = std::max(kilobytes, usage.ru_maxrss);
                               }));
        }
        std::printf("check the layout of %5d files %34.2f s, %.0f MiB\n", files, seconds,
                    kilobytes / 1024.0);
        least = files == 100 ? seconds : least;
        most = seconds;
    }
    const double ratio = most / least;
    std::printf("%-58s %5.2f times the time of the smallest, limit 2.00%s\n", "the largest of them",
                ratio, ratio > 2 ? "  TOO SLOW" : "");
}
