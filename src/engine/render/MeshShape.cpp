#include "engine/render/MeshShape.h"

#include <algorithm>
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
        .Field<&MeshShape::Flat>("Flat")
        .Field<&MeshShape::At>("At")
        .Field<&MeshShape::Turn>("Turn")
        .Field<&MeshShape::Color>("Color")
        .Field<&MeshShape::Slot>("Slot")
        .Field<&MeshShape::Ink>("Ink")
        .Field<&MeshShape::Bone>("Bone")
        .Field<&MeshShape::Mirror>("Mirror")
        .Field<&MeshShape::Repeat>("Repeat")
        .Field<&MeshShape::Step>("Step")
        .Field<&MeshShape::Gaps>("Gaps")
        .Field<&MeshShape::Lit>("Lit")
        .Field<&MeshShape::LitSlot>("LitSlot")
        .Field<&MeshShape::LitColor>("LitColor");
}

namespace {

constexpr float FullTurn = 2 * std::numbers::pi_v<float>;
constexpr Vec2 NoLine{0.5f, 0.5f};  // center of a face, away from its ink lines

class Builder {
public:
    Rgba8 Tint;
    int Slot = 0, Bone = 0;
    float Ink = 1;

    std::size_t Count() const { return _positions.size(); }

    int Add(Vec3 position, Vec3 normal, Vec2 face, Vec2 coordinates = {}) {
        _positions.push_back(position);
        _normals.push_back(normal);
        _faces.push_back(face);
        _coordinates.push_back(coordinates);
        _colors.push_back(Tint);
        _bones.push_back(Bone);
        return static_cast<int>(_positions.size()) - 1;
    }

    // Orders the corners so that the front, which is clockwise, faces along the normals. Skips triangles without an area.
    void AddTriangle(int a, int b, int c) {
        const Vec3 front = glm::cross(_positions[b] - _positions[a], _positions[c] - _positions[a]);
        if (glm::dot(front, front) < 1e-16f) return;
        if (glm::dot(front, _normals[a] + _normals[b] + _normals[c]) < 0) std::swap(b, c);
        _triangles.insert(_triangles.end(), {a, b, c});
    }

    void AddQuad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 normal, bool isLined = true) {
        const int first = Add(a, normal, isLined ? Vec2(0, 0) : NoLine, {0, 0});
        Add(b, normal, isLined ? Vec2(0, 1) : NoLine, {0, 1});
        Add(c, normal, isLined ? Vec2(1, 1) : NoLine, {1, 1});
        Add(d, normal, isLined ? Vec2(1, 0) : NoLine, {1, 0});
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first, first + 2, first + 3);
    }

    // Transforms the last shape, whose vertices begin at `first`.
    void Transform(std::size_t first, const Mat4& toMesh, bool isMirrored) {
        const glm::mat3 rotation(toMesh);
        for (std::size_t i = first; i < Count(); ++i) {
            _positions[i] = Vec3(toMesh * Vec4(_positions[i], 1));
            _normals[i] = rotation * _normals[i];
            if (isMirrored) {
                _positions[i].x *= -1;
                _normals[i].x *= -1;
            }
        }
        if (isMirrored)
            for (std::size_t i = _finishedIndices; i < _triangles.size(); i += 3) std::swap(_triangles[i + 1], _triangles[i + 2]);
        _finishedIndices = _triangles.size();
    }

    // Sets the direction in which the outline of the last shape is offset: the sum of the different normals of all vertices at the same
    // position.
    void SetOutward(std::size_t first) {
        // Sorted by position, so that vertices at the same position are neighbours.
        std::vector<std::pair<std::uint64_t, std::size_t>> vertices;
        for (std::size_t i = first; i < Count(); ++i) vertices.emplace_back(PositionKey(_positions[i]), i);
        std::ranges::sort(vertices);
        _outward.resize(Count());
        std::vector<Vec3> differentNormals;
        for (auto begin = vertices.begin(); begin != vertices.end();) {
            const auto end = std::find_if(begin, vertices.end(), [&](const auto& vertex) { return vertex.first != begin->first; });
            differentNormals.clear();
            Vec3 sum(0);
            for (auto vertex = begin; vertex != end; ++vertex) {
                const Vec3 normal = _normals[vertex->second];
                if (std::ranges::any_of(differentNormals, [&](Vec3 other) { return glm::dot(other, normal) > 0.999f; })) continue;
                differentNormals.push_back(normal);
                sum += normal;
            }
            const float length = glm::length(sum);
            for (; begin != end; ++begin)
                _outward[begin->second] = Vec4((length > 1e-4f ? sum / length : _normals[begin->second]) * Ink, Slot);
        }
    }

    void MoveTo(Mesh& mesh, bool hasBones) {
        mesh.Clear();
        mesh.SetPositions(std::move(_positions));
        mesh.SetNormals(std::move(_normals));
        mesh.SetTangents(std::move(_outward));
        mesh.SetColors(std::move(_colors));
        mesh.SetTextureCoordinates(0, std::move(_coordinates));
        mesh.SetTextureCoordinates(1, std::move(_faces));
        if (hasBones) mesh.SetBoneIndices(std::move(_bones));
        mesh.SetTriangles(0, std::move(_triangles));
    }

