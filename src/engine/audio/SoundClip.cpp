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

// Returns the chunks of a RIFF file by name. Throws an error if a chunk claims to be longer than the file.
std::map<std::string_view, std::string_view> FindChunks(std::string_view bytes) {
    constexpr std::size_t fileHeaderSize = 12, nameSize = 4, chunkHeaderSize = 8;
    std::map<std::string_view, std::string_view> chunks;
    std::size_t offset = fileHeaderSize;
    while (offset + chunkHeaderSize <= bytes.size()) {
        // A chunk starts with its name and its size.
        const std::string_view name = bytes.substr(offset, nameSize);
        const std::size_t size = ReadLittleEndian(bytes, offset + nameSize, 4);
        offset += chunkHeaderSize;

        // Refuse a damaged file with a wrong size, because SDL would allocate that much memory.
        if (size > bytes.size() - offset) throw FormatError("the sound is cut off");
        chunks.emplace(name, bytes.substr(offset, size));

        const std::size_t padding = size % 2;  // the next chunk starts at an even offset
        offset += size + padding;
    }
    return chunks;
}

// The values of the chunk "fmt " that are needed here.
struct WaveFormat {
    std::size_t Encoding = 0, ChannelCount = 0, BlockSize = 0;
    int SampleRate = 0;
};

WaveFormat ReadFormat(std::string_view chunk) {
    constexpr std::size_t minSize = 16;
    if (chunk.size() < minSize) return {};
    return {.Encoding = ReadLittleEndian(chunk, 0, 2),
            .ChannelCount = ReadLittleEndian(chunk, 2, 2),
            .BlockSize = ReadLittleEndian(chunk, 12, 2),
            .SampleRate = static_cast<int>(ReadLittleEndian(chunk, 4, 4))};
}

bool IsMonoAdpcm(const WaveFormat& format) {
    constexpr std::size_t imaAdpcm = 17;
    return format.Encoding == imaAdpcm && format.ChannelCount == 1 && format.SampleRate > 0;
}

struct DecodedSound {
    std::vector<std::int16_t> Samples;
    int SampleRate;
};

// Returns the converted bytes.
std::vector<Uint8> RunConversion(SDL_AudioCVT conversion, const Uint8* data, Uint32 size) {
    // SDL converts the sound in place, so the buffer must be large enough for all intermediate steps.
    std::vector<Uint8> buffer(size * static_cast<std::size_t>(std::max(conversion.len_mult, 1)));
    std::copy_n(data, size, buffer.begin());
    conversion.buf = buffer.data();
    conversion.len = static_cast<int>(size);
    conversion.len_cvt = conversion.len;  // the size of the result, which SDL_ConvertAudio() changes
    if (conversion.needed) SDL_ConvertAudio(&conversion);

    buffer.resize(static_cast<std::size_t>(conversion.len_cvt));
    return buffer;
}

// Converts a sound to mono with 16 bits per sample.
DecodedSound ConvertToMono(const SDL_AudioSpec& spec, const Uint8* data, Uint32 size) {
    constexpr int channelCount = 1;
    SDL_AudioCVT conversion;
    SDL_BuildAudioCVT(&conversion, spec.format, spec.channels, spec.freq, AUDIO_S16SYS, channelCount, spec.freq);
    const std::vector<Uint8> converted = RunConversion(conversion, data, size);

    const auto* samples = reinterpret_cast<const std::int16_t*>(converted.data());
    const std::size_t sampleCount = converted.size() / sizeof(std::int16_t);
    return {{samples, samples + sampleCount}, spec.freq};
}

// Decodes a ".wav" file.
DecodedSound DecodeWithSdl(std::string_view bytes) {
    constexpr int closesFile = 1;
    SDL_RWops* file = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    SDL_AudioSpec spec{};
    Uint8* data = nullptr;
    Uint32 size = 0;
    if (!SDL_LoadWAV_RW(file, closesFile, &spec, &data, &size)) throw FormatError(SDL_GetError());

    DecodedSound sound = ConvertToMono(spec, data, size);
    SDL_FreeWAV(data);
    return sound;
}

}  // namespace

void SoundClip::Describe(TypeBuilder<SoundClip>&) {}

SoundClip& SoundClip::ReadAndDecode(std::string_view bytes) {
    DecodedSound decoded = DecodeWithSdl(bytes);
    auto& clip = Objects::Make<SoundClip>(Origin::Loaded);
    clip._samples = std::move(decoded.Samples);
    clip._sampleCount = clip._samples.size();
    clip._sampleRate = decoded.SampleRate;
    return clip;
}

// The last block may be padded. The chunk "fact" contains the number of samples without the padding.
static std::size_t CountSamples(const CompressedSound& compressed, std::string_view fact) {
    const std::size_t maxCount = compressed.SampleCount();
    return fact.size() < 4 ? maxCount : std::clamp<std::size_t>(ReadLittleEndian(fact, 0, 4), 1, maxCount);
}

Object& SoundClip::Read(std::string_view, std::string_view bytes) {
    auto chunks = FindChunks(bytes);
    const WaveFormat format = ReadFormat(chunks["fmt "]);

    if (!IsMonoAdpcm(format)) return ReadAndDecode(bytes);

    // Mono sounds in the format IMA ADPCM stay compressed and are decoded while they play.
    CompressedSound compressed(chunks["data"], format.BlockSize);
    auto& clip = Objects::Make<SoundClip>(Origin::Loaded);
    clip._compressed = std::move(compressed);
    clip._sampleCount = CountSamples(clip._compressed, chunks["fact"]);
    clip._sampleRate = format.SampleRate;
    return clip;
}

}  // namespace Engine
