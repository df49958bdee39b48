// The parsed command line of one run. It is handed to the dispatch, the checks, the collectors and
// the report, and carries along what the run finds out for them: the shared directory, the
// database's name, the trace file and the end time.
#pragma once

#include <optional>

#include "library/base/zol-cstring.h"

class ZOL_CheckerCmdline {
public:
    enum HOSTREADYUTIL_FCT {
        GET_DB_VERSION,
        GET_DB_LOG_MODE,
        GET_KV7_TABLESPACE_FORMAT,
        VALIDATE_VOLUMEGROUP_LAYOUT,
        GET_FS_TYPE,
        CHECK_STORAGE_IP,
        TEST_ORACLE_FILES,
        COLLECT_DB_DATA,
        GET_APPLICATION_ENVIRONMENT,
        IS_VG_LAYOUT_SUPPORTED,
        PRINT_START_MESSAGE,
        PRINT_CLOSE_MESSAGE,
        GET_MESSAGE,
        TEST_XML,
        COLLECT_PARTITION_DATA,
        GENERATE_HTML_REPORT,
        COLLECT_OS_DATA_FROM_HOST,
        CHECK_CATALOG_DB,
        GET_DB_NAME,
        CHECK_KV7TABLESPACES,
        CHECK_EXTRA_FILES,
        VALIDATE_SHARED_VOLUMES,
        VALIDATE_CONTROL_VOLUMES,
        SAME_STORAGE_DEVICE,
        SAME_STORAGE_TYPE,
        GET_STORAGE_TYPE,
        IS_ASM_INSTANCE,
        SAME_STORAGE_DEVICE_WARN,
        VALIDATE_SHARED_VOLUMES_W,
        GET_PROCESSING_TYPE,
        FUNCTION_COUNT
    };

    // The -f names by code; an empty text ends the table.
    static const ZOL_CString FUNCTION_NAME[];
    // A recursive run prints this line ahead of its serialized facts.
    static const ZOL_CString hostreadyutilOutputStartMarker;
    // The -l of a run on another host, with the partition's number behind it for one on a
    // partition. Its log travels back, so there is no such file, but its trace lies beside that
    // name.
    static const ZOL_CString partitionLogFile;
    static const ZOL_CString PARALLEL;
    static const ZOL_CString SERIAL;

    ZOL_CheckerCmdline();
    virtual ~ZOL_CheckerCmdline() {}
    // Assigning another command line raises ZOL_IllegalAccessException.
    ZOL_CheckerCmdline& operator=(const ZOL_CheckerCmdline& other);

    virtual void printUsage();
    // The first failure raises ZOL_CmdlineException.
    virtual void validate();
    // Reads the process's arguments; true when the usage text was asked for. The arguments show
    // asterisks afterwards where a password stood.
    virtual bool parse();
    virtual void validateLogDir();
    // -1 for an unknown name.
    virtual int getFunctionCode();
    virtual void setSharedPath(const ZOL_CString& path);
    virtual ZOL_CString getSharedPath() { return mSharedPath; }
    // The copy of the checker that recursive runs start; empty without a shared path.
    virtual ZOL_CString getSharedExecutable();
    virtual ZOL_CString getClassFile() { return mClassFile; }
    virtual ZOL_CString getHost() { return mHost; }
    virtual ZOL_CString getASMInfo() { return mAsmInfo; }
    virtual void validateFunction();
    virtual void validateUser();
    virtual void validateMsgId();
    virtual void validateStartTime();

    static int getFunctionCode(const ZOL_CString& name);
    static ZOL_CString getFunctionName(int code);
    // False for the child side of a recursive run.
    bool isLocalOnlyFunction();
    // True for what only answers a question: such a run writes nothing to the log.
    bool isAnswerOnlyFunction();

    void setTraceFile(const ZOL_CString& file) { mTraceFile = file; }
    // Another name than the one already known raises ZOL_IllegalAccessException; the case of its
    // letters may differ.
    void setDbName(const ZOL_CString& name);
    void setEndTime(unsigned long seconds);

    bool isTracing() const { return mTracing; }
    bool isRecursive() const { return mRecursive; }
    int getPort() const { return mPort; }
    long getMsgId() const { return mMsgId; }
    unsigned long getStartTime() const { return mStartTime; }
    unsigned long getEndTime() const { return mEndTime; }
    ZOL_CString getExecutable() const { return mExecutable; }
    ZOL_CString getFunction() const { return mFunction; }
    ZOL_CString getUser() const { return mUser; }
    // -1 when there is no such user.
    unsigned int getUserId() const;
    ZOL_CString getLogFile() const;
    ZOL_CString getLogDir() const;
    ZOL_CString getTraceFile() const { return mTraceFile; }
    ZOL_CString getDbName() const { return mDbName; }
    ZOL_CString getStorageIp() const { return mStorageIp; }
    ZOL_CString getTestXMLFile() const { return mTestXmlFile; }
    ZOL_CString getPartition() const { return mPartition; }
    // Holds a password: never log or trace it.
    ZOL_CString getRmanConnectionString() const { return mRmanConnectionString; }

private:
    void store(int option, const char* value);

    bool mTracing = false;
    bool mRecursive = false;
    ZOL_CString mExecutable;
    ZOL_CString mSharedPath;
    ZOL_CString mFunction;
    ZOL_CString mUser;
    // Asked for once: a directory service may be slow.
    mutable std::optional<unsigned int> mUserId;
    ZOL_CString mLogFile;
    ZOL_CString mTraceFile;
    ZOL_CString mDbName;
    ZOL_CString mStorageIp;
    ZOL_CString mTestXmlFile;
    ZOL_CString mPartition;
    ZOL_CString mHost;
    ZOL_CString mClassFile;
    ZOL_CString mRmanConnectionString;
    ZOL_CString mAsmInfo;
    int mPort = 0;
    long mMsgId = -1;
    unsigned long mStartTime = 0;
    unsigned long mEndTime = 0;
};
