#pragma once
#include <cfloat>
#include <cstring>
#include <vector>
#include "engine/physics/BoxSweep.h"

namespace Engine {

// Finds boxes by their bounds. It compares all of them, four at a time, which is faster than a tree or a grid for the few thousand boxes of
// a level. The z axis is ignored, as levels are flat; callers do an exact test anyway.
class BoxIndex {
public:
    // Slots are indices from 0. Visit() skips empty ones.
    void Set(int slot, const Bounds& bounds) { Write(slot, bounds.min.x, bounds.max.x, bounds.min.y, bounds.max.y); }
    void Clear(int slot) { Write(slot, FLT_MAX, -FLT_MAX, FLT_MAX, -FLT_MAX); }

    // Calls visit(slot) for each box whose bounds overlap `bounds` in x and y, in order of slots.
    template <class F> void Visit(const Bounds& bounds, F&& visit) const {
        const Floats minX = Broadcast(bounds.min.x), maxX = Broadcast(bounds.max.x);
        const Floats minY = Broadcast(bounds.min.y), maxY = Broadcast(bounds.max.y);
        for (std::size_t i = 0; i < _groups.size(); ++i) {
            const Group& group = _groups[i];
            const Flags overlaps = (group.minX <= maxX) & (group.maxX >= minX) & (group.minY <= maxY) & (group.maxY >= minY);
            std::uint64_t halves[2];
            std::memcpy(halves, &overlaps, sizeof(halves));
            if ((halves[0] | halves[1]) == 0) continue;
            for (int lane = 0; lane < 4; ++lane)
                if (overlaps[lane]) visit(int(i) * 4 + lane);
        }
    }

private:
    using Floats = float __attribute__((vector_size(16)));
    using Flags = int __attribute__((vector_size(16)));
    static constexpr Floats Broadcast(float value) { return Floats{value, value, value, value}; }
    struct Group {
        Floats minX = Broadcast(FLT_MAX), maxX = Broadcast(-FLT_MAX), minY = Broadcast(FLT_MAX), maxY = Broadcast(-FLT_MAX);
    };

    void Write(int slot, float minX, float maxX, float minY, float maxY) {
        while (slot >= int(_groups.size()) * 4) _groups.emplace_back();
        Group& group = _groups[std::size_t(slot) / 4];
        const int lane = slot % 4;
        group.minX[lane] = minX;
        group.maxX[lane] = maxX;
        group.minY[lane] = minY;
        group.maxY[lane] = maxY;
    }

    std::vector<Group> _groups;
};

}  // namespace Engine
