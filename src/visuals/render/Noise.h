#pragma once
#include <array>
#include <memory>

#include "engine/content/DataAsset.h"
#include "engine/core/MathTypes.h"

// Seeded 3D noise, summed over layers of rising frequency and falling amplitude. Filters follow changes of their settings, except the seed.
namespace Orvik::NoiseGen {

class Noise {  // simplex noise, -1 to 1
public:
    explicit Noise(int seed = 0) { Randomize(seed); }
    void Randomize(int seed);  // uses only the exclusive or of the four bytes, so there are 256 different noises
    float Evaluate(Engine::Vec3 point) const;

private:
    std::array<int, 512> _random{};
};

class ABaseNoiseSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ABaseNoiseSettings>& type);
    int Seed = 1234;
    float Strength = 1;
    int NumLayers = 1;
    float BaseRoughness = 1;                  // frequency of the first layer
    float Roughness = 2, Persistence = 0.5f;  // factors for the frequency and the amplitude of each further layer
    Engine::Vec3 Center{0};
    float MinValue = 0;  // subtracted from the sum; what is then below 0 becomes 0
};
class SimpleNoiseSettings : public ABaseNoiseSettings {
public:
    static void Describe(Engine::TypeBuilder<SimpleNoiseSettings>& type);
};
class RigidNoiseSettings : public ABaseNoiseSettings {  // noise with sharp ridges
public:
    static void Describe(Engine::TypeBuilder<RigidNoiseSettings>& type);
    float WeightMultiplier = 0.8f;  // the higher a layer is at a point, the stronger the next one is there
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

struct NoiseFilterFactory {  // returns null without settings, or if there is no filter for their type
    static std::unique_ptr<INoiseFilter> CreateNoiseFilter(Engine::Ref<ABaseNoiseSettings> settings);
    static std::unique_ptr<INoiseFilter> CreateNoiseFilter(Engine::Ref<ABaseNoiseSettings> settings, int seed);
};

struct NoiseLayer {
    static void Describe(Engine::TypeBuilder<NoiseLayer>& type);
    std::unique_ptr<INoiseFilter> GetNoiseFilter() const { return NoiseFilterFactory::CreateNoiseFilter(NoiseSettings); }
    std::unique_ptr<INoiseFilter> GetNoiseFilter(int seed) const { return NoiseFilterFactory::CreateNoiseFilter(NoiseSettings, seed); }

    bool Enabled = true, UseFirstLayerAsMask = false;  // for code that combines several layers
    Engine::Ref<ABaseNoiseSettings> NoiseSettings;
};

}  // namespace Orvik::NoiseGen
