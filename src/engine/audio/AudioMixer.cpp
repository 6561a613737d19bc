#include "engine/audio/AudioMixer.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"
#include "engine/platform/Application.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

struct CurrentMixerState {
    AudioMixer* Mixer = nullptr;
};
AudioMixer*& CurrentMixer() {
    static constinit ProcessState<CurrentMixerState> state;
    return state->Mixer;
}

}  // namespace

AudioMixer* AudioMixer::Current() { return CurrentMixer(); }

AudioMixer::AudioMixer(AudioManager& manager) : _manager(manager), _device(AudioDevice::Instance()), _lastUpdateTime(Time::UnscaledNow()) {
    _device.Open();
    for (const AudioBus& bus : manager._Buses) _buses.push_back({bus._Name, bus._Volume, bus._Volume, bus._Volume});
    for (const Transform& child : manager.GetTransform().Children()) {
        auto* group = child.Get<SoundGroup>();
        if (!group) continue;
        const Bus* bus = FindBus(group->Bus());
        const int busIndex = bus ? static_cast<int>(bus - _buses.data()) : -1;
        const bool isNew = _groups.try_emplace(group->Name(), Group{group, busIndex}).second;
        if (!isNew) Log::Error("There are two sound groups '" + group->Name() + "'; the first one counts", group);
    }
    Application::SignalPaused().AddListener({&manager, [](bool paused) { AudioDevice::Instance().SetPaused(paused); }});
    CurrentMixer() = this;
}

AudioMixer::~AudioMixer() {
    for (int i = 0; i < AudioDevice::SourceCount; ++i) Release(i);
    if (CurrentMixer() == this) CurrentMixer() = nullptr;
}

void AudioMixer::WarnUnknown(std::string_view what, std::string_view name) {
    if (_reportedNames.find(name) != _reportedNames.end()) return;
    _reportedNames.emplace(name);
    Log::Warning("There is no " + std::string(what) + " '" + std::string(name) + "'", &_manager);
}

