// The control itself, and how it runs SQL as the owner of the ASM instance.
#include "dbcontrol/oracle/zol-oracleasmctl.h"

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-oracleasmctl";

ZOL_OracleAsmCtl::Names listOf(const ZOL_SqlAnswer::Texts& texts) {
    ZOL_OracleAsmCtl::Names list;
    for (const ZOL_CString& text : texts)
        list.append(text);
    return list;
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
        const ZOL_CString name = mAsmSid.isNull() ? "(ORACLE_SID of its owner's login)" : mAsmSid;
        ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(9226, "HVT9226E", name.data()));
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
    answerToSql(sql, {ZOL_ASM_SCRIPT, mAsmSid, role, lineSize, quiet}, outputFile);
}

ZOL_OracleCtlBase::SqlSession ZOL_OracleAsmCtl::session(unsigned int lineSize) const {
    return {ZOL_ASM_SCRIPT, mAsmSid, mAsmRole, lineSize, true};
}

ZOL_SqlAnswer ZOL_OracleAsmCtl::ask(const ZOL_CString& sql, unsigned int lineSize) {
    return answerToSql(sql, session(lineSize));
}

// The answers know which question has failed.
std::vector<ZOL_SqlAnswer> ZOL_OracleAsmCtl::askTogether(
    const std::vector<ZOL_CString>& questions) {
    const std::vector<ZOL_SqlAnswer> answers =
        runSql(ZOL_sqlTogether(questions), session(600)).answer.answers(questions.size());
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
