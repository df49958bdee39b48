// The tables of classes, aggregates and test flags, and switching them by name.
#include "ut/trace-classes.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "cu/errno-guard.h"
#include "cu/parse.h"
#include "cu/text.h"
#include "ut/trace.h"

#define DEFINE_CLASS(name) unsigned char TR_##name;
#define DEFINE_NAMED(name, flag) unsigned char flag;
TR_ALL_CLASSES(DEFINE_CLASS, DEFINE_NAMED, DEFINE_CLASS)

#define DEFINE_FLAG(name, flag) trTestType flag;
TR_ALL_TEST_FLAGS(DEFINE_FLAG)

#define CLASS_ROW(name) {#name, &TR_##name, 0},
#define NAMED_ROW(name, flag) {#name, &flag, 0},
#define COMM_ROW(name) {#name, &TR_##name, 1},
TrClass ClassTable[] = {TR_ALL_CLASSES(CLASS_ROW, NAMED_ROW, COMM_ROW){nullptr, nullptr, 0}};

#define FLAG_ROW(name, flag) {#name, &flag},
TestClass TestClassTable[] = {TR_ALL_TEST_FLAGS(FLAG_ROW){nullptr, nullptr}};

TrAggrClass AggrTable[] = {
    {"ALL_API", "API API_DETAIL"},
    {"ALL_BACK", "INCR TXN POLICY PFM PFM_DETAIL"},
    {"ALL_COMPRESS", "COMPRESS COMPRESS_DETAIL"},
    {"ALL_CACHEDB", "BACACHE CACHEDB BTREEDB BACACHEMIGR"},
    {"ALL_DEDUP", "DEDUP DEDUPDETAIL DEDUPENTER DEDUPDB FP"},
    {"ALL_FILE", "DIROPS FILEOPS FIOATTRIBS OFSFILENAME"},
    {"ALL_IMAGE",
     "IMAGE APPL API API_DETAIL DISKMAP DISKMAP_DETAIL IMAGETHREAD IMAGE_DETAIL SNAPSHOT "
     "SNAPSHOT_DETAIL SNAPSHOT_DRIVER SNAPSHOT_DRIVER_DETAIL"},
    {"ALL_JBB",
     "JBBSERVICE JBBDAEMON JBBFILEMON JBBDBACCESS JBBFSNOTIFY JBBNPCOMM JBBVERBINFO JBBDBINFO "
     "JBBCOMM JBBQUERY"},
    {"ALL_FMDB", "FMDBNPDB FMDBFSDB FMDBOBJDB FMDB"},
    {"ALL_NAS", "NAS NAS_DETAIL APPL API API_DETAIL"},
    {"KV7HW", "APPL C2C KV7 DISKMAP HCI HWVM IMAGE SBRM SNAPSHOT UTIL HDW"},
    {"KV7HW_DETAIL", "KV7HW KV7_DETAIL ALL_IMAGE HCI HCI_DETAIL LSM SESSION VERBINFO HDW_DETAIL"},
    {"ALL_PROC", "ALL_BACK ALL_FILE ALL_SESS"},
    {"ALL_SESS", "SESSION VERBINFO SESSVERB VERBADMIN VERBDETAIL C2C"},
    {"ALL_SNAPSHOT",
     "SNAPSHOT SNAPSHOT_DETAIL SNAPSHOT_DRIVER SNAPSHOT_DRIVER_DETAIL SNAPSHOT_INFO"},
    {"ALL_VSS",
     "VSS OBJENUM ALL_SNAPSHOT SBRM C2C RESTFILECOPY RESTORE UTIL HCI HCI_DETAIL GROUPS "
     "DISKMAP DISKMAP_DETAIL WIN2K KPX"},
    {"ALL_SNAPDIFF", "ONTAPAPI SNAPSHOT SNAPDIFF_INFO HDW SNAPDIFF_SESSINFO SNAPSHOT_INFO"},
    {"DEVELOP", "SERVICE -TIMESTAMP"},
    {"HYPERV", "GROUPS SNAPSHOT WMI VSS VSS_HYPERV HYPERV_GEN"},
    {"MOBILE", "DELTA ENCRYPT -TIMESTAMP"},
    {"OPTIONS", "CONFIG"},
    {"PERFORM", "CONFIG STATS"},
    {"SERVICE",
     "ALL -NLS -COMMDETAIL -COMMFULL -DIRDETAIL -MEMORY -MEMDETAIL -MAC_DETAIL "
     "-INCLEXCL_DETAIL -CLIENTTYPE -PROXY_DETAIL -EXTRC_DETAIL -DEBUG -PFM_DETAIL -VM_DETAIL "
     "-VSS_DETAIL -XATTR_DETAIL -BTREEDB -EDITOR -CACHEDB -DBPERF -EXCLUDECACHE "
     "-SMSIGNALHANDLER -FP -FPDETAIL1 -FPDETAIL2 -DEDUPENTER -DEDUPDETAIL -THREAD_DETAIL"},
    {"SCHEDULER", "SERVICE -THREAD_STATUS -PFM -PFM_DETAIL INCLEXCL_DETAIL"},
    {"SUBFILE", "DELTA DELTASTAT TXN"},
    {"SMALL",
     "SM SMLOG SMVERBOSE SMSIGNALHANDLER SMXDSM SMXDSMDETAIL SMSESS SMSCOUT SMSCOUTDETAIL "
     "SMSCOUTSEARCH SMSCOUTSEARCHDETAIL SMSCOUTSCAN SMSCOUTSCANDETAIL SMSCOUTQUERY "
     "SMSCOUTQUERYDETAIL SMSCOUTCOMM SMSCOUTCOMMDISPATCHER SMSCOUTCOMMCALLER SMSCOUTCOMMSOAP "
     "SMSCOUTHASHTABLE SMSCOUTHASHTABLEDETAIL SMRECONCILE SMRECONCILEDETAIL SMMULTISERVER "
     "SMEXTHSM SMEXCEPTION SMAUTOMIG SMAUTOMIGDETAIL SMFSTABLE SMFSTABLEDETAIL"},
    {"VM",
     "VMBACK VMDATA VMDEV VMGEN VMGRP VMRESTINST VMRESTFILE MINITHREADMGR VMOVF VMREST VMSCAN "
     "VMVCB VMVDDK VMVI VMRQVVSS VCLOUD PID TID IOMON"},
    {nullptr, nullptr},
};

