// The control itself, and how it runs SQL as the owner of the ASM instance.
#include "dbcontrol/oracle/zol-oracleasmctl.h"

#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-lentfile.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-temporaryfile.h"

namespace {

constexpr char SOURCE[] = "zol-oracleasmctl";

// The user of a prefix like "/bin/su - grid -c ", who may stand in quotes.
ZOL_CString userOf(const ZOL_CString& prefix) {
    const ZOL_SqlAnswer::Texts words = ZOL_SqlAnswer::wordsOf(prefix);
    const bool isSu = words.size() == 4 && words[0] == "/bin/su" && words[1] == "-";
    return isSu ? words[2].strip(ZOL_CString::both, '\'') : ZOL_CString();
}

void lend(const ZOL_LentFile& file, const ZOL_CString& user) {
    if (user.isNull())
        file.giveToEverybody();
    else
        file.giveTo(user);
}

ZOL_OracleAsmCtl::Names listOf(const ZOL_SqlAnswer::Texts& texts) {
    ZOL_OracleAsmCtl::Names list;
    for (const ZOL_CString& text : texts)
        list.append(text);
    return list;
}

// An SQL error ends sqlplus with its code modulo 256, and that may be 0.
bool tellsFailure(const ZOL_SqlAnswer& answer) {
    return answer.text().index("ERROR at line ", 0, ZOL_CString::ignoreCase) >= 0 ||
           answer.hasLineBeginning("SP2-0640: Not connected");
}

}  // namespace

ZOL_OracleAsmCtl::ZOL_OracleAsmCtl(const ZOL_CString& switchUserPrefix, const ZOL_CString& asmSid,
                                   const ZOL_CString& asmRole)
    : ZOL_OracleCtlBase(switchUserPrefix), mAsmSid(asmSid), mAsmRole(asmRole) {
    initAsmInstance();
}

ZOL_OracleAsmCtl& ZOL_OracleAsmCtl::operator=(const ZOL_OracleAsmCtl& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

void ZOL_OracleAsmCtl::initAsmInstance() {
    ZOL_OPERATION(APPLICATION_MIN);
    try {
        const std::vector<ZOL_SqlAnswer> answers =
            askTogether({STATUS_QUERY, VERSION_QUERY, GROUP_NUMBERS_QUERY});
        takeVersion(answers[1]);
        takeGroupNumbers(answers[2]);
    } catch (const ZOL_Exception&) {
        ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(9226, "HVT9226E", mAsmSid.data()));
        throw;
    }
}

void ZOL_OracleAsmCtl::checkInstanceAvailability() {
    ask(STATUS_QUERY, 120);
    ZOL_TRACE(APPLICATION_MIN, "Instance is available");
}

void ZOL_OracleAsmCtl::asmIssueSQLCmd(const ZOL_CString& sql, const ZOL_CString& outputFile,
                                      unsigned int lineSize, bool unused) {
    dbIssueSQLCmd(sql, outputFile, lineSize, true, unused, mAsmRole);
}

void ZOL_OracleAsmCtl::dbIssueSQLCmd(const ZOL_CString& sql, const ZOL_CString& outputFile,
                                     unsigned int lineSize, bool quiet, bool,
                                     const ZOL_CString& role) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "dbIssueSQLCmd: '" << sql << "'");
    ZOL_TemporaryFile script;
    ZOL_TRACE(APPLICATION_MIN, "sql file : " << script.getFileName());
    script.write(ZOL_sqlScript(ZOL_ASM_SCRIPT, role, lineSize, quiet, sql));
    script.close();
    ZOL_File::changeMode(0644, script.getFileName());
    ZOL_DefaultTrace::addFileToTrace(script.getFileName());

    // What the login prints stays out of the answer.
    const ZOL_CString command = behindPrefix(
        ZOL_sqlplusCommand(mAsmSid, quiet ? "-s /nolog" : "/nolog") + " <" +
        ZOL_shellWord(script.getFileName()) + " > " + ZOL_shellWord(outputFile) + " 2>&1 ");
    ZOL_CString loginOutput;
    int rc;
    {
        const ZOL_UidGuard guard = uidForPrefix();
        const ZOL_LentFile output(outputFile);
        lend(output, userOf(mSwitchUserPrefix));
        rc = ZOL_System::executeCommandLine(command + " 2>&1", loginOutput);
        output.requireRoom();
        output.takeBack();
    }
    ZOL_TRACE(APPLICATION_MIN, "rc = " << rc);
    ZOL_DefaultTrace::addFileToTrace(outputFile);
    const ZOL_SqlAnswer answer = ZOL_SqlAnswer::ofFile(outputFile);
    if (rc != 0 || tellsFailure(answer))
        throw sqlFailure(sql, answer.text().isNull() ? loginOutput : answer.text());
}

ZOL_SqlAnswer ZOL_OracleAsmCtl::ask(const ZOL_CString& sql, unsigned int lineSize) {
    ZOL_TemporaryFile output;
    output.close();
    asmIssueSQLCmd(sql, output.getFileName(), lineSize, true);
    return ZOL_SqlAnswer::ofFile(output.getFileName());
}

std::vector<ZOL_SqlAnswer> ZOL_OracleAsmCtl::askTogether(
    const std::vector<ZOL_CString>& questions) {
    ZOL_TemporaryFile output;
    output.close();
    const auto told = [&output] { return ZOL_SqlAnswer::ofFile(output.getFileName()); };
    try {
        asmIssueSQLCmd(ZOL_sqlTogether(questions), output.getFileName(), 600, true);
    } catch (const ZOL_Exception&) {
        // The answers know which question has failed.
        if (told().text().isNull())
            throw;
    }
    const std::vector<ZOL_SqlAnswer> answers = told().answers(questions.size());
    for (size_t i = 0; i < answers.size(); ++i)
        if (answers[i].tellsError())
            throw sqlFailure(questions[i], answers[i].text());
    return answers;
}

ZOL_OracleAsmCtl::Names ZOL_OracleAsmCtl::askForWords(const ZOL_CString& sql,
                                                      unsigned int lineSize) {
    return listOf(ask(sql, lineSize).words());
}

ZOL_OracleAsmCtl::Names ZOL_OracleAsmCtl::askForLines(const ZOL_CString& sql,
                                                      unsigned int lineSize) {
    return listOf(ask(sql, lineSize).values());
}
