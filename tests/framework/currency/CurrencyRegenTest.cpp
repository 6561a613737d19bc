/*
 * Checks a currency that refills itself over time, using a clock that the tests set by hand. The
 * fixture creates the timer manager before the currency manager and defines an energy currency
 * that starts full at 5 and regains 24 units a day, one per hour. Advancing the clock also runs
 * the world for half a second, since the balance and the displays are updated by running frames.
 * Running the world alone does not move the clock, so the remaining times can be compared exactly.
 */
#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/currency/regen/CurrencyRegen.h"
#include "framework/currency/regen/CurrencyRegenDisplays.h"
#include "framework/data/DateTimeHelper.h"
#include "framework/saving/SaveFormat.h"
#include "framework/sequencing/timers/TimerManager.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::CurrencySystem;
using namespace Orvik::CurrencySystem::Regen;
using Orvik::Utils::Helpers::DateTimeHelper;

namespace {

// Replaces the local time with a field. Nothing but the tests changes Now, so the result does not
// depend on the device's time.
struct TestTimerManager : Timer::LocalTimerManager {
    static void Describe(TypeBuilder<TestTimerManager>& type) { type.Base<LocalTimerManager>(); }
    DateTime GetCurrentLocalDateTime() const override { return Now; }
    DateTime Now = DateTime::Of(2024, 5, 4, 12);
};

struct CurrencyRegenTest : testing::Test {
    CurrencyRegenTest() {
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        Timers = &SceneObject::Make("Timers").Add<TestTimerManager>();
        auto& energy = Content::Make<CurrencyDefinitionRegenInt>();
        energy.UniqueID = "energy";
        energy.InitialAmount = 5;
        SetField(energy, "regenMax", 5);
        SetField(energy, "regenPerDay", 24);
        Energy = &energy;
        StartManager(Energy);
        Pocket = dynamic_cast<CurrencyPocketRegenInt*>(Manager->GetCurrencyPocket(Energy));
    }
    // Also used to restart the manager within a test. The caller must destroy the previous one
    // first, and Pocket still refers to the manager of the constructor, so it must not be used
    // after a restart.
    void StartManager(Ref<Definitions::ABaseCurrencyDefinition> currency) {
        SceneObject& object = SceneObject::Make("Currencies");
        object.SetActive(false);  // the definitions have to be set before the manager wakes
        Manager = &object.Add<CurrencyManagerRegen>();
        SetField(*Manager, "CurrencyDefinitions", std::vector{currency});
        object.SetActive(true);
    }
    // Negative hours set the clock back and 0 only runs frames. The clock jumps first, so the
    // frames already see the new time.
    void AdvanceClock(double hours) {
        Timers->Now = Timers->Now + DateTimeHelper::FromSeconds(hours * 3600);
        World.RunFor(0.5);
    }
    // A second has 10,000,000 ticks, so 3600e7 ticks are one hour. NextRegenTime must have a value
    // here; it has none when the balance is full.
    double HoursToNextRegen() const { return static_cast<double>((*Pocket->NextRegenTime() - Timers->Now).Ticks) / 3600e7; }

    TemporaryDataFolder Folder;
    TestWorld World;
    TestTimerManager* Timers;
    Ref<CurrencyDefinitionRegenInt> Energy;
    CurrencyManagerRegen* Manager;
    CurrencyPocketRegenInt* Pocket;
};

}  // namespace

