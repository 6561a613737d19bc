#include "framework/ui/states/Toggles.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/motion/Animator.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "framework/core/StylePresets.h"

using namespace Engine;

namespace Orvik::StateControls::Toggle {

void ToggleAnimator::Describe(TypeBuilder<ToggleAnimator>& type) {
    type.Base<AToggleableBehaviour>()
        .Field<&ToggleAnimator::TargetAnimator>("TargetAnimator")
        .Field<&ToggleAnimator::RestartAnimWhenTurnedOn>("RestartAnimWhenTurnedOn")
        .Field<&ToggleAnimator::StateName>("StateName");
}
void ToggleAnimator::SetState(bool state) {
    const bool isTurnedOn = !_state && state;
    const bool mustRestart = isTurnedOn && RestartAnimWhenTurnedOn;
    AToggleableBehaviour::SetState(state);
    if (mustRestart && TargetAnimator) TargetAnimator->Play(StateName);
}
void ToggleAnimator::UpdateState() {
    if (TargetAnimator) TargetAnimator->SetEnabled(_state);
}

void ToggleBehaviour::Describe(TypeBuilder<ToggleBehaviour>& type) {
    type.Base<AToggleableBehaviour>().Field<&ToggleBehaviour::TargetBehaviour>("TargetBehaviour");
}
void ToggleBehaviour::UpdateState() {
    if (TargetBehaviour) TargetBehaviour->SetEnabled(_state);
}

void ToggleSceneObject::Describe(TypeBuilder<ToggleSceneObject>& type) {
    type.Base<AToggleableBehaviour>()
        .Field<&ToggleSceneObject::OnSceneObject>("OnSceneObject")
        .Field<&ToggleSceneObject::OffSceneObject>("OffSceneObject");
}
void ToggleSceneObject::UpdateState() {
    if (OnSceneObject) OnSceneObject->SetActive(_state);
    if (OffSceneObject) OffSceneObject->SetActive(!_state);
}

// ---- Images and texts

void AToggleWithVisibility::Describe(TypeBuilder<AToggleWithVisibility>& type) {
    type.Base<AToggleableBehaviour>()
        .Field<&AToggleWithVisibility::VisibleOnState>("VisibleOnState")
        .Field<&AToggleWithVisibility::VisibleOffState>("VisibleOffState")
        .Field<&AToggleWithVisibility::ChangeColor>("ChangeColor");
}
template <class T> T* AToggleWithVisibility::ApplyVisibility(Ref<T>& target) {
    if (!target) target = Get<T>();
    if (!target) return nullptr;
    const bool isVisible = _state ? VisibleOnState : VisibleOffState;
    target->SetEnabled(isVisible);
    return isVisible ? target.Get() : nullptr;
}

void ToggleImage::Describe(TypeBuilder<ToggleImage>& type) {
    type.Base<AToggleWithVisibility>()
        .Field<&ToggleImage::ChangeSprite>("ChangeSprite")
        .Field<&ToggleImage::OnSprite>("OnSprite")
        .Field<&ToggleImage::OffSprite>("OffSprite")
        .Field<&ToggleImage::OnStateColor>("OnStateColor")
        .Field<&ToggleImage::OffStateColor>("OffStateColor")
        .Field<&ToggleImage::_image>("_image");
}
void ToggleImage::UpdateState() {
    Image* image = ApplyVisibility(_image);
    if (!image) return;
    if (ChangeSprite) image->SetSprite(_state ? OnSprite : OffSprite);
    if (ChangeColor) image->SetColor(_state ? OnStateColor : OffStateColor);
}

void ToggleImageStyle::Describe(TypeBuilder<ToggleImageStyle>& type) {
    type.Base<AToggleWithVisibility>()
        .Field<&ToggleImageStyle::ChangeSprite>("ChangeSprite")
        .Field<&ToggleImageStyle::OnSprite>("OnSprite")
        .Field<&ToggleImageStyle::OffSprite>("OffSprite")
        .Field<&ToggleImageStyle::OnColor>("OnColor")
        .Field<&ToggleImageStyle::OffColor>("OffColor")
        .Field<&ToggleImageStyle::_image>("_image");
}
void ToggleImageStyle::UpdateState() {
    Image* image = ApplyVisibility(_image);
    if (!image) return;
    const auto& spriteStyle = _state ? OnSprite : OffSprite;
    if (ChangeSprite && spriteStyle) image->SetSprite(spriteStyle->Sprite);
    const auto& colorStyle = _state ? OnColor : OffColor;
    if (ChangeColor && colorStyle) image->SetColor(colorStyle->Color);
}

void ToggleText::Describe(TypeBuilder<ToggleText>& type) {
    type.Base<AToggleWithVisibility>()
        .Field<&ToggleText::OnStateColor>("OnStateColor")
        .Field<&ToggleText::OffStateColor>("OffStateColor")
        .Field<&ToggleText::_text>("_text");
}
void ToggleText::UpdateState() {
    RichTextLabel* text = ApplyVisibility(_text);
    if (text && ChangeColor) text->SetColor(_state ? OnStateColor : OffStateColor);
}

void ToggleTextStyle::Describe(TypeBuilder<ToggleTextStyle>& type) {
    type.Base<AToggleWithVisibility>()
        .Field<&ToggleTextStyle::OnColor>("OnColor")
        .Field<&ToggleTextStyle::OffColor>("OffColor")
        .Field<&ToggleTextStyle::_text>("_text");
}
void ToggleTextStyle::UpdateState() {
    RichTextLabel* text = ApplyVisibility(_text);
    const auto& colorStyle = _state ? OnColor : OffColor;
    if (text && ChangeColor && colorStyle) text->SetColor(colorStyle->Color);
}

// ---- Toggles with several targets

void ToggleItems::Describe(TypeBuilder<ToggleItems>& type) { type.Base<AToggleableBehaviour>().Field<&ToggleItems::Items>("Items"); }
void ToggleItems::SetToggleableAt(int index, bool state) {
    if (index < 0 || index >= static_cast<int>(Items.size())) throw ArgumentRangeError("index", index);
    if (Items[index]) Items[index]->SetState(state);
}
void ToggleItems::UpdateState() {
    for (int i = 0; i < static_cast<int>(Items.size()); ++i) SetToggleableAt(i, _state);
}

void ToggleItemsGroup::Describe(TypeBuilder<ToggleItemsGroup>& type) {
    type.Base<ToggleItems>().Field<&ToggleItemsGroup::StartIndex>("StartIndex").Field<&ToggleItemsGroup::Count>("Count");
}
void ToggleItemsGroup::Setup(bool state, int startIndex, int count) {
    StartIndex = startIndex;
    Count = count;
    SetState(state);
}
void ToggleItemsGroup::UpdateState() {
    const int itemCount = static_cast<int>(Items.size());
    const int rangeEnd = Count < 0 ? itemCount : StartIndex + Count;
    // If the range ends beyond the last item, the loop does so, too. SetToggleableAt() then throws an error.
    for (int i = 0; i < std::max(rangeEnd, itemCount); ++i) {
        const bool isInRange = StartIndex <= i && i < rangeEnd;
        SetToggleableAt(i, isInRange);
    }
}

void ToggleList::Describe(TypeBuilder<ToggleList>& type) {
    type.Base<AToggleableBehaviour>()
        .Field<&ToggleList::ToggleID>("ToggleID")
        .Field<&ToggleList::Toggles>("Toggles")
        .Field<&ToggleList::ToggleableBehaviours>("ToggleableBehaviours");
}
void ToggleList::UpdateState() {
    for (Togglable& toggle : Toggles) toggle.SetState(_state);
    for (const Ref<AToggleableBehaviour>& behaviour : ToggleableBehaviours)
        if (behaviour) behaviour->SetState(_state);
}

void ToggleState::Describe(TypeBuilder<ToggleState>& type) {
    type.Base<AToggleableBehaviour>()
        .Field<&ToggleState::Description>("Description")
        .Field<&ToggleState::_objectToggleStatePreset>("_objectToggleStatePreset");
}
void ToggleState::UpdateState() {
    for (ObjectToggleStatePreset& preset : _objectToggleStatePreset) preset.SetState(_state);
}

}  // namespace Orvik::StateControls::Toggle
