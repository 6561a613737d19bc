#include "visuals/render/MeshArrays.h"

#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/render/Mesh.h"

using namespace Engine;

namespace Orvik::Render::MeshMerge {

std::string MergedMeshID::ToText() const { return Text::Format("GID: {0}, ID: {1}", {std::to_string(GroupID()), std::to_string(ID())}); }

namespace {

// Defaults for missing vertex data, the same as in drawing.
const Vec3 DefaultNormal{0, 0, -1};
const Vec2 NoInkLine{0.5f, 0.5f};
const Rgba8 DefaultColor = Color(1, 1, 1, 1);

// Appends the data of a source and fills up with `missing`. The list stays empty until a source has such data.
template <class T> void AppendOptional(std::vector<T>& list, const std::vector<T>& source, int offset, int count, T missing) {
    if (list.empty() && source.empty()) return;
    list.resize(static_cast<std::size_t>(offset), missing);
    const std::size_t available = std::min(source.size(), static_cast<std::size_t>(count));
    list.insert(list.end(), source.begin(), source.begin() + static_cast<std::ptrdiff_t>(available));
    list.resize(static_cast<std::size_t>(offset + count), missing);
}

}  // namespace

MeshArrays::MeshArrays(int vertexCount, int indexCount) {
    Vertices.reserve(static_cast<std::size_t>(vertexCount));
    Normals.reserve(static_cast<std::size_t>(vertexCount));
    Uvs.reserve(static_cast<std::size_t>(vertexCount));
    Triangles.reserve(static_cast<std::size_t>(indexCount));
}

template <class Visit> void MeshArrays::ForEachOptionalList(Visit visit) {
    const auto ifUsed = [&](auto& list) {
        if (!list.empty()) visit(list);
    };
    ifUsed(Uvs2);
    ifUsed(Uvs3);
    ifUsed(Color32);
    ifUsed(Outlines);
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
    VertexOffset = TriangleOffset = MeshOffset = 0;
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

void MeshArrays::Append(const Mesh& source, SubMeshDetail& detail, const Mat4& transform, const UVRewrite& rewrite, Parts parts) {
    detail.VertexStart = VertexOffset;
    detail.IndexStart = TriangleOffset;
    detail.MeshIndex = MeshOffset++;
    const bool isMirrored = glm::determinant(glm::mat3(transform)) < 0;
    const int partCount = parts == Parts::All ? source.PartCount() : 1;
    for (int part = 0; part < partCount; ++part) AppendTriangles(source.Triangles(part), isMirrored);
    AppendVertices(source, transform);
    AppendUVs(source, rewrite);
    AppendOptional(Color32, source.Colors(), VertexOffset, source.VertexCount(), DefaultColor);
    VertexOffset += source.VertexCount();
    TriangleOffset = static_cast<int>(Triangles.size());
}

void MeshArrays::AppendTriangles(const std::vector<int>& triangles, bool isMirrored) {
    const std::size_t first = Triangles.size();
    for (const int index : triangles) Triangles.push_back(index + VertexOffset);
    if (isMirrored)
        for (std::size_t i = first; i + 2 < Triangles.size(); i += 3) std::swap(Triangles[i + 1], Triangles[i + 2]);
}

void MeshArrays::AppendVertices(const Mesh& source, const Mat4& transform) {
    // Normals are transformed by the cofactor matrix, so that they stay perpendicular to a surface that is scaled unevenly or mirrored.
    const glm::mat3 linear(transform);
    const glm::mat3 cofactors(glm::cross(linear[1], linear[2]), glm::cross(linear[2], linear[0]), glm::cross(linear[0], linear[1]));
    const float sign = glm::dot(linear[0], cofactors[0]) < 0 ? -1.f : 1.f;
    const auto transformNormal = [&](Vec3 normal) { return Math::Normalize(cofactors * normal * sign); };

    const std::vector<Vec3>& normals = source.Normals();
    for (std::size_t i = 0; i < source.Positions().size(); ++i) {
        Vertices.push_back(Vec3(transform * Vec4(source.Positions()[i], 1)));
        Normals.push_back(transformNormal(i < normals.size() ? normals[i] : DefaultNormal));
    }

    const std::vector<Vec4>& outlines = source.Tangents();
    if (Outlines.empty() && outlines.empty()) return;
    const auto sourceStart = static_cast<std::size_t>(VertexOffset);
    for (std::size_t i = Outlines.size(); i < Normals.size(); ++i) {
        const bool hasOutline = i >= sourceStart && i - sourceStart < outlines.size();
        if (!hasOutline) {
            Outlines.emplace_back(Normals[i], 0);
            continue;
        }
        const Vec4& outline = outlines[i - sourceStart];
        const Vec3 direction(outline);
        const float width = glm::length(direction);
        Outlines.emplace_back(transformNormal(direction) * width, outline.w);
    }
}

void MeshArrays::AppendUVs(const Mesh& source, const UVRewrite& rewrite) {
    const int count = source.VertexCount();
    const std::vector<Vec2>& first = source.TextureCoordinates(0);
    for (std::size_t i = 0; i < static_cast<std::size_t>(count); ++i)
        Uvs.push_back(rewrite.Offset + rewrite.Scale * (i < first.size() ? first[i] : Vec2(0)));
    const auto append = [&](std::vector<Vec2>& list, int channel, const std::optional<Vec2>& constant, Vec2 missing) {
        if (constant) {
            list.resize(static_cast<std::size_t>(VertexOffset), missing);
            list.resize(static_cast<std::size_t>(VertexOffset + count), *constant);
        } else {
            AppendOptional(list, source.TextureCoordinates(channel), VertexOffset, count, missing);
        }
    };
    append(Uvs2, 1, rewrite.Channel1, NoInkLine);
    append(Uvs3, 2, rewrite.Channel2, Vec2(0));
}

void MeshArrays::CopyDownwardsAndAdd(std::vector<int>& list, int fromIndex, int toIndex, int count, int addValueToEachItem) {
    if (fromIndex == toIndex) return;
    CopyDownwards(list, fromIndex, toIndex, count);
    for (int i = 0; i < count; ++i) list[static_cast<std::size_t>(toIndex + i)] += addValueToEachItem;
}

void MeshArrays::CopyMeshToCurrentOffset(SubMeshDetail& detail) {
    if (VertexOffset != detail.VertexStart) {
        ForEachVertexList([&](auto& list) { CopyDownwards(list, detail.VertexStart, VertexOffset, detail.VertexCount); });
        CopyDownwardsAndAdd(Triangles, detail.IndexStart, TriangleOffset, detail.IndexCount, VertexOffset - detail.VertexStart);
    }
    detail.VertexStart = VertexOffset;
    detail.IndexStart = TriangleOffset;
    detail.MeshIndex = MeshOffset;
    VertexOffset += detail.VertexCount;
    TriangleOffset += detail.IndexCount;
    ++MeshOffset;
}

void MeshArrays::CutOffUnusedListRange() {
    ForEachVertexList([&](auto& list) { list.resize(static_cast<std::size_t>(VertexOffset)); });
    Triangles.resize(static_cast<std::size_t>(TriangleOffset));
}

}  // namespace Orvik::Render::MeshMerge
