#include "engine/render/MeshShape.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numbers>

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Mesh.h"

namespace Engine {

void MeshShape::Describe(TypeBuilder<MeshShape>& type) {
    type.Field<&MeshShape::Box>("Box")
        .Field<&MeshShape::Ball>("Ball")
        .Field<&MeshShape::Limb>("Limb")
        .Field<&MeshShape::Tube>("Tube")
        .Field<&MeshShape::Panel>("Panel")
        .Field<&MeshShape::Radius>("Radius")
        .Field<&MeshShape::Taper>("Taper")
        .Field<&MeshShape::DepthScale>("Flat")
        .Field<&MeshShape::Position>("At")
        .Field<&MeshShape::Rotation>("Turn")
        .Field<&MeshShape::Color>("Color")
        .Field<&MeshShape::ColorSlot>("Slot")
        .Field<&MeshShape::OutlineWidth>("Ink")
        .Field<&MeshShape::IsJoined>("Joined")
        .Field<&MeshShape::Bone>("Bone")
        .Field<&MeshShape::BoneOffset>("BoneOffset")
        .Field<&MeshShape::Mirror>("Mirror")
        .Field<&MeshShape::Repeat>("Repeat")
        .Field<&MeshShape::Spacing>("Step")
        .Field<&MeshShape::GapProbability>("Gaps")
        .Field<&MeshShape::LitProbability>("Lit")
        .Field<&MeshShape::LitColorSlot>("LitSlot")
        .Field<&MeshShape::LitColor>("LitColor");
}

namespace {

constexpr float FullTurn = 2 * std::numbers::pi_v<float>;             // radians
constexpr float LowerPole = -FullTurn / 4, UpperPole = FullTurn / 4;  // latitudes
constexpr Vec2 NoInkLine{0.5f, 0.5f};                                 // the center of a face, far from the ink lines along its borders

class MeshBuilder {
public:
    explicit MeshBuilder(MeshDetail detail) : _detail(detail) {}

    // These values apply to the shapes that are added afterwards.
    Rgba8 Color;
    int ColorSlot = 0, BoneIndex = 0;
    float OutlineWidth = 1;
    float OutlineRaise = 0;  // how far the outline lies in front of the surface; 0: slightly behind it

    int VertexCount() const { return static_cast<int>(_positions.size()); }

    // Converts a number of corners or rings from the normal detail to the detail of this mesh.
    int ForDetail(int normalCount) const {
        switch (_detail) {
            case MeshDetail::Silhouette:
                return std::max(normalCount * 3 / 4, 1);
            case MeshDetail::CloseUp:
                return normalCount * 2;
            case MeshDetail::Normal:
            default:
                return normalCount;
        }
    }

    // Returns how many corners a shape needs to look round. Small shapes need fewer.
    int CornerCountFor(float radius, int maxCount) const {
        maxCount = ForDetail(maxCount);
        constexpr float FullDetailRadius = 0.25f;  // shapes with at least this radius get `maxCount` corners
        const float count = static_cast<float>(maxCount) * std::sqrt(radius / FullDetailRadius);
        return Math::Clamp(static_cast<int>(std::ceil(count)), (maxCount + 1) / 3, maxCount);
    }

    void BeginShape() {
        _firstShapeVertex = _positions.size();
        _firstShapeIndex = _triangles.size();
    }

    int AddVertex(Vec3 position, Vec3 normal, Vec2 facePosition, Vec2 textureCoordinates = {}) {
        _positions.push_back(position);
        _normals.push_back(normal);
        _facePositions.push_back(OutlineWidth > 0 ? facePosition : NoInkLine);
        _textureCoordinates.push_back(textureCoordinates);
        _colors.push_back(Color);
        _boneIndices.push_back(BoneIndex);
        _slotsAndRaises.push_back(static_cast<float>(ColorSlot) + OutlineRaise);
        return VertexCount() - 1;
    }

    // Orders the corners so that the triangle is visible from the side to which its normals point. Skips triangles without an area.
    void AddTriangle(int a, int b, int c) {
        const Vec3 front = glm::cross(_positions[b] - _positions[a], _positions[c] - _positions[a]);
        if (glm::dot(front, front) < 1e-16f) return;
        if (glm::dot(front, _normals[a] + _normals[b] + _normals[c]) < 0) std::swap(b, c);
        _triangles.insert(_triangles.end(), {a, b, c});
    }

    void AddQuad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 normal) {
        const int first = AddVertex(a, normal, {0, 0}, {0, 0});
        AddVertex(b, normal, {0, 1}, {0, 1});
        AddVertex(c, normal, {1, 1}, {1, 1});
        AddVertex(d, normal, {1, 0}, {1, 0});
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first, first + 2, first + 3);
    }

