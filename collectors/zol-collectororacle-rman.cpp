// What the recovery catalog knows. Its password reaches RMAN on standard input only, and what a
// message or the trace tells of RMAN's output has lost it.
#include "collectors/zol-collectororacle.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "library/system/zol-usercommand.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-collectororacle";

// The connect string USER/PASSWORD@DATABASE. RMAN's own quotes around the password are optional.
struct Catalog {
    explicit Catalog(const ZOL_CString& connectString) {
        const long slash = connectString.first('/');
        const long at = connectString.last('@');
        if (slash <= 0 || at < slash)
            refuse();
        user = connectString(0, slash);
        password = connectString(slash + 1, at - slash - 1);
        if (password.length() >= 2 && password[0] == '"' && password[password.length() - 1] == '"')
            password = password(1, password.length() - 2);
        database = connectString(at + 1);
    }

    // A part that cannot be used is not told: of a string in wrong order it may be the password.
    ZOL_CString connectCommand() const {
        try {
            return ZOL_rmanConnectCatalog(user, password, database);
        } catch (const ZOL_IllegalParameterException&) {
            refuse();
        }
    }

    ZOL_CString withoutPassword(const ZOL_CString& text) const {
        return password.isNull() ? text : text.replaceAll(password, "***");
    }

    [[noreturn]] static void refuse() {
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9090, "CATALOG_WITHOUT_PARTS"));
    }

    ZOL_CString user;
    ZOL_CString password;
    ZOL_CString database;
};

}  // namespace

ZOL_CString ZOL_CollectorOracle::runRmanScript(const ZOL_CString& script) {
    ZOL_OPERATION(APPLICATION_MIN);
    const Catalog catalog(getParams()->getRmanConnectionString());
    ZOL_TRACE(APPLICATION_MIN, "rman target / msgno, with the catalog ***/***@***");
    ZOL_UserCommand rman(
        ZOL_onInstance(mSid) + "rman target / msgno", mUser,
        ZOL_UserCommand::LANG_C | ZOL_UserCommand::SECRET | ZOL_UserCommand::SECRET_OUTPUT);
    rman.setInput(catalog.connectCommand() + "\n" + script);
    const int returnCode = rman.run();
    const ZOL_CString told = catalog.withoutPassword(rman.output());
    ZOL_TRACE(APPLICATION_MIN, "rc = " << returnCode << ", output: " << told);
    if (returnCode != 0)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(859, "PREINSTALL_CATALOG_CONECTION_FAILED", told.data(),
                                      catalog.withoutPassword(rman.loginOutput()).data()));
    return rman.output();
}

// RMAN-06249: 1  2  ORCL  1234567890  CURRENT  1  01-JAN-20
void ZOL_CollectorOracle::getRmanIncarnation(Incarnations& incarnations) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString output = runRmanScript("list incarnation;");
    unsigned long count = 0;
    for (const ZOL_CString& line : ZOL_SqlAnswer(output).lines()) {
        if (line.index(ZOL_RmanIncarnationLine::rmanIncarnationMessage) != 0)
            continue;
        // The time at the end may hold more colons.
        ZOL_SqlAnswer::Texts columns = ZOL_SqlAnswer::wordsOf(line(line.first(':') + 1));
        columns.resize(5);
        ZOL_RmanIncarnationLine incarnation;
        incarnation.setDbName(columns[2]);
        incarnation.setDbId(columns[3]);
        incarnation.setStatus(columns[4]);
        incarnations.insert(ZOL_System::toCString(count++), incarnation);
    }
}