AudioMixer::Group* AudioMixer::FindGroup(std::string_view name) {
    const auto found = _groups.find(name);
    if (found != _groups.end() && found->second.Sound) return &found->second;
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

// Returns the index of a free voice. If there is none, it ends the oldest sound that does not loop; -1 if all of them loop.
int AudioMixer::ClaimVoice() {
    int oldest = -1;
    for (int i = 0; i < AudioDevice::SourceCount; ++i) {
        if (_voices[i].Id == 0) return i;
        const bool loops = _voices[i].Group && _voices[i].Group->Loops();
        if (!loops && (oldest < 0 || _voices[i].Id < _voices[oldest].Id)) oldest = i;
    }
    if (oldest >= 0) Release(oldest);
    return oldest;
}

SoundVoice AudioMixer::Play(std::string_view name, const SoundOptions& options) {
    if (!_device.IsOpen()) return {};
    const Group* group = FindGroup(name);
    if (!group) return {};
    const SoundVariation* variation = ChooseVariation(*group->Sound, options.Variation);
    if (!variation || !variation->_Clip) return {};
    const int index = ClaimVoice();
    if (index < 0) return {};

    // Only prepare the voice. Update starts it at the end of the frame, when its volume and position are final.
    Voice& voice = _voices[index];
    voice.Id = ++_lastId;
    voice.Group = group->Sound;
    voice.Clip = variation->_Clip.Get();
    voice.BusIndex = group->BusIndex;
    voice.Volume = options.Volume * variation->_Volume;
    voice.VariationPitch = variation->_Pitch;
    voice.Pitch = options.Pitch;
    voice.StartTime = Time::UnscaledNow() + options.Delay;
    voice.Position = options.Position;

    SoundVoice handle;
    handle._id = voice.Id;
    return handle;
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
    const Group* group = FindGroup(name);
    for (int i = 0; group && i < AudioDevice::SourceCount; ++i)
        if (_voices[i].Id != 0 && _voices[i].Group == group->Sound) act(i);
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
    for (int i = 0; handle._id != 0 && i < AudioDevice::SourceCount; ++i)
        if (_voices[i].Id == handle._id) return i;
    return -1;
}
bool AudioMixer::IsPlaying(SoundVoice handle) const { return IndexOf(handle) >= 0; }
void AudioMixer::StopVoice(SoundVoice handle) {
    if (const int index = IndexOf(handle); index >= 0) Release(index);
}

void AudioMixer::Seek(SoundVoice handle, float seconds) {
    const int index = IndexOf(handle);
    if (index < 0) return;
    Voice& voice = _voices[index];
    if (seconds >= voice.Clip->Length())
        Release(index);
    else if (voice.HasStarted)
        _device.Seek(index, std::max(seconds, 0.f));
    else
        voice.StartOffset = seconds;
}

void AudioMixer::SetVolume(SoundVoice handle, float volume) {
    if (const int index = IndexOf(handle); index >= 0) _voices[index].VolumeFactor = volume;
}
void AudioMixer::SetPitch(SoundVoice handle, float pitch) {
    if (const int index = IndexOf(handle); index >= 0) _voices[index].PitchFactor = pitch;
}

// ---- Frame

void AudioMixer::TransitionTo(MixerValues values, float seconds) {
    _transitionFrom = _values;
    _transitionTo = values;
    _transitionStartTime = Time::UnscaledNow();
    _transitionDuration = seconds;
    if (seconds <= 0) _values = values;
}

void AudioMixer::UpdateFades(double now) {
    const auto progress = [now](double start, double duration) {
        const double elapsed = now - start;
        return elapsed < duration ? static_cast<float>(elapsed / duration) : 1;
    };
    for (Bus& bus : _buses)
        if (bus.Volume != bus.FadeTo) bus.Volume = Math::Lerp(bus.FadeFrom, bus.FadeTo, progress(bus.FadeStartTime, bus.FadeDuration));
    if (_values.Volume != _transitionTo.Volume || _values.LowPass != _transitionTo.LowPass) {
        const float weight = progress(_transitionStartTime, _transitionDuration);
        _values = {Math::Lerp(_transitionFrom.Volume, _transitionTo.Volume, weight),
                   Math::Lerp(_transitionFrom.LowPass, _transitionTo.LowPass, weight)};
    }
    if (_deviceLowPass != _values.LowPass) {
        _deviceLowPass = _values.LowPass;
        _device.SetLowPass(_deviceLowPass);
    }
}

void AudioMixer::ReplaceLostCard(double now) {
    if (now < _nextCardCheck) return;
    _nextCardCheck = now + 2;
    if (!_device.TryReplaceLostCard()) return;
    for (Voice& voice : _voices)
        if (voice.Group && voice.Group->Loops()) voice.HasStarted = false;  // start looping sounds again; the others count as finished
    _deviceLowPass = -1;
}

void AudioMixer::Update() {
    const double now = Time::UnscaledNow();
    const double seconds = now - _lastUpdateTime;
    _lastUpdateTime = now;
    ReplaceLostCard(now);
    if (!_device.IsOpen()) return;
    _device.BeginFrame();
    UpdateFades(now);
    Listener listener;
    if (const Ref<Camera> camera = Camera::Main()) listener = {true, camera->GetTransform().Position(), camera->GetTransform().Right()};
    for (int i = 0; i < AudioDevice::SourceCount; ++i) {
        Voice& voice = _voices[i];
        if (voice.Id == 0) continue;
        const bool hasEnded = voice.HasStarted && !_device.IsPlaying(i);
        if (hasEnded || !voice.Group) {
            Release(i);
            continue;
        }
        if (!voice.HasStarted && now >= voice.StartTime) Start(i);
        if (voice.HasStarted) UpdateSource(i, listener);
    }
    _device.EndFrame(seconds);
}

void AudioMixer::UpdateSource(int index, const Listener& listener) {
    Voice& voice = _voices[index];
    bool isMuted = _isMuted;
    float gain = voice.Volume * voice.VolumeFactor * voice.Group->Volume() * _values.Volume;
    if (voice.BusIndex >= 0) {
        const Bus& bus = _buses[voice.BusIndex];
        isMuted |= bus.IsMuted;
        gain *= bus.Volume;
    }
    if (isMuted) gain = 0;

    float pan = 0;
    std::optional<Vec3>& position = voice.Position._point;
    if (const Transform* followed = voice.Position._followed.Get()) position = followed->Position();
    if (position && listener.Exists) {
        const Vec3 offset = *position - listener.Position;
        const float distance = glm::length(offset);
        gain *= 1 - Math::Clamp01(Math::InverseLerp(_manager._FullDistance, _manager._SilentDistance, distance));
        pan = distance > 0.001f ? glm::dot(offset, listener.Right) / distance : 0;
    }

    const float pitch = voice.Pitch.value_or(voice.Group->Pitch() * voice.VariationPitch) * voice.PitchFactor;
    _device.SetSourceParameters(index, gain, pitch, pan);
}

}  // namespace Engine
