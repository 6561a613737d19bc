#include "engine/render/Mesh.h"

#include <algorithm>
#include <limits>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/MeshShape.h"
#include "engine/render/gl/DeviceDrawing.h"

namespace Engine {

Mesh::Mesh() = default;
Mesh::~Mesh() { DeviceDrawing::FreeBuffers(*this); }

void Mesh::Describe(TypeBuilder<Mesh>& type) {
    type.Field<&Mesh::_Parts>("_Parts").Field<&Mesh::_Bones>("_Bones").AfterFill<&Mesh::BuildFromShapes>();
}

void Mesh::BuildFromShapes() {
    if (_Parts.empty()) return;
    std::vector<InvalidItemsError::Item> errors = BuildMesh(*this, _Parts, _Bones);
    if (errors.empty()) return;
    // Shapes with errors are removed, or copies of this mesh would report them again.
    std::size_t count = 0;
    for (std::size_t i = 0; i < _Parts.size(); ++i)
        if (std::ranges::find(errors, i, &InvalidItemsError::Item::Index) == errors.end()) _Parts[count++] = _Parts[i];
    _Parts.resize(count);
    throw InvalidItemsError("_Parts", std::move(errors));
}

Held<Mesh> Mesh::Make(std::string name) {
    Held<Mesh> mesh = MakeResource<Mesh>();
    mesh->SetName(std::move(name));
    return mesh;
}

Held<Mesh> Mesh::MakeCopy(const Mesh& copied) {
    Held<Mesh> mesh = Make(copied.Name());
    mesh->_positions = copied._positions;
    mesh->_normals = copied._normals;
    mesh->_tangents = copied._tangents;
    mesh->_colors = copied._colors;
    std::copy(std::begin(copied._textureCoordinates), std::end(copied._textureCoordinates), std::begin(mesh->_textureCoordinates));
    mesh->_boneIndices = copied._boneIndices;
    mesh->_bindPoses = copied._bindPoses;
    mesh->_triangles = copied._triangles;
    mesh->_bounds = copied._bounds;
    mesh->_boundsRadius = copied._boundsRadius;
    mesh->_Bones = copied._Bones;
    return mesh;
}

void Mesh::Clear() {
    _positions.clear();
    _normals.clear();
    _tangents.clear();
    _colors.clear();
    for (std::vector<Vec2>& channel : _textureCoordinates) channel.clear();
    _boneIndices.clear();
    _bindPoses.clear();
    _triangles.clear();
    _bounds = {};
    _boundsRadius = 0;
    MarkChanged();
}

void Mesh::MarkDynamic() { _isDynamic = true; }

void Mesh::MarkChanged() {
    _isChanged = true;
    _areIndicesChecked = false;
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
    _boundsRadius = glm::length(_bounds.Size()) * 0.5f;
}

const std::vector<Bounds>& Mesh::BoneBounds() const {
    if (!_boneBounds.empty()) return _boneBounds;
    constexpr float far = std::numeric_limits<float>::max();
    _radiusAroundOrigin = 0;
    for (std::size_t i = 0; i < _positions.size(); ++i) {
        const auto bone = static_cast<std::size_t>(i < _boneIndices.size() ? std::max(_boneIndices[i], 0) : 0);
        if (bone >= _boneBounds.size()) _boneBounds.resize(bone + 1, Bounds{Vec3(far), Vec3(-far)});
        _boneBounds[bone] = {glm::min(_boneBounds[bone].min, _positions[i]), glm::max(_boneBounds[bone].max, _positions[i])};
        _radiusAroundOrigin = std::max(_radiusAroundOrigin, glm::length(_positions[i]));
    }
    return _boneBounds;
}

float Mesh::RadiusAroundOrigin() const {
    BoneBounds();
    return _radiusAroundOrigin;
}

bool Mesh::CheckIndices() const {
    const auto isInRange = [&](int index) { return index >= 0 && index < VertexCount(); };
    const auto isPartSound = [&](const std::vector<int>& part) {
        return part.size() % 3 == 0 && std::all_of(part.begin(), part.end(), isInRange);
    };
    _hasValidIndices = std::all_of(_triangles.begin(), _triangles.end(), isPartSound);
    if (!_hasValidIndices)
        Log::Error("The mesh '" + Name() + "' is not drawn: a triangle is incomplete or has an index that is out of range.");
    _areIndicesChecked = true;
    return _hasValidIndices;
}

}  // namespace Engine
