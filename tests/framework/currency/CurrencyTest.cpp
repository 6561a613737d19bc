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

struct CurrencyTest : testing::Test {
    CurrencyTest() { SceneObject::Make("Game").Add<Core::DefaultGame>(); }
    template <class T> static Ref<T> Define(std::string id, auto initialAmount) {
        T& definition = Content::Make<T>();
        definition.UniqueID = std::move(id);
        definition.InitialAmount = initialAmount;
        return &definition;
    }
    Global::CurrencyManager& StartManager(const std::vector<Ref<ABaseCurrencyDefinition>>& definitions) {
        SceneObject& place = SceneObject::Make("Currencies");
        place.SetActive(false);
        auto& manager = place.Add<Global::CurrencyManager>();
        SetField(manager, "CurrencyDefinitions", definitions);
        place.SetActive(true);
        return manager;
    }
    TemporaryDataFolder Folder;
    TestWorld World;
    Ref<CurrencyDefinitionInt> Coins = Define<CurrencyDefinitionInt>("coins", 40), Gems = Define<CurrencyDefinitionInt>("gems", 0);
    Ref<CurrencyDefinitionDouble> Fuel = Define<CurrencyDefinitionDouble>("fuel", 2.5);
};

}  // namespace

TEST_F(CurrencyTest, AmountsRoundAndKeepToTheirCurrency) {
    const auto coins = [&](int value) { return CurrencyAmountInt(Coins, value); };
    const struct {
        int Result, Expected;
    } products[] = {
        {coins(3).Multiply(1.5, Mode::Nearest).Value(), 4},  // exact halves go to the even neighbour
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
    for (std::size_t i = 0; i < std::size(products); ++i) EXPECT_EQ(products[i].Result, products[i].Expected) << i;
    EXPECT_EQ(CurrencyAmountDouble(Fuel, 3).Multiply(2.5, Mode::Ceil).Value(), 8);
    EXPECT_THROW(coins(2000000000).Multiply(2.0), OverflowError);
    EXPECT_EQ(coins(1234567).GetFormattedValue(true), "1,234,567");
    EXPECT_EQ(CurrencyAmountDouble(Fuel, 1234.5).GetFormattedValue(true), "1,234.5");
    EXPECT_EQ(coins(25).ToCustomString(), "coins:25");
}

TEST_F(CurrencyTest, AWalletChangesAtOnceAndShowsLater) {
    auto data = std::make_shared<BaseWalletData>();
    Wallet wallet("Test", data, nullptr, {Coins, Fuel});
    std::string heard;
    wallet.SignalOnCurrencyChange.AddListener([&](Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change) {
        heard += pocket.Print() + " by " + change.GetAsCurrencyAmount(pocket.Definition())->GetFormattedValue(false) + "; ";
    });
    wallet.SignalOnCurrencyDisplayValueChange.AddListener([&](Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange&) {
        heard += "shows " + pocket.DisplayCurrencyAmount()->GetFormattedValue(false) + "; ";
    });
    const auto gain = wallet.AddCurrencySilent(CurrencyAmountInt(Coins, 10));
    EXPECT_EQ(heard, "coins:50 by 10; ");
    gain->ApplyToDisplayValue();
    EXPECT_TRUE(wallet.SpendCurrency(CurrencyAmountInt(Coins, 60)));  // callers ask first
    EXPECT_EQ(heard, "coins:50 by 10; shows 50; coins:-10 by -60; shows -10; ");

    EXPECT_FALSE(wallet.AddCurrency(Fuel, 3)) << "whole numbers into a fractional pocket";
    EXPECT_FALSE(wallet.HasEnoughCurrency(CurrencyAmountInt(Coins, 1)));
    EXPECT_TRUE(wallet.HasEnoughCurrency(CurrencyAmountInt(Coins, 0)));
    EXPECT_FALSE(wallet.ContainsPocketForCurrency(Gems));
    EXPECT_TRUE(wallet.CanHoldCurrency(Gems));
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:-10, fuel:2.5, gems:0");
    EXPECT_EQ(data->CurrencyPocketSOs->size(), 3u);
    wallet.SetResetNegativeValuesToZero(true);
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:0, fuel:2.5, gems:0");
    wallet.SetCurrency(Coins, 2147483000);
    wallet.AddCurrency(Coins, 1000);
    EXPECT_EQ(wallet.GetCurrencyPocket<int>(Coins)->Value(), 2147483647) << "full, not negative";

    Wallet wrong("Wrong", data, nullptr);
    EXPECT_THROW(wrong.GetCurrencyPocket(Define<CurrencyDefinitionDouble>("coins", 0.0)), Error);
}

TEST_F(CurrencyTest, SeveralAmountsArePaidTogether) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr, {Coins, Fuel});
    const ICurrencyAmount::Ptr coins = CurrencyAmountInt(Coins, 15).Copy(), fuel = CurrencyAmountDouble(Fuel, 1).Copy();
    EXPECT_TRUE(wallet.HasEnoughCurrency({coins, fuel, coins}));
    EXPECT_FALSE(wallet.HasEnoughCurrency({coins, coins, coins})) << "each alone could be paid";
    wallet.SpendCurrency({coins, fuel, coins});
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:10, fuel:1.5");

    const Wallet::DisplayUpdates gains = wallet.AddCurrencySilent({coins, fuel});
    EXPECT_FALSE(wallet.HasEnoughCurrencyDisplayValue({coins, fuel}));
    for (const auto& gain : gains) gain->ApplyToDisplayValue();
    EXPECT_TRUE(wallet.HasEnoughCurrencyDisplayValue({coins, fuel}));
    wallet.SubtractFromCurrencyDisplayValue(Coins, 20);
    EXPECT_EQ(wallet.GetCurrencyPocket<int>(Coins)->DisplayValue(), 5);
}

