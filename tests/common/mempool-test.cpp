/*
 * Runs the memory pools through their C functions: numbering of handles, cutting of blocks from
 * chunks, refusal of bad sizes, shared memory and use by a linked list. The fixture sets up the
 * pool table before a test and destroys the pools after it, so tests can name pools by number and
 * need not free blocks. Expected addresses are given as distances between blocks, which pins down
 * rounding and the choice of chunk.
 */
#include "mem/mempool.h"

#include <sys/shm.h>

#include <cstring>

#include "cu/linked-list.h"
#include "tests/common/trace.h"

namespace {

class MemoryPool : public TraceFixture {
protected:
    MemoryPool() { mpPoolInit(); }
    ~MemoryPool() override { mpDestroyAll(); }

    static mpHandle create(unsigned long sizeKb) { return qrxpCreate(sizeKb, "tests/mempool", 1); }
    static void destroy(mpHandle pool) { qrxpDestroy(pool, "tests/mempool", 2); }
    static char* take(mpHandle pool, unsigned long size) {
        return static_cast<char*>(mpAlloc(pool, size));
    }
};

TEST_F(MemoryPool, recyclesItsHandles) {
    EXPECT_EQ(create(0), 1);
    EXPECT_EQ(create(0), 2);
    EXPECT_EQ(create(0), 3);
    destroy(1);
    destroy(2);
    destroy(2);
    // The handle freed last is used first. The second destroy(2) must not free the number twice.
    EXPECT_EQ(create(0), 2);
    EXPECT_EQ(mpStatus(2), 0);
    EXPECT_EQ(mpStatus(0), -1);
    EXPECT_EQ(mpStatus(10000), -1);

    // The table grows while pools are in use.
    trProcTestFlags("MEMPOOLSIZE:1");
    char* const text = mpStrDup(2, "kept");
    for (int at = 0; at < 1000; ++at)
        create(0);
    EXPECT_STREQ(text, "kept");
    // Pools 2 and 3 were alive and 1 was free, so the 1000 pools took 1 and 4 to 1002.
    EXPECT_EQ(create(0), 1003);
}

TEST_F(MemoryPool, remembersItsHighestNumber) {
    // The peak may stem from earlier tests, so one pool more than it is needed to move it.
    const int most = mpGetPeakMP() + 1;
    for (int at = 0; at < most; ++at)
        create(0);
    destroy(1);
    EXPECT_EQ(mpGetPeakMP(), most);
}

// Both ways to search choose the chunk that is filled best.
TEST_F(MemoryPool, servesBlocksOneBehindTheOther) {
    for (const char* flags : {"", "MEMPOOLSIMPLESEARCH"}) {
        trProcTestFlags(flags);
        const mpHandle pool = create(0);
        char* const first = take(pool, 1);
        char* const second = take(pool, 9);
        // Sizes are rounded up to multiples of 8: 1 takes 8 bytes, 9 takes 16 and 1900 takes 1904,
        // together 1928 of 2024.
        EXPECT_EQ(second, first + 8);
        char* const third = take(pool, 1900);
        EXPECT_EQ(third, second + 16);
        // 96 bytes of the chunk's 2024 are left.
        char* const elsewhere = take(pool, 97);
        EXPECT_EQ(take(pool, 8), third + 1904);
        EXPECT_EQ(take(pool, 100), elsewhere + 104);
        std::memset(mpAlloc(pool, 100000), 1, 100000);
    }
}

TEST_F(MemoryPool, refusesWhatItCannotServe) {
    const mpHandle pool = create(2);
    EXPECT_EQ(mpAlloc(pool, 0), nullptr);
    // Cut to 32 bits, the first size would be 8; rounding up would carry the others past their
    // type's range.
    for (const unsigned long size : {(1ul << 32) + 8, (1ul << 31) - 1, ~0ul})
        EXPECT_EQ(mpAlloc(pool, size), nullptr);
    EXPECT_EQ(create(1ul << 21), -1);
    EXPECT_EQ(create(1ul << 32), -1);
    EXPECT_EQ(mpStatus(pool), 0);
    EXPECT_NE(mpAlloc(pool, 8), nullptr);
    EXPECT_EQ(mpStrDup(pool, ""), mpStrDup(pool, ""));
}

TEST_F(MemoryPool, canLieInSharedMemory) {
    const mpHandle unused = create(0);
    mpSetShmPoolBit(unused);
    EXPECT_EQ(mpGetShmPoolID(unused), -1);
    destroy(unused);

    const mpHandle pool = create(0);
    mpSetShmPoolBit(pool);
    char* const text = mpStrDup(pool, "shared");
    const int id = mpGetShmPoolID(pool);
    EXPECT_EQ(static_cast<char*>(mpGetShmPoolAddr(pool)) + 24, text);
    // A second segment does not make the pool forget the first.
    mpAlloc(pool, 5000);
    // If the pool still reports the first segment, -1 stands in, for which shmctl fails as well.
    const int second = mpGetShmPoolID(pool) == id ? -1 : mpGetShmPoolID(pool);
    shmid_ds status;
    EXPECT_EQ(shmctl(id, IPC_STAT, &status), 0);
    destroy(pool);
    EXPECT_EQ(shmctl(id, IPC_STAT, &status), -1);
    EXPECT_EQ(shmctl(second, IPC_STAT, &status), -1);
}

TEST_F(MemoryPool, carriesLists) {
    const mpHandle pool = create(0);
    LinkedList_t* const list = new_LinkedList(StandardFreeDestructor, pool);
    // Freeing this array would be an error, so the list in a pool must leave its items alone.
    char data[] = "not from the heap";
    for (int at = 0; at < 1000; ++at)
        llInsertAtTop(list, data);
    EXPECT_EQ(llGetNumItems(list), 1000u);
    EXPECT_EQ(llGetMemPool(list), pool);
    delete_LinkedList(list);
}

TEST_F(MemoryPool, stopsAProgramThatUsesADestroyedPool) {
    const mpHandle pool = create(0);
    destroy(pool);
    EXPECT_DEATH(mpAlloc(pool, 8), "mem/mempool.*poolP->incSize > 0");
}

}  // namespace
