#include "engine/audio/PackedSound.h"

#include <algorithm>

#include "engine/core/Error.h"

namespace Engine {
namespace {

constexpr int StepSizes[] = {7,    8,     9,     10,    11,    12,    13,    14,    16,    17,    19,    21,    23,    25,   28,
                             31,   34,    37,    41,    45,    50,    55,    60,    66,    73,    80,    88,    97,    107,  118,
                             130,  143,   157,   173,   190,   209,   230,   253,   279,   307,   337,   371,   408,   449,  494,
                             544,  598,   658,   724,   796,   876,   963,   1060,  1166,  1282,  1411,  1552,  1707,  1878, 2066,
                             2272, 2499,  2749,  3024,  3327,  3660,  4026,  4428,  4871,  5358,  5894,  6484,  7132,  7845, 8630,
                             9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767};
constexpr int LastStepIndex = static_cast<int>(std::size(StepSizes)) - 1;

// Decodes the next sample of a sound that is packed with ADPCM.
void DecodeNibble(int nibble, int& sample, int& stepIndex) {
    // The nibble contains the difference to the previous sample as a multiple of the step size: one bit for the sign and three bits for
    // the amount.
    const int stepSize = StepSizes[stepIndex];
    int difference = stepSize >> 3;
    if (nibble & 4) difference += stepSize;
    if (nibble & 2) difference += stepSize >> 1;
    if (nibble & 1) difference += stepSize >> 2;
    if (nibble & 8) difference = -difference;
    sample = std::clamp(sample + difference, -32768, 32767);

    // Large differences increase the step size for the next samples, small differences reduce it.
    constexpr int indexChanges[] = {-1, -1, -1, -1, 2, 4, 6, 8};
    stepIndex = std::clamp(stepIndex + indexChanges[nibble & 7], 0, LastStepIndex);
}

// Each byte contains two nibbles, the lower one first.
int NibbleAt(const std::uint8_t* bytes, std::size_t index) {
    const int byte = bytes[index / 2];
    return index % 2 == 0 ? byte & 15 : byte >> 4;
}

}  // namespace

PackedSound::PackedSound(std::string_view blocks, std::size_t blockSize) : _blockSize(blockSize) {
    if (blockSize <= HeaderSize || blocks.size() < blockSize) throw FormatError("the sound does not contain a complete block");
    const std::size_t blockCount = blocks.size() / blockSize;
    _blocks = blocks.substr(0, blockCount * blockSize);
}

void PackedSound::Decode(std::size_t firstSample, std::span<std::int16_t> samples) const {
    // Decoding begins at the start of the block, because each sample depends on the previous one. The samples before `firstSample` are
    // decoded but not written.
    std::size_t blockIndex = firstSample / SamplesPerBlock();
    std::size_t skippedCount = firstSample % SamplesPerBlock();

    std::size_t writtenCount = 0;
    while (writtenCount < samples.size()) {
        // The header of a block contains its first sample and the step size.
        const auto* block = reinterpret_cast<const std::uint8_t*>(_blocks.data()) + blockIndex * _blockSize;
        int sample = static_cast<std::int16_t>(block[0] | block[1] << 8);
        int stepIndex = std::min<int>(block[2], LastStepIndex);

        // The other samples follow as nibbles.
        for (std::size_t i = 0; i < SamplesPerBlock() && writtenCount < samples.size(); ++i) {
            if (i > 0) DecodeNibble(NibbleAt(block + HeaderSize, i - 1), sample, stepIndex);
            if (i >= skippedCount) samples[writtenCount++] = static_cast<std::int16_t>(sample);
        }

        ++blockIndex;
        skippedCount = 0;
    }
}

}  // namespace Engine
