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

struct Extensions {
    template <class F> static void Find(F& function, const char* name) { function = reinterpret_cast<F>(alcGetProcAddress(nullptr, name)); }
    Extensions() {
        Find(OpenLoopback, "alcLoopbackOpenDeviceSOFT");
        Find(Render, "alcRenderSamplesSOFT");
        Find(Pause, "alcDevicePauseSOFT");
        Find(Resume, "alcDeviceResumeSOFT");
        Find(Defer, "alDeferUpdatesSOFT");
        Find(Process, "alProcessUpdatesSOFT");
        Find(GenFilters, "alGenFilters");
        Find(DeleteFilters, "alDeleteFilters");
        Find(Filteri, "alFilteri");
        Find(Filterf, "alFilterf");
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
const Extensions& Library() {
    static const Extensions extensions;
    return extensions;
}

constexpr float HighestGain = 16;

}  // namespace

AudioDevice& AudioDevice::Shared() {
    static constinit ProcessState<AudioDevice> state;
    return *state;
}

// ---- Opening and closing

void AudioDevice::Open() {
    if (IsOpen()) return;
    static unsigned openings = 0;
    _number = ++openings;
    PrepareSoundLibrary();
    const bool wantsCard = Application::Setup().Display == HostDisplay::Window;
    if (wantsCard && !OpenCard()) Log::Warning("There is no sound device; the game runs without sound.");
    if (!IsOpen() && !OpenMemory()) return;

    alcMakeContextCurrent(_context);
    alDistanceModel(AL_NONE);
    _sources.resize(SourceCount);
    alGenSources(SourceCount, _sources.data());
    for (const unsigned source : _sources) {
        alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcef(source, AL_MAX_GAIN, HighestGain);
    }
    if (alcIsExtensionPresent(_device, "ALC_EXT_EFX")) {
        Library().GenFilters(1, &_filter);
        Library().Filteri(_filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    }
}

bool AudioDevice::OpenCard() {
    // Not the card's own rate: that of a headset in a call is so low that the low-pass breaks, and the sound may move on to another card.
    const ALCint format[] = {ALC_FREQUENCY, 48000, 0};
    _device = OpenSoundCard();
    _context = _device ? alcCreateContext(_device, format) : nullptr;
    if (!_context) Close();
    return _context;
}

bool AudioDevice::OpenMemory() {
    if (!Library().OpenLoopback) return false;
    const ALCint format[] = {ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FREQUENCY, RenderRate, 0};
    _device = Library().OpenLoopback(nullptr);
    _context = _device ? alcCreateContext(_device, format) : nullptr;
    _isMemory = _context;
    if (!_context) Close();
    return _context;
}

void AudioDevice::Close() {
    if (_context) {
        alDeleteSources(static_cast<ALsizei>(_sources.size()), _sources.data());
        alDeleteBuffers(static_cast<ALsizei>(_buffers.size()), _buffers.data());
        if (_filter) Library().DeleteFilters(1, &_filter);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(_context);
    }
    if (_device) alcCloseDevice(_device);
    _context = nullptr;
    _device = nullptr;
    _sources.clear();
    _buffers.clear();
    _streams = {};
    _heard.clear();
    _filter = 0;
    _unrendered = 0;
    _isMemory = _isFiltered = false;
}

bool AudioDevice::TryReplaceLostCard() {
    ALCint isConnected = ALC_TRUE;
    if (IsOpen() && !_isMemory) alcGetIntegerv(_device, ALC_CONNECTED, 1, &isConnected);
    if (isConnected) return false;
    ALCdevice* card = OpenSoundCard();
    if (!card) return false;
    alcCloseDevice(card);
    Close();
    Open();
    return true;
}

void AudioDevice::SetPaused(bool paused) {
    if (!IsOpen() || _isMemory || !Library().Pause) return;
    if (paused)
        Library().Pause(_device);
    else
        Library().Resume(_device);
}

// ---- Sources

unsigned AudioDevice::BufferOf(SoundClip& clip) {
    if (clip._device != _number) {
        alGenBuffers(1, &clip._buffer);
        alBufferData(clip._buffer, AL_FORMAT_MONO16, clip._samples.data(),
                     static_cast<ALsizei>(clip._samples.size() * sizeof(std::int16_t)), clip._rate);
        _buffers.push_back(clip._buffer);
        clip._device = _number;
    }
    return clip._buffer;
}

void AudioDevice::Start(int source, SoundClip& clip, bool loops) {
    Stop(source);
    Stream& stream = _streams[source];
    if (clip.IsPacked()) {
        stream.Clip = &clip;
        stream.Loops = loops;
        Begin(source, 0);
    } else {
        alSourcei(_sources[source], AL_BUFFER, static_cast<ALint>(BufferOf(clip)));
    }
    alSourcei(_sources[source], AL_LOOPING, loops && !stream.Clip);
    alSourcei(_sources[source], AL_DIRECT_FILTER, static_cast<ALint>(_isFiltered ? _filter : AL_FILTER_NULL));
    alSourcePlay(_sources[source]);
}

void AudioDevice::Stop(int source) {
    alSourceStop(_sources[source]);
    alSourcei(_sources[source], AL_BUFFER, 0);
    _streams[source].Clip = nullptr;
}

bool AudioDevice::IsPlaying(int source) const {
    const Stream& stream = _streams[source];
    if (stream.Clip && (stream.Loops || stream.Next < stream.Clip->_count)) return true;
    ALint state = AL_STOPPED;
    alGetSourcei(_sources[source], AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

void AudioDevice::SetPosition(int source, float seconds) {
    const SoundClip* clip = _streams[source].Clip;
    if (!clip) return alSourcef(_sources[source], AL_SEC_OFFSET, seconds);
    Begin(source, static_cast<std::size_t>(seconds * static_cast<float>(clip->_rate)));
    alSourcePlay(_sources[source]);
}

void AudioDevice::Set(int source, float gain, float pitch, float side) {
    alSourcef(_sources[source], AL_GAIN, std::min(std::max(gain, 0.f), HighestGain));
    alSourcef(_sources[source], AL_PITCH, std::max(pitch, 0.01f));
    alSource3f(_sources[source], AL_POSITION, side, 0, -std::sqrt(std::max(1 - side * side, 0.f)));
}

void AudioDevice::SetLowPass(float openness) {
    if (!_filter) return;
    _isFiltered = openness < 1;
    if (_isFiltered) Library().Filterf(_filter, AL_LOWPASS_GAINHF, std::max(openness, 0.f));
    for (const unsigned source : _sources)  // each keeps a copy of the filter
        alSourcei(source, AL_DIRECT_FILTER, static_cast<ALint>(_isFiltered ? _filter : AL_FILTER_NULL));
}

// ---- Streams

void AudioDevice::Begin(int source, std::size_t sample) {
    Stream& stream = _streams[source];
    alSourceStop(_sources[source]);
    alSourcei(_sources[source], AL_BUFFER, 0);
    if (!stream.Pieces[0]) {
        alGenBuffers(static_cast<ALsizei>(stream.Pieces.size()), stream.Pieces.data());
        _buffers.insert(_buffers.end(), stream.Pieces.begin(), stream.Pieces.end());
    }
    stream.Next = sample;
    for (const unsigned piece : stream.Pieces) Queue(source, piece);
}

bool AudioDevice::Queue(int source, unsigned piece) {
    Stream& stream = _streams[source];
    const SoundClip& clip = *stream.Clip;
    if (stream.Loops && stream.Next >= clip._count) stream.Next = 0;
    if (stream.Next >= clip._count) return false;
    _piece.resize(std::min(clip._count - stream.Next, static_cast<std::size_t>(clip._rate)));
    clip._packed.Unpack(stream.Next, _piece);
    stream.Next += _piece.size();
    alBufferData(piece, AL_FORMAT_MONO16, _piece.data(), static_cast<ALsizei>(_piece.size() * sizeof(std::int16_t)), clip._rate);
    alSourceQueueBuffers(_sources[source], 1, &piece);
    return true;
}

void AudioDevice::RefillStreams() {
    for (int i = 0; i < SourceCount; ++i) {
        if (!_streams[i].Clip) continue;
        ALint played = 0, state = AL_STOPPED;
        alGetSourcei(_sources[i], AL_BUFFERS_PROCESSED, &played);
        bool hasMore = false;
        for (unsigned piece = 0; played > 0; --played) {
            alSourceUnqueueBuffers(_sources[i], 1, &piece);
            hasMore |= Queue(i, piece);
        }
        alGetSourcei(_sources[i], AL_SOURCE_STATE, &state);
        if (hasMore && state != AL_PLAYING) alSourcePlay(_sources[i]);  // a frame took longer than all pieces
    }
}

// ---- The frame

void AudioDevice::BeginChanges() {
    if (Library().Defer) Library().Defer();
}

void AudioDevice::EndChanges(double seconds) {
    RefillStreams();
    if (Library().Process) Library().Process();
    if (!_isMemory) return;
    _unrendered += seconds * RenderRate;
    const auto count = static_cast<ALCsizei>(_unrendered);
    _unrendered -= count;
    _heard.resize(static_cast<std::size_t>(count) * 2);
    Library().Render(_device, _heard.data(), count);
}

}  // namespace Engine
