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

// Uses the global generator of the engine. Next() and NextFloat() may return exactly 1, but the overloads with max never return max.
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

// An EngineRandom with its own generator: the numbers depend only on the seed and do not affect the global generator.
class StandaloneEngineRandom final : public EngineRandom {
protected:
    Engine::RandomGenerator& Source() override { return _localState; }

private:
    Engine::RandomGenerator _localState;
};

class SystemRandom final : public IRandom {  // Next() and NextFloat() never return 1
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
    static RandomXS GetNewWithZeroCheck(std::uint32_t seed) { return seed == 0 ? RandomXS() : RandomXS(seed); }
    static RandomXS GetNewWithDefaultSeed() { return {}; }
    void InitState(std::uint32_t seed);  // replaces 0 by DefaultSeed and logs an error
    std::uint32_t CurrentState() const { return _state; }

    float Next() override;
    bool NextBool() override { return (NextRaw() & 1) == 1; }
    int NextInt() override { return NextBelow(0x7FFFFFFF); }
    int NextInt(int max) override;
    int NextInt(int min, int max) override;
    float NextFloat() override { return Next(); }
    float NextFloat(float max) override { return Next() * max; }
    float NextFloat(float min, float max) override { return min + (max - min) * Next(); }
    std::uint32_t NextUInt() { return NextRaw() - 1; }  // NextRaw() never returns 0
    std::uint32_t NextUInt(std::uint32_t max) { return static_cast<std::uint32_t>(std::uint64_t(NextRaw()) * max >> 32); }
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
