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
    // Throws an Error if there already is a record of the same currency.
    void AddCurrencyPocketSO(std::shared_ptr<Pockets::ACurrencyPocketSO> record);
    void WriteDefaults() { CurrencyPocketSOs.reset(); }
    // Merges `pocketsToOverride` into the target: overwrites the values of currencies that both contain and adds the other records.
    static void OverrideCurrencyPockets(Records& targetCurrencyPocketSOs, const Records& pocketsToOverride);

    std::optional<Records> CurrencyPocketSOs;
};

// A wallet contains one pocket for each currency. The balances are part of a save object.
//
//     if (wallet.HasEnoughCurrency(price)) wallet.SpendCurrency(price, DirtyFlag::OnPause);
//     auto gain = wallet.AddCurrencySilent(reward);  // changes the balance; gain->Animate(chest) shows the change later
//
// SpendCurrency does not check the balance: call HasEnoughCurrency first. An operation has no effect if the currency has no pocket, or if
// its pocket has the other number type (int or double).
class Wallet : public Engine::RefTarget {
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
    std::vector<Pockets::ACurrencyPocket*> CurrencyPockets() const;  // in the order in which they were added

    // GetCurrencyPocket and CanHoldCurrency create a missing pocket if AutoCreatePockets is set. The balance of a new pocket is the saved
    // one, or else the currency's InitialAmount.
    Pockets::ACurrencyPocket* GetCurrencyPocket(Definition currencyDefinition);
    template <class T> Pockets::CurrencyPocket<T>* GetCurrencyPocket(Definition currencyDefinition) {
        return dynamic_cast<Pockets::CurrencyPocket<T>*>(GetCurrencyPocket(currencyDefinition));
    }
    bool CanHoldCurrency(Definition currencyDefinition) { return GetCurrencyPocket(currencyDefinition); }
    bool ContainsPocketForCurrency(Definition currencyDefinition) const;
    // Throws an Error if the saved balance does not have the type that the currency needs.
    Pockets::ACurrencyPocket& LoadOrCreateCurrencyPocket(Definition currencyDefinition) {
        return LoadOrCreatePocket(currencyDefinition, nullptr);
    }
    bool LoadOrCreateCurrencyPocket(const StartAmount& currencyDefinition);  // returns false if the pocket already existed

    bool HasEnoughCurrency(const ICurrencyAmount& currencyAmount);  // true for a free amount
    bool HasEnoughCurrencyDisplayValue(const ICurrencyAmount& currencyAmount);

    // The silent variants change only the real balance. The entry that they return updates the display value later.
    template <class T> ChangeEntry<T> AddCurrencySilent(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return ChangeBalance<T>(currency, flag, [&](auto& pocket) { return pocket.Add(amount); });
    }
    template <class T> ChangeEntry<T> SpendCurrencySilent(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return ChangeBalance<T>(currency, flag, [&](auto& pocket) { return pocket.Subtract(amount); });
    }
    template <class T> ChangeEntry<T> SetCurrencySilent(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return ChangeBalance<T>(currency, flag, [&](auto& pocket) { return pocket.Set(amount); });
    }
    template <class T> bool AddCurrency(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return ApplyToDisplayValue(AddCurrencySilent(currency, amount, flag));
    }
    template <class T> bool SpendCurrency(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return ApplyToDisplayValue(SpendCurrencySilent(currency, amount, flag));
    }
    template <class T> bool SetCurrency(Definition currency, T amount, DirtyFlag flag = DirtyFlag::Manual) {
        return ApplyToDisplayValue(SetCurrencySilent(currency, amount, flag));
    }
    // Returns the entry of an addition, but leaves the balance unchanged.
    template <class T> ChangeEntry<T> FakeAddCurrency(Definition currency, T amount) {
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
    // Returns true at once for a free amount.
    bool SpendCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);
    bool SetCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);
    IUpdateCurrencyDisplayValue::Ptr FakeAddCurrency(const ICurrencyAmount& currencyAmount);

    // The same for several amounts. HasEnoughCurrency returns true if the wallet can pay all of them together.
    using Amounts = std::vector<ICurrencyAmount::Ptr>;
    using DisplayUpdates = std::vector<IUpdateCurrencyDisplayValue::Ptr>;
    bool HasEnoughCurrency(const Amounts& currencyAmounts);
    bool HasEnoughCurrencyDisplayValue(const Amounts& currencyAmounts);
    void AddCurrency(const Amounts& currencyAmounts, DirtyFlag flag = DirtyFlag::Manual);
    void SpendCurrency(const Amounts& currencyAmounts, DirtyFlag flag = DirtyFlag::Manual);
    void SetCurrency(const Amounts& currencyAmounts, DirtyFlag flag = DirtyFlag::Manual);
    DisplayUpdates AddCurrencySilent(const Amounts& currencyAmounts, DirtyFlag flag = DirtyFlag::Manual);
    DisplayUpdates FakeAddCurrency(const Amounts& currencyAmounts);

    bool ResetNegativeValuesToZero() const { return _resetNegativeValuesToZero; }
    void SetResetNegativeValuesToZero(bool reset);  // also applies to pockets that are loaded later
    void CopyCurrenciesToWallet(Wallet& targetWallet, bool overrideValues = true);
    void SetInitializedCurrenciesToZero();  // does not change the display values
    std::string PrintCurrencies() const;    // "coins:25, gems:3"

    // These forward the signals of all pockets.
    Engine::Signal<Pockets::ACurrencyPocket&, const Pockets::ICurrencyChange&> SignalOnCurrencyChange, SignalOnCurrencyDisplayValueChange;
    Engine::Signal<Pockets::ACurrencyPocket&, const Pockets::ICurrencyChange&, std::optional<Engine::Vec3>> SignalOnAnimatedValueChange;
    // Called before the wallet listens to the pocket, so these signals do not report a start amount that is set in the callback.
    Engine::CallbackList<Pockets::ACurrencyPocket&, bool> OnPocketInitializedEvent;  // true for a new pocket, false for a loaded one
    bool AutoCreatePockets = true;

