#pragma once
#include <AL/alc.h>

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Engine {
class SoundClip;

// Plays sounds through OpenAL, on a fixed number of sources that the AudioMixer controls. Without a window or a sound card it renders
// into memory instead, in each frame as many samples as the frame lasted.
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
    // Opens the device again if its sound card was lost, for example because headphones were unplugged or the system's sound service
    // restarted. Returns true if it did; then all sources have stopped.
    bool TryReplaceLostCard();
    void SetPaused(bool paused);

    void Start(int source, SoundClip& clip, bool loops);
    void Stop(int source);
    bool IsPlaying(int source) const;
    void Seek(int source, float seconds);
    void SetSourceParameters(int source, float gain, float pitch, float pan);  // pan: -1 left, 0 center, 1 right
    void SetLowPass(float highFrequencyGain);                                  // for all sources; 1 turns the filter off

    void BeginFrame();  // changes between BeginFrame and EndFrame become audible together
    void EndFrame(double seconds);

    // The last frame in stereo, left and right samples interleaved. Empty if a sound card plays them.
    std::span<const float> RenderedSamples() const { return _renderedSamples; }

private:
    bool OpenCard();
    bool OpenMemoryRenderer();
    unsigned GetOrCreateBuffer(SoundClip& clip);

    // Plays a packed clip. The source has a queue of buffers with one second of sound each; a buffer that was played is filled again.
    struct Stream {
        const SoundClip* Clip = nullptr;  // null while the source plays an unpacked clip or nothing
        bool Loops = false;
        std::size_t NextSample = 0;  // the first one that is not in the queue yet
        std::array<unsigned, 3> Buffers{};
    };
    void FillStream(int source, std::size_t firstSample);  // stops the source and fills its queue
    bool QueueNextSamples(int source, unsigned buffer);    // returns false at the end of the clip
    void RefillStreams();

    ALCdevice* _device = nullptr;
    ALCcontext* _context = nullptr;
    unsigned _generation = 0;  // differs each time the device is opened; clips compare it to see whether their buffer still exists
    std::vector<unsigned> _sources, _buffers;
    std::array<Stream, SourceCount> _streams;
    std::vector<std::int16_t> _unpackedSamples;
    unsigned _lowPassFilter = 0;
    bool _rendersToMemory = false, _isLowPassOn = false;
    double _samplesDue = 0;  // between frames: the fraction of a sample that was not rendered yet
    std::vector<float> _renderedSamples;
};

}  // namespace Engine
