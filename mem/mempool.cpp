#include "mem/mempool.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <new>
#include <utility>

#include "cu/require.h"
#include "unx/psmutex.h"
#include "unx/psshm.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "mem/mempool";

constexpr int HEADER = sizeof(BufHead);
static_assert(HEADER == 24);
constexpr int ALIGNMENT = 8;
constexpr unsigned long LARGEST_BLOCK = INT_MAX - HEADER - ALIGNMENT;
constexpr unsigned long LARGEST_POOL_KB = INT_MAX / 1024;
constexpr int GROWTH = 520;
constexpr int LARGEST_GROWTH = 1000000;
constexpr int NO_SEGMENT = -1;

pthread_mutex_t mempool_mutex = PTHREAD_RECURSIVE_MUTEX_INITIALIZER_NP;
// Neither is ever destroyed: threads may still use their pools when the process ends.
auto& PoolTable = *new std::vector<PEntry>;        // entry 0 is never used
auto& FreeEntryList = *new std::vector<mpHandle>;  // the last is taken first
int PoolCount = 0;
int PoolHiCount = 0;
bool MemFull = false;
bool poolOverride = false;
char EmptyString[1] = "";

constexpr int roundUp(int size) {
    return (size + ALIGNMENT - 1) / ALIGNMENT * ALIGNMENT;
}

int PoolEntryCount() {
    return static_cast<int>(PoolTable.size());
}

bool isInUse(mpHandle handle) {
    return handle >= 1 && handle < PoolEntryCount() && PoolTable[handle].incSize > 0;
}

PEntry* entryOf(mpHandle handle) {
    REQUIRE(handle >= 1 && handle < PoolEntryCount());
    PEntry* const poolP = &PoolTable[handle];
    REQUIRE(poolP->incSize > 0);
    return poolP;
}

bool addEntries() {
    const int growth =
        TEST_MEMPOOLSIZE.set ? std::clamp(TEST_MEMPOOLSIZE.value, 1, LARGEST_GROWTH) : GROWTH;
    const int first = std::max(PoolEntryCount(), 1);
    const int end = first + growth;
    try {
        FreeEntryList.reserve(end);
        PoolTable.resize(end);
    } catch (const std::bad_alloc&) {
        return false;
    }
    for (mpHandle handle = end - 1; handle >= first; --handle)
        FreeEntryList.push_back(handle);
    return true;
}

BufHead* newChunk(const PEntry& pool, int payload) {
    int segment = NO_SEGMENT;
    const std::size_t size = static_cast<std::size_t>(payload) + HEADER;
    void* const memory = pool.shared
                             ? pkShmMalloc(std::max<std::size_t>(size, pool.incSize), &segment)
                             : std::malloc(size);
    return memory ? new (memory) BufHead{0, payload, segment, {}} : nullptr;
}

void releaseChunk(BufHead* chunk) {
    if (chunk->segment == NO_SEGMENT)
        std::free(chunk);
    else
        pkReleaseShrMem(chunk->segment, chunk);
}

using Chunks = std::vector<BufHead*>;

// The chunk that the block fills best; the end when none has the room.
Chunks::iterator findChunk(Chunks& chunks, int size) {
    const auto isTooSmall = [](const BufHead* chunk, int wanted) { return chunk->free < wanted; };
    if (!TEST_MEMPOOLSIMPLESEARCH.set)
        return std::lower_bound(chunks.begin(), chunks.end(), size, isTooSmall);
    return std::find_if(chunks.begin(), chunks.end(),
                        [&](const BufHead* chunk) { return !isTooSmall(chunk, size); });
}

// The end when there is no memory.
Chunks::iterator addChunk(PEntry& pool, int size) {
    Chunks& chunks = pool.chunks;
    try {
        chunks.push_back(nullptr);
    } catch (const std::bad_alloc&) {
        TRACE(TR_MEMORY, "PoolGet(): No memory for pointers of lists\n");
        return chunks.end();
    }
    chunks.back() = newChunk(pool, poolOverride ? size : std::max(size, pool.payloadSize));
    if (chunks.back())
        return chunks.end() - 1;
    chunks.pop_back();
    return chunks.end();
}

}  // namespace

void mpPoolInit() {
    if (!PoolTable.empty())
        return;
    psMutexInit(&mempool_mutex, nullptr, "mempool_mutex");
    MemFull = poolOverride = false;
}

int mpDestroyAll() {
    {
        const psMutexHold hold(&mempool_mutex);
        for (PEntry& pool : PoolTable)
            PoolDestroy(&pool);
        PoolTable = {};
        FreeEntryList = {};
        PoolCount = 0;
    }
    return psMutexDestroy(&mempool_mutex);
}

mpHandle qrxpCreate(unsigned long sizeKb, const char* file, unsigned int line) {
    const psMutexHold hold(&mempool_mutex);
    if (sizeKb > LARGEST_POOL_KB)
        return -1;
    if (FreeEntryList.empty() && !addEntries()) {
        if (PoolTable.empty())
            trNlsLogPrintf(SOURCE, __LINE__, TR_MEMORY, 21150);
        else
            trNlsLogPrintf(SOURCE, __LINE__, TR_MEMORY, 21152);
        return -1;
    }
    const mpHandle handle = FreeEntryList.back();
    FreeEntryList.pop_back();
    PEntry& pool = PoolTable[handle];
    const int kb = static_cast<int>(sizeKb);
    pool.incSize = kb > 1 ? kb * 1024 : 2048;
    pool.payloadSize = roundUp(pool.incSize - HEADER) - 8 * kb;
    if (TR_MEMORY)
        trNlsPrintf(SOURCE, __LINE__, 21151, handle, pool.incSize, file, static_cast<int>(line));
    PoolHiCount = std::max(PoolHiCount, ++PoolCount);
    return handle;
}

