// Memory pools: many small blocks taken from a pool, all released at once with it.
//
// A pool grows in chunks and serves a request from the chunk that it fits best. Pools are named by
// small handles into one table for the process; mpPoolInit must run before anything else here.
#pragma once

#include <cstddef>
#include <vector>

using mpHandle = int;  // from 1; 0 stands for "no pool"

// Heads every chunk; its payload follows directly.
struct BufHead {
    int used;
    int free;
    BufHead* next;
};

struct PEntry {
    int incSize;  // bytes a chunk takes; 0 for an entry that is not in use
    int payloadSize;
    BufHead* chunks;  // ends at the process's one sentinel
    PEntry* nextFree;
    int shared;
    int shmId;  // -1 while the pool has no shared segment
    int full;
    mpHandle handle;
    std::vector<BufHead*>* sorted;  // by free space; null when chunks are found by walking
};

void mpPoolInit();
// The result of destroying the mutex.
int mpDestroyAll();

// A pool whose chunks take that many KB, or -1. File and line name the caller in the trace.
mpHandle qrxpCreate(unsigned long sizeKb, const char* file, unsigned int line);
void qrxpDestroy(mpHandle pool, const char* file, unsigned int line);

// A block aligned to 8 bytes; null when there is no memory or the size cannot be served.
void* mpAlloc(mpHandle pool, unsigned long size);
char* mpStrDup(mpHandle pool, const char* text);

// 1 for a pool that ran out of memory, 0 for one that did not, -1 for a handle outside the table.
int mpStatus(mpHandle pool);
int mpGetPeakMP();
// From now on every request gets a chunk of its own.
void mpPoolOverride();

void mpSetShmPoolBit(mpHandle pool);
int mpGetShmPoolID(mpHandle pool);
void* mpGetShmPoolAddr(mpHandle pool);

// The steps behind the functions above; the caller holds the pools' mutex.
void* PoolGet(PEntry* pool, unsigned long size);
void PoolDestroy(PEntry* pool);
void DisplayStats(const PEntry* pool);
