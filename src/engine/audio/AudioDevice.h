#pragma once
#include <AL/alc.h>

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Engine {
class SoundClip;

// Plays sounds through OpenAL, on a fixed number of sources that the AudioMixer controls. If the game has no visible window or there is
// no sound card, EndFrame() renders the sound of the frame into memory instead.
class AudioDevice {
public:
    static constexpr int SourceCount = 32;
    static constexpr int RenderRate = 22050;  // samples per second when rendering into memory
    static AudioDevice& Instance();
    AudioDevice() = default;
    AudioDevice(const AudioDevice&) = delete;
    AudioDevice& operator=(const AudioDevice&) = delete;
    ~AudioDevice() { Close(); }

    void Open();  // does nothing if the device is already open
    void Close();
    bool IsOpen() const { return _context != nullptr; }
    // If the output device was lost and one is available now, opens the device again and returns true. All sources are then stopped.
    bool TryReplaceLostDevice();
    void SetPaused(bool paused);

    void Start(int source, SoundClip& clip, bool loops);
    void Stop(int source);
    bool IsPlaying(int source) const;
    void Seek(int source, float seconds);
    void SetSourceParameters(int source, float gain, float pitch, float pan);  // pan: -1 left, 0 center, 1 right
    void SetLowPass(float highFrequencyGain);                                  // affects all sources; 1 turns the filter off

    void BeginFrame();  // changes between BeginFrame and EndFrame become audible together
    void EndFrame(double seconds);

    // The samples of the last frame, with left and right interleaved. Empty if a sound card plays the sound.
    std::span<const float> RenderedSamples() const { return _renderedSamples; }

private:
    // These functions return false if the device cannot be opened.
    bool OpenOutputDeviceOrMemoryRenderer();
    bool OpenOutputDevice();
    bool OpenMemoryRenderer();

    void CreateSources();
    void CreateLowPassFilter();
    void DestroyContext();
    unsigned GetOrCreateBuffer(SoundClip& clip);
    void AttachLowPassFilter(unsigned sourceId) const;

    // Each source that plays a compressed clip has a queue of buffers with up to one second of sound each. A buffer that has been played is
    // filled with the next samples and queued again.
    struct Stream {
        const SoundClip* Clip = nullptr;  // set by Start() if the clip is compressed; null after Stop()
        bool Loops = false;
        std::size_t NextSample = 0;  // index of the first sample that has not been queued yet
        std::array<unsigned, 3> Buffers{};
    };
    void RestartQueue(int source, std::size_t firstSample);  // stops the source and fills its queue, beginning with this sample
    void CreateBuffers(Stream& stream);
    bool QueueNextSamples(int source, unsigned buffer);  // returns false if the clip has ended and does not loop
    void RefillQueues();
    bool RequeuePlayedBuffers(int source);  // returns true if more samples have been queued
    void RenderToMemory(double seconds);

    ALCdevice* _device = nullptr;
    ALCcontext* _context = nullptr;
    // Changes each time the device is opened. The buffer of a clip is only valid if the clip has the same generation.
    unsigned _generation = 0;
    std::vector<unsigned> _sources, _allBuffers;  // OpenAL ids
    std::array<Stream, SourceCount> _streams;
    std::vector<std::int16_t> _decodedSamples;  // buffer of QueueNextSamples(), kept to avoid allocations
    unsigned _lowPassFilter = 0;                // OpenAL id, 0 if filters are not supported
    bool _rendersToMemory = false, _isLowPassOn = false;
    double _pendingSamples = 0;  // number of samples that still have to be rendered; a fraction remains after each frame
    std::vector<float> _renderedSamples;
};

}  // namespace Engine
