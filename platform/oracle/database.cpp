// The statements of a database.
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "platform/oracle/statement.h"

namespace oracle {

namespace {

using described::word;

// The width of the columns that hold the path of a file.
constexpr size_t NAME = 513;

// One column, one row.
Result value(const char* heading, size_t width, const std::string& text) {
    // There is a row even when the text is empty, unlike the answers made by list, which have none
    // for an empty container.
    return {{{heading, width}}, {{text}}, ""};
}

// No columns and no rows, just the message.
Result altered(const char* what) {
    return {{}, {}, std::string(what) + " altered."};
}

Result changed(Execution& execution, const std::string& line, const char* what) {
    // The change comes first, so the message appears only when it went through. Callers make their
    // checks before, as nothing here takes a change back.
    execution.home.change(line);
    return altered(what);
}

template <class Things, class Row>
Result list(const std::vector<Column>& columns, const Things& things, Row row) {
    // The rows keep the order of the description. The function for a row has to give as many texts
    // as there are columns.
    Result result{columns, {}, ""};
    for (const auto& thing : things)
        result.rows.push_back(row(thing));
    return result;
}

Result files(Execution& execution, bool temporary) {
    // The numbers are the places in this answer, not stored ones. Two data files and a temporary
    // one are thus 1 and 2 in one answer and 1 in the other.
    Result result{{{"FILE#", 10, true}, {"NAME", NAME}}, {}, ""};
    for (const Tablespace& tablespace : execution.database.tablespaces) {
        if (tablespace.temporary != temporary)
            continue;
        for (const DataFile& file : tablespace.files)
            result.rows.push_back({std::to_string(result.rows.size() + 1), file.path});
    }
    return result;
}

Result tellMode(Execution& execution) {
    // Indexed by the mode, so the order has to be that of Mode. The empty text fills the place of
    // a closed database, for which this statement is not listed.
    static const char* const NAMES[] = {"", "STARTED", "MOUNTED", "OPEN"};
    return {{{"STATUS", 12}, {"LOGINS", 10}},
            {{NAMES[execution.database.mode],
              execution.database.restricted ? "RESTRICTED" : "ALLOWED"}},
            ""};
}

Result tellOtherInstances(Execution& execution) {
    Result result{{{"INSTANCE_NAME", 16}}, {}, ""};
    // The list holds the instances on other nodes, so this host's own needs no filter; stopped
    // ones are left out.
    for (const Instance& instance : execution.database.storage.instances)
        if (instance.running)
            result.rows.push_back({instance.sid});
    return result;
}

Result tellOpenMode(Execution& execution) {
    const Database& database = execution.database;
    // The mode is asked first: a read only database that is merely mounted tells MOUNTED.
    return value("OPEN_MODE", 20,
                 database.mode == MOUNTED ? "MOUNTED"
                 : database.readOnly      ? "READ ONLY"
                                          : "READ WRITE");
}

Result tellContainer(Execution& execution) {
    // The word unknown in the description stands for a database whose view lacks this column, so
    // the statement fails instead of giving an empty answer.
    if (execution.database.container == "unknown")
        throw Refusal("ORA-00904: \"CDB\": invalid identifier");
    return value("CDB", 3, execution.database.container);
}

Result tellParameter(Execution& execution) {
    // The name asked for is the text in the place of the % in the statement. Each match replaces
    // the row before, so the last of several lines for one parameter counts. A name that nobody
    // has described gives the heading without a row.
    Result result{{{"VALUE", 512}}, {}, ""};
    for (const Parameter& parameter : execution.database.parameters)
        if (parameter.name == execution.values[0])
            result.rows = {{parameter.value}};
    // These two come from the database line and win over a parameter line of the same name.
    if (execution.values[0] == "db_name")
        result.rows = {{execution.database.name}};
    if (execution.values[0] == "db_unique_name")
        result.rows = {{execution.database.uniqueName}};
    return result;
}

Result tellPasswordFile(Execution& execution) {
    // Here unknown means that the view itself is absent. An empty text is something else: the view
    // exists and gives one row with an empty name.
    if (execution.database.passwordFile == "unknown")
        throw Refusal("ORA-00942: table or view does not exist");
    return value("NAME", NAME, execution.database.passwordFile);
}

Result tellSize(Execution& execution) {
    // Temporary files add nothing. Two data files without a size of their own make 2097152, as
    // each counts 1048576.
    unsigned long size = 0;
    for (const Tablespace& tablespace : execution.database.tablespaces)
        for (const DataFile& file : tablespace.files)
            size += tablespace.temporary ? 0 : file.size;
    return {{{"SUM(BYTES)", 10, true}}, {{std::to_string(size)}}, ""};
}

Result tellTablespacesWithoutBackupMode(Execution& execution) {
    // The two kinds that changeBackup refuses to put into backup mode.
    Result result{{{"TABLESPACE_NAME", 30}}, {}, ""};
    for (const Tablespace& tablespace : execution.database.tablespaces)
        if (tablespace.temporary || tablespace.readOnly)
            result.rows.push_back({tablespace.name});
    return result;
}

// One row for each data file, as the join gives them.
Result tellTablespacesInBackup(Execution& execution) {
    // A tablespace of three files gives its name three times, one without files not at all.
    Result result{{{"NAME", 30}}, {}, ""};
    for (const Tablespace& tablespace : execution.database.tablespaces)
        if (tablespace.inBackup)
            result.rows.insert(result.rows.end(), tablespace.files.size(), {tablespace.name});
    return result;
}

// Writes to the files, so it waits as long as the database is suspended.
Result changeBackup(Execution& execution, bool begins) {
    // Asks home each time, because the resume has to come from elsewhere while this call waits. It
    // looks again every 10 milliseconds and has no time limit.
    while (execution.home.database().suspended)
        ::usleep(10'000);
    // An unknown name ends here with ORA-00959. Of the checks that follow, the first that fits
    // decides the message: a read only tablespace in a database without archiving gets ORA-01642,
    // not ORA-01123.
    const Tablespace& tablespace = execution.database.tablespace(execution.values[0]);
    if (tablespace.temporary)
        throw Refusal("ORA-03217: invalid option for alter of TEMPORARY TABLESPACE");
    if (begins && tablespace.readOnly)
        throw Refusal("ORA-01642: begin backup not needed for read only tablespace '" +
                      tablespace.name + "'");
    if (begins && !execution.database.archived)
        throw Refusal("ORA-01123: cannot start online backup; media recovery not enabled");
    if (begins && tablespace.inBackup)
        throw Refusal("ORA-01146: cannot start online backup - file 1 is already in backup");
    // An end needs only an earlier begin. It asks neither for archiving nor for a writable
    // tablespace.
    if (!begins && !tablespace.inBackup)
        throw Refusal("ORA-01142: cannot end online backup - none of the files are in backup");
    // The line that readBackup understands, such as "backup USERS yes".
    return changed(execution, "backup " + word(tablespace.name) + (begins ? " yes" : " no"),
                   "Tablespace");
}

Result mount(Execution& execution) {
    // Relies on the order of Mode, in which MOUNTED and OPEN come after STARTED.
    if (execution.database.mode > STARTED)
        throw Refusal("ORA-01100: database already mounted");
    return changed(execution, "mode mounted", "Database");
}

Result openDatabase(Execution& execution) {
    // Serves the plain open and the one with resetlogs alike, so a damaged database refuses both.
    if (execution.database.mode == OPEN)
        throw Refusal("ORA-01531: a database already open by the instance");
    if (execution.database.damaged)
        throw Refusal("ORA-01113: file 1 needs media recovery");
    return changed(execution, "mode open", "Database");
}

Result setArchived(Execution& execution) {
    // Archiving can only be turned off here, and the database must have been closed and mounted
    // again before.
    if (execution.database.mode == OPEN)
        throw Refusal("ORA-01126: database must be mounted in this instance and not open");
    return changed(execution, "archived no", "Database");
}

Result switchLog(Execution& execution) {
    // Changes nothing in the description; the archive mode alone decides between the message and
    // the refusal.
    if (!execution.database.archived)
        throw Refusal("ORA-00258: manual archiving in NOARCHIVELOG mode must identify log");
    return altered("System");
}

Result activate(Execution& execution) {
    // Any role other than PRIMARY may be activated, and becomes PRIMARY.
    if (execution.database.role == "PRIMARY")
        throw Refusal("ORA-01665: control file is not a standby control file");
    return changed(execution, "role PRIMARY", "Database");
}

// The server writes such files itself, and refuses names that exist.
Result writeFile(Execution& execution, const char* what) {
    // Asked before the stream is opened, since opening it would empty a file that exists.
    if (std::filesystem::exists(execution.values[0]))
        throw Refusal("ORA-27038: created file already exists");
    std::ofstream file(execution.values[0]);
    // A stream that could not be opened fails at the first output, so this one test covers opening
    // and writing.
    if (!(file << what << " of " << execution.database.name << '\n'))
        throw Refusal("ORA-27040: file create error, unable to create file");
    return altered("Database");
}

Result createPfile(Execution& execution) {
    // Overwrites a file that exists, unlike writeFile. The name of the database is its only
    // content.
    std::ofstream file(execution.values[0]);
    if (!(file << "db_name='" << execution.database.name << "'\n"))
        throw Refusal("ORA-07391: sftopn: fopen error, unable to open text file.");
    return {{}, {}, "File created."};
}

// Makes the row of a single column, in the form that list expects from its last argument.
std::vector<std::string> row(const std::string& text) {
    return {text};
}

}  // namespace

// Each entry has the text of a statement, a mode and the function that answers. What a caller puts
// in the place of % reaches the function as values[0]. The mode is a lower bound only: mount,
// listed under STARTED, has to refuse a mounted database itself. Beginning a backup is listed
// under OPEN but ending one under MOUNTED, so a backup can still be ended before the database is
// opened.
const std::vector<Statement> DATABASE_STATEMENTS = {
    {"select version from v$instance", STARTED,
     [](Execution& e) { return value("VERSION", 17, e.database.version); }},
    {"select instance_name from v$instance", STARTED,
     [](Execution& e) { return value("INSTANCE_NAME", 16, e.database.sid); }},
    {"select status, logins from v$instance", STARTED, tellMode},
    {"select instance_name from gv$instance where inst_id != userenv('instance')", STARTED,
     tellOtherInstances},
    {"select database_status from v$instance", STARTED,
     [](Execution& e) {
         // The same flag that changeBackup waits for.
         return value("DATABASE_STATUS", 17, e.database.suspended ? "SUSPENDED" : "ACTIVE");
     }},
    {"select open_mode from v$database", MOUNTED, tellOpenMode},
    {"select cdb from v$database", MOUNTED, tellContainer},
    {"select dbid from v$database", MOUNTED,
     [](Execution& e) {
         // The id is kept as text, yet its column has the same mark as the other columns of
         // numbers, FILE# and SUM(BYTES).
         return Result{{{"DBID", 10, true}}, {{e.database.id}}, ""};
     }},
    {"select db_unique_name from v$database", MOUNTED,
     [](Execution& e) { return value("DB_UNIQUE_NAME", 30, e.database.uniqueName); }},
    {"select log_mode from v$database", MOUNTED,
     [](Execution& e) {
         return value("LOG_MODE", 12, e.database.archived ? "ARCHIVELOG" : "NOARCHIVELOG");
     }},
    {"select database_role from v$database", MOUNTED,
     [](Execution& e) { return value("DATABASE_ROLE", 16, e.database.role); }},
    {"select value from v$parameter where name='%'", STARTED, tellParameter},

    {"select file#, name from v$datafile", MOUNTED, [](Execution& e) { return files(e, false); }},
    {"select file#, name from v$tempfile", MOUNTED, [](Execution& e) { return files(e, true); }},
    {"select status, name from v$controlfile", STARTED,
     [](Execution& e) {
         // The status stays empty for every control file, but needs its place in the row, or the
         // path would slip under the wrong heading.
         return list({{"STATUS", 7}, {"NAME", NAME}}, e.database.controlFiles,
                     [](const std::string& path) {
                         return std::vector<std::string>{"", path};
                     });
     }},
    {"select member from v$logfile", MOUNTED,
     [](Execution& e) {
         return list({{"MEMBER", NAME}}, e.database.redoLogs, row);
     }},
    {"select file_name name from v$passwordfile_info", STARTED, tellPasswordFile},
    {"select filename name from v$block_change_tracking", MOUNTED,
     [](Execution& e) { return value("NAME", NAME, e.database.changeTracking); }},
    {"select name from v$tablespace", MOUNTED,
     [](Execution& e) {
         // Temporary tablespaces are among them, as nothing is filtered here.
         return list({{"NAME", 30}}, e.database.tablespaces,
                     [](const Tablespace& one) { return row(one.name); });
     }},
    {"select tablespace_name from dba_tablespaces where contents='TEMPORARY' or status<>'ONLINE'",
     OPEN, tellTablespacesWithoutBackupMode},
    {"select sum(bytes) from dba_data_files", OPEN, tellSize},

    {"select t.name from v$datafile d, v$tablespace t, v$backup b "
     "where d.ts#=t.ts# and b.file#=d.file# and b.status='ACTIVE'",
     MOUNTED, tellTablespacesInBackup},
    {"alter tablespace % begin backup", OPEN, [](Execution& e) { return changeBackup(e, true); }},
    {"alter tablespace % end backup", MOUNTED, [](Execution& e) { return changeBackup(e, false); }},
    {"alter system suspend", OPEN,
     [](Execution& e) { return changed(e, "suspended yes", "System"); }},
    {"alter system resume", STARTED,
     [](Execution& e) { return changed(e, "suspended no", "System"); }},

    {"alter database mount", STARTED, mount},
    {"alter database open", MOUNTED, openDatabase},
    {"alter database open resetlogs", MOUNTED, openDatabase},
    {"alter database noarchivelog", MOUNTED, setArchived},
    {"alter database flashback off", MOUNTED, [](Execution&) { return altered("Database"); }},
    {"alter system archive log current", OPEN, switchLog},
    {"alter system set \"_no_recovery_through_resetlogs\"=% scope=memory", STARTED,
     [](Execution&) { return altered("System"); }},
    {"alter database mount standby database exclusive", STARTED, mount},
    {"alter database activate standby database", MOUNTED, activate},

    {"alter database backup controlfile to '%'", MOUNTED,
     [](Execution& e) { return writeFile(e, "control file"); }},
    {"alter database backup controlfile to trace as '%' resetlogs", MOUNTED,
     [](Execution& e) { return writeFile(e, "CREATE CONTROLFILE"); }},
    {"create pfile = '%' from spfile", CLOSED, createPfile},
};

}  // namespace oracle
