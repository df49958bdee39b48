// The product's tooling starts the program once per check: a run that asks neither database nor
// storage is to cost little more than the start of a program that does nothing.
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <iostream>  // initialised with every program that has the library
#include <string>
#include <vector>

#include "bench/compare.h"
#include "tests/scratch.h"

namespace {

void run(std::vector<std::string> command) {
    std::vector<char*> argv;
    for (std::string& argument : command)
        argv.push_back(argument.data());
    argv.push_back(nullptr);

    posix_spawn_file_actions_t silence;
    posix_spawn_file_actions_init(&silence);
    posix_spawn_file_actions_addopen(&silence, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t process;
    int status;
    if (posix_spawn(&process, argv[0], &silence, nullptr, argv.data(), environ) != 0 ||
        waitpid(process, &status, 0) != process || status != 0)
        std::abort();
    posix_spawn_file_actions_destroy(&silence);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc > 1)
        return 0;  // the program that does nothing

    const ScratchDirectory scratch;
    int runs = 0;
    for (const char* function : {"get_message", "print_start_message"}) {
        compare(
            function, 2.0,
            [&] {
                run({INSTALLED "/hostreadybin", "-f", function, "-i", "5", "-u", "root", "-l",
                     scratch / std::to_string(++runs)});
            },
            [&] {
                run({argv[0], "nothing"});
            },
            "an empty program", 300);
    }
}
