#pragma once
#include <algorithm>
#include <limits>

#include "engine/core/MathTypes.h"

namespace Engine {

// The area that the masks above a graphic leave visible: an axis-aligned rectangle in canvas space with fading borders. The canvas clips
// its quads on the CPU, so a mask needs no draw call of its own, and what is scrolled out of sight is not drawn at all.
struct CanvasClip {
    Vec2 Min{-std::numeric_limits<float>::max()}, Max{std::numeric_limits<float>::max()};
    Vec2 FadeMin{0}, FadeMax{0};  // widths of the fading borders, inward from Min and from Max

    bool IsEmpty() const { return Min.x >= Max.x || Min.y >= Max.y; }
    void Intersect(const CanvasClip& other);  // on each side, keeps the inner edge with its fading border
    float Visibility(Vec2 point) const;

    // Calls emit(a, b, c, d) with the corners of each visible piece of the quad.
    template <class Vertex, class Emit> void ClipQuad(const Vertex (&quad)[4], const Emit& emit) const;

private:
    // Finds the outer and inner edges of the two fading borders along an axis, in ascending order.
    void GetBorderLines(int axis, float (&lines)[4]) const;
};

// Vertex needs a Position and two functions: Mixed(a, b, t), which interpolates, and Faded(vertex, visibility), which reduces alpha.
template <class Vertex, class Emit> void CanvasClip::ClipQuad(const Vertex (&quad)[4], const Emit& emit) const {
    Vec2 low(quad[0].Position), high = low;
    for (const Vertex& vertex : quad) {
        low = {std::min(low.x, vertex.Position.x), std::min(low.y, vertex.Position.y)};
        high = {std::max(high.x, vertex.Position.x), std::max(high.y, vertex.Position.y)};
    }
    const bool isOutside = high.x <= Min.x || low.x >= Max.x || high.y <= Min.y || low.y >= Max.y;
    if (isOutside) return;
    const bool isFullyVisible =
        low.x >= Min.x + FadeMin.x && high.x <= Max.x - FadeMax.x && low.y >= Min.y + FadeMin.y && high.y <= Max.y - FadeMax.y;
    if (isFullyVisible) return emit(quad[0], quad[1], quad[2], quad[3]);

    struct Polygon {
        Vertex Corners[12];
        int Count = 0;
    };
    // Returns the part of the polygon where the coordinate on this axis is above the line (side 1) or below it (side -1).
    const auto clipAt = [](const Polygon& polygon, int axis, float line, float side) {
        Polygon kept;
        for (int i = 0; i < polygon.Count; ++i) {
            const Vertex &from = polygon.Corners[i], &to = polygon.Corners[(i + 1) % polygon.Count];
            const float fromDistance = (from.Position[axis] - line) * side, toDistance = (to.Position[axis] - line) * side;
            if (fromDistance >= 0) kept.Corners[kept.Count++] = from;
            if ((fromDistance < 0) != (toDistance < 0) && fromDistance != 0 && toDistance != 0)
                kept.Corners[kept.Count++] = Interpolate(from, to, fromDistance / (fromDistance - toDistance));
        }
        return kept;
    };

    // The borders divide the clip rectangle into 3 x 3 cells; within a cell, the visibility of its corners can be interpolated.
    Polygon whole;
    for (const Vertex& vertex : quad) whole.Corners[whole.Count++] = vertex;
    float columns[4], rows[4];
    GetBorderLines(0, columns);
    GetBorderLines(1, rows);
    for (int x = 0; x < 3; ++x) {
        if (columns[x] >= columns[x + 1]) continue;
        const Polygon column = clipAt(clipAt(whole, 0, columns[x], 1), 0, columns[x + 1], -1);
        for (int y = 0; y < 3; ++y) {
            if (rows[y] >= rows[y + 1]) continue;
            Polygon cell = clipAt(clipAt(column, 1, rows[y], 1), 1, rows[y + 1], -1);
            if (cell.Count < 3) continue;
            for (int i = 0; i < cell.Count; ++i)
                cell.Corners[i] = MultiplyAlpha(cell.Corners[i], Visibility(Vec2(cell.Corners[i].Position)));
            for (int i = 1; i + 1 < cell.Count; i += 2)  // a fan of quads; the last one may be a triangle with a doubled corner
                emit(cell.Corners[0], cell.Corners[i], cell.Corners[i + 1], cell.Corners[std::min(i + 2, cell.Count - 1)]);
        }
    }
}

}  // namespace Engine
