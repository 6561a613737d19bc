#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/audio/PackedSound.h"
#include "engine/core/Object.h"

namespace Engine {

// A ".wav" file of the content, of one channel. Music of 4 bits a sample stays packed and is unpacked as it plays: whole songs would take
// ten megabytes and a sixth of the start.
class SoundClip : public Object {
public:
    static void Describe(TypeBuilder<SoundClip>& type);
    static Object& Read(std::string_view path, std::string_view bytes);  // unreadable: logged, and silent

    int Rate() const { return _rate; }
    float Length() const { return static_cast<float>(_count) / static_cast<float>(_rate); }  // seconds

private:
    friend class AudioDevice;
    bool IsPacked() const { return _samples.size() < _count; }

    std::vector<std::int16_t> _samples;
    PackedSound _packed;     // or this
    std::size_t _count = 0;  // of samples
    int _rate = 22050;
    unsigned _buffer = 0, _device = 0;  // where it was uploaded, and to which opening of the device
};

}  // namespace Engine
