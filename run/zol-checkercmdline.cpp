#include "run/zol-checkercmdline.h"

#include <unistd.h>

#include <cctype>
#include <cstdio>
#include <cstring>
#include <forward_list>
#include <string>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-decimal.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-safeframe.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-checkercmdline";

ZOL_CString optionName(int option) {
    return ZOL_CString("-").append(static_cast<char>(option));
}

// An empty value stands for none. Programs may pass on a whole line that they have read.
void requireNumber(int option, const char* value) {
    if (!std::strchr("aip", option))
        return;
    const char* digits = value + std::strspn(value, " \t");
    digits += *digits == '+';
    if (!std::isdigit(static_cast<unsigned char>(*digits)))
        digits = value;
    const char* const end = digits + std::strspn(digits, "0123456789");
    if (*end != '\0' && std::strcmp(end, "\n") != 0)
        throw ZOL_CmdlineException(
            ZOL_NlsWrapper_getMessage(9154, "NO_NUMBER", optionName(option).data(), value));
}

[[noreturn]] void throwMissing(const char* option) {
    throw ZOL_CmdlineException(ZOL_NlsWrapper_getMessage(364, "PARAMETER_MANDATORY", option));
}

// The program's own path, from which recursive runs start. A program that is gone from there is
// still called by its name.
ZOL_CString findExecutable() {
    try {
        return ZOL_System::getInstallPath();
    } catch (const ZOL_Exception&) {
        return ZOL_System::getFullPathName(ZOL_System::getArg(0));
    }
}

// From now on neither the process list nor the trace shows the value, with which the argument ends.
void hideValue(char*& argument, char* value) {
    static std::forward_list<std::string> shown;
    shown.push_front(std::string(argument, value) + "********");
    std::memset(value, '*', std::strlen(value));
    argument = shown.front().data();
}

}  // namespace

// The compiler refuses a name that does not stand at its code.
const ZOL_CString ZOL_CheckerCmdline::FUNCTION_NAME[] = {
    [GET_DB_VERSION] = "get_db_version",
    [GET_DB_LOG_MODE] = "get_db_log_mode",
    [GET_KV7_TABLESPACE_FORMAT] = "get_kv7_tablespace_format",
    [VALIDATE_VOLUMEGROUP_LAYOUT] = "validate_volumegroup_layout",
    [GET_FS_TYPE] = "get_fs_type",
    [CHECK_STORAGE_IP] = "check_storage_ip",
    [TEST_ORACLE_FILES] = "test_oracle_files",
    [COLLECT_DB_DATA] = "collect_db_data",
    [GET_APPLICATION_ENVIRONMENT] = "get_application_environment",
    [IS_VG_LAYOUT_SUPPORTED] = "is_vg_layout_supported",
    [PRINT_START_MESSAGE] = "print_start_message",
    [PRINT_CLOSE_MESSAGE] = "print_close_message",
    [GET_MESSAGE] = "get_message",
    [TEST_XML] = "test_xml",
    [COLLECT_PARTITION_DATA] = "collect_partition_data",
    [GENERATE_HTML_REPORT] = "generate_html_report",
    [COLLECT_OS_DATA_FROM_HOST] = "collect_os_data_from_host",
    [CHECK_CATALOG_DB] = "check_catalog_db",
    [GET_DB_NAME] = "get_db_name",
    [CHECK_KV7TABLESPACES] = "check_kv7tablespaces",
    [CHECK_EXTRA_FILES] = "check_extra_files",
    [VALIDATE_SHARED_VOLUMES] = "validate_shared_volumes",
    [VALIDATE_CONTROL_VOLUMES] = "validate_control_volumes",
    [SAME_STORAGE_DEVICE] = "same_storage_device",
    [SAME_STORAGE_TYPE] = "same_storage_type",
    [GET_STORAGE_TYPE] = "get_storage_type",
    [IS_ASM_INSTANCE] = "is_asm_instance",
    [SAME_STORAGE_DEVICE_WARN] = "same_storage_device_warn",
    [VALIDATE_SHARED_VOLUMES_W] = "validate_shared_volumes_w",
    [GET_PROCESSING_TYPE] = "get_processing_type",
    [FUNCTION_COUNT] = "",
};
const ZOL_CString ZOL_CheckerCmdline::hostreadyutilOutputStartMarker =
    "hostreadyutil output starts here:";
