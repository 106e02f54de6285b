#pragma once

namespace Norvale::NetFramework {

// Blocks of memory, recycled by size class. The Ts functions use the calling worker's own pool,
// without a lock (other threads get plain heap blocks), the others one pool for the process.
struct CTsMemory {
    static void* Malloc(unsigned size);
    static void Free(void* block);
    static void* TsMalloc(unsigned size);
    static void TsFree(void* block);

    static void CreateMemPool();   // for the calling worker; it goes with the thread
    static void DestroyMemPool();  // the process's, when the reactor ends
};

}  // namespace Norvale::NetFramework
