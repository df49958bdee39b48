// The names under which the common layer traces, and the switches that alter it for service.
//
// A trace class is a one-byte flag that code tests before it traces: TR_ERROR for the class ERROR.
// An aggregate switches several classes by one name. A test flag, such as TEST_MEMPOOLSIZE, can
// carry a number or a text.
#pragma once

// Every trace class in the order of the class table. A plain one has the flag TR_ and its
// name, a named one a flag with a name of its own; comm marks those that trace communication.
// clang-format off
#define TR_ALL_CLASSES(plain, named, comm) \
    plain(ERROR) plain(ACTIVEDIR) plain(ADMIN) plain(CLIENTTYPE) comm(COMM) comm(COMMDETAIL) \
    comm(COMMFULL) plain(CONFIG) plain(DEBUG) plain(DIROPS) plain(FDB) plain(EXCLUDECACHE) \
    plain(FILEOPS) plain(GENERAL) plain(FILELINK) plain(INCR) plain(MEMORY) plain(PROXY) \
    plain(PROXY_DETAIL) plain(SESSION) plain(TXN) plain(NLS) plain(COMPRESS) \
    named(COMPRESS_DETAIL, TR_COMPRESSDETAIL) plain(FS) plain(ENTER) plain(MESSAGES) \
    plain(TRUSTED) plain(MEMDETAIL) plain(AUDIT) plain(AUDIT_LIST) plain(SMSDEBUG) \
    plain(SMS_DETAIL) plain(POLICY) plain(API) plain(VERBADMIN) plain(VERBINFO) plain(TIMESTAMP) \
    plain(PREFIX) plain(SESSVERB) plain(FIOATTRIBS) plain(EXIT) plain(SM) plain(SMVERBOSE) \
    plain(NTREGISTRY) plain(DIRDETAIL) plain(PID) plain(FSPS) plain(TEST) plain(STATS) \
    plain(CONFIRM) plain(EVENT) plain(SMLOG) plain(DMI) plain(DOMAIN) plain(THREAD) \
    plain(THREAD_DETAIL) plain(THREAD_STATUS) plain(MUTEXLOCK) plain(EVENTLOG) plain(TID) \
    plain(DFS) plain(API_DETAIL) plain(WIN2K) plain(VSS) plain(VSS_DETAIL) plain(VSS_HYPERV) \
    plain(VSS_ASR) plain(OBJENUM) named(OFSFILENAME, TR_OFS_FILE_NAME) \
    named(LOGREPLACEONREBOOT, TR_REPLACEONREBOOT) plain(IMAGE) plain(APPL) plain(PVR) \
    plain(PVRBUF) plain(PVRDEV) plain(QUERY) plain(PERFMON) plain(PERFMON_DETAIL) plain(PFM) \
    plain(PFM_DETAIL) comm(DELTA) comm(DELTASTAT) plain(ENCRYPT) plain(ENCRYPTDETAIL) plain(ACL) \
    plain(PSTAPE) plain(RECOV) plain(IMAGE_DETAIL) named(IMAGETHREAD, TR_IMAGE_THREAD) \
    plain(SDB) plain(VERBDETAIL) plain(UNICODE) plain(CADSCHED) plain(RESTORE) plain(PASSWORD) \
    plain(SYSTEMOBJECT) named(JBBSERVICE, TR_JBBSVC) named(JBBDAEMON, TR_JBBD) plain(JBBCOMM) \
    plain(JBBFIFO) plain(JBBFILEMON) plain(JBBFILEMONCSV) plain(JBBFSNOTIFY) plain(JBBDBACCESS) \
    plain(JBBDBINSERTS) plain(JBBDBDELETES) plain(JBBQUERY) plain(JBBNPCOMM) plain(JBBVERBINFO) \
    plain(JBBDBINFO) plain(JOURNAL) plain(NAS) plain(NAS_DETAIL) plain(MAC_DETAIL) \
    plain(DISKMAP) plain(DISKMAP_DETAIL) plain(INCLEXCL) plain(INCLEXCL_DETAIL) \
    plain(INSTRUMENT) named(INSTRUMENT_CLIENT_DETAIL, TR_INSTR_CLIENT_DETAIL) plain(IOMON) \
    plain(IOMON_DETAIL) plain(EXTRC) plain(EXTRC_DETAIL) plain(COMGUI) plain(SNAPSHOT) \
    plain(SNAPSHOT_DETAIL) plain(SNAPSHOT_DRIVER) plain(SNAPSHOT_DRIVER_DETAIL) \
    plain(SNAPSHOT_INFO) plain(MEMLEAK) plain(GROUPS) plain(SCHED) plain(CLUSTER) \
    plain(NODEACCESS) named(NAMEDPIPES, TR_NPCOMM) plain(FIFO) plain(DOM) plain(DOM_DETAIL) \
    plain(KV7) plain(KV7_DETAIL) plain(KV7_LOG) plain(HCI) plain(HCI_DETAIL) plain(HDW) \
    plain(HDW_DETAIL) plain(HWVM) plain(UTIL) plain(C2C) plain(SBRM) plain(LSM) plain(XATTR) \
    plain(XATTR_DETAIL) named(RESTFILECOPY, TR_REST_FILE_COPY) named(STATUSLOG, TR_STATUS_LOG) \
    plain(CACHEDB) plain(BACACHE) plain(BACACHEMIGR) plain(DBPERF) plain(DBSTATS) plain(BTREEDB) \
    plain(SMWIN) plain(EDITOR) plain(SMSCOUT) plain(SMSCOUTDETAIL) plain(SMSCOUTSEARCH) \
    plain(SMSCOUTSEARCHDETAIL) plain(SMSCOUTSCAN) plain(SMSCOUTSCANDETAIL) plain(SMSCOUTQUERY) \
    plain(SMSCOUTQUERYDETAIL) plain(SMSCOUTCOMM) plain(SMSCOUTCOMMDISPATCHER) \
    plain(SMSCOUTCOMMCALLER) plain(SMSCOUTCOMMSOAP) plain(SMSCOUTHASHTABLE) \
    plain(SMSCOUTHASHTABLEDETAIL) plain(SMSESS) plain(SMSIGNALHANDLER) plain(SMSYNCFILEDELETION) \
    plain(SMRECALL) plain(SMRECALLDETAIL) plain(SMRECONCILE) plain(SMRECONCILEDETAIL) \
    plain(SMMULTISERVER) plain(SMEXTHSM) plain(SMEXCEPTION) plain(SMAUTOMIG) \
    plain(SMAUTOMIGDETAIL) plain(SMXDSM) plain(SMXDSMDETAIL) named(QUERYSTATS, TR_BAQSTATS) \
    plain(SMFSTABLE) plain(SMFSTABLEDETAIL) plain(SMFIO) plain(SMFIOFCNTL) plain(KPX) \
    plain(SNAPDIFFDB) plain(SNAPDIFFDUMPNAME) named(FMDBNPDB, TR_FMDB_NPDB) \
    named(FMDBFSDB, TR_FMDB_FSDB) named(FMDBOBJDB, TR_FMDB_OBJDB) plain(DEDUP) plain(DEDUPENTER) \
    plain(DEDUPDB) plain(DEDUPDETAIL) plain(DIGEST) plain(FP) plain(FPDETAIL1) plain(FPDETAIL2) \
    plain(FMDB) plain(VMBACK) plain(VMDATA) plain(VMDEV) plain(VMEXTENT) plain(VMGEN) \
    plain(VMGRP) plain(VMOVF) plain(VMREST) plain(VMRESTFILE) plain(VMRESTINST) plain(VMSCAN) \
    plain(VMVCB) plain(VMVDDK) plain(VMRQVVSS) plain(VCLOUD) plain(VMVI) plain(VM_DETAIL) \
    plain(HYPERV_GEN) plain(WMI) plain(SNAPDIFF_INFO) plain(SNAPDIFF_SESSINFO) plain(ONTAPAPI) \
    plain(BUFFERMGR) plain(APISESSPOOL) plain(MINITHREADMGR) plain(MINITHREADMGRDETAIL)
