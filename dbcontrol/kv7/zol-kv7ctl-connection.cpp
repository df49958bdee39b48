// The two links to the database: the attachment to the instance, and a connection for SQL.
#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7library.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

enum HandleType : short { ENVIRONMENT = 1, CONNECTION = 2 };
constexpr short NUL_TERMINATED = -3;

constexpr char CONNECT[] = "Connect to the database";
constexpr char DISCONNECT[] = "Disconnect to the database";

}  // namespace

// Again when it is attached already. A warning is no obstacle.
void ZOL_KV7Ctl::attachToLocalInstance() {
    ZOL_OPERATION(APPLICATION_MIN);
    p_sqleatin(mInstanceName.data(), nullptr, nullptr, &mSqlca);
    if (!SqlInfoPrint("attach to production instance", __LINE__))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6821, "HVT6821E", mUser.data()));
    mIsAttached = true;
    ZOL_TRACE(APPLICATION_MIN, "attached to " << mInstanceName);
}

// A warning is refused, but leaves an attachment.
void ZOL_KV7Ctl::attachWithoutWarning(const char* appMessage, int line) {
    p_sqleatin(mInstanceName.data(), nullptr, nullptr, &mSqlca);
    mIsAttached |= SqlInfoPrint(appMessage, line);
    if (mSqlca.sqlcode != 0)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1054, "INSTANCE_ATTACH_FAILED", mInstanceName.data()));
    ZOL_TRACE(APPLICATION_MIN, "attached to " << mInstanceName);
}

void ZOL_KV7Ctl::detachFromInstance() {
    ZOL_OPERATION(APPLICATION_MIN);
    p_sqledtin(&mSqlca);
    SqlInfoPrint("detach from KV7 instance", __LINE__);
    if (mSqlca.sqlcode != 0)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1056, "INSTANCE_DETACH_FAILED", mInstanceName.data()));
    mIsAttached = false;
    ZOL_TRACE(APPLICATION_MIN, "detached from " << mInstanceName);
}

// Whether there is a connection is decided by the connecting call alone: without handles it fails.
void ZOL_KV7Ctl::connectToDB() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6829, "HVT6829I", mDBName.data()));
    ZOL_TRACE_VALUE(APPLICATION_MAX, mIsConnected);
    if (mIsConnected)
        return;

    const auto report = [this](short returnCode, HandleType type, int handle, int line) {
        if (returnCode == 0)
            return;
        HandleInfoPrint(type, handle, returnCode, CONNECT, line);
        ZOL_TRACE(APPLICATION_MIN, "Can't connect to the database");
    };
    mEnvHandle = mDbcHandle = 0;
    report(p_SQLAllocHandle(ENVIRONMENT, 0, &mEnvHandle), ENVIRONMENT, mEnvHandle, __LINE__);
    report(p_SQLAllocHandle(CONNECTION, mEnvHandle, &mDbcHandle), CONNECTION, mDbcHandle, __LINE__);
    const short connected = p_SQLConnect(mDbcHandle, mDBName.data(), NUL_TERMINATED, mUser.data(),
                                         NUL_TERMINATED, mPassword.data(), NUL_TERMINATED);
    report(connected, CONNECTION, mDbcHandle, __LINE__);
    if (connected != 0) {
        freeHandles();
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6812, "HVT6812E", mDBName.data()));
    }
    ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6815, "HVT6815I", mDBName.data()));
    mIsConnected = true;
}

// After a connection that was refused, maybe only because it came with information.
void ZOL_KV7Ctl::freeHandles() {
    p_SQLDisconnect(mDbcHandle);
    p_SQLFreeHandle(CONNECTION, mDbcHandle);
    p_SQLFreeHandle(ENVIRONMENT, mEnvHandle);
}

void ZOL_KV7Ctl::disconnectDB() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6830, "HVT6830I", mDBName.data()));
    ZOL_TRACE_VALUE(APPLICATION_MAX, mIsConnected);
    if (!mIsConnected)
        return;
    const auto require = [this](short returnCode, HandleType type, int handle, int line) {
        if (returnCode == 0)
            return;
        HandleInfoPrint(type, handle, returnCode, DISCONNECT, line);
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6813, "HVT6813E", mDBName.data()));
    };
    require(p_SQLDisconnect(mDbcHandle), CONNECTION, mDbcHandle, __LINE__);
    require(p_SQLFreeHandle(CONNECTION, mDbcHandle), CONNECTION, mDbcHandle, __LINE__);
    require(p_SQLFreeHandle(ENVIRONMENT, mEnvHandle), ENVIRONMENT, mEnvHandle, __LINE__);
    mIsConnected = false;
    ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6824, "HVT6824I", mDBName.data()));
}
