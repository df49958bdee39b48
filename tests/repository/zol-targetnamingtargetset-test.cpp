/*
 * Checks target sets whose volume names follow a pattern. A set is chosen by an identifier, a
 * serialized Id that holds the pattern along with the name of the set, and the choice then decides
 * which target belongs to a source volume. Restoring uses the same identifiers, so older ones and
 * those of another pattern are covered too.
 */
#include "repository/zol-targetnamingtargetset.h"

#include "tests/failure.h"
#include "tests/profile/statements.h"
#include "tests/releases.h"
#include "tests/repository/volumes.h"

namespace {

using TargetSet = ZOL_TargetNamingTargetSet;
using Id = TargetSet::Id;

// The iterator refers to a local list that ends with this function, so the target set has to take
// the names over while it is constructed.
TargetSet make(std::initializer_list<const char*> names, const char* pattern) {
    const ZOL_List<ZOL_CString> list = listOf(names);
    return TargetSet("KV7.PRD", "STANDARD", list.getUnsafeCollectionIterator(), pattern);
}

// Only the first %SOURCE and the first %TARGETSET are replaced; repeated ones stay as text. Both
// must occur in the pattern, in capitals.
TEST(TargetNaming, FillsInTheFirstOfEachPlaceholder) {
    const struct {
        const char* pattern;
        const char* target;
    } cases[] = {{"%SOURCE_%TARGETSET", "vol1_A"},
                 {"%TARGETSET%TARGETSET_%SOURCE%SOURCE", "A%TARGETSET_vol1%SOURCE"}};
    for (const auto& [pattern, target] : cases)
        EXPECT_EQ(Id("q", pattern, "A").getTargetFor("vol1"), target);
    for (const char* pattern : {"%source_%TARGETSET", "%SOURCE", ""})
        EXPECT_TRUE(raises("PXL8409E", "%SOURCE and %TARGETSET", [&] { make({"A"}, pattern); }));
}

TEST(TargetNaming, SelectsASetByItsIdentifier) {
    TargetSet sets = make({"A", "B"}, "%SOURCE_%TARGETSET");
    const ZOL_List<ZOL_CString> ids = sets.getTargetSetNames("");
    ASSERT_EQ(ids.entries(), 2);
    EXPECT_EQ(sets.getHumanReadableTargetSetName(ids[1]), "B");
    // A text that is no identifier is shown as it stands.
    EXPECT_EQ(sets.getHumanReadableTargetSetName("plain"), "plain");

    ZOL_List<ZOL_CString> sources = listOf({"v1", "v2"});
    // Targets can be matched only after a set has been selected.
    EXPECT_THROW(sets.getMatchingList(sources), ZOL_NullPointerException);
    TargetSet::Recommendation none;
    sets.selectTargetSet(ids[1], none);
    EXPECT_THROW(sets.selectTargetSet("plain", none), ZOL_Exception);
    EXPECT_THROW(sets.selectTargetSet(TargetSet().getTargetSetName(), none),
                 ZOL_InstantiationException);
    EXPECT_EQ(sets.getTargetSetName(), ids[1]) << "what is no identifier changes nothing";

    // The copy keeps the selection of B, so source v2 leads to the target v2_B.
    const TargetSet::MatchingList matches = TargetSet(sets).getMatchingList(sources);
    EXPECT_EQ(matches.entries(), 2);
    ASSERT_TRUE(matches.contains("v2_B"));
    EXPECT_EQ(matches.peekValue("v2_B")->source, "v2");
    EXPECT_EQ(matches.peekValue("v2_B")->kind, TargetSet::Match::MATCH_IMPERATIVE);

    EXPECT_TRUE(raises("PXL8309E", "TARGET_SETS",
                       [] { make({}, "%SOURCE_%TARGETSET").getTargetSetNames(""); }));
}

TEST(TargetNaming, RestoresWhatThePatternStillNames) {
    TargetSet sets = make({"A"}, "%SOURCE_%TARGETSET");
    Volumes backup("b1");
    backup.targetSet = sets.getTargetSetNames("").first();
    // Validation also selects the set that the backup names.
    EXPECT_NO_THROW(sets.validateTargetSetsForRestore(backup));
    EXPECT_EQ(sets.getTargetSetName(), backup.targetSet);
    ZOL_StringSerialization old;
    // An identifier of release 1 lacks the separate name of the set. It is still recognized, and
    // the current form of the identifier is selected.
    old.setVersionForSerializable(Id::className, 1);
    const Id id("KV7.PRD", "%SOURCE_%TARGETSET", "A");
    old.push(&id);
    Volumes oldBackup("b1");
    oldBackup.targetSet = old.getData();
    EXPECT_NO_THROW(sets.validateTargetSetsForRestore(oldBackup));
    EXPECT_EQ(sets.getTargetSetName(), backup.targetSet);

    backup.sources.insert("v1_A", "v1");
    EXPECT_NO_THROW(sets.validateTargetSetsForRestore(backup));
    // The pattern gives v2_A for v2, so the recorded target v2_old can no longer be named.
    backup.sources.insert("v2_old", "v2");
    EXPECT_TRUE(raises("PXL8563E", "v2_old of source volume v2",
                       [&] { sets.validateTargetSetsForRestore(backup); }));
    EXPECT_TRUE(raises("PXL8564E", "target set A is", [&] {
        make({"A"}, "%TARGETSET_%SOURCE").validateTargetSetsForRestore(backup);
    })) << "of another pattern";
}

TEST(TargetNaming, ReadsTheRecordsOfEachRelease) {
    // Release 1 stores the pattern with the set filled in, %SOURCE_A, and has only this to show as
    // a name. Release 2 adds the A.
    expectReleases(Id("q", "%SOURCE_%TARGETSET", "A"), Id(),
                   [](Id& id) { return std::string(id.toCString().data()); },
                   {{1, "\nstring=1,q\nstring=9,%SOURCE_A", "%SOURCE_A"},
                    {2, "\nstring=1,q\nstring=9,%SOURCE_A\nstring=1,A", "A"}});

    TargetSet sets = make({"A"}, "%SOURCE_%TARGETSET");
    TargetSet::Recommendation none;
    sets.selectTargetSet(sets.getTargetSetNames("").first(), none);
    TargetSet copy;
    readRecord(copy, writtenAs(1, sets));
    EXPECT_TRUE(copy == sets);
}

}  // namespace
