#pragma once
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Engine {

// Sound that is compressed as IMA ADPCM: 4 bits for each sample, in blocks that can be decoded independently.
class CompressedSound {
public:
    CompressedSound() = default;
    CompressedSound(std::string_view blocks, std::size_t blockSize);

    std::size_t SampleCount() const { return _blocks.size() / _blockSize * SamplesPerBlock(); }
    void Decode(std::size_t firstSample, std::span<std::int16_t> samples) const;  // the sound must have enough samples to fill the span

private:
    // Each block starts with a header of this many bytes, which contains the first sample. Each following byte contains two samples.
    static constexpr std::size_t HeaderSize = 4;
    std::size_t SamplesPerBlock() const { return 1 + 2 * (_blockSize - HeaderSize); }
    const std::uint8_t* BlockAt(std::size_t index) const;
    static void DecodeBlock(const std::uint8_t* block, std::size_t firstSample, std::span<std::int16_t> samples);

    std::string _blocks;
    std::size_t _blockSize = HeaderSize + 1;
};

}  // namespace Engine
