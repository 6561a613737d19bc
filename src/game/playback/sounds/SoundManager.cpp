#include "game/playback/sounds/SoundManager.h"

#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"

using namespace Engine;
using Kelmar::Data::SaveData;

namespace Kelmar::Sound {
namespace {

bool Contains(const std::vector<std::string>& names, const std::string& name) {
    return std::find(names.begin(), names.end(), name) != names.end();
}
void MuteBuses(const std::vector<std::string>& buses, bool mute) {
    for (const std::string& bus : buses) AudioManager::MuteBus(bus, mute);
}

}  // namespace

void SoundManager::Describe(TypeBuilder<SoundManager>& type) {
    type.Base<AServiceManager>()
        .Field<&SoundManager::_MusicBusses>("_MusicBusses")
        .Field<&SoundManager::_ComicsBuses>("_ComicsBuses")
        .Field<&SoundManager::_FadeTime>("_FadeTime");
}
void SoundManager::OnWake() {
    AServiceManager::OnWake();
    SaveData::DoWhenLoaded({this, &SoundManager::RestoreSettings});
    for (const std::string& bus : AudioManager::Buses()) _busVolumes[bus] = AudioManager::BusVolume(bus);
}
void SoundManager::RestoreSettings() {
    UpdateMuteAll();
    UpdateMuteMusic();
    UpdateMuteSoundEffects();
}

bool SoundManager::GetMuteAll() const { return SaveData::AppData().MuteAll(); }
bool SoundManager::GetMuteMusic() const { return SaveData::AppData().MuteMusic(); }
bool SoundManager::GetMuteEffects() const { return SaveData::AppData().MuteEffects(); }
void SoundManager::SetMuteAll(bool muteAll) {
    SaveData::AppData().SetMuteAll(muteAll);
    UpdateMuteAll();
    MuteAllChangedSignal.Dispatch();
}
void SoundManager::SetMuteMusic(bool muteMusic) {
    SaveData::AppData().SetMuteMusic(muteMusic);
    UpdateMuteMusic();
    MuteMusicChangedSignal.Dispatch();
}
void SoundManager::SetMuteEffects(bool muteEffects) {
    SaveData::AppData().SetMuteEffects(muteEffects);
    UpdateMuteSoundEffects();
    MuteEffectsChangedSignal.Dispatch();
}
void SoundManager::UpdateMuteAll() const { AudioManager::MuteAll(GetMuteAll()); }
void SoundManager::UpdateMuteMusic() const { MuteBuses(_MusicBusses, GetMuteMusic()); }
void SoundManager::UpdateMuteSoundEffects() const { MuteBuses(AllNonMusicBusses(), GetMuteEffects()); }
SoundManager::BusNames SoundManager::AllNonMusicBusses() const {
    BusNames buses = AudioManager::Buses();
    std::erase_if(buses, [this](const std::string& bus) { return Contains(_MusicBusses, bus); });
    return buses;
}

void SoundManager::FadeAllExceptComics(bool isAudible) {
    for (const auto& [bus, initialVolume] : _busVolumes)
        if (!Contains(_ComicsBuses, bus)) AudioManager::FadeBus(bus, isAudible ? initialVolume : 0, _FadeTime);
}

}  // namespace Kelmar::Sound
