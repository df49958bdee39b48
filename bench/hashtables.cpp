/*
 * Fills and searches a ZOL_HashSet and a std::unordered_map with the same 1,000 keys and prints
 * how the times compare. The keys and the two tables to be searched are made before the clock
 * starts, so a search is timed without the filling. A fill starts from an empty table and includes
 * its growth and its destruction.
 */
#include <string>
#include <unordered_map>
#include <vector>

#include "bench/compare.h"
#include "library/base/zol-hashset.h"

using Ours = ZOL_HashSet<ZOL_CString, long>;
using Theirs = std::unordered_map<std::string, long>;

// Paths, as most keys of the system are.
template <class Text>
std::vector<Text> paths(int count) {
    std::vector<Text> paths;
    // Key 7 is "/oracle/DB/sapdata1/file7.dbf". It passes through a C string because both text
    // types can be made from one.
    for (int i = 0; i < count; ++i)
        paths.push_back(("/oracle/DB/sapdata1/file" + std::to_string(i) + ".dbf").c_str());
    return paths;
}

Ours fillOurs(const std::vector<ZOL_CString>& keys) {
    Ours table;
    for (const auto& key : keys)
        table.insert(key, 1);
    return table;
}

Theirs fillTheirs(const std::vector<std::string>& keys) {
    Theirs table;
    for (const auto& key : keys)
        table.insert_or_assign(key, 1);
    return table;
}

int main() {
    // One timed run makes 100 * 1,000 = 100,000 insertions or look-ups.
    constexpr int ROUNDS = 100;
    const auto ourKeys = paths<ZOL_CString>(1000);
    const auto theirKeys = paths<std::string>(1000);
    const Ours ours = fillOurs(ourKeys);
    const Theirs theirs = fillTheirs(theirKeys);

    compare(
        "fill a hash table with 1,000 keys", 2.0,
        [&] {
            for (int i = 0; i < ROUNDS; ++i)
                keep(fillOurs(ourKeys));
        },
        [&] {
            for (int i = 0; i < ROUNDS; ++i)
                keep(fillTheirs(theirKeys));
        });
    // Each key searched for is in the table, so misses are not measured.
    compare(
        "search 1,000 keys in a hash table", 2.0,
        [&] {
            for (int i = 0; i < ROUNDS; ++i)
                for (const auto& key : ourKeys)
                    keep(ours.contains(key));
        },
        [&] {
            for (int i = 0; i < ROUNDS; ++i)
                for (const auto& key : theirKeys)
                    keep(theirs.count(key) != 0);
        });
}
