#include "engine/audio/SoundClip.h"

#include <SDL_audio.h>

#include <algorithm>
#include <map>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {
namespace {

std::size_t ReadLittleEndian(std::string_view bytes, std::size_t offset, int size) {
    std::size_t number = 0;
    for (int i = size - 1; i >= 0; --i) number = number << 8 | static_cast<unsigned char>(bytes[offset + static_cast<std::size_t>(i)]);
    return number;
}

// Returns the chunks of a RIFF file by name. Rejects a chunk that claims to be longer than the file, because SDL would allocate that much.
std::map<std::string_view, std::string_view> FindChunks(std::string_view bytes) {
    std::map<std::string_view, std::string_view> chunks;
    for (std::size_t offset = 12; offset + 8 <= bytes.size();) {
        const std::size_t size = ReadLittleEndian(bytes, offset + 4, 4);
        if (size > bytes.size() - offset - 8) throw FormatError("the sound is cut off");
        chunks.emplace(bytes.substr(offset, 4), bytes.substr(offset + 8, size));
        offset += 8 + size + size % 2;
    }
    return chunks;
}

int ReadSampleRate(std::string_view format) { return static_cast<int>(ReadLittleEndian(format, 4, 4)); }

bool IsMonoAdpcm(std::string_view format) {
    constexpr std::size_t imaAdpcm = 17;
    return format.size() >= 16 && ReadLittleEndian(format, 0, 2) == imaAdpcm && ReadLittleEndian(format, 2, 2) == 1 &&
           ReadSampleRate(format) > 0;
}

}  // namespace

void SoundClip::Describe(TypeBuilder<SoundClip>&) {}

Object& SoundClip::Read(std::string_view, std::string_view bytes) {
    auto chunks = FindChunks(bytes);
    const std::string_view format = chunks["fmt "];
    if (IsMonoAdpcm(format)) {
        const std::size_t blockSize = ReadLittleEndian(format, 12, 2);
        PackedSound packed(chunks["data"], blockSize);
        auto& clip = Objects::Make<SoundClip>(Origin::Loaded);
        clip._packed = std::move(packed);
        clip._sampleCount = clip._packed.SampleCount();
        const std::string_view fact = chunks["fact"];  // the number of samples without the padding of the last block
        if (fact.size() >= 4) clip._sampleCount = std::clamp<std::size_t>(ReadLittleEndian(fact, 0, 4), 1, clip._sampleCount);
        clip._sampleRate = ReadSampleRate(format);
        return clip;
    }

    // SDL reads every other format; convert it to mono with 16 bits.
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
    clip._sampleCount = clip._samples.size();
    clip._sampleRate = spec.freq;
    return clip;
}

}  // namespace Engine