private:
    static std::uint64_t PositionKey(Vec3 position) {
        std::uint64_t key = 0;
        for (int i = 0; i < 3; ++i) key = key << 21 | (static_cast<std::uint64_t>(std::llround(position[i] * 2048)) & 0x1FFFFF);
        return key;
    }

    std::vector<Vec3> _positions, _normals;
    std::vector<Vec4> _outward;
    std::vector<Vec2> _faces, _coordinates;
    std::vector<Rgba8> _colors;
    std::vector<int> _bones, _triangles;
    std::size_t _finishedIndices = 0;
};

void AddBox(Builder& builder, Vec3 half, float taper) {
    const auto corner = [&](float x, float y, float z) {
        const float scale = y > 0 ? taper : 1;
        return Vec3(x * half.x * scale, y * half.y, z * half.z * scale);
    };
    const auto face = [&](Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
        const Vec3 normal = glm::cross(b - a, c - a) + glm::cross(c - a, d - a);
        builder.AddQuad(a, b, c, d, glm::dot(normal, normal) > 0 ? glm::normalize(normal) : Vec3(0, 1, 0));
    };
    face(corner(-1, -1, -1), corner(-1, 1, -1), corner(1, 1, -1), corner(1, -1, -1));
    face(corner(1, -1, 1), corner(1, 1, 1), corner(-1, 1, 1), corner(-1, -1, 1));
    face(corner(-1, -1, 1), corner(-1, 1, 1), corner(-1, 1, -1), corner(-1, -1, -1));
    face(corner(1, -1, -1), corner(1, 1, -1), corner(1, 1, 1), corner(1, -1, 1));
    face(corner(-1, 1, -1), corner(-1, 1, 1), corner(1, 1, 1), corner(1, 1, -1));
    face(corner(-1, -1, 1), corner(-1, -1, -1), corner(1, -1, -1), corner(1, -1, 1));
}

// A round surface: rings of vertices from one pole to the other, joined by triangles.
class Rings {
public:
    Rings(Builder& builder, int sides) : _builder(builder), _sides(sides), _first(static_cast<int>(builder.Count())) {}

    template <class Point> void Add(const Point& point) {  // point(angle) returns a position and a normal
        for (int side = 0; side <= _sides; ++side) {
            const auto [position, normal] = point(static_cast<float>(side % _sides) * FullTurn / static_cast<float>(_sides));
            _builder.Add(position, normal, NoLine);
        }
        ++_count;
    }
    void Join() {
        for (int ring = 0; ring + 1 < _count; ++ring)
            for (int side = 0; side < _sides; ++side) {
                const int low = _first + ring * (_sides + 1) + side, high = low + _sides + 1;
                _builder.AddTriangle(low, high, low + 1);
                _builder.AddTriangle(low + 1, high, high + 1);
            }
    }

private:
    Builder& _builder;
    int _sides, _first, _count = 0;
};

// Small shapes look as round as large ones with fewer corners: an ear needs fewer than a head.
int CornersFor(float radius, int most) {
    constexpr float fullDetailRadius = 0.15f;  // slightly less than that of a head
    return Math::Clamp(static_cast<int>(std::ceil(static_cast<float>(most) * std::sqrt(radius / fullDetailRadius))), most / 2, most);
}

