#include "engine/audio/SoundClip.h"

#include <SDL_audio.h>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {

void SoundClip::Describe(TypeBuilder<SoundClip>&) {}

// The library asks for as much memory as a chunk claims to be long.
static bool HasWholeChunks(std::string_view bytes) {
    for (std::size_t at = 12; at + 8 <= bytes.size();) {
        std::size_t size = 0;
        for (int i = 3; i >= 0; --i) size = size << 8 | static_cast<unsigned char>(bytes[at + 4 + static_cast<std::size_t>(i)]);
        if (size > bytes.size() - at - 8) return false;
        at += 8 + size + size % 2;
    }
    return true;
}

Object& SoundClip::Read(std::string_view, std::string_view bytes) {
    if (!HasWholeChunks(bytes)) throw FormatError("the sound is cut off");
    SDL_AudioSpec spec{};
    Uint8* data = nullptr;
    Uint32 size = 0;
    if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, &spec, &data, &size))
        throw FormatError(SDL_GetError());
    SDL_AudioCVT convert;
    SDL_BuildAudioCVT(&convert, spec.format, spec.channels, spec.freq, AUDIO_S16SYS, 1, spec.freq);
    std::vector<Uint8> buffer(size * static_cast<std::size_t>(std::max(convert.len_mult, 1)));
    std::copy_n(data, size, buffer.begin());
    SDL_FreeWAV(data);
    convert.buf = buffer.data();
    convert.len = convert.len_cvt = static_cast<int>(size);
    if (convert.needed) SDL_ConvertAudio(&convert);

    auto& clip = Objects::Make<SoundClip>(Origin::Loaded);
    const auto* samples = reinterpret_cast<const std::int16_t*>(buffer.data());
    clip._samples.assign(samples, samples + convert.len_cvt / 2);
    clip._rate = spec.freq;
    return clip;
}

}  // namespace Engine
