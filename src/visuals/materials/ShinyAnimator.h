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
    float LightSize = 0.25f;  // width of the light, as a fraction of the image's width
    float LightOnly = 0;      // how much the image is hidden where no light falls, from 0 to 1
    float LightBump = 0.18f;  // brightness that the light adds to the colours of the image
    float Intensity = 1;      // opacity of the light; 0 makes the light invisible
};

// Moves a light across the image on the same object. The object needs a DynamicMaterial. To change the shape of the light, set _ShinyType.
// For your own texture, set _ShinyType to CUSTOM, and set ShinyTexture. Then call SetAllValues().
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
    Engine::StrongRef<Engine::Texture> ShinyTexture;
    // Position of the light at the start and at the end: 1.18 is outside the left edge of the image, 0 is outside the right edge.
    Engine::Vec2 ShinyMove{1.18f, 0};
    Engine::ColorGradient ShinyColor;
    ShinySettings Settings;

protected:
    void OnWake() override;

private:
    void MatchTypeAndTexture();
    void SetAllValuesIfRendererChanged();
    void ShowLight(float progress);
    void MoveLight(float progress);

    Engine::Ref<DynamicMaterial> m_DynamicMaterial;
    Engine::Ref<Engine::Material> _material;           // the material that SetAllValues() has written to
    Engine::StrongRef<Engine::Texture> CustomTexture;  // the texture for ShinyType::CUSTOM
    std::string m_LastCodeWraper;                      // GetHasCodeWraper() of the renderer at the last update
};

// The built-in light textures.
class ShinyShared {
public:
    static const ShinyShared& Instance();
    ShinyShared();
    Engine::Ref<Engine::Texture> GetTexture(ShinyAnimator::ShinyType type) const;
    bool IsInDatabase(Engine::Ref<Engine::Texture> texture) const;

    Engine::Ref<Engine::Texture> CLASSIC, LEFT, TOP, CENTER;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny
