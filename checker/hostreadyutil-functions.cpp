// The table of functions, and what each of them answers.

#include "checker/hostreadyutil.h"
#include "checker/zol-applicationenvironmentcheck.h"
#include "checker/zol-catalogdbcheck.h"
#include "checker/zol-check.h"
#include "checker/zol-checkstorageip.h"
#include "checker/zol-dbinformationcheck.h"
#include "checker/zol-dbversioncheck.h"
#include "checker/zol-extrafilescheck.h"
#include "checker/zol-filesystemtypecheck.h"
#include "checker/zol-getstoragetype.h"
#include "checker/zol-isasminstancecheck.h"
#include "checker/zol-isvglayoutchecksupportedcheck.h"
#include "checker/zol-osinformationcheck.h"
#include "checker/zol-samestoragedevicecheck.h"
#include "checker/zol-samestoragetypecheck.h"
#include "checker/zol-sharedvolumescheck.h"
#include "checker/zol-tablespacecheck.h"
#include "checker/zol-volumeforcloningcheck.h"
#include "checker/zol-volumelayoutcheck.h"
#include "collectors/zol-collectorapplication.h"
#include "collectors/zol-collectorfactory.h"
#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-number.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-time.h"
#include "library/system/zol-system.h"
#include "osadapter/zol-pythonexception.h"
#include "report/zol-msgcontextprereqchecker.h"
#include "report/zol-prereqhtmlreportgenerator.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "hostreadyutil";

using Cmdline = ZOL_CheckerCmdline;
using Work = ZOL_CString (*)(Cmdline& params, const ZOL_Time& start);

// What stands around the work of a function.
enum Frame {
    // Nothing: its failures end the run.
    NONE,
    // Its failures are messages, and the result is ERROR.
    GUARDED,
    // Also the messages that make it a check of its own in the XML check log.
    CHECK
};

// One row of the table. Rows that are no checks leave the last three fields at null and 0, and
// perform does not read them there.
struct Function {
    Cmdline::HOSTREADYUTIL_FCT code;
    Work work;
    Frame frame;
    // Only for checks: the name in the reports, and the message that describes it.
    const char* property = nullptr;
    int description = 0;
    const char* key = nullptr;
};

// collect comes first, because validate judges what it has gathered. When collect throws, validate
// is skipped and the exception goes on to perform.
template <class Check>
ZOL_CString collectAndValidate(Check& check) {
    check.collect();
    return check.validate();
}

// Gives a check class the signature of Work, so that a row can name the class without a function
// of its own. The check lives only for this call; what is to outlast it must be in the returned
// text.
template <class Check>
ZOL_CString check(Cmdline& params, const ZOL_Time&) {
    Check check(params);
    return collectAndValidate(check);
}

// The check has variants and chooses one by the database.
template <class Check>
ZOL_CString checkVariant(Cmdline& params, const ZOL_Time&) {
    // The pointer is held until the answer has been returned, as collectAndValidate works on the
    // object by reference.
    const ZOL_OnlyPointer<Check> check = Check::getInstance(params);
    return collectAndValidate(*check);
}

// The template takes a reference, not a value: the constant is read when the function is called,
// not when the table is built. That lets a constexpr table name texts that are made at run time.
template <const ZOL_CString& text>
ZOL_CString answer(Cmdline&, const ZOL_Time&) {
    return text;
}

// The time comes from main, which takes it before the command line is parsed, so it is the start
// of the run and not of this function.
ZOL_CString startTime(Cmdline&, const ZOL_Time& start) {
    return ZOL_System::toCString(start.seconds());
}

ZOL_CString getMessage(Cmdline& params, const ZOL_Time&) {
    constexpr int HEADER = 6569;
    const int number = ZOL_Number(params.getMsgId());
    if (number == HEADER)
        return (createHeader() + createCopyright()).toAscii();
    return ZOL_NlsWrapper_getMessageNoInserts(number).toAscii();
}

// The caller borrows the object. main calls saveAndDelete on the factory once the function is
// done, so nothing may hold on to the reference after that.
ZOL_CollectorApplication& database(Cmdline& params) {
    return *ZOL_CollectorFactory::instance().createApplication(params);
}

