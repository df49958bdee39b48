// Memory pools: many small blocks taken from a pool, all released at once with it. Most of it is
// there for the product's other programs.
//
// A pool grows in chunks and serves a request from the chunk that it fits best. Pools are named by
// small handles into one table for the process; mpPoolInit must run before anything else here.
#pragma once

#include <vector>

using mpHandle = int;  // from 1; 0 stands for "no pool"

// Heads every chunk; its payload follows directly.
struct alignas(8) BufHead {
    int used;
    int free;
    int segment;      // of shared memory; -1 for a chunk from the heap
    int reserved[3];  // programs that attach a segment find its payload behind 24 bytes
};

struct PEntry {
    int incSize = 0;  // bytes a chunk takes; 0 for an entry that is not in use
    int payloadSize = 0;
    std::vector<BufHead*> chunks;  // by increasing free space
    bool shared = false;
    bool full = false;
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
// Such a pool serves nothing more until some pool is destroyed.
int mpStatus(mpHandle pool);
int mpGetPeakMP();
// From now on every request gets a chunk of its own.
void mpPoolOverride();

// The chunks of a shared pool lie in shared memory. Id and address are those of the emptiest one;
// -1 and null while there is none.
void mpSetShmPoolBit(mpHandle pool);
int mpGetShmPoolID(mpHandle pool);
void* mpGetShmPoolAddr(mpHandle pool);

// The steps behind the functions above; the caller holds the pools' mutex.
void* PoolGet(PEntry* pool, unsigned long size);
void PoolDestroy(PEntry* pool);
void DisplayStats(const PEntry* pool);