const ZOL_CString ZOL_CheckerCmdline::partitionLogFile = "/tmp/kdrlogfile";
const ZOL_CString ZOL_CheckerCmdline::PARALLEL = "PARALLEL";
const ZOL_CString ZOL_CheckerCmdline::SERIAL = "SERIAL";

ZOL_CheckerCmdline::ZOL_CheckerCmdline() : mExecutable(findExecutable()) {}

ZOL_CheckerCmdline& ZOL_CheckerCmdline::operator=(const ZOL_CheckerCmdline& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

bool ZOL_CheckerCmdline::parse() {
    ZOL_OPERATION(APPLICATION_MIN);
    int argc;
    char** argv;
    ZOL_System::getArgs(argc, argv);
    bool isUsageWanted = false;
    optind = 0;  // makes getopt start over
    for (;;) {
        const int option = getopt(argc, argv, ":f:u:l:s:p:P:c:H:d:x:i:a:T:R:g:hty");
        if (option == -1)
            return isUsageWanted;
        if (option == '?' || option == ':')
            throw ZOL_CmdlineException(
                ZOL_NlsWrapper_getMessage(64, "HVT0064E", optionName(optopt).data()));
        if (optarg && *optarg == '-')
            throw ZOL_CmdlineException(
                ZOL_NlsWrapper_getMessage(65, "HVT0065E", optionName(option).data()));
        requireNumber(option, optarg);
        store(option, optarg);
        if (option == 'R')
            hideValue(argv[optind - 1], optarg);
        if (option == 'h') {
            printUsage();
            isUsageWanted = true;
        }
    }
}

void ZOL_CheckerCmdline::store(int option, const char* value) {
    static constexpr struct {
        int option;
        ZOL_CString ZOL_CheckerCmdline::*text;
        bool isPath = false;
    } TEXTS[] = {
        {'f', &ZOL_CheckerCmdline::mFunction},
        {'u', &ZOL_CheckerCmdline::mUser},
        {'l', &ZOL_CheckerCmdline::mLogFile, true},
        {'x', &ZOL_CheckerCmdline::mTraceFile, true},
        {'T', &ZOL_CheckerCmdline::mTestXmlFile, true},
        {'d', &ZOL_CheckerCmdline::mDbName},
        {'s', &ZOL_CheckerCmdline::mStorageIp},
        {'P', &ZOL_CheckerCmdline::mPartition},
        {'H', &ZOL_CheckerCmdline::mHost},
        {'c', &ZOL_CheckerCmdline::mClassFile},
        {'R', &ZOL_CheckerCmdline::mRmanConnectionString},
        {'g', &ZOL_CheckerCmdline::mAsmInfo},
    };
    for (const auto& row : TEXTS)
        if (row.option == option)
            this->*row.text = row.isPath ? ZOL_System::getFullPathName(value) : value;
    switch (option) {
        case 't':
            mTracing = true;
            break;
        case 'y':
            mRecursive = true;
            break;
        case 'a':
            mStartTime = ZOL_System::atoUINT64(value, 10);
            break;
        case 'i':
            mMsgId = static_cast<long>(ZOL_System::atoUINT64(value, 10));
            break;
        case 'p':
            // Cut to an int, a number that is too large would name another port.
            mPort = ZOL_leadingNumber(value);
            break;
    }
}

void ZOL_CheckerCmdline::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    validateFunction();
    validateUser();
    validateLogDir();
    validateMsgId();
    validateStartTime();
}

void ZOL_CheckerCmdline::validateFunction() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mFunction.data());
    if (mFunction.isNull())
        throwMissing("-f");
    if (getFunctionCode() == -1)
        throw ZOL_CmdlineException(ZOL_NlsWrapper_getMessage(6507, "HVT6507E", mFunction.data()));
}

void ZOL_CheckerCmdline::validateUser() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mUser.data());
    if (mUser.isNull() && getFunctionCode() != GET_MESSAGE)
        throwMissing("-u");
    // Work for somebody else is done as this user, and only root may do that.
    if (!mUser.isNull() && ZOL_isSetUidRun() && getUserId() != ZOL_System::getuid())
        throw ZOL_IllegalAccessException(
            ZOL_NlsWrapper_getMessage(9131, "ONLY_FOR_ITS_OWNER", mUser.data()));
}

