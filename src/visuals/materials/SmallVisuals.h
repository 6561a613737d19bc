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

// Draws the image on the same object with a special material while enabled, and with the shared default material afterwards.
class AMaterialEffect : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<AMaterialEffect>& type);
    void OnEnable() override;
    virtual void Refresh();  // call after changing the fields

protected:
    void OnDisable() override;
    virtual std::string_view ShaderName() const = 0;
    Engine::Material& OwnMaterial() { return *m_Material; }

private:
    RendererWrapper m_RendererWrapper;
    Engine::Held<Engine::Material> m_Material;
};

class AlphaMaskBasic : public AMaterialEffect {  // shows the image through a scrolling mask
public:
    static void Describe(Engine::TypeBuilder<AlphaMaskBasic>& type);
    void Refresh() override;
    void OnUpdate() override;

    Engine::Held<Engine::Texture> _Mask;
    float _OffsetXSpeed = 0, _OffsetYSpeed = 0;  // mask widths and heights per second
    float _OffsetX = 0, _OffsetY = 0;
    bool _BlendModeAdd = false;

protected:
    std::string_view ShaderName() const override { return "qv/AlphaMaskRepeat"; }
};

class ClipRotation : public AMaterialEffect {  // cuts the image off along a rotating line
public:
    static void Describe(Engine::TypeBuilder<ClipRotation>& type);
    void Refresh() override;
    void OnUpdate() override;

    float _RotationSpeed = 0;  // degrees per second
    float _ClipY = 0;          // distance of the line from the centre, 1: the size of the image
    float _Rotation = 0;

protected:
    std::string_view ShaderName() const override { return "qv/anim/ClipRotation"; }
};

class ParticleSea : public Core::Utilities::UpdateInEditorCore {  // a square grid of particles that moves like waves
public:
    static void Describe(Engine::TypeBuilder<ParticleSea>& type);
    void OnUpdate() override;
    void CreateParticles();  // sets the positions once, without the animation's offset and without colours
    Engine::Tween TweenPlay(bool start, float noise, float height, float duration);  // start = false: noise and height go to 0

    Engine::Ref<Engine::ParticleSystem> _ParticleSystem;
    int seaResolution = 25;  // particles per side; all of them are updated in each frame
    float spacing = 0.25f, noiseScale = 0.2f, heightScale = 3;
    Engine::ColorGradient colorGradient;
    float perlinNoiseAnimX = 0.01f, perlinNoiseAnimY = 0.01f;

protected:
    void OnStart() override { Setup(); }

private:
    void Setup();

    std::vector<Engine::Particle> particlesArray;
    int _resolution = 0;  // seaResolution at the last Setup(), or 0
};

}  // namespace Brindle::Framework::Visuals
