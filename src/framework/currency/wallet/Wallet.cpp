#include "framework/currency/wallet/Wallet.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "framework/currency/definitions/StartAmounts.h"

using namespace Engine;

namespace Orvik::CurrencySystem {

using namespace Pockets;

void BaseWalletData::Describe(TypeBuilder<BaseWalletData>& type) { type.Json<&BaseWalletData::CurrencyPocketSOs>("CItms"); }
void BaseWalletData::AddCurrencyPocketSO(std::shared_ptr<ACurrencyPocketSO> balance) {
    if (!CurrencyPocketSOs) CurrencyPocketSOs.emplace();
    for (const auto& existing : *CurrencyPocketSOs)
        if (existing && existing->CurrencyID == balance->CurrencyID)
            throw Error("[WalletSO] already contains definition for currency '" + balance->CurrencyID + "'");
    CurrencyPocketSOs->push_back(std::move(balance));
}
void BaseWalletData::OverrideCurrencyPockets(Balances& target, const Balances& source) {
    for (const auto& balance : source) {
        const auto hasSameCurrency = [&](const auto& other) { return other->CurrencyID == balance->CurrencyID; };
        const auto existing = std::find_if(target.begin(), target.end(), hasSameCurrency);
        if (existing == target.end())
            target.push_back(balance);
        else
            (*existing)->OverrideWith(*balance);
    }
}

Wallet::Wallet(std::string walletID, std::shared_ptr<BaseWalletData> walletData, SaveObjectRef saveObject, bool autoCreatePockets)
    : AutoCreatePockets(autoCreatePockets), _walletID(std::move(walletID)), _walletData(std::move(walletData)), _saveObject(saveObject) {}
Wallet::Wallet(std::string walletID, std::shared_ptr<BaseWalletData> walletData, SaveObjectRef saveObject,
               const std::vector<Definition>& currencyDefinitions)
    : Wallet(std::move(walletID), std::move(walletData), saveObject) {
    for (const Definition& definition : currencyDefinitions) LoadOrCreateCurrencyPocket(definition);
}
Wallet::Wallet(std::string walletID, std::shared_ptr<BaseWalletData> walletData, SaveObjectRef saveObject,
               const std::vector<std::shared_ptr<StartAmount>>& currencyDefinitionsWithStartAmounts)
    : Wallet(std::move(walletID), std::move(walletData), saveObject) {
    for (const auto& definition : currencyDefinitionsWithStartAmounts) LoadOrCreateCurrencyPocket(*definition);
}
Wallet::~Wallet() = default;

std::vector<ACurrencyPocket*> Wallet::CurrencyPockets() const {
    std::vector<ACurrencyPocket*> pockets;
    for (const auto& entry : _currencyPockets) pockets.push_back(entry.Value.get());
    return pockets;
}
ACurrencyPocket* Wallet::GetCurrencyPocket(Definition currencyDefinition) {
    if (!currencyDefinition || currencyDefinition->UniqueID.empty()) return nullptr;
    if (AutoCreatePockets) return &LoadOrCreateCurrencyPocket(currencyDefinition);
    const auto* pocket = _currencyPockets.Find(currencyDefinition->UniqueID);
    return pocket ? pocket->get() : nullptr;
}
bool Wallet::ContainsPocketForCurrency(Definition currencyDefinition) const {
    return currencyDefinition && _currencyPockets.Find(currencyDefinition->UniqueID);
}

std::shared_ptr<ACurrencyPocketSO> Wallet::FindSavedBalance(const std::string& currencyID) const {
    if (!_walletData->CurrencyPocketSOs) return nullptr;
    for (const auto& balance : *_walletData->CurrencyPocketSOs)
        if (balance && balance->CurrencyID == currencyID) return balance;
    return nullptr;
}
bool Wallet::LoadOrCreateCurrencyPocket(const StartAmount& currencyDefinition) {
    const Definition currency = currencyDefinition.BaseCurrencyDefinition();
    if (ContainsPocketForCurrency(currency)) return false;
    LoadOrCreatePocket(currency, &currencyDefinition);
    return true;
}
static void ThrowIfTypeDiffers(const Definitions::ABaseCurrencyDefinition& currency, const ACurrencyPocketSO& savedBalance) {
    if (currency.CanInitializeFrom(savedBalance)) return;
    const std::string currencyType(currency.GetType().ShortName());
    const std::string balanceType(Type::Of(typeid(savedBalance))->ShortName());
    throw Error("Currency type mismatch for '" + currency.UniqueID + "'. Definition is " + currencyType + ", SO is " + balanceType);
}
ACurrencyPocket& Wallet::LoadOrCreatePocket(Definition currency, const StartAmount* startAmount) {
    const auto* existingPocket = _currencyPockets.Find(currency->UniqueID);
    if (existingPocket) return **existingPocket;
    const std::shared_ptr<ACurrencyPocketSO> savedBalance = FindSavedBalance(currency->UniqueID);
    return savedBalance ? LoadPocket(currency, savedBalance) : CreatePocket(currency, startAmount);
}
ACurrencyPocket& Wallet::LoadPocket(Definition currency, const std::shared_ptr<ACurrencyPocketSO>& savedBalance) {
    ThrowIfTypeDiffers(*currency, *savedBalance);
    std::unique_ptr<ACurrencyPocket> loadedPocket = currency->InitCurrencyPocket(savedBalance, _saveObject);
    OnPocketInitializedEvent(*loadedPocket, /*isNew=*/false);

    ACurrencyPocket& pocket = AddPocket(currency, std::move(loadedPocket));
    if (_resetNegativeValuesToZero) ResetIfNegative(pocket);
    return pocket;
}
ACurrencyPocket& Wallet::CreatePocket(Definition currency, const StartAmount* startAmount) {
    std::unique_ptr<ACurrencyPocket> newPocket = currency->CreateNewCurrencyPocket(_saveObject);
    _walletData->AddCurrencyPocketSO(newPocket->PocketSO());
    OnPocketInitializedEvent(*newPocket, /*isNew=*/true);
    if (startAmount) startAmount->OnPocketCreated(*newPocket);
    return AddPocket(currency, std::move(newPocket));
}
ACurrencyPocket& Wallet::AddPocket(Definition currency, std::unique_ptr<ACurrencyPocket> newPocket) {
    ACurrencyPocket& pocket = *newPocket;
    _currencyPockets[currency->UniqueID] = std::move(newPocket);
    pocket.SyncDisplayValue(/*dispatchChangeEvent=*/false);

    // A pocket contains either ints or doubles, so one of these casts returns null.
    ListenToChanges(dynamic_cast<CurrencyPocket<int>*>(&pocket));
    ListenToChanges(dynamic_cast<CurrencyPocket<double>*>(&pocket));
    return pocket;
}
template <class T> void Wallet::ListenToChanges(CurrencyPocket<T>* pocket) {
    if (!pocket) return;
    pocket->SignalOnCurrencyChange.AddListener({this, &Wallet::OnCurrencyChange<T>});
    pocket->SignalOnCurrencyDisplayValueChange.AddListener({this, &Wallet::OnDisplayValueChange<T>});
    pocket->SignalOnCurrencyAnimateChange.AddListener({this, &Wallet::OnAnimatedChange<T>});
}

bool Wallet::HasEnoughCurrency(const ICurrencyAmount& currencyAmount) {
    if (currencyAmount.IsFree()) return true;
    const ACurrencyPocket* pocket = GetCurrencyPocket(currencyAmount.CurrencyDefinition());
    return pocket && pocket->CurrencyAmount()->CompareTo(currencyAmount) >= 0;
}
bool Wallet::HasEnoughCurrencyDisplayValue(const ICurrencyAmount& currencyAmount) {
    if (currencyAmount.IsFree()) return true;
    const ACurrencyPocket* pocket = GetCurrencyPocket(currencyAmount.CurrencyDefinition());
    return pocket && pocket->DisplayCurrencyAmount()->CompareTo(currencyAmount) >= 0;
}

IUpdateCurrencyDisplayValue::Ptr Wallet::AddCurrencySilent(const ICurrencyAmount& currencyAmount, DirtyFlag flag) {
    return VisitAmount(currencyAmount,
                       [&](const auto& amount) { return AddCurrencySilent(amount.CurrencyDefinition(), amount.Value(), flag).ToPtr(); });
}
IUpdateCurrencyDisplayValue::Ptr Wallet::SpendCurrencySilent(const ICurrencyAmount& currencyAmount, DirtyFlag flag) {
    return VisitAmount(currencyAmount,
                       [&](const auto& amount) { return SpendCurrencySilent(amount.CurrencyDefinition(), amount.Value(), flag).ToPtr(); });
}
IUpdateCurrencyDisplayValue::Ptr Wallet::SetCurrencySilent(const ICurrencyAmount& currencyAmount, DirtyFlag flag) {
    return VisitAmount(currencyAmount,
                       [&](const auto& amount) { return SetCurrencySilent(amount.CurrencyDefinition(), amount.Value(), flag).ToPtr(); });
}
bool Wallet::AddCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag) {
    return VisitAmount(currencyAmount, [&](const auto& amount) { return AddCurrency(amount.CurrencyDefinition(), amount.Value(), flag); });
}
bool Wallet::SpendCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag) {
    if (currencyAmount.IsFree()) return true;
    return VisitAmount(currencyAmount,
                       [&](const auto& amount) { return SpendCurrency(amount.CurrencyDefinition(), amount.Value(), flag); });
}
bool Wallet::SetCurrency(const ICurrencyAmount& currencyAmount, DirtyFlag flag) {
    return VisitAmount(currencyAmount, [&](const auto& amount) { return SetCurrency(amount.CurrencyDefinition(), amount.Value(), flag); });
}
IUpdateCurrencyDisplayValue::Ptr Wallet::FakeAddCurrency(const ICurrencyAmount& currencyAmount) {
    return VisitAmount(currencyAmount,
                       [&](const auto& amount) { return FakeAddCurrency(amount.CurrencyDefinition(), amount.Value()).ToPtr(); });
}

static Wallet::Amounts SumForEachCurrency(const Wallet::Amounts& currencyAmounts) {
    OrderedMap<Wallet::Definition, ICurrencyAmount::Ptr> sums;
    for (const ICurrencyAmount::Ptr& amount : currencyAmounts) {
        ICurrencyAmount::Ptr& sum = sums[amount->CurrencyDefinition()];
        sum = sum ? sum->Add(*amount) : amount;
    }
    Wallet::Amounts result;
    for (const auto& [currency, sum] : sums) result.push_back(sum);
    return result;
}
bool Wallet::HasEnoughCurrency(const Amounts& currencyAmounts) {
    return std::ranges::all_of(SumForEachCurrency(currencyAmounts), [this](const auto& sum) { return HasEnoughCurrency(*sum); });
}
bool Wallet::HasEnoughCurrencyDisplayValue(const Amounts& currencyAmounts) {
    return std::ranges::all_of(SumForEachCurrency(currencyAmounts),
                               [this](const auto& sum) { return HasEnoughCurrencyDisplayValue(*sum); });
}
void Wallet::AddCurrency(const Amounts& currencyAmounts, DirtyFlag flag) {
    for (const ICurrencyAmount::Ptr& amount : currencyAmounts) AddCurrency(*amount, flag);
}
void Wallet::SpendCurrency(const Amounts& currencyAmounts, DirtyFlag flag) {
    for (const ICurrencyAmount::Ptr& amount : currencyAmounts) SpendCurrency(*amount, flag);
}
void Wallet::SetCurrency(const Amounts& currencyAmounts, DirtyFlag flag) {
    for (const ICurrencyAmount::Ptr& amount : currencyAmounts) SetCurrency(*amount, flag);
}
Wallet::DisplayUpdates Wallet::AddCurrencySilent(const Amounts& currencyAmounts, DirtyFlag flag) {
    DisplayUpdates updates;
    for (const ICurrencyAmount::Ptr& amount : currencyAmounts) updates.push_back(AddCurrencySilent(*amount, flag));
    return updates;
}
Wallet::DisplayUpdates Wallet::FakeAddCurrency(const Amounts& currencyAmounts) {
    DisplayUpdates updates;
    for (const ICurrencyAmount::Ptr& amount : currencyAmounts) updates.push_back(FakeAddCurrency(*amount));
    return updates;
}

void Wallet::SetResetNegativeValuesToZero(bool reset) {
    const bool wasEnabled = _resetNegativeValuesToZero;
    _resetNegativeValuesToZero = reset;
    if (!reset || wasEnabled) return;
    for (ACurrencyPocket* pocket : CurrencyPockets()) ResetIfNegative(*pocket);
}
void Wallet::ResetIfNegative(ACurrencyPocket& pocket) {
    const ICurrencyAmount::Ptr balance = pocket.CurrencyAmount();
    const bool isNegative = balance->GetValue<double>() < 0;
    if (!isNegative) return;
    const ICurrencyAmount::Ptr zero = balance->Multiply(0);
    SetCurrency(*zero, DirtyFlag::Manual);
}
void Wallet::CopyCurrenciesToWallet(Wallet& targetWallet, bool overrideValues) {
    for (const ACurrencyPocket* pocket : CurrencyPockets()) {
        const bool shouldCopy = overrideValues || !targetWallet.ContainsPocketForCurrency(pocket->Definition());
        if (shouldCopy) targetWallet.SetCurrency(*pocket->CurrencyAmount());
    }
}
void Wallet::SetInitializedCurrenciesToZero() {
    for (ACurrencyPocket* pocket : CurrencyPockets()) pocket->SetToZero();
}
std::string Wallet::PrintCurrencies() const {
    std::string text;
    for (const ACurrencyPocket* pocket : CurrencyPockets()) {
        if (!text.empty()) text += ", ";
        text += pocket->Print();
    }
    return text.empty() ? "Empty" : text;
}

namespace Utils {
WalletChangesMirroring::WalletChangesMirroring(Wallet& sourceWallet, Wallet& targetWallet)
    : _sourceWallet(&sourceWallet), _targetWallet(&targetWallet) {
    sourceWallet.SignalOnCurrencyChange.AddListener({this, &WalletChangesMirroring::OnCurrencyChange});
}
WalletChangesMirroring::~WalletChangesMirroring() {
    if (_sourceWallet) _sourceWallet->SignalOnCurrencyChange.RemoveListener({this, &WalletChangesMirroring::OnCurrencyChange});
}
void WalletChangesMirroring::OnCurrencyChange(ACurrencyPocket& pocket, const ICurrencyChange& change) {
    if (_targetWallet) _targetWallet->AddCurrency(*change.GetAsCurrencyAmount(pocket.Definition()));
}
}  // namespace Utils

void WalletExtensionMethods::ReduceCurrencyByPercentage(Wallet& wallet, float percentage) {
    for (const ACurrencyPocket* pocket : wallet.CurrencyPockets()) {
        // Multiply() may round. For a reduction by 100 %, spend the balance itself, so that exactly zero remains.
        const ICurrencyAmount::Ptr balance = pocket->CurrencyAmount();
        const ICurrencyAmount::Ptr loss = percentage >= 1 ? balance : balance->Multiply(std::max(percentage, 0.f));
        wallet.SpendCurrency(*loss);
    }
}

}  // namespace Orvik::CurrencySystem
