#pragma once
#include <array>
#include <memory>

#include "engine/content/DataAsset.h"
#include "engine/core/MathTypes.h"

// Seeded noise in space, summed in layers that grow finer and weaker. A filter follows later changes of its settings, but for the seed.
namespace Orvik::NoiseGen {

class Noise {  // -1 to 1, smooth
public:
    explicit Noise(int seed = 0) { Randomize(seed); }
    void Randomize(int seed);  // seeds whose four bytes are the same by exclusive-or give the same noise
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
    float BaseRoughness = 1, Roughness = 2, Persistence = 0.5f;  // of the first layer; how much finer and weaker the next is
    Engine::Vec3 Center{0};
    float MinValue = 0;  // what lies below is flat
};
class SimpleNoiseSettings : public ABaseNoiseSettings {
public:
    static void Describe(Engine::TypeBuilder<SimpleNoiseSettings>& type);
};
class RigidNoiseSettings : public ABaseNoiseSettings {  // ridges
public:
    static void Describe(Engine::TypeBuilder<RigidNoiseSettings>& type);
    float WeightMultiplier = 0.8f;  // detail gathers where the layer before is high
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

struct NoiseFilterFactory {  // none: no settings, or of another kind
    static std::unique_ptr<INoiseFilter> CreateNoiseFilter(Engine::Ref<ABaseNoiseSettings> settings);
    static std::unique_ptr<INoiseFilter> CreateNoiseFilter(Engine::Ref<ABaseNoiseSettings> settings, int seed);
};

struct NoiseLayer {
    static void Describe(Engine::TypeBuilder<NoiseLayer>& type);
    std::unique_ptr<INoiseFilter> GetNoiseFilter() const { return NoiseFilterFactory::CreateNoiseFilter(NoiseSettings); }
    std::unique_ptr<INoiseFilter> GetNoiseFilter(int seed) const { return NoiseFilterFactory::CreateNoiseFilter(NoiseSettings, seed); }

    bool Enabled = true, UseFirstLayerAsMask = false;  // for whoever adds up several
    Engine::Ref<ABaseNoiseSettings> NoiseSettings;
};

}  // namespace Orvik::NoiseGen
