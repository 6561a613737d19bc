#include "engine/render/Ribbon.h"

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Type.h"
#include "engine/render/FlatShapes.h"
#include "engine/render/Shader.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

Ref<Material> ComicLine() {
    static constinit ProcessState<Held<Material>> state;
    if (!*state) *state = Material::Make(Shader::Find("Comic/Line"));
    return *state;
}

// Half the ribbon's width to the left of a leg, seen from the camera.
Vec3 SideOf(const ViewPoint& view, Vec3 direction, Vec3 at) { return Math::Normalize(glm::cross(direction, SightOf(view, at))); }

// Where two legs meet, their borders meet too. A line that nearly runs back on itself has no such place, or one far away: there each
// leg keeps its own side and reaches over the corner.
struct Corner {
    Vec3 Point, Side;
};
Corner Join(const ViewPoint& view, Vec3 at, Vec3 leg, Vec3 neighbour, bool isEnd, float halfWidth) {
    constexpr float SharpTurn = -0.5f;  // the cosine of 120 degrees
    const Vec3 own = SideOf(view, leg, at);
    if (neighbour == Vec3(0)) return {at, own};
    if (glm::dot(leg, neighbour) < SharpTurn) return {at + leg * (isEnd ? halfWidth : -halfWidth), own};
    const Vec3 middle = SideOf(view, leg + neighbour, at);
    return {at, middle / std::max(glm::dot(middle, own), 0.5f)};
}

}  // namespace

// ---- Ribbon

void Ribbon::Describe(TypeBuilder<Ribbon>& type) {
    type.Base<Renderer>()
        .Field<&Ribbon::_StartWidth>("_StartWidth")
        .Field<&Ribbon::_EndWidth>("_EndWidth")
        .Field<&Ribbon::_WidthMultiplier>("_WidthMultiplier")
        .Field<&Ribbon::_StartColor>("_StartColor")
        .Field<&Ribbon::_EndColor>("_EndColor");
}

Vec3 Ribbon::Point(int index) const {
    if (index < 0 || index >= PointCount()) throw IndexRangeError("a line has no such point");
    return _Points[static_cast<std::size_t>(index)];
}

void Ribbon::SetPoint(int index, Vec3 point) {
    if (index >= 0 && index < PointCount()) _Points[static_cast<std::size_t>(index)] = point;
}

Bounds Ribbon::WorldBounds() const {
    if (_Points.empty()) return {GetTransform().Position(), GetTransform().Position()};
    Bounds bounds{_Points.front(), _Points.front()};
    for (Vec3 point : _Points) bounds.Enclose({point, point});
    if (const Mat4* place = Place()) bounds = BoundsAt(bounds, *place);
    const Vec3 border(std::max(_StartWidth, _EndWidth) * std::abs(_WidthMultiplier) / 2);
    return {bounds.min - border, bounds.max + border};
}

