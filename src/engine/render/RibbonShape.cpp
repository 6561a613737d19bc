#include "engine/render/RibbonShape.h"

#include <array>

#include "engine/core/Math.h"
#include "engine/render/FlatShapes.h"

namespace Engine {
namespace {

constexpr int QuadsAnEnd = 4;

// How a leg ends. Where two meet, their borders meet too. A sharp turn has no such place near by: there each leg gets a round end, as
// where the line begins and ends. One that runs back on itself, as a laser does behind a bounce, is just cut: it covers itself.
enum class Joint { Corner, RoundEnd, Cut };

struct Legs {
    std::span<const Vec3> Way;
    bool IsClosed;

    int Count() const { return static_cast<int>(Way.size()) - 1; }
    Vec3 At(int leg) const {
        const std::size_t from = static_cast<std::size_t>((leg + Count()) % Count());
        return glm::normalize(Way[from + 1] - Way[from]);
    }
    Joint Towards(int leg, int neighbour) const {
        constexpr float SharpTurn = -0.5f, Back = -0.99f;  // cosines
        if (!IsClosed && (neighbour < 0 || neighbour >= Count())) return Joint::RoundEnd;
        const float turn = glm::dot(At(leg), At(neighbour));
        return turn >= SharpTurn ? Joint::Corner : turn > Back ? Joint::RoundEnd : Joint::Cut;
    }
};

// The direction in which a leg's border lies, seen from the camera.
Vec3 SideOf(const ViewPoint& view, Vec3 direction, Vec3 at) { return Math::Normalize(glm::cross(direction, SightOf(view, at))); }

struct End {
    Vec3 Point, Side;  // Side: to the border, of the length 1 across the leg
    float Half;
    Rgba8 Color;
};

void FillLeg(FlatVertex* quad, const End& a, const End& b) {
    quad[0] = {a.Point - a.Side * a.Half, a.Color, {a.Half, -a.Half}};
    quad[1] = {a.Point + a.Side * a.Half, a.Color, {a.Half, a.Half}};
    quad[2] = {b.Point + b.Side * b.Half, b.Color, {b.Half, b.Half}};
    quad[3] = {b.Point - b.Side * b.Half, b.Color, {b.Half, -b.Half}};
}

// Half a disc, as a fan around the end's point.
void FillRoundEnd(FlatVertex* quads, const End& end, Vec3 outward) {
    const auto rim = [&](int step) {
        const float angle = static_cast<float>(step) * glm::pi<float>() / (2 * QuadsAnEnd);
        const Vec3 place = end.Point + (end.Side * std::cos(angle) + outward * std::sin(angle)) * end.Half;
        return FlatVertex{place, end.Color, {end.Half, end.Half}};
    };
    for (int i = 0; i < QuadsAnEnd; ++i, quads += 4) {
        quads[0] = {end.Point, end.Color, {end.Half, 0}};
        for (int corner = 0; corner < 3; ++corner) quads[corner + 1] = rim(2 * i + corner);
    }
}

}  // namespace

int CountRibbonQuads(std::span<const Vec3> way, bool isClosed) {
    const Legs legs{way, isClosed};
    int count = legs.Count();
    for (int leg = 0; leg < legs.Count(); ++leg)
        for (int neighbour : {leg - 1, leg + 1}) count += legs.Towards(leg, neighbour) == Joint::RoundEnd ? QuadsAnEnd : 0;
    return count;
}

void FillRibbon(FlatVertex* quads, std::span<const Vec3> way, const RibbonLook& look, const ViewPoint& view) {
    const Legs legs{way, look.IsClosed};
    float length = 0, done = 0;
    for (std::size_t i = 0; i + 1 < way.size(); ++i) length += glm::distance(way[i], way[i + 1]);

    for (int leg = 0; leg < legs.Count(); ++leg) {
        const Vec3 direction = legs.At(leg);
        std::array<End, 2> ends;
        std::array<Joint, 2> joints;
        for (int side = 0; side < 2; ++side) {
            const Vec3 point = way[static_cast<std::size_t>(leg + side)];
            if (side == 1) done += glm::distance(way[static_cast<std::size_t>(leg)], point);
            const float part = done / length;
            End& end = ends[static_cast<std::size_t>(side)];
            end = {point, SideOf(view, direction, point), Math::Lerp(look.StartWidth, look.EndWidth, part) / 2,
                   Color(Math::Lerp(Vec4(look.StartColor), Vec4(look.EndColor), part))};
            const int neighbour = side == 0 ? leg - 1 : leg + 1;
            joints[static_cast<std::size_t>(side)] = legs.Towards(leg, neighbour);
            if (joints[static_cast<std::size_t>(side)] != Joint::Corner) continue;
            const Vec3 middle = SideOf(view, direction + legs.At(neighbour), point);
            end.Side = middle / std::max(glm::dot(middle, end.Side), 0.5f);
        }
        const auto close = [&](const End& end, Vec3 outward) {
            const Vec3 sight = SightOf(view, end.Point);
            FillRoundEnd(quads, end, Math::Normalize(outward - sight * glm::dot(outward, sight)));
            quads += 4 * QuadsAnEnd;
        };
        if (joints[0] == Joint::RoundEnd) close(ends[0], -direction);
        FillLeg(quads, ends[0], ends[1]);
        quads += 4;
        if (joints[1] == Joint::RoundEnd) close(ends[1], direction);
    }
}

}  // namespace Engine
