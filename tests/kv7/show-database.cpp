// Prints where the database of a KV7 instance lies, partition by partition:
//
//     show-database OWNER
//
// Root is needed, to ask as the owner; the owner's library is loaded when root's rights are gone. A
// machine without KV7 shows a described instance (platform/kv7/README.md tells the form):
//
//     sample/private-host kv7prd:1500 -- sh -c '
//         build/release/platform/kv7/make-home /home/kv7prd DESCRIPTION
//         build/release/tests/kv7/show-database kv7prd'
#include <iostream>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-nlswrapper.h"
#include "library/system/zol-system.h"
#include "library/system/zol-systemextended.h"
#include "tests/places.h"

namespace {

void showTablespace(const ZOL_Kv7Tablespace& tablespace) {
    std::cout << "    tablespace " << tablespace.name << ": " << tablespace.stateName()
              << (tablespace.isInvalid() ? ", UNUSABLE for snapshots" : "") << "\n";
    for (const ZOL_CString& container : tablespace.containers)
        std::cout << "        " << container << "\n";
}

void showPartition(ZOL_KV7Ctl& control, const ZOL_CString& number, const ZOL_CString& host) {
    std::cout << "partition " << number << " on " << host << "\n";
    control.dbSetClientNode(ZOL_System::atoUINT64(number.data(), 10));
    try {
        control.getTablespacesLocal();
    } catch (const ZOL_Exception& failure) {
        std::cout << "    " << failure.getMessage().toAscii();
    }
    control.dbGetLogPath();
    std::cout << "    logs " << control.peekLogPath() << "\n";
    for (const ZOL_Kv7Tablespace& tablespace : control.peekTablespaces())
        showTablespace(tablespace);
}

void showDatabase(const char* owner) {
    const ZOL_CString tool = ZOL_SystemExtended::findExecutableInPath("kv7level", owner);
    const ZOL_CString database = ZOL_KV7Ctl::getSingleDatabaseOfInstance(owner);
    ZOL_KV7Ctl control(ZOL_System::dirname(tool), owner, database);
    control.readKv7NodesCfg();
    std::cout << "instance " << ZOL_KV7Ctl::getDefaultInstance(owner) << ", database " << database
              << "\n";

    ZOL_System::setUID(ZOL_System::getUserID(owner));
    control.InitializeLib();
    if (!control.isMultiPartition())
        showPartition(control, "0", "localhost");
    auto partition = control.peekPartitions2Host();
    while (control.isMultiPartition() && partition())
        showPartition(control, partition.key(), partition.value());
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::cerr << "show-database OWNER\n";
        return 2;
    }
    ZOL_System::setArgs(argc, argv);
    try {
        ZOL_NlsWrapper_init("kdr.cat", CATALOGUE_DIR, false, nullptr);
        showDatabase(argv[1]);
        return 0;
    } catch (const ZOL_Exception& failure) {
        std::cerr << failure.getMessage().toAscii();
        return 1;
    }
}
