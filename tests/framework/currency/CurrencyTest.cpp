/*
 * Covers amounts, wallets and the manager that saves them. A change normally runs in two steps:
 * the value of a pocket changes first, and the display value follows when the returned entry is
 * applied or animated. Most tests build a wallet directly on its own data object, which holds the
 * saved pockets and can be filled or inspected from outside. Only the test of the save file starts
 * managers, one after the other, so that the second has to load what the first wrote. Currencies
 * are recognised by their ID, so a new definition with the same ID finds the existing pocket.
 */
#include <gtest/gtest.h>

#include "BuildSettings.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/platform/Files.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/currency/definitions/StartAmounts.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/saving/SaveFormat.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::CurrencySystem;
using namespace Orvik::CurrencySystem::Definitions;
using Mode = ICurrencyAmount::RoundingMode;

namespace {

// The currencies are made after World, on which the order of the members depends. Their initial
// amounts of 40, 0 and 2.5 are the basis of the expected balances in the tests.
struct CurrencyTest : testing::Test {
    CurrencyTest() { SceneObject::Make("Game").Add<Core::DefaultGame>(); }
    // Makes a new definition on each call, even for an ID that is already in use. Tests use this
    // to look up a pocket through a second definition object.
    template <class T> static Ref<T> Define(std::string id, auto initialAmount) {
        T& definition = Content::Make<T>();
        definition.UniqueID = std::move(id);
        definition.InitialAmount = initialAmount;
        return &definition;
    }
    Global::CurrencyManager& StartManager(const std::vector<Ref<ABaseCurrencyDefinition>>& definitions) {
        SceneObject& object = SceneObject::Make("Currencies");
        object.SetActive(false);  // the definitions have to be set before the manager wakes
        auto& manager = object.Add<Global::CurrencyManager>();
        SetField(manager, "CurrencyDefinitions", definitions);
        object.SetActive(true);
        return manager;
    }
    TemporaryDataFolder Folder;
    TestWorld World;
    Ref<CurrencyDefinitionInt> Coins = Define<CurrencyDefinitionInt>("coins", 40), Gems = Define<CurrencyDefinitionInt>("gems", 0);
    Ref<CurrencyDefinitionDouble> Fuel = Define<CurrencyDefinitionDouble>("fuel", 2.5);
};

}  // namespace

TEST_F(CurrencyTest, AmountsAreRoundedAndNotMixedWithOtherCurrencies) {
    const auto coins = [&](int value) { return CurrencyAmountInt(Coins, value); };
    // Multiplying 10000001 by 3 shows why the overloads matter. With a rounding mode the result
    // has float precision, which at this size has only even numbers, so 30000003 becomes 30000004;
    // without a mode it stays exact. Adding an amount of another currency leaves the first one
    // unchanged: 5 coins plus 10 gems are still 5 coins.
    const struct {
        int Actual, Expected;
    } results[] = {
        {coins(3).Multiply(1.5, Mode::Nearest).Value(), 4},  // halves are rounded to the even neighbour
        {coins(5).Multiply(1.5, Mode::Nearest).Value(), 8},
        {coins(3).Multiply(1.5, Mode::Floor).Value(), 4},
        {coins(3).Multiply(1.5f, Mode::Ceil).Value(), 5},
        {coins(5).Multiply(0.5).Value(), 2},
        {coins(7).Multiply(0.5f).Value(), 4},
        {coins(10000001).Multiply(3, Mode::Floor).Value(), 30000004},
        {coins(10000001).Multiply(3).Value(), 30000003},
        {coins(5).Subtract(7).Value(), -2},
        {coins(5).Add(CurrencyAmountInt(Gems, 10)).Value(), 5},
        {coins(5).Add(static_cast<const ICurrencyAmount&>(CurrencyAmountDouble(Fuel, 10)))->GetValue<int>(), 5},
        {CurrencyAmountDouble(Fuel, 2.5).GetValue<int>(), 2},
        {coins(5).CompareTo(static_cast<const ICurrencyAmount&>(CurrencyAmountInt(Gems, 7))), -1},
        {coins(5).CompareTo(CurrencyAmountInt(Gems, 7)), 0},
    };
    // The index is printed on failure because the entries of the table have no names.
    for (std::size_t i = 0; i < std::size(results); ++i) EXPECT_EQ(results[i].Actual, results[i].Expected) << i;
    EXPECT_EQ(CurrencyAmountDouble(Fuel, 3).Multiply(2.5, Mode::Ceil).Value(), 8);
    // The product of 4,000,000,000 does not fit into an int, whose maximum is 2147483647, so it
    // must throw instead of wrapping to a wrong amount.
    EXPECT_THROW(coins(2000000000).Multiply(2.0), OverflowError);
    EXPECT_EQ(coins(1234567).GetFormattedValue(true), "1,234,567");
    EXPECT_EQ(CurrencyAmountDouble(Fuel, 1234.5).GetFormattedValue(true), "1,234.5");
    EXPECT_EQ(coins(25).ToCustomString(), "coins:25");
}

