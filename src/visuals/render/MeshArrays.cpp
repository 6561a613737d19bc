#include "visuals/render/MeshArrays.h"

#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/render/Mesh.h"

using namespace Engine;

namespace Orvik::Render::MeshMerge {

std::string MergedMeshID::ToText() const { return Text::Format("GID: {0}, ID: {1}", {std::to_string(GroupID()), std::to_string(ID())}); }

namespace {

// The default values for missing vertex data.
const Vec3 DefaultNormal{0, 0, -1};
const Vec2 NoInkLine{0.5f, 0.5f};
const Rgba8 DefaultColor = Color(1, 1, 1, 1);

// Appends vertex data that some source meshes lack. Vertices without data get the default value. The list stays empty until a source mesh
// has such data.
template <class T>
void AppendWithDefaults(std::vector<T>& list, const std::vector<T>& source, int vertexOffset, int vertexCount, T defaultValue) {
    if (list.empty() && source.empty()) return;
    list.resize(static_cast<std::size_t>(vertexOffset), defaultValue);
    const std::size_t availableCount = std::min(source.size(), static_cast<std::size_t>(vertexCount));
    list.insert(list.end(), source.begin(), source.begin() + static_cast<std::ptrdiff_t>(availableCount));
    list.resize(static_cast<std::size_t>(vertexOffset + vertexCount), defaultValue);
}

// Transforms normals, so that the normals stay perpendicular to a surface that is scaled unevenly or mirrored.
class NormalTransform {
public:
    explicit NormalTransform(const Mat4& transform) {
        const glm::mat3 linear(transform);
        _cofactors = {glm::cross(linear[1], linear[2]), glm::cross(linear[2], linear[0]), glm::cross(linear[0], linear[1])};
        const bool isMirrored = glm::dot(linear[0], _cofactors[0]) < 0;
        _sign = isMirrored ? -1.f : 1.f;
    }
    Vec3 Apply(Vec3 normal) const { return Math::Normalize(_cofactors * normal * _sign); }

private:
    glm::mat3 _cofactors;
    float _sign;
};

}  // namespace

MeshArrays::MeshArrays(int vertexCount, int indexCount) {
    Vertices.reserve(static_cast<std::size_t>(vertexCount));
    Normals.reserve(static_cast<std::size_t>(vertexCount));
    Uvs.reserve(static_cast<std::size_t>(vertexCount));
    Triangles.reserve(static_cast<std::size_t>(indexCount));
}

template <class Visit> void MeshArrays::ForEachOptionalList(Visit visit) {
    if (!Uvs2.empty()) visit(Uvs2);
    if (!Uvs3.empty()) visit(Uvs3);
    if (!Color32.empty()) visit(Color32);
    if (!Outlines.empty()) visit(Outlines);
}
template <class Visit> void MeshArrays::ForEachVertexList(Visit visit) {
    visit(Vertices);
    visit(Normals);
    visit(Uvs);
    ForEachOptionalList(visit);
}

void MeshArrays::Reset() {
    ForEachVertexList([](auto& list) { list.clear(); });
    Triangles.clear();
    VertexOffset = 0;
    TriangleOffset = 0;
    MeshOffset = 0;
}

void MeshArrays::CopyFrom(const Mesh& merged) {
    Vertices = merged.Positions();
    Normals = merged.Normals();
    Uvs = merged.TextureCoordinates(0);
    Uvs2 = merged.TextureCoordinates(1);
    Uvs3 = merged.TextureCoordinates(2);
    Color32 = merged.Colors();
    Outlines = merged.Tangents();
    Triangles = merged.Triangles(0);
}

void MeshArrays::CopyTo(Mesh& merged) const {
    merged.Clear();
    merged.SetPositions(Vertices);
    merged.SetNormals(Normals);
    merged.SetTangents(Outlines);
    merged.SetColors(Color32);
    merged.SetTextureCoordinates(0, Uvs);
    merged.SetTextureCoordinates(1, Uvs2);
    merged.SetTextureCoordinates(2, Uvs3);
    merged.SetTriangles(0, Triangles);
}

void MeshArrays::Append(const Mesh& source, SubMeshDetail& detail, const Mat4& transform, const UVChanges& uvChanges, Parts parts) {
    StoreOffsetsIn(detail);

    // Append the data of the source mesh. A transform that mirrors the mesh turns the triangles inside out.
    const bool isMirrored = glm::determinant(glm::mat3(transform)) < 0;
    const int partCount = parts == Parts::All ? source.PartCount() : 1;
    for (int part = 0; part < partCount; ++part) AppendTriangles(source.Triangles(part), isMirrored);
    AppendVertices(source, transform);
    AppendOutlines(source, transform);
    AppendUVs(source, uvChanges);
    AppendWithDefaults(Color32, source.Colors(), VertexOffset, source.VertexCount(), DefaultColor);

    // The next source mesh begins after this one.
    VertexOffset += source.VertexCount();
    TriangleOffset = static_cast<int>(Triangles.size());
    ++MeshOffset;
}

void MeshArrays::AppendTriangles(const std::vector<int>& triangles, bool isMirrored) {
    const std::size_t firstIndex = Triangles.size();
    for (const int vertexIndex : triangles) Triangles.push_back(vertexIndex + VertexOffset);
    if (!isMirrored) return;

    // Mirroring has turned the triangles inside out. Swap two vertices of each triangle to turn them back.
    for (std::size_t i = firstIndex; i + 2 < Triangles.size(); i += 3) std::swap(Triangles[i + 1], Triangles[i + 2]);
}

void MeshArrays::AppendVertices(const Mesh& source, const Mat4& transform) {
    const NormalTransform normalTransform(transform);
    const std::vector<Vec3>& positions = source.Positions();
    const std::vector<Vec3>& normals = source.Normals();
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const Vec3 normal = i < normals.size() ? normals[i] : DefaultNormal;
        Vertices.push_back(Vec3(transform * Vec4(positions[i], 1)));
        Normals.push_back(normalTransform.Apply(normal));
    }
}

