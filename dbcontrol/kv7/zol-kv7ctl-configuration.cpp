// Reads and changes the configuration of the instance, of the database and of the client.
#include <optional>

#include "dbcontrol/kv7/zol-kv7ctl-scopes.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

constexpr int INSTANCE_VERSION = 9000000;
constexpr int DATABASE_VERSION = 8010000;
enum Owner : unsigned int { OF_DATABASE = 1, OF_INSTANCE = 2 };

enum Token : unsigned int {
    SERVICE_NAME = 24,
    DEFAULT_DATABASE_PATH = 27,
    NODE_TYPE = 100,
    LOG_PATH = 103,
    LOGARCHMETH1 = 822,
    LOGARCHMETH2 = 823,
};
constexpr unsigned short PARTITIONED_SERVER = 4;

// A warning of kv7CfgSet that is no failure.
constexpr int ACCEPTED = 1663;

constexpr unsigned short PARTITION_OF_CONNECTIONS = 7;
constexpr unsigned short PARTITION_OF_ATTACHMENTS = 8;

}  // namespace

void ZOL_KV7Ctl::checkInstance(bool attach) {
    ZOL_OPERATION(APPLICATION_MIN);
    std::optional<Attachment> attachment;
    if (attach) {
        attachment.emplace(*this);
        attachWithoutWarning("attach KV7 instance", __LINE__);
    }
    unsigned short nodeType = 0;
    char serviceName[15 + 1] = {};
    char databasePath[216 + 1] = {};
    kv7Parameter parameters[] = {{NODE_TYPE, reinterpret_cast<char*>(&nodeType), 0},
                                 {SERVICE_NAME, serviceName, 0},
                                 {DEFAULT_DATABASE_PATH, databasePath, 0}};
    kv7Configuration request = {3, parameters, OF_INSTANCE, mDBName.data()};
    p_kv7CfgGet(INSTANCE_VERSION, &request, &mSqlca);
    SqlInfoPrint("get KV7 dbm config", __LINE__);
    if (mSqlca.sqlcode != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1055, "GET_DBM_CFG_FAILED"));
    mIsWWQ = nodeType == PARTITIONED_SERVER;
    mServiceName = serviceName;
    mDefaultDBPath = databasePath;
    if (attach)
        detachFromInstance();
}

void ZOL_KV7Ctl::requireDefaultDBPath() {
    if (!mDefaultDBPath.isNull())
        return;
    // What the caller has said about the other server's instance still holds.
    const ZOL_CString service = mServiceName;
    checkInstance(true);
    if (!service.isNull())
        mServiceName = service;
}

void ZOL_KV7Ctl::dbGetLogPath() {
    ZOL_OPERATION(APPLICATION_MIN);
    attachToLocalInstance();
    const Attachment attachment(*this);
    char path[243 + 1] = {};
    kv7Parameter parameter = {LOG_PATH, path, 0};
    getDatabaseConfiguration({1, &parameter, OF_DATABASE, mDBName.data()}, "DB Config. -- Get",
                             __LINE__);
    ZOL_TRACE(APPLICATION_MIN, "    LOG PATH = " << path);
    mPartition2LogPath.insert(mPartitionNumber, path);
    detachFromInstance();
}

void ZOL_KV7Ctl::dbSwitchOffLogArchive() {
    ZOL_OPERATION(APPLICATION_MIN);
    attachToLocalInstance();
    const Attachment attachment(*this);
    // A configuration is changed only when attaching brought no warning.
    attachWithoutWarning("attach API called", __LINE__);

    char methods[2][252 + 1] = {"OFF", "OFF"};
    kv7Parameter parameters[] = {{LOGARCHMETH1, methods[0], 0}, {LOGARCHMETH2, methods[1], 0}};
    kv7Configuration request = {2, parameters, OF_DATABASE, mDBName.data()};
    p_kv7CfgSet(DATABASE_VERSION, &request, &mSqlca);
    if (mSqlca.sqlcode != 0 && mSqlca.sqlcode != ACCEPTED) {
        SqlInfoPrint("DB Config. -- Set LOGARCHMETH", __LINE__);
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1060, "SET_DB_CFG_FAILED", mDBName.data()));
    }

    methods[0][0] = methods[1][0] = '\0';
    getDatabaseConfiguration(request, "DB Config. -- Get LOGARCHMETH", __LINE__);
    ZOL_TRACE(APPLICATION_MIN, "    changed LOGARCHMETH1 = " << methods[0]);
    ZOL_TRACE(APPLICATION_MIN, "    changed LOGARCHMETH2 = " << methods[1]);
    detachFromInstance();
}

void ZOL_KV7Ctl::getDatabaseConfiguration(kv7Configuration request, const char* appMessage,
                                          int line) {
    p_kv7CfgGet(DATABASE_VERSION, &request, &mSqlca);
    SqlInfoPrint(appMessage, line);
    if (mSqlca.sqlcode != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1061, "GET_DB_CFG_FAILED", mDBName.data()));
}

void ZOL_KV7Ctl::dbSetClientNode(short partition) {
    ZOL_OPERATION(APPLICATION_MIN);
    kv7Setting settings[] = {{PARTITION_OF_CONNECTIONS, 0}, {PARTITION_OF_ATTACHMENTS, 0}};
    const auto query = [&](int line) {
        p_sqleqryc(settings, 2, &mSqlca);
        SqlInfoPrint("QUERY CLIENT", line);
        if (mSqlca.sqlcode != 0)
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1057, "QUERY_CLIENT_FAILED"));
    };
    query(__LINE__);
    settings[0].value = settings[1].value = partition;
    ZOL_DefaultLog::writeInfo(
        ZOL_NlsWrapper_getMessage(6818, "HVT6818I", ZOL_System::toCString(partition).data()));
    if (mIsAttached) {
        ZOL_DefaultLog::writeInfo(
            ZOL_NlsWrapper_getMessage(6832, "HVT6832I", mInstanceName.data()));
        detachFromInstance();
    }
    if (mIsConnected)
        disconnectDB();

    p_sqlesetc(settings, 2, &mSqlca);
    SqlInfoPrint("SET CLIENT", __LINE__);
    if (mSqlca.sqlcode != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1058, "SET_CLIENT_PARAMETER_FAILED"));
    query(__LINE__);
    mPartitionNumber = partition;
}
