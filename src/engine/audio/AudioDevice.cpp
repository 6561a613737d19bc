#include "engine/audio/AudioDevice.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <cmath>

#include "engine/audio/SoundClip.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/platform/Application.h"
#include "engine/platform/Host.h"
#include "engine/platform/SoundCard.h"

namespace Engine {
namespace {

// Functions of OpenAL extensions; null if the library does not support the extension.
struct ExtensionFunctions {
    template <class F> static void Load(F& function, const char* name) { function = reinterpret_cast<F>(alcGetProcAddress(nullptr, name)); }
    ExtensionFunctions() {
        Load(OpenLoopback, "alcLoopbackOpenDeviceSOFT");
        Load(Render, "alcRenderSamplesSOFT");
        Load(Pause, "alcDevicePauseSOFT");
        Load(Resume, "alcDeviceResumeSOFT");
        Load(DeferUpdates, "alDeferUpdatesSOFT");
        Load(ApplyDeferredUpdates, "alProcessUpdatesSOFT");
        Load(GenFilters, "alGenFilters");
        Load(DeleteFilters, "alDeleteFilters");
        Load(Filteri, "alFilteri");
        Load(Filterf, "alFilterf");
    }
    LPALCLOOPBACKOPENDEVICESOFT OpenLoopback;
    LPALCRENDERSAMPLESSOFT Render;
    LPALCDEVICEPAUSESOFT Pause;
    LPALCDEVICERESUMESOFT Resume;
    LPALDEFERUPDATESSOFT DeferUpdates;
    LPALPROCESSUPDATESSOFT ApplyDeferredUpdates;
    LPALGENFILTERS GenFilters;
    LPALDELETEFILTERS DeleteFilters;
    LPALFILTERI Filteri;
    LPALFILTERF Filterf;
};
const ExtensionFunctions& Extensions() {
    static const ExtensionFunctions functions;
    return functions;
}

constexpr float MaxGain = 16;
constexpr float MinPitch = 0.01f;

bool IsSoundCardAvailable() {
    ALCdevice* soundCard = OpenSoundCard();
    if (!soundCard) return false;
    alcCloseDevice(soundCard);
    return true;
}

}  // namespace

AudioDevice& AudioDevice::Instance() {
    static constinit Resettable<AudioDevice> state;
    return *state;
}

// ---- Opening and closing

void AudioDevice::Open() {
    if (IsOpen()) return;

    // Count how often the device was opened. Sound clips compare this number to notice that their buffer belongs to a closed device.
    static unsigned openCount = 0;
    _generation = ++openCount;

    PrepareSoundLibrary();
    if (!OpenOutputDeviceOrMemoryRenderer()) return;

    alcMakeContextCurrent(_context);
    alDistanceModel(AL_NONE);  // AudioMixer computes the volume for each distance
    CreateSources();
    CreateLowPassFilter();
}

// Without a window or a sound card, renders the sound into memory.
bool AudioDevice::OpenOutputDeviceOrMemoryRenderer() {
    const bool hasWindow = Application::Setup().Display == HostDisplay::Window;
    if (hasWindow) {
        if (OpenOutputDevice()) return true;
        Log::Warning("There is no sound device; the game runs without sound.");
    }
    return OpenMemoryRenderer();
}

void AudioDevice::CreateLowPassFilter() {
    const bool areFiltersSupported = alcIsExtensionPresent(_device, "ALC_EXT_EFX");
    if (!areFiltersSupported) return;
    Extensions().GenFilters(1, &_lowPassFilter);
    Extensions().Filteri(_lowPassFilter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
}

void AudioDevice::CreateSources() {
    _sources.resize(SourceCount);
    alGenSources(SourceCount, _sources.data());
    for (const unsigned source : _sources) {
        alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcef(source, AL_MAX_GAIN, MaxGain);
    }
}

bool AudioDevice::OpenOutputDevice() {
    // Use a fixed sample rate instead of the device's own rate, which can be too low for the low-pass filter.
    const ALCint attributes[] = {ALC_FREQUENCY, 48000, 0};
    _device = OpenSoundCard();
    _context = _device ? alcCreateContext(_device, attributes) : nullptr;
    if (!_context) Close();
    return IsOpen();
}

bool AudioDevice::OpenMemoryRenderer() {
    if (!Extensions().OpenLoopback) return false;

    // A loopback device does not play its sound; RenderToMemory() reads the samples. The attributes are pairs of a name and a value. The
    // list ends with 0.
    const ALCint attributes[] = {
        ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FREQUENCY, RenderRate, 0};
    _device = Extensions().OpenLoopback(nullptr);
    _context = _device ? alcCreateContext(_device, attributes) : nullptr;

    if (_context)
        _rendersToMemory = true;
    else
        Close();
    return IsOpen();
}

// Deletes all OpenAL objects, then the context that contains them.
void AudioDevice::DestroyContext() {
    alDeleteSources(static_cast<ALsizei>(_sources.size()), _sources.data());
    alDeleteBuffers(static_cast<ALsizei>(_allBuffers.size()), _allBuffers.data());
    if (_lowPassFilter) Extensions().DeleteFilters(1, &_lowPassFilter);
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(_context);
}

void AudioDevice::Close() {
    if (_context) DestroyContext();
    if (_device) alcCloseDevice(_device);

    // Reset the state, so that Open() can be called again.
    _context = nullptr;
    _device = nullptr;
    _sources.clear();
    _allBuffers.clear();
    _streams = {};
    _renderedSamples.clear();
    _lowPassFilter = 0;
    _pendingSamples = 0;
    _rendersToMemory = false;
    _isLowPassOn = false;
}

bool AudioDevice::TryReplaceLostDevice() {
    if (!IsOpen() || _rendersToMemory) return false;

    ALCint isConnected = ALC_TRUE;
    alcGetIntegerv(_device, ALC_CONNECTED, 1, &isConnected);
    if (isConnected) return false;

    // Keep the lost device until another one is available. Otherwise, Open() would render into memory.
    if (!IsSoundCardAvailable()) return false;

    Close();
    Open();
    return true;
}

void AudioDevice::SetPaused(bool paused) {
    if (!IsOpen() || _rendersToMemory || !Extensions().Pause) return;
    if (paused)
        Extensions().Pause(_device);
    else
        Extensions().Resume(_device);
}

// ---- Sources

unsigned AudioDevice::GetOrCreateBuffer(SoundClip& clip) {
    if (clip._bufferGeneration != _generation) {
        alGenBuffers(1, &clip._buffer);
        alBufferData(clip._buffer, AL_FORMAT_MONO16, clip._samples.data(),
                     static_cast<ALsizei>(clip._samples.size() * sizeof(std::int16_t)), clip._sampleRate);
        _allBuffers.push_back(clip._buffer);
        clip._bufferGeneration = _generation;
    }
    return clip._buffer;
}

void AudioDevice::Start(int source, SoundClip& clip, bool loops) {
    Stop(source);
    const unsigned sourceId = _sources[source];

    if (clip.IsCompressed()) {
        // The clip is decoded in small parts while it plays. If it loops, QueueNextSamples() continues with the first sample.
        Stream& stream = _streams[source];
        stream.Clip = &clip;
        stream.Loops = loops;
        constexpr std::size_t firstSample = 0;
        RestartQueue(source, firstSample);
        alSourcei(sourceId, AL_LOOPING, AL_FALSE);
    } else {
        // One buffer contains all samples of the clip.
        alSourcei(sourceId, AL_BUFFER, static_cast<ALint>(GetOrCreateBuffer(clip)));
        alSourcei(sourceId, AL_LOOPING, loops);
    }

    AttachLowPassFilter(sourceId);
    alSourcePlay(sourceId);
}

void AudioDevice::Stop(int source) {
    alSourceStop(_sources[source]);
    alSourcei(_sources[source], AL_BUFFER, 0);
    _streams[source].Clip = nullptr;
}

bool AudioDevice::IsPlaying(int source) const {
    const Stream& stream = _streams[source];
    const bool hasMoreSamples = stream.Clip && (stream.Loops || stream.NextSample < stream.Clip->_sampleCount);
    if (hasMoreSamples) return true;
    ALint state = AL_STOPPED;
    alGetSourcei(_sources[source], AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

void AudioDevice::Seek(int source, float seconds) {
    const SoundClip* clip = _streams[source].Clip;
    if (!clip) {
        alSourcef(_sources[source], AL_SEC_OFFSET, seconds);
        return;
    }
    const auto firstSample = static_cast<std::size_t>(seconds * static_cast<float>(clip->_sampleRate));
    RestartQueue(source, firstSample);
    alSourcePlay(_sources[source]);
}

void AudioDevice::SetSourceParameters(int source, float gain, float pitch, float pan) {
    alSourcef(_sources[source], AL_GAIN, std::min(std::max(gain, 0.f), MaxGain));
    alSourcef(_sources[source], AL_PITCH, std::max(pitch, MinPitch));
    // Place the source on a half circle in front of the listener, always at a distance of 1.
    alSource3f(_sources[source], AL_POSITION, pan, 0, -std::sqrt(std::max(1 - pan * pan, 0.f)));
}

void AudioDevice::SetLowPass(float highFrequencyGain) {
    if (!_lowPassFilter) return;
    _isLowPassOn = highFrequencyGain < 1;
    if (_isLowPassOn) Extensions().Filterf(_lowPassFilter, AL_LOWPASS_GAINHF, std::max(highFrequencyGain, 0.f));
    // Each source has its own copy of the filter settings, so the changed filter has to be attached again.
    for (const unsigned source : _sources) AttachLowPassFilter(source);
}

void AudioDevice::AttachLowPassFilter(unsigned sourceId) const {
    alSourcei(sourceId, AL_DIRECT_FILTER, static_cast<ALint>(_isLowPassOn ? _lowPassFilter : AL_FILTER_NULL));
}

// ---- Streams

void AudioDevice::RestartQueue(int source, std::size_t firstSample) {
    Stream& stream = _streams[source];
    alSourceStop(_sources[source]);
    alSourcei(_sources[source], AL_BUFFER, 0);  // empties the queue

    const bool hasBuffers = stream.Buffers[0] != 0;
    if (!hasBuffers) CreateBuffers(stream);

    stream.NextSample = firstSample;
    for (const unsigned buffer : stream.Buffers) QueueNextSamples(source, buffer);
}

void AudioDevice::CreateBuffers(Stream& stream) {
    alGenBuffers(static_cast<ALsizei>(stream.Buffers.size()), stream.Buffers.data());
    _allBuffers.insert(_allBuffers.end(), stream.Buffers.begin(), stream.Buffers.end());
}

bool AudioDevice::QueueNextSamples(int source, unsigned buffer) {
    Stream& stream = _streams[source];
    const SoundClip& clip = *stream.Clip;
    const bool isAtEnd = stream.NextSample >= clip._sampleCount;
    if (isAtEnd) {
        if (!stream.Loops) return false;  // the clip has ended
        stream.NextSample = 0;
    }

    // Decode up to one second of the clip.
    const std::size_t remainingSamples = clip._sampleCount - stream.NextSample;
    const auto samplesPerSecond = static_cast<std::size_t>(clip._sampleRate);
    _decodedSamples.resize(std::min(remainingSamples, samplesPerSecond));
    clip._compressed.Decode(stream.NextSample, _decodedSamples);
    stream.NextSample += _decodedSamples.size();

    const auto byteCount = static_cast<ALsizei>(_decodedSamples.size() * sizeof(std::int16_t));
    alBufferData(buffer, AL_FORMAT_MONO16, _decodedSamples.data(), byteCount, clip._sampleRate);
    alSourceQueueBuffers(_sources[source], 1, &buffer);
    return true;
}

void AudioDevice::RefillQueues() {
    for (int i = 0; i < SourceCount; ++i) {
        if (!_streams[i].Clip) continue;  // the source does not play a compressed clip
        const bool hasNewSamples = RequeuePlayedBuffers(i);

        // OpenAL stops a source when its queue runs empty. The source then has to be started again.
        ALint state = AL_STOPPED;
        alGetSourcei(_sources[i], AL_SOURCE_STATE, &state);
        if (hasNewSamples && state != AL_PLAYING) alSourcePlay(_sources[i]);
    }
}

// Fills the buffers that have been played with the next samples, and queues them again.
bool AudioDevice::RequeuePlayedBuffers(int source) {
    ALint playedBufferCount = 0;
    alGetSourcei(_sources[source], AL_BUFFERS_PROCESSED, &playedBufferCount);
    bool hasNewSamples = false;
    for (int i = 0; i < playedBufferCount; ++i) {
        unsigned buffer = 0;
        alSourceUnqueueBuffers(_sources[source], 1, &buffer);
        if (QueueNextSamples(source, buffer)) hasNewSamples = true;
    }
    return hasNewSamples;
}

// ---- Frame

void AudioDevice::BeginFrame() {
    if (Extensions().DeferUpdates) Extensions().DeferUpdates();
}

void AudioDevice::EndFrame(double seconds) {
    RefillQueues();
    if (Extensions().ApplyDeferredUpdates) Extensions().ApplyDeferredUpdates();  // the changes since BeginFrame()
    if (_rendersToMemory) RenderToMemory(seconds);
}

void AudioDevice::RenderToMemory(double seconds) {
    // Find the number of samples in this frame. Keep the fraction of a sample for the next frame.
    _pendingSamples += seconds * RenderRate;
    const auto sampleCount = static_cast<ALCsizei>(_pendingSamples);
    _pendingSamples -= sampleCount;

    constexpr std::size_t channelCount = 2;
    _renderedSamples.resize(static_cast<std::size_t>(sampleCount) * channelCount);
    Extensions().Render(_device, _renderedSamples.data(), sampleCount);
}

}  // namespace Engine
