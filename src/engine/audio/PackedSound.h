#pragma once
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Engine {

// Samples compressed as IMA ADPCM, 4 bits each, in blocks that can be decoded independently. Only for use within engine/audio.
class PackedSound {
public:
    PackedSound() = default;
    PackedSound(std::string_view blocks, std::size_t blockSize);

    std::size_t SampleCount() const { return _blocks.size() / _blockSize * SamplesPerBlock(); }
    void Unpack(std::size_t first, std::span<std::int16_t> samples) const;  // decodes as many samples as fit into the span

private:
    static constexpr std::size_t HeaderSize = 4;  // bytes: the first sample and its step index; each byte after them holds two samples
    std::size_t SamplesPerBlock() const { return 1 + 2 * (_blockSize - HeaderSize); }

    std::string _blocks;
    std::size_t _blockSize = HeaderSize + 1;
};

}  // namespace Engine
