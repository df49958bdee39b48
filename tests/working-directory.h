// Works in another directory for one scope.
#pragma once

#include <filesystem>

class WorkingDirectory {
public:
    explicit WorkingDirectory(const std::filesystem::path& path) {
        std::filesystem::current_path(path);
    }
    ~WorkingDirectory() { std::filesystem::current_path(mBefore); }
    WorkingDirectory(const WorkingDirectory&) = delete;
    WorkingDirectory& operator=(const WorkingDirectory&) = delete;

private:
    const std::filesystem::path mBefore = std::filesystem::current_path();
};
