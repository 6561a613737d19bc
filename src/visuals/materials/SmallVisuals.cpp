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

// ---- Images with a material of their own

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
    static const int mask = Shader::Property("_MainTex2"), source = Shader::Property("MySrcMode"), target = Shader::Property("MyDstMode");
    AMaterialEffect::Refresh();
    OwnMaterial().Set(mask, Ref<Texture>(_Mask));
    OwnMaterial().Set(source, 5);
    OwnMaterial().Set(target, _BlendModeAdd ? 1 : 10);
}
void AlphaMaskBasic::OnUpdate() {
    static const int x = Shader::Property("_OffestX"), y = Shader::Property("_OffestY");
    _OffsetX += GetDeltaTime() * _OffsetXSpeed;
    _OffsetY += GetDeltaTime() * _OffsetYSpeed;
    OwnMaterial().Set(x, _OffsetX);
    OwnMaterial().Set(y, _OffsetY);
}

void ClipRotation::Describe(TypeBuilder<ClipRotation>& type) {
    type.Base<AMaterialEffect>()
        .Field<&ClipRotation::_RotationSpeed>("_RotationSpeed")
        .Field<&ClipRotation::_ClipY>("_ClipY")
        .Field<&ClipRotation::_Rotation>("_Rotation");
}
void ClipRotation::Refresh() {
    static const int clip = Shader::Property("_ClipY");
    AMaterialEffect::Refresh();
    OwnMaterial().Set(clip, _ClipY);
}
void ClipRotation::OnUpdate() {
    static const int rotation = Shader::Property("_Rotation");
    _Rotation += GetDeltaTime() * _RotationSpeed;
    OwnMaterial().Set(rotation, _Rotation);
}

// ---- ParticleSea

namespace {

// Each grid point has a pseudo-random gradient. Returns the height of its slope at the given offset from the grid point (x, y).
float GradientHeight(int x, int y, float offsetX, float offsetY) {
    std::uint32_t hash = static_cast<std::uint32_t>(x) * 0x9E3779B1u ^ static_cast<std::uint32_t>(y) * 0x85EBCA77u;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
    const float angle = static_cast<float>(hash >> 8) * (6.2831853f / 16777216);
    return std::cos(angle) * offsetX + std::sin(angle) * offsetY;
}
// Gradient noise, from 0 to 1.
float Noise(float x, float y) {
    const float floorX = std::floor(x), floorY = std::floor(y), u = x - floorX, v = y - floorY;
    const auto smooth = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const int column = static_cast<int>(floorX), row = static_cast<int>(floorY);
    const float below = Math::Lerp(GradientHeight(column, row, u, v), GradientHeight(column + 1, row, u - 1, v), smooth(u));
    const float above = Math::Lerp(GradientHeight(column, row + 1, u, v - 1), GradientHeight(column + 1, row + 1, u - 1, v - 1), smooth(u));
    return Math::Clamp01(Math::Lerp(below, above, smooth(v)) * 0.7071f + 0.5f);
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
    _resolution = std::max(seaResolution, 0);
    if (!_ParticleSystem) return Log::Warning("'" + Name() + "' has no particle system", this);
    const int count = _resolution * _resolution;
    _ParticleSystem->SetMaximumCount(count);
    _ParticleSystem->SetParticles({});
    _ParticleSystem->Emit(count);
    const std::span<const Particle> emitted = _ParticleSystem->Particles();
    particlesArray.assign(emitted.begin(), emitted.end());
}

void ParticleSea::OnUpdate() {
    if (_resolution == 0 || !_ParticleSystem) return;
    if (_resolution != seaResolution) Setup();
    for (std::size_t i = 0; i < particlesArray.size(); ++i) {
        const auto column = static_cast<float>(static_cast<int>(i) / _resolution),
                   row = static_cast<float>(static_cast<int>(i) % _resolution);
        const float height = Noise(perlinNoiseAnimX + noiseScale * column, perlinNoiseAnimY + noiseScale * row);
        particlesArray[i].StartColor = colorGradient.Evaluate(height);
        particlesArray[i].Position = {spacing * column, height * heightScale, spacing * row};
    }
    perlinNoiseAnimX += 0.01f;
    perlinNoiseAnimY += 0.01f;
    _ParticleSystem->SetParticles(particlesArray);
}

void ParticleSea::CreateParticles() {
    if (_resolution == 0 || !_ParticleSystem) return;
    for (std::size_t i = 0; i < particlesArray.size(); ++i) {
        const auto column = static_cast<float>(static_cast<int>(i) / _resolution),
                   row = static_cast<float>(static_cast<int>(i) % _resolution);
        particlesArray[i].Position = {spacing * column, Noise(noiseScale * column, noiseScale * row) * heightScale, spacing * row};
    }
    _ParticleSystem->SetParticles(particlesArray);
}

Tween ParticleSea::TweenPlay(bool start, float noise, float height, float duration) {
    Tweens::To(
        *this, [this] { return heightScale; }, [this](float value) { heightScale = value; }, start ? height : 0, duration);
    return Tweens::To(
        *this, [this] { return noiseScale; }, [this](float value) { noiseScale = value; }, start ? noise : 0, duration);
}

}  // namespace Brindle::Framework::Visuals
