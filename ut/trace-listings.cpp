// What is switched on, told in the trace or on standard output, and the status log.
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

#include "cu/format.h"
#include "cu/rc.h"
#include "cu/text.h"
#include "nls/amsgrtrv.h"
#include "ut/trace-classes.h"
#include "ut/trace.h"

namespace {

bool isOn(const TrClass& row) {
    return *row.flag != 0;
}

bool isOff(const TrClass& row) {
    return *row.flag == 0;
}

void appendName(std::string& names, const char* name) {
    if (!names.empty())
        names += ", ";
    names += name;
}

template <typename Row>
std::string allNames(const Row* table) {
    std::string names;
    for (const Row* row = table; row->name; ++row)
        appendName(names, row->name);
    return names;
}

std::string traceTarget() {
    if (traceObj->output == stderr)
        return "standard error.\n";
    if (traceObj->output == stdout)
        return "standard output.\n";
    return "file '" + traceObj->activeName + "'\n\n";
}

std::string describe(const TestClass& test) {
    const trTestType& flag = *test.flag;
    if (&flag == &TEST_INSTRUMENT) {
        std::string keywords;
        for (const IClass* row = iClasses; row->keyword; ++row)
            if (row->mask & static_cast<unsigned int>(flag.value))
                (keywords += row->keyword) += ' ';
        return formatText("%s:%.99s\n", test.name, keywords.c_str());
    }
    if (flag.value != 0)
        return formatText("%s:%d\n", test.name, flag.value);
    if (flag.text)
        return formatText("%s:%s\n", test.name, flag.text);
    return formatText("%s\n", test.name);
}

std::string listClasses(bool (*wanted)(const TrClass&)) {
    std::string list;
    for (const TrClass* row = ClassTable; row->name; ++row)
        if (wanted(*row))
            list += formatText("  %s\n", row->name);
    return list;
}

std::string listAllClasses() {
    std::string list;
    for (const TrClass* row = ClassTable; row->name; ++row) {
        list += formatText("  %-23s%s", row->name, isOn(*row) ? "ON " : "OFF");
        list += (row - ClassTable) % 2 == 0 ? "     " : "\n";
    }
    return list + '\n';
}

std::string titleOf(unsigned char kind) {
    char* text = nullptr;
    nlsprintf(text, kind == TR_STATUS_ON ? 11230 : kind == TR_STATUS_OFF ? 11231 : 11232);
    return takeText(text);
}

std::string settings() {
    return formatText(
        "  TRACEFILE:    %s\n"
        "  TRACEMAX :    %u\n"
        "  TRACESEGSIZE: %u\n"
        "  TRACE STATUS: %s\n\n",
        traceObj->configuredName.c_str(), traceObj->maxSize, traceObj->segments.size,
        traceObj->begun ? "Enabled" : "Disabled");
}

}  // namespace

int trQuery() {
    if (!trCanOutPut())
        return 0;
    trOutTSTrMessage("Current trace classes enabled: \n");
    std::string names;
    for (const TrClass* row = ClassTable; row->name; ++row)
        if (isOn(*row))
            appendName(names, row->name);
    if (names.empty()) {
        trOutTrMessage("None\n\nTracing not active.\n");
        return 0;
    }
    trOutTrMessage((names + "\n\nTracing is active to " + traceTarget()).c_str());
    return 0;
}

int trPrintEnabledTestFlags() {
    if (!trCanOutPut())
        return 0;
    trOutTSTrMessage("Current testflags enabled: \n");
    for (const TestClass* row = TestClassTable; row->name; ++row)
        if (row->flag->set)
            trOutTrMessage(describe(*row).c_str());
    return 0;
}

int trQueryTraceFlags() {
    std::printf("Trace Class Table:\n%s\n\nTrace Aggregate Table:\n", allNames(ClassTable).c_str());
    for (const TrAggrClass* row = AggrTable; row->name; ++row)
        std::printf("%s = %s\n", row->name, row->members);
    return 0;
}

int trQueryTestFlags() {
    std::printf("Test Class Table:\n%s\n", allNames(TestClassTable).c_str());
    return 0;
}

int trStatus(unsigned char kind, char* buffer) {
    if (!buffer && !trCanOutPut())
        return 0;
    std::string status = settings();
    if (kind == TR_STATUS_ON)
        status += titleOf(kind) + listClasses(isOn);
    else if (kind == TR_STATUS_OFF)
        status += titleOf(kind) + listClasses(isOff);
    else if (kind == TR_STATUS_ALL)
        status += titleOf(kind) + listAllClasses();
    if (buffer)
        std::strcpy(buffer, status.c_str());
    else
        std::fputs(status.c_str(), stdout);
    return 0;
}

int trInitializeStatusLog(const char* directory, const char* fileName, char* path) {
    if (!directory || !fileName)
        return RC_INVALID_PARM;
    if (traceObj->begun) {
        trEnable("STATUSLOG", 1);
        if (path)
            std::strcpy(path, trGetTraceFileName());
        return 0;
    }
    char* name = nullptr;
    if (asprintf(&name, "%s/%s", directory, fileName) < 0)
        return RC_NO_MEMORY;
    // A log that nobody traces into shows no places in the source.
    trEnable(trGetTraceState() ? "STATUSLOG" : "STATUSLOG -PREFIX", 1);
    trBegin(name, 0);
    if (path)
        std::strcpy(path, name);
    std::free(name);
    return 0;
}
