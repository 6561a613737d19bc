#pragma once
#include <cstddef>

// Counts the heap allocations that the current thread has made since this object was created. Allocations of other threads, such as those
// of the sound library, do not count. Only builds with a sanitizer can count; in other builds, Count() is always 0.
class Allocations {
public:
    Allocations();
    long Count() const;

private:
    long _countAtStart;
};

std::size_t HeapBytesInUse();