void AddBall(Builder& builder, Vec3 radii) {
    const float radius = std::max({radii.x, radii.y, radii.z});
    const int sides = CornersFor(radius, 16), rows = CornersFor(radius, 10);
    Rings rings(builder, sides);
    for (int row = 0; row <= rows; ++row) {
        const float height = (static_cast<float>(row) / static_cast<float>(rows) - 0.5f) * FullTurn / 2;
        rings.Add([&](float angle) {
            const Vec3 unit(std::cos(height) * std::cos(angle), std::sin(height), std::cos(height) * std::sin(angle));
            return std::pair(unit * radii, glm::normalize(unit / radii));
        });
    }
    rings.Join();
}

struct Axes {  // of a shape between two points
    Vec3 X, Along, Z;
};
Axes AxesOf(Vec3 from, Vec3 to) {
    const Vec3 offset = to - from;
    const float length = glm::length(offset);
    const Vec3 along = length > 1e-5f ? offset / length : Vec3(0, 1, 0);
    const Vec3 side = std::abs(along.z) > 0.9f ? Vec3(0, 1, 0) : Vec3(0, 0, 1);
    const Vec3 z = glm::normalize(side - along * glm::dot(along, side));
    return {glm::cross(along, z), along, z};
}

void AddLimb(Builder& builder, Vec3 from, Vec3 to, Vec2 radius, float flat) {
    const int sides = CornersFor(std::max(radius.x, radius.y), 14), capRings = CornersFor(std::max(radius.x, radius.y), 4);
    const Axes axes = AxesOf(from, to);
    Rings rings(builder, sides);
    const auto ring = [&](Vec3 center, float size, float height) {
        rings.Add([&](float angle) {
            const Vec3 out = axes.X * std::cos(angle) + axes.Z * std::sin(angle) * flat;
            const Vec3 outNormal = glm::normalize(axes.X * std::cos(angle) + axes.Z * std::sin(angle) / flat);
            return std::pair(center + (out * std::cos(height) + axes.Along * std::sin(height)) * size,
                             glm::normalize(outNormal * std::cos(height) + axes.Along * std::sin(height)));
        });
    };
    for (int i = 0; i <= capRings; ++i) ring(from, radius.x, (static_cast<float>(i) / static_cast<float>(capRings) - 1) * FullTurn / 4);
    for (int i = 0; i <= capRings; ++i) ring(to, radius.y, static_cast<float>(i) / static_cast<float>(capRings) * FullTurn / 4);
    rings.Join();
}

void AddTube(Builder& builder, Vec3 from, Vec3 to, Vec2 radius, float flat) {
    constexpr int sides = 16;
    const Axes axes = AxesOf(from, to);
    for (int side = 0; side < sides; ++side) {
        const auto out = [&](int corner) {
            const float angle = static_cast<float>(corner % sides) * FullTurn / sides;
            return axes.X * std::cos(angle) + axes.Z * std::sin(angle) * flat;
        };
        const Vec3 a = out(side), b = out(side + 1);
        const int first = builder.Add(from + a * radius.x, glm::normalize(a), {0.5f, 0});
        builder.Add(to + a * radius.y, glm::normalize(a), {0.5f, 1});
        builder.Add(to + b * radius.y, glm::normalize(b), {0.5f, 1});
        builder.Add(from + b * radius.x, glm::normalize(b), {0.5f, 0});
        builder.AddTriangle(first, first + 1, first + 2);
        builder.AddTriangle(first, first + 2, first + 3);
        for (const bool isTop : {false, true}) {
            const Vec3 center = isTop ? to : from, normal = isTop ? axes.Along : -axes.Along;
            const float size = isTop ? radius.y : radius.x;
            const int cap = builder.Add(center, normal, NoLine);
            builder.Add(center + a * size, normal, NoLine);
            builder.Add(center + b * size, normal, NoLine);
            builder.AddTriangle(cap, cap + 1, cap + 2);
        }
    }
}

void AddPanel(Builder& builder, Vec2 half, float taper) {
    const float top = half.x * taper;
    builder.AddQuad({-half.x, -half.y, 0}, {-top, half.y, 0}, {top, half.y, 0}, {half.x, -half.y, 0}, {0, 0, -1});
}

