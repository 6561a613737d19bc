#include "engine/render/DebugLines.h"

#include <vector>

#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/render/DrawSource.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"

namespace Engine {

namespace {

class LineSource final : public DrawSource {
public:
    std::vector<DebugLines::Line> Lines;
    bool IsAdded = false;

    int Layer() const override { return 0; }
    void Collect(const Camera&, DrawList& list) override {
        const ViewPoint& view = list.View();
        for (const DebugLines::Line& line : Lines) {
            Vec3 from = line.From, to = line.To;
            if (view.Depth(from) <= 0 || view.Depth(to) <= 0) continue;
            if (!line.DepthTest) {  // moved close to the camera, at the same position on the screen
                from = view.Eye + (from - view.Eye) / view.Depth(from);
                to = view.Eye + (to - view.Eye) / view.Depth(to);
            }
            constexpr float halfWidth = 0.001f;
            const Vec3 offset = Math::Normalize(glm::cross(to - from, from - view.Eye)) * halfWidth;
            const std::span<QuadVertex> corners = list.AddQuads({.SortingOrder = 32767}, 1);
            const Vec3 a = offset * view.Depth(from), b = offset * view.Depth(to);
            const Vec3 positions[] = {from - a, from + a, to + b, to - b};
            for (std::size_t i = 0; i < 4; ++i) corners[i] = {positions[i], line.Color, {0, 0}};
        }
    }
};

LineSource& Source() {
    static constinit ProcessState<LineSource> lines;
    return *lines;
}

}  // namespace

void DebugLines::Add(const Line& line) {
    LineSource& source = Source();
    source.Lines.push_back(line);
    if (!std::exchange(source.IsAdded, true)) Graphics::Add(source);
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