TEST_F(CurrencyTest, AWalletChangesItsValueFirstAndItsDisplayValueLater) {
    auto data = std::make_shared<BaseWalletData>();
    Wallet wallet("Test", data, nullptr, {Coins, Fuel});
    std::string log;
    // Both listeners write to one log, so the expected text also fixes the order of the signals:
    // the value changes before the display.
    wallet.SignalOnCurrencyChange.AddListener([&](Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change) {
        log += pocket.Print() + " by " + change.GetAsCurrencyAmount(pocket.Definition())->GetFormattedValue(false) + "; ";
    });
    wallet.SignalOnCurrencyDisplayValueChange.AddListener([&](Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange&) {
        log += "displays " + pocket.DisplayCurrencyAmount()->GetFormattedValue(false) + "; ";
    });
    // The balance is now 50 while the display still shows 40, so only the first listener has been
    // called.
    const auto gain = wallet.AddCurrencySilent(CurrencyAmountInt(Coins, 10));
    EXPECT_EQ(log, "coins:50 by 10; ");
    gain->ApplyToDisplayValue();
    EXPECT_TRUE(wallet.SpendCurrency(CurrencyAmountInt(Coins, 60)));  // more than the balance; the caller has to check that
    EXPECT_EQ(log, "coins:50 by 10; displays 50; coins:-10 by -60; displays -10; ");

    EXPECT_FALSE(wallet.AddCurrency(Fuel, 3)) << "an integer cannot be added to a pocket with fractional values";
    EXPECT_FALSE(wallet.HasEnoughCurrency(CurrencyAmountInt(Coins, 1)));
    // An amount of 0 is affordable even with the balance of -10 left by the spend above.
    EXPECT_TRUE(wallet.HasEnoughCurrency(CurrencyAmountInt(Coins, 0)));
    EXPECT_FALSE(wallet.ContainsPocketForCurrency(Gems));
    // Asking whether the wallet can hold gems also creates their pocket. That is why gems:0
    // appears in the next line and the data has three entries, although the wallet was built with
    // two currencies.
    EXPECT_TRUE(wallet.CanHoldCurrency(Gems));
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:-10, fuel:2.5, gems:0");
    EXPECT_EQ(data->CurrencyPocketSOs->size(), 3u);
    // Switching this on also corrects pockets that are already negative, so the coins go from -10
    // to 0 without a further change.
    wallet.SetResetNegativeValuesToZero(true);
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:0, fuel:2.5, gems:0");
    wallet.SetCurrency(Coins, 2147483000);
    wallet.AddCurrency(Coins, 1000);
    EXPECT_EQ(wallet.GetCurrencyPocket<int>(Coins)->Value(), 2147483647) << "the balance must be clamped instead of overflowing";

    // This wallet shares the data in which "coins" is saved as an integer. Requesting the same ID
    // with a fractional type must throw rather than reinterpret the balance.
    Wallet walletWithOtherType("Wrong", data, nullptr);
    EXPECT_THROW(walletWithOtherType.GetCurrencyPocket(Define<CurrencyDefinitionDouble>("coins", 0.0)), Error);
}

TEST_F(CurrencyTest, SeveralAmountsAreCheckedAndPaidTogether) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr, {Coins, Fuel});
    const ICurrencyAmount::Ptr coins = CurrencyAmountInt(Coins, 15).Copy(), fuel = CurrencyAmountDouble(Fuel, 1).Copy();
    // Repeated currencies are summed before the check: 15 + 15 = 30 coins fit into 40, but three
    // times 15 = 45 do not, although each amount on its own would.
    EXPECT_TRUE(wallet.HasEnoughCurrency({coins, fuel, coins}));
    EXPECT_FALSE(wallet.HasEnoughCurrency({coins, coins, coins})) << "the balance is only enough for two of the three amounts";
    wallet.SpendCurrency({coins, fuel, coins});
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:10, fuel:1.5");

    const Wallet::DisplayUpdates gains = wallet.AddCurrencySilent({coins, fuel});
    // The balance is already 25 coins, but the display still shows 10, less than the 15 asked for.
    // Once each entry is applied, the display catches up.
    EXPECT_FALSE(wallet.HasEnoughCurrencyDisplayValue({coins, fuel}));
    for (const auto& gain : gains) gain->ApplyToDisplayValue();
    EXPECT_TRUE(wallet.HasEnoughCurrencyDisplayValue({coins, fuel}));
    // Lowers only what is displayed, from 25 to 5, for callers that animate a payment themselves.
    wallet.SubtractFromCurrencyDisplayValue(Coins, 20);
    EXPECT_EQ(wallet.GetCurrencyPocket<int>(Coins)->DisplayValue(), 5);
}

