// Backups through rman, which connects to the database by the rights of its owner and to the
// recovery catalog by a password. The password reaches rman on its standard input only.
#include <algorithm>
#include <cstring>

#include "dbcontrol/oracle/zol-oraclectl.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-temporaryfile.h"
#include "sections/zol-zephmarkprofileoracle.h"

namespace {

// Feeds commands to rman on its standard input and collects its messages in mRmanLog. runRman does
// this for all the others and puts the connection to the catalog in front. dbRunBackupScript fills
// in the script of the profile, has it run and then judges the exit code together with the new
// part of the log. The control file methods pass a single short command text without a script
// file.
constexpr char SOURCE[] = "zol-oraclectl";

// A command ends with a semicolon at the end of a line, in front of a comment.
bool endsCommand(const ZOL_CString& line) {
    const long comment = line.first('#');
    // A line such as "release channel c1; # done" is cut to "release channel c1;" and ends a
    // command. A line with nothing but a comment becomes empty, and the check below keeps the
    // index from falling to -1.
    const ZOL_CString command = (comment < 0 ? line : line(0, comment)).trim();
    return !command.isNull() && command[command.length() - 1] == ';';
}

// A command that connects may hold a password, and may take several lines.
void traceCommands(const ZOL_CString& text) {
    if (!ZOL_DefaultTrace::isTraced(APPLICATION_MIN))
        return;
    bool isSecret = false;
    for (const ZOL_CString& line : ZOL_SqlAnswer(text).lines()) {
        // Set before the line is traced and cleared after it, so the first and the last line of a
        // connect command are both masked. The line behind its semicolon is shown again.
        isSecret |= line.contains("connect", ZOL_CString::ignoreCase);
        ZOL_TRACE(APPLICATION_MIN, (isSecret ? ZOL_CString("***") : line));
        isSecret &= !endsCommand(line);
    }
}

// From this position on; the log of an earlier run may be longer than that of today.
ZOL_CString textFrom(const ZOL_CString& file, unsigned long begin) {
    const ZOL_CString text = ZOL_File(file, "r").readToEnd();
    // With begin at 5000, a log of 7200 gives its last 2200 characters and one of 5000 gives none.
    // One of 1200 must have been started anew and is read whole.
    return text(begin > text.length() ? 0 : begin);
}

}  // namespace

int ZOL_OracleCtl::dbIssueRMANCmdScript(const ZOL_CString& script) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "dbIssueRMANCmdScript: " << script);
    // The script may change the mode itself; with an empty expectation hasExpectedMode accepts
    // whatever mode is found.
    mDbExpectedMode = "";
    const ZOL_UidGuard owner = uidOfOwner();
    return runRman(ZOL_File(script, "r").readToEnd());
}

int ZOL_OracleCtl::runRman(const ZOL_CString& commands) {
    traceCommands(commands);
    ZOL_DefaultLog::writeMessage(
        ZOL_NlsWrapper_getMessage(1553, "HVT1553I", "RMAN", mRmanLog.data()));
    const ZOL_CString log = ZOL_shellWord(mRmanLog);
    // Both ways into the log append, because dbRunBackupScript reads on from its old end. The
    // redirection also catches what the shell itself reports, for instance that rman was not
    // found.
    ZOL_UserCommand rman = asOwner("rman target / msglog " + log + " append >>" + log + " 2>&1",
                                   ZOL_UserCommand::LANG_C | ZOL_UserCommand::SECRET);
    rman.setInput(ZOL_rmanConnectCatalog(mpoOraProfile->getCatalogUser(), mCatalogPassword,
                                         mpoOraProfile->getCatalogConnectString()) +
                  "\n" + commands);
    return rman.run();
}

// A line that holds the word backup alone is the marker; the options of that backup follow it.
void ZOL_OracleCtl::createDbBackupScript(const ZOL_CString& script,
                                         const ZOL_CString& controlFileCopy, int level) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard owner = uidOfOwner();
    const ZOL_CString name = mpoOraProfile->getBackupScript();
    // Ends with a blank and no line end, so the options on the next line of the profile's script
    // continue the incremental backup.
    const ZOL_CString backup = "backup controlfilecopy " + ZOL_sqlLiteral(controlFileCopy) +
                               ";\n  backup incremental level=" + ZOL_System::toCString(level) +
                               " ";
    ZOL_File output(script, "w");
    ZOL_File input(name, "r");
    bool hasMarker = false;
    ZOL_CString text;
    while (!input.eof()) {
        const ZOL_CString line = input.getLine();
        // The whole trimmed line has to match: "  BACKUP" is a marker, while "backup database;" is
        // copied as it stands.
        const bool isMarker = line.trim().compareTo("backup", ZOL_CString::ignoreCase) == 0;
        text += isMarker ? backup : line;
        hasMarker |= isMarker;
    }
    output.write(text);
    output.close();
    traceCommands(text);
    if (!hasMarker)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8578, "INVALID_RMAN_SCRIPT", name.data()));
}

void ZOL_OracleCtl::dbRunBackupScript(const ZOL_CString& controlFileCopy, int level) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard owner = uidOfOwner();
    // Declared behind the guard, so it is destroyed before the guard ends. It has to live until
    // rman has read the script.
    ZOL_TemporaryFile script;
    script.close();
    createDbBackupScript(script.getFileName(), controlFileCopy, level);
    const bool isLogThere = ZOL_File::exists(mRmanLog, ZOL_File::TYPE_FILE);
    // Remembered before the run, so that an ERROR left by an earlier backup does not fail this
    // one.
    const unsigned long logged = isLogThere ? ZOL_File::getFileSize(mRmanLog) : 0;
    const int rc = dbIssueRMANCmdScript(script.getFileName());
    const ZOL_CString messages = textFrom(mRmanLog, logged);
    if (rc != 0 || messages.contains("ERROR") || messages.contains("failure"))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6237, "HVT6237E"));
}

// The channel is allocated here because rman keeps its configured channels in the control file,
// which is just what is being restored.
void ZOL_OracleCtl::dbRestoreControlFile(const ZOL_CString& backup) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (runRman("run {\n  allocate channel c1 device type disk;\n  restore controlfile from " +
                ZOL_sqlLiteral(backup) + ";\n}") != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6267, "HVT6267E", mRmanLog.data()));
}

void ZOL_OracleCtl::dbBackupControlFile(const ZOL_CString& copy) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString command = "copy current controlfile to " + ZOL_sqlLiteral(copy) + ";";
    // The exit code of rman is not used; the result of createFile decides.
    if (!createFile(copy, [&] { runRman(command); }))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6211, "HVT6211E", mRmanLog.data()));
}

bool DoSwitch(const char* text) {
    constexpr const char* WORDS[] = {"run", "{", "allocate", "release", "}"};
    return std::none_of(std::begin(WORDS), std::end(WORDS),
                        [&](const char* word) { return std::strcmp(word, text) == 0; });
}
