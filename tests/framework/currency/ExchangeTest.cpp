#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "framework/core/AGame.h"
#include "framework/currency/exchange/VCExchangeButtons.h"
#include "framework/currency/manager/game/KelmarCurrencyManager.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "framework/rewards/offers/OfferManager.h"
#include "framework/ui/states/Toggles.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/CoinsAndGems.h"
#include "tests/support/KilledProcess.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::Purchasing::Display::Buttons;
using CurrencySystem::CurrencyAmountInt;
using CurrencySystem::Definitions::CurrencyDefinitionInt;
using Offers::Definitions::VirtualCurrencyOfferDefinition;
using Rewards::CurrencyRewards::CurrencyIntRewardDefinition;

namespace {

class Offering : public Offers::BaseOfferManager {  // hears what a player lacks
public:
    static void Describe(TypeBuilder<Offering>& type) { type.Base<BaseOfferManager>(); }
    bool DisplayOffer(const std::vector<CurrencySystem::ICurrencyAmount::Ptr>& currenciesNeeded) override {
        for (const auto& amount : currenciesNeeded) Missing += amount->GetFormattedValue(false) + " " + amount->GetID() + "; ";
        return false;
    }
    std::string Missing;
};

// A player with 12 gems before a button that gives 100 coins for 5.
struct Counter {
    Counter() {
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        Currencies = Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Kelmar::Data::KelmarCurrencyManager>();
        SceneObject& object = SceneObject::Make("Exchange", nullptr);
        object.Add<Engine::Button>();
        Exchange = &object.Add<VCOfferExchangeButton>();
        Exchange->SetOffer(Offer(5), false, true);
        Exchange->OnShowView(nullptr);
    }
    VCOfferExchangeButton::DefinitionPtr Offer(int gems) const {
        return std::make_shared<VirtualCurrencyOfferDefinition>("coins_100", std::make_shared<CurrencyAmountInt>(Gems, gems),
                                                                std::make_shared<CurrencyIntRewardDefinition>(Coins, 100));
    }
    void Start(int gems) {
        Currencies->AddCurrency(CurrencyAmountInt(Gems, gems), Saving::Dirty::DirtyFlag::OnEndOfFrame);
        World.RunFrame();
    }
    void Click() { Exchange->Button()->SignalClicked().Dispatch(); }
    std::string Money() const { return CoinsAndGems(*Currencies->GlobalWallet()); }

    TestWorld World{TestWorld::Content::Shipped};
    Ref<CurrencyDefinitionInt> Coins = Content::Load<CurrencyDefinitionInt>("Currencies/Coins");
    Ref<CurrencyDefinitionInt> Gems = Content::Load<CurrencyDefinitionInt>("Currencies/Gems");
    Kelmar::Data::KelmarCurrencyManager* Currencies;
    VCOfferExchangeButton* Exchange;
};

}  // namespace

TEST(Exchange, GivesAsLongAsThereIsMoney) {
    const TemporaryDataFolder folder;
    Counter counter;
    auto& offering = SceneObject::Make("Offers").Add<Offering>();
    std::string consumed;
    counter.Exchange->OnOfferConsumedEvent.Add(
        {counter.Exchange, [&](IOfferConsumer&, const OfferConsumedArgs& offer) { consumed += offer.OfferID + "; "; }});
    counter.Currencies->AddCurrency(CurrencyAmountInt(counter.Gems, 12));
    for (int i = 0; i < 3; ++i) counter.Click();
    EXPECT_EQ(counter.Money(), "Coins:200, Gems:2");
    EXPECT_EQ(offering.Missing, "3 Gems; ") << "the third time";
    EXPECT_EQ(consumed, "coins_100; coins_100; ");
    counter.Exchange->OnHideView(nullptr);
    counter.Currencies->AddCurrency(CurrencyAmountInt(counter.Gems, 12));
    counter.Click();
    EXPECT_EQ(counter.Money(), "Coins:200, Gems:14") << "nobody sees it";
}

TEST(Exchange, OneOfferShowsOneCard) {
    const TemporaryDataFolder folder;
    Counter counter;
    SceneObject& place = SceneObject::Make("Card", {}, true);
    auto& display = place.Add<Rewards::Displays::RewardInstanceDisplayController>();
    SetField(display, "AvailableDisplays", Content::Load<Rewards::Displays::AvailableRewardInstanceDisplays>("Rewards/RewardDisplays"));
    SetField(display, "parentTransform", Ref(RectTransform::From(&place.GetTransform())));
    SetField(*counter.Exchange, "RewardInstanceDisplay", Ref<Rewards::Displays::ARewardInstanceDisplayController>(&display));
    counter.Currencies->AddCurrency(CurrencyAmountInt(counter.Gems, 12));
    counter.Exchange->SetOffer(counter.Offer(5), true, true);
    for (int i = 0; i < 2; ++i) counter.Click();
    counter.World.RunFrame();
    EXPECT_EQ(place.GetTransform().ChildCount(), 1);
}

TEST(Exchange, ASingleDrawOfAnOfferIsPaidOnce) {
    const TemporaryDataFolder folder;
    Counter counter;
    counter.Currencies->AddCurrency(CurrencyAmountInt(counter.Gems, 12));
    counter.Exchange->SetOffer(
        std::dynamic_pointer_cast<Offers::IVirtualCurrencyOfferInstance>(counter.Offer(5)->CreateOfferInstance(false)), true);
    for (int i = 0; i < 2; ++i) counter.Click();
    EXPECT_EQ(counter.Money(), "Coins:100, Gems:7");
}

TEST(Exchange, WhatIsFreeHasItsOwnButton) {
    const TemporaryDataFolder folder;
    Counter counter;
    SceneObject& free = SceneObject::Make("Free");
    auto& button = free.Add<Engine::Button>();
    auto& toggle = free.Add<StateControls::Toggle::ToggleSceneObject>();
    SetField(*counter.Exchange, "Free", Ref<Engine::Button>(&button));
    SetField(*counter.Exchange, "FreeToggle", Ref<StateControls::Toggle::AToggleableBehaviour>(&toggle));
    counter.Exchange->SetOffer(counter.Offer(0), true, true);
    EXPECT_TRUE(toggle.State());
    button.SignalClicked().Dispatch();  // at its first showing
    EXPECT_EQ(counter.Money(), "Coins:100, Gems:0");
    button.SignalClicked().Dispatch();  // the offer is made anew
    EXPECT_EQ(counter.Money(), "Coins:200, Gems:0");
    EXPECT_FALSE(counter.Exchange->SetOffer("nobody offers this", false, true));
    EXPECT_EQ(counter.Exchange->ExchangeOfferID(), "coins_100");
}

TEST(Exchange, AKillAtAnyStepLeavesThePriceOrTheGoods) {
    const TemporaryDataFolder folder;
    const auto begin = [] {
        return [counter = std::make_shared<Counter>()] {
            counter->Click();
            counter->World.RunFrame();
        };
    };
    Counter().Start(2000);
    int done = 0, kept = 0, forgotten = 0;
    for (int call = 0; KillBeforeSystemCall(call, begin); ++call) {
        const std::string money = Counter().Money();
        const auto after = [](int exchanges) {
            return "Coins:" + std::to_string(100 * exchanges) + ", Gems:" + std::to_string(2000 - 5 * exchanges);
        };
        ASSERT_TRUE(money == after(done) || money == after(done + 1)) << money << " when it ended before call " << call;
        const bool isKept = money == after(done + 1);
        ++(isKept ? kept : forgotten);
        done += isKept;
    }
    EXPECT_GT(forgotten, 5);
    EXPECT_GT(kept, 0);
}
