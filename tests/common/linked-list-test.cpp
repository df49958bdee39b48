#include "cu/linked-list.h"

#include <gtest/gtest.h>

#include <string>

namespace {

class LinkedList : public testing::Test {
protected:
    LinkedList()
        : list(new_LinkedList([](void* data) { deleted += *static_cast<char*>(data); }, 0)) {
        deleted.clear();
    }
    ~LinkedList() override { delete_LinkedList(list); }

    llNode_t* append(char* text) { return list->llInsertAtBottom(list, text); }

    std::string content() const {
        std::string text;
        for (llNode_t* node = list->llGetNextItem(list, nullptr); node;
             node = list->llGetNextItem(list, node))
            text += *static_cast<char*>(list->llGetData(list, node));
        return text;
    }
    std::string byIndex() const {
        std::string text;
        for (unsigned int at = 0; at < list->llGetNumItems(list); ++at)
            text += *static_cast<char*>(list->llGetItemAt(list, at)->data);
        return text;
    }

    static inline std::string deleted;
    LinkedList_t* list;
    char a[2] = "a", b[2] = "b", c[2] = "c", d[2] = "D";
};

TEST_F(LinkedList, keepsItsOrderAndItsCursor) {
    EXPECT_TRUE(llIsEmpty(list));
    append(a);
    append(b);
    append(c);
    EXPECT_EQ(byIndex(), "abc");
    llInsertAtTop(list, d);
    EXPECT_EQ(byIndex(), "Dabc");
    EXPECT_EQ(content(), "Dabc");
    EXPECT_EQ(llGetItemAt(list, 4), nullptr);
    EXPECT_EQ(llGetItemAt(list, 1)->data, a);
}

TEST_F(LinkedList, deletesNodesWithTheirData) {
    llNode_t* const first = append(a);
    append(b);
    llNode_t* const last = append(c);
    llNode_t stranger = {};
    EXPECT_EQ(llDeleteItem(list, &stranger), 0);
    EXPECT_EQ(byIndex(), "abc");
    EXPECT_EQ(llDeleteItem(list, last), 1);
    EXPECT_EQ(llDeleteItem(list, first), 1);
    append(d);
    EXPECT_EQ(byIndex(), "bD");
    EXPECT_EQ(deleted, "ca");
    llDeleteAllItems(list);
    EXPECT_TRUE(llIsEmpty(list));
    EXPECT_EQ(deleted, "cabD");
    append(a);
    EXPECT_EQ(content(), "a");
}

TEST_F(LinkedList, findsAllItemsOfAKey) {
    append(a);
    llNode_t* const found = append(d);
    append(b);
    llNode_t* const next = append(d);
    EXPECT_EQ(llFindItem(list, "d", ListSearchForString), nullptr);
    EXPECT_EQ(llFindItem(list, "d", ListSearchForStringi), found);
    EXPECT_EQ(llFindItemDup(list, found, "d", ListSearchForStringi), next);
    EXPECT_EQ(llFindItemDup(list, next, "d", ListSearchForStringi), nullptr);
    EXPECT_EQ(llFindItem(list, b, ListSearchForPointer)->data, b);
}

TEST_F(LinkedList, sortsItsNodes) {
    const auto compare = [](const void* one, const void* other, void*) {
        return *static_cast<const char*>(static_cast<const llNode_t*>(one)->data) -
               *static_cast<const char*>(static_cast<const llNode_t*>(other)->data);
    };
    llSortList(list, compare, nullptr);
    EXPECT_EQ(content(), "");
    static char digits[] = "31232110990";
    for (char* digit = digits; *digit; ++digit)
        append(digit);
    llSortList(list, compare, nullptr);
    EXPECT_EQ(content(), "00111223399");
    append(a);
    EXPECT_EQ(content(), "00111223399a");
}

}  // namespace