    void TransformShape(const Mat4& toMesh, bool isMirrored) {
        const glm::mat3 rotation(toMesh);
        for (std::size_t i = _firstShapeVertex; i < _positions.size(); ++i) {
            _positions[i] = Vec3(toMesh * Vec4(_positions[i], 1));
            _normals[i] = rotation * _normals[i];
        }
        if (isMirrored) MirrorShape();
    }

    // Computes the direction from each vertex of the shape to the ink outline. The direction depends on the normals of all vertices at the
    // same position, so that the outline has no gaps at sharp edges.
    void ComputeOutlineDirections() {
        // Sort the vertices by position, so that vertices at the same position are neighbours.
        std::vector<KeyAndVertex> vertices;
        for (std::size_t i = _firstShapeVertex; i < _positions.size(); ++i) vertices.emplace_back(PositionKey(_positions[i]), i);
        std::ranges::sort(vertices);

        _outlineDirections.resize(_positions.size());
        for (auto begin = vertices.begin(); begin != vertices.end();) {
            const auto end = std::find_if(begin, vertices.end(), [&](const KeyAndVertex& vertex) { return vertex.first != begin->first; });
            SetOutlineDirections({begin, end});
            begin = end;
        }
    }

    // Distributes the vertices of the shape among a chain of bones, see MeshShape::BoneOffset. Vertices within `radius` of a joint, but at
    // most half a bone away from it, follow both bones.
    void AttachToChain(Vec3 boneOffset, float radius, int boneCount) {
        const float boneLength = glm::length(boneOffset);
        const float blendedLength = 2 * std::min(radius / boneLength, 0.5f);  // as a fraction of the length of a bone
        const auto progressOf = [&](Vec3 position) {                          // 1 at the first joint, 2 at the second
            return glm::dot(position, boneOffset) / (boneLength * boneLength);
        };

        // The shape does not bend at a joint that only its round end reaches.
        float endProgress = 0;
        for (std::size_t i = _firstShapeVertex; i < _positions.size(); ++i) endProgress = std::max(endProgress, progressOf(_positions[i]));
        const int jointCount = std::min(static_cast<int>(endProgress - radius / boneLength), boneCount - 1 - BoneIndex);
        if (jointCount < 1) return;

        _nextBoneWeights.resize(_positions.size());
        _bonePositions.resize(static_cast<std::size_t>(boneCount));
        for (int i = 0; i <= jointCount; ++i) _bonePositions[static_cast<std::size_t>(BoneIndex + i)] = boneOffset * static_cast<float>(i);
        for (std::size_t i = _firstShapeVertex; i < _positions.size(); ++i) {
            const float progress = progressOf(_positions[i]);
            const int nextJoint = Math::Clamp(Math::RoundToInt(progress), 1, jointCount);
            const float nextBoneWeight = Math::Clamp01((progress - static_cast<float>(nextJoint)) / blendedLength + 0.5f);
            const bool isBeyondJoint = nextBoneWeight == 1;
            const int bonesBefore = isBeyondJoint ? nextJoint : nextJoint - 1;

            const auto bone = static_cast<std::size_t>(BoneIndex + bonesBefore);
            _boneIndices[i] = static_cast<int>(bone);
            _nextBoneWeights[i] = isBeyondJoint ? 0 : nextBoneWeight;
            _positions[i] -= _bonePositions[bone];
        }
    }

    void MoveTo(Mesh& mesh, bool hasBones) {
        mesh.Clear();
        if (!_bonePositions.empty()) MoveToBindPose(mesh);
        mesh.SetPositions(std::move(_positions));
        mesh.SetNormals(std::move(_normals));
        mesh.SetTangents(std::move(_outlineDirections));
        mesh.SetColors(std::move(_colors));
        mesh.SetTextureCoordinates(0, std::move(_textureCoordinates));
        mesh.SetTextureCoordinates(1, std::move(_facePositions));
        if (hasBones) mesh.SetBoneIndices(std::move(_boneIndices));
        mesh.SetTriangles(0, std::move(_triangles));
    }

private:
    // Until now, the position of each vertex is relative to its bone. But a vertex can follow two bones of a chain, so make the positions
    // relative to the first bone of the chain. The bind poses convert them to the space of each bone.
    void MoveToBindPose(Mesh& mesh) {
        for (std::size_t i = 0; i < _positions.size(); ++i) _positions[i] += _bonePositions[static_cast<std::size_t>(_boneIndices[i])];
        std::vector<Mat4> bindPoses;
        for (const Vec3& position : _bonePositions) bindPoses.push_back(glm::translate(Mat4(1), -position));
        mesh.SetBindPoses(std::move(bindPoses));
        mesh.SetNextBoneWeights(std::move(_nextBoneWeights));
    }

