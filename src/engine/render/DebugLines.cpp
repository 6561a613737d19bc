#include "engine/render/DebugLines.h"

#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/render/DrawSource.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"

namespace Engine {

namespace {

// Moves a point to depth 1, where only objects that are very near to the camera can hide it. In a perspective view, the point keeps its
// position on the screen.
Vec3 MovedToDepthOne(const ViewPoint& view, Vec3 point) { return view.Eye + (point - view.Eye) / view.Depth(point); }

class LineSource final : public DrawSource {
public:
    std::vector<DebugLines::Line> Lines;
    bool IsRegistered = false;

    int Layer() const override { return 0; }
    void AddToDrawList(const Camera&, DrawList& list) override {
        for (const DebugLines::Line& line : Lines) AddLine(line, list);
    }

private:
    static void AddLine(const DebugLines::Line& line, DrawList& list) {
        const ViewPoint& view = list.View();
        const bool isBehindCamera = view.Depth(line.From) <= 0 || view.Depth(line.To) <= 0;
        if (isBehindCamera) return;
        const Vec3 from = line.DepthTest ? line.From : MovedToDepthOne(view, line.From);
        const Vec3 to = line.DepthTest ? line.To : MovedToDepthOne(view, line.To);

        // The width grows with the depth, so that a perspective camera shows the line with the same width everywhere.
        constexpr float halfWidthAtDepthOne = 0.001f;
        const Vec3 side = Math::Normalize(glm::cross(to - from, from - view.Eye)) * halfWidthAtDepthOne;
        const Vec3 fromSide = side * view.Depth(from), toSide = side * view.Depth(to);
        const Vec3 positions[] = {from - fromSide, from + fromSide, to + toSide, to - toSide};

        constexpr int highestSortingOrder = 32767;
        const std::span<QuadVertex> corners = list.AddQuads({.SortingOrder = highestSortingOrder}, 1);
        for (std::size_t i = 0; i < 4; ++i) corners[i] = {positions[i], line.Color, {0, 0}};
    }
};

LineSource& Source() {
    static constinit Resettable<LineSource> lines;
    return *lines;
}

}  // namespace

void DebugLines::Add(const Line& line) {
    LineSource& source = Source();
    source.Lines.push_back(line);
    if (!source.IsRegistered) {
        source.IsRegistered = true;
        Graphics::Add(source);
    }
}

void DebugLines::AdvanceTime(float seconds) {
    for (Line& line : Source().Lines) {
        line.Seconds -= seconds;
        line.WasDrawn = true;
    }
}

void DebugLines::RemoveExpired() {
    std::erase_if(Source().Lines, [](const Line& line) { return line.WasDrawn && line.Seconds <= 0; });
}

}  // namespace Engine
