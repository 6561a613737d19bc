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

// The usual toggles. What is not set is skipped.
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

// Images and texts: their own object's, when none is set. One that is hidden keeps its sprite and colour.
class AToggleVisible : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AToggleVisible>& type);
    bool VisibleOnState = true, VisibleOffState = true;
    bool ChangeColor = false;

protected:
    template <class T> T* Show(Engine::Ref<T>& target);  // none: missing or hidden
};

class ToggleImage : public AToggleVisible {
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
class ToggleImageStyle : public AToggleVisible {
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

class ToggleText : public AToggleVisible {
public:
    static void Describe(Engine::TypeBuilder<ToggleText>& type);
    Engine::Color OnStateColor{1, 1, 1, 1}, OffStateColor{0.5f, 0.5f, 0.5f, 1};

protected:
    void UpdateState() override;

private:
    Engine::Ref<Engine::RichTextLabel> _text;
};
class ToggleTextStyle : public AToggleVisible {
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
    virtual void SetToggleableAt(int index, bool state);  // outside the list: ArgumentRangeError
    std::vector<Engine::Ref<AToggleableBehaviour>> Items;

protected:
    void UpdateState() override;
};
class ToggleItemsGroup : public ToggleItems {  // those in the range are on, the others off, whatever its own state is
public:
    static void Describe(Engine::TypeBuilder<ToggleItemsGroup>& type);
    virtual void Setup(bool state, int startIndex, int count);
    int StartIndex = 0, Count = -1;  // below 0: to the end

protected:
    void UpdateState() override;
};

class ToggleList : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleList>& type);
    std::string ToggleID;  // a note for authors
    std::vector<Togglable> Toggles;
    std::vector<Engine::Ref<AToggleableBehaviour>> ToggleableBehaviours;

protected:
    void UpdateState() override;
};

class ToggleState : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleState>& type);
    std::string Description;  // a note for authors

protected:
    void UpdateState() override;

private:
    std::vector<ObjectToggleStatePreset> _objectToggleStatePreset;
};

}  // namespace Orvik::StateControls::Toggle
