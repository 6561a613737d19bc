#pragma once
#include <cstddef>

// Only the sanitizers' builds can tell these; others answer 0.
class Allocations {  // how often memory was asked for since it was made, on any thread
public:
    Allocations();
    long Count() const;

private:
    long _before;
};
std::size_t BytesInUse();
