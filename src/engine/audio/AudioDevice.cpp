#include "engine/audio/AudioDevice.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <cmath>

#include "engine/audio/SoundClip.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/Application.h"
#include "engine/platform/Host.h"
#include "engine/platform/SoundCard.h"

namespace Engine {
namespace {

struct ExtensionFunctions {
    template <class F> static void Load(F& function, const char* name) { function = reinterpret_cast<F>(alcGetProcAddress(nullptr, name)); }
    ExtensionFunctions() {
        Load(OpenLoopback, "alcLoopbackOpenDeviceSOFT");
        Load(Render, "alcRenderSamplesSOFT");
        Load(Pause, "alcDevicePauseSOFT");
        Load(Resume, "alcDeviceResumeSOFT");
        Load(Defer, "alDeferUpdatesSOFT");
        Load(Process, "alProcessUpdatesSOFT");
        Load(GenFilters, "alGenFilters");
        Load(DeleteFilters, "alDeleteFilters");
        Load(Filteri, "alFilteri");
        Load(Filterf, "alFilterf");
    }
    LPALCLOOPBACKOPENDEVICESOFT OpenLoopback;
    LPALCRENDERSAMPLESSOFT Render;
    LPALCDEVICEPAUSESOFT Pause;
    LPALCDEVICERESUMESOFT Resume;
    LPALDEFERUPDATESSOFT Defer;
    LPALPROCESSUPDATESSOFT Process;
    LPALGENFILTERS GenFilters;
    LPALDELETEFILTERS DeleteFilters;
    LPALFILTERI Filteri;
    LPALFILTERF Filterf;
};
const ExtensionFunctions& Extensions() {
    static const ExtensionFunctions functions;
    return functions;
}

constexpr float HighestGain = 16;

}  // namespace

AudioDevice& AudioDevice::Instance() {
    static constinit ProcessState<AudioDevice> state;
    return *state;
}

// ---- Opening and closing

void AudioDevice::Open() {
    if (IsOpen()) return;
    static unsigned openCount = 0;
    _generation = ++openCount;
    PrepareSoundLibrary();
    const bool wantsCard = Application::Setup().Display == HostDisplay::Window;
    if (wantsCard && !OpenCard()) Log::Warning("There is no sound device; the game runs without sound.");
    if (!IsOpen() && !OpenMemoryRenderer()) return;

    alcMakeContextCurrent(_context);
    alDistanceModel(AL_NONE);
    _sources.resize(SourceCount);
    alGenSources(SourceCount, _sources.data());
    for (const unsigned source : _sources) {
        alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcef(source, AL_MAX_GAIN, HighestGain);
    }
    if (alcIsExtensionPresent(_device, "ALC_EXT_EFX")) {
        Extensions().GenFilters(1, &_lowPassFilter);
        Extensions().Filteri(_lowPassFilter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    }
}

bool AudioDevice::OpenCard() {
    // A fixed rate instead of the card's own: a headset in a call uses such a low rate that the low-pass filter fails, and the sound may
    // move to another card while the game runs.
    const ALCint format[] = {ALC_FREQUENCY, 48000, 0};
    _device = OpenSoundCard();
    _context = _device ? alcCreateContext(_device, format) : nullptr;
    if (!_context) Close();
    return _context;
}

bool AudioDevice::OpenMemoryRenderer() {
    if (!Extensions().OpenLoopback) return false;
    const ALCint format[] = {ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FREQUENCY, RenderRate, 0};
    _device = Extensions().OpenLoopback(nullptr);
    _context = _device ? alcCreateContext(_device, format) : nullptr;
    _rendersToMemory = _context;
    if (!_context) Close();
    return _context;
}

void AudioDevice::Close() {
    if (_context) {
        alDeleteSources(static_cast<ALsizei>(_sources.size()), _sources.data());
        alDeleteBuffers(static_cast<ALsizei>(_buffers.size()), _buffers.data());
        if (_lowPassFilter) Extensions().DeleteFilters(1, &_lowPassFilter);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(_context);
    }
    if (_device) alcCloseDevice(_device);
    _context = nullptr;
    _device = nullptr;
    _sources.clear();
    _buffers.clear();
    _streams = {};
    _renderedSamples.clear();
    _lowPassFilter = 0;
    _samplesDue = 0;
    _rendersToMemory = _isLowPassOn = false;
}

bool AudioDevice::TryReplaceLostCard() {
    if (!IsOpen() || _rendersToMemory) return false;
    ALCint isConnected = ALC_TRUE;
    alcGetIntegerv(_device, ALC_CONNECTED, 1, &isConnected);
    if (isConnected) return false;

    // Make sure that there is another card: without one, Open would render into memory, and the next card would not be noticed.
    ALCdevice* card = OpenSoundCard();
    if (!card) return false;
    alcCloseDevice(card);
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
        _buffers.push_back(clip._buffer);
        clip._bufferGeneration = _generation;
    }
    return clip._buffer;
}

void AudioDevice::Start(int source, SoundClip& clip, bool loops) {
    Stop(source);
    Stream& stream = _streams[source];
    if (clip.IsPacked()) {
        stream.Clip = &clip;
        stream.Loops = loops;
        FillStream(source, 0);
    } else {
        alSourcei(_sources[source], AL_BUFFER, static_cast<ALint>(GetOrCreateBuffer(clip)));
    }
    alSourcei(_sources[source], AL_LOOPING, loops && !stream.Clip);
    alSourcei(_sources[source], AL_DIRECT_FILTER, static_cast<ALint>(_isLowPassOn ? _lowPassFilter : AL_FILTER_NULL));
    alSourcePlay(_sources[source]);
}

void AudioDevice::Stop(int source) {
    alSourceStop(_sources[source]);
    alSourcei(_sources[source], AL_BUFFER, 0);
    _streams[source].Clip = nullptr;
}

bool AudioDevice::IsPlaying(int source) const {
    const Stream& stream = _streams[source];
    if (stream.Clip && (stream.Loops || stream.NextSample < stream.Clip->_sampleCount)) return true;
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
    FillStream(source, static_cast<std::size_t>(seconds * static_cast<float>(clip->_sampleRate)));
    alSourcePlay(_sources[source]);
}

void AudioDevice::SetSourceParameters(int source, float gain, float pitch, float pan) {
    alSourcef(_sources[source], AL_GAIN, std::min(std::max(gain, 0.f), HighestGain));
    alSourcef(_sources[source], AL_PITCH, std::max(pitch, 0.01f));
    alSource3f(_sources[source], AL_POSITION, pan, 0, -std::sqrt(std::max(1 - pan * pan, 0.f)));
}

void AudioDevice::SetLowPass(float highFrequencyGain) {
    if (!_lowPassFilter) return;
    _isLowPassOn = highFrequencyGain < 1;
    if (_isLowPassOn) Extensions().Filterf(_lowPassFilter, AL_LOWPASS_GAINHF, std::max(highFrequencyGain, 0.f));
    for (const unsigned source : _sources)  // a source copies the filter when it is attached, so attach it again
        alSourcei(source, AL_DIRECT_FILTER, static_cast<ALint>(_isLowPassOn ? _lowPassFilter : AL_FILTER_NULL));
}

// ---- Streams

void AudioDevice::FillStream(int source, std::size_t firstSample) {
    Stream& stream = _streams[source];
    alSourceStop(_sources[source]);
    alSourcei(_sources[source], AL_BUFFER, 0);
    if (!stream.Buffers[0]) {
        alGenBuffers(static_cast<ALsizei>(stream.Buffers.size()), stream.Buffers.data());
        _buffers.insert(_buffers.end(), stream.Buffers.begin(), stream.Buffers.end());
    }
    stream.NextSample = firstSample;
    for (const unsigned buffer : stream.Buffers) QueueNextSamples(source, buffer);
}

bool AudioDevice::QueueNextSamples(int source, unsigned buffer) {
    Stream& stream = _streams[source];
    const SoundClip& clip = *stream.Clip;
    if (stream.Loops && stream.NextSample >= clip._sampleCount) stream.NextSample = 0;
    if (stream.NextSample >= clip._sampleCount) return false;
    _unpackedSamples.resize(std::min(clip._sampleCount - stream.NextSample, static_cast<std::size_t>(clip._sampleRate)));
    clip._packed.Unpack(stream.NextSample, _unpackedSamples);
    stream.NextSample += _unpackedSamples.size();
    alBufferData(buffer, AL_FORMAT_MONO16, _unpackedSamples.data(), static_cast<ALsizei>(_unpackedSamples.size() * sizeof(std::int16_t)),
                 clip._sampleRate);
    alSourceQueueBuffers(_sources[source], 1, &buffer);
    return true;
}

void AudioDevice::RefillStreams() {
    for (int i = 0; i < SourceCount; ++i) {
        if (!_streams[i].Clip) continue;
        ALint playedCount = 0, state = AL_STOPPED;
        alGetSourcei(_sources[i], AL_BUFFERS_PROCESSED, &playedCount);
        bool hasQueuedMore = false;
        for (unsigned buffer = 0; playedCount > 0; --playedCount) {
            alSourceUnqueueBuffers(_sources[i], 1, &buffer);
            hasQueuedMore |= QueueNextSamples(i, buffer);
        }
        alGetSourcei(_sources[i], AL_SOURCE_STATE, &state);
        if (hasQueuedMore && state != AL_PLAYING) alSourcePlay(_sources[i]);  // the queue ran empty during a very long frame
    }
}

// ---- Frame

void AudioDevice::BeginFrame() {
    if (Extensions().Defer) Extensions().Defer();
}

void AudioDevice::EndFrame(double seconds) {
    RefillStreams();
    if (Extensions().Process) Extensions().Process();
    if (!_rendersToMemory) return;
    _samplesDue += seconds * RenderRate;
    const auto count = static_cast<ALCsizei>(_samplesDue);
    _samplesDue -= count;
    _renderedSamples.resize(static_cast<std::size_t>(count) * 2);
    Extensions().Render(_device, _renderedSamples.data(), count);
}

}  // namespace Engine
