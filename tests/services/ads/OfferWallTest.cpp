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

class FakeAdsManager : public SingleAdsManager {  // has an offer wall that the tests control
public:
    static void Describe(TypeBuilder<FakeAdsManager>& type) { type.Base<SingleAdsManager>(); }
    bool IsOfferWallReady() const override { return IsReady; }
    bool ShowOfferWallIfReady(const Placement& placementID) override {
        ShownPlacements += placementID.value_or("default") + "; ";
        return IsReady;
    }
    std::optional<Promise<OfferWallCurrencyUpdates>> GetOfferWallCurrencyUpdate() override { return CreditRequest; }
    void ReportCredits(std::int64_t change, std::int64_t total, const std::string& id = "credits") {
        OnOfferWallCurrencyChangeSignal.Dispatch({{id, change, total}});
    }
    bool IsReady = false;
    std::string ShownPlacements;
    std::optional<Promise<OfferWallCurrencyUpdates>> CreditRequest;

protected:
    void OnStart() override {}
    void OnFrame() override {}
};

struct OfferWallTest : testing::Test {
    OfferWallTest() { StartGame(); }
    void StartGame() {
        World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        Currencies = Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Kelmar::Data::KelmarCurrencyManager>();
        Ads = &SceneObject::Make("Ads").Add<FakeAdsManager>();
        Manager = &SceneObject::Make("Wall").Add<OfferWallManager>();
        SetField(*Manager, "TranslationEntries",
                 std::vector<CurrencyIDToDefinition>{{"credits", Content::Load<CurrencyDefinitionInt>("Currencies/Gems")}});
        Manager->SetAllowAsyncCreditUpdates(true);
        World->RunFrame();
    }
    std::string Balance() const { return CoinsAndGems(*Currencies->GlobalWallet()); }

    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World;
    Kelmar::Data::KelmarCurrencyManager* Currencies;
    FakeAdsManager* Ads;
    OfferWallManager* Manager;
};

}  // namespace

TEST_F(OfferWallTest, EachCreditIsPaidOnlyOnce) {
    Ads->ReportCredits(5, 12);
    EXPECT_EQ(Balance(), "Coins:0, Gems:5") << "the other seven were earned before the first report, so they are not paid";
    Ads->ReportCredits(5, 12);
    EXPECT_EQ(Balance(), "Coins:0, Gems:5");
    World->RunFrame();
    World.reset();  // simulates that the game is killed: only saved data remains
    StartGame();
    Ads->ReportCredits(8, 15);
    EXPECT_EQ(Balance(), "Coins:0, Gems:8") << "only the difference to the last total is paid";
    Ads->ReportCredits(3, 99, "stars");
    EXPECT_EQ(Balance(), "Coins:0, Gems:8") << "credits of an unknown currency are ignored";
    Manager->SetAllowAsyncCreditUpdates(false);
    Ads->ReportCredits(5, 20);
    EXPECT_EQ(Balance(), "Coins:0, Gems:8");
    Manager->SetAllowAsyncCreditUpdates(true);
    for (int i = 0; i < 2; ++i) Ads->ReportCredits(1, std::int64_t(1) << 40);
    EXPECT_EQ(Balance(), "Coins:0, Gems:2147483640")
        << "the total is limited to 2147483647, and the first seven credits of it are never paid";
}

TEST_F(OfferWallTest, TheFirstReportMayContainExtremeNumbers) {
    Ads->ReportCredits(-1, std::numeric_limits<std::int64_t>::max());
    EXPECT_EQ(Balance(), "Coins:0, Gems:0");
}

TEST_F(OfferWallTest, AButtonRequestsNewCredits) {
    SceneObject& object = SceneObject::Make("Request");
    auto& button = object.Add<Engine::Button>();
    auto& requestButton = object.Add<OfferWallCurrencyUpdateButton>();
    const auto clickAndReport = [&](std::int64_t total) {
        requestButton.OnHideView(nullptr);
        requestButton.OnShowView(nullptr);
        Ads->CreditRequest.emplace();
        button.SignalClicked().Dispatch();
        button.SignalClicked().Dispatch();  // ignored, because the button waits for a result
        EXPECT_EQ(requestButton.CurrentState(), BtnState::WaitingForResult);
        Ads->ReportCredits(10, total);  // the offer wall reports the total with a signal and also as the result of the request
        Ads->CreditRequest->Resolve({{"credits", 10, total}});
        return requestButton.CurrentState();
    };
    requestButton.OnShowView(nullptr);
    button.SignalClicked().Dispatch();
    EXPECT_EQ(requestButton.CurrentState(), BtnState::Failed) << "there is no offer wall";
    Manager->SetAllowAsyncCreditUpdates(false);
    EXPECT_EQ(clickAndReport(10), BtnState::Idle);
    EXPECT_EQ(Balance(), "Coins:0, Gems:10");
    EXPECT_EQ(clickAndReport(10), BtnState::NothingNew);
    Manager->SetAllowAsyncCreditUpdates(true);
    EXPECT_EQ(clickAndReport(20), BtnState::NothingNew) << "the signal has already paid the credits";
    EXPECT_EQ(Balance(), "Coins:0, Gems:20");
}

TEST_F(OfferWallTest, AButtonOpensTheOfferWall) {
    SceneObject& object = SceneObject::Make("Open");
    auto& button = object.Add<Engine::Button>();
    auto& openButton = object.Add<OpenOfferWallButton>();
    openButton.SetLocationID("shop");
    int failureCount = 0;
    // Despite its name, this signal means that a click could not open the offer wall.
    openButton.SignalOfferWallAvailable.AddListener([&] { ++failureCount; });
    openButton.OnShowView(nullptr);
    EXPECT_FALSE(button.IsInteractableItself());
    button.SignalClicked().Dispatch();
    EXPECT_EQ(failureCount, 1);
    Ads->IsReady = true;
    Ads->OnOfferWallLoadedChangeSignal.Dispatch(true);
    EXPECT_TRUE(button.IsInteractableItself());
    button.SignalClicked().Dispatch();
    EXPECT_FALSE(button.IsInteractableItself()) << "disabled until the offer wall is closed";
    Ads->OnOfferWallVisibleChangeSignal.Dispatch(false);
    EXPECT_TRUE(button.IsInteractableItself());
    EXPECT_EQ(Ads->ShownPlacements, "shop; shop; ");
    EXPECT_EQ(failureCount, 1);
}

TEST_F(OfferWallTest, AButtonThatDeactivatesItselfIsActivatedAgain) {
    SceneObject& object = SceneObject::Make("Open");
    auto& button = object.Add<Engine::Button>();
    auto& openButton = object.Add<OpenOfferWallButton>();
    SetField(openButton, "WhenOfferWallAvailabilityChanged", ActionOnOfferWallAvailabilityChanged::SetButtonActive);
    openButton.OnShowView(nullptr);
    EXPECT_FALSE(object.IsActive());
    Ads->IsReady = true;
    Ads->OnOfferWallLoadedChangeSignal.Dispatch(true);
    EXPECT_TRUE(object.IsActive());
    button.SignalClicked().Dispatch();
    EXPECT_FALSE(object.IsActive());
    Ads->OnOfferWallVisibleChangeSignal.Dispatch(false);
    EXPECT_TRUE(object.IsActive());
    openButton.OnHideView(nullptr);
    Ads->IsReady = false;
    Ads->OnOfferWallLoadedChangeSignal.Dispatch(false);
    EXPECT_TRUE(object.IsActive()) << "a hidden view ignores the change";
}
