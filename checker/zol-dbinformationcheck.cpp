/*
 * Collects the facts of a database and puts them into one of two forms. collect may first turn the
 * process into the -u user and then creates the collector; validate looks at the user ID the
 * process has by then. Root gets a readable summary of files and partitions, another user the
 * serialized collector.
 */
#include "checker/zol-dbinformationcheck.h"

#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectorkv7.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-safeframe.h"
#include "library/system/zol-system.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-dbinformationcheck";

ZOL_CString listOf(const ZOL_CString& title, ZOL_CollectorApplication::NameIterator names) {
    ZOL_CString text = title + ": \n";
    // The separator is empty for the first name and a comma from the second on: the title "Log
    // files" with the names a and b gives "Log files: ", a line break, "a, b" and an empty line.
    for (const char* separator = ""; names(); separator = ", ") {
        ZOL_TRACE_VALUE(APPLICATION_MIN, names.peek().data());
        text.append(separator).append(names.peek());
    }
    return text + "\n\n";
}

ZOL_CString summaryOf(ZOL_CollectorApplication& database) {
    ZOL_CString text;
    if (database.instanceOf(ZOL_CollectorKv7::className)) {
        text = "Database is multi-partitioned: " + ZOL_System::toCString(database.isPartitioned());
        text.append("\n\nDatabase is a Tessel instance: ");
        text.append(ZOL_System::toCString(ZOL_CollectorKv7::cast(database).isTessel()));
        text.append("\n");
    }
    // Without partitions there is one list of data files and one of log files; otherwise each
    // partition gets its own pair, with its key and host in the titles.
    if (!database.isPartitioned())
        return text + listOf("Database files", database.getDbFiles()) +
               listOf("Log files", database.getLogFiles());
    auto partition = database.getPartitions();
    while (partition()) {
        const ZOL_CString place = " of partition " + partition.key() + " on " + partition.peek();
        text.append(listOf("Database files" + place, database.getDbFiles(partition.key())));
        text.append(listOf("Log files" + place, database.getLogFiles(partition.key())));
    }
    return text;
}

}  // namespace

void ZOL_DbInformationCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CollectorFactory& factory = ZOL_CollectorFactory::instance();
    const bool isOnPartition =
        getParams()->getFunctionCode() == ZOL_CheckerCmdline::COLLECT_PARTITION_DATA;
    // Asks the owner's login, which takes the rights of root.
    if (isOnPartition && factory.isOracleEnvironment(*getParams()))
        refuseOtherKind();
    // Has to stay behind the Oracle test, which needs the rights of root, and ahead of
    // createApplication, so that the collector is created under the new user.
    if (isOnPartition || getParams()->isRecursive())
        ZOL_becomeUser(getParams()->getUser());
    mpApp = factory.createApplication(*getParams());
    // mpApp is already set here, so hasDatabase is true even if this call raises.
    mpApp->isPartitioned();
}

ZOL_CString ZOL_DbInformationCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (ZOL_System::getuid() == 0)
        return summaryOf(*getApp());
    getApp()->recordLog();
    ZOL_StringSerialization stream;
    stream.push(getApp());
    ZOL_TRACE_VALUE(APPLICATION_MIN, stream.getData().data());
    return stream.getData();
}
