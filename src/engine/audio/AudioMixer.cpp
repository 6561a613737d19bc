#include "engine/audio/AudioMixer.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/Time.h"
#include "engine/platform/Application.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

struct GlobalState {
    AudioMixer* CurrentMixer = nullptr;
};
GlobalState& Global() {
    static constinit Resettable<GlobalState> state;
    return *state;
}

float FadeProgress(double elapsed, double duration) { return elapsed < duration ? static_cast<float>(elapsed / duration) : 1; }

}  // namespace

AudioMixer* AudioMixer::Current() { return Global().CurrentMixer; }

AudioMixer::AudioMixer(AudioManager& manager) : _manager(manager), _device(AudioDevice::Instance()), _lastUpdateTime(Time::UnscaledNow()) {
    _device.Open();
    for (const AudioBus& settings : manager._Buses)
        _buses.push_back({.Name = settings._Name, .Volume = settings._Volume, .FadeFrom = settings._Volume, .FadeTo = settings._Volume});

    // The children of the manager's object are the sound groups.
    for (const Transform& child : manager.GetTransform().Children())
        if (auto* group = child.Get<SoundGroup>()) AddGroup(*group);

    Application::SignalPaused().AddListener({&manager, [](bool paused) { AudioDevice::Instance().SetPaused(paused); }});
    Global().CurrentMixer = this;
}

AudioMixer::~AudioMixer() {
    for (int i = 0; i < AudioDevice::SourceCount; ++i) Release(i);
    if (Global().CurrentMixer == this) Global().CurrentMixer = nullptr;
}

void AudioMixer::AddGroup(SoundGroup& group) {
    const Bus* bus = FindBus(group.Bus());
    const int busIndex = bus ? static_cast<int>(bus - _buses.data()) : -1;
    const bool isNew = _groups.try_emplace(group.Name(), GroupEntry{&group, busIndex}).second;
    if (!isNew) Log::Error("There are two sound groups '" + group.Name() + "'; only the first one is used", &group);
}

void AudioMixer::WarnUnknown(std::string_view what, std::string_view name) {
    if (_reportedNames.find(name) != _reportedNames.end()) return;
    _reportedNames.emplace(name);
    Log::Warning("There is no " + std::string(what) + " '" + std::string(name) + "'", &_manager);
}

AudioMixer::GroupEntry* AudioMixer::FindGroup(std::string_view name) {
    const auto found = _groups.find(name);
    if (found != _groups.end() && found->second.Group) return &found->second;
    if (!name.empty()) WarnUnknown("sound group", name);
    return nullptr;
}

AudioMixer::Bus* AudioMixer::FindBus(std::string_view name) {
    for (Bus& bus : _buses)
        if (bus.Name == name) return &bus;
    WarnUnknown("bus", name);
    return nullptr;
}

// ---- Voices

const SoundVariation* AudioMixer::ChooseVariation(const SoundGroup& group, std::string_view name) {
    // Without a name, choose a random variation.
    const std::vector<SoundVariation>& variations = group.Variations();
    if (name.empty()) {
        if (variations.empty()) return nullptr;
        return &variations[_random.Range(0, static_cast<int>(variations.size()))];
    }

    for (const SoundVariation& variation : variations)
        if (variation._Name == name) return &variation;
    WarnUnknown("variation", name);
    return nullptr;
}

// Returns the index of a voice for a new sound, or -1 if all voices play looping sounds.
int AudioMixer::AcquireVoice() {
    int oldest = -1;
    for (int i = 0; i < AudioDevice::SourceCount; ++i) {
        const Voice& voice = _voices[i];
        const bool isFree = voice.Id == 0;
        if (isFree) return i;

        // Looping sounds, such as music, are never stopped for a new sound.
        const bool loops = voice.Group && voice.Group->Loops();
        if (loops) continue;
        if (oldest < 0 || voice.Id < _voices[oldest].Id) oldest = i;
    }

    // No voice is free, so stop the oldest sound.
    if (oldest >= 0) Release(oldest);
    return oldest;
}

SoundVoice AudioMixer::Play(std::string_view name, const SoundOptions& options) {
    if (!_device.IsOpen()) return {};

    const GroupEntry* entry = FindGroup(name);
    if (!entry) return {};
    const SoundVariation* variation = ChooseVariation(*entry->Group, options.Variation);
    if (!variation || !variation->_Clip) return {};
    const int index = AcquireVoice();
    if (index < 0) return {};

    // The voice is only prepared here. Update() starts the sound.
    PrepareVoice(_voices[index], *entry, *variation, options);
    SoundVoice handle;
    handle._id = _voices[index].Id;
    return handle;
}

