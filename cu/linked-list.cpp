#include "cu/linked-list.h"

#include <cstdlib>
#include <functional>

#include "cu/text.h"
#include "ut/sort.h"

namespace {

void* allocate(mpHandle pool, std::size_t size) {
    return pool ? mpAlloc(pool, size) : std::malloc(size);
}

// The memory of a pool comes back with the pool.
void release(mpHandle pool, void* block) {
    if (!pool)
        std::free(block);
}

llNode_t* newNode(const LinkedList_t* list, llNode_t* next, void* data) {
    llNode_t* const node = llNodeAlloc(list->pool);
    if (node)
        *node = {next, data};
    return node;
}

void resetCursor(LinkedList_t* list) {
    list->cursorNode = nullptr;
    list->cursorIndex = 0;
}

void deleteNode(const LinkedList_t* list, llNode_t* node) {
    if (list->destructor)
        list->destructor(node->data);
    release(list->pool, node);
}

llNode_t* find(llNode_t* from, const void* key, llCompare_t compare) {
    while (from && compare(from->data, key) != DS_EQUAL)
        from = from->next;
    return from;
}

dsCompare_t toResult(int order) {
    return order == 0 ? DS_EQUAL : order > 0 ? DS_GREATER : DS_LESS;
}

}  // namespace

LinkedList_t* new_LinkedList(llDestructor_t destructor, mpHandle pool) {
    auto* const list = static_cast<LinkedList_t*>(allocate(pool, sizeof(LinkedList_t)));
    if (list)
        *list = {llIsEmpty,
                 llInsertAtTop,
                 llInsertAtBottom,
                 llDeleteItem,
                 llDeleteAllItems,
                 llFindItem,
                 llFindItemDup,
                 llGetNumItems,
                 llGetData,
                 llGetNextItem,
                 llGetItemAt,
                 llSortList,
                 llGetMemPool,
                 nullptr,
                 nullptr,
                 nullptr,
                 0,
                 0,
                 pool,
                 destructor};
    return list;
}

void delete_LinkedList(LinkedList_t* list) {
    if (!list || list->pool)
        return;
    llDeleteAllItems(list);
    std::free(list);
}

llNode_t* llNodeAlloc(mpHandle pool) {
    return static_cast<llNode_t*>(allocate(pool, sizeof(llNode_t)));
}

int llIsEmpty(const LinkedList_t* list) {
    return list->count == 0;
}

llNode_t* llInsertAtTop(LinkedList_t* list, void* data) {
    llNode_t* const node = newNode(list, list->head, data);
    if (!node)
        return nullptr;
    resetCursor(list);
    list->head = node;
    if (!list->tail)
        list->tail = node;
    ++list->count;
    return node;
}

llNode_t* llInsertAtBottom(LinkedList_t* list, void* data) {
    llNode_t* const node = newNode(list, nullptr, data);
    if (!node)
        return nullptr;
    (list->tail ? list->tail->next : list->head) = node;
    list->tail = node;
    ++list->count;
    return node;
}

int llDeleteItem(LinkedList_t* list, llNode_t* node) {
    if (!list || !node)
        return 0;
    llNode_t* before = nullptr;
    unsigned int index = 0;
    for (llNode_t* at = list->head; at != node; at = at->next) {
        if (!at)
            return 0;
        before = at;
        ++index;
    }
    if (list->cursorIndex >= index)
        resetCursor(list);
    (before ? before->next : list->head) = node->next;
    if (list->tail == node)
        list->tail = before;
    --list->count;
    deleteNode(list, node);
    return 1;
}

void llDeleteAllItems(LinkedList_t* list) {
    for (llNode_t* node = list->head; node;) {
        llNode_t* const next = node->next;
        deleteNode(list, node);
        node = next;
    }
    list->head = list->tail = nullptr;
    list->count = 0;
    resetCursor(list);
}

llNode_t* llFindItem(LinkedList_t* list, const void* key, llCompare_t compare) {
    return find(list->head, key, compare);
}

llNode_t* llFindItemDup(LinkedList_t* list, llNode_t* after, const void* key, llCompare_t compare) {
    return find(llGetNextItem(list, after), key, compare);
}

unsigned int llGetNumItems(const LinkedList_t* list) {
    return list->count;
}

void* llGetData(const LinkedList_t*, const llNode_t* node) {
    return node->data;
}

llNode_t* llGetNextItem(const LinkedList_t* list, const llNode_t* node) {
    return node ? node->next : list->head;
}

llNode_t* llGetItemAt(LinkedList_t* list, unsigned int index) {
    if (index >= list->count)
        return nullptr;
    if (!list->cursorNode || list->cursorIndex > index) {
        list->cursorNode = list->head;
        list->cursorIndex = 0;
    }
    for (; list->cursorIndex < index; ++list->cursorIndex)
        list->cursorNode = list->cursorNode->next;
    return list->cursorNode;
}

LinkedList_t* llSortList(LinkedList_t* list, llSort_t compare, void* context) {
    resetCursor(list);
    void* last;
    list->head = static_cast<llNode_t*>(sortBinMerge(list->head, last, compare, context));
    list->tail = static_cast<llNode_t*>(last);
    return list;
}

mpHandle llGetMemPool(const LinkedList_t* list) {
    return list->pool;
}

dsCompare_t ListSearchForPointer(const void* data, const void* key) {
    return data == key ? DS_EQUAL : std::greater<>()(data, key) ? DS_GREATER : DS_LESS;
}

dsCompare_t ListSearchForString(const void* data, const void* key) {
    return toResult(StrCmp(static_cast<const char*>(data), static_cast<const char*>(key)));
}

dsCompare_t ListSearchForStringi(const void* data, const void* key) {
    return toResult(StriCmp(static_cast<const char*>(data), static_cast<const char*>(key)));
}

void StandardFreeDestructor(void* data) {
    std::free(data);
}
