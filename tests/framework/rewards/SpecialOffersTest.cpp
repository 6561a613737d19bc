#include "framework/rewards/offers/SpecialOffersManager.h"

#include <gtest/gtest.h>

#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/saving/SaveFormat.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::SpecialOffers;
using namespace Orvik::SpecialOffers::Impl;
using Orvik::SpecialOffers::Core::ASpecialOffersManager;
using Orvik::SpecialOffers::Core::ISpecialOfferRewardPack;
using Orvik::Timer::BaseTimerController;

namespace {

DateTime Clock;

class TestTimers : public Orvik::Timer::LocalTimerManager {
public:
    static void Describe(TypeBuilder<TestTimers>& type) { type.Base<LocalTimerManager>(); }
    DateTime GetCurrentLocalDateTime() const override { return Clock; }
};
struct Ladder : SpecialOfferDefinition {
    ISpecialOfferRewardPack::Ptr CreateSpecialOfferPack() override {
        return std::make_shared<SpecialOfferRewardPack>(OfferID(), OfferName(), 2, 50);
    }
};
struct Dirt : Orvik::Saving::Dirty::IDirtyFlag {
    void SetDirty(Orvik::Saving::Dirty::DirtyFlag flag) override { Flag = flag; }
    void ClearDirty() override { Flag = {}; }
    bool IsDirty() const override { return Flag != Orvik::Saving::Dirty::DirtyFlag::NoChange; }
    Orvik::Saving::Dirty::DirtyFlag DirtyFlag() const override { return Flag; }
    Orvik::Saving::Dirty::DirtyFlag Flag{};
};
class TestOffers : public ASpecialOffersManager {
public:
    static void Describe(TypeBuilder<TestOffers>& type) { type.Base<ASpecialOffersManager>(); }
    DefinitionList SpecialOfferGenerators() const override { return Offers; }
    double MinDelayHours() const override { return 1; }
    double MinShowDelayHours() const override { return 6; }
    Orvik::SpecialOffers::Core::ISpecialOffersSO& SpecialOffersSO() const override { return Record; }
    Orvik::Saving::Dirty::IDirtyFlag& RootSaveObject() const override { return Save; }
    Window DisplayOffer(const Pack& pack) override {
        Shown += pack->OfferID() + " ";
        return nullptr;
    }
    DefinitionList Offers;
    mutable Impl::SpecialOffersSO Record;
    mutable Dirt Save;
    std::string Shown;
};

struct SpecialOffersTest : testing::Test {
    SpecialOffersTest() {
        RegisterType<TestTimers>();
        RegisterType<TestOffers>();
        Clock = DateTime::Of(2026, 3, 1, 12);
        SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
        SceneObject::Make("Timers").Add<TestTimers>();
        Open({});
        World.RunFrame();
    }
    void Open(const Impl::SpecialOffersSO& record) {
        SceneObject& place = SceneObject::Make("Offers", {}, true);
        place.SetActive(false);
        auto& offers = place.Add<TestOffers>();
        SetField(offers, "_specialOfferTimer", Timer("offer"));
        SetField(offers, "_specialOfferCooldownTimer", Timer("pause"));
        for (const char* id : {"a", "b", "c"}) {
            auto definition = std::make_shared<Ladder>();
            SetField<SpecialOfferDefinition>(*definition, "_offerID", std::string(id));
            offers.Offers.push_back(definition);
        }
        offers.Record = record;
        Offers = &offers;
        place.SetActive(true);
    }
    static Ref<BaseTimerController> Timer(const char* id) {
        auto& timer = SceneObject::Make(id).Add<BaseTimerController>();
        timer.SetTimerID(id);
        return &timer;
    }
    void Pass(double hours) {
        Clock = Clock + TimeSpan{static_cast<std::int64_t>(hours * 3600) * Orvik::Timer::TicksPerSecond};
        World.RunFor(0.5);
    }
    void Take() {
        const auto pack = Offers->GetActiveOffer();
        Offers->SpecialOfferTimer()->ExpireTimer(true, false);
        Offers->OnSpecialOfferBought(pack);
        World.RunFor(0.5);
    }
    TemporaryDataFolder Folder;
    TestWorld World;
    TestOffers* Offers = nullptr;
};

}  // namespace

