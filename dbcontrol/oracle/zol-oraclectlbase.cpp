#include "dbcontrol/oracle/zol-oraclectlbase.h"

#include <array>

#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-temporaryfile.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectlbase";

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
    return ZOL_OnlyPointer<ZOL_Version>(mVersion->clone());
}

void ZOL_OracleCtlBase::initOracleVersion(const ZOL_CString& role) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TemporaryFile output;
    output.close();
    dbIssueSQLCmd(VERSION_QUERY, output.getFileName(), VERSION_LINE_SIZE, true, true, role);
    takeVersion(ZOL_SqlAnswer::ofFile(output.getFileName()));
}

// Parts that are missing or no numbers count as 0.
void ZOL_OracleCtlBase::takeVersion(const ZOL_SqlAnswer& answer) {
    const ZOL_CString text = answer.lastWordOfFirstLine();
    ZOL_CTokenizer parts(text);
    std::array<unsigned short, 4> numbers = {};
    for (unsigned short& number : numbers)
        number = ZOL_System::atoUINT64(parts(".").data(), 10);
    const auto [version, release, modification, fix] = numbers;
    mVersion = new ZOL_Version(L"Oracle", version, release, modification, fix);
    ZOL_TRACE(APPLICATION_MIN, "extracted Version is=" << version << " rel=" << release << " mod="
                                                       << modification << " fix=" << fix);
}

ZOL_Exception ZOL_OracleCtlBase::sqlFailure(const ZOL_CString& sql, const ZOL_CString& output) {
    return ZOL_NlsWrapper_getMessage(6243, "HVT6243E", sql.data(), ZOL_System::getHostname().data(),
                                     output.data());
}

ZOL_UidGuard ZOL_OracleCtlBase::uidForPrefix() {
    if (ZOL_System::geteuid() == 0)
        return ZOL_UidGuard::root();
    return ZOL_UidGuard::effective(ZOL_System::getuid() == 0 ? 0 : ZOL_System::geteuid());
}

ZOL_CString ZOL_OracleCtlBase::behindPrefix(const ZOL_CString& command) const {
    if (mSwitchUserPrefix.isNull())
        return command;
    const bool hasOpenQuote = mSwitchUserPrefix[mSwitchUserPrefix.length() - 1] == '"';
    return mSwitchUserPrefix + ZOL_shellDoubleQuoted(command)(hasOpenQuote ? 1 : 0);
}

ZOL_CString ZOL_OracleCtlBase::runPrefixed(const ZOL_CString& line) {
    const ZOL_UidGuard guard = uidForPrefix();
    ZOL_CString output;
    ZOL_System::executeSysCommandEvaluateRc(line, output, "", true);
    return output;
}
