#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Localization.h"
#include "framework/currency/view/CurrencyDisplay.h"
#include "framework/rewards/display/CurrencyRewardDisplays.h"
#include "framework/rewards/display/MultiRewardInstanceDisplay.h"
#include "framework/rewards/display/ProbabilityDisplays.h"
#include "framework/rewards/display/RewardDisplaysPool.h"
#include "framework/ui/states/Toggles.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::Rewards;
using namespace Orvik::Rewards::CurrencyRewards;
using namespace Orvik::Rewards::Displays;
using CurrencySystem::Definitions::CurrencyDefinitionInt;

namespace {

struct RewardDisplayTest : testing::Test {
    RewardDisplayTest() { SceneObject::Make("Game").Add<Core::DefaultGame>(); }
    std::shared_ptr<CurrencyIntRewardDefinition> Chance(int amount, RandomMode mode, float probability) {
        auto definition = std::make_shared<CurrencyIntRewardDefinition>(Coins, amount);
        definition->SetRandomMode(mode);
        definition->SetProbability(probability);
        return definition;
    }
    IRewardInstance::Ptr Money(int amount) { return std::make_shared<CurrencyIntRewardInstance>(Coins, amount); }

    static void Read(const Transform& place, std::string& text) {  // every text that can be seen
        if (!place.GetSceneObject().IsActive()) return;
        if (const auto* label = place.Get<RichTextLabel>(); label && !label->Text().empty()) text += label->Text() + " ";
        for (const Transform& child : place.Children()) Read(child, text);
    }
    std::string Shown() const {
        std::string text;
        Read(*Place, text);
        return text;
    }
    TestWorld World;
    Ref<CurrencyDefinitionInt> Coins = Content::Load<CurrencyDefinitionInt>("Currencies/Coins");
    Ref<RectTransform> Place = RectTransform::From(&SceneObject::Make("Place", {}, true).GetTransform());
};

}  // namespace