TEST_F(CurrencyTest, AMirroredWalletFollowsAndEntriesOutliveTheirWallet) {
    auto source = std::make_unique<Wallet>("A", std::make_shared<BaseWalletData>(), nullptr);
    Wallet target("B", std::make_shared<BaseWalletData>(), nullptr);
    // Mirroring passes on changes, not balances. The two wallets agree here because both start
    // with 40 coins.
    const CurrencySystem::Utils::WalletChangesMirroring mirror(*source, target);
    source->SetCurrency(Coins, 34);
    EXPECT_EQ(target.PrintCurrencies(), "coins:34") << "the change of -6 must be applied to the initial 40 coins";
    const auto entry = source->AddCurrencySilent(CurrencyAmountInt(Coins, 1));
    // The entry and the mirror both outlive the source wallet. Applying or animating the entry
    // afterwards must have no effect, and its pocket is reported as null.
    source.reset();
    entry->ApplyToDisplayValue();
    entry->Animate();
    EXPECT_EQ(entry->CurrencyPocket(), nullptr);
}

TEST_F(CurrencyTest, BalancesOfRemovedCurrenciesStayInTheSaveFile) {
    // Registered before a manager exists, so the callback waits for the first one. It must not run
    // again for the second manager, otherwise the credits would be 14 instead of 7.
    Core::AGame::WhenService<Global::ICurrencyManager>().Then([](Ref<Global::ICurrencyManager> manager) {
        manager->GetOrCreateCustomWallet("Offers")->AddCurrency(Define<CurrencyDefinitionInt>("credits", 0), 7);
    });
    auto& first = StartManager({Coins, Gems});
    // Leaves 25 coins and saves at once, because the manager is destroyed right after.
    first.SpendCurrency(CurrencyAmountInt(Coins, 15), Saving::Dirty::DirtyFlag::Immediate);
    DestroyNow(&first.GetSceneObject());

    // Gems are missing and fuel is new. The wallet lists only the defined currencies, in the order
    // of this list, with the saved 25 coins and the initial 2.5 fuel.
    auto& second = StartManager({Fuel, Coins});
    EXPECT_EQ(second.GlobalWallet()->PrintCurrencies(), "fuel:2.5, coins:25");
    EXPECT_EQ(second.GlobalWallet()->GetCurrencyPocket<int>(Coins)->DisplayValue(), 25);
    // A different definition object with the ID "credits" finds the saved pocket. The display
    // value of a loaded pocket likewise starts at its saved balance, as checked above for the
    // coins.
    EXPECT_EQ(second.TryGetCustomWallet("Offers")->GetCurrencyPocket<int>(Define<CurrencyDefinitionInt>("credits", 0))->Value(), 7);
    EXPECT_EQ(second.GetOrCreateCustomWallet("Offers"), second.TryGetCustomWallet("Offers"));
    second.AddCurrency(CurrencyAmountInt(Coins, 1), Saving::Dirty::DirtyFlag::Immediate);
    // Reads the written file back as plain text, so the check covers the stored format and not
    // only what a manager makes of it.
    const std::string text =
        Saving::Crypt(BuildSettings::CurrencyKeyPiece).Decrypt(*Files::ReadText(Saving::ADataStorage::GetFilePath("_CRC", "dat"))).value();
    // The gems are still in the file, although the second manager does not know them; they would
    // be available again if their definition returned. Fuel is appended after the older entries.
    // Only the beginning is compared, so the contents of the custom wallet are not fixed here.
    EXPECT_TRUE(text.starts_with(R"({"GlobalW":{"CItms":[{"$type":"_CInt","id":"coins","V":26},{"$type":"_CInt","id":"gems","V":0},)"
                                 R"({"$type":"_CDbl","id":"fuel","V":2.5}]},"CustomWs":[{"WID":"Offers",)"))
        << text;
    EXPECT_TRUE(second.DeleteWalletEntry("Offers"));
    EXPECT_FALSE(second.ContainsCustomWallet("Offers"));
}

