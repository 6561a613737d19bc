#include "tests/support/Allocations.h"

#include <malloc.h>

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)

// Of the sanitizers' own interface, whose header is not everywhere.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*onMalloc)(const volatile void*, std::size_t),
                                                         void (*onFree)(const volatile void*));
extern "C" std::size_t __sanitizer_get_current_allocated_bytes();

namespace {

thread_local long total = 0;
void CountOne(const volatile void*, std::size_t) { ++total; }
void Ignore(const volatile void*) {}

}  // namespace

Allocations::Allocations() {
    static const int installed = __sanitizer_install_malloc_and_free_hooks(CountOne, Ignore);
    static_cast<void>(installed);
    _before = total;
}
long Allocations::Count() const { return total - _before; }
std::size_t BytesInUse() { return __sanitizer_get_current_allocated_bytes(); }

#else

Allocations::Allocations() : _countAtStart(0) {}
long Allocations::Count() const { return _countAtStart; }
std::size_t HeapBytesInUse() {
    const auto memory = mallinfo2();
    return memory.uordblks + memory.hblkhd;  // small and large blocks; which ones count as large changes as the program runs
}

#endif
