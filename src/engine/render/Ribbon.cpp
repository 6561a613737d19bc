#include "engine/render/Ribbon.h"

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/RibbonShape.h"
#include "engine/render/Shader.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

Ref<Material> ComicLine() {
    static constinit ProcessState<Held<Material>> state;
    if (!*state) *state = Material::Make(Shader::Find("Comic/Line"));
    return *state;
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
    const RibbonLook look{_StartWidth * _WidthMultiplier, _EndWidth * _WidthMultiplier, _StartColor, _EndColor,
                          IsLoop() && PointCount() > 2};
    if (look.StartWidth <= 0 && look.EndWidth <= 0) return;

    const Mat4* place = Place();
    _way.clear();
    auto pass = [&](Vec3 point) {
        if (place) point = Vec3(*place * Vec4(point, 1));
        if (_way.empty() || glm::distance(_way.back(), point) > 1e-4f) _way.push_back(point);
    };
    for (Vec3 point : _Points) pass(point);
    if (look.IsClosed) pass(_Points.front());
    if (_way.size() < 2) return;

    const Ref<Engine::Material> material = Material();
    FlatDraw how{.Look = material ? material : ComicLine(), .Block = &Block(), .SortingOrder = SortingOrder()};
    how.Depth = into.View().Depth((_way.front() + _way.back()) * 0.5f);
    FillRibbon(into.AddQuads(how, CountRibbonQuads(_way, look.IsClosed)).data(), _way, look, into.View());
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