    using KeyAndVertex = std::pair<std::uint64_t, std::size_t>;

    // Packs a position into one number, with 21 bits for each coordinate. Coordinates are rounded to 1/2048 unit.
    static std::uint64_t PositionKey(Vec3 position) {
        constexpr float StepsPerUnit = 2048;
        constexpr std::uint64_t CoordinateMask = 0x1FFFFF;
        std::uint64_t key = 0;
        for (int axis = 0; axis < 3; ++axis)
            key = key << 21 | (static_cast<std::uint64_t>(std::llround(position[axis] * StepsPerUnit)) & CoordinateMask);
        return key;
    }

    void MirrorShape() {
        for (std::size_t i = _firstShapeVertex; i < _positions.size(); ++i) {
            _positions[i].x *= -1;
            _normals[i].x *= -1;
        }
        // Mirroring turns front faces into back faces. Swapping two corners of each triangle turns them into front faces again.
        for (std::size_t i = _firstShapeIndex; i < _triangles.size(); i += 3) std::swap(_triangles[i + 1], _triangles[i + 2]);
    }

    void SetOutlineDirections(std::span<const KeyAndVertex> verticesAtSamePosition) {
        const Vec3 sum = SumOfDifferentNormals(verticesAtSamePosition);
        const float length = glm::length(sum);
        for (const auto& [key, vertex] : verticesAtSamePosition) {
            const Vec3 direction = length > 1e-4f ? sum / length : _normals[vertex];
            _outlineDirections[vertex] = Vec4(direction * OutlineWidth, _slotsAndRaises[vertex]);
        }
    }

    Vec3 SumOfDifferentNormals(std::span<const KeyAndVertex> vertices) {
        _differentNormals.clear();
        Vec3 sum(0);
        for (const KeyAndVertex& vertex : vertices) {
            const Vec3 normal = _normals[vertex.second];
            const auto isNearlyEqual = [&](Vec3 other) { return glm::dot(other, normal) > 0.999f; };
            if (std::ranges::any_of(_differentNormals, isNearlyEqual)) continue;
            _differentNormals.push_back(normal);
            sum += normal;
        }
        return sum;
    }

    MeshDetail _detail;
    std::vector<Vec3> _positions, _normals;
    std::vector<Vec4> _outlineDirections;
    std::vector<Vec2> _facePositions, _textureCoordinates;
    std::vector<Rgba8> _colors;
    std::vector<int> _boneIndices, _triangles;
    std::vector<float> _nextBoneWeights;                      // see Mesh::NextBoneWeights()
    std::vector<Vec3> _bonePositions;                         // in the bind pose; empty if no shape bends with a chain of bones
    std::vector<float> _slotsAndRaises;                       // ColorSlot + OutlineRaise of each vertex, for w of the tangents
    std::size_t _firstShapeVertex = 0, _firstShapeIndex = 0;  // where the current shape begins in _positions and in _triangles
    std::vector<Vec3> _differentNormals;                      // used by SumOfDifferentNormals(); a member, so that the memory is reused
};

void AddBox(MeshBuilder& builder, Vec3 halfSize, float taper) {
    // x, y and z are -1 or 1 and choose one of the eight corners. The taper scales the upper side of the box.
    const auto corner = [&](float x, float y, float z) {
        const float scale = y > 0 ? taper : 1;
        return Vec3(x * halfSize.x * scale, y * halfSize.y, z * halfSize.z * scale);
    };
    const auto addFace = [&](Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
        // If the taper is 0, a triangle may have no area and no normal, so add the normals of both triangles.
        const Vec3 normal = glm::cross(b - a, c - a) + glm::cross(c - a, d - a);
        const bool hasArea = glm::dot(normal, normal) > 0;
        builder.AddQuad(a, b, c, d, hasArea ? glm::normalize(normal) : Vec3(0, 1, 0));
    };

    // The corners of each face are in clockwise order, as seen from outside.
    addFace(corner(-1, -1, -1), corner(-1, 1, -1), corner(1, 1, -1), corner(1, -1, -1));  // front
    addFace(corner(1, -1, 1), corner(1, 1, 1), corner(-1, 1, 1), corner(-1, -1, 1));      // back
    addFace(corner(-1, -1, 1), corner(-1, 1, 1), corner(-1, 1, -1), corner(-1, -1, -1));  // left
    addFace(corner(1, -1, -1), corner(1, 1, -1), corner(1, 1, 1), corner(1, -1, 1));      // right
    addFace(corner(-1, 1, -1), corner(-1, 1, 1), corner(1, 1, 1), corner(1, 1, -1));      // top
    addFace(corner(-1, -1, 1), corner(-1, -1, -1), corner(1, -1, -1), corner(1, -1, 1));  // bottom
}

