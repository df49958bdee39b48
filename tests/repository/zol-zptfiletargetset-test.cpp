#include "repository/zol-zptfiletargetset.h"

#include <algorithm>
#include <vector>

#include "tests/failure.h"
#include "tests/places.h"
#include "tests/profile/statements.h"
#include "tests/releases.h"
#include "tests/repository/volumes.h"

namespace {

using TargetSet = ZOL_ZptFileTargetSet;
using Type = TargetSet::TargetSetType;

TargetSet read(const std::string& text, Type type = TargetSet::PARTITIONS_OPTIONAL) {
    ScratchDirectory scratch;
    writeFile(scratch / "volumes", text);
    return TargetSet((scratch / "volumes").c_str(), "NODE0000", "STANDARD", type);
}

// Sorted: hash tables have an order of their own.
std::string idsOf(TargetSet& set, const char* cloneName = "") {
    const ZOL_List<ZOL_CString> ids = set.getTargetSetNames(cloneName);
    std::vector<std::string> sorted;
    for (long i = 0; i < ids.entries(); ++i)
        sorted.push_back(ids[i].data());
    std::sort(sorted.begin(), sorted.end());
    std::string text;
    for (const std::string& id : sorted)
        text += (text.empty() ? "" : " ") + id;
    return text;
}

// "target<source kind", or "none" for a target that the set has not.
std::string matchOf(ZOL_TargetSet& set, const char* target) {
    ZOL_List<ZOL_CString> sources;
    const ZOL_TargetSet::MatchingList matches = set.getMatchingList(sources);
    const ZOL_TargetSet::Match* match = matches.peekValue(target);
    return match ? match->source.data() + (" " + std::to_string(match->kind)) : "none";
}

TEST(TargetVolumes, OfTheSampleServeBackupsClonesAndRestores) {
    TargetSet sets(SAMPLE_DIR "/target-volumes", "NODE0001", "STANDARD",
                   TargetSet::PARTITIONS_REQUIRED);
    EXPECT_EQ(idsOf(sets), "EVEN ODD");
    EXPECT_TRUE(raises("PXL8202E", "NODE0001", [&] { sets.getTargetSetNames("QAS"); }));
    TargetSet first(SAMPLE_DIR "/target-volumes", "NODE0000", "STANDARD",
                    TargetSet::PARTITIONS_REQUIRED);
    EXPECT_EQ(idsOf(first, "QAS"), "QUALITY");

    Volumes backup("b1");
    backup.targetSet = "ODD";
    backup.sources.insert("prd_1_odd_1", "prd_1_data");
    EXPECT_NO_THROW(sets.validateTargetSetsForRestore(backup));
    sets.selectTargetSet("ODD", backup.sources);
    EXPECT_EQ(matchOf(sets, "prd_1_odd_1"), "prd_1_data 1");
    EXPECT_EQ(matchOf(sets, "prd_1_odd_2"), " 4");
    sets.selectTargetSet("EVEN", backup.sources);
    EXPECT_EQ(matchOf(sets, "prd_1_even_1"), "prd_1_data 2");
}

constexpr char SETS[] = R"(
>>> target_set Set1
TARGET_VOLUME t1 s1 third
TARGET_VOLUME t2 -
TARGET_VOLUME t3
TARGET_VOLUME
<<<
>>> TARGET_SET CLONES
DEVICE_CLASS standard use_for_cloning db1 db2
TARGET_VOLUME t4
<<<
>>> TARGET_SET OTHER
DEVICE_CLASS MIRROR
TARGET_VOLUME t5 1 2 3
<<<
)";

TEST(TargetVolumes, AreOfferedAndPaired) {
    TargetSet sets = read(SETS);
    EXPECT_EQ(idsOf(sets), "Set1");
    EXPECT_EQ(idsOf(sets, "DB2"), "CLONES");
    EXPECT_TRUE(raises("PXL8202E", "SID db1", [&] { sets.getTargetSetNames("db1"); }));
    EXPECT_THROW(sets.getTargetSetName(), ZOL_NullPointerException);

    TargetSet::Recommendation recommended;
    recommended.insert("t1", "s9");
    recommended.insert("t2", "s9");
    sets.selectTargetSet("Set1", recommended);
    EXPECT_EQ(matchOf(sets, "t1"), "s1 2");
    EXPECT_EQ(matchOf(sets, "t2"), "s9 1");
    EXPECT_EQ(matchOf(sets, "t3"), " 4");
    EXPECT_EQ(matchOf(sets, "s1"), "none");
    EXPECT_THROW(sets.selectTargetSet("SET1", recommended), ZOL_IllegalAccessException);
}

TEST(TargetVolumes, OfABackupMustStillBeThere) {
    TargetSet sets = read(SETS);
    Volumes backup("b1");
    const auto restore = [&](const char* set, const char* target) {
        backup.targetSet = set;
        backup.sources.clear();
        backup.sources.insert(target, "s1");
        sets.validateTargetSetsForRestore(backup);
    };
    EXPECT_NO_THROW(restore("Set1", "t2"));
    EXPECT_TRUE(raises("PXL8562E", "t9", [&] { restore("Set1", "t9"); }));
    EXPECT_TRUE(raises("PXL8562E", "s1", [&] { restore("Set1", "s1"); })) << "only a source now";
    EXPECT_TRUE(raises("PXL8564E", "SET1", [&] { restore("SET1", "t1"); }));
    EXPECT_TRUE(raises("PXL8564E", "CLONES", [&] { restore("CLONES", "t4"); }));
}

