// The product's tooling starts the program once per check: a run that asks neither database nor
// storage is to cost little more than the start of a program that does nothing. About half of the
// difference is what it takes to load our library.
#include <filesystem>

#include "bench/compare.h"
#include "bench/process.h"
#include "tests/places.h"

int main() {
    // In memory: the disk's time is not the program's.
    const std::string log = "/dev/shm/hostready-bench.log";
    for (const char* function : {"get_message", "print_start_message"}) {
        compare(
            function, 3.0,
            [&] {
                run({INSTALLED "/hostreadybin", "-f", function, "-i", "5", "-u", "root", "-l",
                     log});
            },
            [&] { run({"/bin/true"}); }, "an empty program", 1000);
    }
    std::filesystem::remove(log);
    std::filesystem::remove(log + "XML");
}