private:
    template <class T, class Operation> ChangeEntry<T> ChangeBalance(Definition currency, DirtyFlag flag, Operation operation) {
        auto* pocket = GetCurrencyPocket<T>(currency);
        if (!pocket) return {};
        ChangeEntry<T> entry = operation(*pocket);
        if (_saveObject) _saveObject->SetDirty(flag);
        return entry;
    }
    template <class T> static bool ApplyToDisplayValue(ChangeEntry<T> entry) {
        entry.ApplyToDisplayValue();
        return entry.IsValid();
    }
    template <class T> void OnCurrencyChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyChange<T>& change) {
        Engine::TryOrLog([&] { SignalOnCurrencyChange.Dispatch(pocket, change); }, pocket.Definition());
    }
    template <class T> void OnDisplayValueChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyChange<T>& change) {
        Engine::TryOrLog([&] { SignalOnCurrencyDisplayValueChange.Dispatch(pocket, change); }, pocket.Definition());
    }
    template <class T> void OnAnimatedChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyAnimatedChange<T>& change) {
        Engine::TryOrLog([&] { SignalOnAnimatedValueChange.Dispatch(pocket, change, change.FromPosition); }, pocket.Definition());
    }
    Pockets::ACurrencyPocket& LoadOrCreatePocket(Definition currencyDefinition, const StartAmount* startAmount);
    template <class T> bool TryListenTo(Pockets::ACurrencyPocket& pocket);
    std::shared_ptr<Pockets::ACurrencyPocketSO> FindSavedBalance(const std::string& currencyID) const;
    void ResetIfNegative(Pockets::ACurrencyPocket& pocket);

    std::string _walletID;
    std::shared_ptr<BaseWalletData> _walletData;
    SaveObjectRef _saveObject;
    Engine::OrderedMap<std::string, std::unique_ptr<Pockets::ACurrencyPocket>> _currencyPockets;
    bool _resetNegativeValuesToZero = false;
};

namespace Utils {
// Applies every change of a balance in the source wallet to the target wallet, too.
class WalletChangesMirroring : public Engine::RefTarget {
public:
    WalletChangesMirroring(Wallet& sourceWallet, Wallet& targetWallet);
    ~WalletChangesMirroring();

private:
    void OnCurrencyChange(Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change);
    Engine::Ref<Wallet> _sourceWallet, _targetWallet;
};
}  // namespace Utils

struct WalletExtensionMethods {
    static void ReduceCurrencyByPercentage(Wallet& wallet, float percentage);  // from 0 to 1, for every currency
};

}  // namespace Orvik::CurrencySystem
