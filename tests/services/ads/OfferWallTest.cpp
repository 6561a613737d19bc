#include <gtest/gtest.h>

#include <limits>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/manager/game/KelmarCurrencyManager.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/saving/SavingManager.h"
#include "services/ads/AdsManagers.h"
#include "services/ads/OfferWallButtons.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/CoinsAndGems.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Adverts;
using namespace Orvik::Adverts::OfferWallUtils;
using Orvik::Adverts::Managers::SingleAdsManager;
using Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt;

namespace {

class Wall : public SingleAdsManager {  // a wall without an outside party
public:
    static void Describe(TypeBuilder<Wall>& type) { type.Base<SingleAdsManager>(); }
    bool IsOfferWallReady() const override { return Ready; }
    bool ShowOfferWallIfReady(const Placement& placementID) override {
        Shown += placementID.value_or("default") + "; ";
        return Ready;
    }
    std::optional<Promise<OfferWallCurrencyUpdates>> GetOfferWallCurrencyUpdate() override { return Answer; }
    void Credit(std::int64_t change, std::int64_t total, const std::string& id = "credits") {
        OnOfferWallCurrencyChangeSignal.Dispatch({{id, change, total}});
    }
    bool Ready = false;
    std::string Shown;
    std::optional<Promise<OfferWallCurrencyUpdates>> Answer;

protected:
    void OnStart() override {}
    void OnFrame() override {}
};

struct OfferWallTest : testing::Test {
    OfferWallTest() { Start(); }
    void Start() {
        World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        Currencies = Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Kelmar::Data::KelmarCurrencyManager>();
        Ads = &SceneObject::Make("Ads").Add<Wall>();
        Manager = &SceneObject::Make("Wall").Add<OfferWallManager>();
        SetField(*Manager, "TranslationEntries",
                 std::vector<CurrencyIDToDefinition>{{"credits", Content::Load<CurrencyDefinitionInt>("Currencies/Gems")}});
        Manager->SetAllowAsyncCreditUpdates(true);
        World->RunFrame();
    }
    std::string Money() const { return CoinsAndGems(*Currencies->GlobalWallet()); }

    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World;
    Kelmar::Data::KelmarCurrencyManager* Currencies;
    Wall* Ads;
    OfferWallManager* Manager;
};

}  // namespace

TEST_F(OfferWallTest, EachCreditIsGivenOnce) {
    Ads->Credit(5, 12);
    EXPECT_EQ(Money(), "Coins:0, Gems:5") << "the others were earned before there was a wallet";
    Ads->Credit(5, 12);
    EXPECT_EQ(Money(), "Coins:0, Gems:5");
    World->RunFrame();
    World.reset();  // killed: what the frame has saved is all that is left
    Start();
    Ads->Credit(8, 15);
    EXPECT_EQ(Money(), "Coins:0, Gems:8") << "told again, with what was finished meanwhile";
    Ads->Credit(3, 99, "stars");
    EXPECT_EQ(Money(), "Coins:0, Gems:8") << "an unknown currency";
    Manager->SetAllowAsyncCreditUpdates(false);
    Ads->Credit(5, 20);
    EXPECT_EQ(Money(), "Coins:0, Gems:8");
    Manager->SetAllowAsyncCreditUpdates(true);
    for (int i = 0; i < 2; ++i) Ads->Credit(1, std::int64_t(1) << 40);
    EXPECT_EQ(Money(), "Coins:0, Gems:2147483640") << "with the first seven as much as a purse holds, and no second time";
}

TEST_F(OfferWallTest, TheFirstReportMayNameAnyNumbers) {
    Ads->Credit(-1, std::numeric_limits<std::int64_t>::max());
    EXPECT_EQ(Money(), "Coins:0, Gems:0");
}

TEST_F(OfferWallTest, AButtonAsksForNews) {
    SceneObject& object = SceneObject::Make("Ask");
    auto& button = object.Add<Engine::Button>();
    auto& ask = object.Add<OfferWallCurrencyUpdateButton>();
    const auto answer = [&](std::int64_t total) {
        ask.OnHideView(nullptr);
        ask.OnShowView(nullptr);
        Ads->Answer.emplace();
        button.SignalClicked().Dispatch();
        button.SignalClicked().Dispatch();  // it waits
        EXPECT_EQ(ask.CurrentState(), BtnState::WaitingForResult);
        Ads->Credit(10, total);  // comes both ways
        Ads->Answer->Resolve({{"credits", 10, total}});
        return ask.CurrentState();
    };
    ask.OnShowView(nullptr);
    button.SignalClicked().Dispatch();
    EXPECT_EQ(ask.CurrentState(), BtnState::Failed) << "there is no wall";
    Manager->SetAllowAsyncCreditUpdates(false);
    EXPECT_EQ(answer(10), BtnState::Idle);
    EXPECT_EQ(Money(), "Coins:0, Gems:10");
    EXPECT_EQ(answer(10), BtnState::NothingNew);
    Manager->SetAllowAsyncCreditUpdates(true);
    EXPECT_EQ(answer(20), BtnState::NothingNew) << "it was given already";
    EXPECT_EQ(Money(), "Coins:0, Gems:20");
}

TEST_F(OfferWallTest, ATapOpensIt) {
    SceneObject& object = SceneObject::Make("Open");
    auto& button = object.Add<Engine::Button>();
    auto& open = object.Add<OpenOfferWallButton>();
    open.SetLocationID("shop");
    int missed = 0;
    open.SignalOfferWallAvailable.AddListener([&] { ++missed; });
    open.OnShowView(nullptr);
    EXPECT_FALSE(button.IsInteractableItself());
    button.SignalClicked().Dispatch();
    EXPECT_EQ(missed, 1);
    Ads->Ready = true;
    Ads->OnOfferWallLoadedChangeSignal.Dispatch(true);
    EXPECT_TRUE(button.IsInteractableItself());
    button.SignalClicked().Dispatch();
    EXPECT_FALSE(button.IsInteractableItself()) << "until it has closed";
    Ads->OnOfferWallVisibleChangeSignal.Dispatch(false);
    EXPECT_TRUE(button.IsInteractableItself());
    EXPECT_EQ(Ads->Shown, "shop; shop; ");
    EXPECT_EQ(missed, 1);
}

TEST_F(OfferWallTest, AButtonThatHidesItselfComesBack) {
    SceneObject& object = SceneObject::Make("Open");
    auto& button = object.Add<Engine::Button>();
    auto& open = object.Add<OpenOfferWallButton>();
    SetField(open, "WhenOfferWallAvailabilityChanged", ActionOnOfferWallAvailabilityChanged::SetButtonActive);
    open.OnShowView(nullptr);
    EXPECT_FALSE(object.IsActive());
    Ads->Ready = true;
    Ads->OnOfferWallLoadedChangeSignal.Dispatch(true);
    EXPECT_TRUE(object.IsActive());
    button.SignalClicked().Dispatch();
    EXPECT_FALSE(object.IsActive());
    Ads->OnOfferWallVisibleChangeSignal.Dispatch(false);
    EXPECT_TRUE(object.IsActive());
    open.OnHideView(nullptr);
    Ads->Ready = false;
    Ads->OnOfferWallLoadedChangeSignal.Dispatch(false);
    EXPECT_TRUE(object.IsActive()) << "nobody looks";
}
