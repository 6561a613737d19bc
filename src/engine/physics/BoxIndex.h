#pragma once
#include <cfloat>
#include <cstring>
#include <vector>
#include "engine/physics/BoxSweep.h"

namespace Engine {

// The bounds of many boxes, searched four at a time. Depth is left out: the play is flat, the exact tests see to the rest. At the few
// thousand boxes of a level this beats trees and grids.
class BoxIndex {
public:
    // Slots are numbered from 0; an empty one is met by nothing.
    void Set(int slot, const Bounds& bounds) { Write(slot, bounds.min.x, bounds.max.x, bounds.min.y, bounds.max.y); }
    void Clear(int slot) { Write(slot, FLT_MAX, -FLT_MAX, FLT_MAX, -FLT_MAX); }

    // visit(slot) for each box whose bounds meet these, in order of slots.
    template <class F> void Visit(const Bounds& bounds, F&& visit) const {
        const Floats minX = Four(bounds.min.x), maxX = Four(bounds.max.x), minY = Four(bounds.min.y), maxY = Four(bounds.max.y);
        for (std::size_t i = 0; i < _groups.size(); ++i) {
            const Group& group = _groups[i];
            const Flags meets = (group.minX <= maxX) & (group.maxX >= minX) & (group.minY <= maxY) & (group.maxY >= minY);
            std::uint64_t halves[2];
            std::memcpy(halves, &meets, sizeof(halves));
            if ((halves[0] | halves[1]) == 0) continue;
            for (int lane = 0; lane < 4; ++lane)
                if (meets[lane]) visit(int(i) * 4 + lane);
        }
    }

private:
    using Floats = float __attribute__((vector_size(16)));
    using Flags = int __attribute__((vector_size(16)));
    static constexpr Floats Four(float value) { return Floats{value, value, value, value}; }
    struct Group {
        Floats minX = Four(FLT_MAX), maxX = Four(-FLT_MAX), minY = Four(FLT_MAX), maxY = Four(-FLT_MAX);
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
