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
    std::shared_ptr<CurrencyIntRewardDefinition> MakeDefinition(int amount, RandomMode mode, float probability) {
        auto definition = std::make_shared<CurrencyIntRewardDefinition>(Coins, amount);
        definition->SetRandomMode(mode);
        definition->SetProbability(probability);
        return definition;
    }
    IRewardInstance::Ptr MakeCoins(int amount) { return std::make_shared<CurrencyIntRewardInstance>(Coins, amount); }

    static void AppendVisibleTexts(const Transform& transform, std::string& text) {
        if (!transform.GetSceneObject().IsActive()) return;
        const auto* label = transform.Get<RichTextLabel>();
        if (label && !label->Text().empty()) text += label->Text() + " ";
        for (const Transform& child : transform.Children()) AppendVisibleTexts(child, text);
    }
    std::string VisibleTexts() const {
        std::string text;
        AppendVisibleTexts(*Parent, text);
        return text;
    }
    TestWorld World;
    Ref<CurrencyDefinitionInt> Coins = Content::Load<CurrencyDefinitionInt>("Currencies/Coins");
    Ref<RectTransform> Parent = RectTransform::From(&SceneObject::Make("Place", {}, true).GetTransform());
};

}  // namespace

TEST_F(RewardDisplayTest, ProbabilitiesAreShownInEveryMode) {
    const Ref<AvailableRewardDefinitionDisplays> displays = Content::Load<AvailableRewardDefinitionDisplays>("Rewards/ChanceDisplays");
    auto& controller = SceneObject::Make("Controller").Add<RewardDefinitionDisplayController>();
    SetField(controller, "_availableDisplays", displays);
    SetField(controller, "parentTransform", Parent);
    using enum RandomMode;
    const auto range = std::make_shared<RandomCurrencyIntRewardDefinition>(Coins, 2, 5);
    range->Factor = 10;
    const auto makeWeightedRewards = [&](std::vector<float> weights) {  // each reward has its index as its amount
        auto multi = std::make_shared<MultiRewardDefinition>();
        for (const float weight : weights) {
            const int amount = static_cast<int>(multi->RewardDefinitions.size());
            multi->RewardDefinitions.push_back(MakeDefinition(amount, WeightedChance, weight));
        }
        return multi;
    };
    const auto mixed = makeWeightedRewards({1, 1, 2, 0});
    mixed->RewardDefinitions.push_back(MakeDefinition(9, WithoutRandom, 1));
    const struct {
        IRewardDefinition::Ptr Reward;
        std::string_view ExpectedText;
    } cases[] = {{MakeDefinition(5, WithoutRandom, 0.5f), "5 "},
                 {MakeDefinition(5, PercentChance, 25), "5 25 % "},
                 {MakeDefinition(1200, ZeroToOneChance, 0.125f), "1,200 12.5 % "},
                 {MakeDefinition(5, ZeroToOneChance, 1 / 3.f), "5 33.33 % "},
                 {MakeDefinition(5, WeightedChance, 7), "5 100 % "},
                 {range, "20-50 "},
                 {mixed, "9 0 25 % / 1 25 % / 2 50 % "},
                 {std::make_shared<MultiRewardDefinition>(), ""}};
    for (const auto& test : cases) {
        controller.CleanDisplay();
        World.RunFrame();
        controller.SetRewardDefinition(test.Reward.get());
        EXPECT_EQ(VisibleTexts(), test.ExpectedText);
    }
    Localization::SetLanguage("de");
    controller.CleanDisplay();
    World.RunFrame();
    controller.SetRewardDefinition(cases[2].Reward.get());
    EXPECT_EQ(VisibleTexts(), "1.200 12,5 % ") << "numbers must have the format of the player's language";
    Localization::SetLanguage("en");
    controller.CleanDisplay();
    World.RunFrame();
    EXPECT_EQ(Parent->ChildCount(), 0);

    // A reward in a chest: its probability is multiplied by that of the chest, whose weight is 1 of 4.
    auto& preset = Content::MakeCopy(*Content::Load<RewardDefinitionDisplayPreset>("Rewards/Presets/MultiChance"));
    const Ref<SceneObject> nested = Instantiate(Content::Load<SceneObject>("Rewards/MultiChance"));
    SetField(*nested->Get<MultiRewardDefinitionDisplay>(), "UseNestedWeights", true);
    SetField(preset, "_displayTemplate", nested);
    const auto chest = makeWeightedRewards({1, 3});
    chest->SetRandomMode(WeightedChance);
    chest->SetProbability(1);
    EXPECT_TRUE(MultiRewardDefinitionDisplay::DisplayRewardDefinition(chest.get(), Parent, {displays->Displays[0], &preset}, 4));
    EXPECT_EQ(VisibleTexts(), "0 6.25 % / 1 18.75 % ");
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(RewardDisplayTest, ARewardIsShownByTheFirstSuitablePreset) {
    const auto cards = Content::Load<AvailableRewardInstanceDisplays>("Rewards/RewardDisplays")->Displays;
    const auto makePreset = [](DisplayListModificationType type, RewardInstanceDisplayPreset::List replace,
                               RewardInstanceDisplayPreset::List add, RewardInstanceDisplayPreset::List remove) {
        auto& preset = Content::Make<RewardInstanceDisplayPreset>();
        SetField(preset, "DisplayListModification", type);
        SetField(preset, "ReplaceByDisplayPresets", replace);
        SetField(preset, "AddDisplayPresets", add);
        SetField(preset, "RemoveDisplayPresets", remove);
        return Ref<RewardInstanceDisplayPreset>(&preset);
    };
    using enum DisplayListModificationType;
    const auto presetA = makePreset(Unmodified, {}, {}, {}), presetB = makePreset(Unmodified, {}, {}, {}),
               presetC = makePreset(Unmodified, {}, {}, {});
    const RewardInstanceDisplayPreset::List list{presetA, presetB, presetA};
    EXPECT_EQ(makePreset(Unmodified, {presetC}, {presetC}, {presetA})->GetDisplayPresetsForNestedDisplays(list), list);
    EXPECT_EQ(makePreset(Replace, {presetC}, {}, {})->GetDisplayPresetsForNestedDisplays(list),
              (RewardInstanceDisplayPreset::List{presetC}));
    EXPECT_EQ(makePreset(AddAndRemove, {}, {presetB, presetC}, {presetA, presetC})->GetDisplayPresetsForNestedDisplays(list),
              (RewardInstanceDisplayPreset::List{presetB, presetA, presetC}));

    const auto chest = std::make_shared<MultiRewardInstance>(
        std::vector{MakeCoins(5), IRewardInstance::Ptr(std::make_shared<EmptyRewardInstance>()),
                    IRewardInstance::Ptr(std::make_shared<MultiRewardInstance>(std::vector{MakeCoins(7), MakeCoins(9)}))});
    EXPECT_TRUE(MultiRewardInstanceDisplay::DisplayRewardInstance(chest.get(), Parent, cards));
    EXPECT_EQ(Parent->ChildCount(), 3) << "only the three rewards of coins have a suitable preset, and chests are shown by their contents";
    EXPECT_EQ(VisibleTexts(), "+5 +7 +9 ");
    EXPECT_FALSE(MultiRewardInstanceDisplay::DisplayRewardInstance(nullptr, Parent, cards));
    EXPECT_FALSE(MultiRewardInstanceDisplay::DisplayRewardInstance(chest.get(), Parent, {cards[0]}));
}

TEST_F(RewardDisplayTest, DisplaysAreReused) {
    const auto cards = Content::Load<AvailableRewardInstanceDisplays>("Rewards/RewardDisplays")->Displays;
    cards[0]->MaxPoolSize = 2;
    auto& pool = *Instantiate(Content::Load<SceneObject>("Managers/Rewards"))->Get<RewardDisplaysPool>();
    World.RunFrame();
    EXPECT_EQ(pool.GetTransform().ChildCount(), 2) << "the preset requests three displays, but the pool may keep only two";
    const Ref<ARewardDisplay> pooledDisplay = pool.GetTransform().Child(1).Get<ARewardDisplay>();
    const auto chest = std::make_shared<MultiRewardInstance>(std::vector{MakeCoins(1), MakeCoins(2), MakeCoins(3)});
    MultiRewardInstanceDisplay::DisplayRewardInstance(chest.get(), Parent, cards);
    EXPECT_EQ(VisibleTexts(), "+1 +2 +3 ");
    EXPECT_EQ(&Parent->Child(0), &pooledDisplay->GetTransform());
    EXPECT_EQ(pool.GetTransform().ChildCount(), 0);
    ARewardDisplay::ReleaseToPool(Parent);
    World.RunFrame();
    EXPECT_EQ(Parent->ChildCount(), 0);
    EXPECT_EQ(pool.GetTransform().ChildCount(), 2);

    MultiRewardInstanceDisplay::DisplayRewardInstance(chest.get(), Parent, cards);
    ARewardDisplay::ReleaseToPool(Parent);  // the third display does not fit into the pool and is destroyed at the end of the frame
    const Ref<RectTransform> otherParent = RectTransform::From(&SceneObject::Make("Next", {}, true).GetTransform());
    for (int i = 0; i < 2; ++i) MultiRewardInstanceDisplay::DisplayRewardInstance(MakeCoins(4).get(), otherParent, cards);
    ARewardDisplay::ReleaseToPool(Parent);
    MultiRewardInstanceDisplay::DisplayRewardInstance(MakeCoins(5).get(), otherParent, cards);
    World.RunFrame();
    EXPECT_EQ(otherParent->ChildCount(), 3);
}

TEST_F(RewardDisplayTest, CurrencyRewardsFillTheSlotsInOrder) {
    auto& controller = Parent->GetSceneObject().Add<CurrencyRIDisplayController>();
    std::vector<CurrencyRIDisplayController::CurrencyRewardInstanceDisplays> slots(2);
    for (auto& slot : slots) {
        SceneObject& object = SceneObject::Make("Slot", Parent, true);
        slot.RootTransform = &object.GetTransform();
        slot.CurrencyDisplay = &object.Add<CurrencySystem::View::CurrencyDisplay>();
        SetField(*slot.CurrencyDisplay, "_ValueText", Utils::ToggleableField<Ref<RichTextLabel>>(&object.Add<RichTextLabel>()));
        auto& toggle = object.Add<StateControls::Toggle::ToggleSceneObject>();
        toggle.OnSceneObject = &object;
        slot.VisibilityToggle = &toggle;
    }
    SetField(controller, "RewardDisplays", slots);
    const auto chest = std::make_shared<MultiRewardInstance>(std::vector{MakeCoins(1), MakeCoins(2), MakeCoins(3)});
    controller.SetRewardInstance(chest.get());
    EXPECT_EQ(VisibleTexts(), "1 2 ");
    EXPECT_FALSE(controller.TryDisplayReward(chest.get()));
    controller.SetRewardInstance(MakeCoins(4).get());
    EXPECT_EQ(VisibleTexts(), "4 ");
    EXPECT_TRUE(controller.TryDisplayReward(std::make_shared<MultiRewardInstance>().get()));
    EXPECT_FALSE(controller.TryDisplayReward(std::make_shared<EmptyRewardInstance>().get()));
}

TEST_F(RewardDisplayTest, AProbabilityCanBeShownAsAWordAndAsANumber) {
    ProbabilityIntervalTranslator& translator = Content::Make<ProbabilityIntervalTranslator>();
    translator.DefaultTerm = "sure";
    translator.ProbabilityIntervals = {{0.1f, "rare"}, {0.5f, "good"}};
    const std::pair<float, std::string_view> cases[] = {{0, "rare"}, {0.1f, "rare"}, {0.10001f, "good"}, {0.6f, "sure"}, {NAN, "sure"}};
    for (const auto& [probability, term] : cases) EXPECT_EQ(translator.GetTermForProbability(probability), term);

    SceneObject& card = Parent->GetSceneObject();
    auto& display = card.Add<RandomRewardDefinitionDisplay>();
    auto& word = SceneObject::Make("Word", Parent, true).Add<Localize>();
    auto& number = SceneObject::Make("Number", Parent, true).Add<RichTextLabel>();
    auto& verbal = card.Add<ProbabilityVerbalDisplay>();
    auto& numeric = card.Add<ProbabilityNumericDisplay>();
    SetField(verbal, "LocalizedProbability", Ref<Localize>(&word));
    SetField(verbal, "ProbabilityTranslator", Ref<AProbabilityTranslator>(&translator));
    SetField(numeric, "ProbabilityText", Ref<RichTextLabel>(&number));
    const auto textsFor = [&](float probability) {
        display.SetRewardDefinition(*MakeDefinition(5, RandomMode::ZeroToOneChance, probability), 0);
        return word.Term() + " " + number.Text();
    };
    const std::initializer_list<AProbabilityDisplay*> views{&verbal, &numeric};
    for (AProbabilityDisplay* view : views) view->OnShowView(nullptr);
    EXPECT_EQ(textsFor(0.125f), "good 12.5 %");
    for (AProbabilityDisplay* view : views) view->OnHideView(nullptr);
    EXPECT_EQ(textsFor(0.05f), "good 12.5 %") << "hidden views must not be updated";
}
