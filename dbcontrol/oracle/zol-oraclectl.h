// Controls one Oracle database: tells where its files lie, and takes it into a state in which a
// snapshot of its storage is a backup, and back.
//
//     ZOL_OracleCtl control(profile, true, rmanLog, catalogPassword);
//     control.checkForBackup();
//     control.dbQuiesce();
//     control.dbSuspend();
//     snapshot();
//     control.dbResume();
//     control.dbRestoreOriginalState();
//
// Whatever fails on the way raises. dbRestoreOriginalState then undoes what this control has done,
// and nothing that somebody else did; when it fails as well, it tells what is left, and the next
// call tries again. The suspension and the backup mode of the tablespaces end with the control at
// the latest, and also with a process that is killed; where Oracle refuses that, it is tried again
// for a day. What such a process leaves is a database that it has stopped for an offline backup:
// dbStartupMount and dbOpen of a new control start it again. When all that it had started was
// killed with it, EndTableBackup of a new control ends the backup mode; both this and
// checkForBackup refuse a database that is still suspended, and tell how to resume it. A program
// goes into the background before dbQuiesce: behind it, both would end with its first process.
//
// All work is done as the owner of the database. A control that root has made leaves its thread
// with the owner's effective uid and groups and the real uid 0, so that new files belong to the
// owner; every operation ends with the uids with which it began. A program returns with
// ZOL_System::setUID(0) before it works with the product's own files.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <vector>

#include "dbcontrol/oracle/zol-oraclectlbase.h"
#include "library/system/zol-uidguard.h"

class ZOL_HeldChange;
class ZOL_ZephmarkProfileOracle;

class ZOL_OracleCtl : public ZOL_OracleCtlBase {
public:
    using Names = ZOL_List<ZOL_CString>;
    using NameIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;

    // What came of a change of the mode.
    enum ModeChange { MODE_CHANGED = 0, MODE_WAS_SO = 1, MODE_NOT_REACHED = 2 };

    // For the instance with this SID; an empty one stands for that of the environment. Without an
    // owner the real user of the process owns the database.
    ZOL_OracleCtl(int ownerUid, const ZOL_CString& sid, bool readsData);
    ZOL_OracleCtl(const ZOL_CString& sid, bool readsData);
    // For backups as the section of a profile describes them; the controls above know no rman, and
    // stop no open database for a backup. The real user of the process owns the database, so root
    // begins with ZOL_System::setREUID(owner, 0).
    ZOL_OracleCtl(const ZOL_OnlyPointer<ZOL_ZephmarkProfileOracle>& profile, bool isOnlineBackup,
                  const ZOL_CString& rmanLog, const ZOL_CString& catalogPassword);
    // Assigning another object raises ZOL_IllegalAccessException.
    ZOL_OracleCtl& operator=(const ZOL_OracleCtl& other);
    ~ZOL_OracleCtl() noexcept(false) override;

    // Whether a data file lies in ASM, once the data have been read.
    bool isAsm() override { return mIsAsm; }
    void dbIssueSQLCmd(const ZOL_CString& sql, const ZOL_CString& outputFile, unsigned int lineSize,
                       bool quiet, bool unused, const ZOL_CString& role) override;

    // The mode of the instance, asked anew by each of these. Texts of SQL*Plus name a mode: the
    // command that brings a stopped instance there, as "startup mount".
    void dbGetMode();
    bool isRunning();
    bool isOpen();

    // Reads where the database lies, once; a stopped one is mounted for it.
    void dbInitData();
    // The same for a running one. False when it is stopped, and then it stays so.
    bool dbInitDataIfRunning();
    // Data files and temporary files. Iterators must not outlive the control.
    NameIterator getFilenameIterator() const;
    NameIterator getOnlineRedoLogIterator() const;
    NameIterator getControlfileIterator();
    Names getTempfiles();
    unsigned long getDbId();
    ZOL_CString getInstanceName();
    ZOL_CString getDatabaseUniqueName();
    ZOL_CString getDatabaseName();
    // Empty for an unknown parameter.
    ZOL_CString getParameter(const ZOL_CString& name);
    bool isUsingSPFile();
    // The server parameter file, the password file, that of the change tracking and those of the
    // Data Guard broker, as far as there are any and the release tells them.
    Names getFurtherFiles();
    bool isArchiveLogMode();
    bool isPrimaryDatabase();
    // The size of all data files in bytes.
    unsigned long getProtectSize();

