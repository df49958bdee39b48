// The time to write, read and search backups grows with their number alone: 10,000 take at most
// twelve times as long as 1,000. So does the time to ask a backup about each of its participants:
// no look-up visits the others.
#include <string>
#include <vector>

#include "bench/compare.h"
#include "library/base/zol-number.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "tests/repository/partitioned-backup.h"

namespace {

// Backup 77 is named "B77" and has the query string "PRD,host1,77". Each backup has the same four
// sets of volumes and four descriptions, so only the number of backups makes the difference
// between the series.
ZOL_SnapshotBackup backupOf(int number) {
    using Query = ZOL_SnapshotBackup::DefaultQueryData;
    const std::string name = std::to_string(number);
    ZOL_SnapshotBackup backup(("B" + name).c_str(), "", "RQV");
    backup.setQueryData(
        ZOL_OnlyPointer<ZOL_SnapshotBackup::QueryData>(new Query(("PRD,host1," + name).c_str())));
    // The 3 that search() asks for stands in the last list alone, {0, 3}.
    for (int volumes = 0; volumes < 4; ++volumes)
        addVolumes(backup, volumes, Volumes(("v" + std::to_string(volumes)).c_str()), {0, volumes});
    for (int partition = 0; partition < 4; ++partition)
        addDescription(backup, partition);
    return backup;
}

using Backups = std::vector<ZOL_OnlyPointer<ZOL_SnapshotBackup>>;

ZOL_CString write(const Backups& backups) {
    ZOL_StringSerialization stream;
    for (const auto& backup : backups)
        stream.push(backup.peek());
    return stream.getData();
}

// The count must be that of the backups written, as the loop does not look for the end of the
// text. A count of 0 gives an empty vector.
Backups readBackups(const ZOL_CString& text, int count) {
    Backups backups;
    ZOL_StringSerialization stream(text);
    while (count-- > 0)
        backups.push_back(
            ZOL_SnapshotBackup::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop())));
    return backups;
}

// The device names are looked up only where the query does not match, because || stops at the
// first true side.
int search(const Backups& backups) {
    ZOL_SnapshotBackup::DefaultQueryData query("77");
    const ZOL_Number participant(3);
    int found = 0;
    for (const auto& backup : backups)
        found += query.match(backup->getQueryString()) ||
                 backup->getDeviceNameFor(participant).entries() != 1;
    return found;
}

// One segment for every participant.
ZOL_SnapshotBackup landscapeOf(int participants) {
    ZOL_SnapshotBackup backup("B", "", "RQV");
    for (int i = 0; i < participants; ++i) {
        addVolumes(backup, i, Volumes(std::to_string(i).c_str()), {i});
        addDescription(backup, i);
    }
    return backup;
}

// The sum has no meaning of its own; it gives keep() a value that depends on every answer. The
// cast holds up to 65,535 participants, beyond which the numbers would wrap to 0; here the highest
// is 10,000.
unsigned long askAbout(const ZOL_SnapshotBackup& backup, int participants) {
    unsigned long answers = 0;
    for (int i = 0; i < participants; ++i)
        answers += backup.getDeviceNameFor(ZOL_Number(i)).entries() +
                   backup.getUsabilityState(static_cast<unsigned short>(i + 1));
    return answers;
}

}  // namespace

int main() {
    ZOL_StackTraceMark::initialize();
    Backups many, few;
    // The first 1,000 backups are in both vectors, as separate copies.
    for (int i = 0; i < 10'000; ++i) {
        many.emplace_back(backupOf(i).clone());
        if (i < 1'000)
            few.emplace_back(backupOf(i).clone());
    }
    // Ten times the backups may take twelve times as long: linear growth gives about 10, quadratic
    // growth about 100.
    compareSizes(
        "write 10,000 backups", 12.0, [&] { write(many); }, [&] { write(few); }, "1,000");
    // compareSizes() runs its functions in child processes, so no text they write comes back. The
    // input for reading has to be written once more here.
    const ZOL_CString longText = write(many);
    const ZOL_CString shortText = write(few);
    compareSizes(
        "read 10,000 backups", 12.0, [&] { readBackups(longText, 10'000); },
        [&] { readBackups(shortText, 1'000); }, "1,000");
    compareSizes(
        "search 10,000 backups", 12.0, [&] { keep(search(many)); }, [&] { keep(search(few)); },
        "1,000");
    // Built before the clock starts; the child processes get them through fork.
    const ZOL_SnapshotBackup wide = landscapeOf(10'000);
    const ZOL_SnapshotBackup narrow = landscapeOf(1'000);
    compareSizes(
        "ask about each of 10,000 participants", 12.0, [&] { keep(askAbout(wide, 10'000)); },
        [&] { keep(askAbout(narrow, 1'000)); }, "1,000");
}
