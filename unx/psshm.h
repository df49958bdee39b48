// Private segments of shared memory.
#pragma once

#include <cstddef>

// The attached address; null, with the id 0, on failure.
void* pkShmMalloc(std::size_t size, int* id);
// Detaches the address and removes the segment; the id -1 stands for none.
int pkReleaseShrMem(int id, const void* address);
