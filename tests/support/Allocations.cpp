#include "tests/support/Allocations.h"

#include <malloc.h>

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)

// These functions belong to the sanitizers. They are declared here because not every compiler installs their header.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*onMalloc)(const volatile void*, std::size_t),
                                                         void (*onFree)(const volatile void*));
extern "C" std::size_t __sanitizer_get_current_allocated_bytes();

namespace {

thread_local long allocationCount = 0;
void CountAllocation(const volatile void*, std::size_t) { ++allocationCount; }
void IgnoreFree(const volatile void*) {}

}  // namespace

Allocations::Allocations() {
    static const int hooksInstalledOnce = __sanitizer_install_malloc_and_free_hooks(CountAllocation, IgnoreFree);
    static_cast<void>(hooksInstalledOnce);
    _countAtStart = allocationCount;
}
long Allocations::Count() const { return allocationCount - _countAtStart; }
std::size_t HeapBytesInUse() { return __sanitizer_get_current_allocated_bytes(); }

#else

Allocations::Allocations() : _countAtStart(0) {}
long Allocations::Count() const { return _countAtStart; }
std::size_t HeapBytesInUse() {
    const auto memory = mallinfo2();
    const std::size_t smallBlockBytes = memory.uordblks, largeBlockBytes = memory.hblkhd;
    return smallBlockBytes + largeBlockBytes;
}

#endif
