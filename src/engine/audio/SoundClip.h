#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/core/Object.h"

namespace Engine {

// A ".wav" file of the content: one channel of 16 bits.
class SoundClip : public Object {
public:
    static void Describe(TypeBuilder<SoundClip>& type);
    static Object& Read(std::string_view path, std::string_view bytes);  // unreadable: logged, and silent

    const std::vector<std::int16_t>& Samples() const { return _samples; }
    int Rate() const { return _rate; }
    float Length() const { return static_cast<float>(_samples.size()) / static_cast<float>(_rate); }  // seconds

private:
    friend class AudioDevice;
    std::vector<std::int16_t> _samples;
    int _rate = 22050;
    unsigned _buffer = 0, _device = 0;  // where it was uploaded, and to which opening of the device
};

}  // namespace Engine