TEST(TargetVolumes, WithAnErrorAreRefused) {
    const std::string open = "# volumes\n>>> TARGET_SET S\n";
    const std::string partition = open + ">>> PARTITION P\n";
    const struct {
        std::string text;
        const char* message;
        const char* subject;
        // Where the section with the error begins.
        int line;
        Type type = TargetSet::PARTITIONS_OPTIONAL;
    } cases[] = {
        {open + "<<<\n>>>\n", "PXL8337E", "", 4},
        {">>> PARTITION P\n<<<\n", "PXL8339E", "PARTITION", 1},
        {partition + ">>> PARTITION Q\n", "PXL8338E", "PARTITION", 4},
        {open + "TARGET_VOLUME t\n<<<\n>>> TARGET_SET s\n", "PXL8340E", "TARGET_SET:S", 5},
        {open + "TARGET_VOLUME t\n<<<\n\nTARGET_VOLUME u\n", "PXL8310E", "TARGET_VOLUME", 6},
        {open + "VOLUME t\n<<<\n", "PXL8310E", "VOLUME", 2},
        {open + "DEVICE_CLASS STANDARD\nDEVICE_CLASS STANDARD\n", "PXL8306E", "DEVICE_CLASS", 2},
        {open + "DEVICE_CLASS STANDARD for db1\n<<<\n", "PXL8310E", "FOR", 2},
        {">>> TARGET_SET\nTARGET_VOLUME t\n<<<\n", "PXL8393E", "", 1},
        {">>> TARGET_SET\nTARGET_VOLUME t\n", "PXL8393E", "", 1, TargetSet::PARTITIONS_REQUIRED},
        {">>> TARGET_SET S T\nTARGET_VOLUME t\n<<<\n", "PXL8394E", "S", 1},
        {open + "TARGET_VOLUME t\n<<<\n", "PXL8395E", "S", 2, TargetSet::PARTITIONS_REQUIRED},
        {partition + "TARGET_VOLUME t\n<<<\nTARGET_VOLUME u\n<<<\n", "PXL8396E", "S", 2},
        {open + ">>> PARTITION P Q\nTARGET_VOLUME t\n<<<\n<<<\n", "PXL8397E", "S", 3},
        {partition + "<<<\n<<<\n", "PXL8304W", "TARGET_VOLUME is missing", 3},
        {partition + "TARGET_VOLUME\nTARGET_VOLUME t\n", "PXL8304W", "names no target volume", 3},
        {open + "TARGET_VOLUME t 1 2 3\n<<<\n", "PXL8304W", "t has too many values", 2},
    };
    for (const auto& [text, message, subject, line, type] : cases) {
        SCOPED_TRACE(text);
        const auto reading = [&text = text, type = type] { read(text, type); };
        EXPECT_TRUE(raises(message, subject, reading));
        EXPECT_TRUE(raises(message, "from line " + std::to_string(line) + " on", reading));
        EXPECT_TRUE(raises(message, "/volumes", reading)) << "the name of the file";
    }
    EXPECT_TRUE(raises("PXL4008E", "/nowhere", [] { TargetSet("/nowhere", "", "", {}); }));
}

TEST(TargetVolumes, TellWhyNoSetIsLeft) {
    const auto names = [](Type type, const char* cloneName) {
        return [=] { read("# nothing\n", type).getTargetSetNames(cloneName); };
    };
    EXPECT_TRUE(raises("PXL8205E", "STANDARD", names(TargetSet::PARTITIONS_OPTIONAL, "")));
    EXPECT_TRUE(raises("PXL8202E", "SID DB1", names(TargetSet::PARTITIONS_OPTIONAL, "DB1")));
    EXPECT_TRUE(
        raises("PXL8202E", "PARTITION NODE0000", names(TargetSet::PARTITIONS_REQUIRED, "DB1")));
}

TEST(TargetVolumes, TravelInStreams) {
    TargetSet sets = read(SETS);
    TargetSet::Recommendation recommended;
    recommended.insert("t2", "s9");
    sets.selectTargetSet("Set1", recommended);

    TargetSet copy;
    readRecord(copy, writtenAs(2, sets));
    EXPECT_TRUE(copy == sets);
    EXPECT_EQ(matchOf(copy, "t2"), "s9 1");
    EXPECT_EQ(idsOf(copy, "DB1"), "CLONES");

    TargetSet old;
    readRecord(old, writtenAs(1, sets));
    EXPECT_EQ(idsOf(old), "CLONES Set1") << "the first release knew no clones";
    const std::string missing = recordOf<ZOL_TargetSet>(
        1, "\nversion=20,ZOL_ZptFileTargetSet,2\nint=1\nstring=1,A\n(\nstring=1,-\n)");
    EXPECT_THROW(readRecord(old, missing), ZOL_InstantiationException);
}

}  // namespace
