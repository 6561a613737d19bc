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

Ref<Material> ComicLineMaterial() {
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
    if (index < 0 || index >= PointCount()) throw IndexRangeError("There is no point with this index.");
    return _Points[static_cast<std::size_t>(index)];
}

void Ribbon::SetPoint(int index, Vec3 point) {
    if (index >= 0 && index < PointCount()) _Points[static_cast<std::size_t>(index)] = point;
}

Bounds Ribbon::WorldBounds() const {
    if (_Points.empty()) return {GetTransform().Position(), GetTransform().Position()};
    Bounds bounds{_Points.front(), _Points.front()};
    for (Vec3 point : _Points) bounds.Enclose({point, point});
    if (const Mat4* toWorld = PointsToWorld()) bounds = TransformedBounds(bounds, *toWorld);
    const Vec3 halfWidth(std::max(_StartWidth, _EndWidth) * std::abs(_WidthMultiplier) / 2);
    return {bounds.min - halfWidth, bounds.max + halfWidth};
}

void Ribbon::Collect(const Camera&, DrawList& list) {
    const RibbonStyle look{_StartWidth * _WidthMultiplier, _EndWidth * _WidthMultiplier, _StartColor, _EndColor,
                           IsLoop() && PointCount() > 2};
    if (look.StartWidth <= 0 && look.EndWidth <= 0) return;

    const Mat4* toWorld = PointsToWorld();
    _worldPoints.clear();
    auto addUnlessRepeated = [&](Vec3 point) {
        if (toWorld) point = Vec3(*toWorld * Vec4(point, 1));
        if (_worldPoints.empty() || glm::distance(_worldPoints.back(), point) > 1e-4f) _worldPoints.push_back(point);
    };
    for (Vec3 point : _Points) addUnlessRepeated(point);
    if (look.IsClosed) addUnlessRepeated(_Points.front());
    if (_worldPoints.size() < 2) return;

    const Ref<Engine::Material> material = Material();
    QuadDraw draw{
        .Material = material ? material : ComicLineMaterial(), .PropertyOverrides = &PropertyOverrides(), .SortingOrder = SortingOrder()};
    draw.Depth = list.View().Depth((_worldPoints.front() + _worldPoints.back()) * 0.5f);
    FillRibbon(list.AddQuads(draw, CountRibbonQuads(_worldPoints, look.IsClosed)).data(), _worldPoints, look, list.View());
}

// ---- LineRenderer

void LineRenderer::Describe(TypeBuilder<LineRenderer>& type) {
    type.Base<Ribbon>().Field<&LineRenderer::_Points>("_Points").Field<&LineRenderer::_Loop>("_Loop").Field<&LineRenderer::_WorldSpace>(
        "_WorldSpace");
}

void LineRenderer::SetPoints(std::span<const Vec3> points) { _Points.assign(points.begin(), points.end()); }

const Mat4* LineRenderer::PointsToWorld() const { return _WorldSpace ? nullptr : &GetTransform().LocalToWorld(); }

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
    RemoveOldPoints();
}

void TrailRenderer::RemoveOldPoints() {
    const std::size_t keptCount = _Emitting ? 1 : 0;  // while emitting, point 0 stays at the object
    while (_Points.size() > keptCount && _ages.back() > _Time) {
        _Points.pop_back();
        _ages.pop_back();
    }
}

void TrailRenderer::Advance(float delta, float) {
    constexpr float Spacing = 0.1f;
    for (float& age : _ages) age += delta;
    if (_Emitting) {
        const Vec3 position = GetTransform().Position();
        if (_Points.empty()) {
            _Points.push_back(position);
            _ages.push_back(0);
        }
        if (_Points.size() == 1 || glm::distance(_Points[0], _Points[1]) >= Spacing) {  // leaves point 0 behind and adds a new one
            _Points.insert(_Points.begin(), position);
            _ages.insert(_ages.begin(), 0.f);
        }
        _Points[0] = position;
        _ages[0] = 0;
    }
    RemoveOldPoints();
}

}  // namespace Engine