// clang-format on

#define DECLARE_CLASS(name) extern unsigned char TR_##name;
#define DECLARE_NAMED(name, flag) extern unsigned char flag;
TR_ALL_CLASSES(DECLARE_CLASS, DECLARE_NAMED, DECLARE_CLASS)
#undef DECLARE_CLASS
#undef DECLARE_NAMED

struct trTestType {
    unsigned char set;
    int value;
    char* text;  // owned; null when none was given
};

// Every test flag in the order of its table: the name by which it is set, and its variable.
// clang-format off
#define TR_ALL_TEST_FLAGS(flag) \
    flag(MEMPOOLSIMPLESEARCH, TEST_MEMPOOLSIMPLESEARCH) \
    flag(MEMPOOLSIZE, TEST_MEMPOOLSIZE) \
    flag(DISABLEDIAGLOGMSGS, TEST_DISABLE_DIAG_LOGMSGS) \
    flag(CLCTIMESTAMP, TEST_CLC_TIMESTAMP) \
    flag(INSTRUMENT, TEST_INSTRUMENT) \
    flag(DISABLECONSISTENTRC, TEST_DISABLECONSISTENTRC) \
    flag(IGNOREPRESCHEDULECMD, TEST_IGNOREPRESCHEDULECMD) \
    flag(IGNOREPOSTSCHEDULECMD, TEST_IGNOREPOSTSCHEDULECMD) \
    flag(SHOWALLCONSISTENTRC, TEST_SHOWALLCONSISTENTRC) \
    flag(AUDITLOGRC, TEST_AUDITLOGRC) \
    flag(CONTINUEWITHUNKNOWNRC, TEST_CONTINUEWITHUNKNOWNRC) \
    flag(UNIX_OLD_PSFILEENUMENTRIES, TEST_UNIX_OLD_PSFILEENUMENTRIES) \
    flag(ANSIDISPLAY, TEST_ANSIDISPLAY) \
    flag(ANSIINPUT, TEST_ANSIINPUT) \
    flag(ANSINLSREPOS, TEST_ANSINLSREPOS) \
    flag(OEMDISPLAY, TEST_OEMDISPLAY) \
    flag(OEMLOGMSGS, TEST_OEMLOGMSGS)
