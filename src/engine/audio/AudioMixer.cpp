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

struct CurrentMixer {
    AudioMixer* Mixer = nullptr;
};
AudioMixer*& TheCurrent() {
    static constinit ProcessState<CurrentMixer> state;
    return state->Mixer;
}

}  // namespace

AudioMixer* AudioMixer::Current() { return TheCurrent(); }

AudioMixer::AudioMixer(AudioManager& manager) : _manager(manager), _device(AudioDevice::Shared()), _clock(Time::UnscaledNow()) {
    _device.Open();
    for (const AudioBus& bus : manager._Buses) _buses.push_back({bus._Name, bus._Volume, bus._Volume, bus._Volume});
    Transform& transform = manager.GetTransform();
    for (int i = 0; i < transform.ChildCount(); ++i) {
        auto* group = transform.Child(i).Get<SoundGroup>();
        if (!group) continue;
        const Bus* bus = FindBus(group->Bus());
        if (!_groups.try_emplace(group->Name(), Group{group, bus ? static_cast<int>(bus - _buses.data()) : -1}).second)
            Log::Error("There are two sound groups '" + group->Name() + "'; the first one counts", group);
    }
    Application::SignalPaused().AddListener({&manager, [](bool paused) { AudioDevice::Shared().SetPaused(paused); }});
    TheCurrent() = this;
}

AudioMixer::~AudioMixer() {
    for (int i = 0; i < AudioDevice::SourceCount; ++i) End(i);
    if (TheCurrent() == this) TheCurrent() = nullptr;
}

void AudioMixer::Warn(std::string_view what, std::string_view name) {
    if (_unknown.find(name) != _unknown.end()) return;
    _unknown.emplace(name);
    Log::Warning("There is no " + std::string(what) + " '" + std::string(name) + "'", &_manager);
}

AudioMixer::Group* AudioMixer::FindGroup(std::string_view name) {
    const auto found = _groups.find(name);
    if (found != _groups.end() && found->second.Sound) return &found->second;
    if (!name.empty()) Warn("sound group", name);
    return nullptr;
}

AudioMixer::Bus* AudioMixer::FindBus(std::string_view name) {
    for (Bus& bus : _buses)
        if (bus.Name == name) return &bus;
    Warn("bus", name);
    return nullptr;
}

// ---- Voices

const SoundVariation* AudioMixer::Choose(const SoundGroup& group, std::string_view name) {
    const std::vector<SoundVariation>& all = group.Variations();
    if (name.empty()) return all.empty() ? nullptr : &all[_generator.Range(0, static_cast<int>(all.size()))];
    for (const SoundVariation& variation : all)
        if (variation._Name == name) return &variation;
    Warn("variation", name);
    return nullptr;
}

// A free one, else the oldest that does not loop; -1: all loop.
int AudioMixer::FreeVoice() {
    int oldest = -1;
    for (int i = 0; i < AudioDevice::SourceCount; ++i) {
        if (_voices[i].Number == 0) return i;
        const bool loops = _voices[i].Group && _voices[i].Group->Loops();
        if (!loops && (oldest < 0 || _voices[i].Number < _voices[oldest].Number)) oldest = i;
    }
    if (oldest >= 0) End(oldest);
    return oldest;
}

SoundVoice AudioMixer::Play(std::string_view name, const SoundOptions& options) {
    SoundVoice handle;
    const Group* group = _device.IsOpen() ? FindGroup(name) : nullptr;
    const SoundVariation* variation = group ? Choose(*group->Sound, options.Variation) : nullptr;
    const int index = variation && variation->_Clip ? FreeVoice() : -1;
    if (index < 0) return handle;

    Voice& voice = _voices[index];
    voice.Number = handle._number = ++_lastNumber;
    voice.Group = group->Sound;
    voice.Clip = variation->_Clip.Get();
    voice.Bus = group->Bus;
    voice.Volume = options.Volume * variation->_Volume;
    voice.VariationPitch = variation->_Pitch;
    voice.Pitch = options.Pitch;
    voice.Begins = Time::UnscaledNow() + options.Delay;
    voice.Place = options.Place;
    return handle;  // the frame's end starts it, when volume and place are known
}

void AudioMixer::Start(int index) {
    Voice& voice = _voices[index];
    voice.HasStarted = true;
    _device.Start(index, *voice.Clip, voice.Group->Loops());
    if (voice.Position > 0) _device.SetPosition(index, voice.Position);
}

void AudioMixer::End(int index) {
    if (_voices[index].Number == 0) return;
    if (_voices[index].HasStarted && _device.IsOpen()) _device.Stop(index);
    _voices[index] = Voice();
}

template <class Act> void AudioMixer::ForVoices(std::string_view name, Act act) {
    const Group* group = FindGroup(name);
    for (int i = 0; group && i < AudioDevice::SourceCount; ++i)
        if (_voices[i].Number != 0 && _voices[i].Group == group->Sound) act(i);
}

