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

// Names one mesh that a merger holds.
class MergedMeshID {
public:
    MergedMeshID() = default;  // the invalid one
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

// Where a source lies in its merged mesh.
struct SubMeshDetail {
    MergedMeshID MergedMeshId;
    int VertexStart = 0, VertexCount = 0;
    int IndexStart = 0, IndexCount = 0;
    int MeshIndex = 0;                 // among the sources of the merged mesh
    bool IsMerged = false;             // written into a merged mesh
    bool IsReleased = false;           // has left it again
    bool IsMarkedForDeletion = false;  // leaves with the next rebuild
};

// What becomes of a source's coordinates while it is merged. Channels 1 and 2: one value for all its vertices, or none: its own.
struct CoordinateRewrite {
    Engine::Vec2 Scale{1, 1}, Offset{0, 0};
    std::optional<Engine::Vec2> Second, Third;
};

enum class Parts { First, All };  // of a source's mesh

// The lists that merged meshes are put together in: one set serves all meshes of a group, one after the other. Each list has either one
// entry a vertex or none at all; a source that lacks what others have gets what counts as missing when a mesh is drawn.
class MeshArrays {
public:
    static constexpr int MostVertices = 65534;

    MeshArrays() = default;
    MeshArrays(int vertexCount, int indexCount);
    void Reset();  // the lists keep their storage

    void TakeFrom(const Engine::Mesh& merged);
    void GiveTo(Engine::Mesh& merged) const;  // as one part

    // At the offsets, which move on; the detail says where. Triangles of a source that the transform mirrors are turned round.
    void Append(const Engine::Mesh& source, SubMeshDetail& detail, const Engine::Mat4& transform, const CoordinateRewrite& rewrite = {},
                Parts parts = Parts::First);

    // These close the gaps that removed sources leave.
    void CopyMeshToCurrentOffset(SubMeshDetail& subMeshDetail);
    void CutOffUnusedListRange();
    template <class T> static void CopyDownwards(std::vector<T>& list, int fromIndex, int toIndex, int count) {
        if (fromIndex < toIndex) throw Engine::ArgumentError("toIndex", "");
        if (fromIndex > toIndex) std::copy_n(list.begin() + fromIndex, count, list.begin() + toIndex);
    }
    static void CopyDownwardsAndAdd(std::vector<int>& list, int fromIndex, int toIndex, int count, int addValueToEachItem);

    std::vector<Engine::Vec3> Vertices, Normals;  // normals: of length 1, however large the source stands there
    std::vector<int> Triangles;
    std::vector<Engine::Vec2> Uvs, Uvs2, Uvs3;
    std::vector<Engine::Rgba8> Color32;
    std::vector<Engine::Vec4> Outlines;  // the mesh's tangents
    int VertexOffset = 0, TriangleOffset = 0, MeshOffset = 0;

private:
    template <class Visit> void EachOptional(Visit visit);
    template <class Visit> void EachList(Visit visit);
    void AppendVertices(const Engine::Mesh& source, const Engine::Mat4& transform);
    void AppendTriangles(const std::vector<int>& triangles, bool isMirrored);
    void AppendCoordinates(const Engine::Mesh& source, const CoordinateRewrite& rewrite);
};

}  // namespace Orvik::Render::MeshMerge