    // The way to a snapshot and back. Online, the tablespaces go into backup mode and the database
    // is suspended; offline, it is stopped, in a cluster on all nodes. checkForBackup decides for
    // offline when it finds the database stopped. A suspended database may keep whoever asks it
    // waiting. An offline restore logs its failures.
    void checkForBackup();
    void dbQuiesce();
    void dbSuspend();
    void dbResume();
    void dbRestoreOriginalState();
    // Steps of these.
    void checkReadMode();
    void checkMountMode();
    void checkIsCDB();
    void dbSetInQueryMode();
    void shutdownDatabaseSqlplus();
    // Makes this control answer for all tablespaces that are in backup mode now.
    void initTableSpacesInBackupMode();
    // For the tablespaces that this control answers for: those whose backup it has begun. One that
    // has begun none takes over all.
    void EndTableBackup();
    void RestoreStateforOnlineDB();
    void RestoreStateforOfflineDB();

    // Start and stop. An empty parameter file is the default one of the instance.
    void dbStartupMount(const ZOL_CString& parameterFile);
    ModeChange dbShutdown();
    ModeChange dbProdStartupNoMount();
    ModeChange dbBackStartupNoMount(const ZOL_CString& parameterFile);
    ModeChange dbAlterMount();
    void dbOpen(bool resetLogs);

    // Recovery and logs.
    void dbRecover();
    // Makes a physical standby database the open primary one.
    void dbRecoverDataGuard();
    void setNoRecoveryThroughResetlogs(bool isSet);
    void dbArchiveLogOff();
    void dbFlashbackOff();
    void switchLogfile();

    // rman, with the recovery catalog of the profile. The first one returns the exit code. The copy
    // that goes into a backup is one that dbBackupControlFile has made.
    int dbIssueRMANCmdScript(const ZOL_CString& script);
    void createDbBackupScript(const ZOL_CString& script, const ZOL_CString& controlFileCopy,
                              int level);
    void dbRunBackupScript(const ZOL_CString& controlFileCopy, int level);
    void dbRestoreControlFile(const ZOL_CString& backup);
    void dbBackupControlFile(const ZOL_CString& copy);

    // Copies through SQL, and a whole script of the caller's, whose output is returned.
    void dbBackupControlFileUsingSQL(const ZOL_CString& copy);
    void dbBackupControlFileToTrace(const ZOL_CString& script);
    void createSPFileCopy(const ZOL_CString& parameterFile);
    ZOL_CString runScript(const ZOL_CString& script);

    // The instances of a cluster database, through srvctl. An option may be empty.
    ZOL_CString composeSrvctlDbCmd(const ZOL_CString& database, const ZOL_CString& verb,
                                   const ZOL_CString& option) const;
    void statusDbSrvctl(const ZOL_CString& database, Names& runningNodes, Names& otherNodes);
    static void parseStatusCmdOutput(const ZOL_CString& output, Names& runningNodes,
                                     Names& otherNodes);
    void stopDbSrvctl(const ZOL_CString& database, const ZOL_CString& option);
    void shutdownDatabaseSrvctl();

private:
    struct Question;
    using Failure = ZOL_Exception (*)(const ZOL_SqlAnswer& answer);

    void setSwitchPrefix();
    // For files, which then belong to the owner.
    ZOL_UidGuard uidOfOwner() const;

