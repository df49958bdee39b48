/*
 * Gathers the facts about the database and its volume groups, and writes them to the trace as one
 * block of text. validate() calls it before doValidate(). The files are asked from getApp(), the
 * volume groups from getOs(), and both are listed by partition or by host where there are several.
 * The text grows in one string that is traced at the end, so an exception on the way leaves none
 * of the block in the trace.
 */
#include "checker/zol-volumelayoutcheck.h"
#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-volumelayoutcheck";

using Os = ZOL_CollectorOs;

}  // namespace

// The questions are asked without a trace as well: a database that cannot answer them ends the
// check before the first rule.
void ZOL_VolumeLayoutCheck::traceEnv() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString text =
        "\n ---------------------------------Print Out Env--------------------------\n\n";
    const auto add = [&text](const ZOL_CString& title,
                             ZOL_UnsafeCollectionIterator<ZOL_CString> names) {
        text.append(title).append(ZOL_linesOf(names));
    };
    const auto volumeGroups = [this](Os::FILE_TYPE type, const ZOL_CString& host) {
        const ZOL_Set<ZOL_CString> names = getOs()->getVgList(type, host);
        return ZOL_linesOf(names.getUnsafeCollectionIterator());
    };

    // Without a partition number, ZOL_CollectorApplication hands out files only when exactly one
    // partition has a list and throws otherwise, so several partitions must be asked one by one.
    if (getApp()->isPartitioned()) {
        text.append("Partitions involved:  \n");
        auto partition = getApp()->getPartitions();
        while (partition())
            text.append("Partition " + partition.key() + " on host " + partition.peek() + "\n");
        // The first loop has run the iterator to its end; without the reset the second would list
        // no files.
        partition.reset(true);
        while (partition()) {
            const ZOL_CString number = partition.key();
            add("\nDataFiles for partition " + number + ": \n", getApp()->getDbFiles(number));
            add("\nLogFiles for partition " + number + ": \n", getApp()->getLogFiles(number));
        }
    } else {
        add("\nDataFiles:\n", getApp()->getDbFiles());
        add("\nLogFiles: \n", getApp()->getLogFiles());
        text.append("\nControlFiles: \n");
        if (getApp()->hasControlFiles())
            add("", getApp()->getControlFiles());
    }

    // Tested first because both other branches ask getOs() for volume groups.
    if (!mpOs) {
        ZOL_TRACE(APPLICATION_MIN, "no volume groups: the database lies in ASM");
    } else if (getApp()->hasMultipleHosts()) {
        auto host = getApp()->getHosts();
        while (host()) {
            text.append("\nDataVgs for host " + host.key() + ":\n");
            text.append(volumeGroups(Os::DATA_FILE, host.key()));
            text.append("\nLogVgs for host " + host.key() + ":\n");
            text.append(volumeGroups(Os::REDOLOG_FILE, host.key()));
        }
    } else {
        text.append("\n\nDataVgs:\n" + volumeGroups(Os::DATA_FILE, Os::LOCALHOST));
        text.append("\nLogVgs: \n" + volumeGroups(Os::REDOLOG_FILE, Os::LOCALHOST));
        if (getOs()->isHasControlfiles())
            text.append("\nControlfileVgs: \n" + volumeGroups(Os::CONTROL_FILE, Os::LOCALHOST));
    }
    text.append("\n\nDB Version:" + getApp()->getDbVersion() + "\n\n");
    text.append(
        "----------------------------------End of Print Out Env--------------------------\n\n");
    ZOL_TRACE(APPLICATION_MIN, text);
}
