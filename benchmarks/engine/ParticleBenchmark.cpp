#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/core/Math.h"
#include "engine/render/FrameEffects.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

constexpr int Count = 2000;

void MoveParticles(benchmark::State& state) {
    TestWorld world;
    ParticleSystem& system = SceneObject::Make("Smoke").Add<ParticleSystem>();
    Particle particle{};
    particle.Velocity = {1, 2, 0};
    particle.Lifetime = 1e9f;
    system.SetParticles(std::vector(Count, particle));
    for (auto _ : state) {
        AdvanceFrameEffects(1 / 60.f, 1 / 60.f);
        benchmark::DoNotOptimize(system.Particles().data());
    }
}

void MovePoints(benchmark::State& state) {
    std::vector<Vec3> places(Count), velocities(Count, Vec3(1, 2, 0));
    for (auto _ : state) {
        for (int i = 0; i < Count; ++i) places[static_cast<std::size_t>(i)] += velocities[static_cast<std::size_t>(i)] * (1 / 60.f);
        benchmark::DoNotOptimize(places.data());
    }
}

const Comparison particles("2,000 particles move on", MoveParticles, "a plain loop over places and speeds", MovePoints, 6);

}  // namespace
