#include "engine/render/RibbonShape.h"

#include "engine/core/Math.h"
#include "engine/render/FlatShapes.h"

namespace Engine {
namespace {

// The direction in which a leg's border lies, seen from the camera.
Vec3 SideOf(const ViewPoint& view, Vec3 direction, Vec3 at) { return Math::Normalize(glm::cross(direction, SightOf(view, at))); }

struct Corner {
    Vec3 Point, Side;
};

// Where two legs meet, their borders meet too. A line that nearly runs back on itself has no such place, or one far away: there each
// leg keeps its own side and reaches over the corner.
Corner Join(const ViewPoint& view, Vec3 at, Vec3 leg, Vec3 neighbour, float reach) {
    constexpr float SharpTurn = -0.5f;  // the cosine of 120 degrees
    const Vec3 own = SideOf(view, leg, at);
    if (neighbour == Vec3(0)) return {at, own};
    if (glm::dot(leg, neighbour) < SharpTurn) return {at + leg * reach, own};
    const Vec3 middle = SideOf(view, leg + neighbour, at);
    return {at, middle / std::max(glm::dot(middle, own), 0.5f)};
}

Color Between(Color a, Color b, float t) { return Math::Lerp(Vec4(a), Vec4(b), t); }

}  // namespace

void FillRibbon(FlatVertex* quads, std::span<const Vec3> way, const RibbonLook& look, const ViewPoint& view) {
    const std::size_t legs = way.size() - 1;
    float length = 0, done = 0;
    for (std::size_t i = 0; i < legs; ++i) length += glm::distance(way[i], way[i + 1]);
    auto leg = [way](std::size_t index) { return glm::normalize(way[index + 1] - way[index]); };

    for (std::size_t i = 0; i < legs; ++i, quads += 4) {
        const Vec3 direction = leg(i);
        const Vec3 before = i > 0 ? leg(i - 1) : look.IsClosed ? leg(legs - 1) : Vec3(0);
        const Vec3 after = i + 1 < legs ? leg(i + 1) : look.IsClosed ? leg(0) : Vec3(0);
        const float start = done / length, end = (done += glm::distance(way[i], way[i + 1])) / length;
        const float startHalf = Math::Lerp(look.StartWidth, look.EndWidth, start) / 2;
        const float endHalf = Math::Lerp(look.StartWidth, look.EndWidth, end) / 2;
        const Corner a = Join(view, way[i], direction, before, -startHalf), b = Join(view, way[i + 1], direction, after, endHalf);
        const Rgba8 startColor = Between(look.StartColor, look.EndColor, start), endColor = Between(look.StartColor, look.EndColor, end);
        quads[0] = {a.Point - a.Side * startHalf, startColor, {startHalf, -startHalf}};
        quads[1] = {a.Point + a.Side * startHalf, startColor, {startHalf, startHalf}};
        quads[2] = {b.Point + b.Side * endHalf, endColor, {endHalf, endHalf}};
        quads[3] = {b.Point - b.Side * endHalf, endColor, {endHalf, -endHalf}};
    }
}

}  // namespace Engine
