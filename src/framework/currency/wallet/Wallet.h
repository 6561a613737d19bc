#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "framework/currency/pockets/CurrencyPocket.h"

namespace Orvik::CurrencySystem {
namespace Definitions {
class ACurrencyDefinitionWithStartAmount;
}

class BaseWalletData {  // the balances of one wallet in the save file
public:
    using Records = std::vector<std::shared_ptr<Pockets::ACurrencyPocketSO>>;

    static void Describe(Engine::TypeBuilder<BaseWalletData>& type);
    void AddCurrencyPocketSO(std::shared_ptr<Pockets::ACurrencyPocketSO> record);  // a second one of a currency: an Error
    void WriteDefaults() { CurrencyPocketSOs.reset(); }
    // Merges balances into others: those of the same currency take the value, new ones are added.
    static void OverrideCurrencyPockets(Records& targetCurrencyPocketSOs, const Records& pocketsToOverride);

    std::optional<Records> CurrencyPocketSOs;
};

// The pockets of a player, one for each currency, over the balances of a save object.
//
//     if (wallet.HasEnoughCurrency(price)) wallet.SpendCurrency(price, DirtyFlag::OnPause);
//     auto gain = wallet.AddCurrencySilent(reward);  // saved; gain->Animate(chest) shows it later
//
// Nothing tests the balance before spending: callers ask first. A currency without a pocket of its kind of number changes nothing.
class Wallet : public Engine::Living {
public:
    using Definition = Engine::Ref<Definitions::ABaseCurrencyDefinition>;
    using DirtyFlag = Orvik::Saving::Dirty::DirtyFlag;
    using SaveObjectRef = Engine::Ref<Orvik::Saving::Dirty::ISaveObjectDirty>;
    template <class T> using ChangeEntry = Pockets::CurrencyPocketChangeEntry<T>;

    Wallet(std::string walletID, std::shared_ptr<BaseWalletData> walletData, SaveObjectRef saveObject, bool autoCreatePockets = true);
    Wallet(std::string walletID, std::shared_ptr<BaseWalletData> walletData, SaveObjectRef saveObject,
           const std::vector<Definition>& currencyDefinitions);
    using StartAmount = Definitions::ACurrencyDefinitionWithStartAmount;
    Wallet(std::string walletID, std::shared_ptr<BaseWalletData> walletData, SaveObjectRef saveObject,
           const std::vector<std::shared_ptr<StartAmount>>& currencyDefinitionsWithStartAmounts);
    ~Wallet();

    const std::string& WalletID() const { return _walletID; }
    SaveObjectRef SaveObject() const { return _saveObject; }
    std::vector<Pockets::ACurrencyPocket*> CurrencyPockets() const;  // in the order they were taken in

    // With AutoCreatePockets these make the pocket that is missing; its balance is the saved one or the currency's first amount.
    Pockets::ACurrencyPocket* GetCurrencyPocket(Definition currencyDefinition);
    template <class T> Pockets::CurrencyPocket<T>* GetCurrencyPocket(Definition currencyDefinition) {
        return dynamic_cast<Pockets::CurrencyPocket<T>*>(GetCurrencyPocket(currencyDefinition));
    }
    bool CanHoldCurrency(Definition currencyDefinition) { return GetCurrencyPocket(currencyDefinition); }
    bool ContainsPocketForCurrency(Definition currencyDefinition) const;
    // A saved balance of the other kind of number: an Error.
    Pockets::ACurrencyPocket& LoadOrCreateCurrencyPocket(Definition currencyDefinition) { return TakeIn(currencyDefinition, nullptr); }
    bool LoadOrCreateCurrencyPocket(const StartAmount& currencyDefinition);  // false: the wallet had it already

    bool HasEnoughCurrency(const ICurrencyAmount& currencyAmount);  // always for what is free
    bool HasEnoughCurrencyDisplayValue(const ICurrencyAmount& currencyAmount);

    // The silent forms leave the display value to the entry that they answer.
    template <class T> ChangeEntry<T> AddCurrencySilent(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return Change<T>(currency, flag, [&](auto& pocket) { return pocket.Add(amount); });
    }
    template <class T> ChangeEntry<T> SpendCurrencySilent(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return Change<T>(currency, flag, [&](auto& pocket) { return pocket.Subtract(amount); });
    }
    template <class T> ChangeEntry<T> SetCurrencySilent(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return Change<T>(currency, flag, [&](auto& pocket) { return pocket.Set(amount); });
    }
    template <class T> bool AddCurrency(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return Show(AddCurrencySilent(currency, amount, flag));
    }
    template <class T> bool SpendCurrency(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return Show(SpendCurrencySilent(currency, amount, flag));
    }
    template <class T> bool SetCurrency(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return Show(SetCurrencySilent(currency, amount, flag));
    }
    template <class T> ChangeEntry<T> FakeAddCurrency(Definition currency, T amount) {  // an entry as if it had been added
        auto* pocket = GetCurrencyPocket<T>(currency);
        return pocket ? pocket->GetFakeChangeEntry(amount, Orvik::Utils::Operator::Add(pocket->Value(), amount)) : ChangeEntry<T>();
    }
    template <class T> void AddToCurrencyDisplayValue(Definition currency, T amount) {
        if (auto* pocket = GetCurrencyPocket<T>(currency)) pocket->AddDisplayValue(amount);
    }
    template <class T> void SubtractFromCurrencyDisplayValue(Definition currency, T amount) {
        if (auto* pocket = GetCurrencyPocket<T>(currency)) pocket->SubtractDisplayValue(amount);
    }
    template <class T> void SetCurrencyDisplayValue(Definition currency, T amount) {
        if (auto* pocket = GetCurrencyPocket<T>(currency)) pocket->SetDisplayValue(amount);
    }