// clang-format on

#define DECLARE_FLAG(name, flag) extern trTestType flag;
TR_ALL_TEST_FLAGS(DECLARE_FLAG)
#undef DECLARE_FLAG

// Rows of the tables; a row with a null name ends each.
struct TrClass {
    const char* name;
    unsigned char* flag;
    int communication;
};

struct TrAggrClass {
    const char* name;
    const char* members;  // classes and aggregates; a leading "-" switches one off
};

struct TestClass {
    const char* name;
    trTestType* flag;
};

// Instrumentation classes, chosen by the mask in TEST_INSTRUMENT.
struct IClass {
    const char* description;
    const char* keyword;
    unsigned int mask;
    int first;
    int last;
};

extern TrClass ClassTable[];
extern TrAggrClass AggrTable[];
extern TestClass TestClassTable[];
extern IClass iClasses[];

// The call sites' view of the flags: Trace[TR_NLS] is 1 or 0, trTestVec[TEST_ANSIINPUT] the record.
struct trTab {
    int operator[](unsigned char& flag) const { return flag != 0; }
};

struct testTab {
    trTestType& operator[](trTestType& flag) const { return flag; }
};

constexpr trTab Trace;
constexpr testTab trTestVec;

// Switches classes by name: "SERVICE -COMM". -1 for an unknown name, which is told on standard
// output unless quiet; what stood before it keeps its effect.
int trEnable(const char* classes, int quiet);
int trEnable(const char* classes, int quiet, TrClass* table, TrAggrClass* aggregates);
// Sets test flags: "MEMPOOLSIZE:1000 CLCTIMESTAMP". -1 for a malformed or unknown entry.
int trProcTestFlags(const char* flags);
int trProcTestFlags(const char* flags, TestClass* table);

// Listings: the enabled classes and the set test flags go into the trace, the tables to standard
// output.
int trQuery();
int trPrintEnabledTestFlags();
int trQueryTraceFlags();
int trQueryTestFlags();

enum trStatus_t : unsigned char { TR_STATUS_ON = 101, TR_STATUS_OFF = 102, TR_STATUS_ALL = 103 };
int trStatus(unsigned char kind, char* buffer);

int trInitializeStatusLog(const char* directory, const char* fileName, char* path);

// The steps of trEnable and trProcTestFlags. The first two give the table's row, or null.
const TrAggrClass* FindAggregate(const char* name, const TrAggrClass* table);
TrClass* FindSimple(const char* name, TrClass* table);
TestClass* FindSimple(const char* name, TestClass* table);
int ResolveName(const char* text, int on, int quiet, TrClass* table, TrAggrClass* aggregates);
