#pragma once
#include <array>
#include <memory>

#include "engine/content/DataAsset.h"
#include "engine/core/MathTypes.h"

// 3D noise with a seed. A noise filter adds up layers of noise with different frequencies and amplitudes.
namespace Orvik::NoiseGen {

// Simplex noise with values from -1 to 1.
class Noise {
public:
    explicit Noise(int seed = 0) { Randomize(seed); }
    void Randomize(int seed);  // there are 256 different noises, so several seeds give the same noise
    float Evaluate(Engine::Vec3 point) const;

private:
    std::array<int, 512> _random{};  // 256 random bytes, stored twice, so that an index may exceed 255
};

class ABaseNoiseSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ABaseNoiseSettings>& type);
    int Seed = 1234;
    float Strength = 1;
    int NumLayers = 1;
    float BaseRoughness = 1;   // frequency of the first layer
    float Roughness = 2;       // factor by which the frequency changes from layer to layer
    float Persistence = 0.5f;  // factor by which the amplitude changes from layer to layer
    Engine::Vec3 Center{0};
    float MinValue = 0;  // subtracted from the sum of the layers; negative results become 0
};
class SimpleNoiseSettings : public ABaseNoiseSettings {
public:
    static void Describe(Engine::TypeBuilder<SimpleNoiseSettings>& type);
};
// Settings for noise with sharp ridges.
class RigidNoiseSettings : public ABaseNoiseSettings {
public:
    static void Describe(Engine::TypeBuilder<RigidNoiseSettings>& type);
    // The weight of a layer is this factor times the height of the previous layer at the same point, but at most 1.
    float WeightMultiplier = 0.8f;
};

class INoiseFilter {
public:
    virtual ~INoiseFilter() = default;
    virtual float Evaluate(Engine::Vec3 point) const = 0;
    virtual float MaxPossibleValue() const = 0;
};
class SimpleNoiseFilter : public INoiseFilter {
public:
    SimpleNoiseFilter(Engine::Ref<SimpleNoiseSettings> settings, int seed) : _settings(settings), _noise(seed) {}
    float Evaluate(Engine::Vec3 point) const override;
    float MaxPossibleValue() const override;

private:
    Engine::Ref<SimpleNoiseSettings> _settings;
    Noise _noise;
};
class RigidNoiseFilter : public INoiseFilter {
public:
    RigidNoiseFilter(Engine::Ref<RigidNoiseSettings> settings, int seed) : _settings(settings), _noise(seed) {}
    float Evaluate(Engine::Vec3 point) const override;
    float MaxPossibleValue() const override;

private:
    Engine::Ref<RigidNoiseSettings> _settings;
    Noise _noise;
};

// Both functions return null if the settings are null or no filter exists for their type.
struct NoiseFilterFactory {
    static std::unique_ptr<INoiseFilter> CreateNoiseFilter(Engine::Ref<ABaseNoiseSettings> settings);
    static std::unique_ptr<INoiseFilter> CreateNoiseFilter(Engine::Ref<ABaseNoiseSettings> settings, int seed);
};

struct NoiseLayer {
    static void Describe(Engine::TypeBuilder<NoiseLayer>& type);
    std::unique_ptr<INoiseFilter> GetNoiseFilter() const { return NoiseFilterFactory::CreateNoiseFilter(NoiseSettings); }
    std::unique_ptr<INoiseFilter> GetNoiseFilter(int seed) const { return NoiseFilterFactory::CreateNoiseFilter(NoiseSettings, seed); }

    bool Enabled = true, UseFirstLayerAsMask = false;  // GetNoiseFilter() ignores these values
    Engine::Ref<ABaseNoiseSettings> NoiseSettings;
};

}  // namespace Orvik::NoiseGen
