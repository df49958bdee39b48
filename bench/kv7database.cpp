// The facts of a large database must not take much longer than those of a small one, and not much
// memory: its owner's run reads them, and they travel back as text.
#include <sys/resource.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "bench/compare.h"
#include "sample/private-host.h"
#include "tests/places.h"
#include "tests/scratch.h"

namespace {

constexpr int FILE_SYSTEMS = 50;

void makeDatabase(const std::string& owner, int files) {
    std::string description = "instance kv7\ndatabase PRD\npath /db\nconfig LOGPATH /log\n";
    description += "tablespace USERSPACE\n";
    for (int i = 0; i < files; ++i)
        description += "container /db/" + std::to_string(i % FILE_SYSTEMS) + "/container" +
                       std::to_string(i) + "\n";
    const std::string home = "/home/" + owner;
    writeFile(home + "/description", description);
    const std::string make =
        "'" PLATFORM_DIR "/kv7/make-home' " + home + " " + home + "/description";
    if (std::system(make.c_str()) != 0)
        std::abort();
}

void collect(const std::string& owner) {
    const std::string command =
        "/home/hostready/hostreadybin -f collect_db_data -l /home/log -u " + owner + " >/dev/null";
    if (std::system(command.c_str()) != 0)
        std::abort();
}

}  // namespace

int main() {
    if (geteuid() != 0) {
        std::puts("Only root can gather the facts of somebody else's database.");
        return 0;
    }
    enterPrivateHost("small:1500 large:1501");
    // The owners may have no way to the build directory.
    std::filesystem::copy(
        INSTALLED, "/home/hostready",
        std::filesystem::copy_options::recursive | std::filesystem::copy_options::copy_symlinks);
    makeDatabase("small", 100);
    makeDatabase("large", 10'000);
    compare(
        "gather the facts of 10,000 files", 2.0, [] { collect("large"); }, [] { collect("small"); },
        "a database of 100 files", 5);

    rusage usage;
    getrusage(RUSAGE_CHILDREN, &usage);
    std::printf("%-58s %5.0f MiB, limit 100\n", "memory for it", usage.ru_maxrss / 1024.0);
}
