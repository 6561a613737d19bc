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
    float LightSize = 0.25f;  // width of the light, in pictures
    float LightOnly = 0;      // 1: nothing but the light is drawn
    float LightBump = 0.18f;  // how much brighter it makes what lies below
    float Intensity = 1;
};

// A light that wanders over the picture on the same object: "this can be had". Needs a DynamicMaterial there, which lends it a material
// while it shines; between two shines the picture is drawn as always. _ShinyType follows a texture of one's own, and back.
class ShinyAnimator : public TimeAnimatorEngine {
public:
    enum class ShinyType : int { CLASSIC = 0, LEFT = 1, TOP = 2, CENTER = 3, CUSTOM = 4 };
    friend std::array<Engine::EnumName, 5> EnumNames(ShinyType) {
        return {{{"CLASSIC", 0}, {"LEFT", 1}, {"TOP", 2}, {"CENTER", 3}, {"CUSTOM", 4}}};
    }

    static void Describe(Engine::TypeBuilder<ShinyAnimator>& type);
    void Init();
    void SetAllValues();  // after its fields were changed
    void OnEnable() override;
    void UpdateProgress(float progressValue, bool turnOff) override;

    ShinyType _ShinyType = ShinyType::CLASSIC;
    Engine::Held<Engine::Texture> ShinyTexture;
    Engine::Vec2 ShinyMove{1.18f, 0};  // from beyond the left edge to beyond the right one
    Engine::ColorGradient ShinyColor;
    ShinySettings Settings;

protected:
    void OnWake() override;

private:
    void ChooseTexture();

    Engine::Ref<DynamicMaterial> m_DynamicMaterial;
    Engine::Ref<Engine::Material> _material;  // that shines
    Engine::Held<Engine::Texture> CustomTexture;
    std::string m_LastCodeWraper;
};

class ShinyShared {  // the four lights that come with it
public:
    static const ShinyShared& Instance();
    ShinyShared();
    Engine::Ref<Engine::Texture> GetTexture(ShinyAnimator::ShinyType type) const;
    bool IsInDatabase(Engine::Ref<Engine::Texture> texture) const;

    Engine::Ref<Engine::Texture> CLASSIC, LEFT, TOP, CENTER;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny
