/*
 * Reads the facts of an Oracle database in one go and answers from memory afterwards. setup does
 * the reading through ZOL_OracleCtl and sets mIsRead at its end; the getters call it first, so the
 * first question pays for all of them. A collector restored by readFields skips the reading if the
 * stream held the complete facts. The static questions about a user need none of this and look at
 * the login environment instead. askForFurtherFiles stands apart too and opens a control of its
 * own on each call.
 */
#include "collectors/zol-collectororacle.h"

#include <filesystem>

#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-oracleutilfunctions.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-serialization.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "library/system/zol-systemextended.h"
#include "library/system/zol-uidguard.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-collectororacle";

ZOL_CString loginVariable(const char* name, const ZOL_CString& user) {
    ZOL_CString value;
    ZOL_SystemExtended::getEnvForUserToTempFile(name, value, user);
    // Blanks around the value must go, as isOraclenstance counts characters: one letter and a
    // blank would pass for an identifier of two.
    return value.trim();
}

bool hasSapTools(const ZOL_CString& user) {
    // Just the exception for a program that was not found means no. Any other failure goes on to
    // the caller.
    try {
        ZOL_SystemExtended::findExecutableInPath("brbackup", user);
        return true;
    } catch (const ZOL_BinaryNotFoundException&) {
        return false;
    }
}

// A standby database makes its temporary files when it is opened.
bool isStillMissing(const ZOL_CString& file) {
    // With an error code given, status reports a failure through its result instead of throwing.
    std::error_code unused;
    // Files in ASM are not visible to the file system and would all seem to be missing, so they
    // are left out. A file whose state cannot be found out, for want of permission for example,
    // does not count as missing either.
    return !ZOL_OracleUtilFunctions::isAsmPath(file) &&
           std::filesystem::status(file.data(), unused).type() ==
               std::filesystem::file_type::not_found;
}

template <class Names>
void copyNames(ZOL_UnsafeCollectionIterator<ZOL_CString> source, Names& target) {
    // Emptied first, which lets setup use one list for the data files and then for the redo logs.
    target.clear();
    while (source())
        target.append(source.peek());
}

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorOracle);

ZOL_CollectorOracle::ZOL_CollectorOracle(ZOL_CheckerCmdline& params)
    : ZOL_CollectorApplication(params) {
    // The database counts as one partition on one host. Both maps get the entry, so that lookups
    // by partition and by host agree.
    const ZOL_CString host = "localhost";
    mhsPartition2Host.insert(ONLY_PARTITION, host);
    mhsHost2Partitions(host, ZOL_MapCreationType::CREATE).append(ONLY_PARTITION);
}

// One character is no system identifier.
bool ZOL_CollectorOracle::isOraclenstance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    return loginVariable("ORACLE_SID", user).length() >= 2;
}

bool ZOL_CollectorOracle::isSapInstance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    // Either sign is enough: brbackup in the user's path, or a SAPDATA_HOME in the login
    // environment. Without a usable ORACLE_SID neither is looked for.
    return isOraclenstance(user) &&
           (hasSapTools(user) || !loginVariable("SAPDATA_HOME", user).isNull());
}

unsigned int ZOL_CollectorOracle::ownerId() const {
    return ZOL_System::getUserID(mUser);
}

void ZOL_CollectorOracle::setParams(ZOL_CheckerCmdline& params) {
    ZOL_CollectorApplication::setParams(params);
    // Once the facts are read, their name goes to the command line. Before that the name comes
    // from the command line, and if it is empty there, setup asks the login environment.
    if (mIsRead)
        params.setDbName(mSid);
    else
        mSid = params.getDbName();
}

// The control leaves the process as the owner of the database.
void ZOL_CollectorOracle::setup() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mIsRead)
        return;
    // Declared before the control and therefore destroyed after it, so the guard has the last word
    // on the user ids, also when an exception ends the method.
    const ZOL_UidGuard root = ZOL_UidGuard::root();
    if (mSid.isNull())
        mSid = loginVariable("ORACLE_SID", mUser);
    ZOL_OracleCtl database(ownerId(), mSid, false);
    // The facts can be read from a running database alone. mIsRead is still false here, so a later
    // call tries again.
    if (!database.dbInitDataIfRunning())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9016, "PREINSTALL_DB_MOUNTED"));
    // No backup takes a container database, but its layout can be judged. A run that answers with
    // the name alone has no log to tell it.
    if (!getParams()->isAnswerOnlyFunction())
        try {
            database.checkIsCDB();
        } catch (const ZOL_Exception& refusal) {
            // The refusal goes to the log and ends there; the reading continues with the files.
            ZOL_DefaultLog::writeError(refusal.getMessage());
        }

    ZOL_List<ZOL_CString> files;
    copyNames(database.getFilenameIterator(), files);
    mTempFiles = database.getTempfiles();
    // The loop goes over a list of its own, because mTempFiles loses entries on the way.
    const ZOL_List<ZOL_CString> tempFiles = mTempFiles;
    for (NameIterator file(tempFiles); file();)
        if (isStillMissing(file.peek())) {
            mTempFiles.remove(file.peek());
            // A missing file leaves both lists. If temp02 does not exist yet, neither getTempFiles
            // nor getDbFiles tells it, while temp01 stays.
            files.remove(file.peek());
        }
    mhsPartition2DbFiles.insert(ONLY_PARTITION, files);
    // Refills the same list, so the data files must have been entered in their map before.
    copyNames(database.getOnlineRedoLogIterator(), files);
    mhsPartition2LogFiles.insert(ONLY_PARTITION, files);
    copyNames(database.getControlfileIterator(), mControlFiles);
    mControlFilesKnown = true;
    mDatabaseVersion = database.getVersion()->getVersionName().toAscii();
    mDatabaseVersionKnown = true;
    mDbId = database.getDbId();
    getParams()->setDbName(mSid);
    // Set last: an exception on the way leaves it false, and the next question reads everything
    // again instead of working with half of the facts.
    mIsRead = true;
}

ZOL_List<ZOL_CString> ZOL_CollectorOracle::askForFurtherFiles() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard root = ZOL_UidGuard::root();
    // Uses mSid as it stands, since setup is not called here. The name must be known before, from
    // setParams or an earlier question.
    return ZOL_OracleCtl(ownerId(), mSid, false).getFurtherFiles();
}

ZOL_CString ZOL_CollectorOracle::getDbVersion() {
    setup();
    return ZOL_CollectorApplication::getDbVersion();
}

ZOL_CString ZOL_CollectorOracle::getDbName() {
    // Even a name from the command line is given back just after a successful setup, so this
    // throws when the database is not running.
    setup();
    return mSid;
}

bool ZOL_CollectorOracle::hasDbFiles(const ZOL_CString& partition) {
    setup();
    return ZOL_CollectorApplication::hasDbFiles(partition);
}

bool ZOL_CollectorOracle::hasLogFiles(const ZOL_CString& partition) {
    setup();
    return ZOL_CollectorApplication::hasLogFiles(partition);
}

ZOL_CollectorOracle::NameIterator ZOL_CollectorOracle::getDbFiles() {
    setup();
    return ZOL_CollectorApplication::getDbFiles();
}

ZOL_CollectorOracle::NameIterator ZOL_CollectorOracle::getLogFiles() {
    setup();
    return ZOL_CollectorApplication::getLogFiles();
}

ZOL_CollectorOracle::NameIterator ZOL_CollectorOracle::getControlFiles() {
    setup();
    return ZOL_CollectorApplication::getControlFiles();
}

bool ZOL_CollectorOracle::hasControlFiles() {
    setup();
    return ZOL_CollectorApplication::hasControlFiles();
}

ZOL_CollectorOracle::NameIterator ZOL_CollectorOracle::getTempFiles() {
    setup();
    return NameIterator(mTempFiles);
}

unsigned long ZOL_CollectorOracle::getOracleDbId() {
    setup();
    return mDbId;
}

ZOL_CString ZOL_CollectorOracle::headOfInfo() {
    return "Oracle DB information: \nVersion: " + getDbVersion() + "\nusername: " + mUser +
           "\nuserID: " + ZOL_System::toCString(ownerId()) + "\noracle SID: " + mSid + "\n";
}

ZOL_CString ZOL_CollectorOracle::sectionOfInfo(const ZOL_CString& title, NameIterator files) {
    // An empty list leaves the title line alone. The names are indented by four blanks, the title
    // by two.
    ZOL_CString text = "  " + title + "\n";
    while (files())
        text.append("    ").append(files.peek()).append('\n');
    return text;
}

ZOL_CString ZOL_CollectorOracle::getDBInfo() {
    return headOfInfo() + sectionOfInfo("datafiles:", getDbFiles()) +
           sectionOfInfo("tempfiles:", getTempFiles()) +
           sectionOfInfo("controlfiles: ", getControlFiles()) +
           sectionOfInfo("online redo logs:", getLogFiles());
}

// Other releases read these fields: their order is fixed. They learn the facts one by one, and say
// of each whether it is known.
void ZOL_CollectorOracle::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushInt(mIsRead);
    if (mIsRead)
        writeNames(stream, mTempFiles);
    // This class knows either everything or nothing, so the five flags are the same: 1, the
    // temporary files, five times 1 and the id when read; 0, five times 0 and the id otherwise.
    for (int fact = 0; fact < 5; ++fact)
        stream.pushInt(mIsRead);
    // Written in both cases, as the reader pops it without a condition.
    stream.pushNumber(mDbId);
}

void ZOL_CollectorOracle::readFields(ZOL_Serialization& stream, unsigned int) {
    mIsRead = stream.popInt() != 0;
    if (mIsRead)
        readNames(stream, mTempFiles);
    // All five are popped even after a 0, or the id would be read from the wrong place. A single 0
    // is enough to make setup read everything again.
    for (int fact = 0; fact < 5; ++fact)
        if (stream.popInt() == 0)
            mIsRead = false;
    // A version that did not arrive with the base class's fields also counts as not read, so that
    // getDbVersion goes back to the database.
    mIsRead = mIsRead && mDatabaseVersionKnown;
    mDbId = stream.popNumber();
}
