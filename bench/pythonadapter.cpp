// The storage adapter answers through an embedded Python runtime. Started anew and asked for 50
// file systems, it must not cost much more than a Python script that asks the storage framework
// itself.
#include <cstdlib>
#include <string>

#include "bench/compare.h"
#include "library/base/zol-nlswrapper.h"
#include "library/system/zol-system.h"
#include "osadapter/zol-pythonosadapter.h"
#include "tests/places.h"

namespace {

constexpr char SCRIPT[] = R"(
from nqf.host.storage.volume_manager import FileSystem
for path in 25 * [b"/", b"/proc"]:
    file_system = FileSystem.init_by_path(path)
    assert file_system.is_mounted and file_system.mount_point == path and file_system.fs_type
)";

void ask() {
    static char program[] = FRAMEWORK_DIR "/bench";
    char* arguments[] = {program};
    ZOL_System::setArgs(1, arguments);
    ZOL_NlsWrapper_init("kdr.cat", CATALOGUE_DIR, false, nullptr);
    const auto adapter = ZOL_PythonOsAdapter::getInstanceExternal();
    for (int i = 0; i < 25; ++i)
        for (const char* path : {"/", "/proc"}) {
            const auto fileSystem = adapter->getFileSystem(path);
            if (fileSystem->getMountPoint() != path || fileSystem->getFsType().isNull())
                std::exit(1);
        }
}

void run(const std::string& command) {
    if (std::system(command.c_str()) != 0)
        std::exit(1);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc > 1) {
        ask();
        return 0;
    }
    const std::string ours = "'" + std::string(argv[0]) + "' ask";
    const std::string theirs = "PYTHONPATH='" FRAMEWORK_DIR
                               "/lumv/nqf_bundle' /usr/bin/python3 -c '" +
                               std::string(SCRIPT) + "'";
    compare(
        "ask for 50 file systems; a Python script", 2.0, [&] { run(ours); }, [&] { run(theirs); },
        "the script");
}
