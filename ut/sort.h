// Sorts a chain of nodes in place, without memory of its own.
//
// A node begins with the pointer to the next one; the rest belongs to the caller. The order of
// equal nodes is not kept.
#pragma once

// Negative, zero or positive, as the first node belongs before, beside or behind the second.
using sortCompare_t = int (*)(const void* node, const void* other, void* context);

// The new first node; the new last one goes out by reference.
void* sortBinMerge(void* list, void*& last, sortCompare_t compare, void* context);
void* sortBinMerge(void* list, sortCompare_t compare, void* context);
