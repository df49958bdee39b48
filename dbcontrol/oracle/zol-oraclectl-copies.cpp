// Copies of the control and parameter files that the database writes itself, and whole scripts of
// the caller's.
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-shellword.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

}  // namespace

// An old file must not pass for the new one.
bool ZOL_OracleCtl::createFile(const ZOL_CString& file, const std::function<void()>& work) const {
    const ZOL_UidGuard owner = uidOfOwner();
    if (ZOL_File::exists(file, ZOL_File::TYPE_FILE))
        ZOL_File::removeFile(file);
    work();
    return ZOL_File::exists(file, ZOL_File::TYPE_FILE);
}

void ZOL_OracleCtl::dbBackupControlFileUsingSQL(const ZOL_CString& copy) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString sql = "alter database backup controlfile to " + ZOL_sqlLiteral(copy) + ";";
    ZOL_CString output;
    if (!createFile(copy, [&] { output = run(sql).text(); }))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6211, "HVT6211E", output.data()));
}

void ZOL_OracleCtl::dbBackupControlFileToTrace(const ZOL_CString& script) {
    ZOL_OPERATION(APPLICATION_MIN);
    run("alter database backup controlfile to trace as " + ZOL_sqlLiteral(script) + " resetlogs");
}

// Only isUsingSPFile tells whether there is one to copy.
void ZOL_OracleCtl::createSPFileCopy(const ZOL_CString& parameterFile) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mSPFileName.isNull() || mSPFileName == "unknown")
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    const ZOL_CString sql = "create pfile = " + ZOL_sqlLiteral(parameterFile) + " from spfile";
    ZOL_CString output;
    if (!createFile(parameterFile, [&] { output = run(sql).text(); }))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6240, "HVT6240E", output.data()));
}

ZOL_CString ZOL_OracleCtl::runScript(const ZOL_CString& script) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "runScript: " << script);
    mDbExpectedMode = "";
    {
        const ZOL_UidGuard owner = uidOfOwner();
        ZOL_DefaultTrace::addFileToTrace(script);
    }
    ZOL_UserCommand sqlplus = asOwner("exec <" + ZOL_shellWord(script) + "\n{ printf %s " +
                                      ZOL_shellQuoted(ZOL_sqlBeginning()) + "; cat; } | " +
                                      ZOL_sqlplusCommand(mOracleSid, "-s / as sysdba"));
    const int rc = sqlplus.run();
    const ZOL_CString answer = ZOL_SqlAnswer::ofScript(sqlplus.output()).text();
    if (rc != 0)
        throw sqlFailure(script, answer);
    return answer;
}
