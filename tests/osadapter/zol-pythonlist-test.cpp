/*
 * Checks the typed view of a Python list as a collection: access by position, search, change, and
 * walking in both directions. The lists are built by the Python runtime and hold byte strings.
 * Iterators work on the list itself, so a change made through one of them matters to the others.
 */
#include "osadapter/zol-pythonlist.h"

#include "tests/osadapter/described-host.h"

namespace {

class PythonList : public DescribedHost {
protected:
    using Strings = ZOL_PythonList<ZOL_PythonString>;
    using Iterator = ZOL_UnsafeCollectionIterator<ZOL_PythonString>;

    static std::string walk(const Strings& list, bool forward) {
        std::string text;
        Iterator item(list, forward);
        // A new backward iterator stands behind the last element, so the first --item reaches c.
        while (forward ? item() : --item)
            text += item.key().asPChar();
        return text;
    }

    Strings letters() { return Strings(value("[b'a', b'b', b'c']")); }
};

}  // namespace

TEST_F(PythonList, isACollection) {
    Strings letters = this->letters();
    EXPECT_EQ(walk(letters, true), "abc");
    EXPECT_EQ(walk(letters, false), "cba");
    EXPECT_EQ(letters.index(ZOL_PythonString("b")), 1);
    EXPECT_FALSE(letters.remove(ZOL_PythonString("d")));
    EXPECT_EQ(letters.last().asCString(), "c");

    // This has to outlive the removal of the element and the clearing of the list; it is read
    // again below.
    const ZOL_PythonString& kept = letters.at(1);
    EXPECT_EQ(letters.removeAt(1).asCString(), "b");
    letters.insertAt(0, ZOL_PythonString("x"));
    letters.append(ZOL_PythonString("y"));
    EXPECT_EQ(walk(Strings(static_cast<const ZOL_PythonListBase&>(letters)), true), "xacy");
    letters.clear();
    EXPECT_EQ(kept.asCString(), "b");

    EXPECT_TRUE(letters.isEmpty());
    EXPECT_EQ(walk(letters, true), "");
    EXPECT_THROW(letters.first(), ZOL_IllegalAccessException);
    EXPECT_THROW(letters.last(), ZOL_IllegalAccessException);
    EXPECT_THROW(letters.at(0), ZOL_PythonException);
}

TEST_F(PythonList, iteratorsNoticeWhatOthersRemove) {
    Strings letters = this->letters();
    Iterator first(letters), second(letters);
    ASSERT_TRUE(first() && second());
    first.remove();
    // The list has changed without second's knowledge, so its next step throws, while first, which
    // removed the element itself, goes on with b.
    EXPECT_THROW(second(), ZOL_IllegalAccessException);
    ASSERT_TRUE(first());
    EXPECT_EQ(first.key().asCString(), "b") << "the element behind the removed one";
    letters.append(ZOL_PythonString("d"));
    EXPECT_TRUE(first() && first());
    EXPECT_EQ(first.key().asCString(), "d");
    EXPECT_FALSE(first());
    EXPECT_THROW(first.key(), ZOL_NullPointerException);
    EXPECT_THROW(first.peek(), ZOL_IllegalAccessException);
}

TEST_F(PythonList, refusesSingleElements) {
    // The list is accepted with the number 5 in it; elements are checked when they are taken, so
    // at(1) throws and at(2) still works.
    const Strings mixed(value("[b'a', 5, b'c']"));
    EXPECT_THROW(mixed.at(1), ZOL_IllegalPythonParameterException);
    EXPECT_EQ(mixed.at(2).asCString(), "c");
}
