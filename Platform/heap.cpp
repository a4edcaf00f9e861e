/*
 * Sets glibc's mmap threshold to 512 KiB, which also stops its automatic adjustment.
 */
#include "Platform/heap.h"

#include <malloc.h>

void ReturnLargeBlocksAtOnce()
{
    constexpr int c_largeBlock = 512 * 1024;
    mallopt(M_MMAP_THRESHOLD, c_largeBlock);
}
