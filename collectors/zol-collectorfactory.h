// The one place through which checks reach collected facts.
//
// The factory decides once which database environment the -u user runs, owns the collector of that
// database and the one of the storage layout, and carries both from run to run in the state file
// that KDRXRBENVIRONMENT names: a series of checks collects each fact once. Collectors stay the
// factory's and live until saveAndDelete.
#pragma once

#include "library/base/zol-serializable.h"

class ZOL_CheckerCmdline;
class ZOL_CollectorApplication;
class ZOL_CollectorKv7;
class ZOL_CollectorOracle;
class ZOL_CollectorOs;

class ZOL_CollectorFactory : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_CollectorFactory, ZOL_Serializable, L"ZOL_CollectorFactory", 2)

public:
    // QEB stands for a user who runs no database, or more than one kind.
    enum Environment { UNDECIDED, KV7, ORACLE, ORACLE_SAP, QEB, KV7_SAP };
    // Indexed by environment.
    static const ZOL_CString APPENVIRONMENT_NAME[6];
    static const ZOL_CString ENVIRONMENT;

    ZOL_CollectorFactory();
    ZOL_CollectorFactory(const ZOL_CollectorFactory& other);
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorFactory)
    ~ZOL_CollectorFactory() noexcept(false) override;

    // Restored from the state file on first use. A file that cannot be used is a message in the
    // log.
    static ZOL_CollectorFactory& instance();
    static void save();
    // At the end of a run; a recursive one writes no state file.
    static void saveAndDelete(ZOL_CheckerCmdline& params);

    ZOL_CString getAppEnvironment(ZOL_CheckerCmdline& params);
    // Each collector is made by the first call; the later ones bind it to their command line. A
    // user without exactly one database environment has no application.
    ZOL_CollectorApplication* createApplication(ZOL_CheckerCmdline& params);
    ZOL_CollectorOs* createOs(ZOL_CheckerCmdline& params);

    void determineAppEnvironment(ZOL_CheckerCmdline& params);
    bool isKv7Environment(ZOL_CheckerCmdline& params);
    bool isOracleEnvironment(ZOL_CheckerCmdline& params);
    bool isSapEnvironment(ZOL_CheckerCmdline& params);
    ZOL_CollectorKv7* createKv7Application(ZOL_CheckerCmdline& params);
    ZOL_CollectorOracle* createOracleApplication(ZOL_CheckerCmdline& params);

private:
    static ZOL_CollectorFactory* restore();
    int environmentOf(ZOL_CheckerCmdline& params);
    // Null while there is none.
    ZOL_CollectorApplication* application() const;
    ZOL_CString owner() const;

    static ZOL_CollectorFactory* pSingleton;

    int mAppEnvironment = UNDECIDED;
    // Whose environment this is. The state file tells that by the facts of his database only.
    ZOL_CString mOwner;
    ZOL_OnlyPointer<ZOL_CollectorKv7> mpKv7Collector;
    // The one for SAP, for ASM, or the plain one.
    ZOL_OnlyPointer<ZOL_CollectorOracle> mpOracleCollector;
    ZOL_OnlyPointer<ZOL_CollectorOs> mpOsCollector;
};
