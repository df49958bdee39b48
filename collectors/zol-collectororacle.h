// The facts of an Oracle database, which is one partition on one host: its data, temporary, control
// and log files, its version and its id. The first question for any of them reads all, with the
// database running; from then on they are known for the whole series of checks, also when the
// database is stopped meanwhile.
//
// The collector factory makes one of the derived classes. Asking the database, and RMAN, needs the
// rights of root.
#pragma once

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-hashmap.h"

class ZOL_CollectorOracle : public ZOL_CollectorApplication {
    ZOL_SERIALIZABLE(ZOL_CollectorOracle, ZOL_CollectorApplication, L"ZOL_CollectorOracle", 1)

public:
    // A database as a recovery catalog knows it. Each reset of its logs begins another incarnation.
    class ZOL_RmanIncarnationLine {
    public:
        // Begins RMAN's line about an incarnation.
        static constexpr char rmanIncarnationMessage[] = "RMAN-06249";
        // The status of the incarnation that the database is in.
        static constexpr char currentIncarantionFlag[] = "CURRENT";

        virtual ~ZOL_RmanIncarnationLine() {}

        void setDbName(const ZOL_CString& name) { mDbName = name; }
        void setDbId(const ZOL_CString& id) { mDbId = id; }
        void setStatus(const ZOL_CString& status) { mStatus = status; }
        ZOL_CString getDbId() const { return mDbId; }
        ZOL_CString getStatus() const { return mStatus; }

    private:
        ZOL_CString mDbName;
        ZOL_CString mDbId;
        ZOL_CString mStatus;
    };
    // By their place in RMAN's list, from "0" on.
    using Incarnations = ZOL_HashMap<ZOL_CString, ZOL_RmanIncarnationLine>;

    explicit ZOL_CollectorOracle(ZOL_CheckerCmdline& params);
    ZOL_CollectorOracle(const ZOL_CollectorOracle&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOracle)

    // Ask the login environment of the user.
    static bool isOraclenstance(const ZOL_CString& user);
    static bool isSapInstance(const ZOL_CString& user);

    // An owner often has several databases: the facts of one are no answer about another.
    void setParams(ZOL_CheckerCmdline& params);

    ZOL_CString getDbVersion() override;
    // The SID of the instance.
    ZOL_CString getDbName() override;
    ZOL_CString getDBInfo() override;
    using ZOL_CollectorApplication::getDbFiles;
    using ZOL_CollectorApplication::getLogFiles;
    using ZOL_CollectorApplication::hasDbFiles;
    using ZOL_CollectorApplication::hasLogFiles;
    bool hasDbFiles(const ZOL_CString& partition);
    bool hasLogFiles(const ZOL_CString& partition);
    // Also the temporary files.
    NameIterator getDbFiles() override;
    NameIterator getLogFiles() override;
    NameIterator getControlFiles() override;
    bool hasControlFiles() override;

    virtual unsigned long getOracleDbId();
    // Adds what the recovery catalog of the command line lists. Asks anew each time.
    virtual void getRmanIncarnation(Incarnations& incarnations);
    virtual NameIterator getTempFiles();
    // Whether the files lie in the disk groups of an ASM instance.
    virtual bool isAsm() { return false; }

protected:
    // To be read from a stream.
    ZOL_CollectorOracle() = default;

    // Reads the database unless that is done. Raises PREINSTALL_DB_MOUNTED when it is stopped, and
    // logs an error when no backup takes it.
    void setup();
    // Those that are no data, log or control files, such as the parameter file. Not kept.
    ZOL_List<ZOL_CString> askForFurtherFiles();
    // The owner's uid as the host knows it, whatever a state file says.
    unsigned int ownerId() const;
    ZOL_CString headOfInfo();
    static ZOL_CString sectionOfInfo(const ZOL_CString& title, NameIterator files);

    static constexpr char ONLY_PARTITION[] = "0";

private:
    // Returns what RMAN prints, which may hold the password of the catalog. A failure of RMAN
    // raises PREINSTALL_CATALOG_CONECTION_FAILED.
    ZOL_CString runRmanScript(const ZOL_CString& script);

    bool mIsRead = false;
    ZOL_List<ZOL_CString> mTempFiles;
    unsigned long mDbId = 0;
};
