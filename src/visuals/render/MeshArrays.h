#pragma once
#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/MathTypes.h"

namespace Engine {
class Mesh;
}

namespace Orvik::Render::MeshMerge {

// Identifies a source mesh of a MeshMerger.
class MergedMeshID {
public:
    MergedMeshID() = default;  // creates the invalid id
    MergedMeshID(std::uint16_t groupId, std::uint32_t id) : _groupId(groupId), _id(id) {}
    static MergedMeshID GetInvalid() { return {}; }

    std::uint32_t GroupID() const { return _groupId; }
    std::uint32_t ID() const { return _id; }
    bool IsValid() const { return _groupId != 0 && _id != 0; }
    std::uint32_t GetHashCode() const { return _id ^ (GroupID() << 24); }
    std::string ToText() const;
    bool operator==(const MergedMeshID&) const = default;

private:
    std::uint16_t _groupId = 0;
    std::uint32_t _id = 0;
};

// Describes where the data of a source mesh is stored in its merged mesh.
struct SubMeshDetail {
    MergedMeshID MergedMeshId;
    int VertexStart = 0, VertexCount = 0;
    int IndexStart = 0, IndexCount = 0;
    int MeshIndex = 0;                 // index among the source meshes of the merged mesh
    bool IsMerged = false;             // whether the source mesh has been added to a merged mesh
    bool IsReleased = false;           // whether the source mesh has been removed from the merged mesh
    bool IsMarkedForDeletion = false;  // whether the source mesh has to be removed from the merged mesh
};

// How merging changes the texture coordinates of a source mesh: channel 0 is scaled, then offset. If Channel1 or Channel2 is set, all
// vertices get this value in the channel.
struct UVChanges {
    Engine::Vec2 Scale{1, 1}, Offset{0, 0};
    std::optional<Engine::Vec2> Channel1, Channel2;
};

enum class Parts { First, All };  // the parts of a source mesh that are merged

// The buffers in which merged meshes are built. A list of vertex data is either empty or has one entry per vertex.
class MeshArrays {
public:
    static constexpr int MaxVertices = 65534;

    MeshArrays() = default;
    MeshArrays(int vertexCount, int indexCount);
    void Reset();  // keeps the allocated memory

    void CopyFrom(const Engine::Mesh& merged);
    void CopyTo(Engine::Mesh& merged) const;  // the merged mesh has a single part

    // Appends a source mesh at the current offsets, and stores these offsets in `detail`.
    void Append(const Engine::Mesh& source, SubMeshDetail& detail, const Engine::Mat4& transform, const UVChanges& uvChanges = {},
                Parts parts = Parts::First);

    // The following functions close the gaps that removed source meshes leave in the lists.
    void CopyMeshToCurrentOffset(SubMeshDetail& detail);
    void CutOffUnusedListRange();
    template <class T> static void CopyDownwards(std::vector<T>& list, int fromIndex, int toIndex, int count) {
        if (fromIndex < toIndex) throw Engine::ArgumentError("toIndex", "must not be greater than fromIndex");
        if (fromIndex > toIndex) std::copy_n(list.begin() + fromIndex, count, list.begin() + toIndex);
    }
    static void CopyDownwardsAndAdd(std::vector<int>& list, int fromIndex, int toIndex, int count, int addValueToEachItem);

    std::vector<Engine::Vec3> Vertices, Normals;
    std::vector<int> Triangles;
    std::vector<Engine::Vec2> Uvs, Uvs2, Uvs3;
    std::vector<Engine::Rgba8> Color32;
    std::vector<Engine::Vec4> Outlines;  // stored in the tangents of the mesh
    // Where the next source mesh begins: first vertex, first entry in Triangles, and number of the mesh.
    int VertexOffset = 0, TriangleOffset = 0, MeshOffset = 0;

private:
    template <class Visit> void ForEachOptionalList(Visit visit);
    template <class Visit> void ForEachVertexList(Visit visit);
    void StoreOffsetsIn(SubMeshDetail& detail) const;
    void CloseGapBefore(const SubMeshDetail& detail);
    void AppendVertices(const Engine::Mesh& source, const Engine::Mat4& transform);
    void AppendOutlines(const Engine::Mesh& source, const Engine::Mat4& transform);
    void AppendTriangles(const std::vector<int>& triangles, bool isMirrored);
    void AppendUVs(const Engine::Mesh& source, const UVChanges& uvChanges);
    void AppendFirstUVChannel(const Engine::Mesh& source, const UVChanges& uvChanges);
    // Appends a channel of the source mesh. If `uniformUV` is set, all vertices of the source mesh get this value instead.
    void AppendUVChannel(std::vector<Engine::Vec2>& uvs, const Engine::Mesh& source, int channel,
                         const std::optional<Engine::Vec2>& uniformUV, Engine::Vec2 defaultUV);
};

}  // namespace Orvik::Render::MeshMerge