struct SurfacePoint {
    Vec3 Position, Normal;
};

// Builds a round surface from rings of vertices. Each ring is joined to the previous one by triangles.
class RingSurface {
public:
    RingSurface(MeshBuilder& builder, int sides) : _builder(builder), _sides(sides) {}

    // pointAt(angle) returns a SurfacePoint.
    template <class PointAt> void AddRing(const PointAt& pointAt) {
        const int firstVertex = _builder.VertexCount();
        for (int side = 0; side < _sides; ++side) {
            const float angle = static_cast<float>(side) * FullTurn / static_cast<float>(_sides);
            const SurfacePoint point = pointAt(angle);
            _builder.AddVertex(point.Position, point.Normal, NoInkLine);
        }
        _rings.push_back({firstVertex, _sides});
    }

    // Adds one end of the surface: a ring that consists of a single point.
    void AddPole(const SurfacePoint& pole) { _rings.push_back({_builder.AddVertex(pole.Position, pole.Normal, NoInkLine), 1}); }

    void JoinRings() {
        for (std::size_t i = 0; i + 1 < _rings.size(); ++i) {
            const Ring ring = _rings[i], nextRing = _rings[i + 1];
            for (int side = 0; side < _sides; ++side) {
                // At a pole, one of these triangles has no area and is skipped.
                _builder.AddTriangle(ring.VertexAt(side), nextRing.VertexAt(side), ring.VertexAt(side + 1));
                _builder.AddTriangle(ring.VertexAt(side + 1), nextRing.VertexAt(side), nextRing.VertexAt(side + 1));
            }
        }
    }

private:
    struct Ring {
        int FirstVertex, VertexCount;
        int VertexAt(int side) const { return FirstVertex + side % VertexCount; }
    };
    MeshBuilder& _builder;
    int _sides;
    std::vector<Ring> _rings;
};

// The angles are in radians. The latitude is -90° at the lower pole and 90° at the upper pole.
Vec3 PointOnUnitSphere(float latitude, float longitude) {
    return {std::cos(latitude) * std::cos(longitude), std::sin(latitude), std::cos(latitude) * std::sin(longitude)};
}

void AddEllipsoid(MeshBuilder& builder, Vec3 radii) {
    constexpr int MaxSides = 16, MaxRows = 9, MaxSidesIfLarge = 20, MaxRowsIfLarge = 20;
    const float maxRadius = std::max({radii.x, radii.y, radii.z});
    const bool isLarge = radii.y > 2;  // like domes and hills
    const int sides = builder.CornerCountFor(maxRadius, isLarge ? MaxSidesIfLarge : MaxSides);
    const int rows = builder.CornerCountFor(maxRadius, isLarge ? MaxRowsIfLarge : MaxRows);

    // Build the ellipsoid from rings of vertices, from the lower to the upper pole.
    RingSurface surface(builder, sides);
    surface.AddPole({.Position = Vec3(0, -radii.y, 0), .Normal = Vec3(0, -1, 0)});
    for (int row = 1; row < rows; ++row) {
        const float latitude = (static_cast<float>(row) / static_cast<float>(rows) - 0.5f) * FullTurn / 2;
        surface.AddRing([&](float longitude) {
            const Vec3 onUnitSphere = PointOnUnitSphere(latitude, longitude);
            return SurfacePoint{.Position = onUnitSphere * radii, .Normal = glm::normalize(onUnitSphere / radii)};
        });
    }
    surface.AddPole({.Position = Vec3(0, radii.y, 0), .Normal = Vec3(0, 1, 0)});
    surface.JoinRings();
}

// The axes of a capsule or cylinder.
struct SegmentAxes {
    Vec3 Side;
    Vec3 Along;  // from the first point to the second
    Vec3 Depth;  // perpendicular to Along; as near as possible to the z axis, or to the y axis if the shape runs roughly along z
};
SegmentAxes SegmentAxesFor(Vec3 from, Vec3 to) {
    const Vec3 offset = to - from;
    const float length = glm::length(offset);
    const Vec3 along = length > 1e-5f ? offset / length : Vec3(0, 1, 0);
    const Vec3 preferredDepth = std::abs(along.z) > 0.9f ? Vec3(0, 1, 0) : Vec3(0, 0, 1);
    const Vec3 depth = glm::normalize(preferredDepth - along * glm::dot(along, preferredDepth));
    return {glm::cross(along, depth), along, depth};
}

