#include "engine/audio/PackedSound.h"

#include <algorithm>

#include "engine/core/Error.h"

namespace Engine {
namespace {

constexpr int Steps[] = {7,    8,     9,     10,    11,    12,    13,    14,    16,    17,    19,    21,    23,    25,   28,
                         31,   34,    37,    41,    45,    50,    55,    60,    66,    73,    80,    88,    97,    107,  118,
                         130,  143,   157,   173,   190,   209,   230,   253,   279,   307,   337,   371,   408,   449,  494,
                         544,  598,   658,   724,   796,   876,   963,   1060,  1166,  1282,  1411,  1552,  1707,  1878, 2066,
                         2272, 2499,  2749,  3024,  3327,  3660,  4026,  4428,  4871,  5358,  5894,  6484,  7132,  7845, 8630,
                         9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767};
constexpr int LastStep = static_cast<int>(std::size(Steps)) - 1;

// One bit for up or down, three for how far. The farther, the longer the next steps.
void Follow(int code, int& sample, int& step) {
    const int size = Steps[step];
    const int way = (size >> 3) + (code & 4 ? size : 0) + (code & 2 ? size >> 1 : 0) + (code & 1 ? size >> 2 : 0);
    sample = std::clamp(code & 8 ? sample - way : sample + way, -32768, 32767);
    step = std::clamp(code & 4 ? step + 2 * (code & 3) + 2 : step - 1, 0, LastStep);
}

}  // namespace

PackedSound::PackedSound(std::string_view blocks, std::size_t blockSize) : _blockSize(blockSize) {
    if (blockSize <= HeadSize || blocks.size() < blockSize) throw FormatError("the sound has no whole block");
    _blocks = blocks.substr(0, blocks.size() / blockSize * blockSize);
}

void PackedSound::Unpack(std::size_t first, std::span<std::int16_t> into) const {
    std::size_t skipped = first % PerBlock(), done = 0;
    for (std::size_t block = first / PerBlock(); done < into.size(); ++block, skipped = 0) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(_blocks.data()) + block * _blockSize;
        int sample = static_cast<std::int16_t>(bytes[0] | bytes[1] << 8), step = std::min<int>(bytes[2], LastStep);
        for (std::size_t i = 0; i < PerBlock() && done < into.size(); ++i) {
            if (i > 0) Follow(bytes[HeadSize + (i - 1) / 2] >> (i % 2 ? 0 : 4) & 15, sample, step);
            if (i >= skipped) into[done++] = static_cast<std::int16_t>(sample);
        }
    }
}

}  // namespace Engine
