#pragma once
#include <array>
#include <string>

#include "engine/core/EnumName.h"
#include "engine/motion/AnimationCurve.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"
#include "visuals/animation/TimeAnimatorEngine.h"

namespace Brindle::Framework::Visuals::DynamicMaterial {
class DynamicMaterial;
}

namespace Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny {

struct ShinySettings {
    static void Describe(Engine::TypeBuilder<ShinySettings>& type);
    float LightSize = 0.25f;  // width of the light, 1: as wide as the image
    float LightOnly = 0;      // 1: nothing but the light is drawn
    float LightBump = 0.18f;  // how much the light brightens the image
    float Intensity = 1;
};

// Moves a light across the image on the same object, to draw attention to it. Needs a DynamicMaterial on that object, which uses a shiny
// material only while the light is visible. Setting a ShinyTexture of your own changes _ShinyType to CUSTOM; setting another _ShinyType
// changes the texture.
class ShinyAnimator : public TimeAnimatorEngine {
public:
    enum class ShinyType : int { CLASSIC = 0, LEFT = 1, TOP = 2, CENTER = 3, CUSTOM = 4 };
    friend std::array<Engine::EnumName, 5> EnumNames(ShinyType) {
        return {{{"CLASSIC", 0}, {"LEFT", 1}, {"TOP", 2}, {"CENTER", 3}, {"CUSTOM", 4}}};
    }

    static void Describe(Engine::TypeBuilder<ShinyAnimator>& type);
    void Init();
    void SetAllValues();  // call after changing the fields
    void OnEnable() override;
    void UpdateProgress(float progressValue, bool turnOff) override;

    ShinyType _ShinyType = ShinyType::CLASSIC;
    Engine::Held<Engine::Texture> ShinyTexture;
    Engine::Vec2 ShinyMove{1.18f, 0};  // start and end of the light: 1.18 is beyond the left edge, 0 beyond the right edge
    Engine::ColorGradient ShinyColor;
    ShinySettings Settings;

protected:
    void OnWake() override;

private:
    void ChooseTexture();

    Engine::Ref<DynamicMaterial> m_DynamicMaterial;
    Engine::Ref<Engine::Material> _material;  // the material that SetAllValues() has written to
    Engine::Held<Engine::Texture> CustomTexture;
    std::string m_LastCodeWraper;
};

class ShinyShared {  // the built-in light textures
public:
    static const ShinyShared& Instance();
    ShinyShared();
    Engine::Ref<Engine::Texture> GetTexture(ShinyAnimator::ShinyType type) const;
    bool IsInDatabase(Engine::Ref<Engine::Texture> texture) const;

    Engine::Ref<Engine::Texture> CLASSIC, LEFT, TOP, CENTER;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny
