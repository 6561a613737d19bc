#pragma once
#include <string_view>
#include <vector>

#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"
#include "engine/render/Material.h"
#include "engine/render/ParticleSystem.h"
#include "visuals/core/FastUpdate.h"
#include "visuals/materials/RendererWrapper.h"

// Small effects that stand on an object with a picture, or with particles, and need no code.
namespace Brindle::Framework::Visuals {

// Draws the picture with a material of its own while enabled, and with the shared plain one afterwards.
class AOwnLook : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<AOwnLook>& type);
    void OnEnable() override;
    virtual void Refresh();  // after its fields were changed

protected:
    void OnDisable() override;
    virtual std::string_view ShaderName() const = 0;
    Engine::Material& Look() { return *m_Material; }

private:
    RendererWrapper m_RendererWrapper;
    Engine::Held<Engine::Material> m_Material;
};

class AlphaMaskBasic : public AOwnLook {  // seen through a mask that scrolls over it
public:
    static void Describe(Engine::TypeBuilder<AlphaMaskBasic>& type);
    void Refresh() override;
    void OnUpdate() override;

    Engine::Held<Engine::Texture> _Mask;
    float _OffsetXSpeed = 0, _OffsetYSpeed = 0;  // masks a second
    float _OffsetX = 0, _OffsetY = 0;
    bool _BlendModeAdd = false;

protected:
    std::string_view ShaderName() const override { return "qv/AlphaMaskRepeat"; }
};

class ClipRotation : public AOwnLook {  // cut off along a line that turns
public:
    static void Describe(Engine::TypeBuilder<ClipRotation>& type);
    void Refresh() override;
    void OnUpdate() override;

    float _RotationSpeed = 0;  // degrees a second
    float _ClipY = 0;          // from the middle to the line, in pictures
    float _Rotation = 0;

protected:
    std::string_view ShaderName() const override { return "qv/anim/ClipRotation"; }
};

class ParticleSea : public Core::Utilities::UpdateInEditorCore {  // a square of particles that rolls like water
public:
    static void Describe(Engine::TypeBuilder<ParticleSea>& type);
    void OnUpdate() override;
    void CreateParticles();                                                          // lies still, without colours
    Engine::Tween TweenPlay(bool start, float noise, float height, float duration);  // false: it goes flat

    Engine::Ref<Engine::ParticleSystem> _ParticleSystem;
    int seaResolution = 25;  // particles a side; all are written anew in each frame
    float spacing = 0.25f, noiseScale = 0.2f, heightScale = 3;
    Engine::ColorGradient colorGradient;
    float perlinNoiseAnimX = 0.01f, perlinNoiseAnimY = 0.01f;

protected:
    void OnStart() override { Setup(); }

private:
    void Setup();

    std::vector<Engine::Particle> particlesArray;
    int _resolution = 0;  // of the buffer; 0: not set up
};

}  // namespace Brindle::Framework::Visuals
