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
    using Balances = std::vector<std::shared_ptr<Pockets::ACurrencyPocketSO>>;

    static void Describe(Engine::TypeBuilder<BaseWalletData>& type);
    // Throws an Error if the wallet already has a balance of the same currency.
    void AddCurrencyPocketSO(std::shared_ptr<Pockets::ACurrencyPocketSO> balance);
    void WriteDefaults() { CurrencyPocketSOs.reset(); }
    // Copies the balances of `source` to `target`, except if one balance is an int and the other a double. If `target` has no balance of a
    // currency, the object from `source` is added to `target` without copying it. Later changes of this balance then appear in both lists.
    static void OverrideCurrencyPockets(Balances& target, const Balances& source);

    std::optional<Balances> CurrencyPocketSOs;
};

// A wallet contains one pocket for each currency (pockets/CurrencyPocket.h). The balances are part of a save object.
//
//     if (wallet.HasEnoughCurrency(price)) wallet.SpendCurrency(price, DirtyFlag::OnPause);
//     auto gain = wallet.AddCurrencySilent(reward);  // changes the balance; gain->Animate(chest) shows the change later
//
// SpendCurrency() does not check the balance, so call HasEnoughCurrency() first. Functions that change a balance do nothing if the wallet
// has no pocket for the currency, or if the pocket and the amount have different number types (int and double).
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

    // If AutoCreatePockets is true, GetCurrencyPocket and CanHoldCurrency create a missing pocket.
    Pockets::ACurrencyPocket* GetCurrencyPocket(Definition currencyDefinition);
    template <class T> Pockets::CurrencyPocket<T>* GetCurrencyPocket(Definition currencyDefinition) {
        return dynamic_cast<Pockets::CurrencyPocket<T>*>(GetCurrencyPocket(currencyDefinition));
    }
    bool CanHoldCurrency(Definition currencyDefinition) { return GetCurrencyPocket(currencyDefinition); }
    bool ContainsPocketForCurrency(Definition currencyDefinition) const;
    // Throws an Error if the saved balance has the wrong type for the currency.
    Pockets::ACurrencyPocket& LoadOrCreateCurrencyPocket(Definition currencyDefinition) {
        return LoadOrCreatePocket(currencyDefinition, nullptr);
    }
    bool LoadOrCreateCurrencyPocket(const StartAmount& currencyDefinition);  // returns false if the pocket already existed

    bool HasEnoughCurrency(const ICurrencyAmount& currencyAmount);  // always true for an amount of zero
    bool HasEnoughCurrencyDisplayValue(const ICurrencyAmount& currencyAmount);

    // The Silent functions change the real value of a pocket. Use the returned entry to update the display value as well.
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
    // Returns an entry that adds the amount to the display value, but not to the real value. Use it to show a gain that other code has
    // already added to the real value.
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
    // Returns true for an amount of zero, even if the wallet has no pocket for the currency.
    bool SpendCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);
    bool SetCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag = DirtyFlag::Manual);
    IUpdateCurrencyDisplayValue::Ptr FakeAddCurrency(const ICurrencyAmount& currencyAmount);

    // Functions for several amounts. HasEnoughCurrency returns true if the wallet can pay all amounts together.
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
    // While this setting is on, a negative balance is set to zero when its pocket is loaded. Turning the setting on also resets the
    // negative balances of all existing pockets.
    void SetResetNegativeValuesToZero(bool reset);
    void CopyCurrenciesToWallet(Wallet& targetWallet, bool overrideValues = true);
    void SetInitializedCurrenciesToZero();  // sets the balance of each pocket to 0, but not its display value
    std::string PrintCurrencies() const;    // for example "coins:25, gems:3"

    // These signals forward the signals of all pockets in the wallet.
    Engine::Signal<Pockets::ACurrencyPocket&, const Pockets::ICurrencyChange&> SignalOnCurrencyChange, SignalOnCurrencyDisplayValueChange;
    Engine::Signal<Pockets::ACurrencyPocket&, const Pockets::ICurrencyChange&, std::optional<Engine::Vec3>> SignalOnAnimatedValueChange;
    // Called with true for a new pocket, and with false for a pocket from a save file. A callback may change the balance. Such a change
    // does not dispatch the signals above.
    Engine::CallbackList<Pockets::ACurrencyPocket&, bool> OnPocketInitializedEvent;
    bool AutoCreatePockets = true;

private:
    template <class T, class Operation> ChangeEntry<T> ChangeBalance(Definition currency, DirtyFlag flag, Operation operation) {
        auto* pocket = GetCurrencyPocket<T>(currency);
        if (!pocket) return {};
        ChangeEntry<T> entry = operation(*pocket);
        if (_saveObject) _saveObject->SetDirty(flag);
        return entry;
    }
    template <class T> static bool ApplyToDisplayValue(ChangeEntry<T> entry) {  // returns false if the wallet has no matching pocket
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
    // Returns the pocket of the currency. If there is none, loads the pocket from the save or creates a new one. `startAmount` is only used
    // for a new pocket, and may be null.
    Pockets::ACurrencyPocket& LoadOrCreatePocket(Definition currency, const StartAmount* startAmount);
    Pockets::ACurrencyPocket& LoadPocket(Definition currency, const std::shared_ptr<Pockets::ACurrencyPocketSO>& savedBalance);
    Pockets::ACurrencyPocket& CreatePocket(Definition currency, const StartAmount* startAmount);
    // From this call on, the wallet reports changes of the pocket. It does not report earlier changes, such as the start amount.
    Pockets::ACurrencyPocket& AddPocket(Definition currency, std::unique_ptr<Pockets::ACurrencyPocket> newPocket);
    template <class T> void ListenToChanges(Pockets::CurrencyPocket<T>* pocket);  // does nothing if the pocket is null
    std::shared_ptr<Pockets::ACurrencyPocketSO> FindSavedBalance(const std::string& currencyID) const;
    void ResetIfNegative(Pockets::ACurrencyPocket& pocket);

    std::string _walletID;
    std::shared_ptr<BaseWalletData> _walletData;
    SaveObjectRef _saveObject;
    Engine::OrderedMap<std::string, std::unique_ptr<Pockets::ACurrencyPocket>> _currencyPockets;
    bool _resetNegativeValuesToZero = false;
};

namespace Utils {
// Adds each change of a balance in the source wallet to the target wallet.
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
    static void ReduceCurrencyByPercentage(Wallet& wallet, float percentage);  // 0.1 reduces the balance of each currency by 10 %
};

}  // namespace Orvik::CurrencySystem
