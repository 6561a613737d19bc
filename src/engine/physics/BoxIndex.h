#pragma once
#include <cfloat>
#include <cstring>
#include <vector>
#include "engine/physics/BoxSweep.h"

namespace Engine {

// Finds the boxes whose bounds overlap given bounds in x and y. Each search compares all boxes, four at a time.
class BoxIndex {
public:
    // `slot` is the index of the box.
    void Set(int slot, const Bounds& bounds) { SetRange(slot, bounds.min.x, bounds.max.x, bounds.min.y, bounds.max.y); }
    void Clear(int slot) { SetRange(slot, FLT_MAX, -FLT_MAX, FLT_MAX, -FLT_MAX); }  // a range that overlaps nothing

    // Calls visit(slot) for each box whose bounds overlap `bounds` in x and y, by ascending slot.
    template <class F> void Visit(const Bounds& bounds, F&& visit) const {
        const Floats minX = Broadcast(bounds.min.x), maxX = Broadcast(bounds.max.x);
        const Floats minY = Broadcast(bounds.min.y), maxY = Broadcast(bounds.max.y);
        for (std::size_t i = 0; i < _groups.size(); ++i) {
            const Group& group = _groups[i];
            const Flags overlaps = (group.minX <= maxX) & (group.maxX >= minX) & (group.minY <= maxY) & (group.maxY >= minY);
            if (AreAllZero(overlaps)) continue;
            for (int lane = 0; lane < GroupSize; ++lane)
                if (overlaps[lane]) visit(int(i) * GroupSize + lane);
        }
    }

private:
    // SIMD vectors with one element for each box of a group.
    static constexpr int GroupSize = 4;
    using Floats = float __attribute__((vector_size(16)));
    using Flags = int __attribute__((vector_size(16)));
    static constexpr Floats Broadcast(float value) { return Floats{value, value, value, value}; }
    static bool AreAllZero(const Flags& flags) {  // compares 64 bits at a time instead of 32
        std::uint64_t halves[2];
        std::memcpy(halves, &flags, sizeof(halves));
        return (halves[0] | halves[1]) == 0;
    }
    struct Group {  // the bounds of four boxes
        Floats minX = Broadcast(FLT_MAX), maxX = Broadcast(-FLT_MAX), minY = Broadcast(FLT_MAX), maxY = Broadcast(-FLT_MAX);
    };

    void SetRange(int slot, float minX, float maxX, float minY, float maxY) {
        while (slot >= int(_groups.size()) * GroupSize) _groups.emplace_back();
        Group& group = _groups[std::size_t(slot) / GroupSize];
        const int lane = slot % GroupSize;
        group.minX[lane] = minX;
        group.maxX[lane] = maxX;
        group.minY[lane] = minY;
        group.maxY[lane] = maxY;
    }

    std::vector<Group> _groups;
};

}  // namespace Engine
