#include "dbcontrol/zol-kv7ctl.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "sections/zol-kv7standbyprofile.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";
constexpr char LOCAL = '0';

}  // namespace

ZOL_CString ZOL_KV7Ctl::isDBAliasCataloged() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString database = findDatabaseBehind(mDBName.trim(), LOCAL);
    if (database.isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1244, "KV7_ALIAS_NOT_FOUND_IN_DB_DIRECTORY",
                                                      mDBName.data(),
                                                      ZOL_Kv7StandbyProfile::K_DB_ALIAS));
    mDBName = database;
    ZOL_TRACE(APPLICATION_MIN, "<" << mDBName << ">");
    return mDBName;
}
