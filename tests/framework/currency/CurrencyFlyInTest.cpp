/*
 * Flies gains and spends as groups of chunks and checks when, and in what steps, the displayed
 * balance follows. A shared fixture builds a world with the shipped content, then the currency
 * manager, and logs display changes of coins and gems as text. The tests advance simulated time
 * with RunFor and compare that log, the pocket's display value and the Finally callbacks. A chunks
 * manager gets its fields while its object is inactive, and in the runs that are meant to animate
 * normally OnShowView comes before the first animation.
 */
#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "framework/core/AGame.h"
#include "framework/currency/flyin/CurrencyChunksManager.h"
#include "framework/currency/flyin/MultiCurrencyChunksManager.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::CurrencySystem;
using namespace Orvik::CurrencyFlyIn;

namespace {

// Members are initialised in declaration order, before the constructor body runs. Folder and World
// therefore exist before Coins, Gems and Bar are made, and the body can use all of them. Moving a
// content member above World would load it without a world.
struct CurrencyFlyInTest : testing::Test {
    CurrencyFlyInTest() {
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        Manager = Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Global::CurrencyManager>();
        // The listener captures the fixture by pointer and appends the signed delta plus a space,
        // so a spend of 9 is logged as "-9 ".
        const auto recordChange = [this](Pockets::CurrencyPocket<int>&, const Pockets::CurrencyChange<int>& change) {
            DisplayedChanges += std::to_string(change.ChangeDelta) + " ";
        };
        for (const auto& currency : {Coins, Gems})
            Manager->GetCurrencyPocket<int>(currency)->SignalOnCurrencyDisplayValueChange.AddListener(recordChange);
    }
    // The object is switched off before the component is added and switched on only after the pool
    // names and templates are set, so activation finds complete fields. T can be either chunks
    // manager, because both have these four fields.
    template <class T> T& MakeChunks() {
        SceneObject& object = SceneObject::Make("Chunks", {}, true);
        object.SetActive(false);
        T& chunks = object.Add<T>();
        SetField(chunks, "AdditionPoolUniqueID", std::string("Flying"));
        SetField(chunks, "AdditionChunkTemplate", Content::Load<SceneObject>("Hud/FlyingCurrency"));
        SetField(chunks, "SubtractionPoolUniqueID", std::string("Spent"));
        SetField(chunks, "SubtractionChunkTemplate", Content::Load<SceneObject>("Hud/SpentCurrency"));
        object.SetActive(true);
        return chunks;
    }
    int DisplayValueOf(const Ref<Definitions::CurrencyDefinitionInt>& currency) {
        return Manager->GetCurrencyPocket<int>(currency)->DisplayValue();
    }
    std::string DisplayedChanges;  // each change of a display value, e.g. "3 3 4 " for three groups of coins
    TemporaryDataFolder Folder;
    TestWorld World{TestWorld::Content::Shipped};
    Ref<Definitions::CurrencyDefinitionInt> Coins = Content::Load<Definitions::CurrencyDefinitionInt>("Currencies/Coins");
    Ref<Definitions::CurrencyDefinitionInt> Gems = Content::Load<Definitions::CurrencyDefinitionInt>("Currencies/Gems");
    Global::CurrencyManager* Manager;
    Ref<Transform> Bar = &SceneObject::Make("Bar", {}, true).GetTransform();
};

}  // namespace