void AudioMixer::PrepareVoice(Voice& voice, const GroupEntry& entry, const SoundVariation& variation, const SoundOptions& options) {
    voice.Id = ++_lastId;
    voice.Group = entry.Group;
    voice.Clip = variation._Clip.Get();
    voice.BusIndex = entry.BusIndex;
    voice.Volume = options.Volume * variation._Volume;
    voice.VariationPitch = variation._Pitch;
    voice.Pitch = options.Pitch;
    voice.StartTime = Time::UnscaledNow() + options.Delay;
    voice.Position = options.Position;
}

void AudioMixer::Start(int index) {
    Voice& voice = _voices[index];
    voice.HasStarted = true;
    _device.Start(index, *voice.Clip, voice.Group->Loops());
    if (voice.StartOffset > 0) _device.Seek(index, voice.StartOffset);
}

void AudioMixer::Release(int index) {
    if (_voices[index].Id == 0) return;
    if (_voices[index].HasStarted && _device.IsOpen()) _device.Stop(index);
    _voices[index] = Voice();
}

template <class Act> void AudioMixer::ForEachVoice(std::string_view name, Act act) {
    const GroupEntry* entry = FindGroup(name);
    if (!entry) return;
    for (int i = 0; i < AudioDevice::SourceCount; ++i)
        if (_voices[i].Id != 0 && _voices[i].Group == entry->Group) act(i);
}

bool AudioMixer::IsPlaying(std::string_view name) {
    bool isPlaying = false;
    ForEachVoice(name, [&](int) { isPlaying = true; });
    return isPlaying;
}
void AudioMixer::Stop(std::string_view name) {
    ForEachVoice(name, [this](int index) { Release(index); });
}
std::vector<std::string> AudioMixer::PlayingGroups() const {
    std::vector<std::string> groups;
    for (const Voice& voice : _voices)
        if (voice.Id != 0 && voice.Group) groups.push_back(voice.Group->GetSceneObject().Name());
    return groups;
}

int AudioMixer::IndexOf(SoundVoice handle) const {
    const bool isEmptyHandle = handle._id == 0;
    if (isEmptyHandle) return -1;
    for (int i = 0; i < AudioDevice::SourceCount; ++i)
        if (_voices[i].Id == handle._id) return i;
    return -1;
}
bool AudioMixer::IsPlaying(SoundVoice handle) const { return IndexOf(handle) >= 0; }
void AudioMixer::StopVoice(SoundVoice handle) {
    const int index = IndexOf(handle);
    if (index >= 0) Release(index);
}

void AudioMixer::Seek(SoundVoice handle, float seconds) {
    const int index = IndexOf(handle);
    if (index < 0) return;  // the sound has ended

    Voice& voice = _voices[index];
    if (seconds >= voice.Clip->Length())
        Release(index);
    else if (voice.HasStarted)
        _device.Seek(index, std::max(seconds, 0.f));
    else
        voice.StartOffset = seconds;  // the sound has not started yet; Start() will use this offset
}

void AudioMixer::SetVolume(SoundVoice handle, float volume) {
    const int index = IndexOf(handle);
    if (index >= 0) _voices[index].VolumeFactor = volume;
}
void AudioMixer::SetPitch(SoundVoice handle, float pitch) {
    const int index = IndexOf(handle);
    if (index >= 0) _voices[index].PitchFactor = pitch;
}

// ---- Frame

void AudioMixer::TransitionTo(MixSettings settings, float seconds) {
    _transitionFrom = _settings;
    _transitionTo = settings;
    _transitionStartTime = Time::UnscaledNow();
    _transitionDuration = seconds;
    if (seconds <= 0) _settings = settings;
}

void AudioMixer::UpdateBusFades(double now) {
    for (Bus& bus : _buses) {
        const bool isFading = bus.Volume != bus.FadeTo;
        if (!isFading) continue;
        const float progress = FadeProgress(now - bus.FadeStartTime, bus.FadeDuration);
        bus.Volume = Math::Lerp(bus.FadeFrom, bus.FadeTo, progress);
    }
}

// Updates the volume and the low-pass filter of the whole mix.
void AudioMixer::UpdateMixTransition(double now) {
    const bool isInTransition = _settings.Volume != _transitionTo.Volume || _settings.LowPass != _transitionTo.LowPass;
    if (!isInTransition) return;
    const float progress = FadeProgress(now - _transitionStartTime, _transitionDuration);
    _settings.Volume = Math::Lerp(_transitionFrom.Volume, _transitionTo.Volume, progress);
    _settings.LowPass = Math::Lerp(_transitionFrom.LowPass, _transitionTo.LowPass, progress);
}

