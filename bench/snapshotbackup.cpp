// The time to write, read and search backups grows with their number alone: 10,000 take at most
// twelve times as long as 1,000. So does the time to ask a backup about each of its participants:
// no look-up visits the others. Each is compared with ten runs of a tenth, which meet the same
// memory.
#include <malloc.h>

#include <string>
#include <vector>

#include "bench/compare.h"
#include "library/base/zol-number.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "tests/repository/partitioned-backup.h"

namespace {

ZOL_SnapshotBackup backupOf(int number) {
    using Query = ZOL_SnapshotBackup::DefaultQueryData;
    const std::string name = std::to_string(number);
    ZOL_SnapshotBackup backup(("B" + name).c_str(), "", "RQV");
    backup.setQueryData(
        ZOL_OnlyPointer<ZOL_SnapshotBackup::QueryData>(new Query(("PRD,host1," + name).c_str())));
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

Backups readBackups(const ZOL_CString& text, int count) {
    Backups backups;
    ZOL_StringSerialization stream(text);
    while (count-- > 0)
        backups.push_back(
            ZOL_SnapshotBackup::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop())));
    return backups;
}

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

unsigned long askAbout(const ZOL_SnapshotBackup& backup, int participants) {
    unsigned long answers = 0;
    for (int i = 0; i < participants; ++i)
        answers += backup.getDeviceNameFor(ZOL_Number(i)).entries() +
                   backup.getUsabilityState(static_cast<unsigned short>(i + 1));
    return answers;
}

template <class Whole, class Function>
void compareWithTenths(const char* what, const Whole& whole, const std::vector<Whole>& tenths,
                       Function function) {
    compare(
        what, 1.2, [&] { function(whole, 10'000); },
        [&] {
            for (const Whole& tenth : tenths)
                function(tenth, 1'000);
        },
        "ten times 1,000", 10);
}

}  // namespace

int main() {
    ZOL_StackTraceMark::initialize();
    // Only the large runs would give memory back to the system and fetch it again.
    mallopt(M_TRIM_THRESHOLD, 2'000'000'000);
    Backups all;
    std::vector<Backups> tenths(10);
    for (int i = 0; i < 10'000; ++i) {
        all.emplace_back(backupOf(i).clone());
        tenths[i / 1'000].emplace_back(backupOf(i).clone());
    }
    std::vector<ZOL_CString> texts;
    std::vector<ZOL_SnapshotBackup> narrow;
    for (const Backups& tenth : tenths) {
        texts.push_back(write(tenth));
        narrow.push_back(landscapeOf(1'000));
    }
    compareWithTenths("write 10,000 backups", all, tenths,
                      [](const Backups& backups, int) { write(backups); });
    compareWithTenths("read 10,000 backups", write(all), texts, readBackups);
    compareWithTenths("search 10,000 backups", all, tenths,
                      [](const Backups& backups, int) { keep(search(backups)); });
    compareWithTenths("ask about each of 10,000 participants", landscapeOf(10'000), narrow,
                      [](const ZOL_SnapshotBackup& backup, int participants) {
                          keep(askAbout(backup, participants));
                      });
}
