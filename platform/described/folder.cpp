#include "platform/described/folder.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace described {

namespace {

// Adds to a file that exists already.
bool append(const std::string& file, const std::string& text) {
    const int descriptor = ::open(file.c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
    if (descriptor < 0)
        return false;
    const bool written = ::write(descriptor, text.data(), text.size()) == ssize_t(text.size());
    ::close(descriptor);
    return written;
}

}  // namespace

Folder::Folder(const std::string& program, const std::string& description)
    : mPath(program.substr(0, program.rfind('/', program.rfind('/') - 1))),
      mDescription(description) {}

std::string Folder::text() const {
    const std::string name = mPath + '/' + mDescription;
    std::ifstream file(name);
    if (!file)
        throw std::runtime_error(name + ": " + std::strerror(errno));
    std::string text(std::filesystem::file_size(name), '\0');
    file.read(text.data(), text.size());
    return text;
}

void Folder::read(const std::string& text, const std::function<void(Line)>& reader) const {
    size_t end = 0;
    for (size_t begin = 0, number = 1; begin < text.size(); begin = end + 1, ++number) {
        end = std::min(text.find('\n', begin), text.size());
        try {
            Line words(std::string_view(text).substr(begin, end - begin));
            if (!words.empty())
                reader(std::move(words));
        } catch (const std::runtime_error& mistake) {
            throw std::runtime_error(mDescription + ":" + std::to_string(number) + ": " +
                                     mistake.what());
        }
    }
}

void Folder::change(const std::string& line) const {
    if (!append(mPath + '/' + mDescription, '\n' + line))
        throw std::runtime_error(std::string("the description cannot be changed: ") +
                                 std::strerror(errno));
}

void Folder::record(const std::string& call) const {
    append(mPath + "/calls.log", call + '\n');
}

std::string runningProgram() {
    return std::filesystem::read_symlink("/proc/self/exe");
}

std::string word(const std::string& text) {
    const char quote = text.find('"') == std::string::npos ? '"' : '\'';
    return quote + text + quote;
}

}  // namespace described
