// Reading a profile of 10,000 statements takes no more than five times as long as cutting its lines
// into words, and the time to read and to write grows with the length of the profile.
#include <algorithm>
#include <fstream>
#include <string>
#include <vector>

#include "bench/compare.h"
#include "library/base/zol-stacktracemark.h"
#include "profile/zol-multisegmentprofile.h"
#include "profile/zol-profileparser.h"
#include "tests/scratch.h"

namespace {

// Half of the statements have a keyword of their own, the others share one.
std::string profileOf(int statements) {
    std::string text = ">>> CLIENT\n";
    for (int i = 0; i < statements; i += 2) {
        const std::string number = std::to_string(i);
        text += "KEYWORD_" + number + " value" + number + " \"with blanks " + number + "\"\n";
        text += "DEVICE_CLASS CLASS" + number + " USE_AT MON TUE FROM 08:00 # morning\n";
    }
    return text + "<<<\n";
}

ZOL_MultiSegmentProfile read(const std::string& path) {
    ZOL_MultiSegmentProfile profile;
    ZOL_Profile::StandardParser(path.c_str()).parse(profile);
    return profile;
}

void write(ZOL_MultiSegmentProfile& profile, const std::string& path) {
    ZOL_File file(path.c_str(), "w");
    profile.saveProfile(file, ZOL_Profile::KEYWORDS_ALL);
    file.close();
}

std::vector<std::string> cutIntoWords(const std::string& path) {
    std::vector<std::string> words;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        for (std::size_t start = 0, end; start < line.size(); start = end + 1) {
            end = std::min(line.find(' ', start), line.size());
            words.push_back(line.substr(start, end - start));
        }
    return words;
}

}  // namespace

int main() {
    ZOL_StackTraceMark::initialize();
    const ScratchDirectory scratch;
    const std::string small = scratch / "small";
    const std::string large = scratch / "large";
    writeFile(small, profileOf(1'000));
    writeFile(large, profileOf(10'000));

    compare(
        "read a profile of 10,000 statements", 5.0, [&] { return read(large); },
        [&] { return cutIntoWords(large); }, "cutting its lines into words");
    compareSizes(
        "read a profile of 10,000 statements", 12.0, [&] { return read(large); },
        [&] { return read(small); }, "reading 1,000");
    ZOL_MultiSegmentProfile smallProfile = read(small);
    ZOL_MultiSegmentProfile largeProfile = read(large);
    compareSizes(
        "write a profile of 10,000 statements", 12.0,
        [&] { write(largeProfile, scratch / "written"); },
        [&] { write(smallProfile, scratch / "written"); }, "writing 1,000");
}
