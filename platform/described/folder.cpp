#include "platform/described/folder.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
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
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}

void Folder::read(const std::string& text, const std::function<void(Line)>& reader) const {
    std::istringstream lines(text);
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        try {
            const Line words(line);
            if (!words.empty())
                reader(words);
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