TEST_F(CurrencyTest, AMirrorFollowsAndAnOldEntryIsHarmless) {
    auto source = std::make_unique<Wallet>("A", std::make_shared<BaseWalletData>(), nullptr);
    Wallet target("B", std::make_shared<BaseWalletData>(), nullptr);
    const CurrencySystem::Utils::WalletChangesMirroring mirror(*source, target);
    source->SetCurrency(Coins, 34);
    EXPECT_EQ(target.PrintCurrencies(), "coins:34") << "40 less 6";
    const auto entry = source->AddCurrencySilent(CurrencyAmountInt(Coins, 1));
    source.reset();
    entry->ApplyToDisplayValue();
    entry->Animate();
    EXPECT_EQ(entry->CurrencyPocket(), nullptr);
}

TEST_F(CurrencyTest, WhatIsNoLongerKnownSurvivesTheNextSave) {
    Core::AGame::WhenService<Global::ICurrencyManager>().Then([](Ref<Global::ICurrencyManager> manager) {
        manager->GetOrCreateCustomWallet("Offers")->AddCurrency(Define<CurrencyDefinitionInt>("credits", 0), 7);
    });
    auto& first = StartManager({Coins, Gems});
    first.SpendCurrency(CurrencyAmountInt(Coins, 15), Saving::Dirty::DirtyFlag::Immediate);
    DestroyNow(&first.GetSceneObject());

    auto& second = StartManager({Fuel, Coins});
    EXPECT_EQ(second.GlobalWallet()->PrintCurrencies(), "fuel:2.5, coins:25");
    EXPECT_EQ(second.GlobalWallet()->GetCurrencyPocket<int>(Coins)->DisplayValue(), 25);
    EXPECT_EQ(second.TryGetCustomWallet("Offers")->GetCurrencyPocket<int>(Define<CurrencyDefinitionInt>("credits", 0))->Value(), 7);
    EXPECT_EQ(second.GetOrCreateCustomWallet("Offers"), second.TryGetCustomWallet("Offers"));
    second.AddCurrency(CurrencyAmountInt(Coins, 1), Saving::Dirty::DirtyFlag::Immediate);
    const std::string text =
        Saving::Crypt(BuildSettings::CurrencyKeyPiece).Decrypt(*Files::ReadText(Saving::ADataStorage::GetFilePath("_CRC", "dat"))).value();
    EXPECT_TRUE(text.starts_with(R"({"GlobalW":{"CItms":[{"$type":"_CInt","id":"coins","V":26},{"$type":"_CInt","id":"gems","V":0},)"
                                 R"({"$type":"_CDbl","id":"fuel","V":2.5}]},"CustomWs":[{"WID":"Offers",)"))
        << text;
    EXPECT_TRUE(second.DeleteWalletEntry("Offers"));
    EXPECT_FALSE(second.ContainsCustomWallet("Offers"));
}