bool AudioMixer::IsPlaying(std::string_view name) {
    bool isPlaying = false;
    ForVoices(name, [&](int) { isPlaying = true; });
    return isPlaying;
}
void AudioMixer::Stop(std::string_view name) {
    ForVoices(name, [this](int index) { End(index); });
}
std::vector<std::string> AudioMixer::Playing() const {
    std::vector<std::string> groups;
    for (const Voice& voice : _voices)
        if (voice.Number != 0 && voice.Group) groups.push_back(voice.Group->GetSceneObject().Name());
    return groups;
}

int AudioMixer::IndexOf(SoundVoice handle) const {
    for (int i = 0; handle._number != 0 && i < AudioDevice::SourceCount; ++i)
        if (_voices[i].Number == handle._number) return i;
    return -1;
}
bool AudioMixer::IsPlaying(SoundVoice handle) const { return IndexOf(handle) >= 0; }
void AudioMixer::StopVoice(SoundVoice handle) {
    if (const int index = IndexOf(handle); index >= 0) End(index);
}

void AudioMixer::SetPosition(SoundVoice handle, float seconds) {
    const int index = IndexOf(handle);
    if (index < 0) return;
    Voice& voice = _voices[index];
    if (seconds >= voice.Clip->Length())
        End(index);
    else if (voice.HasStarted)
        _device.SetPosition(index, std::max(seconds, 0.f));
    else
        voice.Position = seconds;
}

void AudioMixer::SetVolume(SoundVoice handle, float volume) {
    if (const int index = IndexOf(handle); index >= 0) _voices[index].LaterVolume = volume;
}
void AudioMixer::SetPitch(SoundVoice handle, float pitch) {
    if (const int index = IndexOf(handle); index >= 0) _voices[index].LaterPitch = pitch;
}

// ---- The frame

void AudioMixer::TransitionTo(Sound sound, float seconds) {
    _from = _now;
    _to = sound;
    _transitionBegan = Time::UnscaledNow();
    _transitionSeconds = seconds;
    if (seconds <= 0) _now = sound;
}

void AudioMixer::MoveOn(double now) {
    const auto share = [now](double began, double seconds) {
        return now - began < seconds ? static_cast<float>((now - began) / seconds) : 1;
    };
    for (Bus& bus : _buses)
        if (bus.Volume != bus.To) bus.Volume = Math::Lerp(bus.From, bus.To, share(bus.FadeBegan, bus.FadeSeconds));
    if (_now.Volume != _to.Volume || _now.LowPass != _to.LowPass) {
        const float k = share(_transitionBegan, _transitionSeconds);
        _now = {Math::Lerp(_from.Volume, _to.Volume, k), Math::Lerp(_from.LowPass, _to.LowPass, k)};
    }
    if (_now.LowPass != std::exchange(_heardLowPass, _now.LowPass)) _device.SetLowPass(_now.LowPass);
}

void AudioMixer::LookForCard(double now) {
    if (now < _nextLook) return;
    _nextLook = now + 2;
    if (!_device.TryReplaceLostCard()) return;
    for (Voice& voice : _voices)
        if (voice.Group && voice.Group->Loops()) voice.HasStarted = false;  // music begins again; what else was heard is over
    _heardLowPass = -1;
}

void AudioMixer::Update() {
    const double now = Time::UnscaledNow(), seconds = now - std::exchange(_clock, now);
    LookForCard(now);
    if (!_device.IsOpen()) return;
    _device.BeginChanges();
    MoveOn(now);
    Hearing hearing;
    if (const Ref<Camera> camera = Camera::Main()) hearing = {true, camera->GetTransform().Position(), camera->GetTransform().Right()};
    for (int i = 0; i < AudioDevice::SourceCount; ++i) {
        Voice& voice = _voices[i];
        if (voice.Number == 0) continue;
        if (!voice.Group || (voice.HasStarted && !_device.IsPlaying(i))) {
            End(i);
            continue;
        }
        if (!voice.HasStarted && now >= voice.Begins) Start(i);
        if (voice.HasStarted) SetVoice(i, hearing);
    }
    _device.EndChanges(seconds);
}

void AudioMixer::SetVoice(int index, const Hearing& hearing) {
    Voice& voice = _voices[index];
    float gain = _isMuted ? 0 : voice.Volume * voice.LaterVolume * voice.Group->Volume() * _now.Volume, side = 0;
    if (voice.Bus >= 0) gain *= _buses[voice.Bus].IsMuted ? 0 : _buses[voice.Bus].Volume;
    if (const Transform* followed = voice.Place._followed.Get()) voice.Place._point = followed->Position();
    if (voice.Place._point && hearing.Exists) {
        const Vec3 way = *voice.Place._point - hearing.Position;
        const float distance = glm::length(way);
        gain *= 1 - Math::Clamp01(Math::InverseLerp(_manager._FullDistance, _manager._SilentDistance, distance));
        side = distance > 0.001f ? glm::dot(way, hearing.Right) / distance : 0;
    }
    const float pitch = voice.Pitch.value_or(voice.Group->Pitch() * voice.VariationPitch) * voice.LaterPitch;
    _device.Set(index, gain, pitch, side);
}

}  // namespace Engine
