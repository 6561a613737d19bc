#pragma once
#include <cstddef>

// How often memory was asked for since it was made, on any thread. Only the sanitizers' builds can tell; others answer 0.
class Allocations {
public:
    Allocations();
    long Count() const;

private:
    long _before;
};

std::size_t BytesInUse();
