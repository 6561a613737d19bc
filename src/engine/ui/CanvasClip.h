#pragma once
#include <algorithm>
#include <glm/common.hpp>
#include <limits>

#include "engine/core/MathTypes.h"

namespace Engine {

// The area that the masks above a graphic leave visible: an axis-aligned rectangle in canvas space with fading borders. Quads are clipped
// on the CPU.
struct CanvasClip {
    Vec2 Min{-std::numeric_limits<float>::max()}, Max{std::numeric_limits<float>::max()};
    Vec2 FadeMin{0}, FadeMax{0};  // widths of the fading borders, inward from Min and from Max

    bool IsEmpty() const { return Min.x >= Max.x || Min.y >= Max.y; }
    void Intersect(const CanvasClip& other);  // reduces this area to the part that lies in both areas
    float Visibility(Vec2 point) const;       // alpha factor at a point of the area: 1, or less within the fading borders

    // Calls emit(a, b, c, d) with the corners of each visible piece of the quad.
    template <class Vertex, class Emit> void ClipQuad(const Vertex (&quad)[4], const Emit& emit) const;

private:
    template <class Vertex> struct Polygon;

    template <class Vertex, class Emit> void ClipToCells(const Vertex (&quad)[4], const Emit& emit) const;
    template <class Vertex, class Emit> void EmitCell(Polygon<Vertex>& cell, const Emit& emit) const;

    // Finds the outer and inner edges of the two fading borders along an axis, in ascending order.
    void GetBorderEdges(int axis, float (&edges)[4]) const;
};

// The remaining part of a quad while ClipQuad() clips it.
template <class Vertex> struct CanvasClip::Polygon {
    Vertex Corners[12];
    int Count = 0;

    void Add(const Vertex& corner) {
        Corners[Count] = corner;
        ++Count;
    }
    Polygon ClippedTo(int axis, float min, float max) const {  // the part between two coordinates on an axis
        constexpr float above = 1, below = -1;
        return ClippedAt(axis, min, above).ClippedAt(axis, max, below);
    }

private:
    Polygon ClippedAt(int axis, float line, float side) const {  // the part above the line (side 1) or below it (side -1)
        Polygon result;
        for (int i = 0; i < Count; ++i) {
            const Vertex &from = Corners[i], &to = Corners[(i + 1) % Count];
            // Distances from the line, positive on the side that remains.
            const float fromDistance = (from.Position[axis] - line) * side;
            const float toDistance = (to.Position[axis] - line) * side;
            const bool crossesLine = (fromDistance < 0) != (toDistance < 0) && fromDistance != 0 && toDistance != 0;
            if (fromDistance >= 0) result.Add(from);
            if (crossesLine) result.Add(Interpolate(from, to, fromDistance / (fromDistance - toDistance)));
        }
        return result;
    }
};

// Vertex needs a member Position and two functions: Interpolate(a, b, t) and MultiplyAlpha(vertex, factor).
template <class Vertex, class Emit> void CanvasClip::ClipQuad(const Vertex (&quad)[4], const Emit& emit) const {
    // Skip a quad that is completely invisible, and keep one that is completely visible.
    Vec2 quadMin(quad[0].Position), quadMax = quadMin;
    for (const Vertex& vertex : quad) {
        quadMin = glm::min(quadMin, Vec2(vertex.Position));
        quadMax = glm::max(quadMax, Vec2(vertex.Position));
    }
    const bool isOutside = quadMax.x <= Min.x || quadMin.x >= Max.x || quadMax.y <= Min.y || quadMin.y >= Max.y;
    if (isOutside) return;
    const Vec2 innerMin = Min + FadeMin, innerMax = Max - FadeMax;
    const bool isFullyVisible = quadMin.x >= innerMin.x && quadMax.x <= innerMax.x && quadMin.y >= innerMin.y && quadMax.y <= innerMax.y;
    if (isFullyVisible) {
        emit(quad[0], quad[1], quad[2], quad[3]);
        return;
    }
    ClipToCells(quad, emit);
}

// The fading borders divide the area into 3 x 3 cells. Within a cell, the alpha can be interpolated.
template <class Vertex, class Emit> void CanvasClip::ClipToCells(const Vertex (&quad)[4], const Emit& emit) const {
    Polygon<Vertex> quadPolygon;
    for (const Vertex& vertex : quad) quadPolygon.Add(vertex);
    float columnEdges[4], rowEdges[4];
    GetBorderEdges(0, columnEdges);
    GetBorderEdges(1, rowEdges);
    for (int column = 0; column < 3; ++column) {
        if (columnEdges[column] >= columnEdges[column + 1]) continue;
        const Polygon<Vertex> columnPolygon = quadPolygon.ClippedTo(0, columnEdges[column], columnEdges[column + 1]);
        for (int row = 0; row < 3; ++row) {
            if (rowEdges[row] >= rowEdges[row + 1]) continue;
            Polygon<Vertex> cell = columnPolygon.ClippedTo(1, rowEdges[row], rowEdges[row + 1]);
            if (cell.Count >= 3) EmitCell(cell, emit);
        }
    }
}

// Fades the corners of the polygon, divides it into quads, and passes each quad to emit().
template <class Vertex, class Emit> void CanvasClip::EmitCell(Polygon<Vertex>& cell, const Emit& emit) const {
    for (int i = 0; i < cell.Count; ++i) {
        Vertex& corner = cell.Corners[i];
        corner = MultiplyAlpha(corner, Visibility(Vec2(corner.Position)));
    }

    // Divide the polygon into quads that share its first corner. The last quad may be a triangle, whose last corner is doubled.
    for (int i = 1; i + 1 < cell.Count; i += 2) {
        const int last = std::min(i + 2, cell.Count - 1);
        emit(cell.Corners[0], cell.Corners[i], cell.Corners[i + 1], cell.Corners[last]);
    }
}

}  // namespace Engine