ZOL_CString databaseInfo(Cmdline& params, const ZOL_Time&) {
    return database(params).getDBInfo();
}

ZOL_CString databaseName(Cmdline& params, const ZOL_Time&) {
    return database(params).getDbName();
}

// The answer is one of two constants of the command line class, and it depends on the user as well
// as on the database.
ZOL_CString processingType(Cmdline& params, const ZOL_Time&) {
    return database(params).isParallelProcessing(params.getUser()) ? Cmdline::PARALLEL
                                                                   : Cmdline::SERIAL;
}

// The empty text does not reach the caller: for PRINT_CLOSE_MESSAGE main puts the end time in
// place of the result. That holds also for the ERROR that perform returns when the removal throws
// a ZOL_Exception.
ZOL_CString removeExecutables(Cmdline& params, const ZOL_Time&) {
    database(params).removeExecutables();
    return "";
}

// This check has no separate collect step here, so it does not go through collectAndValidate.
ZOL_CString applicationEnvironment(Cmdline& params, const ZOL_Time&) {
    return ZOL_ApplicationEnvironmentCheck(params).validate();
}

// The log travels back with the facts, so there is an answer also when collecting them has failed.
ZOL_CString collectPartition(Cmdline& params, const ZOL_Time&) {
    ZOL_DbInformationCheck check(params);
    try {
        check.collect();
    } catch (const ZOL_Exception& e) {
        // Without a database there are no facts to send back. The exception then leaves perform as
        // well, since the row has the frame NONE, and main reports it. With a database the error
        // is only logged, and validate answers with what was collected until then.
        if (!check.hasDatabase())
            throw;
        ZOL_DefaultLog::writeError(e.getMessage());
    }
    return check.validate();
}

// Compares nothing: the answer is FAILED whatever the command line holds. The frame CHECK puts the
// warning between the start and end messages of the check.
ZOL_CString warnOfStorageSystems(Cmdline&, const ZOL_Time&) {
    ZOL_DefaultLog::writeWarning(
        ZOL_NlsWrapper_getMessage(6617, "CHECKER_DIFFERENT_STORAGE_SYSTEMS_WARN"));
    return ZOL_Check::FAILED;
}

// A report that cannot be made is a message in the log.
ZOL_CString generateHtmlReport(Cmdline& params, const ZOL_Time&) {
    // The row is GUARDED, so perform turns a ZOL_Exception from here into that message and the
    // result into ERROR.
    ZOL_PrereqHtmlReportGenerator(params).generateHtmlReport();
    return ZOL_CString();
}

