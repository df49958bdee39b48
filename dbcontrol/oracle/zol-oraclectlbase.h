// What the controls of Oracle databases and of ASM instances have in common: both run SQL through
// sqlplus as the owner of the Oracle software, know his version, and can ask for the nodes of the
// cluster.
//
// A control is used by one thread at a time.
#pragma once

#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-concurrentobject.h"
#include "library/base/zol-exception.h"
#include "library/base/zol-list.h"
#include "library/base/zol-onlypointer.h"
#include "library/base/zol-version.h"
#include "library/system/zol-usercommand.h"

class ZOL_OracleCtlBase : public ZOL_ConcurrentObject {
public:
    // The prefix runs a shell command as the owner; it is empty when no switch is needed, and may
    // end with the double quote that opens the command.
    explicit ZOL_OracleCtlBase(const ZOL_CString& switchUserPrefix);
    ZOL_OracleCtlBase(const ZOL_OracleCtlBase&) = delete;
    // Assigning another object raises ZOL_IllegalAccessException.
    ZOL_OracleCtlBase& operator=(const ZOL_OracleCtlBase& other);
    ~ZOL_OracleCtlBase() noexcept(false) override {}

    virtual bool isAsm() = 0;
    // Runs SQL as ZOL_sqlScript takes it; the answer replaces the file's content. Raises HVT6243E
    // when sqlplus ends with another exit code than 0.
    virtual void dbIssueSQLCmd(const ZOL_CString& sql, const ZOL_CString& outputFile,
                               unsigned int lineSize, bool quiet, bool unused,
                               const ZOL_CString& role) = 0;

    // Read by initOracleVersion; ZOL_NullPointerException before.
    ZOL_OnlyPointer<ZOL_Version> getVersion() const;
    void initOracleVersion(const ZOL_CString& role);

    // The nodes of the cluster, appended in the order in which olsnodes tells them. False when the
    // list is still empty: without a cluster olsnodes fails, which is logged only when asked for.
    ZOL_CString getRacLocalNodeName();
    bool getActiveRacClusterNodeNames(ZOL_List<ZOL_CString>& nodes, bool reportsFailure);
    // True also when the local node was the only one and the list stays empty.
    bool getNonLocalActiveRacClusterNodeNames(ZOL_List<ZOL_CString>& nodes);

protected:
    static constexpr char VERSION_QUERY[] = "SELECT version from v$instance";
    static constexpr unsigned int VERSION_LINE_SIZE = 18;
    void takeVersion(const ZOL_SqlAnswer& answer);

    // HVT6243E, which tells the command, this host and what came of it.
    static ZOL_Exception sqlFailure(const ZOL_CString& sql, const ZOL_CString& output);

    // A command as the owner. It speaks English.
    ZOL_UserCommand asOwner(const ZOL_CString& command,
                            int options = ZOL_UserCommand::LANG_C) const;
    // Runs such a command and returns what it prints. Raises SYSTEM_COMMAND_NOT_SUCCESSFUL for
    // another exit code than 0.
    ZOL_CString answerTo(const ZOL_CString& command) const;
    // The line by which a shell of another program runs the command as the owner.
    ZOL_CString behindPrefix(const ZOL_CString& command) const;

    // A run of sqlplus, with what ZOL_sqlScript needs to know.
    struct SqlSession {
        const ZOL_SqlScriptKind& kind;
        const ZOL_CString& sid;
        const ZOL_CString& role;
        unsigned int lineSize;
        bool quiet;
    };
    struct SqlOutcome {
        // The exit code was 0, and no error has ended the script.
        bool isGood;
        // What sqlplus has printed, or in its absence the login.
        ZOL_SqlAnswer answer;
    };
    // A file that is named gets the answer as well.
    SqlOutcome runSql(const ZOL_CString& sql, const SqlSession& session,
                      const ZOL_CString& outputFile = "") const;
    // Raises HVT6243E for an outcome that is not good.
    ZOL_SqlAnswer answerToSql(const ZOL_CString& sql, const SqlSession& session,
                              const ZOL_CString& outputFile = "") const;

    ZOL_CString mSwitchUserPrefix;
    ZOL_OnlyPointer<ZOL_Version> mVersion;
};