// A sphere on which a part of a capsule's surface lies, such as a round end. The line through its poles is parallel to the capsule.
struct CapsuleSphere {
    Vec3 Center;
    float Radius;
    SegmentAxes Axes;
    float DepthScale;  // scales the sphere along the depth axis

    // The normal can belong to a different latitude than the position.
    SurfacePoint PointAt(float latitude, float angle, float normalLatitude) const {
        const Vec3 outward = Axes.Side * std::cos(angle) + Axes.Depth * std::sin(angle) * DepthScale;
        const Vec3 outwardNormal = glm::normalize(Axes.Side * std::cos(angle) + Axes.Depth * std::sin(angle) / DepthScale);
        const Vec3 onUnitSphere = outward * std::cos(latitude) + Axes.Along * std::sin(latitude);
        const Vec3 normal = glm::normalize(outwardNormal * std::cos(normalLatitude) + Axes.Along * std::sin(normalLatitude));
        return {.Position = Center + onUnitSphere * Radius, .Normal = normal};
    }
};

// Adds the round end of a capsule: the part of a sphere between a pole and another latitude, in radians. At this other latitude, the
// normals are perpendicular to the capsule, like the normals between its two ends.
void AddSphereRings(RingSurface& surface, const CapsuleSphere& sphere, float firstLatitude, float lastLatitude, int ringCount) {
    const bool beginsAtPole = firstLatitude == LowerPole;
    for (int ring = 0; ring <= ringCount; ++ring) {
        const float progress = static_cast<float>(ring) / static_cast<float>(ringCount);
        const float latitude = std::lerp(firstLatitude, lastLatitude, progress);
        const float normalLatitude = beginsAtPole ? LowerPole * (1 - progress) : UpperPole * progress;
        const bool isPole = latitude == LowerPole || latitude == UpperPole;
        if (isPole)
            surface.AddPole(sphere.PointAt(latitude, 0, latitude));
        else
            surface.AddRing([&](float angle) { return sphere.PointAt(latitude, angle, normalLatitude); });
    }
}

// Returns how many corners the cross-section of a capsule needs. A flat capsule needs fewer than a round one.
int CapsuleSidesFor(const MeshBuilder& builder, float radius, float depthScale) {
    constexpr int MaxSides = 15;
    return builder.CornerCountFor(radius * std::sqrt(std::min(depthScale, 1.0f)), MaxSides);
}

// Returns how many rings the round end of a capsule has. Large ends get more, because many belong to heads, which the skeleton enlarges.
int EndRingCountFor(const MeshBuilder& builder, float radius) {
    constexpr int MaxRings = 3, RingsOfLargeEnd = 5;
    constexpr float LargeRadius = 0.15f;
    if (radius >= LargeRadius) return builder.ForDetail(RingsOfLargeEnd);
    return builder.CornerCountFor(radius, MaxRings);
}

void AddCapsule(MeshBuilder& builder, Vec3 start, Vec3 end, float startRadius, float endRadius, float depthScale) {
    // A capsule consists of two hemispheres. JoinRings() also joins their equators, which makes the part between them.
    const SegmentAxes axes = SegmentAxesFor(start, end);
    const CapsuleSphere startSphere{.Center = start, .Radius = startRadius, .Axes = axes, .DepthScale = depthScale};
    const CapsuleSphere endSphere{.Center = end, .Radius = endRadius, .Axes = axes, .DepthScale = depthScale};
    RingSurface surface(builder, CapsuleSidesFor(builder, std::max(startRadius, endRadius), depthScale));
    AddSphereRings(surface, startSphere, LowerPole, 0, EndRingCountFor(builder, startRadius));
    AddSphereRings(surface, endSphere, 0, UpperPole, EndRingCountFor(builder, endRadius));
    surface.JoinRings();
}

// Interpolates between the second and the third value. `progress` is 0 at the second value and 1 at the third.
template <class T> T CatmullRom(const std::array<T, 4>& values, float progress) {
    const auto& [a, b, c, d] = values;
    const float t = progress;
    return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * (t * t) + (3.0f * b - a - 3.0f * c + d) * (t * t * t));
}
template <class T> T CatmullRomDerivative(const std::array<T, 4>& values, float progress) {
    const auto& [a, b, c, d] = values;
    const float t = progress;
    return 0.5f * ((c - a) + 2.0f * (2.0f * a - 5.0f * b + 4.0f * c - d) * t + 3.0f * (3.0f * b - a - 3.0f * c + d) * (t * t));
}