static Vec4 TransformOutline(const Vec4& outline, const NormalTransform& normalTransform) {
    // The length of the direction contains the width of the outline.
    const Vec3 direction(outline);
    const float width = glm::length(direction);
    return Vec4(normalTransform.Apply(direction) * width, outline.w);
}

void MeshArrays::AppendOutlines(const Mesh& source, const Mat4& transform) {
    const std::vector<Vec4>& sourceOutlines = source.Tangents();
    if (Outlines.empty() && sourceOutlines.empty()) return;

    // A vertex without an outline gets a default outline, which points in the direction of the normal.
    const auto addDefaultOutlines = [this](std::size_t firstVertex, std::size_t endVertex) {
        for (std::size_t vertex = firstVertex; vertex < endVertex; ++vertex) Outlines.emplace_back(Normals[vertex], 0);
    };

    // If this is the first source mesh with outlines, the vertices of all earlier meshes still need default outlines.
    const auto firstNewVertex = static_cast<std::size_t>(VertexOffset);
    addDefaultOutlines(Outlines.size(), firstNewVertex);

    // Append the outlines of the source mesh, and default outlines for its other vertices.
    const NormalTransform normalTransform(transform);
    const auto newVertexCount = static_cast<std::size_t>(source.VertexCount());
    const std::size_t newOutlineCount = std::min(sourceOutlines.size(), newVertexCount);
    for (std::size_t i = 0; i < newOutlineCount; ++i) Outlines.push_back(TransformOutline(sourceOutlines[i], normalTransform));
    addDefaultOutlines(firstNewVertex + newOutlineCount, firstNewVertex + newVertexCount);
}

void MeshArrays::AppendFirstUVChannel(const Mesh& source, const UVChanges& uvChanges) {
    // Copy the texture coordinates, scaled and moved. Missing coordinates count as (0, 0).
    const auto vertexCount = static_cast<std::size_t>(source.VertexCount());
    const std::vector<Vec2>& sourceUvs = source.TextureCoordinates(0);
    for (std::size_t i = 0; i < vertexCount; ++i) {
        const Vec2 uv = i < sourceUvs.size() ? sourceUvs[i] : Vec2(0);
        Uvs.push_back(uvChanges.Offset + uvChanges.Scale * uv);
    }
}

void MeshArrays::AppendUVs(const Mesh& source, const UVChanges& uvChanges) {
    AppendFirstUVChannel(source, uvChanges);
    AppendUVChannel(Uvs2, source, 1, uvChanges.Channel1, NoInkLine);
    AppendUVChannel(Uvs3, source, 2, uvChanges.Channel2, Vec2(0));
}
void MeshArrays::AppendUVChannel(std::vector<Vec2>& uvs, const Mesh& source, int channel, const std::optional<Vec2>& uniformUV,
                                 Vec2 defaultUV) {
    const int vertexCount = source.VertexCount();
    if (!uniformUV) {
        AppendWithDefaults(uvs, source.TextureCoordinates(channel), VertexOffset, vertexCount, defaultUV);
        return;
    }
    uvs.resize(static_cast<std::size_t>(VertexOffset), defaultUV);  // for earlier meshes without this channel
    uvs.resize(static_cast<std::size_t>(VertexOffset + vertexCount), *uniformUV);
}

void MeshArrays::CopyDownwardsAndAdd(std::vector<int>& list, int fromIndex, int toIndex, int count, int addValueToEachItem) {
    if (fromIndex == toIndex) return;
    CopyDownwards(list, fromIndex, toIndex, count);
    for (int i = 0; i < count; ++i) list[static_cast<std::size_t>(toIndex + i)] += addValueToEachItem;
}

void MeshArrays::StoreOffsetsIn(SubMeshDetail& detail) const {
    detail.VertexStart = VertexOffset;
    detail.IndexStart = TriangleOffset;
    detail.MeshIndex = MeshOffset;
}

void MeshArrays::CloseGapBefore(const SubMeshDetail& detail) {
    ForEachVertexList([&](auto& list) { CopyDownwards(list, detail.VertexStart, VertexOffset, detail.VertexCount); });

    // The triangles refer to the vertices by their index, which has changed.
    const int vertexIndexChange = VertexOffset - detail.VertexStart;
    CopyDownwardsAndAdd(Triangles, detail.IndexStart, TriangleOffset, detail.IndexCount, vertexIndexChange);
}

void MeshArrays::CopyMeshToCurrentOffset(SubMeshDetail& detail) {
    const bool isAfterGap = VertexOffset != detail.VertexStart;  // because an earlier source mesh was removed
    if (isAfterGap) CloseGapBefore(detail);
    StoreOffsetsIn(detail);

    // The next source mesh begins after this one.
    VertexOffset += detail.VertexCount;
    TriangleOffset += detail.IndexCount;
    ++MeshOffset;
}

void MeshArrays::CutOffUnusedListRange() {
    ForEachVertexList([&](auto& list) { list.resize(static_cast<std::size_t>(VertexOffset)); });
    Triangles.resize(static_cast<std::size_t>(TriangleOffset));
}

}  // namespace Orvik::Render::MeshMerge
