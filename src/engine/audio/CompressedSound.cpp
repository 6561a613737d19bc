#include "engine/audio/CompressedSound.h"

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

// The difference between two samples is (amount + 1/2) * stepSize / 4, with each term rounded down. The lower three bits of the nibble
// contain the amount, and the highest bit is the sign.
int DifferenceOf(int nibble, int stepSize) {
    int difference = stepSize / 8;
    if (nibble & 1) difference += stepSize / 4;
    if (nibble & 2) difference += stepSize / 2;
    if (nibble & 4) difference += stepSize;
    const bool isNegative = (nibble & 8) != 0;
    return isNegative ? -difference : difference;
}

// Decodes the samples of a block, which is compressed as IMA ADPCM, one after the other.
struct SampleDecoder {
    int Sample;     // the current sample
    int StepIndex;  // index in StepSizes, for the difference to the next sample

    void DecodeNext(int nibble) {
        Sample = std::clamp(Sample + DifferenceOf(nibble, StepSizes[StepIndex]), -32768, 32767);

        // Large differences increase the step size for the next samples, small differences reduce it.
        constexpr int indexChanges[] = {-1, -1, -1, -1, 2, 4, 6, 8};
        const int amount = nibble & 7;
        StepIndex = std::clamp(StepIndex + indexChanges[amount], 0, LastStepIndex);
    }
};

// Each byte contains two nibbles, the lower one first.
int NibbleAt(const std::uint8_t* bytes, std::size_t index) {
    const int byte = bytes[index / 2];
    return index % 2 == 0 ? byte & 15 : byte >> 4;
}

}  // namespace

CompressedSound::CompressedSound(std::string_view blocks, std::size_t blockSize) : _blockSize(blockSize) {
    if (blockSize <= HeaderSize || blocks.size() < blockSize) throw FormatError("the sound does not contain a complete block");
    const std::size_t blockCount = blocks.size() / blockSize;
    _blocks = blocks.substr(0, blockCount * blockSize);
}

const std::uint8_t* CompressedSound::BlockAt(std::size_t index) const {
    return reinterpret_cast<const std::uint8_t*>(_blocks.data()) + index * _blockSize;
}

void CompressedSound::Decode(std::size_t firstSample, std::span<std::int16_t> samples) const {
    std::size_t blockIndex = firstSample / SamplesPerBlock();
    std::size_t firstInBlock = firstSample % SamplesPerBlock();
    while (!samples.empty()) {
        const std::size_t count = std::min(samples.size(), SamplesPerBlock() - firstInBlock);
        DecodeBlock(BlockAt(blockIndex), firstInBlock, samples.first(count));
        samples = samples.subspan(count);

        // Continue at the start of the next block.
        ++blockIndex;
        firstInBlock = 0;
    }
}

// Decodes the samples of a block from `firstSample` on, until the span is full.
void CompressedSound::DecodeBlock(const std::uint8_t* block, std::size_t firstSample, std::span<std::int16_t> samples) {
    // The header contains the first sample and the step size. The other samples follow as nibbles.
    const int headerSample = static_cast<std::int16_t>(block[0] | block[1] << 8);
    const int headerStepIndex = std::min<int>(block[2], LastStepIndex);
    SampleDecoder decoder{.Sample = headerSample, .StepIndex = headerStepIndex};
    const std::uint8_t* nibbles = block + HeaderSize;

    // Each sample depends on the previous one, so the samples before `firstSample` have to be decoded, too.
    const std::size_t endSample = firstSample + samples.size();
    for (std::size_t i = 0; i < endSample; ++i) {
        if (i > 0) decoder.DecodeNext(NibbleAt(nibbles, i - 1));
        if (i >= firstSample) samples[i - firstSample] = static_cast<std::int16_t>(decoder.Sample);
    }
}

}  // namespace Engine