void Ribbon::Collect(const Camera&, DrawList& into) {
    const float startWidth = _StartWidth * _WidthMultiplier / 2, endWidth = _EndWidth * _WidthMultiplier / 2;
    if (startWidth <= 0 && endWidth <= 0) return;

    const Mat4* place = Place();
    float length = 0;
    _way.clear();
    auto pass = [&](Vec3 point) {
        if (place) point = Vec3(*place * Vec4(point, 1));
        const float step = _way.empty() ? 1 : glm::distance(_way.back(), point);
        if (step < 1e-4f) return;
        if (!_way.empty()) length += step;
        _way.push_back(point);
    };
    for (Vec3 point : _Points) pass(point);
    if (IsLoop() && !_Points.empty()) pass(_Points.front());
    const std::size_t legs = _way.empty() ? 0 : _way.size() - 1;
    if (legs == 0) return;
    const bool isClosed = IsLoop() && legs > 2;

    const ViewPoint& view = into.View();
    const Ref<Engine::Material> material = Material();
    FlatDraw how{.Look = material ? material : ComicLine(), .Block = &Block(), .SortingOrder = SortingOrder()};
    how.Depth = view.Depth((_way.front() + _way.back()) * 0.5f);
    FlatVertex* quad = into.AddQuads(how, static_cast<int>(legs)).data();

    auto leg = [&](std::size_t index) { return glm::normalize(_way[index + 1] - _way[index]); };
    float done = 0;
    for (std::size_t i = 0; i < legs; ++i, quad += 4) {
        const Vec3 from = _way[i], to = _way[i + 1], direction = leg(i);
        const Vec3 before = i > 0 ? leg(i - 1) : isClosed ? leg(legs - 1) : Vec3(0);
        const Vec3 after = i + 1 < legs ? leg(i + 1) : isClosed ? leg(0) : Vec3(0);
        const float start = done / length, end = (done += glm::distance(from, to)) / length;
        const float startHalf = Math::Lerp(startWidth, endWidth, start), endHalf = Math::Lerp(startWidth, endWidth, end);
        const Corner a = Join(view, from, direction, before, false, startHalf), b = Join(view, to, direction, after, true, endHalf);
        const Rgba8 startColor = Color(Math::Lerp(Vec4(_StartColor), Vec4(_EndColor), start));
        const Rgba8 endColor = Color(Math::Lerp(Vec4(_StartColor), Vec4(_EndColor), end));
        quad[0] = {a.Point - a.Side * startHalf, startColor, {start, 0}};
        quad[1] = {a.Point + a.Side * startHalf, startColor, {start, 1}};
        quad[2] = {b.Point + b.Side * endHalf, endColor, {end, 1}};
        quad[3] = {b.Point - b.Side * endHalf, endColor, {end, 0}};
    }
}

// ---- LineRenderer

void LineRenderer::Describe(TypeBuilder<LineRenderer>& type) {
    type.Base<Ribbon>().Field<&LineRenderer::_Points>("_Points").Field<&LineRenderer::_Loop>("_Loop").Field<&LineRenderer::_WorldSpace>(
        "_WorldSpace");
}

void LineRenderer::SetPoints(std::span<const Vec3> points) { _Points.assign(points.begin(), points.end()); }

const Mat4* LineRenderer::Place() const { return _WorldSpace ? nullptr : &GetTransform().LocalToWorld(); }

// ---- TrailRenderer

void TrailRenderer::Describe(TypeBuilder<TrailRenderer>& type) {
    type.Base<Ribbon>().Field<&TrailRenderer::_Time>("_Time").Field<&TrailRenderer::_Emitting>("_Emitting");
}

void TrailRenderer::OnEnable() {
    Ribbon::OnEnable();
    Clear();
    AddFrameEffect(*this);
}

void TrailRenderer::OnDisable() {
    RemoveFrameEffect(*this);
    Clear();
    Ribbon::OnDisable();
}

void TrailRenderer::Clear() {
    _Points.clear();
    _ages.clear();
}

void TrailRenderer::SetTime(float seconds) {
    _Time = seconds;
    Cut();
}

void TrailRenderer::Cut() {
    const std::size_t newest = _Emitting ? 1 : 0;  // that one stands at the object
    while (_Points.size() > newest && _ages.back() > _Time) {
        _Points.pop_back();
        _ages.pop_back();
    }
}

void TrailRenderer::Advance(float delta, float) {
    constexpr float Spacing = 0.1f;
    for (float& age : _ages) age += delta;
    if (_Emitting) {
        const Vec3 place = GetTransform().Position();
        if (_Points.empty()) {
            _Points.push_back(place);
            _ages.push_back(0);
        }
        if (_Points.size() == 1 || glm::distance(_Points[0], _Points[1]) >= Spacing) {  // the newest stays behind
            _Points.insert(_Points.begin(), place);
            _ages.insert(_ages.begin(), 0.f);
        }
        _Points[0] = place;
        _ages[0] = 0;
    }
    Cut();
}

}  // namespace Engine