TEST_F(CurrencyRegenTest, AnExistingCurrencyCanBecomeARegeneratingOne) {
    auto& withoutRegen = Content::Make<Definitions::CurrencyDefinitionInt>();
    withoutRegen.UniqueID = "energy";
    // The same ID is first saved by a plain definition and then loaded by the regenerating one,
    // which must keep the balance. After 1.1 hours one unit is added, up to the limit: 0 becomes
    // 1, 3 becomes 4, and 5 stays 5.
    for (const int balance : {0, 3, 5}) {
        DestroyNow(&Manager->GetSceneObject());
        StartManager(&withoutRegen);
        // The immediate flag matters because the manager is destroyed in the next line and its
        // successor has to find this balance in the saved data.
        Manager->SetCurrency(CurrencyAmountInt(&withoutRegen, balance), Saving::Dirty::DirtyFlag::Immediate);
        DestroyNow(&Manager->GetSceneObject());
        StartManager(Energy);
        EXPECT_EQ(Manager->GlobalWallet()->PrintCurrencies(), "energy:" + std::to_string(balance));
        // Runs frames with an unchanged clock first, so that the loaded pocket is processed before
        // the 1.1 hours pass.
        AdvanceClock(0);
        AdvanceClock(1.1);
        EXPECT_EQ(Manager->GlobalWallet()->PrintCurrencies(), "energy:" + std::to_string(std::min(balance + 1, 5)));
    }
    EXPECT_EQ(Energy->CreateNewCurrencyPocket({})->Print(), "energy:5");
    // An explicit start amount, passed through the base definition, takes precedence over the
    // initial amount of 5.
    auto& baseDefinition = static_cast<Definitions::ACurrencyDefinition<int>&>(*Energy);
    EXPECT_EQ(baseDefinition.CreateNewCurrencyPocket({}, 2)->Print(), "energy:2");
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(CurrencyRegenTest, RegeneratesWhileThePlayerIsAway) {
    AdvanceClock(10);
    EXPECT_FALSE(Pocket->NextRegenTime());
    Manager->SpendCurrency(CurrencyAmountInt(Energy, 4));
    // Directly after the spend the next unit is two hours away. Once frames have run with the same
    // clock, it is one hour away.
    EXPECT_NEAR(HoursToNextRegen(), 2, 1e-6);
    AdvanceClock(0);
    EXPECT_NEAR(HoursToNextRegen(), 1, 1e-6);
    AdvanceClock(0.9);
    EXPECT_EQ(Pocket->Value(), 1);
    // Together with the 0.9 hours before, 2.5 hours have passed, which gives two units: 1 + 2 = 3.
    // The next unit is then a full hour away, so the remaining half hour does not count towards
    // it.
    AdvanceClock(1.6);  // enough time for two more units
    EXPECT_EQ(Pocket->Value(), 3);
    EXPECT_EQ(Pocket->DisplayValue(), 3);
    EXPECT_NEAR(HoursToNextRegen(), 1, 1e-6);
    // Without a correction the next unit would now be four hours away. The wait must start again
    // at one hour, and no units may be lost.
    AdvanceClock(-3);  // the clock of the device was set back
    EXPECT_NEAR(HoursToNextRegen(), 1, 1e-6);
    // Thirty hours would be enough for 30 units, but the balance stops at 5 and no next time is
    // set.
    AdvanceClock(30);
    EXPECT_EQ(Pocket->Value(), 5);
    EXPECT_FALSE(Pocket->NextRegenTime());

    Manager->SetCurrency(CurrencyAmountInt(Energy, 2));
    // Raising the initial deposit from 5 to 10 adds the difference to the balance: 2 + 5 = 7. This
    // may exceed the regeneration limit of 5.
    Pocket->OverrideInitialDeposit(10);
    EXPECT_EQ(Pocket->Value(), 7);
    const std::vector<std::shared_ptr<Pockets::ACurrencyPocketSO>> saved{Pocket->PocketSO()};
    EXPECT_EQ(Saving::JsonDataStorageUtils::Serialize(saved), R"([{"$type":"_CRInt","id":"energy","V":7,"i":10,"r":0}])");
    // With a rate of 0 there must be no next time, even though 2 is below the limit.
    SetField(*Energy, "regenPerDay", 0);
    Manager->SetCurrency(CurrencyAmountInt(Energy, 2));
    EXPECT_FALSE(Pocket->NextRegenTime());
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(CurrencyRegenTest, DisplaysShowTheBalanceAndTheTimeToTheNextUnit) {
    SceneObject& object = SceneObject::Make("Display", {}, true);
    const Ref<RichTextLabel> amount = &SceneObject::Make("Amount", &object.GetTransform(), true).Add<RichTextLabel>();
    const Ref<RichTextLabel> time = &SceneObject::Make("Time", &object.GetTransform(), true).Add<RichTextLabel>();
    auto& controller = object.Add<CurrencySystem::View::GlobalCurrencyController>();
    SetField(object.Add<CurrencyDisplayRegen>(), "_ValueText", Orvik::Utils::ToggleableField<Ref<RichTextLabel>>(amount));
    auto& countdown = object.Add<CurrencyRegenTimeDisplay>();
    // The countdown takes its currency from the controller, so the controller gets its definition
    // before either of them is shown.
    SetField(countdown, "_targetCurrencyController", Ref<CurrencySystem::View::ACurrencyController>(&controller));
    SetField(countdown, "_timeToNextRegenTick", time);
    controller.SetCurrencyDefinition(Energy);
    Manager->SpendCurrency(CurrencyAmountInt(Energy, 2));
    AdvanceClock(0.25);
    controller.OnShowView(nullptr);
    countdown.OnShowView(nullptr);
    EXPECT_EQ(amount->Text(), "3/5");
    EXPECT_EQ(time->Text(), "00:00") << "one hour remains, but the text shows only minutes and seconds";
    AdvanceClock(0.25);
    // Gives the countdown time to refresh its text. The clock stands still meanwhile, so the text
    // is exactly 45:00 and not a second less.
    World.RunFor(1);
    EXPECT_EQ(time->Text(), "45:00");
    // Since the countdown began, 0.25 + 0.8 = 1.05 hours have passed, enough for one unit.
    AdvanceClock(0.8);
    World.RunFor(1);
    EXPECT_EQ(amount->Text(), "4/5");
    // This fills the balance to 5 of 5, so there is nothing left to count down and the text
    // becomes empty.
    Manager->AddCurrency(CurrencyAmountInt(Energy, 1));
    World.RunFor(1);
    EXPECT_EQ(time->Text(), "");
}
