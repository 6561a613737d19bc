#include "engine/render/Ribbon.h"

#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/RibbonShape.h"
#include "engine/render/Shader.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

Ref<Material> ComicLineMaterial() {
    static constinit Resettable<StrongRef<Material>> material;
    if (!*material) *material = Material::Make(Shader::Find("Comic/Line"));
    return *material;
}

// The length of a path. Where the path runs back along itself, the length decreases.
struct PathLength {
    float Total = 0;

    void Add(Vec3 from, Vec3 to) {
        constexpr float TurnBack = -0.999f;  // cosine of the angle between two directions
        const Vec3 direction = Math::Normalize(to - from);
        if (glm::dot(direction, _direction) < TurnBack) _sign = -_sign;
        _direction = direction;
        Total += _sign * glm::distance(from, to);
    }

private:
    Vec3 _direction{0};
    float _sign = 1;
};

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

// Transforms the points to the world. Skips each point that is at the same position as the previous one.
void Ribbon::UpdateWorldPoints(bool isClosed) {
    const Mat4* matrix = PointsToWorld();  // null if the points are already in world space
    const auto toWorld = [&](Vec3 point) { return matrix ? Vec3(*matrix * Vec4(point, 1)) : point; };
    const auto addUnlessRepeated = [&](Vec3 worldPoint) {
        const bool isDifferent = _worldPoints.empty() || glm::distance(_worldPoints.back(), worldPoint) > 1e-4f;
        if (isDifferent) _worldPoints.push_back(worldPoint);
    };

    _worldPoints.clear();
    for (Vec3 point : _Points) addUnlessRepeated(toWorld(point));
    if (isClosed) addUnlessRepeated(toWorld(_Points.front()));  // a closed ribbon ends at its first point
}

void Ribbon::CutWorldPoints() {
    PathLength length;
    for (std::size_t i = 1; i < _worldPoints.size(); ++i) {
        const Vec3 start = _worldPoints[i - 1];
        const float remaining = _maxLength - length.Total;
        length.Add(start, _worldPoints[i]);
        if (length.Total < _maxLength) continue;
        _worldPoints[i] = start + Math::Normalize(_worldPoints[i] - start) * remaining;
        _worldPoints.resize(i + 1);
        return;
    }
}

void Ribbon::TiltWorldPoints() {
    if (_depthSlope == 0) return;
    PathLength length;
    Vec3 previous = _worldPoints.front();
    for (Vec3& point : _worldPoints) {
        length.Add(std::exchange(previous, point), point);
        point.z += std::max(length.Total - _tiltStart, 0.f) * _depthSlope;
    }
}

RibbonStyle Ribbon::Style() const {
    return {.StartWidth = _StartWidth * _WidthMultiplier,
            .EndWidth = _EndWidth * _WidthMultiplier,
            .StartColor = _StartColor,
            .EndColor = _EndColor,
            .IsClosed = IsLoop() && PointCount() > 2};
}

void Ribbon::AddToDrawList(const Camera&, DrawList& list) {
    const RibbonStyle style = Style();
    if (style.StartWidth <= 0 && style.EndWidth <= 0) return;

    UpdateWorldPoints(style.IsClosed);
    CutWorldPoints();
    if (_worldPoints.size() < 2) return;
    TiltWorldPoints();

    const Ref<Engine::Material> material = Material();
    const Vec3 center = (_worldPoints.front() + _worldPoints.back()) * 0.5f;
    const QuadDraw draw{.Material = material ? material : ComicLineMaterial(),
                        .PropertyOverrides = &PropertyOverrides(),
                        .SortingOrder = SortingOrder(),
                        .Depth = list.View().Depth(center)};
    const std::span<QuadVertex> vertices = list.AddQuads(draw, CountRibbonQuads(_worldPoints, style.IsClosed));
    FillRibbon(vertices.data(), _worldPoints, style, list.View());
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
    const std::size_t keptCount = _Emitting ? 1 : 0;  // while the trail is emitting, point 0 moves with the object and is never too old
    while (_Points.size() > keptCount && _ages.back() > _Time) {
        _Points.pop_back();
        _ages.pop_back();
    }
}

void TrailRenderer::Advance(float scaledDelta, float) {
    for (float& age : _ages) age += scaledDelta;
    if (_Emitting) UpdatePoints();
    RemoveOldPoints();
}

void TrailRenderer::PrependPoint(Vec3 position) {
    _Points.insert(_Points.begin(), position);
    _ages.insert(_ages.begin(), 0.f);
}

void TrailRenderer::UpdatePoints() {
    constexpr float MinPointDistance = 0.1f;
    const Vec3 position = GetTransform().Position();

    // Point 0 moves with the object, the others stay behind. So a new trail begins with two points.
    if (_Points.empty()) PrependPoint(position);
    const bool needsNewPoint = _Points.size() == 1 || glm::distance(_Points[0], _Points[1]) >= MinPointDistance;
    if (needsNewPoint) PrependPoint(position);
    _Points[0] = position;
    _ages[0] = 0;
}

}  // namespace Engine
