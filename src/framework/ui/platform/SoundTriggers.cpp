#include "framework/ui/platform/SoundTriggers.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Text.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"

using namespace Engine;

namespace Orvik::Sounds {

void PlaySoundGroup::Describe(TypeBuilder<PlaySoundGroup>& type) {
    type.Base<Component>()
        .Field<&PlaySoundGroup::GroupName>("GroupName")
        .Field<&PlaySoundGroup::VariationType>("VariationType")
        .Field<&PlaySoundGroup::VariationName>("VariationName")
        .Field<&PlaySoundGroup::Volume>("Volume")
        .Field<&PlaySoundGroup::Pitch>("Pitch")
        .Field<&PlaySoundGroup::Delay>("Delay")
        .Callable<&PlaySoundGroup::PlaySoundAndForget>("PlaySoundAndForget");
}
void PlaySoundGroup::PlaySoundAndForget() { PlaySound(); }
SoundVoice PlaySoundGroup::PlaySound() {
    SoundOptions options{.Volume = Volume, .Pitch = Pitch, .Delay = Delay};
    if (VariationType == SoundVariationType::PlaySpecific) options.Variation = VariationName;
    return AudioManager::Play(GroupName, options);
}

void ButtonSound::Describe(TypeBuilder<ButtonSound>& type) { type.Base<PlaySoundGroup>(); }
void ButtonSound::OnWake() {
    if (auto* button = Get<Button>()) button->SignalClicked().AddListener({this, &ButtonSound::OnClicked});
}
void ButtonSound::OnClicked() {
    // The sound must play even if the click has deactivated this object, so do not use IsActiveAndEnabled().
    if (IsEnabled()) PlaySoundAndForget();
}

void AnimatorTriggerSounds::SoundPreset::Describe(TypeBuilder<SoundPreset>& type) {
    type.Field<&SoundPreset::GroupName>("GroupName")
        .Field<&SoundPreset::VariationName>("VariationName")
        .Field<&SoundPreset::Volume>("Volume")
        .Field<&SoundPreset::OverridePitch>("OverridePitch")
        .Field<&SoundPreset::Pitch>("Pitch");
}
void AnimatorTriggerSounds::Describe(TypeBuilder<AnimatorTriggerSounds>& type) {
    type.Base<Component>()
        .Field<&AnimatorTriggerSounds::Sounds>("Sounds")
        .Callable<static_cast<void (AnimatorTriggerSounds::*)(int)>(&AnimatorTriggerSounds::PlaySound)>("PlaySound")
        .Callable<&AnimatorTriggerSounds::PlaySpecificSound>("PlaySpecificSound");
}
void AnimatorTriggerSounds::PlaySound(int index) {
    if (index >= 0 && index < static_cast<int>(Sounds.size())) PlaySound(Sounds[index]);
}
void AnimatorTriggerSounds::PlaySound(const SoundPreset& preset) {
    SoundOptions options{.Volume = preset.Volume};
    if (preset.OverridePitch) options.Pitch = preset.Pitch;
    if (!Text::IsBlank(preset.VariationName)) options.Variation = preset.VariationName;
    AudioManager::Play(preset.GroupName, options);
}
void AnimatorTriggerSounds::PlaySpecificSound(const std::string& groupName) { AudioManager::Play(groupName); }

void PlaySoundOnCollision::Describe(TypeBuilder<PlaySoundOnCollision>& type) {
    type.Base<Component>().Field<&PlaySoundOnCollision::GroupName>("GroupName");
}
void PlaySoundOnCollision::OnCollisionBegan(const Collision& collision) {
    if (!Filter(collision)) return;
    AudioManager::Play(GroupName, {.Position = SoundPosition::At(collision.Point)});
    TriggerEvent();
}

}  // namespace Orvik::Sounds
