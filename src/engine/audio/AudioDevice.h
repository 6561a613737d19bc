#pragma once
#include <AL/alc.h>

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Engine {
class SoundClip;

// The only door to the sound library: a fixed number of sources that the mixer starts and sets. Where there is no screen or no sound
// card, everything is rendered into memory instead, exactly as far as the frame's time has gone.
class AudioDevice {
public:
    static constexpr int SourceCount = 32;
    static AudioDevice& Shared();
    AudioDevice() = default;
    AudioDevice(const AudioDevice&) = delete;
    AudioDevice& operator=(const AudioDevice&) = delete;
    ~AudioDevice() { Close(); }

    void Open();  // nothing when it is open
    void Close();
    bool IsOpen() const { return _context != nullptr; }
    // After headphones were unplugged, say, or the system's sound service began anew. True: there is another card, and nothing plays.
    bool TryReplaceLostCard();
    void SetPaused(bool paused);

    void Start(int source, SoundClip& clip, bool loops);
    void Stop(int source);
    bool IsPlaying(int source) const;
    void SetPosition(int source, float seconds);
    // side: -1 left to 1 right
    void Set(int source, float gain, float pitch, float side);
    void SetLowPass(float openness);  // 1: off; for all sources

    void BeginChanges();  // what is set up to the end is heard at once
    void EndChanges(double seconds);

    std::span<const float> Heard() const { return _heard; }  // what the last frame rendered into memory; left and right in turn
    static constexpr int RenderRate = 22050;

private:
    bool OpenCard();
    bool OpenMemory();
    unsigned BufferOf(SoundClip& clip);

    // Packed music: the source plays pieces of a second, and each that is over is filled with what comes next.
    struct Stream {
        const SoundClip* Clip = nullptr;  // none: the source plays a buffer of its clip
        bool Loops = false;
        std::size_t Next = 0;
        std::array<unsigned, 3> Pieces{};
    };
    void Begin(int source, std::size_t sample);
    bool Queue(int source, unsigned piece);  // false: there is nothing more
    void RefillStreams();

    ALCdevice* _device = nullptr;
    ALCcontext* _context = nullptr;
    unsigned _number = 0;  // of this opening
    std::vector<unsigned> _sources, _buffers;
    std::array<Stream, SourceCount> _streams;
    std::vector<std::int16_t> _piece;
    unsigned _filter = 0;
    bool _isMemory = false, _isFiltered = false;
    double _unrendered = 0;
    std::vector<float> _heard;
};

}  // namespace Engine
