// The statements of an ASM instance.
#include <algorithm>
#include <functional>
#include <set>

#include "platform/oracle/statement.h"

namespace oracle {

namespace {

using described::word;

constexpr size_t NAME = 30;
constexpr size_t ALIAS = 48;
constexpr size_t PATH = 256;

Result numberValue(const char* heading, const std::string& number) {
    return {{{heading, 10, true}}, {{number}}, ""};
}

// One column of the disks for which the condition holds. Those of all disk groups that are not
// mounted have the group number 0.
Result disks(Execution& execution, const Column& column, std::string (*value)(const AsmDisk&),
             const std::function<bool(const DiskGroup&, const AsmDisk&)>& isWanted) {
    Result result{{column}, {}, ""};
    for (const DiskGroup& group : execution.database.storage.groups)
        for (const AsmDisk& disk : group.disks)
            if (isWanted(group, disk))
                result.rows.push_back({value(disk)});
    return result;
}

Result distinct(Result result) {
    const std::set<std::vector<std::string>> rows(result.rows.begin(), result.rows.end());
    result.rows.assign(rows.begin(), rows.end());
    return result;
}

std::string failureGroup(const AsmDisk& disk) {
    return disk.failureGroup;
}
std::string path(const AsmDisk& disk) {
    return disk.path;
}
std::string label(const AsmDisk& disk) {
    return disk.label();
}

bool hasNumber(const DiskGroup& group, const std::string& number) {
    return std::to_string(group.number()) == number;
}

Result failureGroups(Execution& execution, bool online) {
    return distinct(disks(execution, {"FAILGROUP", NAME}, failureGroup,
                          [&](const DiskGroup& group, const AsmDisk& disk) {
                              return hasNumber(group, execution.values[0]) && disk.online == online;
                          }));
}

// The join goes by the number of the named group.
Result disksOfNamed(Execution& execution, const Column& column,
                    std::string (*value)(const AsmDisk&), bool onlyMissing = false) {
    const DiskGroup* const named = execution.database.storage.find(execution.values[0]);
    return disks(execution, column, value, [&](const DiskGroup& group, const AsmDisk& disk) {
        return named && group.number() == named->number() && (disk.missing || !onlyMissing);
    });
}

Result groups(Execution& execution, const std::vector<Column>& columns,
              const std::function<bool(const DiskGroup&)>& isWanted,
              std::vector<std::string> (*row)(const DiskGroup&)) {
    Result result{columns, {}, ""};
    for (const DiskGroup& group : execution.database.storage.groups)
        if (isWanted(group))
            result.rows.push_back(row(group));
    return result;
}

Result files(Execution& execution, const std::vector<Column>& columns, size_t groupNumber,
             const std::function<bool(const AsmFile&)>& isWanted,
             std::vector<std::string> (*row)(const AsmFile&)) {
    Result result{columns, {}, ""};
    for (const DiskGroup& group : execution.database.storage.groups)
        for (const AsmFile& file : group.files)
            if (hasNumber(group, execution.values[groupNumber]) && !file.isDirectory &&
                isWanted(file))
                result.rows.push_back(row(file));
    return result;
}

std::vector<std::string> name(const AsmFile& file) {
    return {file.name()};
}

Result volumes(Execution& execution) {
    Result result{{{"VOLUME_DEVICE", PATH}, {"MOUNTPATH", 1024}}, {}, ""};
    for (const DiskGroup& group : execution.database.storage.groups)
        for (const AsmVolume& volume : group.volumes)
            if (hasNumber(group, execution.values[0]))
                result.rows.push_back({volume.device, volume.mountPath});
    return result;
}

DiskGroup& mounted(Execution& execution, const char* notDone) {
    DiskGroup* const group = execution.database.storage.find(execution.values[0]);
    if (!group || !group->mounted)
        throw Refusal(std::string(notDone) + "\nORA-15001: diskgroup \"" + execution.values[0] +
                      "\" does not exist or is not mounted");
    return *group;
}

constexpr char NOT_ALTERED[] = "ORA-15032: not all alterations performed";
constexpr char NOT_DROPPED[] = "ORA-15039: diskgroup not dropped";

Result change(Execution& execution, const std::string& name, const std::string& what,
              const char* done = "Diskgroup altered.") {
    execution.home.change("diskgroup " + word(name) + ' ' + what);
    return {{}, {}, done};
}

// With a disk missing only a group that has its data elsewhere too can be mounted, by force.
Result mount(Execution& execution, bool forced) {
    const std::string& name = execution.values[0];
    const DiskGroup* const group = execution.database.storage.find(name);
    const std::string refused =
        std::string(NOT_ALTERED) + "\nORA-15017: diskgroup \"" + name + "\" cannot be mounted\n";
    if (!group)
        throw Refusal(refused + "ORA-15063: ASM discovered an insufficient number of disks");
    if (group->mounted)
        throw Refusal(refused + "ORA-15013: diskgroup \"" + name + "\" is already mounted");
    const bool isIncomplete = std::any_of(group->disks.begin(), group->disks.end(),
                                          [](const AsmDisk& disk) { return disk.missing; });
    if (isIncomplete && (!forced || group->redundancy == "EXTERN"))
        throw Refusal(refused + "ORA-15040: diskgroup is incomplete");
    return change(execution, name, "mounted yes");
}

Result dismount(Execution& execution) {
    return change(execution, mounted(execution, NOT_ALTERED).name, "mounted no");
}

Result drop(Execution& execution) {
    return change(execution, mounted(execution, NOT_DROPPED).name, "dropped yes",
                  "Diskgroup dropped.");
}

// Only a group that is mounted nowhere.
Result dropByForce(Execution& execution) {
    const DiskGroup* const group = execution.database.storage.find(execution.values[0]);
    if (!group || group->mounted)
        throw Refusal(std::string(NOT_DROPPED) + "\nORA-15073: diskgroup is mounted or unknown");
    return change(execution, group->name, "dropped yes", "Diskgroup dropped.");
}

Result dropFailureGroup(Execution& execution) {
    const DiskGroup& group = mounted(execution, NOT_ALTERED);
    std::string dropped;
    for (const AsmDisk& disk : group.disks)
        if (disk.failureGroup == execution.values[1])
            dropped += "\ndisk " + word(disk.path) + " dropped yes";
    if (dropped.empty())
        throw Refusal(std::string(NOT_ALTERED) + "\nORA-15054: disk does not exist in diskgroup");
    execution.home.change(dropped);
    return {{}, {}, "Diskgroup altered."};
}

// The path must lie in the group that is altered.
Result changeFile(Execution& execution, const std::string& change, bool exists) {
    const DiskGroup& group = mounted(execution, NOT_ALTERED);
    const std::string& path = execution.values[1];
    const std::string root = '+' + group.name + '/';
    const bool isThere =
        path.compare(0, root.size(), root) == 0 &&
        std::any_of(group.files.begin(), group.files.end(),
                    [&](const AsmFile& file) { return '+' + group.name + file.path == path; });
    if (path.compare(0, root.size(), root) != 0 || isThere != exists)
        throw Refusal(std::string(NOT_ALTERED) + "\nORA-15173: entry '" + path +
                      (exists ? "' does not exist" : "' cannot be created"));
    execution.home.change("asmfile " + word(path) + ' ' + change);
    return {{}, {}, "Diskgroup altered."};
}

}  // namespace

const std::vector<Statement> ASM_STATEMENTS = {
    {"select status from v$instance", STARTED,
     [](Execution&) {
         return Result{{{"STATUS", 12}}, {{"STARTED"}}, ""};
     }},
    {"select version from v$instance", STARTED,
     [](Execution& e) {
         return Result{{{"VERSION", 17}}, {{e.database.storage.version}}, ""};
     }},

    {"select group_number,name from v$asm_diskgroup where group_number != 0", STARTED,
     [](Execution& e) {
         return groups(
             e, {{"GROUP_NUMBER", 10, true}, {"NAME", NAME}},
             [](const DiskGroup& group) { return group.mounted; },
             [](const DiskGroup& group) {
                 return std::vector<std::string>{std::to_string(group.number()), group.name};
             });
     }},
    {"select name from v$asm_diskgroup where group_number = 0", STARTED,
     [](Execution& e) {
         return groups(
             e, {{"NAME", NAME}}, [](const DiskGroup& group) { return !group.mounted; },
             [](const DiskGroup& group) { return std::vector<std::string>{group.name}; });
     }},
    {"select type from v$asm_diskgroup where group_number=%", STARTED,
     [](Execution& e) {
         return groups(
             e, {{"TYPE", 6}},
             [&](const DiskGroup& group) { return hasNumber(group, e.values[0]); },
             [](const DiskGroup& group) { return std::vector<std::string>{group.redundancy}; });
     }},
    {"select name from v$asm_diskgroup where name='%'", STARTED,
     [](Execution& e) {
         return groups(
             e, {{"NAME", NAME}}, [&](const DiskGroup& group) { return group.name == e.values[0]; },
             [](const DiskGroup& group) { return std::vector<std::string>{group.name}; });
     }},
    {"select state from v$asm_diskgroup where name='%'", STARTED,
     [](Execution& e) {
         return groups(
             e, {{"STATE", 11}}, [&](const DiskGroup& group) { return group.name == e.values[0]; },
             [](const DiskGroup& group) {
                 return std::vector<std::string>{group.mounted ? "MOUNTED" : "DISMOUNTED"};
             });
     }},

    {"select distinct failgroup from v$asm_disk where group_number = % and mode_status='ONLINE'",
     STARTED, [](Execution& e) { return failureGroups(e, true); }},
    {"select distinct failgroup from v$asm_disk where group_number = % and mode_status!='ONLINE'",
     STARTED, [](Execution& e) { return failureGroups(e, false); }},
    {"select distinct d.failgroup from v$asm_disk d, v$asm_diskgroup dg "
     "where d.group_number=dg.group_number and dg.name='%' and d.mount_status='MISSING'",
     STARTED,
     [](Execution& e) {
         return distinct(disksOfNamed(e, {"FAILGROUP", NAME}, failureGroup, true));
     }},
    {"select count(*) from (select distinct failgroup from v$asm_disk where group_number=%)",
     STARTED,
     [](Execution& e) {
         const Result all = distinct(disks(e, {"FAILGROUP", NAME}, failureGroup,
                                           [&](const DiskGroup& group, const AsmDisk&) {
                                               return hasNumber(group, e.values[0]);
                                           }));
         return numberValue("COUNT(*)", std::to_string(all.rows.size()));
     }},
    {"select path from v$asm_disk where group_number = % and failgroup = '%'", STARTED,
     [](Execution& e) {
         return disks(e, {"PATH", PATH}, path, [&](const DiskGroup& group, const AsmDisk& disk) {
             return hasNumber(group, e.values[0]) && disk.failureGroup == e.values[1];
         });
     }},
    {"select failgroup, path from v$asm_disk where group_number = %", STARTED,
     [](Execution& e) {
         Result result{{{"FAILGROUP", NAME}, {"PATH", PATH}}, {}, ""};
         for (const DiskGroup& group : e.database.storage.groups)
             for (const AsmDisk& disk : group.disks)
                 if (hasNumber(group, e.values[0]))
                     result.rows.push_back({disk.failureGroup, disk.missing ? "" : disk.path});
         return result;
     }},
    {"select d.path from v$asm_disk d, v$asm_diskgroup dg where dg.name='%' and "
     "dg.group_number = d.group_number",
     STARTED,
     [](Execution& e) {
         return disksOfNamed(e, {"PATH", PATH}, path);
     }},
    {"select d.label from v$asm_disk d, v$asm_diskgroup dg where dg.name='%' and "
     "dg.group_number = d.group_number",
     STARTED,
     [](Execution& e) {
         return disksOfNamed(e, {"LABEL", 31}, label);
     }},

    {"select file_number,file_incarnation,sys_connect_by_path(name, '/') full_name "
     "from (select type,file_number,file_incarnation,system_created,parent_index,name,"
     "reference_index,alias_directory from v$asm_alias left outer join v$asm_file using "
     "(group_number,file_number) where group_number=%) where type is not null "
     "start with (mod(parent_index, power(2, 24)))=0 connect by prior reference_index=parent_index",
     STARTED,
     [](Execution& e) {
         return files(
             e, {{"FILE_NUMBER", 10, true}, {"FILE_INCARNATION", 10, true}, {"FULL_NAME", 4000}}, 0,
             [](const AsmFile&) { return true; },
             [](const AsmFile& file) {
                 return std::vector<std::string>{file.number, file.incarnation, file.path};
             });
     }},
    {"select name from v$asm_alias where group_number = % and alias_directory='N' and "
     "system_created='Y'",
     STARTED,
     [](Execution& e) {
         return files(
             e, {{"NAME", ALIAS}}, 0, [](const AsmFile& file) { return file.isSystemCreated(); },
             name);
     }},
    {"select name from v$asm_alias where file_number = % and group_number = % and "
     "system_created='Y'",
     STARTED,
     [](Execution& e) {
         return files(
             e, {{"NAME", ALIAS}}, 1,
             [&](const AsmFile& file) {
                 return file.number == e.values[0] && file.isSystemCreated();
             },
             name);
     }},
    {"select file_number from v$asm_alias where name = '%' and group_number = %", STARTED,
     [](Execution& e) {
         return files(
             e, {{"FILE_NUMBER", 10, true}}, 1,
             [&](const AsmFile& file) { return file.name() == e.values[0]; },
             [](const AsmFile& file) { return std::vector<std::string>{file.number}; });
     }},
    {"select volume_device, mountpath from v$asm_volume where group_number = %", STARTED, volumes},

    {"alter diskgroup % mount", STARTED, [](Execution& e) { return mount(e, false); }},
    {"alter diskgroup % mount force", STARTED, [](Execution& e) { return mount(e, true); }},
    {"alter diskgroup % dismount", STARTED, dismount},
    {"drop diskgroup % including contents", STARTED, drop},
    {"drop diskgroup % force including contents", STARTED, dropByForce},
    {"alter diskgroup % drop disks in failgroup % force", STARTED, dropFailureGroup},
    {"alter diskgroup % add directory '%'", STARTED,
     [](Execution& e) { return changeFile(e, "directory yes", false); }},
    {"alter diskgroup % drop directory '%'", STARTED,
     [](Execution& e) { return changeFile(e, "dropped yes", true); }},
    {"alter diskgroup % drop file '%'", STARTED,
     [](Execution& e) { return changeFile(e, "dropped yes", true); }},
};

}  // namespace oracle
