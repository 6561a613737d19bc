#include "engine/render/Mesh.h"

#include <algorithm>
#include <limits>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/MeshShape.h"
#include "engine/render/gl/DeviceDrawing.h"

namespace Engine {

Mesh::Mesh() = default;
Mesh::~Mesh() { DeviceDrawing::FreeBuffers(*this); }

void Mesh::Describe(TypeBuilder<Mesh>& type) {
    type.Field<&Mesh::_Shapes>("_Parts").Field<&Mesh::_BoneNames>("_Bones").AfterFieldsLoaded<&Mesh::BuildFromShapes>();
}

void Mesh::BuildFromShapes() {
    if (_Shapes.empty()) return;
    std::vector<InvalidItemsError::Item> errors = BuildMesh(*this, _Shapes, _BoneNames);
    _isMadeFromShapes = true;
    if (errors.empty()) return;

    // Remove the shapes with errors. Otherwise, copies of this mesh would report the same errors again.
    std::vector<MeshShape> validShapes;
    for (std::size_t i = 0; i < _Shapes.size(); ++i) {
        const bool hasError = std::ranges::find(errors, i, &InvalidItemsError::Item::Index) != errors.end();
        if (!hasError) validShapes.push_back(_Shapes[i]);
    }
    _Shapes = std::move(validShapes);
    throw InvalidItemsError("_Parts", std::move(errors));  // content files call the shapes "_Parts"
}

static std::vector<Ref<const Mesh>>& MeshesWithVariants() {
    static constinit Resettable<std::vector<Ref<const Mesh>>> meshes;
    return *meshes;
}

const Mesh& Mesh::CloseUp() const { return FindOrBuild(_closeUp, MeshDetail::CloseUp); }
const Mesh& Mesh::Silhouette() const { return FindOrBuild(_silhouette, MeshDetail::Silhouette); }

const Mesh& Mesh::FindOrBuild(StrongRef<Mesh>& variant, MeshDetail detail) const {
    if (!_isMadeFromShapes) return *this;
    if (!variant) {
        variant = Make(Name());
        BuildMesh(*variant, _Shapes, _BoneNames, detail);
        MeshesWithVariants().emplace_back(this);
    }
    return *variant;
}

void Mesh::FreeVariants() {
    for (const Ref<const Mesh>& mesh : MeshesWithVariants()) {
        if (!mesh) continue;
        mesh->_closeUp = {};
        mesh->_silhouette = {};
    }
    MeshesWithVariants().clear();
}

StrongRef<Mesh> Mesh::Make(std::string name) {
    StrongRef<Mesh> mesh = MakeResource<Mesh>();
    mesh->SetName(std::move(name));
    return mesh;
}

StrongRef<Mesh> Mesh::MakeCopy(const Mesh& original) {
    StrongRef<Mesh> copy = Make(original.Name());
    copy->_positions = original._positions;
    copy->_normals = original._normals;
    copy->_tangents = original._tangents;
    copy->_colors = original._colors;
    std::copy(std::begin(original._textureCoordinates), std::end(original._textureCoordinates), std::begin(copy->_textureCoordinates));
    copy->_boneIndices = original._boneIndices;
    copy->_nextBoneWeights = original._nextBoneWeights;
    copy->_bindPoses = original._bindPoses;
    copy->_triangles = original._triangles;
    copy->_bounds = original._bounds;
    copy->_BoneNames = original._BoneNames;
    return copy;
}

void Mesh::Clear() {
    _positions.clear();
    _normals.clear();
    _tangents.clear();
    _colors.clear();
    for (std::vector<Vec2>& channel : _textureCoordinates) channel.clear();
    _boneIndices.clear();
    _nextBoneWeights.clear();
    _bindPoses.clear();
    _triangles.clear();
    _bounds = {};
    MarkChanged();
}

void Mesh::MarkDynamic() { _isDynamic = true; }

void Mesh::MarkChanged() {
    _isChanged = true;
    _areIndicesChecked = false;
    _isMadeFromShapes = false;
    _closeUp = {};
    _silhouette = {};
    _boneBounds.clear();
}

void Mesh::SetPositions(std::vector<Vec3> positions) {
    _positions = std::move(positions);
    MarkChanged();
}
void Mesh::SetNormals(std::vector<Vec3> normals) {
    _normals = std::move(normals);
    MarkChanged();
}
void Mesh::SetTangents(std::vector<Vec4> tangents) {
    _tangents = std::move(tangents);
    MarkChanged();
}
void Mesh::SetColors(std::vector<Rgba8> colors) {
    _colors = std::move(colors);
    MarkChanged();
}
void Mesh::SetBoneIndices(std::vector<int> bones) {
    _boneIndices = std::move(bones);
    MarkChanged();
}
void Mesh::SetNextBoneWeights(std::vector<float> weights) {
    _nextBoneWeights = std::move(weights);
    MarkChanged();
}
void Mesh::SetBindPoses(std::vector<Mat4> poses) {
    _bindPoses = std::move(poses);
    MarkChanged();
}

const std::vector<Vec2>& Mesh::TextureCoordinates(int channel) const {
    if (channel < 0 || channel > 2) throw ArgumentRangeError("channel", channel);
    return _textureCoordinates[channel];
}
void Mesh::SetTextureCoordinates(int channel, std::vector<Vec2> coordinates) {
    if (channel < 0 || channel > 2) throw ArgumentRangeError("channel", channel);
    _textureCoordinates[channel] = std::move(coordinates);
    MarkChanged();
}

const std::vector<int>& Mesh::Triangles(int part) const {
    static const std::vector<int> empty;
    return part >= 0 && part < PartCount() ? _triangles[static_cast<std::size_t>(part)] : empty;
}
void Mesh::SetTriangles(int part, std::vector<int> triangles) {
    if (part < 0) throw ArgumentRangeError("part", part);
    if (part >= PartCount()) _triangles.resize(static_cast<std::size_t>(part) + 1);
    _triangles[static_cast<std::size_t>(part)] = std::move(triangles);
    UpdateBounds();
    MarkChanged();
}
void Mesh::UpdateBounds() {
    _bounds = {};
    if (!_positions.empty()) _bounds = {_positions.front(), _positions.front()};
    for (const Vec3& position : _positions) _bounds = {glm::min(_bounds.min, position), glm::max(_bounds.max, position)};
}

const std::vector<Bounds>& Mesh::BoneBounds() const {
    if (_boneBounds.empty()) UpdateBoneBounds();
    return _boneBounds;
}

float Mesh::RadiusAroundOrigin() const {
    if (_boneBounds.empty()) UpdateBoneBounds();
    return _radiusAroundOrigin;
}

void Mesh::UpdateBoneBounds() const {
    // The bounds of a bone without vertices are inverted: min is larger than max.
    constexpr float maxFloat = std::numeric_limits<float>::max();
    const Bounds noVertices{Vec3(maxFloat), Vec3(-maxFloat)};

    _radiusAroundOrigin = 0;
    for (std::size_t i = 0; i < _positions.size(); ++i) {
        const int boneIndex = ItemOr(_boneIndices, i, 0);  // vertices without an index belong to bone 0
        const auto bone = static_cast<std::size_t>(std::max(boneIndex, 0));
        if (bone >= _boneBounds.size()) _boneBounds.resize(bone + 1, noVertices);

        const Vec3 position = _positions[i];
        _boneBounds[bone].Enclose({position, position});
        _radiusAroundOrigin = std::max(_radiusAroundOrigin, glm::length(position));
    }
}

// Returns false if a triangle is incomplete or an index refers to a missing vertex.
static bool AreTrianglesValid(const std::vector<int>& indices, int vertexCount) {
    const auto isInRange = [&](int index) { return index >= 0 && index < vertexCount; };
    return indices.size() % 3 == 0 && std::ranges::all_of(indices, isInRange);
}

void Mesh::CheckIndices() const {
    const auto isPartValid = [&](const std::vector<int>& indices) { return AreTrianglesValid(indices, VertexCount()); };
    _hasValidIndices = std::ranges::all_of(_triangles, isPartValid);
    if (!_hasValidIndices)
        Log::Error("The mesh '" + Name() + "' is not drawn: a triangle is incomplete or has an index that is out of range.");
    _areIndicesChecked = true;
}

}  // namespace Engine
