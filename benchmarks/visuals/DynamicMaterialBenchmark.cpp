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

constexpr int CardCount = 200;

// No colour changes, and no highlight moves across a card during the measurement.
void UpdateUnchangedCards(benchmark::State& state) {
    constexpr float Never = 1e9f;
    TestWorld world;
    Canvas& canvas = SceneObject::Make("Canvas", {}, true).Add<Canvas>();
    for (int i = 0; i < CardCount; ++i) {
        SceneObject& card = SceneObject::Make("Card", &canvas.GetTransform(), true);
        card.SetActive(false);
        card.Add<Image>();
        card.Add<Visuals::DynamicMaterial::DynamicMaterial>().Color = {0.2f, 0.8f, 0.5f};
        card.Add<Visuals::DynamicMaterial::Animator::Shiny::ShinyAnimator>().GlobalTimeSettings.FirstDelay = Never;
        card.SetActive(true);
    }
    world.RunFor(1.5);
    for (auto _ : state) Core::Utilities::FastUpdate::UpdateFromComponent();
}

// Only advances a timer of each card and compares its values.
void CompareValues(benchmark::State& state) {
    constexpr int ValueCount = 12;
    struct Card {
        float RemainingDelay = 1e9f;
        float Values[ValueCount] = {}, PreviousValues[ValueCount] = {};
    };
    std::vector<Card> cards(CardCount);
    float deltaTime = 1 / 60.f;
    int changeCount = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(deltaTime);
        for (Card& card : cards) {
            card.RemainingDelay -= deltaTime;
            for (int i = 0; i < ValueCount; ++i) changeCount += card.Values[i] != card.PreviousValues[i];
        }
        benchmark::DoNotOptimize(changeCount);
    }
}
const Comparison unchangedCards("200 unchanged images with a DynamicMaterial", UpdateUnchangedCards, "a timer and 12 comparisons per image",
                                CompareValues, 70);

}  // namespace
