/*
 * Drives the currency overlay through window changes, gains and spends, and checks which bars
 * exist and what state each is in. The fixture creates the manager before the overlay and shows
 * the overlay at once. Tests describe all active bars as one string, so a single comparison covers
 * their order, their states and the absence of further bars. Simulated time moves only in RunFor,
 * which makes it possible to look at a bar between two steps of its animation.
 */
#include <gtest/gtest.h>

#include "engine/audio/AudioManager.h"
#include "engine/content/Content.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "framework/core/AGame.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/currency/overlay/DynamicCurrencyOverlay.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::CurrencySystem;
using Overlay::DynamicCurrencyOverlay;

namespace {

// World is declared before the currency definitions so that they are loaded into an existing
// world, and the constructor body then builds the game, the manager and the overlay in that order.
struct CurrencyOverlayTest : testing::Test {
    CurrencyOverlayTest() {
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        Manager = Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Global::CurrencyManager>();
        Bars = Instantiate(Content::Load<SceneObject>("Hud/CurrencyOverlay"))->Get<DynamicCurrencyOverlay>();
        Bars->OnShowView(nullptr);
    }
    std::string BarStates() const {  // e.g. "Coins Visible, "
        // The names are picked by the numeric value of the state, so this array has to keep the
        // order of the enum. A state added in the middle of the enum would shift the names after
        // it, and one added at the end would read past the array.
        static constexpr std::string_view states[] = {"Hidden", "Showing", "Visible", "HideTimeOut", "Hiding"};
        std::string text;
        for (const auto& bar : Bars->ActiveItems())
            text += CurrencyIDOf(bar->CurrencyDefinition()) + " " + std::string(states[static_cast<int>(bar->CurrentState())]) + ", ";
        return text;
    }
    TemporaryDataFolder Folder;
    TestWorld World{TestWorld::Content::Shipped};
    Ref<Definitions::CurrencyDefinitionInt> Coins = Content::Load<Definitions::CurrencyDefinitionInt>("Currencies/Coins");
    Ref<Definitions::CurrencyDefinitionInt> Gems = Content::Load<Definitions::CurrencyDefinitionInt>("Currencies/Gems");
    Global::CurrencyManager* Manager;
    Ref<DynamicCurrencyOverlay> Bars;
};

}  // namespace

TEST_F(CurrencyOverlayTest, TheFocusedWindowDeterminesTheVisibleBars) {
    World.RunFor(3);
    // Two gains in a row, with no time passing between them, must share one bar instead of
    // creating a second entry for the gems.
    for (int i = 0; i < 2; ++i) Manager->AddCurrency(CurrencyAmountInt(Gems, 1));
    EXPECT_EQ(BarStates(), "Gems Hidden, ");
    EXPECT_FALSE(Scenes::FindFirst<ParticleSystem>()->IsPlaying()) << "a hidden bar must not play particles";
    // Active bars are listed in the order in which they were requested, gems first. Their place in
    // the row is a separate matter: the coins are child 0 there.
    Bars->SetWindowCurrencies({Gems, Coins});
    EXPECT_EQ(BarStates(), "Gems Showing, Coins Showing, ");
    World.RunFor(0.6);
    EXPECT_EQ(BarStates(), "Gems Visible, Coins Visible, ");
    const Transform& row = *Bars->ActiveItems()[0]->GetTransform().Parent();
    EXPECT_EQ(row.Child(0).Get<Overlay::DynamicCurrencyOverlayItem>()->CurrencyDefinition(), Coins)
        << "the bars must have the order of the overlay, not of the window";

    // Gems are no longer required, but their bar first enters a waiting state instead of hiding at
    // once. That leaves 0.05 s later still time for a new request to keep it.
    Bars->WillRequireCurrencies({Coins});
    EXPECT_EQ(BarStates(), "Gems HideTimeOut, Coins Visible, ");
    World.RunFor(0.05);
    Bars->SetWindowCurrencies({Coins, Gems});  // before the bar of the gems has started to hide
    World.RunFor(1);
    EXPECT_EQ(BarStates(), "Gems Visible, Coins Visible, ");
    // An empty list releases both bars. They are still hiding after 0.2 s and have left the active
    // list after 0.8 s.
    Bars->SetWindowCurrencies({});
    World.RunFor(0.2);
    EXPECT_EQ(BarStates(), "Gems Hiding, Coins Hiding, ");
    World.RunFor(0.6);
    EXPECT_EQ(BarStates(), "");
    Bars->SetWindowCurrencies({Coins});
    // Hidden bars remain children of the row, so showing the coins again keeps the count at 2
    // instead of raising it to 3.
    EXPECT_EQ(row.ChildCount(), 2) << "hidden bars must be reused";
}

