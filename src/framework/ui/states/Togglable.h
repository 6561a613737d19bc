#pragma once
#include <array>

#include "engine/core/Type.h"
#include "framework/ui/states/ToggleableBehaviour.h"

namespace Engine {
class Image;
class RichTextLabel;
class SceneObject;
}  // namespace Engine
namespace Orvik::Presets {
class ColorStylePreset;
class SpriteStylePreset;
}  // namespace Orvik::Presets

namespace Orvik::StateControls::Toggle {

// A scene object in a ToggleList. Each of the states on and off can set the object's visibility, the sprite of its image, and the colour of
// its image and text.
class Togglable : public virtual IToggleable {
public:
    enum class VisibilityChange : std::int32_t { Ignore = 0, Activate = 1, Deactivate = 2, Enable = 3, Disable = 4 };
    friend std::array<Engine::EnumName, 5> EnumNames(VisibilityChange) {
        return {{{"Ignore", 0}, {"Activate", 1}, {"Deactivate", 2}, {"Enable", 3}, {"Disable", 4}}};
    }
    static void Describe(Engine::TypeBuilder<Togglable>& type);

    Engine::Ref<Engine::SceneObject> Target() const { return _target; }
    void UpdateTarget(Engine::Ref<Engine::SceneObject> target);
    bool State() const override { return _state; }
    void SetState(bool state) override {
        _state = state;
        UpdateState();
    }
    void UpdateState();

    bool ChangeVisibility = false;
    VisibilityChange OnStateSet = VisibilityChange::Ignore, OffStateSet = VisibilityChange::Ignore;
    bool ChangeSprite = false;
    Engine::Ref<Presets::SpriteStylePreset> OnSprite, OffSprite;
    bool ChangeColor = false;
    Engine::Ref<Presets::ColorStylePreset> OnColor, OffColor;

private:
    void FindTargetComponents();
    bool SetVisibleState(VisibilityChange change);  // returns false if the change has hidden the target
    void UpdateSprite();
    void UpdateColor();

    Engine::Ref<Engine::SceneObject> _target;
    Engine::Ref<Engine::Image> _targetImage;
    Engine::Ref<Engine::RichTextLabel> _targetText;
    bool _state = false;
};

}  // namespace Orvik::StateControls::Toggle
