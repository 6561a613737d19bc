#include "engine/audio/SoundClip.h"

#include <SDL_audio.h>

#include <algorithm>
#include <map>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {
namespace {

std::size_t NumberAt(std::string_view bytes, std::size_t at, int size) {
    std::size_t number = 0;
    for (int i = size - 1; i >= 0; --i) number = number << 8 | static_cast<unsigned char>(bytes[at + static_cast<std::size_t>(i)]);
    return number;
}

// By name. The library asks for as much memory as a chunk claims to be long.
std::map<std::string_view, std::string_view> ChunksOf(std::string_view bytes) {
    std::map<std::string_view, std::string_view> chunks;
    for (std::size_t at = 12; at + 8 <= bytes.size();) {
        const std::size_t size = NumberAt(bytes, at + 4, 4);
        if (size > bytes.size() - at - 8) throw FormatError("the sound is cut off");
        chunks.emplace(bytes.substr(at, 4), bytes.substr(at + 8, size));
        at += 8 + size + size % 2;
    }
    return chunks;
}

int RateIn(std::string_view format) { return static_cast<int>(NumberAt(format, 4, 4)); }

// And one channel, as all music here.
bool HasFourBits(std::string_view format) {
    constexpr std::size_t packed = 17;
    return format.size() >= 16 && NumberAt(format, 0, 2) == packed && NumberAt(format, 2, 2) == 1 && RateIn(format) > 0;
}

}  // namespace

void SoundClip::Describe(TypeBuilder<SoundClip>&) {}

Object& SoundClip::Read(std::string_view, std::string_view bytes) {
    auto chunks = ChunksOf(bytes);
    if (const std::string_view format = chunks["fmt "], length = chunks["fact"]; HasFourBits(format)) {
        PackedSound packed(chunks["data"], NumberAt(format, 12, 2));
        auto& clip = Objects::Make<SoundClip>(Origin::Loaded);
        clip._packed = std::move(packed);
        clip._count = clip._packed.Count();
        if (length.size() >= 4) clip._count = std::clamp<std::size_t>(NumberAt(length, 0, 4), 1, clip._count);
        clip._rate = RateIn(format);
        return clip;
    }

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
    clip._count = clip._samples.size();
    clip._rate = spec.freq;
    return clip;
}

}  // namespace Engine
