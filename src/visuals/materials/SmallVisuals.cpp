#include "visuals/materials/SmallVisuals.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/Tweens.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"
#include "visuals/materials/SharedMaterial.h"

using namespace Engine;

namespace Brindle::Framework::Visuals {

// ---- Images with their own material

void AMaterialEffect::Describe(TypeBuilder<AMaterialEffect>& type) { type.Base<UpdateInEditorCore>(); }

void AMaterialEffect::OnEnable() {
    UpdateInEditorCore::OnEnable();
    if (!m_Material) {
        m_Material = Engine::Material::Make(Shader::Find(ShaderName()));
        m_RendererWrapper.SetSceneObject(&GetSceneObject());
        if (m_RendererWrapper.IsEmpty()) Log::Warning("'" + Name() + "' has no image to draw", this);
    }
    m_RendererWrapper.SetMaterial(m_Material);
    Refresh();
}
void AMaterialEffect::OnDisable() {
    UpdateInEditorCore::OnDisable();
    m_RendererWrapper.SetMaterial(DynamicMaterial::Material::Core::SharedMaterial::Instance().ALPHA);
}
void AMaterialEffect::Refresh() {
    static const int textureCoords = Shader::Property("_TexcoordAtlas");
    if (m_Material) m_Material->Set(textureCoords, m_RendererWrapper.GetTextureCoords());
}

void AlphaMaskBasic::Describe(TypeBuilder<AlphaMaskBasic>& type) {
    type.Base<AMaterialEffect>()
        .Field<&AlphaMaskBasic::_Mask>("_Mask")
        .Field<&AlphaMaskBasic::_OffsetXSpeed>("_OffsetXSpeed")
        .Field<&AlphaMaskBasic::_OffsetYSpeed>("_OffsetYSpeed")
        .Field<&AlphaMaskBasic::_OffsetX>("_OffsetX")
        .Field<&AlphaMaskBasic::_OffsetY>("_OffsetY")
        .Field<&AlphaMaskBasic::_BlendModeAdd>("_BlendModeAdd");
}
void AlphaMaskBasic::Refresh() {
    using DynamicMaterial::Material::Core::BlendModeFast;
    static const int maskProperty = Shader::Property("_MainTex2");
    AMaterialEffect::Refresh();
    OwnMaterial().Set(maskProperty, Ref<Texture>(_Mask));
    BlendModeFast::SetBlendMode(OwnMaterial(), _BlendModeAdd ? BlendModeFast::BlendMode::Additive : BlendModeFast::BlendMode::Alpha);
}
void AlphaMaskBasic::OnUpdate() {
    static const int offsetXProperty = Shader::Property("_OffestX"), offsetYProperty = Shader::Property("_OffestY");
    _OffsetX += GetDeltaTime() * _OffsetXSpeed;
    _OffsetY += GetDeltaTime() * _OffsetYSpeed;
    OwnMaterial().Set(offsetXProperty, _OffsetX);
    OwnMaterial().Set(offsetYProperty, _OffsetY);
}

void ClipRotation::Describe(TypeBuilder<ClipRotation>& type) {
    type.Base<AMaterialEffect>()
        .Field<&ClipRotation::_RotationSpeed>("_RotationSpeed")
        .Field<&ClipRotation::_ClipY>("_ClipY")
        .Field<&ClipRotation::_Rotation>("_Rotation");
}
void ClipRotation::Refresh() {
    static const int clipProperty = Shader::Property("_ClipY");
    AMaterialEffect::Refresh();
    OwnMaterial().Set(clipProperty, _ClipY);
}
void ClipRotation::OnUpdate() {
    static const int rotationProperty = Shader::Property("_Rotation");
    _Rotation += GetDeltaTime() * _RotationSpeed;
    OwnMaterial().Set(rotationProperty, _Rotation);
}

// ---- ParticleSea

namespace {

// Each grid point of the noise has a gradient in a pseudo-random direction. Returns the dot product of this gradient and the offset from
// the grid point.
float GradientDot(int gridX, int gridY, float offsetX, float offsetY) {
    std::uint32_t hash = (static_cast<std::uint32_t>(gridX) * 0x9E3779B1u) ^ (static_cast<std::uint32_t>(gridY) * 0x85EBCA77u);
    hash = (hash ^ (hash >> 15)) * 0x2C1B3C6Du;
    const std::uint32_t upper24Bits = hash >> 8;
    constexpr float fullCircle = 6.2831853f;
    const float angle = static_cast<float>(upper24Bits) * (fullCircle / (1 << 24));
    return std::cos(angle) * offsetX + std::sin(angle) * offsetY;
}

// Eases from 0 to 1 with a smooth start and end.
float SmootherStep(float t) { return t * t * t * (t * (t * 6 - 15) + 10); }

// Two-dimensional gradient noise, from 0 to 1.
float Noise(float x, float y) {
    // Find the grid cell that contains the position.
    const float floorX = std::floor(x), floorY = std::floor(y);
    const int gridX = static_cast<int>(floorX), gridY = static_cast<int>(floorY);
    const float offsetX = x - floorX, offsetY = y - floorY;

    // Evaluate the gradients of the four corners of the cell.
    const float bottomLeft = GradientDot(gridX, gridY, offsetX, offsetY);
    const float bottomRight = GradientDot(gridX + 1, gridY, offsetX - 1, offsetY);
    const float topLeft = GradientDot(gridX, gridY + 1, offsetX, offsetY - 1);
    const float topRight = GradientDot(gridX + 1, gridY + 1, offsetX - 1, offsetY - 1);

    // Blend the four values. Each gradient counts most near its own corner.
    const float weightOfRight = SmootherStep(offsetX), weightOfTop = SmootherStep(offsetY);
    const float bottom = Math::Lerp(bottomLeft, bottomRight, weightOfRight);
    const float top = Math::Lerp(topLeft, topRight, weightOfRight);
    const float value = Math::Lerp(bottom, top, weightOfTop);
    constexpr float scale = 0.7071f;  // maps the values, which reach from -0.7071 to 0.7071, to -0.5..0.5
    return Math::Clamp01(value * scale + 0.5f);
}

struct GridCell {
    float Column, Row;
};
GridCell GetGridCell(std::size_t particleIndex, int resolution) {
    const int index = static_cast<int>(particleIndex);
    return {static_cast<float>(index / resolution), static_cast<float>(index % resolution)};
}

}  // namespace

void ParticleSea::Describe(TypeBuilder<ParticleSea>& type) {
    type.Base<UpdateInEditorCore>()
        .Field<&ParticleSea::_ParticleSystem>("_ParticleSystem")
        .Field<&ParticleSea::seaResolution>("seaResolution")
        .Field<&ParticleSea::spacing>("spacing")
        .Field<&ParticleSea::noiseScale>("noiseScale")
        .Field<&ParticleSea::heightScale>("heightScale")
        .Field<&ParticleSea::colorGradient>("colorGradient")
        .Field<&ParticleSea::perlinNoiseAnimX>("perlinNoiseAnimX")
        .Field<&ParticleSea::perlinNoiseAnimY>("perlinNoiseAnimY");
}

void ParticleSea::Setup() {
    _particlesPerSide = std::max(seaResolution, 0);
    if (!_ParticleSystem) {
        Log::Warning("'" + Name() + "' has no particle system", this);
        return;
    }

    // Let the particle system create the particles. OnUpdate() then changes copies of them.
    const int particleCount = _particlesPerSide * _particlesPerSide;
    _ParticleSystem->SetMaximumCount(particleCount);
    _ParticleSystem->SetParticles({});
    _ParticleSystem->Emit(particleCount);
    const std::span<const Particle> particles = _ParticleSystem->Particles();
    particlesArray.assign(particles.begin(), particles.end());
}

void ParticleSea::OnUpdate() {
    if (_particlesPerSide == 0 || !_ParticleSystem) return;
    if (_particlesPerSide != seaResolution) Setup();

    // Place the particles on a grid. Noise gives each of them its height and colour.
    for (std::size_t i = 0; i < particlesArray.size(); ++i) {
        const auto [column, row] = GetGridCell(i, _particlesPerSide);
        const float noiseX = perlinNoiseAnimX + noiseScale * column;
        const float noiseY = perlinNoiseAnimY + noiseScale * row;
        const float height = Noise(noiseX, noiseY);
        particlesArray[i].StartColor = colorGradient.Evaluate(height);
        particlesArray[i].Position = {spacing * column, height * heightScale, spacing * row};
    }

    // Move through the noise, so that the waves travel across the grid.
    constexpr float noiseOffsetPerFrame = 0.01f;
    perlinNoiseAnimX += noiseOffsetPerFrame;
    perlinNoiseAnimY += noiseOffsetPerFrame;
    _ParticleSystem->SetParticles(particlesArray);
}

void ParticleSea::CreateParticles() {
    if (_particlesPerSide == 0 || !_ParticleSystem) return;
    for (std::size_t i = 0; i < particlesArray.size(); ++i) {
        const auto [column, row] = GetGridCell(i, _particlesPerSide);
        const float height = Noise(noiseScale * column, noiseScale * row);
        particlesArray[i].Position = {spacing * column, height * heightScale, spacing * row};
    }
    _ParticleSystem->SetParticles(particlesArray);
}

Tween ParticleSea::TweenPlay(bool start, float noise, float height, float duration) {
    const float targetHeight = start ? height : 0;
    const float targetNoise = start ? noise : 0;
    const auto getHeightScale = [this] { return heightScale; };
    const auto setHeightScale = [this](float value) { heightScale = value; };
    Tweens::To(*this, getHeightScale, setHeightScale, targetHeight, duration);
    const auto getNoiseScale = [this] { return noiseScale; };
    const auto setNoiseScale = [this](float value) { noiseScale = value; };
    return Tweens::To(*this, getNoiseScale, setNoiseScale, targetNoise, duration);
}

}  // namespace Brindle::Framework::Visuals
