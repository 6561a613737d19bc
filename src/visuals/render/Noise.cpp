#include "visuals/render/Noise.h"

#include <cmath>

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Orvik::NoiseGen {

void ABaseNoiseSettings::Describe(TypeBuilder<ABaseNoiseSettings>& type) {
    type.Base<DataAsset>()
        .Field<&ABaseNoiseSettings::Seed>("Seed")
        .Field<&ABaseNoiseSettings::Strength>("Strength")
        .Field<&ABaseNoiseSettings::NumLayers>("NumLayers")
        .Field<&ABaseNoiseSettings::BaseRoughness>("BaseRoughness")
        .Field<&ABaseNoiseSettings::Roughness>("Roughness")
        .Field<&ABaseNoiseSettings::Persistence>("Persistence")
        .Field<&ABaseNoiseSettings::Center>("Center")
        .Field<&ABaseNoiseSettings::MinValue>("MinValue");
}
void SimpleNoiseSettings::Describe(TypeBuilder<SimpleNoiseSettings>& type) { type.Base<ABaseNoiseSettings>(); }
void RigidNoiseSettings::Describe(TypeBuilder<RigidNoiseSettings>& type) {
    type.Base<ABaseNoiseSettings>().Field<&RigidNoiseSettings::WeightMultiplier>("WeightMultiplier");
}
void NoiseLayer::Describe(TypeBuilder<NoiseLayer>& type) {
    type.Field<&NoiseLayer::Enabled>("Enabled")
        .Field<&NoiseLayer::UseFirstLayerAsMask>("UseFirstLayerAsMask")
        .Field<&NoiseLayer::NoiseSettings>("NoiseSettings");
}

// ---- Simplex noise

namespace {

// All values of a byte, in a fixed random order.
constexpr std::array<std::uint8_t, 256> PermutationTable{
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,  69,  142, 8,   99,  37,  240,
    21,  10,  23,  190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,  94,  252, 219, 203, 117, 35,  11,  32,  57,  177, 33,  88,
    237, 149, 56,  87,  174, 20,  125, 136, 171, 168, 68,  175, 74,  165, 71,  134, 139, 48,  27,  166, 77,  146, 158, 231, 83,  111,
    229, 122, 60,  211, 133, 230, 220, 105, 92,  41,  55,  46,  245, 40,  244, 102, 143, 54,  65,  25,  63,  161, 1,   216, 80,  73,
    209, 76,  132, 187, 208, 89,  18,  169, 200, 196, 135, 130, 116, 188, 159, 86,  164, 100, 109, 198, 173, 186, 3,   64,  52,  217,
    226, 250, 124, 123, 5,   202, 38,  147, 118, 126, 255, 82,  85,  212, 207, 206, 59,  227, 47,  16,  58,  17,  182, 189, 28,  42,
    223, 183, 170, 213, 119, 248, 152, 2,   44,  154, 163, 70,  221, 153, 101, 155, 167, 43,  172, 9,   129, 22,  39,  253, 19,  98,
    108, 110, 79,  113, 224, 232, 178, 185, 112, 104, 218, 246, 97,  228, 251, 34,  242, 193, 238, 210, 144, 12,  191, 179, 162, 241,
    81,  51,  145, 235, 249, 14,  239, 107, 49,  192, 214, 31,  181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,  127, 4,
    150, 254, 138, 236, 205, 93,  222, 114, 67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180};
constexpr bool ContainsEachByteOnce() {
    std::array<bool, 256> isPresent{};
    for (const std::uint8_t byte : PermutationTable) isPresent[byte] = true;
    for (const bool isBytePresent : isPresent)
        if (!isBytePresent) return false;
    return true;
}
static_assert(ContainsEachByteOnce());

constexpr int Gradients[12][3] = {{1, 1, 0},  {-1, 1, 0},  {1, -1, 0}, {-1, -1, 0}, {1, 0, 1},  {-1, 0, 1},
                                  {1, 0, -1}, {-1, 0, -1}, {0, 1, 1},  {0, -1, 1},  {0, 1, -1}, {0, -1, -1}};

int FastFloor(double x) { return x < 0 ? static_cast<int>(x) - 1 : static_cast<int>(x); }

struct Corner {
    int X, Y, Z;
};
// A cell of the noise grid consists of six tetrahedra, which all contain the corners (0, 0, 0) and (1, 1, 1). Returns the other two corners
// of the tetrahedron that contains the point.
std::pair<Corner, Corner> MiddleCorners(double x, double y, double z) {
    if (x >= y) {
        if (y >= z) return {{1, 0, 0}, {1, 1, 0}};
        if (x >= z) return {{1, 0, 0}, {1, 0, 1}};
        return {{0, 0, 1}, {1, 0, 1}};
    }
    if (y < z) return {{0, 0, 1}, {0, 1, 1}};
    if (x < z) return {{0, 1, 0}, {0, 1, 1}};
    return {{0, 1, 0}, {1, 1, 0}};
}

}  // namespace

void Noise::Randomize(int seed) {
    const auto bits = static_cast<std::uint32_t>(seed);
    const int seedByte = static_cast<int>((bits ^ (bits >> 8) ^ (bits >> 16) ^ (bits >> 24)) & 0xFF);
    for (std::size_t i = 0; i < PermutationTable.size(); ++i) {
        const int randomByte = PermutationTable[i] ^ seedByte;
        _random[i] = randomByte;
        _random[i + PermutationTable.size()] = randomByte;
    }
}

float Noise::Evaluate(Vec3 point) const {
    // Find the grid cell that contains the point. The grid is skewed: it is compressed along the diagonal (1, 1, 1).
    constexpr double skewFactor = 1.0 / 3, unskewFactor = 1.0 / 6;
    const double x = point.x, y = point.y, z = point.z;
    const double skew = (x + y + z) * skewFactor;
    const int cellX = FastFloor(x + skew), cellY = FastFloor(y + skew), cellZ = FastFloor(z + skew);

    // Offset of the point from the first corner of the cell, without the skew.
    const double unskew = (cellX + cellY + cellZ) * unskewFactor;
    const double offsetX = x - (cellX - unskew), offsetY = y - (cellY - unskew), offsetZ = z - (cellZ - unskew);

    // Each corner has a random gradient, whose influence ends at a fixed distance from the corner.
    const auto randomByte = [&](int index) { return _random[static_cast<std::size_t>(index)]; };
    const auto gradientOf = [&](const Corner& corner) {
        const int hashZ = randomByte((cellZ & 255) + corner.Z);
        const int hashYZ = randomByte((cellY & 255) + corner.Y + hashZ);
        const int hashXYZ = randomByte((cellX & 255) + corner.X + hashYZ);
        return Gradients[hashXYZ % 12];
    };
    const auto influenceOf = [&](const Corner& corner) {
        const double cornerUnskew = (corner.X + corner.Y + corner.Z) * unskewFactor;
        const double dx = offsetX - corner.X + cornerUnskew;
        const double dy = offsetY - corner.Y + cornerUnskew;
        const double dz = offsetZ - corner.Z + cornerUnskew;
        constexpr double squaredRadius = 0.6;
        const double falloff = squaredRadius - dx * dx - dy * dy - dz * dz;
        if (falloff <= 0) return 0.0;
        const int* gradient = gradientOf(corner);
        const double height = gradient[0] * dx + gradient[1] * dy + gradient[2] * dz;
        return falloff * falloff * falloff * falloff * height;
    };

    // Add up the influences of the four corners of the tetrahedron that contains the point.
    const auto [secondCorner, thirdCorner] = MiddleCorners(offsetX, offsetY, offsetZ);
    const double sum = influenceOf({0, 0, 0}) + influenceOf(secondCorner) + influenceOf(thirdCorner) + influenceOf({1, 1, 1});
    constexpr double scale = 32;  // gives values from -1 to 1
    return static_cast<float>(scale * sum);
}

// ---- Filters

static float ApplyMinimumAndStrength(const ABaseNoiseSettings& settings, float sum) {
    return std::max(0.f, sum - settings.MinValue) * settings.Strength;
}

float SimpleNoiseFilter::Evaluate(Vec3 point) const {
    // Add up layers of noise with different frequencies and amplitudes.
    float sum = 0, frequency = _settings->BaseRoughness, amplitude = 1;
    for (int layer = 0; layer < _settings->NumLayers; ++layer) {
        const float noise = _noise.Evaluate(point * frequency + _settings->Center);
        const float height = (noise + 1) * 0.5f;  // from 0 to 1
        sum += height * amplitude;
        frequency *= _settings->Roughness;
        amplitude *= _settings->Persistence;
    }
    return ApplyMinimumAndStrength(*_settings, sum);
}
float SimpleNoiseFilter::MaxPossibleValue() const {
    float sum = 0, amplitude = 1;
    for (int layer = 0; layer < _settings->NumLayers; ++layer) {
        sum += amplitude;
        amplitude *= _settings->Persistence;
    }
    return ApplyMinimumAndStrength(*_settings, sum);
}

float RigidNoiseFilter::Evaluate(Vec3 point) const {
    // Add up layers of noise with different frequencies and amplitudes.
    float sum = 0, frequency = _settings->BaseRoughness, amplitude = 1;
    float weight = 1;  // Reduces the effect of a layer where the previous layer is low, so that valleys stay smooth.
    for (int layer = 0; layer < _settings->NumLayers; ++layer) {
        const float noise = _noise.Evaluate(point * frequency + _settings->Center);
        const float ridge = 1 - std::abs(noise);  // 1 where the noise is 0
        const float height = ridge * ridge * weight;
        weight = Math::Clamp01(height * _settings->WeightMultiplier);
        sum += height * amplitude;
        frequency *= _settings->Roughness;
        amplitude *= _settings->Persistence;
    }
    return ApplyMinimumAndStrength(*_settings, sum);
}
float RigidNoiseFilter::MaxPossibleValue() const {
    float sum = 0, amplitude = 1, weight = 1;
    for (int layer = 0; layer < _settings->NumLayers; ++layer) {
        sum += weight * amplitude;
        weight = Math::Clamp01(weight * _settings->WeightMultiplier);
        amplitude *= _settings->Persistence;
    }
    return ApplyMinimumAndStrength(*_settings, sum);
}

std::unique_ptr<INoiseFilter> NoiseFilterFactory::CreateNoiseFilter(Ref<ABaseNoiseSettings> settings) {
    return settings ? CreateNoiseFilter(settings, settings->Seed) : nullptr;
}
std::unique_ptr<INoiseFilter> NoiseFilterFactory::CreateNoiseFilter(Ref<ABaseNoiseSettings> settings, int seed) {
    auto* simpleSettings = Cast<SimpleNoiseSettings>(settings.Get());
    if (simpleSettings) return std::make_unique<SimpleNoiseFilter>(simpleSettings, seed);
    auto* rigidSettings = Cast<RigidNoiseSettings>(settings.Get());
    if (rigidSettings) return std::make_unique<RigidNoiseFilter>(rigidSettings, seed);
    return nullptr;
}

}  // namespace Orvik::NoiseGen
