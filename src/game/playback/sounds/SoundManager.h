#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Signal.h"
#include "framework/core/ServiceBases.h"

namespace Kelmar::Sound {

// Service for the player's three mute settings. The settings are saved in AppData. Every bus that is not in _MusicBusses counts as an
// effects bus.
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
    void FadeAllExceptComics(bool isAudible);  // fades to the initial volumes if isAudible is true, otherwise to silence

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
    std::unordered_map<std::string, float> _busVolumes;  // the volume of each bus when this component woke
};

}  // namespace Kelmar::Sound
