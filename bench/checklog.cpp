// Reading an XML check log of 10 MB into the tables of the report takes no more than twice as long
// as libxml2 takes to read the file into its tree, and the time grows with the size of the log.
#include <libxml/parser.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "bench/compare.h"
#include "library/base/zol-stacktracemark.h"
#include "report/zol-logfiletoprereqreport.h"

namespace {

// As the checks of one database after the other write it.
void writeLog(const std::string& path, std::size_t size) {
    std::string log;
    for (int run = 0; log.length() < size; ++run) {
        const std::string number = std::to_string(run);
        log +=
            "<CheckElement partitionNumber=\"0\" propertyName=\"kdr.check" +
            std::to_string(run % 30) +
            "\" >\n<CheckDescription partitionNumber=\"0\" >PXL9022I Checks whether a snapshot of "
            "the volume groups copies the whole database and nothing else.</CheckDescription>\n";
        for (int file = 0; file < 4; ++file)
            log +=
                "<CheckFail partitionNumber=\"0\" >PXL9038E The file system /db/" + number + "/" +
                std::to_string(file) +
                " lies in volume group vgdata of the database, but holds none of its files. Move "
                "it to another volume group.</CheckFail>\n";
        log += "</CheckElement>\n";
    }
    std::ofstream(path, std::ios::binary) << log;
}

void read(const std::string& path) {
    ZOL_LogfileToPrereqReport report(path.c_str());
    keep(report.parseLogfileXML());
}

void readWithLibxml2(const std::string& path) {
    xmlDoc* const document = xmlReadFile(path.c_str(), nullptr, 0);
    if (!document)
        std::abort();
    xmlFreeDoc(document);
}

}  // namespace

int main() {
    ZOL_StackTraceMark::initialize();
    const std::string path = std::filesystem::temp_directory_path() / "hostready-bench.logXML";
    const std::string large = path + "-large";
    writeLog(path, 10'000'000);
    writeLog(large, 40'000'000);
    // Makes documents of them.
    read(path);
    read(large);

    compare(
        "read a check log of 10 MB", 2.0, [&] { read(path); }, [&] { readWithLibxml2(path); },
        "libxml2");
    compareSizes(
        "read a check log of 40 MB", 6.0, [&] { read(large); }, [&] { read(path); },
        "one of 10 MB");
    std::filesystem::remove(path);
    std::filesystem::remove(large);
}
