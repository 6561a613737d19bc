#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/core/Math.h"
#include "engine/render/FrameEffects.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

constexpr std::size_t ParticleCount = 2000;

void MoveParticles(benchmark::State& state) {
    TestWorld world;
    ParticleSystem& system = SceneObject::Make("Smoke").Add<ParticleSystem>();
    Particle particle{};
    particle.Velocity = {1, 2, 0};
    particle.Lifetime = 1e9f;
    system.SetParticles(std::vector(ParticleCount, particle));
    for (auto _ : state) {
        AdvanceFrameEffects(1 / 60.f, 1 / 60.f);
        benchmark::DoNotOptimize(system.Particles().data());
    }
}

void MovePoints(benchmark::State& state) {
    std::vector<Vec3> positions(ParticleCount), velocities(ParticleCount, Vec3(1, 2, 0));
    for (auto _ : state) {
        for (std::size_t i = 0; i < ParticleCount; ++i) positions[i] += velocities[i] * (1 / 60.f);
        benchmark::DoNotOptimize(positions.data());
    }
}

const Comparison particles("moving 2,000 particles", MoveParticles, "a loop over positions and velocities", MovePoints, 6);

}  // namespace
