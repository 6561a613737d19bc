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

class TestOfferManager : public Offers::BaseOfferManager {  // records the amounts that the player lacks
public:
    static void Describe(TypeBuilder<TestOfferManager>& type) { type.Base<BaseOfferManager>(); }
    bool DisplayOffer(const std::vector<CurrencySystem::ICurrencyAmount::Ptr>& currenciesNeeded) override {
        for (const auto& amount : currenciesNeeded) Missing += amount->GetFormattedValue(false) + " " + amount->GetID() + "; ";
        return false;
    }
    std::string Missing;
};

// A game with a button that sells 100 coins for 5 gems.
struct ExchangeGame {
    ExchangeGame() {
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        Currencies = Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Kelmar::Data::KelmarCurrencyManager>();
        SceneObject& object = SceneObject::Make("Exchange", nullptr);
        object.Add<Engine::Button>();
        Exchange = &object.Add<VCOfferExchangeButton>();
        Exchange->SetOffer(MakeOffer(5), false, true);
        Exchange->OnShowView(nullptr);
    }
    VCOfferExchangeButton::DefinitionPtr MakeOffer(int gems) const {
        return std::make_shared<VirtualCurrencyOfferDefinition>("coins_100", std::make_shared<CurrencyAmountInt>(Gems, gems),
                                                                std::make_shared<CurrencyIntRewardDefinition>(Coins, 100));
    }
    void AddAndSaveGems(int gems) {
        Currencies->AddCurrency(CurrencyAmountInt(Gems, gems), Saving::Dirty::DirtyFlag::OnEndOfFrame);
        World.RunFrame();
    }
    void Click() { Exchange->Button()->SignalClicked().Dispatch(); }
    std::string Balances() const { return CoinsAndGems(*Currencies->GlobalWallet()); }

    TestWorld World{TestWorld::Content::Shipped};
    Ref<CurrencyDefinitionInt> Coins = Content::Load<CurrencyDefinitionInt>("Currencies/Coins");
    Ref<CurrencyDefinitionInt> Gems = Content::Load<CurrencyDefinitionInt>("Currencies/Gems");
    Kelmar::Data::KelmarCurrencyManager* Currencies;
    VCOfferExchangeButton* Exchange;
};

}  // namespace

TEST(Exchange, WorksAsLongAsThePriceCanBePaid) {
    const TemporaryDataFolder folder;
    ExchangeGame game;
    auto& offers = SceneObject::Make("Offers").Add<TestOfferManager>();
    std::string consumed;
    game.Exchange->OnOfferConsumedEvent.Add(
        {game.Exchange, [&](IOfferConsumer&, const OfferConsumedArgs& offer) { consumed += offer.OfferID + "; "; }});
    game.Currencies->AddCurrency(CurrencyAmountInt(game.Gems, 12));
    for (int i = 0; i < 3; ++i) game.Click();
    EXPECT_EQ(game.Balances(), "Coins:200, Gems:2");
    EXPECT_EQ(offers.Missing, "3 Gems; ") << "the third click must report the missing gems";
    EXPECT_EQ(consumed, "coins_100; coins_100; ");
    game.Exchange->OnHideView(nullptr);
    game.Currencies->AddCurrency(CurrencyAmountInt(game.Gems, 12));
    game.Click();
    EXPECT_EQ(game.Balances(), "Coins:200, Gems:14") << "a hidden button must have no effect";
}

TEST(Exchange, AnOfferHasOneRewardDisplay) {
    const TemporaryDataFolder folder;
    ExchangeGame game;
    SceneObject& card = SceneObject::Make("Card", {}, true);
    auto& display = card.Add<Rewards::Displays::RewardInstanceDisplayController>();
    SetField(display, "AvailableDisplays", Content::Load<Rewards::Displays::AvailableRewardInstanceDisplays>("Rewards/RewardDisplays"));
    SetField(display, "parentTransform", Ref(RectTransform::From(&card.GetTransform())));
    SetField(*game.Exchange, "RewardInstanceDisplay", Ref<Rewards::Displays::ARewardInstanceDisplayController>(&display));
    game.Currencies->AddCurrency(CurrencyAmountInt(game.Gems, 12));
    game.Exchange->SetOffer(game.MakeOffer(5), true, true);
    for (int i = 0; i < 2; ++i) game.Click();
    game.World.RunFrame();
    EXPECT_EQ(card.GetTransform().ChildCount(), 1);
}

TEST(Exchange, AnOfferInstanceCanBeBoughtOnlyOnce) {
    const TemporaryDataFolder folder;
    ExchangeGame game;
    game.Currencies->AddCurrency(CurrencyAmountInt(game.Gems, 12));
    game.Exchange->SetOffer(std::dynamic_pointer_cast<Offers::IVirtualCurrencyOfferInstance>(game.MakeOffer(5)->CreateOfferInstance(false)),
                            true);
    for (int i = 0; i < 2; ++i) game.Click();
    EXPECT_EQ(game.Balances(), "Coins:100, Gems:7");
}

TEST(Exchange, AFreeOfferHasItsOwnButton) {
    const TemporaryDataFolder folder;
    ExchangeGame game;
    SceneObject& freeObject = SceneObject::Make("Free");
    auto& button = freeObject.Add<Engine::Button>();
    auto& toggle = freeObject.Add<StateControls::Toggle::ToggleSceneObject>();
    SetField(*game.Exchange, "Free", Ref<Engine::Button>(&button));
    SetField(*game.Exchange, "FreeToggle", Ref<StateControls::Toggle::AToggleableBehaviour>(&toggle));
    game.Exchange->SetOffer(game.MakeOffer(0), true, true);
    EXPECT_TRUE(toggle.State());
    button.SignalClicked().Dispatch();
    EXPECT_EQ(game.Balances(), "Coins:100, Gems:0");
    button.SignalClicked().Dispatch();
    EXPECT_EQ(game.Balances(), "Coins:200, Gems:0") << "after a purchase, there must be a new instance of the offer";
    EXPECT_FALSE(game.Exchange->SetOffer("nobody offers this", false, true));
    EXPECT_EQ(game.Exchange->ExchangeOfferID(), "coins_100");
}

TEST(Exchange, AfterAKillAnExchangeIsEitherCompleteOrUndone) {
    const TemporaryDataFolder folder;
    const auto startGame = [] {
        const auto game = std::make_shared<ExchangeGame>();
        return [game] {
            game->Click();
            game->World.RunFrame();
        };
    };
    const auto balancesAfter = [](int exchanges) {
        return "Coins:" + std::to_string(100 * exchanges) + ", Gems:" + std::to_string(2000 - 5 * exchanges);
    };
    ExchangeGame().AddAndSaveGems(2000);
    int savedExchanges = 0, lostExchanges = 0;
    for (int call = 0; KillBeforeSystemCall(call, startGame); ++call) {
        const std::string balances = ExchangeGame().Balances();
        const bool isSaved = balances == balancesAfter(savedExchanges + 1);
        ASSERT_TRUE(isSaved || balances == balancesAfter(savedExchanges)) << balances << " after a kill before system call " << call;
        ++(isSaved ? savedExchanges : lostExchanges);
    }
    EXPECT_GT(lostExchanges, 5);
    EXPECT_GT(savedExchanges, 0);
}
