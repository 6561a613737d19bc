#include "engine/audio/AudioManager.h"

#include "engine/audio/AudioMixer.h"
#include "engine/core/Resettable.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

AudioMixer::Bus* FindBus(std::string_view name) {
    AudioMixer* mixer = AudioMixer::Current();
    return mixer ? mixer->FindBus(name) : nullptr;
}

}  // namespace

SoundPosition SoundPosition::At(Vec3 point) {
    SoundPosition position;
    position._point = point;
    return position;
}
SoundPosition SoundPosition::Following(Ref<Transform> transform) {
    SoundPosition position;
    position._followed = transform;
    if (transform) position._point = transform->Position();
    return position;
}

void SoundVoice::Stop() {
    if (AudioMixer* mixer = AudioMixer::Current()) mixer->StopVoice(*this);
}
void SoundVoice::Seek(float seconds) {
    if (AudioMixer* mixer = AudioMixer::Current()) mixer->Seek(*this, seconds);
}
void SoundVoice::SetVolume(float volume) {
    if (AudioMixer* mixer = AudioMixer::Current()) mixer->SetVolume(*this, volume);
}
void SoundVoice::SetPitch(float pitch) {
    if (AudioMixer* mixer = AudioMixer::Current()) mixer->SetPitch(*this, pitch);
}
bool SoundVoice::IsPlaying() const {
    const AudioMixer* mixer = AudioMixer::Current();
    return mixer && mixer->IsPlaying(*this);
}

void AudioMixerSnapshot::Describe(TypeBuilder<AudioMixerSnapshot>& type) {
    type.Base<DataAsset>().Field<&AudioMixerSnapshot::_Volume>("_Volume").Field<&AudioMixerSnapshot::_LowPass>("_LowPass");
}

void AudioBus::Describe(TypeBuilder<AudioBus>& type) { type.Field<&AudioBus::_Name>("_Name").Field<&AudioBus::_Volume>("_Volume"); }

void AudioManager::Describe(TypeBuilder<AudioManager>& type) {
    type.Base<Component>()
        .Field<&AudioManager::_Buses>("_Buses")
        .Field<&AudioManager::_FullDistance>("_FullDistance")
        .Field<&AudioManager::_SilentDistance>("_SilentDistance");
}

AudioManager::AudioManager() = default;
AudioManager::~AudioManager() = default;

Signal<AudioManager&>& AudioManager::SignalWillWake() {
    static constinit Resettable<Signal<AudioManager&>> signal;
    return *signal;
}

void AudioManager::OnWake() {
    SignalWillWake().Dispatch(*this);
    _mixer = std::make_unique<AudioMixer>(*this);
}
void AudioManager::OnDestroy() { _mixer.reset(); }

void AudioManager::UpdateAll() {
    if (AudioMixer* mixer = AudioMixer::Current()) mixer->Update();
}

SoundVoice AudioManager::Play(std::string_view group, const SoundOptions& options) {
    AudioMixer* mixer = AudioMixer::Current();
    return mixer ? mixer->Play(group, options) : SoundVoice();
}
bool AudioManager::IsPlaying(std::string_view group) {
    AudioMixer* mixer = AudioMixer::Current();
    return mixer && mixer->IsPlaying(group);
}
void AudioManager::Stop(std::string_view group) {
    if (AudioMixer* mixer = AudioMixer::Current()) mixer->Stop(group);
}
std::vector<std::string> AudioManager::PlayingGroups() {
    const AudioMixer* mixer = AudioMixer::Current();
    return mixer ? mixer->PlayingGroups() : std::vector<std::string>();
}

std::vector<std::string> AudioManager::Buses() {
    std::vector<std::string> names;
    if (AudioMixer* mixer = AudioMixer::Current())
        for (const AudioMixer::Bus& bus : mixer->Buses()) names.push_back(bus.Name);
    return names;
}
float AudioManager::BusVolume(std::string_view name) {
    const AudioMixer::Bus* bus = FindBus(name);
    return bus ? bus->Volume : 0;
}
void AudioManager::FadeBus(std::string_view name, float volume, float seconds) {
    AudioMixer::Bus* bus = FindBus(name);
    if (!bus) return;
    bus->FadeFrom = bus->Volume;
    bus->FadeTo = volume;
    bus->FadeStartTime = Time::UnscaledNow();
    bus->FadeDuration = seconds;
    if (seconds <= 0) bus->Volume = volume;
}
void AudioManager::MuteBus(std::string_view name, bool mute) {
    if (AudioMixer::Bus* bus = FindBus(name)) bus->IsMuted = mute;
}
void AudioManager::MuteAll(bool mute) {
    if (AudioMixer* mixer = AudioMixer::Current()) mixer->SetMuted(mute);
}
void AudioManager::TransitionTo(Ref<AudioMixerSnapshot> snapshot, float seconds) {
    AudioMixer* mixer = AudioMixer::Current();
    if (mixer && snapshot) mixer->TransitionTo({snapshot->Volume(), snapshot->LowPass()}, seconds);
}

float AudioManager::MixerValue(std::string_view name) {
    const AudioMixer* mixer = AudioMixer::Current();
    if (!mixer) return 1;
    return name == "LowPass" ? mixer->Settings().LowPass : mixer->Settings().Volume;
}
void AudioManager::SetMixerValue(std::string_view name, float value) {
    AudioMixer* mixer = AudioMixer::Current();
    if (!mixer) return;

    AudioMixer::MixSettings settings = mixer->Settings();
    if (name == "LowPass")
        settings.LowPass = value;
    else
        settings.Volume = value;  // all other names mean the volume

    constexpr float fadeDuration = 0;
    mixer->TransitionTo(settings, fadeDuration);
}

}  // namespace Engine
