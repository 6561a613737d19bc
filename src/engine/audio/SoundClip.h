#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/audio/PackedSound.h"
#include "engine/core/Object.h"

namespace Engine {

// A mono sound from a ".wav" file. Music is stored as 4-bit ADPCM and decoded while it plays: decoding all songs when the game starts would
// take 10 MB of memory and a sixth of the loading time.
class SoundClip : public Object {
public:
    static void Describe(TypeBuilder<SoundClip>& type);
    static Object& Read(std::string_view path, std::string_view bytes);  // throws FormatError if the file is damaged

    int SampleRate() const { return _sampleRate; }
    float Length() const { return static_cast<float>(_sampleCount) / static_cast<float>(_sampleRate); }  // seconds

private:
    friend class AudioDevice;
    bool IsPacked() const { return _samples.size() < _sampleCount; }

    std::vector<std::int16_t> _samples;  // empty if the clip is packed
    PackedSound _packed;
    std::size_t _sampleCount = 0;  // number of samples
    int _sampleRate = 22050;
    unsigned _buffer = 0, _bufferGeneration = 0;  // OpenAL buffer with the samples; valid if its generation is that of the AudioDevice
};

}  // namespace Engine
