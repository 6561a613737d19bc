#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/audio/CompressedSound.h"
#include "engine/core/Object.h"

namespace Engine {

// A sound from a ".wav" file, converted to mono. Mono files in the format IMA ADPCM stay compressed and are decoded while they play, which
// saves memory and loading time.
class SoundClip : public Object {
public:
    static void Describe(TypeBuilder<SoundClip>& type);
    static Object& Read(std::string_view path, std::string_view bytes);  // throws a FormatError if the file cannot be decoded

    int SampleRate() const { return _sampleRate; }
    float Length() const { return static_cast<float>(_sampleCount) / static_cast<float>(_sampleRate); }  // seconds

private:
    static SoundClip& ReadAndDecode(std::string_view bytes);

    friend class AudioDevice;
    bool IsCompressed() const { return _samples.size() < _sampleCount; }

    std::vector<std::int16_t> _samples;  // empty if the clip is compressed
    CompressedSound _compressed;
    std::size_t _sampleCount = 0;
    int _sampleRate = 22050;  // samples per second
    // The OpenAL buffer with the samples. Only valid if _bufferGeneration is equal to the generation of the AudioDevice.
    unsigned _buffer = 0, _bufferGeneration = 0;
};

}  // namespace Engine
