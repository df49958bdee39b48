// The home of a KV7 instance owner, made from a description and removed again.
#pragma once

#include <array>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string>

class Kv7Home {
public:
    explicit Kv7Home(const std::string& description) {
        std::string name = std::filesystem::temp_directory_path() / "kv7home-XXXXXX";
        if (!mkdtemp(name.data())) {
            throw std::runtime_error("no temporary directory");
        }
        mPath = name;
        std::ofstream(name + "/description") << description;
        const std::string make = PLATFORM_DIR "/kv7/make-home ";
        if (std::system((make + name + ' ' + name + "/description").c_str()) != 0) {
            throw std::runtime_error("make-home failed");
        }
    }
    ~Kv7Home() { std::filesystem::remove_all(mPath); }
    Kv7Home(const Kv7Home&) = delete;
    Kv7Home& operator=(const Kv7Home&) = delete;

    const std::string& path() const { return mPath; }

    // What the command prints with the tools in its PATH, then its exit code.
    std::string run(const std::string& command) const {
        const std::string line =
            "PATH='" + mPath + "/sqllib/bin:'$PATH\n{ " + command + "\n} 2>&1; echo \"exit $?\"";
        std::FILE* pipe = popen(line.c_str(), "r");
        std::string output;
        std::array<char, 4096> block;
        while (const size_t size = std::fread(block.data(), 1, block.size(), pipe)) {
            output.append(block.data(), size);
        }
        pclose(pipe);
        return output;
    }

private:
    std::string mPath;
};
