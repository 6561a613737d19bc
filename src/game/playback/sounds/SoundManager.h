#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Signal.h"
#include "framework/core/ServiceBases.h"

namespace Kelmar::Sound {

// The player's three switches for sound. They lie in the application's data and are applied to the buses; everything that is no music
// is an effect. A service.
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
    void FadeAllExceptComics(bool newState);  // false: silence around a comic; true: as loud as when the game began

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
    std::unordered_map<std::string, float> _busVolumes;  // at the beginning
};

}  // namespace Kelmar::Sound
