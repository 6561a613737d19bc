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

// Decodes the next sample. The nibble holds the difference to the previous one in units of the step size: a sign bit and three bits for
// the amount. Large differences increase the step size for the following samples, small ones reduce it.
void DecodeNibble(int nibble, int& sample, int& stepIndex) {
    const int stepSize = StepSizes[stepIndex];
    int difference = stepSize >> 3;
    if (nibble & 4) difference += stepSize;
    if (nibble & 2) difference += stepSize >> 1;
    if (nibble & 1) difference += stepSize >> 2;
    if (nibble & 8) difference = -difference;
    sample = std::clamp(sample + difference, -32768, 32767);

    constexpr int indexChanges[] = {-1, -1, -1, -1, 2, 4, 6, 8};
    stepIndex = std::clamp(stepIndex + indexChanges[nibble & 7], 0, LastStepIndex);
}

}  // namespace

PackedSound::PackedSound(std::string_view blocks, std::size_t blockSize) : _blockSize(blockSize) {
    if (blockSize <= HeaderSize || blocks.size() < blockSize) throw FormatError("the sound has no whole block");
    _blocks = blocks.substr(0, blocks.size() / blockSize * blockSize);
}

void PackedSound::Unpack(std::size_t first, std::span<std::int16_t> samples) const {
    std::size_t skipped = first % SamplesPerBlock();  // these are decoded as well, because each sample builds on the previous one
    std::size_t written = 0;
    for (std::size_t block = first / SamplesPerBlock(); written < samples.size(); ++block, skipped = 0) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(_blocks.data()) + block * _blockSize;
        int sample = static_cast<std::int16_t>(bytes[0] | bytes[1] << 8), stepIndex = std::min<int>(bytes[2], LastStepIndex);
        for (std::size_t i = 0; i < SamplesPerBlock() && written < samples.size(); ++i) {
            if (i > 0) {
                const int byte = bytes[HeaderSize + (i - 1) / 2];
                DecodeNibble(i % 2 == 1 ? byte & 15 : byte >> 4, sample, stepIndex);
            }
            if (i >= skipped) samples[written++] = static_cast<std::int16_t>(sample);
        }
    }
}

}  // namespace Engine
