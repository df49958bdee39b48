/*
 * Containers are written to a string stream and read back through free functions. The template
 * argument picks the record type of the container counts, nested ones included, and reading must
 * name the same type as writing. Reading lets null objects in a map pass; a separate call refuses
 * them. A text that ends too early makes the reading itself throw.
 */
#include "library/base/zol-streamedfields.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-list.h"
#include "library/base/zol-number.h"
#include "library/base/zol-owningmap.h"
#include "library/base/zol-stringserialization.h"

namespace {

using Numbers = ZOL_OwningMap<unsigned int, ZOL_Number, ZOL_BasicType<unsigned int>>;

template <class Count, class Field>
ZOL_CString written(const Field& field) {
    ZOL_StringSerialization stream;
    ZOL_writeField<Count>(stream, field);
    return stream.getData();
}

TEST(StreamedFields, theCallerNamesTheCountOfAllContainersInAField) {
    ZOL_HashSet<ZOL_CString, ZOL_List<int>> map;
    map("a", ZOL_MapCreationType::CREATE).append(7);
    EXPECT_EQ(written<long>(map), "\nlong=1\nstring=1,a\nlong=1\nint=7");
    EXPECT_EQ(written<int>(map), "\nint=1\nstring=1,a\nint=1\nint=7");
    EXPECT_EQ(written<unsigned int>(map), "\nuint=1\nstring=1,a\nuint=1\nint=7");

    ZOL_HashSet<ZOL_CString, ZOL_List<int>> read;
    ZOL_StringSerialization stream(written<int>(map));
    ZOL_readField<int>(stream, read);
    EXPECT_EQ(written<int>(read), written<int>(map));
}

TEST(StreamedFields, missingObjectsAreReadAndRefusedOnDemand) {
    Numbers numbers;
    numbers.insert(5, new ZOL_Number(50));
    Numbers read;
    ZOL_StringSerialization sound(written<int>(numbers));
    ZOL_readField<int>(sound, read);
    ZOL_requireObjects(read);
    EXPECT_EQ(int(*read(5, ZOL_MapCreationType::MUST_EXIST)), 50);

    numbers.insert(6, nullptr);
    ZOL_StringSerialization damaged(written<int>(numbers));
    // The map still holds key 5 from the first reading, yet afterwards it has 2 entries and not 3.
    ZOL_readField<int>(damaged, read);
    EXPECT_EQ(read.entries(), 2);
    EXPECT_THROW(ZOL_requireObjects(read), ZOL_InstantiationException);
    // The refusal also empties the map, so a caller that catches the exception finds no null
    // object in it.
    EXPECT_TRUE(read.isEmpty());
}

TEST(StreamedFields, aDamagedRecordLeavesNoKeyBehind) {
    Numbers numbers;
    numbers.insert(5, nullptr);
    numbers.insert(6, new ZOL_Number(60));
    const ZOL_CString text = written<int>(numbers);
    // Without its last two characters the text ends inside its last record.
    ZOL_StringSerialization cut(text(0, text.length() - 2));
    Numbers read;
    EXPECT_THROW(ZOL_readField<int>(cut, read), ZOL_InstantiationException);
    EXPECT_TRUE(read.isEmpty());
}

}  // namespace
