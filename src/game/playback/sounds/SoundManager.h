#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Signal.h"
#include "framework/core/ServiceBases.h"

namespace Kelmar::Sound {

// Service for the player's three mute settings. They are saved with the AppData and applied to the audio buses; all buses that are not
// listed as music count as effects.
class SoundManager : public Orvik::Core::AServiceManager<SoundManager> {
public:
    static void Describe(Engine::TypeBuilder<SoundManager>& type);

    bool GetMuteAll() const;
    bool GetMuteMusic() const;
    bool GetMuteEffects() const;
    void SetMuteAll(bool muteAll);
    void SetMuteMusic(bool muteMusic);
    void SetMuteEffects(bool muteEffects);
    void RestoreSettings();
    void FadeAllExceptComics(bool newState);  // false: fades out; true: fades back to the initial volumes

    Engine::Signal<> MuteAllChangedSignal, MuteEffectsChangedSignal, MuteMusicChangedSignal;

protected:
    void OnWake() override;

private:
    using BusNames = std::vector<std::string>;
    BusNames AllNonMusicBusses() const;
    void UpdateMuteAll() const;
    void UpdateMuteMusic() const;
    void UpdateMuteSoundEffects() const;

    BusNames _MusicBusses, _ComicsBuses;
    float _FadeTime = 0.3f;
    std::unordered_map<std::string, float> _busVolumes;  // the volumes when the service woke
};

}  // namespace Kelmar::Sound
