#pragma once
#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace Engine {

// Finds the pairs of ids that were not in the previous round.
class PairMemory {
public:
    // Adds a pair to the current round. Returns true if the previous round did not contain the pair.
    bool Add(std::uint64_t first, std::uint64_t second) {
        const std::pair pair(first, second);
        _current.push_back(pair);
        return !std::binary_search(_previous.begin(), _previous.end(), pair);
    }
    void EndRound() {
        std::sort(_current.begin(), _current.end());
        _previous.swap(_current);
        _current.clear();
    }

private:
    std::vector<std::pair<std::uint64_t, std::uint64_t>> _previous, _current;
};

}  // namespace Engine
