#pragma once
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"
#include "framework/ui/states/Togglable.h"
#include "framework/ui/states/ToggleableBehaviour.h"

namespace Engine {
class Animator;
class Image;
class RichTextLabel;
class SceneObject;
class Sprite;
}  // namespace Engine

// Toggles for common kinds of targets. Targets that are null are skipped.
namespace Orvik::StateControls::Toggle {

class ToggleAnimator : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleAnimator>& type);
    void SetState(bool state) override;
    Engine::Ref<Engine::Animator> TargetAnimator;
    bool RestartAnimWhenTurnedOn = false;
    std::string StateName;

protected:
    void UpdateState() override;
};

class ToggleBehaviour : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleBehaviour>& type);
    Engine::Ref<Component> TargetBehaviour;

protected:
    void UpdateState() override;
};

class ToggleSceneObject : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleSceneObject>& type);
    Engine::Ref<Engine::SceneObject> OnSceneObject, OffSceneObject;

protected:
    void UpdateState() override;
};

// Base class of the toggles for images and texts. The target defaults to the image or text on the same scene object. While the target is
// hidden, its sprite and colour are not changed.
class AToggleWithVisibility : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AToggleWithVisibility>& type);
    bool VisibleOnState = true, VisibleOffState = true;
    bool ChangeColor = false;

protected:
    // Shows or hides the target, depending on the state. Returns null if the target is missing or hidden.
    template <class T> T* ApplyVisibility(Engine::Ref<T>& target);
};

class ToggleImage : public AToggleWithVisibility {
public:
    static void Describe(Engine::TypeBuilder<ToggleImage>& type);
    bool ChangeSprite = false;
    Engine::Ref<Engine::Sprite> OnSprite, OffSprite;
    Engine::Color OnStateColor{1, 1, 1, 1}, OffStateColor{0.5f, 0.5f, 0.5f, 1};

protected:
    void UpdateState() override;

private:
    Engine::Ref<Engine::Image> _image;
};
class ToggleImageStyle : public AToggleWithVisibility {
public:
    static void Describe(Engine::TypeBuilder<ToggleImageStyle>& type);
    bool ChangeSprite = false;
    Engine::Ref<Presets::SpriteStylePreset> OnSprite, OffSprite;
    Engine::Ref<Presets::ColorStylePreset> OnColor, OffColor;

protected:
    void UpdateState() override;

private:
    Engine::Ref<Engine::Image> _image;
};

class ToggleText : public AToggleWithVisibility {
public:
    static void Describe(Engine::TypeBuilder<ToggleText>& type);
    Engine::Color OnStateColor{1, 1, 1, 1}, OffStateColor{0.5f, 0.5f, 0.5f, 1};

protected:
    void UpdateState() override;

private:
    Engine::Ref<Engine::RichTextLabel> _text;
};
class ToggleTextStyle : public AToggleWithVisibility {
public:
    static void Describe(Engine::TypeBuilder<ToggleTextStyle>& type);
    Engine::Ref<Presets::ColorStylePreset> OnColor, OffColor;

protected:
    void UpdateState() override;

private:
    Engine::Ref<Engine::RichTextLabel> _text;
};

class ToggleItems : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleItems>& type);
    virtual void SetToggleableAt(int index, bool state);  // throws ArgumentRangeError if the index is invalid
    std::vector<Engine::Ref<AToggleableBehaviour>> Items;

protected:
    void UpdateState() override;
};
// Switches the items in a range on and all other items off. The state of the group itself has no effect on the items.
class ToggleItemsGroup : public ToggleItems {
public:
    static void Describe(Engine::TypeBuilder<ToggleItemsGroup>& type);
    virtual void Setup(bool state, int startIndex, int count);
    int StartIndex = 0, Count = -1;  // the range of items that are on; with a negative Count, the range ends at the last item

protected:
    void UpdateState() override;
};

class ToggleList : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleList>& type);
    std::string ToggleID;  // a label for people who edit the content
    std::vector<Togglable> Toggles;
    std::vector<Engine::Ref<AToggleableBehaviour>> ToggleableBehaviours;

protected:
    void UpdateState() override;
};

class ToggleState : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleState>& type);
    std::string Description;  // a label for people who edit the content

protected:
    void UpdateState() override;

private:
    std::vector<ObjectToggleStatePreset> _objectToggleStatePreset;
};

}  // namespace Orvik::StateControls::Toggle
