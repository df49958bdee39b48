// The product's tooling starts the program once per check: a run that asks neither database nor
// storage is to cost little more than the start of a program that does nothing.
#include <filesystem>
#include <iostream>  // initialised with every program that has the library

#include "bench/compare.h"
#include "bench/process.h"

int main(int argc, char** argv) {
    if (argc > 1)
        return 0;  // the program that does nothing

    // In memory: the disk's time is not the program's.
    const std::string log = "/dev/shm/hostready-bench.log";
    for (const char* function : {"get_message", "print_start_message"}) {
        compare(
            function, 2.0,
            [&] {
                run({INSTALLED "/hostreadybin", "-f", function, "-i", "5", "-u", "root", "-l",
                     log});
            },
            [&] {
                run({argv[0], "nothing"});
            },
            "an empty program", 1000);
    }
    std::filesystem::remove(log);
    std::filesystem::remove(log + "XML");
}