TEST_F(CurrencyTest, AWalletMayBeginWithAmountsOfItsOwn) {
    const auto data = std::make_shared<BaseWalletData>();
    data->AddCurrencyPocketSO(std::make_shared<Pockets::CurrencyPocketIntSO>("gems", 3));
    const std::vector<std::shared_ptr<ACurrencyDefinitionWithStartAmount>> starts{
        std::make_shared<CurrencyDefinitionWithStartAmountInt>(Coins, 7), std::make_shared<CurrencyDefinitionWithStartAmountInt>(Gems, 9),
        std::make_shared<CurrencyDefinitionWithStartAmountDouble>(Fuel, 1.5)};
    Wallet wallet("Test", data, nullptr, starts);
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:7, gems:3, fuel:1.5") << "what was saved counts";
    EXPECT_FALSE(wallet.LoadOrCreateCurrencyPocket(*starts[0]));

    BaseWalletData::OverrideCurrencyPockets(*data->CurrencyPocketSOs, {std::make_shared<Pockets::CurrencyPocketIntSO>("coins", 50),
                                                                       std::make_shared<Pockets::CurrencyPocketIntSO>("keys", 2)});
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:50, gems:3, fuel:1.5");
    EXPECT_EQ(data->CurrencyPocketSOs->size(), 4u);
}

TEST_F(CurrencyTest, WithoutASkinItShowsAsMissing) {
    const Color magenta{1, 0, 1, 1};
    EXPECT_EQ(Coins->CurrencyTitle(), "");
    EXPECT_EQ(Coins->GetColor({}), magenta);
    EXPECT_EQ(Coins->GetSpriteName({}), "missing");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "said once";
}

TEST_F(CurrencyTest, AnErrorInADisplayDoesNotPartThePriceFromTheGoods) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr, {Coins, Gems});
    const auto mistake = [](auto&&...) { throw Error("a mistake"); };
    wallet.SignalOnCurrencyChange.AddListener(mistake);
    wallet.SignalOnCurrencyDisplayValueChange.AddListener(mistake);
    wallet.SignalOnAnimatedValueChange.AddListener(mistake);
    int heard = 0;
    wallet.GetCurrencyPocket<int>(Coins)->SignalOnCurrencyChange.AddListener([&](auto&&...) { ++heard; });
    EXPECT_TRUE(wallet.SpendCurrency(CurrencyAmountInt(Coins, 30)));
    EXPECT_TRUE(wallet.AddCurrency(CurrencyAmountInt(Gems, 3)));
    wallet.AddCurrencySilent(CurrencyAmountInt(Gems, 1))->Animate();
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:10, gems:4");
    EXPECT_EQ(wallet.GetCurrencyPocket<int>(Coins)->DisplayValue(), 10);
    EXPECT_EQ(heard, 1) << "others of the pocket hear of it";
    EXPECT_EQ(World.ConsumeWarnings().size(), 6u);
}

TEST_F(CurrencyTest, AllOfABalanceCanBeTaken) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr, {Coins, Gems, Fuel});
    wallet.SetCurrency(Coins, 2147483647);
    wallet.SetCurrency(Gems, 20000001);
    WalletExtensionMethods::ReduceCurrencyByPercentage(wallet, 1);
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:0, gems:0, fuel:0");
}

TEST_F(CurrencyTest, ADebtInALoadedWalletIsForgiven) {
    const auto data = std::make_shared<BaseWalletData>();
    data->AddCurrencyPocketSO(std::make_shared<Pockets::CurrencyPocketIntSO>("coins", -5));
    Wallet wallet("Test", data, nullptr, std::vector<Wallet::Definition>());
    wallet.SetResetNegativeValuesToZero(true);
    wallet.LoadOrCreateCurrencyPocket(CurrencyDefinitionWithStartAmountInt(Coins, 7));
    EXPECT_EQ(wallet.PrintCurrencies(), "coins:0");
}