// executeFunction takes the code as the index, so a new row goes to the place of its code and not
// simply to the end. One class may serve several rows: VALIDATE_SHARED_VOLUMES and
// VALIDATE_SHARED_VOLUMES_W run the same check and differ in property and description.
constexpr Function FUNCTIONS[] = {
    {Cmdline::GET_DB_VERSION, check<ZOL_DbVersionCheck>, CHECK, "kdr.db_Version", 9025,
     "PREINSTALL_DB_VERSION_CHECK_INFO"},
    {Cmdline::GET_DB_LOG_MODE, answer<ZOL_Check::PASSED>, NONE},
    {Cmdline::GET_KV7_TABLESPACE_FORMAT, answer<ZOL_Check::PASSED>, NONE},
    {Cmdline::VALIDATE_VOLUMEGROUP_LAYOUT, checkVariant<ZOL_VolumeLayoutCheck>, CHECK,
     "kdr.volume_group_layout", 9022, "PREINSTALL_VG_CHECK_INFO"},
    {Cmdline::GET_FS_TYPE, check<ZOL_FileSystemTypeCheck>, CHECK, "kdr.fileSystemType", 9046,
     "PREINSTALL_FS_TYPE_CHECK_INFO"},
    {Cmdline::CHECK_STORAGE_IP, check<ZOL_CheckStorageIP>, CHECK, "storage.validatePort", 9027,
     "PREINSTALL_STORAGE_IP_CHECK_INFO"},
    {Cmdline::TEST_ORACLE_FILES, databaseInfo, NONE},
    {Cmdline::COLLECT_DB_DATA, check<ZOL_DbInformationCheck>, NONE},
    {Cmdline::GET_APPLICATION_ENVIRONMENT, applicationEnvironment, CHECK,
     "kdr.application_environment", 9026, "PREINSTALL_APP_CHECK_INFO"},
    {Cmdline::IS_VG_LAYOUT_SUPPORTED, check<ZOL_IsVgLayoutCheckSupportedCheck>, CHECK,
     "kdr.is_vg_layout_check_supported", 9045, "PREINSTALL_VG_LAYOUT_CHECK_SUPPORTED_INFO"},
    {Cmdline::PRINT_START_MESSAGE, startTime, NONE},
    {Cmdline::PRINT_CLOSE_MESSAGE, removeExecutables, GUARDED},
    {Cmdline::GET_MESSAGE, getMessage, NONE},
    {Cmdline::TEST_XML, answer<ZOL_Check::ERROR>, NONE},
    {Cmdline::COLLECT_PARTITION_DATA, collectPartition, NONE},
    {Cmdline::GENERATE_HTML_REPORT, generateHtmlReport, GUARDED},
    {Cmdline::COLLECT_OS_DATA_FROM_HOST, check<ZOL_OsInformationCheck>, NONE},
    {Cmdline::CHECK_CATALOG_DB, check<ZOL_CatalogDBCheck>, CHECK, "kdr.catalog_db_connection", 858,
     "PREINSTALL_CATALOGDB_INFO"},
    {Cmdline::GET_DB_NAME, databaseName, NONE},
    {Cmdline::CHECK_KV7TABLESPACES, check<ZOL_TablespaceCheck>, CHECK, "kdr.tablespace_format",
     6604, "PREINSTALL_TABLESPACE_CHECK_INFO"},
    {Cmdline::CHECK_EXTRA_FILES, check<ZOL_ExtraFilesCheck>, CHECK, "kdr.extrafiles", 6609,
     "PREINSTALL_EXTRAFILES_CHECK_INFO"},
    {Cmdline::VALIDATE_SHARED_VOLUMES, check<ZOL_SharedVolumesCheck>, CHECK,
     "kdr.no_shared_volumes", 9074, "PREINSTALL_NO_SHARED_VOLUMES_INFO"},
    {Cmdline::VALIDATE_CONTROL_VOLUMES, check<ZOL_VolumeForCloningCheck>, CHECK,
     "kdr.volumes_for_cloning", 9075, "PREINSTALL_VOLUMES_FOR_CLONING_INFO"},
    {Cmdline::SAME_STORAGE_DEVICE, checkVariant<ZOL_SameStorageDeviceCheck>, CHECK,
     "kdr.same_storage_device", 6614, "CHECKER_SAME_STORAGE_DEVICE_INFO"},
    {Cmdline::SAME_STORAGE_TYPE, checkVariant<ZOL_SameStorageTypeCheck>, CHECK,
     "kdr.same_storage_type", 6611, "CHECKER_SAME_STORAGE_TYPE_INFO"},
    {Cmdline::GET_STORAGE_TYPE, checkVariant<ZOL_GetStorageType>, GUARDED},
    {Cmdline::IS_ASM_INSTANCE, check<ZOL_IsASMInstanceCheck>, CHECK, "kdr.is_asm_instance", 6610,
     "PREINSTALL_ISASM_CHECK_INFO"},
    {Cmdline::SAME_STORAGE_DEVICE_WARN, warnOfStorageSystems, CHECK, "kdr.warn_same_storage_device",
     6614, "CHECKER_SAME_STORAGE_DEVICE_INFO"},
    {Cmdline::VALIDATE_SHARED_VOLUMES_W, check<ZOL_SharedVolumesCheck>, CHECK,
     "kdr.warn_no_shared_volumes", 9084, "PREINSTALL_WARN_NO_SHARED_VOLUMES_INFO"},
    {Cmdline::GET_PROCESSING_TYPE, processingType, NONE},
};