TEST_F(SpecialOffersTest, AreALadder) {
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->Shown, "a ");
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->Shown, "a ") << "it was just seen";
    Pass(2);
    EXPECT_FALSE(Offers->IsOfferActive());
    EXPECT_EQ(Offers->Record.GetNumTimesSpecialOfferExpired("a"), 1);
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->Shown, "a a ") << "it was not taken";
    Take();
    EXPECT_EQ(Offers->Record.GetNumTimesSpecialOfferExpired("a"), 1) << "taken is not run out";
    EXPECT_TRUE(Offers->SpecialOfferCooldownTimer()->IsRunning());
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->Shown, "a a ") << "there is a pause";
    Pass(1.1);
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->Shown, "a a b ");
    Take();
    Pass(1.1);
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->Shown, "a a b c ") << "the highest with the best rate";
    Offers->ResetAll();
    Pass(0.1);
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->Shown, "a a b c a ");
}

TEST_F(SpecialOffersTest, ARefusedPackStaysOnOffer) {
    Offers->TryStartOrShowOffer();
    EXPECT_FALSE(Offers->GrantActiveOfferRewards()) << "nobody can give it";
    World.RunFor(0.5);
    EXPECT_TRUE(Offers->IsOfferActive());
    EXPECT_TRUE(Offers->IsOfferTimerRunning());
}

TEST_F(SpecialOffersTest, MoneyOfAPackCanBeSpentWithoutAClaimWindow) {
    using namespace Orvik::CurrencySystem;
    auto& coins = Content::Make<Definitions::CurrencyDefinitionInt>();
    coins.UniqueID = "coins";
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), {});
    auto& claimer = SceneObject::Make("Claimer").Add<Orvik::Rewards::CurrencyRewards::GlobalCurrencyClaimer>();
    claimer.Initialize(wallet);
    for (const int balance : {30, 60}) {
        SpecialOfferRewardPack pack("a", {}, 2, 50);
        pack.SetRewardInstance(std::make_shared<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance>(&coins, 30));
        EXPECT_TRUE(pack.GrantContent());
        EXPECT_TRUE(wallet.HasEnoughCurrencyDisplayValue(CurrencyAmountInt(&coins, balance)));
        SetField(*Offers, "ClaimRewardWindow", Ref(&Content::Make<Orvik::View::Window::WindowDefinition>()));  // which does not open
    }
}

TEST_F(SpecialOffersTest, TheRecordIsSaved) {
    Offers->TryStartOrShowOffer();
    Offers->RegisterSpecialOfferBought("a");
    const auto pack = std::dynamic_pointer_cast<SpecialOfferRewardPack>(Offers->GetActiveOffer());
    EXPECT_EQ(pack->GetNumTimesBought(), 0) << "just now";
    Pass(0.03);
    EXPECT_EQ(pack->GetNumTimesBought(), 1);
    using Json = Orvik::Saving::JsonDataStorageUtils;
    const auto loaded = Json::Deserialize<Impl::SpecialOffersSO>(Json::Serialize(Offers->Record));
    ASSERT_TRUE(loaded.ActiveRewardPack());
    EXPECT_EQ(loaded.ActiveRewardPack()->PercentDiscount(), 50);
    EXPECT_EQ(loaded.GetTotalTimesSpecialOfferBought(), 1);
    EXPECT_EQ(loaded.TryGetSpecialOfferLastShownTime("a"), Offers->Record.LastShownSpecialOfferTime());
}

TEST_F(SpecialOffersTest, AnOfferOfTheFirstFrameOutlivesTheOneThatRanOutBefore) {
    Offers->TryStartOrShowOffer();
    const auto record = Offers->Record;
    for (SceneObject* object : {&Offers->GetSceneObject(), &Offers->SpecialOfferTimer()->GetSceneObject()}) DestroyNow(object);
    Clock = Clock + TimeSpan{10 * 3600 * Orvik::Timer::TicksPerSecond};  // the game is closed
    Open(record);
    Offers->TryStartOrShowOffer();
    World.RunFor(0.5);
    EXPECT_TRUE(Offers->IsOfferActive()) << Offers->Shown;
    EXPECT_EQ(Offers->Record.GetNumTimesSpecialOfferExpired("a"), 1);
}
