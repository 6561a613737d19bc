#pragma once
#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace Engine {

// Tells the pairs that are new since the last round.
class PairMemory {
public:
    bool IsNew(std::uint64_t first, std::uint64_t second) {  // asked for every pair of the round
        const std::pair pair(first, second);
        _now.push_back(pair);
        return !std::binary_search(_last.begin(), _last.end(), pair);
    }
    void EndRound() {
        std::sort(_now.begin(), _now.end());
        _last.swap(_now);
        _now.clear();
    }

private:
    std::vector<std::pair<std::uint64_t, std::uint64_t>> _last, _now;
};

}  // namespace Engine