    // Run SQL as sysdba. After a change of the mode the new one is asked for.
    ZOL_SqlAnswer run(const ZOL_CString& sql, unsigned int lineSize = 0, bool quiet = false);
    ZOL_SqlAnswer askForMode();
    ZOL_SqlAnswer changeMode(const ZOL_CString& command);
    void recordMode();
    void expectPresentMode();
    void expectOwnMode();
    bool hasExpectedMode() const;
    void requireKnownMode();
    void requireExpectedMode();
    // Mounts a stopped database for the work and stops it again, also when the work fails.
    void whileMounted(const std::function<void()>& work);
    void stopAgain();
    void leaveToOthers(const ZOL_CString& foundMode) const;
    // Behind a failure, which is the one that counts: another one is only logged.
    static void tidyUp(const std::function<void()>& work);
    // The message of its exception, to be told with another one; empty without one.
    static ZOL_CString failureOf(const std::function<void()>& work);
    // For messages.
    static ZOL_CString joined(const Names& names);

    void readInventory();
    // Asks all questions in one session and hands the answers to their readers.
    void ask(const std::vector<Question>& questions);
    ZOL_CString askForValue(const ZOL_CString& sql, Failure failure = nullptr);
    Names askForNames(const ZOL_CString& sql);
    void InitDataFiles(const ZOL_SqlAnswer& answer);
    void initTempFiles(const ZOL_SqlAnswer& answer);
    void InitControlFileInfo(const ZOL_SqlAnswer& answer);
    void InitTableSpaces(const ZOL_SqlAnswer& answer);
    void initRedoLogFileNames(const ZOL_SqlAnswer& answer);
    void initDatabaseName(const ZOL_SqlAnswer& answer);
    void initDbId(const ZOL_SqlAnswer& answer);

    using Statements = std::vector<ZOL_CString>;
    std::unique_ptr<ZOL_HeldChange> hold(const Statements& changes, const Statements& reversals,
                                         std::chrono::seconds patience) const;
    void beginTableBackup();
    void endOwnTableBackup();
    Names tableSpacesInBackupMode();
    void requireNoTableBackup();
    void suspend();
    void requireNotSuspended();
    ZOL_CString resume();
    ZOL_CString databaseStatus();

    void switchToOfflineBackup();
    Names otherInstances();
    ZOL_CString nameForSrvctl();
    bool isManagedBySrvctl();
    void shutdownDatabase();
    void requireOriginalMode() const;
    bool needsRestart() const;
    void returnToOriginalMode();
    void tellStoppedInstances();

    int runRman(const ZOL_CString& commands);
    // Does the work that is to write the file, and tells whether it has.
    bool createFile(const ZOL_CString& file, const std::function<void()>& work) const;

    int mOracleUid;
    bool mIsSwitchUser = false;
    bool mIsDataInitialized = false;
    ZOL_OnlyPointer<ZOL_ZephmarkProfileOracle> mpoOraProfile;
    ZOL_CString mDbOrigMode = "unknown";
    ZOL_CString mDbCurrMode = "unknown";
    // The one in which the instance was found, or in which this control has left it. Empty behind a
    // script of the caller's, which may have changed it.
    ZOL_CString mDbExpectedMode = "unknown";
    Names mDataFiles;
    Names mTableSpaces;
    Names mControlFiles;
    Names mOnlineRedoLogs;
    Names mTempFiles;
    // Those for which this control has to end it. It does not know them before it has begun a
    // backup or asked for them.
    Names mTableSpacesInBackupMode;
    bool mKnowsTableBackup = false;
    std::unique_ptr<ZOL_HeldChange> mTableBackup;
    bool mDbIsSuspended = false;
    std::unique_ptr<ZOL_HeldChange> mSuspension;
    // On other nodes of the cluster, for an offline backup.
    Names mStoppedInstances;
    bool mIsDBinOriginalState = true;
    ZOL_CString mSPFileName = "unknown";
    ZOL_CString mRmanLog = "<empty>";
    bool mIsOnlineBackup = true;
    ZOL_CString mCatalogPassword = "unknown";
    ZOL_CString mOracleSid;
    bool mIsAsm = false;
    ZOL_CString mDatabaseName;
    // Asked once, until this control starts the instance, or mounts or opens the database.
    unsigned long mDbId = 0;
    ZOL_CString mInstanceName;
    ZOL_CString mDatabaseUniqueName;
    // Also that there are none.
    bool mKnowsTempFiles = false;
};

// False for the words that open and close a group of rman commands.
bool DoSwitch(const char* text);
