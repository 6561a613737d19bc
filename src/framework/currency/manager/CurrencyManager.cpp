#include "framework/currency/manager/CurrencyManager.h"

#include "BuildSettings.h"

using namespace Engine;

namespace Orvik::CurrencySystem::Global {

void CurrencySO::CustomWallet::Describe(TypeBuilder<CustomWallet>& type) {
    type.Json<&CustomWallet::WalletID>("WID").Json<&CustomWallet::WalletData>("WData");
}
void CurrencySO::Describe(TypeBuilder<CurrencySO>& type) {
    type.Base<AJsonSaveObjectDirty>().Json<&CurrencySO::GlobalWalletData>("GlobalW").Json<&CurrencySO::CustomWallets>("CustomWs");
}
void CurrencySO::WriteDefaults() {
    GlobalWalletData->WriteDefaults();
    CustomWallets.reset();
}
void CurrencySO::OnLoaded() {
    AJsonSaveObjectDirty::OnLoaded();
    if (!GlobalWalletData) GlobalWalletData = std::make_shared<BaseWalletData>();
}

void CurrencyManager::Describe(TypeBuilder<CurrencyManager>& type) {
    type.Base<ABaseServiceManager<ICurrencyManager>>()
        .Field<&CurrencyManager::DataStorageSaveName>("DataStorageSaveName")
        .Field<&CurrencyManager::GlobalWalletID>("GlobalWalletID")
        .Field<&CurrencyManager::CurrencyDefinitions>("CurrencyDefinitions")
        .Field<&CurrencyManager::UseAsyncLoad>("UseAsyncLoad")
        .Field<&CurrencyManager::SetNegativeValuesToZero>("SetNegativeValuesToZero");
}
void CurrencyManager::OnWake() {
    ABaseServiceManager::OnWake();
    Initialize();
}
void CurrencyManager::Initialize() {
    const std::string saveName = Saving::DataStorageUtils::SaveIDOrFallback(DataStorageSaveName, DefaultSaveName);
    CurrencyDS =
        std::make_unique<Saving::Dirty::JsonDataStorageDirty<CurrencySO>>(saveName, BuildSettings::CurrencyKeyPiece, /*autoLoad=*/false);

    const bool isLoadingAsync = UseAsyncLoad && CurrencyDS->LoadAsync({this, &CurrencyManager::OnLoadedOnWorker});
    if (isLoadingAsync) return;
    CurrencyDS->Load();
    BuildGlobalWallet();
}
void CurrencyManager::OnLoadedOnWorker(Saving::ISavableObject&) {
    Core::AGame::CallOnMainThread({this, &CurrencyManager::BuildGlobalWallet});
}

// Copies a saved balance to the type that the currency needs now, for example because the currency has become a regenerating currency.
// Returns null if the saved balance is an int but the currency needs a double, or the other way round.
static std::shared_ptr<Pockets::ACurrencyPocketSO> ConvertBalance(const Pockets::ACurrencyPocketSO& balance,
                                                                  Definitions::ABaseCurrencyDefinition& currency) {
    const auto newPocket = currency.CreateNewCurrencyPocket({});
    const bool isConverted = newPocket->CopyBalanceFrom(balance);
    return isConverted ? newPocket->PocketSO() : nullptr;
}
void CurrencyManager::ConvertMismatchedBalances() {
    std::optional<BaseWalletData::Balances>& savedBalances = CurrencyDS->Data().GlobalWalletData->CurrencyPocketSOs;
    if (!savedBalances) return;
    for (const auto& currency : CurrencyDefinitions)
        if (currency) ConvertMismatchedBalances(*savedBalances, *currency);
    std::erase(*savedBalances, nullptr);  // removes the balances that could not be converted
}
void CurrencyManager::ConvertMismatchedBalances(BaseWalletData::Balances& savedBalances, Definitions::ABaseCurrencyDefinition& currency) {
    for (std::shared_ptr<Pockets::ACurrencyPocketSO>& balance : savedBalances) {
        const bool belongsToCurrency = balance && balance->CurrencyID == currency.UniqueID;
        if (!belongsToCurrency) continue;
        const bool hasCorrectType = currency.CanInitializeFrom(*balance);
        if (hasCorrectType) continue;

        balance = ConvertBalance(*balance, currency);
        const bool isLost = !balance;
        if (isLost)
            CurrencyDS->BackUpDamagedFile("contains a balance of '" + currency.UniqueID + "' with the wrong type, which is ignored");
    }
}
void CurrencyManager::BuildGlobalWallet() {
    ConvertMismatchedBalances();  // otherwise, the constructor of the wallet could throw an Error
    CurrencySO& data = CurrencyDS->Data();
    _globalWallet = std::make_unique<Wallet>(GlobalWalletID, data.GlobalWalletData, &data, CurrencyDefinitions);
    if (SetNegativeValuesToZero) _globalWallet->SetResetNegativeValuesToZero(true);

    // OnLoaded() may call code that uses custom wallets, so set _initialized first.
    _initialized = true;
    OnLoaded();
}

CurrencySO::CustomWallet* CurrencyManager::FindCustomWallet(const std::string& walletID) const {
    if (!_initialized) throw Error("Called when CurrencyManager is not yet initialized");
    auto& entries = CurrencyDS->Data().CustomWallets;
    if (!entries) return nullptr;
    for (CurrencySO::CustomWallet& entry : *entries)
        if (entry.WalletID == walletID) return &entry;
    return nullptr;
}
std::shared_ptr<Wallet> CurrencyManager::GetOrCreateWallet(CurrencySO::CustomWallet& entry) {
    if (!entry.WalletData) entry.WalletData = std::make_shared<BaseWalletData>();
    if (!entry.Wallet) entry.Wallet = std::make_shared<Wallet>(entry.WalletID, entry.WalletData, &CurrencyDS->Data());
    return entry.Wallet;
}
bool CurrencyManager::ContainsCustomWallet(const std::string& walletID) const { return FindCustomWallet(walletID); }
std::shared_ptr<Wallet> CurrencyManager::GetOrCreateCustomWallet(const std::string& walletID) {
    CurrencySO::CustomWallet* existingEntry = FindCustomWallet(walletID);
    if (existingEntry) return GetOrCreateWallet(*existingEntry);

    auto& entries = CurrencyDS->Data().CustomWallets;
    if (!entries) entries.emplace();
    CurrencySO::CustomWallet& newEntry = entries->emplace_back();
    newEntry.WalletID = walletID;
    return GetOrCreateWallet(newEntry);
}
std::shared_ptr<Wallet> CurrencyManager::TryGetCustomWallet(const std::string& walletID) {
    CurrencySO::CustomWallet* entry = FindCustomWallet(walletID);
    return entry ? GetOrCreateWallet(*entry) : nullptr;
}
bool CurrencyManager::DeleteWalletEntry(const std::string& walletID) {
    CurrencySO::CustomWallet* entry = FindCustomWallet(walletID);
    if (!entry) return false;
    auto& entries = *CurrencyDS->Data().CustomWallets;
    const std::ptrdiff_t index = entry - entries.data();
    entries.erase(entries.begin() + index);
    return true;
}

}  // namespace Orvik::CurrencySystem::Global
