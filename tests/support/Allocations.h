#pragma once
#include <cstddef>

// How often its thread has asked for memory since it was made; libraries have threads of their own. Only the sanitizers' builds can tell;
// others answer 0.
class Allocations {
public:
    Allocations();
    long Count() const;

private:
    long _countAtStart;
};

std::size_t HeapBytesInUse();