void AddShape(Builder& builder, const MeshShape& shape) {
    if (shape.Box != Vec3(0)) AddBox(builder, shape.Box, shape.Taper);
    if (shape.Ball != Vec3(0)) AddBall(builder, glm::max(shape.Ball, Vec3(1e-3f)));
    if (shape.Limb.size() == 2) AddLimb(builder, shape.Limb[0], shape.Limb[1], shape.Radius, std::max(shape.Flat, 0.01f));
    if (shape.Tube.size() == 2) AddTube(builder, shape.Tube[0], shape.Tube[1], shape.Radius, std::max(shape.Flat, 0.01f));
    if (shape.Panel != Vec2(0)) AddPanel(builder, shape.Panel, shape.Taper);
}

// A random number from 0 to 1 that is the same in every run. `purpose` gives a copy several independent ones.
float Chance(int shape, int copy, int purpose) {
    std::uint32_t x = static_cast<std::uint32_t>(shape * 7919 + copy * 104729 + purpose * 1299709 + 12345);
    x = (x ^ x >> 16) * 0x7FEB352Du;
    x = (x ^ x >> 15) * 0x846CA68Bu;
    return static_cast<float>((x ^ x >> 16) >> 8) / 16777216.0f;
}

std::string FindError(const MeshShape& shape) {
    const int kinds =
        (shape.Box != Vec3(0)) + (shape.Ball != Vec3(0)) + !shape.Limb.empty() + !shape.Tube.empty() + (shape.Panel != Vec2(0));
    if (kinds != 1) return "expected exactly one of Box, Ball, Limb, Tube and Panel";
    const std::size_t points = std::max(shape.Limb.size(), shape.Tube.size());
    if (points != 0 && points != 2) return "expected two points";
    const auto isSlot = [](int slot) { return slot >= 0 && slot <= 4; };
    if (!isSlot(shape.Slot) || !isSlot(shape.LitSlot)) return "Slot and LitSlot are 0 to 4";
    return {};
}

// Adds the shape once for each row and column of Repeat.
void AddCopies(Builder& builder, const MeshShape& shape, int shapeIndex, bool isMirrored) {
    constexpr int ForGap = 0, ForLight = 1;
    for (int copy = 0; copy < shape.Repeat[0] * shape.Repeat[1]; ++copy) {
        if (Chance(shapeIndex, copy, ForGap) < shape.Gaps) continue;
        const bool isLit = Chance(shapeIndex, copy, ForLight) < shape.Lit;
        builder.Tint = isLit ? shape.LitColor : shape.Color;
        builder.Slot = isLit ? shape.LitSlot : shape.Slot;

        const std::size_t firstVertex = builder.Count();
        AddShape(builder, shape);
        const int column = copy % shape.Repeat[0], row = copy / shape.Repeat[0];
        const Vec3 offset(static_cast<float>(column) * shape.Step.x, static_cast<float>(row) * shape.Step.y, 0);
        Mat4 toMesh = glm::mat4_cast(Math::FromEuler(shape.Turn));
        toMesh[3] = Vec4(shape.At + offset, 1);
        builder.Transform(firstVertex, toMesh, isMirrored);
        builder.SetOutward(firstVertex);
    }
}

}  // namespace

std::vector<InvalidItemsError::Item> BuildMesh(Mesh& mesh, std::span<const MeshShape> shapes, std::span<const std::string> bones) {
    std::vector<InvalidItemsError::Item> errors;
    Builder builder;
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        const MeshShape& shape = shapes[i];
        if (const std::string error = FindError(shape); !error.empty()) {
            errors.push_back({i, error});
            continue;
        }
        builder.Ink = Math::Clamp01(shape.Ink);
        for (const bool isMirrored : {false, true}) {
            if (isMirrored && !shape.Mirror) continue;
            std::string bone = shape.Bone;
            if (isMirrored && bone.ends_with('R')) bone.back() = 'L';
            const auto found = std::find(bones.begin(), bones.end(), bone);
            if (!bone.empty() && found == bones.end()) errors.push_back({i, "there is no bone '" + bone + "'"});
            builder.Bone = found == bones.end() ? 0 : static_cast<int>(found - bones.begin());
            AddCopies(builder, shape, static_cast<int>(i), isMirrored);
        }
    }
    builder.MoveTo(mesh, !bones.empty());
    return errors;
}

}  // namespace Engine
