/*
 * Examines the file lists and the serialized form of the base collector without any database. A
 * derived class writes partitions straight into the protected maps, and the questions are then
 * asked through the public methods. The second test restores an older stream and compares what is
 * written back, character by character.
 */
#include "collectors/zol-collectorapplication.h"

#include <gtest/gtest.h>

#include "library/base/zol-stringserialization.h"
#include "tests/failure.h"
#include "tests/run/called-with.h"

namespace {

class Database : public ZOL_CollectorApplication {
public:
    using ZOL_CollectorApplication::ZOL_CollectorApplication;

    // A partition with no files still gets an entry with an empty list.
    void add(const char* partition, const std::vector<const char*>& dataFiles,
             const std::vector<const char*>& logFiles) {
        mhsPartition2Host.insert(partition, "localhost");
        mhsPartition2DbFiles.insert(partition, listOf(dataFiles));
        mhsPartition2LogFiles.insert(partition, listOf(logFiles));
    }

private:
    static ZOL_List<ZOL_CString> listOf(const std::vector<const char*>& names) {
        ZOL_List<ZOL_CString> list;
        for (const char* name : names)
            list.append(name);
        return list;
    }
};

// The iterator is taken by value, so the caller's own one does not move.
std::string joined(ZOL_CollectorApplication::NameIterator names) {
    std::string text;
    while (names())
        text += names.key().data() + std::string(" ");
    return text;
}

TEST(CollectorApplication, tellsTheFilesOfTheOnlyPartition) {
    CalledWith params({"-u", "root", "-d", "PRD"});
    Database database(params);
    EXPECT_EQ(database.getDbName(), "PRD");
    // Without partitions there are no files, yet none lacks its files either, so one answer is
    // false and the other true. Asking for the files themselves is an error.
    EXPECT_FALSE(database.hasDbFiles());
    EXPECT_TRUE(database.hasAllDbFiles());
    EXPECT_TRUE(raises("PXL9201E", "zol-collectorapplication", [&] { database.getDbFiles(); }));

    database.add("0", {"/db/1", "/db/2"}, {});
    EXPECT_EQ(joined(database.getDbFiles()), "/db/1 /db/2 ");
    EXPECT_FALSE(database.hasLogFiles());
    EXPECT_TRUE(raises("PXL9201E", "zol-collectorapplication", [&] { database.getLogFiles(); }));

    // Now partition 1 has logs and partition 0 has none: some have them, but not all. With two
    // partitions the question for data files must name one; unnamed, it fails although it was
    // answered above.
    database.add("1", {"/db/3"}, {"/log"});
    EXPECT_TRUE(database.hasAllDbFiles());
    EXPECT_TRUE(database.hasLogFiles());
    EXPECT_FALSE(database.hasAllLogFiles());
    EXPECT_EQ(joined(database.getDbFiles("1")), "/db/3 ");
    EXPECT_TRUE(raises("PXL9201E", "zol-collectorapplication", [&] { database.getDbFiles(); }));
}

TEST(CollectorApplication, readsWhatFormerReleasesWrote) {
    // The number after "string=" is the length of the text behind the comma, as in
    // string=8,/control, so both must be changed together.
    const ZOL_CString first =
        "\nversion=16,ZOL_Serializable,1\nversion=24,ZOL_CollectorApplication,1\nstring=3,ora"
        "\nint=-1\nstring=3,ORC\nint=1\nstring=4,19.3\nint=1\nint=2\nstring=1,a\nstring=1,b\nint=0"
        "\nint=1\nint=1\nstring=8,/control";
    CalledWith params({"-u", "root"});
    Database database(params);
    ZOL_StringSerialization stream(first);
    database.deserialize(stream);
    EXPECT_EQ(database.getDbName(), "ORC");
    EXPECT_EQ(database.getDbVersion(), "19.3");
    EXPECT_EQ(joined(database.getControlFiles()), "/control ");
    // The stream carries no command line, and after reading it the one from the constructor no
    // longer counts.
    EXPECT_TRUE(raises("PXL9201E", "zol-collectorapplication", [&] { database.getParams(); }));

    // Written back as version 2: the list with a and b is dropped, its flag becoming 0, the
    // control file is kept, and the fields that version 1 did not have follow with empty values.
    EXPECT_EQ(database.toCString(),
              "\nversion=16,ZOL_Serializable,1\nversion=24,ZOL_CollectorApplication,2\nstring=3,ora"
              "\nint=-1\nstring=3,ORC\nint=1\nstring=4,19.3\nint=0\nint=0\nint=1\nint=1"
              "\nstring=8,/control\nstring=0,\nlong=0\nlong=0\nlong=0\nlong=0\nint=0");
}

}  // namespace
