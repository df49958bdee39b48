// The home of the owner of a described instance, made from the description and removed again.
#pragma once

#include <unistd.h>

#include <cstdlib>
#include <stdexcept>
#include <string>

#include "tests/command.h"
#include "tests/places.h"
#include "tests/scratch.h"

class DescribedHome {
public:
    // The platform's folder that makes such homes, and the folder of the instance in the home.
    DescribedHome(const std::string& platform, const std::string& folder,
                  const std::string& description)
        : mFolder(mDirectory / folder) {
        writeFile(mDirectory / "description", description);
        const std::string make = "'" PLATFORM_DIR "/" + platform + "/make-home' ";
        if (std::system((make + path() + ' ' + path() + "/description").c_str()) != 0)
            throw std::runtime_error("make-home failed");
    }

    std::string path() const { return mDirectory.path(); }
    std::string file(const std::string& name) const { return mFolder + '/' + name; }
    std::string searchPath() const { return file("bin") + ':' + std::getenv("PATH"); }

    void giveTo(uid_t owner) const {
        give(path(), owner);
        for (const auto& entry : std::filesystem::recursive_directory_iterator(path()))
            give(entry.path(), owner);
    }

    // What the command prints with the tools in its PATH, then its exit code.
    std::string run(const std::string& command) const {
        const Result result = runCommand("PATH='" + searchPath() + "'\n{ " + command + "\n} 2>&1");
        return result.output + "exit " + std::to_string(result.exitCode) + "\n";
    }

private:
    static void give(const std::string& path, uid_t owner) {
        if (lchown(path.c_str(), owner, -1) != 0)
            throw std::runtime_error("cannot give " + path);
    }

    const ScratchDirectory mDirectory;
    const std::string mFolder;
};

struct Kv7Home : DescribedHome {
    explicit Kv7Home(const std::string& description)
        : DescribedHome("kv7", "sqllib", description) {}
};

struct OracleHome : DescribedHome {
    explicit OracleHome(const std::string& description)
        : DescribedHome("oracle", "oracle", description) {}
};
