// The file systems take most of the time, and no file takes more than another: a large database
// must not take much longer than a small one on the same 50 file systems, and both not much memory.
#include <sys/resource.h>

#include <list>

#include "bench/compare.h"
#include "sample/private-host.h"
#include "tests/collectors/layout.h"
#include "tests/scratch.h"
#include "tests/started-as.h"

namespace {

constexpr int FILE_SYSTEMS = 50;

// File i goes to file system i % 50, so 100 files put two on each and 10,000 put 200. The count
// leads each name, which keeps the three sets apart on the shared file systems: file 51 is
// "1/100-51" in one set and "1/1000-51" in the next.
Files createFiles(const std::string& directory, int count) {
    Files files;
    for (int i = 0; i < count; ++i) {
        const std::string disk = directory + "/" + std::to_string(i % FILE_SYSTEMS);
        files.push_back(disk + "/" + std::to_string(count) + "-" + std::to_string(i));
        writeFile(files.back(), "");
    }
    return files;
}

}  // namespace

int main() {
    if (geteuid() != 0) {
        std::puts("Only root can mount the file systems for the storage layout.");
        return 0;
    }
    enterPrivateHost("");
    const ScratchDirectory directory;
    // A list builds each disk in place and never moves it. Declared after the directory, the disks
    // are destroyed before it.
    std::list<SmallDisk> disks;
    StorageDescription storage;
    for (int i = 0; i < FILE_SYSTEMS; ++i) {
        const std::string name = std::to_string(i);
        disks.emplace_back(directory / name, "1m");
        storage.groups["vg" + name].volumes = {{"lv" + name, directory / name}};
    }
    const StartedAs program("/opt/hostready/hostreadybin");
    ZOL_CheckerCmdline params;
    // Each run builds a Layout of its own, so nothing collected by an earlier run is reused.
    const auto collect = [&](const Files& files) {
        Layout layout(params, storage);
        load(layout, files, {files.front()});
        layout.collectData();
        keep(layout);
    };

    const Files few = createFiles(directory.path(), 100);
    const Files more = createFiles(directory.path(), 1'000);
    const Files many = createFiles(directory.path(), 10'000);
    compare(
        "collect the layout of 1,000 files", 2.0, [&] { collect(more); }, [&] { collect(few); },
        "a database of 100 files", 5);
    compare(
        "collect the layout of 10,000 files", 6.0, [&] { collect(many); }, [&] { collect(more); },
        "a database of 1,000 files", 5);

    // compare() runs both sides in this process, so the peak covers the 10,000 files too. Linux
    // gives it in kilobytes.
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    std::printf("%-58s %5.0f MiB, limit 100\n", "memory for it", usage.ru_maxrss / 1024.0);
}