TEST_F(CurrencyFlyInTest, AGainArrivesInSeveralChunks) {
    auto& multiCurrencyChunks = MakeChunks<GlobalMultiCurrencyChunksManager>();
    multiCurrencyChunks.OnShowView(nullptr);
    auto& coinChunks = MakeChunks<GlobalCurrencyChunksManager>();
    SetField(coinChunks, "TweenTarget", Bar);
    coinChunks.SetCurrencyDefinition(Coins);
    coinChunks.OnShowView(nullptr);
    // Both managers split a gain into whole numbers that add up to it, but treat the remainder
    // differently. For 11 coins the first makes five chunks and puts the extra unit on the last
    // one (2 2 2 2 3), while the second makes ten and puts it on the first (2 and nine times 1).
    // For 25 the first gives seven 3s and a 4, the second five 3s and five 2s.
    const struct {
        int Gain;
        std::string_view SingleCurrencyChunks, MultiCurrencyChunks;
    } cases[] = {{1, "1 ", "1 "},
                 {7, "1 1 1 1 1 1 1 ", "1 1 1 1 1 1 1 "},
                 {11, "2 2 2 2 3 ", "2 1 1 1 1 1 1 1 1 1 "},
                 {25, "3 3 3 3 3 3 3 4 ", "3 3 3 3 3 2 2 2 2 2 "}};
    for (const auto& test : cases) {
        // The silent gain reaches the display only through Animate. After 0.5 s no chunk has
        // landed, and after 2 s all of them have.
        Manager->AddCurrencySilent(CurrencyAmountInt(Coins, test.Gain))->Animate(Vec3(3, 2, 0));
        World.RunFor(0.5);
        EXPECT_EQ(DisplayedChanges, "");
        World.RunFor(1.5);
        // std::exchange empties the log while reading it, so the next phase starts from an empty
        // text.
        EXPECT_EQ(std::exchange(DisplayedChanges, {}), test.SingleCurrencyChunks);

        bool isFinished = false;
        // Gems are only animated here and never added to the balance by the test, so the log shows
        // that the chunks themselves move the display value. The callback must not run before the
        // last chunk has arrived.
        multiCurrencyChunks.AnimateCurrency(test.Gain, Bar, Gems, Vec3(3, 2, 0), 0.5f).Finally([&] { isFinished = true; });
        World.RunFor(0.9);
        EXPECT_EQ(DisplayedChanges, "");
        EXPECT_FALSE(isFinished);
        World.RunFor(1.5);
        EXPECT_EQ(std::exchange(DisplayedChanges, {}), test.MultiCurrencyChunks);
        EXPECT_TRUE(isFinished);
    }
    // The gains of the four cases add up: 1 + 7 + 11 + 25 = 44.
    EXPECT_EQ(DisplayValueOf(Coins), 44);

    Manager->AddCurrencySilent(CurrencyAmountInt(Coins, 5))->Animate();  // without a start position, the gain is displayed immediately
    Manager->SpendCurrencySilent(CurrencyAmountInt(Coins, 9))->Animate();
    EXPECT_EQ(std::exchange(DisplayedChanges, {}), "5 -9 ");
    bool isFinished = false;
    // A spend has to be passed as a negative amount: 3 yields no animation, -3 yields one that
    // ends between 1.2 s and 1.4 s. It leaves the display value alone, as the empty log shows.
    EXPECT_FALSE(multiCurrencyChunks.AnimateCurrencySpend(3, Bar, Coins));
    multiCurrencyChunks.AnimateCurrencySpend(-3, Bar, Coins)->Finally([&] { isFinished = true; });
    World.RunFor(1.2);
    EXPECT_FALSE(isFinished);
    World.RunFor(0.2);
    EXPECT_TRUE(isFinished);
    EXPECT_EQ(DisplayedChanges, "");
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(CurrencyFlyInTest, GainsAreDisplayedEvenIfTheirAnimationIsInterrupted) {
    using Chunks = GlobalMultiCurrencyChunksManager;
    // Each case pairs a state before the gain with an event 0.2 s into it. Whatever happens to the
    // manager or its target, the 25 coins must still reach the display and the callback must still
    // run, otherwise the shown balance would stay too low.
    const struct {
        std::string_view Name;
        void (*Prepare)(Chunks& chunks);
        void (*Interrupt)(Chunks& chunks, Transform& bar);
    } cases[] = {
        {"never shown", [](Chunks&) {}, [](Chunks&, Transform&) {}},
        {"inactive",
         [](Chunks& chunks) {
             chunks.OnShowView(nullptr);
             chunks.GetSceneObject().SetActive(false);
         },
         [](Chunks&, Transform&) {}},
        {"deactivated", [](Chunks& chunks) { chunks.OnShowView(nullptr); },
         [](Chunks& chunks, Transform&) { chunks.GetSceneObject().SetActive(false); }},
        {"destroyed", [](Chunks& chunks) { chunks.OnShowView(nullptr); },
         [](Chunks& chunks, Transform&) { DestroyNow(&chunks.GetSceneObject()); }},
        {"bar destroyed", [](Chunks& chunks) { chunks.OnShowView(nullptr); },
         [](Chunks&, Transform& bar) { DestroyNow(&bar.GetSceneObject()); }},
    };
    int expectedCoins = 0;
    for (const auto& test : cases) {
        // A Ref tests false once its object is destroyed, which the check at the end of the loop
        // relies on: in the "destroyed" case there is nothing left to clean up.
        Ref<Chunks> chunks = &MakeChunks<Chunks>();
        // Each case has a bar of its own because the last one destroys it; the fixture's Bar is
        // still needed after the loop.
        Transform& bar = SceneObject::Make("Bar", {}, true).GetTransform();
        test.Prepare(*chunks);
        bool isFinished = false;
        chunks->AnimateCurrency(25, &bar, Coins, Vec3(3, 2, 0)).Finally([&] { isFinished = true; });
        World.RunFor(0.2);
        test.Interrupt(*chunks, bar);
        World.RunFor(1);
        // The total carries over between cases, so a gain that is lost or counted twice also shows
        // in the cases after it.
        expectedCoins += 25;
        EXPECT_EQ(DisplayValueOf(Coins), expectedCoins) << test.Name;
        EXPECT_TRUE(isFinished) << test.Name;
        if (chunks) DestroyNow(&chunks->GetSceneObject());
    }

    // Changing the currency of the manager must not affect coins that are still flying.
    auto& coinChunks = MakeChunks<GlobalCurrencyChunksManager>();
    SetField(coinChunks, "TweenTarget", Bar);
    coinChunks.SetCurrencyDefinition(Coins);
    coinChunks.OnShowView(nullptr);
    Manager->AddCurrencySilent(CurrencyAmountInt(Coins, 25))->Animate(Vec3(3, 2, 0));
    World.RunFor(0.2);
    // The switch happens while the coins are in flight. They must still be credited to the coins,
    // giving 125 + 25 = 150, and none of them to the gems.
    coinChunks.SetCurrencyDefinition(Gems);
    World.RunFor(2);
    EXPECT_EQ(DisplayValueOf(Coins), expectedCoins + 25);
    EXPECT_EQ(DisplayValueOf(Gems), 0);
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}