void AudioMixer::UpdateLowPass() {
    if (_appliedLowPass == _settings.LowPass) return;
    _appliedLowPass = _settings.LowPass;
    _device.SetLowPass(_settings.LowPass);
}

void AudioMixer::ReplaceLostDevice(double now) {
    // Check regularly whether the sound card was lost.
    constexpr double secondsBetweenChecks = 2;
    if (now < _nextDeviceCheck) return;
    _nextDeviceCheck = now + secondsBetweenChecks;
    if (!_device.TryReplaceLostDevice()) return;

    // All sources have stopped. Let Update() start the looping sounds again.
    for (Voice& voice : _voices)
        if (voice.Group && voice.Group->Loops()) voice.HasStarted = false;
    _appliedLowPass.reset();  // lets UpdateLowPass() set the filter again
}

AudioMixer::Listener AudioMixer::FindListener() {
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return {};
    return {.Exists = true, .Position = camera->GetTransform().Position(), .Right = camera->GetTransform().Right()};
}

void AudioMixer::Update() {
    const double now = Time::UnscaledNow();
    const double seconds = now - _lastUpdateTime;
    _lastUpdateTime = now;

    ReplaceLostDevice(now);
    if (!_device.IsOpen()) return;

    // All changes before EndFrame() become audible together.
    _device.BeginFrame();
    UpdateBusFades(now);
    UpdateMixTransition(now);
    UpdateLowPass();
    const Listener listener = FindListener();

    for (int i = 0; i < AudioDevice::SourceCount; ++i) UpdateVoice(i, now, listener);
    _device.EndFrame(seconds);
}

void AudioMixer::UpdateVoice(int index, double now, const Listener& listener) {
    const Voice& voice = _voices[index];
    const bool isFree = voice.Id == 0;
    if (isFree) return;

    // Release the voice if its sound has ended or its group has been destroyed.
    const bool hasEnded = voice.HasStarted && !_device.IsPlaying(index);
    if (hasEnded || !voice.Group) {
        Release(index);
        return;
    }

    if (!voice.HasStarted && now >= voice.StartTime) Start(index);
    if (voice.HasStarted) UpdateSource(index, listener);
}

// Multiplies all volumes that affect a sound, except for the effect of its distance.
float AudioMixer::CurrentVolume(const Voice& voice) const {
    const Bus* bus = voice.BusIndex >= 0 ? &_buses[voice.BusIndex] : nullptr;
    const bool isMuted = _isMuted || (bus && bus->IsMuted);
    if (isMuted) return 0;
    const float volume = voice.Volume * voice.VolumeFactor * voice.Group->Volume() * _settings.Volume;
    return bus ? volume * bus->Volume : volume;
}

// Moves the sound with the object that it follows. If the object is destroyed, the sound stays at its last position.
void AudioMixer::UpdatePosition(SoundPosition& position) {
    if (const Transform* followed = position._followed.Get()) position._point = followed->Position();
}

// Sends the current volume, pitch and pan of a voice to the device.
void AudioMixer::UpdateSource(int index, const Listener& listener) {
    Voice& voice = _voices[index];
    UpdatePosition(voice.Position);

    // A sound without a position is equally loud everywhere.
    const std::optional<Vec3>& position = voice.Position._point;
    SpatialEffect spatial;
    if (position && listener.Exists) spatial = FindSpatialEffect(*position, listener);

    const float volume = CurrentVolume(voice) * spatial.Volume;
    const float defaultPitch = voice.Group->Pitch() * voice.VariationPitch;
    const float pitch = voice.Pitch.value_or(defaultPitch) * voice.PitchFactor;
    _device.SetSourceParameters(index, volume, pitch, spatial.Pan);
}

// A sound becomes quieter with the distance, and comes from the left or right.
AudioMixer::SpatialEffect AudioMixer::FindSpatialEffect(Vec3 soundPosition, const Listener& listener) const {
    const Vec3 offset = soundPosition - listener.Position;
    const float distance = glm::length(offset);
    const float attenuation = Math::Clamp01(Math::InverseLerp(_manager._FullDistance, _manager._SilentDistance, distance));

    constexpr float minDistance = 0.001f;  // a closer sound has no direction
    const float pan = distance > minDistance ? glm::dot(offset, listener.Right) / distance : 0;
    return {.Volume = 1 - attenuation, .Pan = pan};
}

}  // namespace Engine
