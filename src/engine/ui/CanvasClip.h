#pragma once
#include <algorithm>
#include <limits>

#include "engine/core/MathTypes.h"

namespace Engine {

// What the masks above leave visible: an upright rectangle in the canvas's space whose edges fade inward. The canvas cuts its quads
// by it, so a mask costs no draw call, and what is scrolled out of sight is not drawn at all.
struct CanvasClip {
    Vec2 Min{-std::numeric_limits<float>::max()}, Max{std::numeric_limits<float>::max()};
    Vec2 FadeMin{0}, FadeMax{0};  // widths, from the edge inward

    bool IsEmpty() const { return Min.x >= Max.x || Min.y >= Max.y; }
    void Narrow(const CanvasClip& other);  // the nearer edge holds, with its own fading
    float Visibility(Vec2 point) const;

    template <class Vertex, class Emit> void Cut(const Vertex (&quad)[4], const Emit& emit) const;  // emit(a, b, c, d) for each piece

private:
    // Lines that cut the fading borders from the middle; equal ones where nothing fades.
    void Lines(int axis, float (&lines)[4]) const;
};

// Vertices have Position, Mixed(a, b, t) and Faded(vertex, visibility).
template <class Vertex, class Emit> void CanvasClip::Cut(const Vertex (&quad)[4], const Emit& emit) const {
    Vec2 low(quad[0].Position), high = low;
    for (const Vertex& vertex : quad) {
        low = {std::min(low.x, vertex.Position.x), std::min(low.y, vertex.Position.y)};
        high = {std::max(high.x, vertex.Position.x), std::max(high.y, vertex.Position.y)};
    }
    if (high.x <= Min.x || low.x >= Max.x || high.y <= Min.y || low.y >= Max.y) return;
    if (low.x >= Min.x + FadeMin.x && high.x <= Max.x - FadeMax.x && low.y >= Min.y + FadeMin.y && high.y <= Max.y - FadeMax.y)
        return emit(quad[0], quad[1], quad[2], quad[3]);

    struct Piece {
        Vertex Corners[12];
        int Count = 0;
    };
    // What lies on the wanted side (1: above) of a line across the axis.
    const auto cutBy = [](const Piece& piece, int axis, float line, float side) {
        Piece kept;
        for (int i = 0; i < piece.Count; ++i) {
            const Vertex &from = piece.Corners[i], &to = piece.Corners[(i + 1) % piece.Count];
            const float a = (from.Position[axis] - line) * side, b = (to.Position[axis] - line) * side;
            if (a >= 0) kept.Corners[kept.Count++] = from;
            if ((a < 0) != (b < 0) && a != 0 && b != 0) kept.Corners[kept.Count++] = Mixed(from, to, a / (a - b));
        }
        return kept;
    };
    Piece whole;
    for (const Vertex& vertex : quad) whole.Corners[whole.Count++] = vertex;
    float columns[4], rows[4];
    Lines(0, columns);
    Lines(1, rows);
    for (int x = 0; x < 3; ++x) {
        if (columns[x] >= columns[x + 1]) continue;
        const Piece column = cutBy(cutBy(whole, 0, columns[x], 1), 0, columns[x + 1], -1);
        for (int y = 0; y < 3; ++y) {
            if (rows[y] >= rows[y + 1]) continue;
            Piece cell = cutBy(cutBy(column, 1, rows[y], 1), 1, rows[y + 1], -1);
            if (cell.Count < 3) continue;
            for (int i = 0; i < cell.Count; ++i) cell.Corners[i] = Faded(cell.Corners[i], Visibility(Vec2(cell.Corners[i].Position)));
            for (int i = 1; i + 1 < cell.Count; i += 2)
                emit(cell.Corners[0], cell.Corners[i], cell.Corners[i + 1], cell.Corners[std::min(i + 2, cell.Count - 1)]);
        }
    }
}

}  // namespace Engine
