#pragma once
#include <cstdint>

#include "engine/core/Random.h"

namespace Orvik::Utils {

// Interface of the random number generators. Integer ranges exclude max.
class IRandom {
public:
    virtual ~IRandom() = default;
    virtual float Next() = 0;
    virtual bool NextBool() = 0;
    virtual int NextInt() = 0;
    virtual int NextInt(int max) = 0;
    virtual int NextInt(int min, int max) = 0;
    virtual float NextFloat() = 0;
    virtual float NextFloat(float max) = 0;
    virtual float NextFloat(float min, float max) = 0;
};

// Uses the global generator of the engine, unless a derived class overrides Source(). Next() and NextFloat() may return exactly 1. If min <
// max, NextFloat(min, max) never returns max.
class EngineRandom : public IRandom {
public:
    float Next() override { return NextFloat(); }
    bool NextBool() override { return NextInt(0, 2) == 1; }
    int NextInt() override;
    int NextInt(int max) override { return NextInt(0, max); }
    int NextInt(int min, int max) override;
    float NextFloat() override;
    float NextFloat(float max) override { return NextFloat(0, max); }
    float NextFloat(float min, float max) override;
    void InitState(int seed) { Source().Seed(seed); }

protected:
    virtual Engine::RandomGenerator& Source() { return Engine::GlobalRandom(); }
};

// An EngineRandom with its own generator instead of the global one.
class StandaloneEngineRandom final : public EngineRandom {
protected:
    Engine::RandomGenerator& Source() override { return _localState; }

private:
    Engine::RandomGenerator _localState;
};

class SystemRandom final : public IRandom {  // unlike EngineRandom, Next() and NextFloat() never return exactly 1
public:
    SystemRandom();  // seeded from the clock
    explicit SystemRandom(int seed) { RandomInstance.Seed(seed); }
    explicit SystemRandom(Engine::RandomGenerator generator) : RandomInstance(generator) {}
    float Next() override;
    bool NextBool() override { return NextInt(0, 2) == 1; }
    int NextInt() override;
    int NextInt(int max) override { return NextInt(0, max); }
    int NextInt(int min, int max) override { return RandomInstance.Range(min, max); }
    float NextFloat() override { return Next(); }
    float NextFloat(float max) override;
    float NextFloat(float min, float max) override { return min + (max - min) * Next(); }

    Engine::RandomGenerator RandomInstance;
};

// Xorshift generator with 32 bits of state.
class RandomXS final : public IRandom {
public:
    static constexpr std::uint32_t DefaultSeed = 0x6E624EB7;
    RandomXS() = default;
    explicit RandomXS(std::uint32_t state) { InitState(state); }
    // Returns a generator with the default seed if `seed` is 0.
    static RandomXS GetNewWithZeroCheck(std::uint32_t seed) { return seed == 0 ? RandomXS() : RandomXS(seed); }
    static RandomXS GetNewWithDefaultSeed() { return {}; }
    void InitState(std::uint32_t seed);  // if the seed is 0, logs an error and uses DefaultSeed
    std::uint32_t CurrentState() const { return _state; }

    float Next() override;
    bool NextBool() override { return (NextRaw() & 1) == 1; }
    int NextInt() override { return NextBelow(0x7FFFFFFF); }
    int NextInt(int max) override;
    int NextInt(int min, int max) override;
    float NextFloat() override { return Next(); }
    float NextFloat(float max) override { return Next() * max; }
    float NextFloat(float min, float max) override { return min + (max - min) * Next(); }
    std::uint32_t NextUInt() { return NextRaw() - 1; }  // NextRaw() returns at least 1, so subtract 1 to include 0
    std::uint32_t NextUInt(std::uint32_t max) {
        return static_cast<std::uint32_t>(std::uint64_t(NextRaw()) * max >> 32);  // scales the number from [0, 2^32) to [0, max)
    }
    std::uint32_t NextUInt(std::uint32_t min, std::uint32_t max);
    double NextDouble();
    double NextDouble(double max) { return NextDouble() * max; }
    double NextDouble(double min, double max) { return min + (max - min) * NextDouble(); }

private:
    std::uint32_t NextRaw();
    int NextBelow(std::uint32_t max) { return static_cast<int>(NextUInt(max)); }

    std::uint32_t _state = DefaultSeed;
};

}  // namespace Orvik::Utils
