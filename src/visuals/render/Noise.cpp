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

// The permutation table that is commonly used for gradient noise.
constexpr std::array<std::uint8_t, 256> Source{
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
constexpr bool IsPermutation() {
    std::array<bool, 256> seen{};
    for (const std::uint8_t number : Source) seen[number] = true;
    for (const bool isSeen : seen)
        if (!isSeen) return false;
    return true;
}
static_assert(IsPermutation());

constexpr int Gradients[12][3] = {{1, 1, 0},  {-1, 1, 0},  {1, -1, 0}, {-1, -1, 0}, {1, 0, 1},  {-1, 0, 1},
                                  {1, 0, -1}, {-1, 0, -1}, {0, 1, 1},  {0, -1, 1},  {0, 1, -1}, {0, -1, -1}};

int FastFloor(double x) { return x < 0 ? static_cast<int>(x) - 1 : static_cast<int>(x); }

struct Corner {
    int X, Y, Z;
};
// The second and third corner of the simplex that a point lies in, by the order of its coordinates.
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
    const int mixed = static_cast<int>((bits ^ bits >> 8 ^ bits >> 16 ^ bits >> 24) & 0xFF);
    for (std::size_t i = 0; i < Source.size(); ++i) _random[i] = _random[i + Source.size()] = Source[i] ^ mixed;
}

float Noise::Evaluate(Vec3 point) const {
    constexpr double skew = 1.0 / 3, unskew = 1.0 / 6;
    const double x = point.x, y = point.y, z = point.z, s = (x + y + z) * skew;
    const int i = FastFloor(x + s), j = FastFloor(y + s), k = FastFloor(z + s);
    const double t = (i + j + k) * unskew;
    const double x0 = x - (i - t), y0 = y - (j - t), z0 = z - (k - t);
    const auto [second, third] = MiddleCorners(x0, y0, z0);

    const auto at = [&](int index) { return _random[static_cast<std::size_t>(index)]; };
    const auto contribution = [&](const Corner& corner, double shift) {
        const double dx = x0 - corner.X + shift, dy = y0 - corner.Y + shift, dz = z0 - corner.Z + shift;
        const double falloff = 0.6 - dx * dx - dy * dy - dz * dz;
        if (falloff <= 0) return 0.0;
        const int hash = at((i & 255) + corner.X + at((j & 255) + corner.Y + at((k & 255) + corner.Z)));
        const int* gradient = Gradients[hash % 12];
        return falloff * falloff * falloff * falloff * (gradient[0] * dx + gradient[1] * dy + gradient[2] * dz);
    };
    return static_cast<float>(
        32 * (contribution({0, 0, 0}, 0) + contribution(second, unskew) + contribution(third, 2 * unskew) + contribution({1, 1, 1}, 0.5)));
}

// ---- Filters

static float ApplyMinimumAndStrength(const ABaseNoiseSettings& settings, float sum) {
    return std::max(0.f, sum - settings.MinValue) * settings.Strength;
}

float SimpleNoiseFilter::Evaluate(Vec3 point) const {
    float sum = 0, frequency = _settings->BaseRoughness, amplitude = 1;
    for (int layer = 0; layer < _settings->NumLayers; ++layer) {
        sum += (_noise.Evaluate(point * frequency + _settings->Center) + 1) * 0.5f * amplitude;
        frequency *= _settings->Roughness;
        amplitude *= _settings->Persistence;
    }
    return ApplyMinimumAndStrength(*_settings, sum);
}
float SimpleNoiseFilter::MaxPossibleValue() const {
    float sum = 0, amplitude = 1;
    for (int layer = 0; layer < _settings->NumLayers; ++layer, amplitude *= _settings->Persistence) sum += amplitude;
    return ApplyMinimumAndStrength(*_settings, sum);
}

float RigidNoiseFilter::Evaluate(Vec3 point) const {
    float sum = 0, frequency = _settings->BaseRoughness, amplitude = 1, weight = 1;
    for (int layer = 0; layer < _settings->NumLayers; ++layer) {
        const float ridge = 1 - std::abs(_noise.Evaluate(point * frequency + _settings->Center)), height = ridge * ridge * weight;
        weight = Math::Clamp01(height * _settings->WeightMultiplier);
        sum += height * amplitude;
        frequency *= _settings->Roughness;
        amplitude *= _settings->Persistence;
    }
    return ApplyMinimumAndStrength(*_settings, sum);
}
float RigidNoiseFilter::MaxPossibleValue() const {
    float sum = 0, amplitude = 1, weight = 1;
    for (int layer = 0; layer < _settings->NumLayers; ++layer, amplitude *= _settings->Persistence) {
        sum += weight * amplitude;
        weight = Math::Clamp01(weight * _settings->WeightMultiplier);
    }
    return ApplyMinimumAndStrength(*_settings, sum);
}

std::unique_ptr<INoiseFilter> NoiseFilterFactory::CreateNoiseFilter(Ref<ABaseNoiseSettings> settings) {
    return settings ? CreateNoiseFilter(settings, settings->Seed) : nullptr;
}
std::unique_ptr<INoiseFilter> NoiseFilterFactory::CreateNoiseFilter(Ref<ABaseNoiseSettings> settings, int seed) {
    if (auto* simple = Cast<SimpleNoiseSettings>(settings.Get())) return std::make_unique<SimpleNoiseFilter>(simple, seed);
    if (auto* rigid = Cast<RigidNoiseSettings>(settings.Get())) return std::make_unique<RigidNoiseFilter>(rigid, seed);
    return nullptr;
}

}  // namespace Orvik::NoiseGen
