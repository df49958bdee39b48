// The home of a KV7 instance owner, made from a description and removed again.
#pragma once

#include <cstdlib>
#include <stdexcept>
#include <string>

#include "tests/command.h"
#include "tests/scratch.h"

class Kv7Home {
public:
    explicit Kv7Home(const std::string& description) {
        writeFile(mDirectory / "description", description);
        const std::string make = PLATFORM_DIR "/kv7/make-home ";
        if (std::system((make + path() + ' ' + path() + "/description").c_str()) != 0)
            throw std::runtime_error("make-home failed");
    }

    std::string path() const { return mDirectory.path(); }

    // What the command prints with the tools in its PATH, then its exit code.
    std::string run(const std::string& command) const {
        const Result result =
            runCommand("PATH='" + path() + "/sqllib/bin:'$PATH\n{ " + command + "\n} 2>&1");
        return result.output + "exit " + std::to_string(result.exitCode) + "\n";
    }

private:
    const ScratchDirectory mDirectory;
};