TEST_F(CurrencyTest, AWalletCanHaveItsOwnStartAmounts) {
    const auto data = std::make_shared<BaseWalletData>();
    // Gems are already saved with 3, so their start amount of 9 is ignored, while coins and fuel
    // have no entry yet and begin with 7 and 1.5.
    data->AddCurrencyPocketSO(std::make_shared<Pockets::CurrencyPocketIntSO>("gems", 3));
    const std::vector<std::shared_ptr<ACurrencyDefinitionWithStartAmount>> startAmounts{
        std::make_shared<CurrencyDefinitionWithStartAmountInt>(Coins, 7), std::make_shared<CurrencyDefinitionWithStartAmountInt>(Gems, 9),
        std::make_shared<CurrencyDefinitionWithStartAmountDouble>(Fuel, 1.5)};
    Wallet wallet("Test", data, nullptr, startAmounts);
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:7, gems:3, fuel:1.5") << "a saved amount must be kept";
    // Returns false because the coins already have a pocket, which is left as it is.
    EXPECT_FALSE(wallet.LoadOrCreateCurrencyPocket(*startAmounts[0]));

    // Replaces the amount of an ID that exists and appends one that does not. The wallet sees the
    // 50 coins because it works on the same data. It does not list the keys, for which it has no
    // pocket, but they are the fourth entry in the data.
    BaseWalletData::OverrideCurrencyPockets(*data->CurrencyPocketSOs, {std::make_shared<Pockets::CurrencyPocketIntSO>("coins", 50),
                                                                       std::make_shared<Pockets::CurrencyPocketIntSO>("keys", 2)});
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:50, gems:3, fuel:1.5");
    EXPECT_EQ(data->CurrencyPocketSOs->size(), 4u);
}

// The fixture gives its currencies no skin. Title, colour and sprite name must still return
// something usable, and the three requests together may log only one warning.
TEST_F(CurrencyTest, WithoutASkinACurrencyHasVisiblePlaceholders) {
    const Color magenta{1, 0, 1, 1};
    EXPECT_EQ(Coins->CurrencyTitle(), "");
    EXPECT_EQ(Coins->GetColor({}), magenta);
    EXPECT_EQ(Coins->GetSpriteName({}), "missing");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "the missing skin must be logged once";
}

TEST_F(CurrencyTest, AnExceptionInAListenerDoesNotInterruptAPurchase) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr, {Coins, Gems});
    // Accepts any arguments, so the same function can be attached to signals with different
    // parameters.
    const auto throwError = [](auto&&...) { throw Error("error in a listener"); };
    wallet.SignalOnCurrencyChange.AddListener(throwError);
    wallet.SignalOnCurrencyDisplayValueChange.AddListener(throwError);
    wallet.SignalOnAnimatedValueChange.AddListener(throwError);
    int pocketSignals = 0;
    // This listener sits on the pocket rather than the wallet. Only the spend touches the coins,
    // so it is called exactly once, even though the wallet's listeners throw.
    wallet.GetCurrencyPocket<int>(Coins)->SignalOnCurrencyChange.AddListener([&](auto&&...) { ++pocketSignals; });
    EXPECT_TRUE(wallet.SpendCurrency(CurrencyAmountInt(Coins, 30)));
    EXPECT_TRUE(wallet.AddCurrency(CurrencyAmountInt(Gems, 3)));
    wallet.AddCurrencySilent(CurrencyAmountInt(Gems, 1))->Animate();
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:10, gems:4");
    EXPECT_EQ(wallet.GetCurrencyPocket<int>(Coins)->DisplayValue(), 10);
    EXPECT_EQ(pocketSignals, 1) << "listeners of the pocket must still be called";
    // The errors are caught and logged, six in total for the three operations, instead of reaching
    // the caller.
    EXPECT_EQ(World.ConsumeWarnings().size(), 6u);
}

TEST_F(CurrencyTest, ABalanceCanBeReducedByOneHundredPercent) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr, {Coins, Gems, Fuel});
    // Neither balance can be represented exactly as a float: 2147483647 would become 2147483648,
    // which no longer fits into an int, and 20000001 would become 20000000 and leave one gem
    // behind. A reduction by 1, meaning 100 percent, must end at exactly 0 for both.
    wallet.SetCurrency(Coins, 2147483647);
    wallet.SetCurrency(Gems, 20000001);
    WalletExtensionMethods::ReduceCurrencyByPercentage(wallet, 1);
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:0, gems:0, fuel:0");
}

TEST_F(CurrencyTest, ANegativeBalanceInALoadedWalletIsResetToZero) {
    const auto data = std::make_shared<BaseWalletData>();
    data->AddCurrencyPocketSO(std::make_shared<Pockets::CurrencyPocketIntSO>("coins", -5));
    // The empty list keeps the wallet from creating pockets in its constructor, so the option is
    // already set when the coins are loaded.
    Wallet wallet("Test", data, nullptr, std::vector<Wallet::Definition>());
    wallet.SetResetNegativeValuesToZero(true);
    // The saved -5 takes precedence over the start amount of 7 and is then raised to 0.
    wallet.LoadOrCreateCurrencyPocket(CurrencyDefinitionWithStartAmountInt(Coins, 7));
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:0");
}