void qrxpDestroy(mpHandle handle, const char* file, unsigned int line) {
    const psMutexHold hold(&mempool_mutex);
    if (!isInUse(handle)) {
        trNlsPrintf(SOURCE, __LINE__, 21153, handle);
        return;
    }
    PEntry* const pool = &PoolTable[handle];
    if (TR_MEMORY) {
        trNlsPrintf(SOURCE, __LINE__, 21154, handle, file, static_cast<int>(line));
        DisplayStats(pool);
    }
    PoolDestroy(pool);
    --PoolCount;
}

void* mpAlloc(mpHandle handle, unsigned long size) {
    const psMutexHold hold(&mempool_mutex);
    PEntry* const pool = entryOf(handle);
    if (size == 0) {
        trNlsLogPrintf(SOURCE, __LINE__, TR_MEMORY, 21155, handle);
        return nullptr;
    }
    void* const block = PoolGet(pool, size);
    if (block && TR_MEMORY)
        trNlsPrintf(SOURCE, __LINE__, 21158, static_cast<int>(size), handle);
    if (!block && (TR_MEMORY || TR_GENERAL))
        trNlsLogPrintf(SOURCE, __LINE__, TR_MEMORY, 21157, handle);
    return block;
}

char* mpStrDup(mpHandle handle, const char* text) {
    const psMutexHold hold(&mempool_mutex);
    PEntry* const pool = entryOf(handle);
    if (!*text)
        return EmptyString;
    const std::size_t size = std::strlen(text) + 1;
    void* const block = PoolGet(pool, size);
    if (block)
        return static_cast<char*>(std::memcpy(block, text, size));
    if (TR_MEMORY || TR_GENERAL)
        trNlsPrintf(SOURCE, __LINE__, 21159, text, handle);
    return nullptr;
}

int mpStatus(mpHandle handle) {
    const psMutexHold hold(&mempool_mutex);
    return handle >= 1 && handle < PoolEntryCount() ? PoolTable[handle].full : -1;
}

int mpGetPeakMP() {
    const psMutexHold hold(&mempool_mutex);
    return PoolHiCount;
}

void mpPoolOverride() {
    const psMutexHold hold(&mempool_mutex);
    poolOverride = true;
}

void mpSetShmPoolBit(mpHandle handle) {
    const psMutexHold hold(&mempool_mutex);
    entryOf(handle)->shared = true;
}

int mpGetShmPoolID(mpHandle handle) {
    const psMutexHold hold(&mempool_mutex);
    const PEntry* const pool = entryOf(handle);
    return pool->chunks.empty() ? NO_SEGMENT : pool->chunks.back()->segment;
}

void* mpGetShmPoolAddr(mpHandle handle) {
    const psMutexHold hold(&mempool_mutex);
    const PEntry* const pool = entryOf(handle);
    return pool->chunks.empty() ? nullptr : pool->chunks.back();
}

void* PoolGet(PEntry* pool, unsigned long size) {
    if (pool->full || size > LARGEST_BLOCK)
        return nullptr;
    const int wanted = std::max(roundUp(static_cast<int>(size)), ALIGNMENT);
    Chunks& chunks = pool->chunks;
    auto found = poolOverride ? chunks.end() : findChunk(chunks, wanted);
    if (found == chunks.end())
        found = addChunk(*pool, wanted);
    if (found == chunks.end()) {
        pool->full = MemFull = true;
        return nullptr;
    }
    BufHead* const chunk = *found;
    char* const block = reinterpret_cast<char*>(chunk) + HEADER + chunk->used;
    chunk->used += wanted;
    chunk->free -= wanted;
    for (; found != chunks.begin() && chunk->free < found[-1]->free; --found)
        std::swap(found[0], found[-1]);
    return block;
}

void PoolDestroy(PEntry* pool) {
    if (pool->incSize == 0)
        return;
    std::for_each(pool->chunks.begin(), pool->chunks.end(), releaseChunk);
    *pool = {};
    FreeEntryList.push_back(static_cast<mpHandle>(pool - PoolTable.data()));
    // Memory has come back.
    if (std::exchange(MemFull, false))
        for (PEntry& each : PoolTable)
            each.full = false;
}

void DisplayStats(const PEntry* pool) {
    if (!TR_MEMORY)
        return;
    trNlsPrintf(SOURCE, __LINE__, 21161, pool->incSize);
    int number = 0;
    long payload = 0;
    long free = 0;
    for (const BufHead* chunk : pool->chunks) {
        trNlsPrintf(SOURCE, __LINE__, 21162, ++number, chunk->used + chunk->free, chunk->free);
        payload += chunk->used + chunk->free;
        free += chunk->free;
    }
    const auto total = [](long bytes) { return static_cast<int>(bytes); };
    trNlsPrintf(SOURCE, __LINE__, 21163, total(payload + HEADER * number), total(payload),
                total(free), total(payload - free));
}
