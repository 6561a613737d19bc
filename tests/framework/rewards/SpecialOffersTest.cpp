/*
 * Checks which special offer starts and when, how it ends by purchase or by time, and what is kept
 * in its record. The timers read the global Clock, which moves only when a test moves it, so hours
 * pass at once; frames have to run afterwards for the timers to react. TestOffers supplies the
 * delays, the offers and the record, and writes each displayed offer into ShownOffers, which most
 * checks of the order compare. A manager can be made again from a copied record, which imitates a
 * restart of the game.
 */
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

// Shared by all tests of this file, so the fixture sets it again before each one.
DateTime Clock;

// Replaces only the source of the current time; everything else is the behavior of
// LocalTimerManager.
class TestTimers : public Orvik::Timer::LocalTimerManager {
public:
    static void Describe(TypeBuilder<TestTimers>& type) { type.Base<LocalTimerManager>(); }
    DateTime GetCurrentLocalDateTime() const override { return Clock; }
};
struct TestOffer : SpecialOfferDefinition {
    ISpecialOfferRewardPack::Ptr CreateSpecialOfferPack() override {
        // The offer runs for 2 hours with a discount of 50 percent.
        return std::make_shared<SpecialOfferRewardPack>(OfferID(), OfferName(), 2, 50);
    }
};
// Keeps only the last flag that was set: a second SetDirty replaces the first and does not combine
// with it.
struct TestDirtyFlag : Orvik::Saving::Dirty::IDirtyFlag {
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
    // The pause in hours after a purchase, during which no new offer starts.
    double MinDelayHours() const override { return 1; }
    // Limits how soon a running offer is shown again. It does not hold back an offer that starts
    // again after it has expired.
    double MinShowDelayHours() const override { return 6; }
    Orvik::SpecialOffers::Core::ISpecialOffersSO& SpecialOffersSO() const override { return Record; }
    Orvik::Saving::Dirty::IDirtyFlag& RootSaveObject() const override { return Save; }
    Window DisplayOffer(const OfferPtr& offer) override {
        ShownOffers += offer->OfferID() + " ";
        return nullptr;
    }
    DefinitionList Offers;
    // Record and Save are mutable because the const getters above return them as references that
    // can be modified.
    mutable Impl::SpecialOffersSO Record;
    mutable TestDirtyFlag Save;
    std::string ShownOffers;
};

struct SpecialOffersTest : testing::Test {
    // The types are registered before they are added to objects, and Clock, the game and the
    // timers are set up before the manager, which depends on them. The frame at the end lets the
    // new objects start before a test uses them.
    SpecialOffersTest() {
        RegisterType<TestTimers>();
        RegisterType<TestOffers>();
        Clock = DateTime::Of(2026, 3, 1, 12);
        SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
        SceneObject::Make("Timers").Add<TestTimers>();
        MakeManager({});
        World.RunFrame();
    }
    // Also used to imitate a restart. Offers points to the newest manager afterwards, so
    // references taken from an earlier one must not be used any more.
    void MakeManager(const Impl::SpecialOffersSO& record) {
        SceneObject& object = SceneObject::Make("Offers", {}, true);
        object.SetActive(false);  // the timers and offers have to be set before the manager wakes
        auto& offers = object.Add<TestOffers>();
        // The IDs are the same for every manager, so after a restart the new timers go by the same
        // IDs as the old ones.
        SetField(offers, "_specialOfferTimer", MakeTimer("offer"));
        SetField(offers, "_specialOfferCooldownTimer", MakeTimer("pause"));
        for (const char* id : {"a", "b", "c"}) {
            auto definition = std::make_shared<TestOffer>();
            // The field belongs to the base class, so the type is named explicitly instead of
            // being deduced as TestOffer.
            SetField<SpecialOfferDefinition>(*definition, "_offerID", std::string(id));
            offers.Offers.push_back(definition);
        }
        offers.Record = record;
        Offers = &offers;
        object.SetActive(true);
    }
    static Ref<BaseTimerController> MakeTimer(const char* id) {
        auto& timer = SceneObject::Make(id).Add<BaseTimerController>();
        timer.SetTimerID(id);
        return &timer;
    }
    void AdvanceClock(double hours) {
        // Fractions of a second are cut off before the conversion to ticks: 1.1 hours become 3960
        // seconds.
        Clock = Clock + TimeSpan{static_cast<std::int64_t>(hours * 3600) * Orvik::Timer::TicksPerSecond};
        // Moving Clock alone has no effect on the offers; the timers notice the new time only
        // while frames run.
        World.RunFor(0.5);
    }
    void BuyActiveOffer() {
        // The pack is taken before the timer expires, because the offer may no longer be active
        // after that and the purchase has to name it.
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

TEST_F(SpecialOffersTest, TheNextOfferStartsWhenThePreviousOneWasBought) {
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->ShownOffers, "a ");
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->ShownOffers, "a ") << "the same offer must not be shown again so soon";
    // Exactly the duration of the offer, so it must end when the limit is reached and not only
    // after it.
    AdvanceClock(2);
    EXPECT_FALSE(Offers->IsOfferActive());
    EXPECT_EQ(Offers->Record.GetNumTimesSpecialOfferExpired("a"), 1);
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->ShownOffers, "a a ") << "an offer that was not bought must start again";
    BuyActiveOffer();
    EXPECT_EQ(Offers->Record.GetNumTimesSpecialOfferExpired("a"), 1) << "an offer that was bought must not count as expired";
    EXPECT_TRUE(Offers->SpecialOfferCooldownTimer()->IsRunning());
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->ShownOffers, "a a ") << "no offer may start during the cooldown";
    // Slightly more than the pause of one hour from MinDelayHours.
    AdvanceClock(1.1);
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->ShownOffers, "a a b ");
    BuyActiveOffer();
    AdvanceClock(1.1);
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->ShownOffers, "a a b c ") << "of the offers with the best success rate, the last one must start";
    Offers->ResetAll();
    // Only 6 minutes, less than the pause after a purchase: ending an offer by a reset must not
    // start a cooldown.
    AdvanceClock(0.1);
    Offers->TryStartOrShowOffer();
    EXPECT_EQ(Offers->ShownOffers, "a a b c a ");
}