// The table is indexed by code, and every check has a description without inserts.
constexpr bool isSound() {
    // The code that the next row must have, beginning with 0.
    int code = 0;
    for (const Function& function : FUNCTIONS) {
        // Compares first and counts afterwards. If the rows for codes 3 and 4 were swapped, the
        // row at index 3 would bring 4 and the build would stop; a doubled row is found the same
        // way.
        if (function.code != code++)
            return false;
        // Rows with another frame keep description 0, which is no message to look up.
        if (function.frame == CHECK &&
            MessageLookup<>::compare(function.description) != LookupFault::NONE)
            return false;
    }
    // After the loop code is the number of rows. This finds rows missing at the end, which the
    // loop cannot notice and which would let the index run past the table.
    return code == Cmdline::FUNCTION_COUNT;
}
static_assert(isSound(),
              "the table needs a row for each function, in the order of their codes, and each "
              "check a description that kdr.msg holds without inserts");

// The start message has to be first: it moves the XML check log to this check, and the description
// is to appear under it.
void openCheck(const Function& function) {
    HostreadyUtil::printCheckStartMessage(function.property);
    // The parentheses keep a function-like macro of this name from being expanded. Number and key
    // come from the row at run time, and isSound has already looked the number up at compile time.
    ZOL_DefaultLog::writeInfo((ZOL_NlsWrapper_getMessage)(function.description, function.key));
}

void closeCheck(const Function& function) {
    ZOL_DefaultLog::writeMessage(
        ZOL_NlsWrapper_getMessage(9041, "PREINSTALL_ENDCHECK_INFO", function.property));
}

// For GET_FS_TYPE the log receives 9040 with the property, 9046 as the description, whatever the
// check writes, and 9041. If the check throws a ZOL_Exception, its message stands before 9041 and
// the result is ERROR, so main still goes on to the closing messages. With NONE the exception
// reaches main, which leaves those out.
ZOL_CString perform(const Function& function, Cmdline& params, const ZOL_Time& start) {
    if (function.frame == NONE)
        return function.work(params, start);
    if (function.frame == CHECK)
        openCheck(function);
    // Stays as it is when the work throws, because the assignment below is then never made.
    ZOL_CString result = ZOL_Check::ERROR;
    try {
        result = function.work(params, start);
    } catch (const ZOL_Exception& e) {
        ZOL_DefaultLog::writeError(ZOL_messageForUsers(e));
    }
    // Stands behind the catch, so a check that failed with a ZOL_Exception is closed too.
    // Exceptions of other types pass by it.
    if (function.frame == CHECK)
        closeCheck(function);
    return result;
}

}  // namespace

ZOL_CString HostreadyUtil::executeFunction(ZOL_CheckerCmdline& params, const ZOL_Time& start) {
    ZOL_OPERATION(APPLICATION_MIN);
    params.validateFunction();
    // No range is tested here. isSound guarantees a row for each code from 0 to FUNCTION_COUNT -
    // 1.
    const ZOL_CString returnString = perform(FUNCTIONS[params.getFunctionCode()], params, start);
    if (!returnString.isNull())
        ZOL_TRACE_VALUE(APPLICATION_MIN, returnString.data());
    return returnString;
}

void HostreadyUtil::printCheckStartMessage(const ZOL_CString& propertyName) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, propertyName.data());
    ZOL_MsgString message =
        ZOL_NlsWrapper_getMessage(9040, "PREINSTALL_STARTCHECK_INFO", propertyName.data());
    // Null when the message has no context of this type; the message then goes out with the
    // context it has.
    const auto* run =
        ZOL_MsgContextPrereqChecker::cast(message.getContextWithinOneProcess(), SOURCE, __LINE__);
    if (run) {
        // The new context keeps the partition number of the run and adds the name of the check.
        // The list holds it until cleanUp in main, which clears the log before it deletes the
        // contexts.
        auto* check = new ZOL_MsgContextPrereqChecker(run->getPartitionNumber(), propertyName);
        rememberContextPointer.append(check);
        // Must be done before writeMessage, since the writers receive the message together with
        // its context.
        message.setContextWithinOneProcess(check);
        ZOL_TRACE(APPLICATION_MIN, "property Name set");
    }
    ZOL_DefaultLog::writeMessage(message);
}