IClass iClasses[] = {
    {"Client detail", "DETAIL", 1, 1, 34},
    {"API", "API", 2, 35, 45},
    {"DB Operations", "DBOPS", 4, 46, 50},
    {nullptr, nullptr, 0, 0, 0},
};

namespace {

// One character less than a quoted token can have.
constexpr std::size_t NAME_SIZE = MAX_TOKEN;

template <typename Row>
Row* findRow(const char* name, Row* table) {
    while (table->name && std::strcmp(table->name, name) != 0)
        ++table;
    return table->name ? table : nullptr;
}

void switchAll(TrClass* table, unsigned char value) {
    for (TrClass* row = table; row->name; ++row)
        if (row->flag != &TR_TIMESTAMP && row->flag != &TR_PREFIX)
            *row->flag = value;
}

bool tracesCommunication(const TrClass* table) {
    for (const TrClass* row = table; row->name; ++row)
        if (row->communication && *row->flag)
            return true;
    return false;
}

// Reads what stands behind the colon of a test flag: a number, or a text in double quotes.
bool readValue(const char* given, int& number, char* text) {
    if (*given == '"')
        return GetQuotedToken(given, text) == 0;
    char* end = nullptr;
    const long value = StrToL(given, &end, 10);
    number = static_cast<int>(value);
    return end != given && *end == '\0' && number == value;
}

void setFlag(trTestType& flag, int number, const char* text) {
    std::free(flag.text);
    flag = {1, number, *text ? StrDup(text) : nullptr};
}

// What one flag implies for others.
void adjustFlags() {
    if (!TEST_DISABLECONSISTENTRC.set)
        return;
    TEST_IGNOREPRESCHEDULECMD.set = 1;
    TEST_IGNOREPOSTSCHEDULECMD.set = 1;
    TEST_SHOWALLCONSISTENTRC.set = 0;
}

bool processTestFlag(char* name, TestClass* table) {
    int number = 0;
    char text[MAX_TOKEN + 1] = "";
    char* const colon = std::strchr(name, ':');
    if (colon)
        *colon = '\0';
    StrUpper7Bit(name);
    if (colon) {
        const TestClass* const known = FindSimple(name, TestClassTable);
        if (!known || (known->flag != &TEST_INSTRUMENT && !readValue(colon + 1, number, text)))
            return false;
    }
    if (std::strcmp(name, "ALL") == 0) {
        for (const TestClass* row = table; row->name; ++row)
            setFlag(*row->flag, number, text);
        return true;
    }
    const TestClass* const row = FindSimple(name, table);
    if (!row)
        return false;
    setFlag(*row->flag, number, text);
    if (table == TestClassTable)
        adjustFlags();
    return true;
}

}  // namespace

const TrAggrClass* FindAggregate(const char* name, const TrAggrClass* table) {
    return findRow(name, table);
}

TrClass* FindSimple(const char* name, TrClass* table) {
    return findRow(name, table);
}

TestClass* FindSimple(const char* name, TestClass* table) {
    return findRow(name, table);
}

int ResolveName(const char* text, int on, int quiet, TrClass* table, TrAggrClass* aggregates) {
    char token[NAME_SIZE];
    for (GetToken(text, token, sizeof token); *token; GetToken(text, token, sizeof token)) {
        StrUpper7Bit(token);
        const bool negated = *token == '-';
        const char* const name = negated ? token + 1 : token;
        const unsigned char value = on && !negated;
        if (std::strcmp(name, "ALL") == 0) {
            switchAll(table, value);
        } else if (const TrAggrClass* const aggregate = FindAggregate(name, aggregates)) {
            if (ResolveName(aggregate->members, value, quiet, table, aggregates) != 0)
                return -1;
        } else if (const TrClass* const row = FindSimple(name, table)) {
            *row->flag = value;
        } else {
            if (!quiet)
                std::printf("Invalid trace flag: %s\n", name);
            return -1;
        }
    }
    return 0;
}

int trEnable(const char* classes, int quiet) {
    return trEnable(classes, quiet, ClassTable, AggrTable);
}

int trEnable(const char* classes, int quiet, TrClass* table, TrAggrClass* aggregates) {
    const ErrnoGuard keepErrno;
    if (traceObj->firstEnablePending) {
        TR_PREFIX = TR_TIMESTAMP = 1;
        traceObj->firstEnablePending = false;
    }
    const int rc = ResolveName(classes, 1, quiet, table, aggregates);
    traceObj->commTracing = tracesCommunication(table);
    traceObj->tracingOn = true;
    return rc;
}

int trProcTestFlags(const char* flags) {
    return trProcTestFlags(flags, TestClassTable);
}

int trProcTestFlags(const char* flags, TestClass* table) {
    char token[NAME_SIZE];
    for (GetToken(flags, token, sizeof token); *token; GetToken(flags, token, sizeof token))
        if (!processTestFlag(token, table))
            return -1;
    return 0;
}
