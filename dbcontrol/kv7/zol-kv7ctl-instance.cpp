// What the tools of an instance tell about it when its owner asks.
#include <cctype>
#include <cstring>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-keptlogins.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-systemextended.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

// Names of databases and paths go on with these.
bool isPartOfName(char c) {
    return c != '\0' && (std::isalnum(static_cast<unsigned char>(c)) || std::strchr("_@#$/.-", c));
}

// The name as the text writes it, in whatever letter case; one within a longer name does not count.
ZOL_CString findName(const ZOL_CString& text, const ZOL_CString& name) {
    for (long at = text.index(name, 0, ZOL_CString::ignoreCase); at >= 0;
         at = text.index(name, at + 1, ZOL_CString::ignoreCase))
        if (!(at > 0 && isPartOfName(text[at - 1])) && !isPartOfName(text[at + name.length()]))
            return text(at, name.length());
    return "";
}

// How the user's instance is set. One word tells all of it, as a login can take long. What kv7set
// prints when it fails is no setting: with a further word behind it, it is none that counts.
struct Settings {
    explicit Settings(const ZOL_CString& user) {
        const ZOL_CString label = "KV7_PARALLEL_NTR=";
        const ZOL_CString end = " 2>/dev/null || echo failed)";
        const ZOL_CString both = ZOL_KeptLogins::expand(
            "$(kv7set KV7_WORKLOAD" + end + label + "$(kv7set KV7_PARALLEL_NTR" + end, user);
        const long middle = both.index(label);
        workload = both(0, middle).trim();
        parallel = both(middle + label.length()).trim();
    }

    ZOL_CString workload;
    ZOL_CString parallel;
};

}  // namespace

bool ZOL_KV7Ctl::isKv7Instance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    return !getDefaultInstance(user).isNull();
}

ZOL_CString ZOL_KV7Ctl::getDefaultInstance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString instance;
    ZOL_SystemExtended::getEnvForUserToTempFile("KV7INSTANCE", instance, user);
    return instance.trim();
}

bool ZOL_KV7Ctl::isActive(const ZOL_CString& user, const ZOL_CString& database) {
    return !findActiveDatabase(user, database).isNull();
}

ZOL_CString ZOL_KV7Ctl::findActiveDatabase(const ZOL_CString& user, const ZOL_CString& database) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_UserCommand list("kv7 list active databases | grep -i -e " + ZOL_shellWord(database), user);
    return isKv7Instance(user) && list.run() == 0 ? findName(list.output(), database) : "";
}

bool ZOL_KV7Ctl::isSapInstance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    return Settings(user).workload.compareTo("SAP", ZOL_CString::ignoreCase) == 0 &&
           isKv7Instance(user);
}

bool ZOL_KV7Ctl::isParallel(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString parallel = Settings(user).parallel;
    return isTrueValue(parallel) ? isKv7Instance(user)
                                 : !isFalseValue(parallel) && isSapInstance(user);
}

ZOL_CString ZOL_KV7Ctl::getSingleDatabaseOfInstance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_UserCommand list("kv7 list database directory", user, ZOL_UserCommand::LANG_C);
    ZOL_CString database;
    int found = 0;
    ZOL_CTokenizer lines(list.answer(4));
    for (ZOL_CString line = lines("\n"); !line.isNull(); line = lines("\n")) {
        const long equals = line.first('=');
        if (!line.contains("Database name") || equals < 0)
            continue;
        if (++found > 1)
            throw ZOL_MultipleDbsInInstanceException(ZOL_Exception::LOG_MESSAGE_ONLY);
        database = line(equals + 1).trim();
    }
    if (found == 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
            6622, "NO_DB_IN_INSTANCE", getDefaultInstance(user).data(), user.data()));
    return database;
}