TEST_F(RewardDisplayTest, ChancesAreShownInEveryMode) {
    const Ref<AvailableRewardDefinitionDisplays> displays = Content::Load<AvailableRewardDefinitionDisplays>("Rewards/ChanceDisplays");
    auto& controller = SceneObject::Make("Controller").Add<RewardDefinitionDisplayController>();
    SetField(controller, "_availableDisplays", displays);
    SetField(controller, "parentTransform", Place);
    using enum RandomMode;
    const auto range = std::make_shared<RandomCurrencyIntRewardDefinition>(Coins, 2, 5);
    range->Factor = 10;
    const auto group = [&](std::vector<float> weights) {
        auto multi = std::make_shared<MultiRewardDefinition>();
        for (const float weight : weights)
            multi->RewardDefinitions.push_back(Chance(static_cast<int>(multi->RewardDefinitions.size()), WeightedChance, weight));
        return multi;
    };
    const auto mixed = group({1, 1, 2, 0});
    mixed->RewardDefinitions.push_back(Chance(9, WithoutRandom, 1));
    const struct {
        IRewardDefinition::Ptr Reward;
        std::string_view Text;
    } cases[] = {{Chance(5, WithoutRandom, 0.5f), "5 "},
                 {Chance(5, PercentChance, 25), "5 25 % "},
                 {Chance(1200, ZeroToOneChance, 0.125f), "1,200 12.5 % "},
                 {Chance(5, ZeroToOneChance, 1 / 3.f), "5 33.33 % "},
                 {Chance(5, WeightedChance, 7), "5 100 % "},
                 {range, "20-50 "},
                 {mixed, "9 0 25 % / 1 25 % / 2 50 % "},
                 {std::make_shared<MultiRewardDefinition>(), ""}};
    for (const auto& each : cases) {
        controller.CleanDisplay();
        World.RunFrame();
        controller.SetRewardDefinition(each.Reward.get());
        EXPECT_EQ(Shown(), each.Text);
    }
    Localization::SetLanguage("de");
    controller.CleanDisplay();
    World.RunFrame();
    controller.SetRewardDefinition(cases[2].Reward.get());
    EXPECT_EQ(Shown(), "1.200 12,5 % ") << "as the player's language writes it";
    Localization::SetLanguage("en");
    controller.CleanDisplay();
    World.RunFrame();
    EXPECT_EQ(Place->ChildCount(), 0);

    // One chest among others: its chances are parts of its own.
    auto& preset = Content::MakeCopy(*Content::Load<RewardDefinitionDisplayPreset>("Rewards/Presets/MultiChance"));
    const Ref<SceneObject> nested = Instantiate(Content::Load<SceneObject>("Rewards/MultiChance"));
    SetField(*nested->Get<MultiRewardDefinitionDisplay>(), "UseNestedWeights", true);
    SetField(preset, "_displayTemplate", nested);
    const auto chest = group({1, 3});
    chest->SetRandomMode(WeightedChance);
    chest->SetProbability(1);
    EXPECT_TRUE(MultiRewardDefinitionDisplay::DisplayRewardDefinition(chest.get(), Place, {displays->Displays[0], &preset}, 4));
    EXPECT_EQ(Shown(), "0 6.25 % / 1 18.75 % ");
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(RewardDisplayTest, TheFirstPresetThatFitsShowsAReward) {
    const auto cards = Content::Load<AvailableRewardInstanceDisplays>("Rewards/RewardDisplays")->Displays;
    const auto make = [](DisplayListModificationType type, RewardInstanceDisplayPreset::List replace, RewardInstanceDisplayPreset::List add,
                         RewardInstanceDisplayPreset::List remove) {
        auto& preset = Content::Make<RewardInstanceDisplayPreset>();
        SetField(preset, "DisplayListModification", type);
        SetField(preset, "ReplaceByDisplayPresets", replace);
        SetField(preset, "AddDisplayPresets", add);
        SetField(preset, "RemoveDisplayPresets", remove);
        return Ref<RewardInstanceDisplayPreset>(&preset);
    };
    using enum DisplayListModificationType;
    const auto a = make(Unmodified, {}, {}, {}), b = make(Unmodified, {}, {}, {}), c = make(Unmodified, {}, {}, {});
    const RewardInstanceDisplayPreset::List list{a, b, a};
    EXPECT_EQ(make(Unmodified, {c}, {c}, {a})->GetDisplayPresetsForNestedDisplays(list), list);
    EXPECT_EQ(make(Replace, {c}, {}, {})->GetDisplayPresetsForNestedDisplays(list), (RewardInstanceDisplayPreset::List{c}));
    EXPECT_EQ(make(AddAndRemove, {}, {b, c}, {a, c})->GetDisplayPresetsForNestedDisplays(list),
              (RewardInstanceDisplayPreset::List{b, a, c}));

    const auto chest = std::make_shared<MultiRewardInstance>(
        std::vector{Money(5), IRewardInstance::Ptr(std::make_shared<EmptyRewardInstance>()),
                    IRewardInstance::Ptr(std::make_shared<MultiRewardInstance>(std::vector{Money(7), Money(9)}))});
    EXPECT_TRUE(MultiRewardInstanceDisplay::DisplayRewardInstance(chest.get(), Place, cards));
    EXPECT_EQ(Place->ChildCount(), 3) << "a card each, none for the chests, nothing for what no preset knows";
    EXPECT_EQ(Shown(), "5 7 9 ");
    EXPECT_FALSE(MultiRewardInstanceDisplay::DisplayRewardInstance(nullptr, Place, cards));
    EXPECT_FALSE(MultiRewardInstanceDisplay::DisplayRewardInstance(chest.get(), Place, {cards[0]}));
}

TEST_F(RewardDisplayTest, CardsAreUsedAgain) {
    const auto cards = Content::Load<AvailableRewardInstanceDisplays>("Rewards/RewardDisplays")->Displays;
    cards[0]->MaxPoolSize = 2;
    auto& pool = *Instantiate(Content::Load<SceneObject>("Managers/Rewards"))->Get<RewardDisplaysPool>();
    World.RunFrame();
    EXPECT_EQ(pool.GetTransform().ChildCount(), 2) << "three were asked for, two may wait";
    const Ref<ARewardDisplay> waiting = pool.GetTransform().Child(1).Get<ARewardDisplay>();
    const auto chest = std::make_shared<MultiRewardInstance>(std::vector{Money(1), Money(2), Money(3)});
    MultiRewardInstanceDisplay::DisplayRewardInstance(chest.get(), Place, cards);
    EXPECT_EQ(Shown(), "1 2 3 ");
    EXPECT_EQ(&Place->Child(0), &waiting->GetTransform());
    EXPECT_EQ(pool.GetTransform().ChildCount(), 0);
    ARewardDisplay::ReleaseToPool(Place);
    World.RunFrame();
    EXPECT_EQ(Place->ChildCount(), 0);
    EXPECT_EQ(pool.GetTransform().ChildCount(), 2);

    MultiRewardInstanceDisplay::DisplayRewardInstance(chest.get(), Place, cards);
    ARewardDisplay::ReleaseToPool(Place);  // one too many, which is there until the frame ends
    const Ref<RectTransform> next = RectTransform::From(&SceneObject::Make("Next", {}, true).GetTransform());
    for (int i = 0; i < 2; ++i) MultiRewardInstanceDisplay::DisplayRewardInstance(Money(4).get(), next, cards);
    ARewardDisplay::ReleaseToPool(Place);
    MultiRewardInstanceDisplay::DisplayRewardInstance(Money(5).get(), next, cards);
    World.RunFrame();
    EXPECT_EQ(next->ChildCount(), 3);
}

TEST_F(RewardDisplayTest, MoneyFillsTheSlotsInOrder) {
    auto& controller = Place->GetSceneObject().Add<CurrencyRIDisplayController>();
    std::vector<CurrencyRIDisplayController::CurrencyRewardInstanceDisplays> slots(2);
    for (auto& slot : slots) {
        SceneObject& object = SceneObject::Make("Slot", Place, true);
        slot.RootTransform = &object.GetTransform();
        slot.CurrencyDisplay = &object.Add<CurrencySystem::View::CurrencyDisplay>();
        SetField(*slot.CurrencyDisplay, "_ValueText", Utils::ToggleableField<Ref<RichTextLabel>>(&object.Add<RichTextLabel>()));
        auto& toggle = object.Add<StateControls::Toggle::ToggleSceneObject>();
        toggle.OnSceneObject = &object;
        slot.VisibilityToggle = &toggle;
    }
    SetField(controller, "RewardDisplays", slots);
    const auto chest = std::make_shared<MultiRewardInstance>(std::vector{Money(1), Money(2), Money(3)});
    controller.SetRewardInstance(chest.get());
    EXPECT_EQ(Shown(), "1 2 ");
    EXPECT_FALSE(controller.TryDisplayReward(chest.get()));
    controller.SetRewardInstance(Money(4).get());
    EXPECT_EQ(Shown(), "4 ");
    EXPECT_TRUE(controller.TryDisplayReward(std::make_shared<MultiRewardInstance>().get()));
    EXPECT_FALSE(controller.TryDisplayReward(std::make_shared<EmptyRewardInstance>().get()));
}

TEST_F(RewardDisplayTest, AChanceHasAWord) {
    ProbabilityIntervalTranslator& words = Content::Make<ProbabilityIntervalTranslator>();
    words.DefaultTerm = "sure";
    words.ProbabilityIntervals = {{0.1f, "rare"}, {0.5f, "good"}};
    const std::pair<float, std::string_view> cases[] = {{0, "rare"}, {0.1f, "rare"}, {0.10001f, "good"}, {0.6f, "sure"}, {NAN, "sure"}};
    for (const auto& [chance, word] : cases) EXPECT_EQ(words.GetTermForProbability(chance), word);

    SceneObject& card = Place->GetSceneObject();
    auto& display = card.Add<RandomRewardDefinitionDisplay>();
    auto& word = SceneObject::Make("Word", Place, true).Add<Localize>();
    auto& number = SceneObject::Make("Number", Place, true).Add<RichTextLabel>();
    auto& verbal = card.Add<ProbabilityVerbalDisplay>();
    auto& numeric = card.Add<ProbabilityNumericDisplay>();
    SetField(verbal, "LocalizedProbability", Ref<Localize>(&word));
    SetField(verbal, "ProbabilityTranslator", Ref<AProbabilityTranslator>(&words));
    SetField(numeric, "ProbabilityText", Ref<RichTextLabel>(&number));
    const auto show = [&](float chance) {
        display.SetRewardDefinition(*Chance(5, RandomMode::ZeroToOneChance, chance), 0);
        return word.Term() + " " + number.Text();
    };
    for (AProbabilityDisplay* view : std::initializer_list<AProbabilityDisplay*>{&verbal, &numeric}) view->OnShowView(nullptr);
    EXPECT_EQ(show(0.125f), "good 12.5 %");
    for (AProbabilityDisplay* view : std::initializer_list<AProbabilityDisplay*>{&verbal, &numeric}) view->OnHideView(nullptr);
    EXPECT_EQ(show(0.05f), "good 12.5 %") << "nobody sees it";
}