// Returns the values from `index` - 1 to `index` + 2. Values before the first or after the last one are extrapolated linearly.
template <class T> std::array<T, 4> NeighboursOf(std::span<const T> values, std::size_t index) {
    const std::size_t last = values.size() - 1;
    const T previous = index > 0 ? values[index - 1] : 2.0f * values[0] - values[1];
    const T next = index + 2 <= last ? values[index + 2] : 2.0f * values[last] - values[last - 1];
    return {previous, values[index], values[index + 1], next};
}

// Adds a capsule that follows a smooth curve through all points. See MeshShape::IsJoined.
void AddCurvedCapsule(MeshBuilder& builder, std::span<const Vec3> points, std::span<const float> radii, float depthScale, bool isJoined) {
    constexpr int NormalRingsPerSegment = 1;
    const auto ringsPerSegment = static_cast<std::size_t>(builder.ForDetail(NormalRingsPerSegment));
    RingSurface surface(builder, CapsuleSidesFor(builder, std::ranges::max(radii), depthScale));

    // Each ring lies on a sphere that touches the surface from inside. Where the radius of the capsule does not change, the ring is the
    // equator of its sphere.
    SegmentAxes axes = SegmentAxesFor(points.front(), points.back());
    float latitude = 0;  // of the ring on its sphere; set by sphereAt()
    const auto sphereAt = [&](std::size_t segment, float progress) {
        const std::array<Vec3, 4> nearPoints = NeighboursOf(points, segment);
        const std::array<float, 4> nearRadii = NeighboursOf(radii, segment);
        const Vec3 velocity = CatmullRomDerivative(nearPoints, progress);
        const float speed = std::max(glm::length(velocity), 1e-5f);
        latitude = -std::atan(CatmullRomDerivative(nearRadii, progress) / speed);

        // Compute the axes from those of the previous ring, so that the surface is not twisted.
        axes.Along = velocity / speed;
        axes.Depth = glm::normalize(axes.Depth - axes.Along * glm::dot(axes.Along, axes.Depth));
        axes.Side = glm::cross(axes.Along, axes.Depth);

        const float radius = std::max(CatmullRom(nearRadii, progress), 1e-3f) / std::cos(latitude);
        const Vec3 center = CatmullRom(nearPoints, progress) - axes.Along * (radius * std::sin(latitude));
        return CapsuleSphere{.Center = center, .Radius = radius, .Axes = axes, .DepthScale = depthScale};
    };

    const CapsuleSphere start = sphereAt(0, 0);
    AddSphereRings(surface, start, LowerPole, latitude, EndRingCountFor(builder, radii.front()));
    const std::size_t segmentCount = points.size() - 1;
    for (std::size_t ring = 1; ring < segmentCount * ringsPerSegment; ++ring) {
        const float progress = static_cast<float>(ring % ringsPerSegment) / static_cast<float>(ringsPerSegment);
        const CapsuleSphere sphere = sphereAt(ring / ringsPerSegment, progress);

        // If the outline were farther in front, it would cover the limb itself.
        constexpr float maxRaise = 0.11f;
        if (isJoined) builder.OutlineRaise = std::min(sphere.Radius, maxRaise);

        // If the normals followed each change of the radius, the border between light and shade would be jagged.
        constexpr float normalLatitude = 0;
        surface.AddRing([&](float angle) { return sphere.PointAt(latitude, angle, normalLatitude); });
    }
    builder.OutlineRaise = 0;
    const CapsuleSphere end = sphereAt(segmentCount - 1, 1);
    AddSphereRings(surface, end, latitude, UpperPole, EndRingCountFor(builder, radii.back()));
    surface.JoinRings();
}

// Returns how many corners the ends of a cylinder need. A pole is so thin that it looks round with fewer.
int CylinderSidesFor(const MeshBuilder& builder, float radius, float length) {
    constexpr int MaxSides = 24, MaxSidesOfPole = 14;
    const bool isPole = length > 10 * radius;
    return builder.CornerCountFor(radius, isPole ? MaxSidesOfPole : MaxSides);
}

