#pragma once
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Engine {

// Samples of four bits, in blocks of which each can be unpacked alone. Private to the room.
class PackedSound {
public:
    PackedSound() = default;
    PackedSound(std::string_view blocks, std::size_t blockSize);

    std::size_t Count() const { return _blocks.size() / _blockSize * PerBlock(); }
    void Unpack(std::size_t first, std::span<std::int16_t> into) const;  // the samples from that one on

private:
    static constexpr std::size_t HeadSize = 4;  // a whole sample and its step; after it a byte holds two
    std::size_t PerBlock() const { return 1 + 2 * (_blockSize - HeadSize); }

    std::string _blocks;
    std::size_t _blockSize = HeadSize + 1;
};

}  // namespace Engine
