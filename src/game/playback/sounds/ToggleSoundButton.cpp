#include "game/playback/sounds/ToggleSoundButton.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "game/playback/sounds/SoundManager.h"

using namespace Engine;

namespace Kelmar::Sound {

void ToggleSoundButton::Describe(TypeBuilder<ToggleSoundButton>& type) {
    type.Base<Component>().Field<&ToggleSoundButton::_SoundToggle>("_SoundToggle").Field<&ToggleSoundButton::_MuteOption>("_MuteOption");
}
void ToggleSoundButton::OnWake() {
    _button = Get<Button>();
    _soundManager = Orvik::Core::AGame::Service<SoundManager>();
}
void ToggleSoundButton::OnEnable() {
    if (!_soundManager) return;
    _soundManager->MuteAllChangedSignal.AddListener({this, &ToggleSoundButton::OnMuteAllChanged});
    _soundManager->MuteMusicChangedSignal.AddListener({this, &ToggleSoundButton::OnMuteMusicChanged});
    _soundManager->MuteEffectsChangedSignal.AddListener({this, &ToggleSoundButton::OnMuteEffectsChanged});
    _button->SignalClicked().AddListener({this, &ToggleSoundButton::OnClicked});
    OnMuteAllChanged();
}
void ToggleSoundButton::OnDisable() {
    if (_button) _button->SignalClicked().RemoveListener({this, &ToggleSoundButton::OnClicked});
    if (!_soundManager) return;
    _soundManager->MuteAllChangedSignal.RemoveListener({this, &ToggleSoundButton::OnMuteAllChanged});
    _soundManager->MuteMusicChangedSignal.RemoveListener({this, &ToggleSoundButton::OnMuteMusicChanged});
    _soundManager->MuteEffectsChangedSignal.RemoveListener({this, &ToggleSoundButton::OnMuteEffectsChanged});
}

bool ToggleSoundButton::IsMuted() const {
    switch (_MuteOption) {
        case MuteOptions::MuteAll:
            return _soundManager->GetMuteAll();
        case MuteOptions::MuteMusic:
            return _soundManager->GetMuteMusic();
        case MuteOptions::MuteEffects:
            return _soundManager->GetMuteEffects();
    }
    throw ArgumentError("_MuteOption", "out of range");
}
void ToggleSoundButton::OnClicked() {
    const bool mute = !IsMuted();
    if (_MuteOption == MuteOptions::MuteAll) _soundManager->SetMuteAll(mute);
    if (_MuteOption == MuteOptions::MuteMusic) _soundManager->SetMuteMusic(mute);
    if (_MuteOption == MuteOptions::MuteEffects) _soundManager->SetMuteEffects(mute);
}
void ToggleSoundButton::OnMuteAllChanged() {
    const bool isAudible = !_soundManager->GetMuteAll() && !IsMuted();
    _SoundToggle->SetState(isAudible);
}
void ToggleSoundButton::OnMuteMusicChanged() {
    if (_MuteOption == MuteOptions::MuteMusic) _SoundToggle->SetState(!IsMuted());
}
void ToggleSoundButton::OnMuteEffectsChanged() {
    if (_MuteOption == MuteOptions::MuteEffects) _SoundToggle->SetState(!IsMuted());
}

}  // namespace Kelmar::Sound
