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

// Identifies one source mesh of a MeshMerger.
class MergedMeshID {
public:
    MergedMeshID() = default;  // the invalid id
    MergedMeshID(std::uint16_t groupId, std::uint32_t id) : _groupId(groupId), _id(id) {}
    static MergedMeshID GetInvalid() { return {}; }

    std::uint32_t GroupID() const { return _groupId; }
    std::uint32_t ID() const { return _id; }
    bool IsValid() const { return _groupId != 0 && _id != 0; }
    std::uint32_t GetHashCode() const { return _id ^ GroupID() << 24; }
    std::string ToText() const;
    bool operator==(const MergedMeshID&) const = default;

private:
    std::uint16_t _groupId = 0;
    std::uint32_t _id = 0;
};

// The position of a source within its merged mesh.
struct SubMeshDetail {
    MergedMeshID MergedMeshId;
    int VertexStart = 0, VertexCount = 0;
    int IndexStart = 0, IndexCount = 0;
    int MeshIndex = 0;                 // index among the sources of the merged mesh
    bool IsMerged = false;             // has been written to a merged mesh
    bool IsReleased = false;           // has been removed from the merged mesh
    bool IsMarkedForDeletion = false;  // will be removed at the next rebuild
};

// How the texture coordinates of a source change when it is merged. Scale and offset apply to channel 0. Channel1 and Channel2 replace the
// coordinates of all vertices in that channel; without a value the source keeps its own.
struct UVRewrite {
    Engine::Vec2 Scale{1, 1}, Offset{0, 0};
    std::optional<Engine::Vec2> Channel1, Channel2;
};

enum class Parts { First, All };  // which parts of a source's mesh are merged

// The buffers in which merged meshes are built. All merged meshes of a group use the same buffers, one after the other. A list of vertex
// data is either empty or has one entry per vertex; sources without such data get the defaults that are used for drawing.
class MeshArrays {
public:
    static constexpr int MaxVertices = 65534;

    MeshArrays() = default;
    MeshArrays(int vertexCount, int indexCount);
    void Reset();  // the lists keep their storage

    void CopyFrom(const Engine::Mesh& merged);
    void CopyTo(Engine::Mesh& merged) const;  // as a mesh with one part

    // Appends a source at the current offsets and stores them in `detail`. If the transform mirrors the source, its triangles are reversed.
    void Append(const Engine::Mesh& source, SubMeshDetail& detail, const Engine::Mat4& transform, const UVRewrite& rewrite = {},
                Parts parts = Parts::First);

    // The following functions close the gaps that removed sources leave.
    void CopyMeshToCurrentOffset(SubMeshDetail& detail);
    void CutOffUnusedListRange();
    template <class T> static void CopyDownwards(std::vector<T>& list, int fromIndex, int toIndex, int count) {
        if (fromIndex < toIndex) throw Engine::ArgumentError("toIndex", "");
        if (fromIndex > toIndex) std::copy_n(list.begin() + fromIndex, count, list.begin() + toIndex);
    }
    static void CopyDownwardsAndAdd(std::vector<int>& list, int fromIndex, int toIndex, int count, int addValueToEachItem);

    std::vector<Engine::Vec3> Vertices, Normals;  // normals have length 1, whatever the scale of the source
    std::vector<int> Triangles;
    std::vector<Engine::Vec2> Uvs, Uvs2, Uvs3;
    std::vector<Engine::Rgba8> Color32;
    std::vector<Engine::Vec4> Outlines;  // stored as the mesh's tangents
    int VertexOffset = 0, TriangleOffset = 0, MeshOffset = 0;

private:
    template <class Visit> void ForEachOptionalList(Visit visit);
    template <class Visit> void ForEachVertexList(Visit visit);
    void AppendVertices(const Engine::Mesh& source, const Engine::Mat4& transform);
    void AppendTriangles(const std::vector<int>& triangles, bool isMirrored);
    void AppendUVs(const Engine::Mesh& source, const UVRewrite& rewrite);
};

}  // namespace Orvik::Render::MeshMerge
