// A singly linked list of untyped data, as the directory listings hand it out.
//
// The list does not own its data; a destructor given at its creation is called for the data of
// every node that is deleted. A list in a memory pool is released with the pool (mem/mempool.h).
#pragma once

#include "mem/mempool.h"

struct llNode_t {
    llNode_t* next;  // first: sortBinMerge relinks the nodes
    void* data;
};

enum dsCompare_t : int { DS_EQUAL = 0, DS_GREATER = 1, DS_LESS = 2 };

struct LinkedList_t;
using llCompare_t = dsCompare_t (*)(const void* data, const void* key);
using llSort_t = int (*)(const void* node, const void* other, void* context);
using llDestructor_t = void (*)(void* data);

int llIsEmpty(const LinkedList_t* list);
// The new node; null when there is no memory for it.
llNode_t* llInsertAtTop(LinkedList_t* list, void* data);
llNode_t* llInsertAtBottom(LinkedList_t* list, void* data);
int llDeleteItem(LinkedList_t* list, llNode_t* node);
void llDeleteAllItems(LinkedList_t* list);
// The first node equal to the key, and the next one after a node; null when there is none.
llNode_t* llFindItem(LinkedList_t* list, const void* key, llCompare_t compare);
llNode_t* llFindItemDup(LinkedList_t* list, llNode_t* after, const void* key, llCompare_t compare);
unsigned int llGetNumItems(const LinkedList_t* list);
void* llGetData(const LinkedList_t* list, const llNode_t* node);
// The node behind the given one, the first for null.
llNode_t* llGetNextItem(const LinkedList_t* list, const llNode_t* node);
// Walking a list in index order costs one step a call.
llNode_t* llGetItemAt(LinkedList_t* list, unsigned int index);
LinkedList_t* llSortList(LinkedList_t* list, llSort_t compare, void* context);
mpHandle llGetMemPool(const LinkedList_t* list);

struct LinkedList_t {
    decltype(&::llIsEmpty) llIsEmpty;
    decltype(&::llInsertAtTop) llInsertAtTop;
    decltype(&::llInsertAtBottom) llInsertAtBottom;
    decltype(&::llDeleteItem) llDeleteItem;
    decltype(&::llDeleteAllItems) llDeleteAllItems;
    decltype(&::llFindItem) llFindItem;
    decltype(&::llFindItemDup) llFindItemDup;
    decltype(&::llGetNumItems) llGetNumItems;
    decltype(&::llGetData) llGetData;
    decltype(&::llGetNextItem) llGetNextItem;
    decltype(&::llGetItemAt) llGetItemAt;
    decltype(&::llSortList) llSortList;
    decltype(&::llGetMemPool) llGetMemPool;

    llNode_t* head;
    llNode_t* tail;
    llNode_t* cursorNode;  // what llGetItemAt found last, and where
    unsigned int cursorIndex;
    unsigned int count;
    mpHandle pool;  // 0: the list lives on the heap
    llDestructor_t destructor;
};

LinkedList_t* new_LinkedList(llDestructor_t destructor, mpHandle pool);
void delete_LinkedList(LinkedList_t* list);
llNode_t* llNodeAlloc(mpHandle pool);

dsCompare_t ListSearchForPointer(const void* data, const void* key);
dsCompare_t ListSearchForString(const void* data, const void* key);
dsCompare_t ListSearchForStringi(const void* data, const void* key);
// For lists whose data are heap blocks.
void StandardFreeDestructor(void* data);