// A bar that is requested again while its animation is running must neither stay for ever nor disappear.
TEST_F(CurrencyOverlayTest, QuicklyChangingWindowsShowTheRightBars) {
    World.RunFor(3);
    Bars->SetWindowCurrencies({Coins});
    // Repeating the request while the bar is still showing makes it Visible without any time
    // passing, whereas a single request leaves it in Showing.
    Bars->SetWindowCurrencies({Coins});
    EXPECT_EQ(BarStates(), "Coins Visible, ");
    Bars->SetWindowCurrencies({});
    World.RunFor(0.09);
    Bars->SetWindowCurrencies({Coins});
    // A full second is enough for a leftover hide from the empty request to take effect, so the
    // bar must still be there afterwards.
    World.RunFor(1);
    EXPECT_EQ(BarStates(), "Coins Visible, ");
}

TEST_F(CurrencyOverlayTest, ABarAppearsForAGainAndStaysForAWhile) {
    World.RunFor(3);
    // A silent gain changes the balance but brings up no bar; only Animate does.
    const auto gain = Manager->AddCurrencySilent(CurrencyAmountInt(Coins, 20));
    EXPECT_EQ(BarStates(), "");
    gain->Animate(Vec3(1, 2, 0));
    EXPECT_EQ(BarStates(), "Coins Showing, ");
    EXPECT_TRUE(Bars->IsAnimatingAddedChunks());
    World.RunFor(1);
    const int displayedCoins = Manager->GetCurrencyPocket<int>(Coins)->DisplayValue();
    // After one second some chunks have landed and others have not, so the display value lies
    // strictly between 0 and 20. The label must show this intermediate number, not the final
    // balance.
    EXPECT_TRUE(displayedCoins > 0 && displayedCoins < 20) << displayedCoins;
    EXPECT_EQ(Bars->ActiveItems()[0]->GetTransform().Child(0).Child(1).Get<RichTextLabel>()->Text(), std::to_string(displayedCoins));
    World.RunFor(1);  // until the last coin has arrived
    EXPECT_EQ(Manager->GetCurrencyPocket<int>(Coins)->DisplayValue(), 20);
    EXPECT_FALSE(Bars->IsAnimatingAddedChunks());
    EXPECT_EQ(BarStates(), "Coins HideTimeOut, ");
    // The bar waits before it hides. It is still waiting 1.3 s after the check above and hiding at
    // 1.7 s, so the pair of checks brackets the end of the wait.
    World.RunFor(1.3);
    EXPECT_EQ(BarStates(), "Coins HideTimeOut, ");
    World.RunFor(0.4);
    EXPECT_EQ(BarStates(), "Coins Hiding, ");

    for (const bool isSilent : {false, true}) {  // in both cases, the displayed balance drops immediately
        // Three seconds let the bar from the previous step go away, so each spend has to bring it
        // up again.
        World.RunFor(3);
        if (isSilent)
            Manager->SpendCurrencySilent(CurrencyAmountInt(Coins, 5))->Animate();
        else
            Manager->SpendCurrency(CurrencyAmountInt(Coins, 5));
        // The balance falls from 20 to 15 and then to 10. The display value matches it at once,
        // although the spent chunks are still animating.
        EXPECT_EQ(Manager->GetCurrencyPocket<int>(Coins)->DisplayValue(), Manager->GetCurrencyPocket<int>(Coins)->Value());
        EXPECT_TRUE(Bars->IsAnimatingSpentChunks());
        World.RunFor(1);
        EXPECT_EQ(BarStates(), "Coins Visible, ");
    }
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

// After 0.2 s the coins are still flying, and FinishGainAnimations makes them all arrive in the
// same moment. The group "coin" must then be playing once, not once for each chunk. The audio
// manager has to exist before the gain for any group to be recorded.
TEST_F(CurrencyOverlayTest, CoinsThatArriveTogetherPlayTheirSoundOnce) {
    Instantiate(Content::Load<SceneObject>("Audio/AudioManager"));
    World.RunFor(3);
    Manager->AddCurrencySilent(CurrencyAmountInt(Coins, 20))->Animate(Vec3(1, 2, 0));
    World.RunFor(0.2);
    Bars->FinishGainAnimations();
    Manager->SpendCurrency(CurrencyAmountInt(Coins, 20));
    EXPECT_EQ(AudioManager::PlayingGroups(), (std::vector<std::string>{"coin", "confirm"}));
}
