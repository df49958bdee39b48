/*
 * Runs shell commands and SQL as the owner of the database, and finds out the version of Oracle.
 * Both kinds of work pass through asOwner, which puts mSwitchUserPrefix in front, so a derived
 * class has to set the prefix before the first command. runSql feeds a script to sqlplus and
 * judges the outcome; answerToSql turns a bad one into an exception, as answerTo does for other
 * commands. The version takes a detour through the virtual dbIssueSQLCmd and a temporary file, and
 * takeVersion stores what getVersion copies.
 */
#include "dbcontrol/oracle/zol-oraclectlbase.h"

#include <fcntl.h>

#include <array>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-temporaryfile.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectlbase";

// What ends a script says so; sqlplus also grumbles about an empty statement, and goes on.
bool tellsTheEnd(const ZOL_SqlAnswer& answer) {
    return answer.text().contains("ERROR at line ", ZOL_CString::ignoreCase) ||
           answer.text().contains("SP2-0640: Not connected");
}

}  // namespace

ZOL_OracleCtlBase::ZOL_OracleCtlBase(const ZOL_CString& switchUserPrefix)
    : mSwitchUserPrefix(switchUserPrefix) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mSwitchUserPrefix.data());
}

ZOL_OracleCtlBase& ZOL_OracleCtlBase::operator=(const ZOL_OracleCtlBase& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

ZOL_OnlyPointer<ZOL_Version> ZOL_OracleCtlBase::getVersion() const {
    // The caller gets a copy of its own; changing it does not touch mVersion.
    return ZOL_OnlyPointer<ZOL_Version>(mVersion->clone());
}

void ZOL_OracleCtlBase::initOracleVersion(const ZOL_CString& role) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TemporaryFile output;
    // Only the name is needed: dbIssueSQLCmd opens the file by it, and the answer is read back the
    // same way.
    output.close();
    // In ZOL_OracleCtl this also empties mDbExpectedMode, as any script of a caller does.
    dbIssueSQLCmd(VERSION_QUERY, output.getFileName(), VERSION_LINE_SIZE, true, true, role);
    const ZOL_SqlAnswer answer = ZOL_SqlAnswer::ofFile(output.getFileName());
    // An error can stand in the output although the call has not raised.
    if (answer.tellsError())
        throw sqlFailure(VERSION_QUERY, answer.text());
    takeVersion(answer);
}

// Parts that are missing or no numbers count as 0.
void ZOL_OracleCtlBase::takeVersion(const ZOL_SqlAnswer& answer) {
    const ZOL_CString text = answer.lastWordOfFirstLine();
    ZOL_CTokenizer parts(text);
    std::array<unsigned short, 4> numbers = {};
    // From 19.3.0.0.0 come 19, 3, 0 and 0; the fifth part is dropped. From 19 alone come 19, 0, 0
    // and 0.
    for (unsigned short& number : numbers)
        number = ZOL_System::atoUINT64(parts(".").data(), 10);
    const auto [version, release, modification, fix] = numbers;
    mVersion = new ZOL_Version(L"Oracle", version, release, modification, fix);
    ZOL_TRACE(APPLICATION_MIN, "extracted Version is=" << version << " rel=" << release << " mod="
                                                       << modification << " fix=" << fix);
}

// Only builds the exception; the caller has to throw it.
ZOL_Exception ZOL_OracleCtlBase::sqlFailure(const ZOL_CString& sql, const ZOL_CString& output) {
    // What a shell says of a missing program.
    const bool isMissing = output.contains("sqlplus: ") &&
                           (output.contains("not found") || output.contains("Permission denied"));
    // The advice goes behind the output, so that the words of the shell stay in the message.
    const ZOL_CString advice =
        isMissing ? ZOL_NlsWrapper_getMessage(9091, "SQLPLUS_NOT_FOUND").toAscii() : "";
    return ZOL_NlsWrapper_getMessage(6243, "HVT6243E", sql.data(), ZOL_System::getHostname().data(),
                                     (output + advice).data());
}

ZOL_UserCommand ZOL_OracleCtlBase::asOwner(const ZOL_CString& command, int options) const {
    return ZOL_UserCommand::behind(mSwitchUserPrefix, command, options);
}

ZOL_CString ZOL_OracleCtlBase::answerTo(const ZOL_CString& command) const {
    ZOL_UserCommand run = asOwner(command);
    // Any exit code but 0 raises. What the login printed is told only then, and never mixed into
    // the returned output, which callers take apart.
    if (run.run() != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1220, "SYSTEM_COMMAND_NOT_SUCCESSFUL",
                                                      command.data(),
                                                      (run.loginOutput() + run.output()).data()));
    return run.output();
}

ZOL_CString ZOL_OracleCtlBase::behindPrefix(const ZOL_CString& command) const {
    // Has to come first: the index of the last character below needs a prefix that is not empty.
    if (mSwitchUserPrefix.isNull())
        return command;
    const bool hasOpenQuote = mSwitchUserPrefix[mSwitchUserPrefix.length() - 1] == '"';
    // The quoted command brings both of its quotes. Behind a prefix that ends with an open one the
    // first is cut off: su - oracle -c " and "olsnodes -s" give su - oracle -c "olsnodes -s".
    // Behind another prefix both stay.
    return mSwitchUserPrefix + ZOL_shellDoubleQuoted(command)(hasOpenQuote ? 1 : 0);
}

ZOL_OracleCtlBase::SqlOutcome ZOL_OracleCtlBase::runSql(const ZOL_CString& sql,
                                                        const SqlSession& session,
                                                        const ZOL_CString& outputFile) const {
    const auto& [kind, sid, role, lineSize, quiet] = session;
    // With /nolog sqlplus starts without logging in; the role goes into the script, which is
    // passed as input and not on the command line.
    ZOL_UserCommand sqlplus = asOwner(ZOL_sqlplusCommand(sid, quiet ? "-s /nolog" : "/nolog"));
    sqlplus.setInput(ZOL_sqlScript(kind, role, lineSize, quiet, sql));
    // Opened first: SQL that changes something must not run when its answer has no place.
    ZOL_File file;
    // Without a file name the file stays invalid, and nothing is written below. With one, its old
    // content is gone even if the SQL fails.
    if (!outputFile.isNull())
        file.take(ZOL_openOutput(outputFile, O_TRUNC), outputFile, "w");
    const int rc = sqlplus.run();
    // When the command fails without any output of its own, what the login printed is the only
    // explanation left.
    const ZOL_SqlAnswer answer = ZOL_SqlAnswer::ofScript(
        rc != 0 && sqlplus.output().isNull() ? sqlplus.loginOutput() : sqlplus.output());
    // Written before the outcome is judged, so the file holds the answer also when answerToSql
    // raises.
    if (file.isValid()) {
        file.write(answer.text());
        file.close();
    }
    return {rc == 0 && !(kind.endsAtError && tellsTheEnd(answer)), answer};
}

ZOL_SqlAnswer ZOL_OracleCtlBase::answerToSql(const ZOL_CString& sql, const SqlSession& session,
                                             const ZOL_CString& outputFile) const {
    const SqlOutcome outcome = runSql(sql, session, outputFile);
    if (!outcome.isGood)
        throw sqlFailure(sql, outcome.answer.text());
    return outcome.answer;
}
