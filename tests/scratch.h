// Places for tests that work on real files.
#pragma once

#include <sys/mount.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>

// An empty directory that goes with the object.
class ScratchDirectory {
public:
    ScratchDirectory() {
        std::string name = std::filesystem::temp_directory_path() / "scratch-XXXXXX";
        if (!mkdtemp(name.data()))
            throw std::runtime_error("no scratch directory");
        mPath = name;
    }
    ~ScratchDirectory() { std::filesystem::remove_all(mPath); }
    ScratchDirectory(const ScratchDirectory&) = delete;
    ScratchDirectory& operator=(const ScratchDirectory&) = delete;

    std::string operator/(const std::string& name) const { return mPath / name; }
    std::string path() const { return mPath; }

private:
    std::filesystem::path mPath;
};

// A small disk on a directory. Needs a process that has left the machine's mount namespace: see
// sample/private-host.h.
class SmallDisk {
public:
    SmallDisk(const std::string& directory, const std::string& size,
              const std::string& type = "tmpfs", unsigned long flags = 0)
        : mDirectory(directory) {
        std::filesystem::create_directories(directory);
        if (mount("small", directory.c_str(), type.c_str(), flags, ("size=" + size).c_str()) != 0)
            throw std::runtime_error("no small disk");
    }
    ~SmallDisk() { umount2(mDirectory.c_str(), MNT_DETACH); }
    SmallDisk(const SmallDisk&) = delete;
    SmallDisk& operator=(const SmallDisk&) = delete;

private:
    std::string mDirectory;
};

inline void writeFile(const std::string& path, const std::string& text) {
    std::ofstream(path, std::ios::binary) << text;
}

inline std::string readFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
