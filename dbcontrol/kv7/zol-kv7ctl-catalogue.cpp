// The directories in which the KV7 client looks up servers and databases.
#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7library.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "sections/zol-kv7standbyprofile.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

constexpr int VERSION = 9000000;
constexpr char LOCAL = '0';
constexpr char REMOTE = '1';

constexpr unsigned short NODE_RECORD = 0x200;
constexpr char TCPIP = 3;

constexpr int NODE_MISSING = 1100;
constexpr int ALIAS_EXISTS = -1005;
constexpr int NO_NODES = 1037;
constexpr int NO_NODE_DIRECTORY = -1027;

ZOL_CString remoteAlias(const ZOL_CString& database) {
    return ("R_" + database).trim();
}

}  // namespace

void ZOL_KV7Ctl::doCatalogNode() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString newNodeAlias = getRemoteNodeName();
    ZOL_TRACE_VALUE(APPLICATION_MIN, newNodeAlias.data());
    kv7NodeRecord node = {};
    node.id = NODE_RECORD;
    node.protocol = TCPIP;
    ZOL_writeKv7Field(node.comment, "PRODUCTION NODE");
    ZOL_writeKv7Field(node.name, newNodeAlias);
    kv7TcpipRecord tcpip = {};
    ZOL_writeKv7Field(tcpip.host, mDBServer);
    ZOL_writeKv7Field(tcpip.service, mServiceName);

    // Cut, it would lead to another service.
    const bool hasRoom = mServiceName.length() < sizeof tcpip.service;
    if (hasRoom) {
        p_sqlectnd(&node, &tcpip, &mSqlca);
        SqlInfoPrint("catalog node", __LINE__);
    }
    if (!hasRoom || mSqlca.sqlcode != 0)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6806, "HVT6806E", mDBServer.data(), newNodeAlias.data()));
    ZOL_DefaultLog::writeInfo(
        ZOL_NlsWrapper_getMessage(6807, "HVT6807I", mDBServer.data(), newNodeAlias.data()));
    mDBServer = newNodeAlias;
}

void ZOL_KV7Ctl::doCatalogDB() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString alias = remoteAlias(mDBName);
    const auto catalog = [&](int line) {
        p_sqlecadb(mDBName.data(), alias.data(), REMOTE, mDBServer.data(), nullptr,
                   "Production database", mAuthentication, nullptr, &mSqlca);
        SqlInfoPrint("catalog db", line);
    };
    catalog(__LINE__);
    if (mSqlca.sqlcode == NODE_MISSING) {
        doCatalogNode();
        catalog(__LINE__);
    }
    requireCatalogued(alias);
    mDBName = alias;
}

void ZOL_KV7Ctl::doCatalogLocalDB() {
    ZOL_OPERATION(APPLICATION_MIN);
    requireDefaultDBPath();
    p_sqlecadb(mDBName.data(), mDBName.data(), LOCAL, nullptr, mDefaultDBPath.data(),
               "Clone of production database", 0, nullptr, &mSqlca);
    if (mSqlca.sqlcode == ALIAS_EXISTS)
        mSqlca = {};
    SqlInfoPrint("catalog db", __LINE__);
    requireCatalogued(mDBName);
}

// After the call that enters the database.
void ZOL_KV7Ctl::requireCatalogued(const ZOL_CString& alias) const {
    if (mSqlca.sqlcode != 0)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6809, "HVT6809E", mDBName.data(), alias.data()));
    ZOL_DefaultLog::writeInfo(
        ZOL_NlsWrapper_getMessage(6810, "HVT6810I", mDBName.data(), alias.data()));
}

bool ZOL_KV7Ctl::isDBCataloged() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDBName.data());
    const ZOL_CString alias = remoteAlias(mDBName);
    if (mDBName.isNull() || findDatabaseBehind(alias, REMOTE) != mDBName) {
        ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6808, "HVT6808I", mDBName.data()));
        return false;
    }
    mDBName = alias;
    return true;
}