TEST_F(SpecialOffersTest, AnOfferStaysActiveIfItsRewardsCannotBeGranted) {
    Offers->TryStartOrShowOffer();
    EXPECT_FALSE(Offers->GrantActiveOfferRewards()) << "there is no claimer for its rewards";
    World.RunFor(0.5);
    // A failed grant must not use up the offer, so both the offer and its timer go on.
    EXPECT_TRUE(Offers->IsOfferActive());
    EXPECT_TRUE(Offers->IsOfferTimerRunning());
}

TEST_F(SpecialOffersTest, CurrencyOfAPackIsDisplayedEvenWithoutAClaimWindow) {
    using namespace Orvik::CurrencySystem;
    auto& coins = Content::Make<Definitions::CurrencyDefinitionInt>();
    coins.UniqueID = "coins";
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), {});
    auto& claimer = SceneObject::Make("Claimer").Add<Orvik::Rewards::CurrencyRewards::GlobalCurrencyClaimer>();
    claimer.Initialize(wallet);
    // Each pass grants 30 coins, so the displayed balance has to reach 30 and then 60. The first
    // pass has no window at all, and the second has one that cannot open.
    for (const int balance : {30, 60}) {
        SpecialOfferRewardPack pack("a", {}, 2, 50);
        pack.SetRewardInstance(std::make_shared<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance>(&coins, 30));
        // No claimer is passed, so the pack has to find the one made above by itself.
        EXPECT_TRUE(pack.GrantContent());
        EXPECT_TRUE(wallet.HasEnoughCurrencyDisplayValue(CurrencyAmountInt(&coins, balance)));
        SetField(
            *Offers, "ClaimRewardWindow",
            Ref(&Content::Make<Orvik::View::Window::WindowDefinition>()));  // the window cannot open, because there is no WindowManager
    }
}

TEST_F(SpecialOffersTest, TheOffersThatWereBoughtAreSaved) {
    Offers->TryStartOrShowOffer();
    Offers->RegisterSpecialOfferBought("a");
    const auto pack = std::dynamic_pointer_cast<SpecialOfferRewardPack>(Offers->GetActiveOffer());
    EXPECT_EQ(pack->GetNumTimesBought(), 0) << "a purchase of the last 90 seconds must not count yet";
    // 0.03 hours are about 108 seconds, just over the limit of 90.
    AdvanceClock(0.03);
    EXPECT_EQ(pack->GetNumTimesBought(), 1);
    using Json = Orvik::Saving::JsonDataStorageUtils;
    const auto loaded = Json::Deserialize<Impl::SpecialOffersSO>(Json::Serialize(Offers->Record));
    // An assertion that stops the test, because the next line dereferences the pack.
    ASSERT_TRUE(loaded.ActiveRewardPack());
    EXPECT_EQ(loaded.ActiveRewardPack()->PercentDiscount(), 50);
    EXPECT_EQ(loaded.GetTotalTimesSpecialOfferBought(), 1);
    EXPECT_EQ(loaded.TryGetSpecialOfferLastShownTime("a"), Offers->Record.LastShownSpecialOfferTime());
}

TEST_F(SpecialOffersTest, AnOfferThatStartsInTheFirstFrameIsNotEndedByAnExpiredOne) {
    Offers->TryStartOrShowOffer();
    // A copy and not a reference, because the record belongs to the manager that is destroyed on
    // the next line.
    const auto record = Offers->Record;
    for (SceneObject* object : {&Offers->GetSceneObject(), &Offers->SpecialOfferTimer()->GetSceneObject()}) DestroyNow(object);
    // Clock is moved directly instead of with AdvanceClock, so no frame runs until the new manager
    // exists and it finds the old offer expired 8 hours ago.
    Clock = Clock + TimeSpan{10 * 3600 * Orvik::Timer::TicksPerSecond};  // the game is closed
    MakeManager(record);
    // Called before the new manager has had a frame, so the expired offer has to be dealt with
    // first. Otherwise its late expiry would end the offer that starts here.
    Offers->TryStartOrShowOffer();
    World.RunFor(0.5);
    EXPECT_TRUE(Offers->IsOfferActive()) << Offers->ShownOffers;
    // The old offer is counted once, and the new one must not be counted as expired with it.
    EXPECT_EQ(Offers->Record.GetNumTimesSpecialOfferExpired("a"), 1);
}
