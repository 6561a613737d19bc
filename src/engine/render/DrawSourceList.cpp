#include <algorithm>
#include <bit>

#include "engine/core/Math.h"
#include "engine/render/DrawSource.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"
#include "engine/render/gl/DeviceDrawing.h"

namespace Engine {

namespace {

// 28 bits that grow with the depth: the bits of floats that are not negative sort like their values.
std::uint64_t DepthBits(float depth) { return std::bit_cast<std::uint32_t>(std::max(depth, 0.0f)) >> 3; }

const PropertyBlock* NullIfEmpty(const PropertyBlock* block) { return block && !block->Values().IsEmpty() ? block : nullptr; }

std::uint64_t OrderBits(int sortingOrder) { return static_cast<std::uint64_t>(Math::Clamp(sortingOrder, -32768, 32767) + 32768); }

}  // namespace

ShapeBuffer::~ShapeBuffer() { DeviceDrawing::FreeBuffers(*this); }

void ShapeBuffer::Fill(std::span<const VertexField> layout, std::span<const std::byte> vertices, std::span<const std::uint16_t> indices) {
    _layout.clear();
    for (const VertexField& field : layout) _layout.push_back({Shader::Property(field.Name), field.Count, field.IsByte});
    _vertices.assign(vertices.begin(), vertices.end());
    _indices.assign(indices.begin(), indices.end());
    _isChanged = true;
}

void DrawList::Begin(const ViewPoint& view) {
    _view = view;
    _entries.clear();
    _opaque.clear();
    _blended.clear();
    _corners.clear();
    _extraValues.clear();
    _source = 0;
}

// Opaque draws are sorted near to far, so that hidden pixels are not shaded; at a similar depth, they are sorted by shader and material.
// All others are sorted by sorting order, then far to near.
DrawList::Entry* DrawList::AddEntry(const Material& look, int sortingOrder, float depth) {
    const Shader* shader = look.Shader().Get();
    if (!shader || _entries.size() >= IndexMask) return nullptr;
    const std::uint64_t index = _entries.size();
    if (shader->Source().IsOpaque) {
        const std::uint64_t shaderAndMaterial = (shader->RefIndex() & 0xFF) << 8 | (look.RefIndex() & 0xFF);
        const std::uint64_t depthBits = DepthBits(depth), fineDepth = depthBits & 0x3FFFF;
        const std::uint64_t coarseDepth = depthBits >> 18;  // four steps each time the depth doubles
        _opaque.push_back(coarseDepth << 54 | shaderAndMaterial << 38 | fineDepth << 20 | index);
    } else {
        _blended.push_back(OrderBits(sortingOrder) << 48 | (0xFFFFFFF - DepthBits(depth)) << 20 | index);
    }
    Entry& entry = _entries.emplace_back();
    entry.Material = &look;
    entry.Source = _source;
    return &entry;
}

void DrawList::Add(const ShapeBuffer& shape, int first, int count, Ref<Material> material, const Mat4& place, int sortingOrder, float depth,
                   const Rect* clip, const PropertyBlock* block) {
    if (!material || count <= 0) return;
    Entry* entry = AddEntry(*material, sortingOrder, depth);
    if (!entry) return;
    entry->GeometryKind = Entry::Kind::Shape;
    entry->Shape = &shape;
    entry->First = first;
    entry->Count = count;
    entry->PropertyOverrides = block;
    entry->ExtraValuesIndex = static_cast<int>(_extraValues.size());
    _extraValues.push_back({.LocalToWorld = place, .Clip = clip ? *clip : Rect(), .HasClip = clip != nullptr});
}

std::span<QuadVertex> DrawList::AddQuads(const QuadDraw& how, int count) {
    const std::size_t first = _corners.size();
    _corners.resize(first + 4 * static_cast<std::size_t>(count));
    const std::span<QuadVertex> vertices = std::span(_corners).subspan(first);
    if (count <= 0) return vertices;
    const Material* look = how.Material ? how.Material.Get() : DefaultQuadMaterial().Get();
    Entry* entry = AddEntry(*look, how.SortingOrder, how.Depth);
    if (!entry) return vertices;

    entry->GeometryKind = Entry::Kind::Quads;
    entry->First = static_cast<int>(first / 4);
    entry->Count = count;
    entry->PropertyOverrides = NullIfEmpty(how.PropertyOverrides);
    entry->MainTexture = how.MainTexture.Get();
    if (how.LocalToWorld) {
        entry->ExtraValuesIndex = static_cast<int>(_extraValues.size());
        _extraValues.push_back({.LocalToWorld = *how.LocalToWorld, .LocalBounds = how.LocalBounds});
    }
    return vertices;
}

void DrawList::Add(const Mesh& mesh, int part, const MeshDraw& how) {
    if (!how.Material || !mesh.HasValidIndices()) return;
    Entry* entry = AddEntry(*how.Material, how.SortingOrder, how.Depth);
    if (!entry) return;
    entry->GeometryKind = Entry::Kind::Mesh;
    entry->Mesh = &mesh;
    entry->First = part;
    entry->PropertyOverrides = NullIfEmpty(how.PropertyOverrides);
    entry->LocalToWorld = how.LocalToWorld;
    entry->CastsShadows = how.CastsShadows;
    entry->BoneMatrices = how.BoneMatrices;
}

void DrawList::Sort() {
    std::sort(_opaque.begin(), _opaque.end());
    std::sort(_blended.begin(), _blended.end());
}

}  // namespace Engine