ZOL_CString ZOL_KV7Ctl::isDBAliasCataloged() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString database = findDatabaseBehind(mDBName.trim(), LOCAL);
    if (database.isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1244, "KV7_ALIAS_NOT_FOUND_IN_DB_DIRECTORY",
                                                      mDBName.data(),
                                                      ZOL_Kv7StandbyProfile::K_DB_ALIAS));
    mDBName = database;
    ZOL_TRACE(APPLICATION_MIN, "<" << mDBName << ">");
    return mDBName;
}

ZOL_CString ZOL_KV7Ctl::findDatabaseBehind(const ZOL_CString& dbAlias, char type) {
    kv7DirectoryOpen scan = {};
    p_kv7DbDirOpenScan(VERSION, &scan, &mSqlca);
    SqlInfoPrint("open db catalog", __LINE__);
    ZOL_CString found;
    for (unsigned short i = 0; i < scan.count && found.isNull(); ++i) {
        kv7DirectoryNext next = {scan.handle, nullptr};
        p_kv7DbDirGetNextEntry(VERSION, &next, &mSqlca);
        if (!SqlInfoPrint("read db catalog", __LINE__) || !next.entry)
            continue;
        const ZOL_CString dbNameFromList = ZOL_readKv7Field(next.entry->database);
        const ZOL_CString dbAliasFromList = ZOL_readKv7Field(next.entry->alias);
        ZOL_TRACE_VALUE(APPLICATION_MIN, dbNameFromList.data());
        ZOL_TRACE_VALUE(APPLICATION_MIN, dbAlias.data());
        ZOL_TRACE_VALUE(APPLICATION_MIN, dbAliasFromList.data());
        if (dbAliasFromList != dbAlias)
            continue;
        ZOL_TRACE(APPLICATION_MIN, "are matching");
        if (next.entry->type != type)
            continue;
        ZOL_TRACE(APPLICATION_MIN, (type == REMOTE ? "is remote" : "is indirect"));
        found = dbNameFromList;
    }
    kv7DirectoryClose end = {scan.handle};
    p_kv7DbDirCloseScan(VERSION, &end, &mSqlca);
    SqlInfoPrint("close db catalog", __LINE__);
    return found;
}

bool ZOL_KV7Ctl::isNodeCataloged() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString newNodeAlias = getRemoteNodeName();
    ZOL_TRACE_VALUE(APPLICATION_MIN, newNodeAlias.data());
    const bool isFound = findNode(newNodeAlias);
    if (isFound)
        mDBServer = newNodeAlias;
    else
        ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6805, "HVT6805I", mDBServer.data()));
    return isFound;
}

// By the server's name and its own.
bool ZOL_KV7Ctl::findNode(const ZOL_CString& name) {
    unsigned short handle = 0;
    unsigned short count = 0;
    p_sqlenops(&handle, &count, &mSqlca);
    if (mSqlca.sqlcode == NO_NODES || mSqlca.sqlcode == NO_NODE_DIRECTORY) {
        ZOL_TRACE(APPLICATION_MIN, (mSqlca.sqlcode == NO_NODES ? "node directory is empty"
                                                               : "node directory not found"));
        return false;
    }
    SqlInfoPrint("open node catalog", __LINE__);
    bool isFound = false;
    for (unsigned short i = 0; i < count && !isFound; ++i) {
        kv7NodeEntry* entry = nullptr;
        p_sqlengne(handle, &entry, &mSqlca);
        if (SqlInfoPrint("read node catalog", __LINE__) && entry)
            isFound =
                ZOL_readKv7Field(entry->host) == mDBServer && ZOL_readKv7Field(entry->name) == name;
    }
    p_sqlencls(handle, &mSqlca);
    SqlInfoPrint("close node catalog", __LINE__);
    return isFound;
}
