// Damages the record of a backup line by line, as the fuzzer wants it, and reads what is left. The
// reader refuses it with an exception of its own, or makes a backup that answers all questions,
// changes, and survives writing and reading again.
//
// tests/fuzz.h tells how to build and run it, with -max_len=30 -malloc_limit_mb=64.
#include <cstdlib>
#include <sstream>
#include <string>
#include <vector>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stringserialization.h"
#include "tests/fuzz.h"
#include "tests/repository/partitioned-backup.h"

namespace {

using Backup = ZOL_SnapshotBackup;
using Lines = std::vector<std::string>;

Lines goodRecord() {
    Backup backup("B1", "R1", "LAB");
    addVolumes(backup, 10, Volumes("v1", 0x22), {1, 2});
    addVolumes(backup, 20, Volumes("v2"), {2}, "DEVICE_CLASS:MIRROR");
    addVolumes(backup, 30, Volumes("v3"), {1});
    addDescription(backup, 1);
    addDescription(backup, 2, "FILE_BASED");
    backup.removeRestoreSegment("v3");
    ZOL_StringSerialization stream;
    stream.push(&backup);
    std::istringstream text(stream.getData().data());
    Lines lines;
    for (std::string line; std::getline(text, line);)
        lines.push_back(line);
    return lines;
}

// Three bytes for each change: the line, the kind of change, and another line or a character.
ZOL_CString damaged(Lines lines, const unsigned char* changes, std::size_t count) {
    for (; count >= 3 && !lines.empty(); changes += 3, count -= 3) {
        const auto line = lines.begin() + changes[0] % lines.size();
        const std::string other = lines[changes[2] % lines.size()];
        switch (changes[1] % 4) {
            case 0:
                *line = other;
                break;
            case 1:
                lines.insert(line, other);
                break;
            case 2:
                lines.erase(line);
                break;
            case 3:
                if (!line->empty())
                    line->back() = static_cast<char>(changes[2]);
        }
    }
    std::string text;
    for (const std::string& line : lines)
        text += line + "\n";
    return text.substr(0, text.size() - !text.empty()).c_str();
}

ZOL_OnlyPointer<Backup> read(const ZOL_CString& text) {
    ZOL_StringSerialization stream(text);
    return Backup::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()));
}

// What cannot be answered or done ends with an exception.
template <class Function>
void attempt(Function function) {
    try {
        function();
    } catch (const ZOL_Exception&) {
    }
}

void use(Backup& backup) {
    for (const unsigned short participant : {1, 2, 3}) {
        attempt([&] { backup.getUsabilityState(participant); });
        attempt([&] { backup.getBackupCompletenessState(participant); });
        attempt([&] { backup.getBytesTotal(participant); });
        attempt([&] { backup.getDeviceNameFor(ZOL_Number(participant)); });
    }
    attempt([&] { backup.isCompleteLandscapeFullBackup(); });
    attempt([&] { backup.getTargetSets(); });
    attempt([&] { backup.getTypeForPendingRqvBackup(); });
    attempt([&] { backup.makeDeleting(1, true); });
    attempt([&] { addVolumes(backup, 20, Volumes("v4"), {2, 4}); });
    for (const char* container : {"v1", "v2", "v3", "v4"})
        attempt([&] { backup.removeRestoreSegment(container); });
    attempt([&] { backup.isEmpty(); });
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* bytes, std::size_t count) {
    static const Lines record = goodRecord();
    ZOL_OnlyPointer<Backup> backup;
    try {
        backup = read(damaged(record, bytes, count));
    } catch (const ZOL_InstantiationException&) {
    } catch (const ZOL_IllegalParameterException&) {
    } catch (const ZOL_NullPointerException&) {
        // A segment without a container.
    } catch (const ZOL_OverflowException&) {
        // A time in a year that no calendar has.
    }
    if (!backup.isValid())
        return 0;
    if (!(*read(("\n(\nstring=18,ZOL_SnapshotBackup" + backup->toCString() + "\n)")) == *backup))
        std::abort();
    use(*backup);
    return 0;
}
