#include <cstdio>
#include <string>

#include "run/zol-checkercmdline.h"

namespace {

struct Option {
    const char* syntax;
    const char* description;
    const char* secondLine = nullptr;
};

constexpr Option OPTIONS[] = {
    {"-f <function>", "Function to execute"},
    {"-u <user>", "Database user"},
    {"-l <log file>", "Full path of log file"},
    {"[ -d <database name> ]", "Name of the database"},
    {"[ -s <storage IP> ]", "IP / hostname of the storage box"},
    {"[ -a <start time in seconds> ]", "Start time (UTC) of prerequisite checker run"},
    {"[ -p <storage port> ]", "Management port of the storage box"},
    {"[-t ]", "Turn trace on."},
    {"[-x ] <trace file>", "Trace file for recursive calls - can be empty"},
    {"[-y ]", "Is recursive call."},
    {"[-i <message id>]", "Numeric message id, required for function get_message"},
    {"[-R <rman connection string>]", "<catalogDBUser>/<password>@<catalogDB_SID>"},
    {"[-g <asm-user>@<asm-instance>]",
     "The OS-user with SYSASM privileges and name of ASM-instance", "Defaults to grid@+ASM"},
    {"[-h ]", "Display help."},
};

std::string line(int indentation, const char* text) {
    return std::string(indentation, ' ') + text + '\n';
}

}  // namespace

void ZOL_CheckerCmdline::printUsage() {
    std::string text = std::string("Usage: ") + mExecutable.data() + "\n\n";
    for (const Option& option : OPTIONS) {
        text += line(15, option.syntax) + line(20, option.description);
        if (option.secondLine)
            text += line(20, option.secondLine);
        text += '\n';
    }
    text += "where:\n<function> ";
    for (const ZOL_CString* name = FUNCTION_NAME; !name->isNull(); ++name)
        text.append(name == FUNCTION_NAME ? "" : "|").append(name->data());
    text += "\n\n";
    std::fputs(text.c_str(), stdout);
}