// A cylinder has one edge for each corner of its ends. Each edge has two vertices for the round side and one for each flat end, because
// their normals differ.
void AddCylinder(MeshBuilder& builder, Vec3 start, Vec3 end, float startRadius, float endRadius, float depthScale) {
    constexpr int VerticesPerEdge = 4;
    constexpr Vec2 StartFacePosition{0.5f, 0}, EndFacePosition{0.5f, 1};  // ink lines are drawn where y is near 0 or 1
    const int sides = CylinderSidesFor(builder, std::max(startRadius, endRadius), glm::distance(start, end));
    const SegmentAxes axes = SegmentAxesFor(start, end);

    const int startCenter = builder.AddVertex(start, -axes.Along, NoInkLine);
    const int endCenter = builder.AddVertex(end, axes.Along, NoInkLine);
    const int firstEdge = builder.VertexCount();
    for (int side = 0; side < sides; ++side) {
        const float angle = static_cast<float>(side) * FullTurn / static_cast<float>(sides);
        const Vec3 outward = axes.Side * std::cos(angle) + axes.Depth * std::sin(angle) * depthScale;
        const Vec3 normal = glm::normalize(axes.Side * std::cos(angle) + axes.Depth * std::sin(angle) / depthScale);
        builder.AddVertex(start + outward * startRadius, normal, StartFacePosition);
        builder.AddVertex(end + outward * endRadius, normal, EndFacePosition);
        builder.AddVertex(start + outward * startRadius, -axes.Along, NoInkLine);
        builder.AddVertex(end + outward * endRadius, axes.Along, NoInkLine);
    }

    for (int side = 0; side < sides; ++side) {
        const int edge = firstEdge + side * VerticesPerEdge;
        const int nextEdge = firstEdge + (side + 1) % sides * VerticesPerEdge;
        builder.AddTriangle(edge, edge + 1, nextEdge + 1);
        builder.AddTriangle(edge, nextEdge + 1, nextEdge);
        builder.AddTriangle(startCenter, edge + 2, nextEdge + 2);
        builder.AddTriangle(endCenter, edge + 3, nextEdge + 3);
    }
}

void AddPanel(MeshBuilder& builder, Vec2 halfSize, float taper) {
    const Vec3 lowerRight(halfSize.x, -halfSize.y, 0), upperRight(halfSize.x * taper, halfSize.y, 0);
    const Vec3 lowerLeft(-lowerRight.x, lowerRight.y, 0), upperLeft(-upperRight.x, upperRight.y, 0);
    const Vec3 towardsViewer(0, 0, -1);
    builder.AddQuad(lowerLeft, upperLeft, upperRight, lowerRight, towardsViewer);
}

void AddShape(MeshBuilder& builder, const MeshShape& shape) {
    const float depthScale = std::max(shape.DepthScale, 0.01f);
    const float startRadius = shape.Radius.front(), endRadius = shape.Radius.back();
    if (shape.Box != Vec3(0)) AddBox(builder, shape.Box, shape.Taper);
    if (shape.Ball != Vec3(0)) AddEllipsoid(builder, glm::max(shape.Ball, Vec3(1e-3f)));
    if (shape.Limb.size() == 2) AddCapsule(builder, shape.Limb[0], shape.Limb[1], startRadius, endRadius, depthScale);
    if (shape.Limb.size() > 2) AddCurvedCapsule(builder, shape.Limb, shape.Radius, depthScale, shape.IsJoined);
    if (shape.Tube.size() == 2) AddCylinder(builder, shape.Tube[0], shape.Tube[1], startRadius, endRadius, depthScale);
    if (shape.Panel != Vec2(0)) AddPanel(builder, shape.Panel, shape.Taper);
}

enum class RandomPurpose { Gap, Lit };

// Returns a random number from 0 to 1 for one copy of a shape. The number is the same in every run, but differs for each purpose.
float RandomNumberFor(int shapeIndex, int copyIndex, RandomPurpose purpose) {
    std::uint32_t hash = static_cast<std::uint32_t>(shapeIndex * 7919 + copyIndex * 104729 + static_cast<int>(purpose) * 1299709 + 12345);
    hash = (hash ^ hash >> 16) * 0x7FEB352Du;
    hash = (hash ^ hash >> 15) * 0x846CA68Bu;
    return static_cast<float>((hash ^ hash >> 16) >> 8) / 16777216.0f;
}

// Returns an empty string if the shape has no error.
std::string FindError(const MeshShape& shape) {
    const int kindCount =
        (shape.Box != Vec3(0)) + (shape.Ball != Vec3(0)) + !shape.Limb.empty() + !shape.Tube.empty() + (shape.Panel != Vec2(0));
    if (kindCount != 1) return "expected exactly one of Box, Ball, Limb, Tube and Panel";
    if (shape.Limb.size() == 1) return "expected two or more points in Limb";
    if (!shape.Tube.empty() && shape.Tube.size() != 2) return "expected two points in Tube";
    const std::size_t pointCount = std::max(shape.Limb.size(), shape.Tube.size());
    if (pointCount > 0 && shape.Radius.size() != pointCount) return "expected one Radius for each point";
    const auto isValidSlot = [](int slot) { return slot >= 0 && slot <= 4; };
    if (!isValidSlot(shape.ColorSlot) || !isValidSlot(shape.LitColorSlot)) return "Slot and LitSlot must be 0 to 4";
    return {};
}