    IUpdateCurrencyDisplayValue::Ptr AddCurrencySilent(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);
    IUpdateCurrencyDisplayValue::Ptr SpendCurrencySilent(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);
    IUpdateCurrencyDisplayValue::Ptr SetCurrencySilent(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);
    bool AddCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);
    bool SpendCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);  // what is free changes nothing
    bool SetCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);
    IUpdateCurrencyDisplayValue::Ptr FakeAddCurrency(const ICurrencyAmount& currencyAmount);

    // Several amounts at once. There is enough when all of them can be paid together.
    using Amounts = std::vector<ICurrencyAmount::Ptr>;
    using Updates = std::vector<IUpdateCurrencyDisplayValue::Ptr>;
    bool HasEnoughCurrency(const Amounts& currencyAmounts);
    bool HasEnoughCurrencyDisplayValue(const Amounts& currencyAmounts);
    void AddCurrency(const Amounts& currencyAmounts, DirtyFlag flag = DirtyFlag::Manual);
    void SpendCurrency(const Amounts& currencyAmounts, DirtyFlag flag = DirtyFlag::Manual);
    void SetCurrency(const Amounts& currencyAmounts, DirtyFlag flag = DirtyFlag::Manual);
    Updates AddCurrencySilent(const Amounts& currencyAmounts, DirtyFlag flag = DirtyFlag::Manual);
    Updates FakeAddCurrency(const Amounts& currencyAmounts);

    bool ResetNegativeValuesToZero() const { return _resetNegativeValuesToZero; }
    void SetResetNegativeValuesToZero(bool reset);  // also of pockets that are loaded later
    void CopyCurrenciesToWallet(Wallet& targetWallet, bool overrideValues = true);
    void SetInitializedCurrenciesToZero();  // display values stay
    std::string PrintCurrencies() const;    // "coins:25, gems:3"

    // Every change of a pocket, forwarded.
    Engine::Signal<Pockets::ACurrencyPocket&, const Pockets::ICurrencyChange&> SignalOnCurrencyChange, SignalOnCurrencyDisplayValueChange;
    Engine::Signal<Pockets::ACurrencyPocket&, const Pockets::ICurrencyChange&, std::optional<Engine::Vec3>> SignalOnAnimatedValueChange;
    // Comes before the wallet listens to the pocket, so that a first amount set here is no change.
    Engine::CallbackList<Pockets::ACurrencyPocket&, bool> OnPocketInitializedEvent;  // true: newly created, not loaded
    bool AutoCreatePockets = true;

private:
    template <class T, class Operation> ChangeEntry<T> Change(Definition currency, DirtyFlag flag, Operation operation) {
        auto* pocket = GetCurrencyPocket<T>(currency);
        if (!pocket) return {};
        ChangeEntry<T> entry = operation(*pocket);
        if (_saveObject) _saveObject->SetDirty(flag);
        return entry;
    }
    template <class T> static bool Show(ChangeEntry<T> entry) {
        entry.ApplyToDisplayValue();
        return entry.IsValid();
    }
    template <class T> void OnCurrencyChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyChange<T>& change) {
        Engine::Guarded([&] { SignalOnCurrencyChange.Dispatch(pocket, change); }, pocket.Definition());
    }
    template <class T> void OnDisplayValueChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyChange<T>& change) {
        Engine::Guarded([&] { SignalOnCurrencyDisplayValueChange.Dispatch(pocket, change); }, pocket.Definition());
    }
    template <class T> void OnAnimatedChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyAnimatedChange<T>& change) {
        Engine::Guarded([&] { SignalOnAnimatedValueChange.Dispatch(pocket, change, change.FromPosition); }, pocket.Definition());
    }
    Pockets::ACurrencyPocket& TakeIn(Definition currencyDefinition, const StartAmount* startAmount);
    template <class T> bool ListenTo(Pockets::ACurrencyPocket& pocket);
    std::shared_ptr<Pockets::ACurrencyPocketSO> FindRecord(const std::string& currencyID) const;
    void ResetNegative(Pockets::ACurrencyPocket& pocket);

    std::string _walletID;
    std::shared_ptr<BaseWalletData> _walletData;
    SaveObjectRef _saveObject;
    Engine::OrderedMap<std::string, std::unique_ptr<Pockets::ACurrencyPocket>> _currencyPockets;
    bool _resetNegativeValuesToZero = false;
};

namespace Utils {
// Follows every gain and loss of one wallet with another.
class WalletChangesMirroring : public Engine::Living {
public:
    WalletChangesMirroring(Wallet& sourceWallet, Wallet& targetWallet);
    ~WalletChangesMirroring();

private:
    void OnCurrencyChange(Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change);
    Engine::Ref<Wallet> _sourceWallet, _targetWallet;
};
}  // namespace Utils

struct WalletExtensionMethods {
    static void ReduceCurrencyByPercentage(Wallet& wallet, float percentage);  // 0 to 1, of each currency
};

}  // namespace Orvik::CurrencySystem
