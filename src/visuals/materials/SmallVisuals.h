#pragma once
#include <string_view>
#include <vector>

#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"
#include "engine/render/Material.h"
#include "engine/render/ParticleSystem.h"
#include "visuals/core/FastUpdate.h"
#include "visuals/materials/RendererWrapper.h"

// Small effects for images and particle systems.
namespace Brindle::Framework::Visuals {

// Base class of effects that draw the image on the same object with their own material. Disabling the effect gives the image the material
// SharedMaterial::ALPHA.
class AMaterialEffect : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<AMaterialEffect>& type);
    void OnEnable() override;
    virtual void Refresh();  // call this after changing the fields; OnEnable() must have created the material

protected:
    void OnDisable() override;
    virtual std::string_view ShaderName() const = 0;
    Engine::Material& OwnMaterial() { return *m_Material; }

private:
    RendererWrapper m_RendererWrapper;
    Engine::StrongRef<Engine::Material> m_Material;
};

// Draws the image through a scrolling mask.
class AlphaMaskBasic : public AMaterialEffect {
public:
    static void Describe(Engine::TypeBuilder<AlphaMaskBasic>& type);
    void Refresh() override;
    void OnUpdate() override;

    Engine::StrongRef<Engine::Texture> _Mask;
    // An offset of 1 is the width or height of the mask. Speeds are offsets per second.
    float _OffsetXSpeed = 0, _OffsetYSpeed = 0;
    float _OffsetX = 0, _OffsetY = 0;
    bool _BlendModeAdd = false;  // adds the colours of the image to the background

protected:
    std::string_view ShaderName() const override { return "qv/AlphaMaskRepeat"; }
};

// Hides the part of the image on one side of a rotating line.
class ClipRotation : public AMaterialEffect {
public:
    static void Describe(Engine::TypeBuilder<ClipRotation>& type);
    void Refresh() override;
    void OnUpdate() override;

    float _RotationSpeed = 0;  // degrees per second
    float _ClipY = 0;          // distance of the line from the centre of the image, as a fraction of the image's size
    float _Rotation = 0;       // degrees

protected:
    std::string_view ShaderName() const override { return "qv/anim/ClipRotation"; }
};

// A square grid of particles that moves up and down like waves.
class ParticleSea : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<ParticleSea>& type);
    void OnUpdate() override;
    // Moves the existing particles to the waves at the noise coordinates (0, 0). The next OnUpdate() moves them back.
    void CreateParticles();
    // Animates noiseScale and heightScale to `noise` and `height` or, if `start` is false, to 0. Returns the tween of noiseScale.
    Engine::Tween TweenPlay(bool start, float noise, float height, float duration);

    Engine::Ref<Engine::ParticleSystem> _ParticleSystem;
    int seaResolution = 25;               // number of particles along each side of the grid
    float spacing = 0.25f;                // distance between neighbouring particles
    float noiseScale = 0.2f;              // how far the noise advances from particle to particle; a larger value gives shorter waves
    float heightScale = 3;                // greatest possible height of a wave
    Engine::ColorGradient colorGradient;  // colours for the heights from 0 to heightScale
    float perlinNoiseAnimX = 0.01f, perlinNoiseAnimY = 0.01f;  // noise coordinates of the first particle, increased in each frame

protected:
    void OnStart() override { Setup(); }

private:
    void Setup();

    std::vector<Engine::Particle> particlesArray;
    int _particlesPerSide = 0;  // seaResolution at the last Setup()
};

}  // namespace Brindle::Framework::Visuals