// Returns the matrix that moves one copy of the shape to its position in the mesh.
Mat4 TransformOfCopy(const MeshShape& shape, int copyIndex) {
    const int columnCount = shape.Repeat[0];
    const int column = copyIndex % columnCount, row = copyIndex / columnCount;
    const Vec3 offset(static_cast<float>(column) * shape.Spacing.x, static_cast<float>(row) * shape.Spacing.y, 0);
    Mat4 toMesh = glm::mat4_cast(Math::FromEuler(shape.Rotation));
    toMesh[3] = Vec4(shape.Position + offset, 1);
    return toMesh;
}

// Some copies are lit, which gives them a different colour. They are chosen at random.
void SetColorOfCopy(MeshBuilder& builder, const MeshShape& shape, int shapeIndex, int copyIndex) {
    const bool isLit = RandomNumberFor(shapeIndex, copyIndex, RandomPurpose::Lit) < shape.LitProbability;
    builder.Color = isLit ? shape.LitColor : shape.Color;
    builder.ColorSlot = isLit ? shape.LitColorSlot : shape.ColorSlot;
}

// Adds the rows and columns of copies that Repeat describes, except for the gaps.
void AddCopies(MeshBuilder& builder, const MeshShape& shape, int shapeIndex, bool isMirrored, int boneCount) {
    const int columnCount = shape.Repeat[0], rowCount = shape.Repeat[1];
    for (int copyIndex = 0; copyIndex < columnCount * rowCount; ++copyIndex) {
        const bool isGap = RandomNumberFor(shapeIndex, copyIndex, RandomPurpose::Gap) < shape.GapProbability;
        if (isGap) continue;

        SetColorOfCopy(builder, shape, shapeIndex, copyIndex);
        builder.BeginShape();
        AddShape(builder, shape);
        builder.TransformShape(TransformOfCopy(shape, copyIndex), isMirrored);
        builder.ComputeOutlineDirections();
        if (shape.BoneOffset != Vec3(0)) builder.AttachToChain(shape.BoneOffset, std::ranges::max(shape.Radius), boneCount);
    }
}

// Returns the name of the bone that the mirrored copy of a shape follows.
std::string MirroredBoneName(std::string name) {
    if (name.ends_with('R')) name.back() = 'L';
    return name;
}

// Selects the bone that moves the next shapes. An empty name selects the first bone. Returns an error message, or an empty string if there
// is no error.
std::string SelectBone(MeshBuilder& builder, std::span<const std::string> bones, const std::string& name) {
    const auto bone = std::find(bones.begin(), bones.end(), name);
    const bool exists = bone != bones.end();
    builder.BoneIndex = exists ? static_cast<int>(bone - bones.begin()) : 0;
    return exists || name.empty() ? "" : "there is no bone '" + name + "'";
}

}  // namespace

// Adds the shape, and the mirrored copy if the shape has one.
static void AddShape(MeshBuilder& builder, const MeshShape& shape, std::size_t index, std::span<const std::string> bones,
                     std::vector<InvalidItemsError::Item>& errors) {
    builder.OutlineWidth = Math::Clamp01(shape.OutlineWidth);
    for (const bool isMirrored : {false, true}) {
        if (isMirrored && !shape.Mirror) continue;

        const std::string boneError = SelectBone(builder, bones, isMirrored ? MirroredBoneName(shape.Bone) : shape.Bone);
        if (!boneError.empty()) errors.push_back({index, boneError});
        AddCopies(builder, shape, static_cast<int>(index), isMirrored, static_cast<int>(bones.size()));
    }
}

std::vector<InvalidItemsError::Item> BuildMesh(Mesh& mesh, std::span<const MeshShape> shapes, std::span<const std::string> bones,
                                               MeshDetail detail) {
    std::vector<InvalidItemsError::Item> errors;
    MeshBuilder builder(detail);
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        const MeshShape& shape = shapes[i];
        const std::string error = FindError(shape);
        if (!error.empty()) {
            errors.push_back({i, error});
            continue;
        }
        AddShape(builder, shape, i, bones, errors);
    }

    const bool hasBones = !bones.empty();
    builder.MoveTo(mesh, hasBones);
    return errors;
}

}  // namespace Engine
