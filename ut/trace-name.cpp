// The name of the trace's output.
#include <cstring>
#include <string>

#include "cu/parse.h"
#include "cu/rc.h"
#include "cu/text.h"
#include "nls/amsgrtrv.h"
#include "unx/psfile.h"
#include "ut/trace-output.h"
#include "ut/trace.h"

namespace {

constexpr std::size_t LONGEST_PATH = 4096;

bool isValidName(const char* name) {
    return name && *name && std::strlen(name) <= LONGEST_PATH;
}

bool isStreamName(const char* name) {
    return StriCmp(name, "STDOUT") == 0 || StriCmp(name, "STDERR") == 0 ||
           StriCmp(name, "CONSOLE") == 0;
}

// Without its quotes; empty when they are malformed.
std::string unquote(const char* name) {
    if (*name != '"' && *name != '\'')
        return name;
    char token[MAX_TOKEN + 1];
    GetQuotedToken(name, token);
    return token;
}

std::string completePath(const std::string& name) {
    char path[2 * LONGEST_PATH + 2] = "";
    psBuildCurrentPath(path, name.c_str());
    return *path ? path : name;
}

void reportLink(const char* path, const char* target, bool deleted) {
    nlprintf(1193, path);
    if (deleted)
        nlprintf(1190, path, target);
    else
        nlprintf(1191, path);
}

}  // namespace

void nameActiveFile() {
    traceObj->activeName = traceObj->configuredName;
    if (traceObj->segments.count > 1)
        traceObj->activeName += '.' + std::to_string(traceObj->segments.current);
}

int trSetTraceFileNameNoLink(const char* name) {
    const std::string given = isValidName(name) ? unquote(name) : "";
    if (given.empty()) {
        tellUser("Invalid trace file name");
        return -1;
    }
    if (isStreamName(given.c_str())) {
        traceObj->activeName = given;
        return 0;
    }
    if (traceObj->configuredName.empty())
        traceObj->configuredName = completePath(given);
    nameActiveFile();
    return 0;
}

int trSetTraceFileName(const char* name) {
    if (!isValidName(name)) {
        nlprintf(1824);
        return -1;
    }
    if (!traceObj->activeName.empty())
        return 0;
    const TraceLock lock;
    if (isStreamName(name)) {
        traceObj->activeName = name;
        return 0;
    }
    const std::string path = completePath(name);
    char target[LONGEST_PATH + 1] = "";
    const int rc = psIsFileSymLink(path.c_str(), target);
    if (rc == RC_NOT_FOUND) {
        traceObj->activeName = path;
        return 0;
    }
    // Whatever else could not be read as a link may be a file: it stays.
    reportLink(path.c_str(), target, rc == 0 && psDeleteSymLink(path.c_str()) == 0);
    return RC_SYMBOLIC_LINK;
}

const char* trGetTraceFileName() {
    return traceObj->activeName.c_str();
}
