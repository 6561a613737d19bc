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

// Returns the depth as a sort key with 28 bits. The bits of floats that are not negative have the same order as their values.
std::uint64_t DepthBits(float depth) { return std::bit_cast<std::uint32_t>(std::max(depth, 0.0f)) >> 3; }

// Returns the sorting order as a sort key with 16 bits.
std::uint64_t SortingOrderBits(int sortingOrder) {
    constexpr int lowest = -32768, highest = 32767;
    return static_cast<std::uint64_t>(Math::Clamp(sortingOrder, lowest, highest) - lowest);
}

// Opaque entries are sorted near to far, so that fewer hidden pixels are shaded. At a similar depth, they are sorted by shader and
// material. The key consists of 10 bits for the coarse depth, 16 bits for shader and material, 18 bits for the fine depth, and the index.
std::uint64_t OpaqueKey(const Shader& shader, const Material& material, float depth, std::uint64_t index) {
    constexpr int fineDepthBits = 18, materialBits = 16;
    constexpr int materialShift = DrawList::IndexBits + fineDepthBits, coarseDepthShift = materialShift + materialBits;
    const std::uint64_t depthBits = DepthBits(depth);
    const std::uint64_t coarseDepth = depthBits >> fineDepthBits;  // exponent of the float and the two highest bits of its mantissa
    const std::uint64_t fineDepth = depthBits & ((1u << fineDepthBits) - 1);
    const std::uint64_t shaderAndMaterial = (shader.RefIndex() & 0xFF) << 8 | (material.RefIndex() & 0xFF);
    return coarseDepth << coarseDepthShift | shaderAndMaterial << materialShift | fineDepth << DrawList::IndexBits | index;
}

// Blended entries are sorted by sorting order, then far to near.
std::uint64_t BlendedKey(int sortingOrder, float depth, std::uint64_t index) {
    constexpr int depthBitCount = 28;
    constexpr std::uint64_t largestDepth = (1u << depthBitCount) - 1;
    const std::uint64_t nearness = largestDepth - DepthBits(depth);
    return SortingOrderBits(sortingOrder) << (DrawList::IndexBits + depthBitCount) | nearness << DrawList::IndexBits | index;
}

const PropertyBlock* NullIfEmpty(const PropertyBlock* block) {
    const bool hasValues = block && !block->Values().IsEmpty();
    return hasValues ? block : nullptr;
}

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
    _quadVertices.clear();
    _transformData.clear();
    _sourceIndex = 0;
}

DrawList::Entry* DrawList::AddEntry(const Material& material, int sortingOrder, float depth) {
    const Shader* shader = material.Shader().Get();
    const bool isFull = _entries.size() >= IndexMask;  // the index of an entry must fit into a sort key
    if (!shader || isFull) return nullptr;

    const std::uint64_t index = _entries.size();
    if (shader->Source().IsOpaque)
        _opaque.push_back(OpaqueKey(*shader, material, depth, index));
    else
        _blended.push_back(BlendedKey(sortingOrder, depth, index));

    Entry& entry = _entries.emplace_back();
    entry.Material = &material;
    entry.SourceIndex = _sourceIndex;
    return &entry;
}

void DrawList::Add(const Mesh& mesh, int part, const MeshDraw& draw) {
    if (!draw.Material || !mesh.HasValidIndices()) return;
    Entry* entry = AddEntry(*draw.Material, draw.SortingOrder, draw.Depth);
    if (!entry) return;  // the material has no shader, or the list is full

    entry->GeometryKind = Entry::Kind::Mesh;
    entry->Mesh = &mesh;
    entry->MeshPart = part;
    entry->PropertyOverrides = NullIfEmpty(draw.PropertyOverrides);
    entry->LocalToWorld = draw.LocalToWorld;
    entry->CastsShadows = draw.CastsShadows;
    entry->IsFigure = draw.IsFigure;
    entry->HasHalo = draw.HasHalo;
    entry->HaloRim = draw.HaloRim;
    entry->BoneMatrices = draw.BoneMatrices;
}

std::span<QuadVertex> DrawList::AddQuads(const QuadDraw& draw, int count) {
    const std::size_t firstVertex = _quadVertices.size();
    _quadVertices.resize(firstVertex + static_cast<std::size_t>(count) * VerticesPerQuad);

    const int firstQuad = static_cast<int>(firstVertex / VerticesPerQuad);
    if (count > 0) AddQuadEntry(draw, firstQuad, count);
    return std::span(_quadVertices).subspan(firstVertex);  // the caller fills in the new vertices
}

void DrawList::AddQuadEntry(const QuadDraw& draw, int firstQuad, int quadCount) {
    const Material* material = draw.Material ? draw.Material.Get() : DefaultQuadMaterial().Get();
    Entry* entry = AddEntry(*material, draw.SortingOrder, draw.Depth);
    if (!entry) return;  // the material has no shader, or the list is full

    entry->GeometryKind = Entry::Kind::Quads;
    entry->FirstQuad = firstQuad;
    entry->QuadCount = quadCount;
    entry->IsBehindFigures = draw.IsBehindFigures;
    entry->PropertyOverrides = NullIfEmpty(draw.PropertyOverrides);
    entry->MainTexture = draw.MainTexture.Get();

    // Most quads are in world space. Only the others need a matrix, so it is stored outside of the Entry to keep entries small.
    if (draw.LocalToWorld) {
        entry->TransformDataIndex = static_cast<int>(_transformData.size());
        _transformData.push_back({.LocalToWorld = *draw.LocalToWorld, .LocalBounds = draw.LocalBounds});
    }
}

void DrawList::Add(const ShapeBuffer& shape, int firstIndex, int indexCount, Ref<Material> material, const Mat4& localToWorld,
                   int sortingOrder, float depth, const Rect* clip, const PropertyBlock* overrides) {
    if (!material || indexCount <= 0) return;
    Entry* entry = AddEntry(*material, sortingOrder, depth);
    if (!entry) return;  // the material has no shader, or the list is full

    entry->GeometryKind = Entry::Kind::Shape;
    entry->Shape = &shape;
    entry->FirstIndex = firstIndex;
    entry->IndexCount = indexCount;
    entry->PropertyOverrides = overrides;
    entry->TransformDataIndex = static_cast<int>(_transformData.size());
    _transformData.push_back({.LocalToWorld = localToWorld, .Clip = clip ? std::optional(*clip) : std::nullopt});
}

void DrawList::Sort() {
    std::sort(_opaque.begin(), _opaque.end());
    std::sort(_blended.begin(), _blended.end());
}

void DrawList::RemoveBlendedBelow(const Texture& image) {
    static const int mainTexture = Shader::Property("_MainTex");
    const auto showsImage = [&](std::uint64_t key) {
        const PropertyBlock* overrides = At(key).PropertyOverrides;
        const PropertyValues::Entry* texture = overrides ? overrides->Values().Find(mainTexture) : nullptr;
        return texture && texture->TextureValue.Get() == &image;
    };
    const auto imageKey = std::ranges::find_if(_blended, showsImage);
    if (imageKey != _blended.end()) _blended.erase(_blended.begin(), imageKey);
}

}  // namespace Engine
