#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "tests/support/TestWorld.h"
#include "visuals/materials/DynamicMaterial.h"
#include "visuals/materials/ShinyAnimator.h"

using namespace Engine;
using namespace Brindle::Framework;

namespace {

constexpr int Count = 200;

// As in a long list of things that can be bought: nothing changes, and the next light is still to come.
void Resting(benchmark::State& state) {
    TestWorld world;
    Canvas& canvas = SceneObject::Make("Canvas", {}, true).Add<Canvas>();
    for (int i = 0; i < Count; ++i) {
        SceneObject& card = SceneObject::Make("Card", &canvas.GetTransform(), true);
        card.SetActive(false);
        card.Add<Image>();
        card.Add<Visuals::DynamicMaterial::DynamicMaterial>().Color = {0.2f, 0.8f, 0.5f};
        card.Add<Visuals::DynamicMaterial::Animator::Shiny::ShinyAnimator>().GlobalTimeSettings.FirstDelay = 1e9f;
        card.SetActive(true);
    }
    world.RunFor(1.5);
    for (auto _ : state) Core::Utilities::FastUpdate::UpdateFromComponent();
}

// What must be done at least: count down, and see that no value has changed.
void ByHand(benchmark::State& state) {
    struct Card {
        float Wait = 1e9f;
        float Values[12] = {}, Last[12] = {};
    };
    std::vector<Card> cards(Count);
    float delta = 1 / 60.f;
    int changes = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(delta);
        for (Card& card : cards) {
            card.Wait -= delta;
            for (int i = 0; i < 12; ++i) changes += card.Values[i] != card.Last[i];
        }
        benchmark::DoNotOptimize(changes);
    }
}
const Comparison resting("200 live pictures at rest, waiting to shine", Resting, "a countdown and a comparison each", ByHand, 70);

}  // namespace