void ZOL_CheckerCmdline::validateLogDir() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mLogFile.data());
    if (mLogFile.isNull())
        throwMissing("-l");
    const ZOL_CString directory = getLogDir();
    if (!ZOL_File::exists(directory, ZOL_File::TYPE_DIRECTORY))
        throw ZOL_CmdlineException(ZOL_NlsWrapper_getMessage(8531, "HVT8531E", directory.data()));
}

void ZOL_CheckerCmdline::validateMsgId() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, getFunctionCode());
    if (getFunctionCode() == GET_MESSAGE && mMsgId == -1)
        throwMissing("-i");
}

void ZOL_CheckerCmdline::validateStartTime() {
    ZOL_OPERATION(APPLICATION_MIN);
    const int function = getFunctionCode();
    ZOL_TRACE_VALUE(APPLICATION_MIN, function);
    if ((function == PRINT_CLOSE_MESSAGE || function == GENERATE_HTML_REPORT) && mStartTime == 0)
        throwMissing("-a");
    if (function == GENERATE_HTML_REPORT)
        mEndTime = mStartTime;
}

int ZOL_CheckerCmdline::getFunctionCode() {
    return getFunctionCode(mFunction);
}

int ZOL_CheckerCmdline::getFunctionCode(const ZOL_CString& name) {
    for (int code = 0; !FUNCTION_NAME[code].isNull(); ++code)
        if (FUNCTION_NAME[code] == name)
            return code;
    return -1;
}

ZOL_CString ZOL_CheckerCmdline::getFunctionName(int code) {
    const ZOL_CString& functionName = FUNCTION_NAME[code];
    ZOL_TRACE_VALUE(APPLICATION_MIN, functionName.data());
    return functionName;
}

bool ZOL_CheckerCmdline::isLocalOnlyFunction() {
    const int function = getFunctionCode();
    const bool myIsLocalOnlyFunction = function != COLLECT_DB_DATA &&
                                       function != COLLECT_PARTITION_DATA &&
                                       function != COLLECT_OS_DATA_FROM_HOST;
    ZOL_TRACE_VALUE(APPLICATION_MIN, myIsLocalOnlyFunction);
    return myIsLocalOnlyFunction;
}

bool ZOL_CheckerCmdline::isAnswerOnlyFunction() {
    const int function = getFunctionCode();
    return function == GET_MESSAGE || function == GET_DB_NAME;
}

ZOL_CString ZOL_CheckerCmdline::getSharedExecutable() {
    if (mSharedPath.isNull())
        return "";
    return getSharedPath() + "/" + ZOL_System::basename(mExecutable, "");
}

void ZOL_CheckerCmdline::setSharedPath(const ZOL_CString& path) {
    mSharedPath = path;
    ZOL_TRACE_VALUE(APPLICATION_MIN, mSharedPath.data());
}

void ZOL_CheckerCmdline::setDbName(const ZOL_CString& name) {
    if (!mDbName.isNull() && mDbName.compareTo(name, ZOL_CString::ignoreCase) != 0)
        throw ZOL_IllegalAccessException(
            ZOL_NlsWrapper_getMessage(6574, "OTHER_DB_EXAMINED", name.data(), mDbName.data()));
    mDbName = name;
}

void ZOL_CheckerCmdline::setEndTime(unsigned long seconds) {
    mEndTime = seconds;
    ZOL_TRACE_VALUE(APPLICATION_MIN, mEndTime);
}

unsigned int ZOL_CheckerCmdline::getUserId() const {
    if (!mUserId)
        mUserId = ZOL_System::getUserID(mUser);
    return *mUserId;
}

ZOL_CString ZOL_CheckerCmdline::getLogFile() const {
    ZOL_TRACE_VALUE(APPLICATION_MIN, mLogFile.data());
    return mLogFile;
}

ZOL_CString ZOL_CheckerCmdline::getLogDir() const {
    return mLogFile.isNull() ? "" : ZOL_System::dirname(mLogFile);
}
