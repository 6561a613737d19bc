#include "framework/currency/manager/CurrencyManager.h"

#include <algorithm>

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
    CurrencyDS = std::make_unique<Saving::Dirty::JsonDataStorageDirty<CurrencySO>>(
        Saving::DataStorageUtils::SaveIDOrFallback(DataStorageSaveName, DefaultSaveName), BuildSettings::CurrencyKeyPiece, false);
    if (UseAsyncLoad && CurrencyDS->LoadAsync({this, &CurrencyManager::OnLoadedOnWorker})) return;
    CurrencyDS->Load();
    BuildGlobalWallet();
}
void CurrencyManager::OnLoadedOnWorker(Saving::ISavableObject&) {
    Core::AGame::CallOnMainThread({this, &CurrencyManager::BuildGlobalWallet});
}
// Converts saved balances whose type does not match their currency, for the wallet could not be created with them and the game would never
// start. A currency that has become a regenerating one keeps its balance. Any other mismatch comes from a manipulated save file: the file
// is backed up and the balance removed.
void CurrencyManager::ConvertMismatchedBalances() {
    auto& records = CurrencyDS->Data().GlobalWalletData->CurrencyPocketSOs;
    if (!records) return;
    for (const auto& definition : CurrencyDefinitions)
        for (auto& record : *records) {
            const bool belongsToCurrency = definition && record && record->CurrencyID == definition->UniqueID;
            if (!belongsToCurrency || definition->CanInitializeFrom(*record)) continue;
            const auto converted = definition->CreateNewCurrencyPocket({});
            if (converted->CopyBalanceFrom(*record)) {
                record = converted->PocketSO();
            } else {
                CurrencyDS->BackUpDamagedFile("contains a balance of '" + definition->UniqueID + "' with the wrong type, which is ignored");
                record = nullptr;
            }
        }
    std::erase(*records, nullptr);
}
void CurrencyManager::BuildGlobalWallet() {
    ConvertMismatchedBalances();
    CurrencySO& data = CurrencyDS->Data();
    _globalWallet = std::make_unique<Wallet>(GlobalWalletID, data.GlobalWalletData, &data, CurrencyDefinitions);
    if (SetNegativeValuesToZero) _globalWallet->SetResetNegativeValuesToZero(true);
    _initialized = true;  // must precede OnLoaded(), because callbacks that wait for this service may use custom wallets
    OnLoaded();
}

CurrencySO::CustomWallet* CurrencyManager::FindCustomWallet(const std::string& walletID) const {
    if (!_initialized) throw Error("Called when CurrencyManager is not yet initialized");
    auto& wallets = CurrencyDS->Data().CustomWallets;
    if (!wallets) return nullptr;
    const auto found = std::find_if(wallets->begin(), wallets->end(), [&](const auto& entry) { return entry.WalletID == walletID; });
    return found == wallets->end() ? nullptr : &*found;
}
std::shared_ptr<Wallet> CurrencyManager::GetOrCreateWallet(CurrencySO::CustomWallet& entry) {
    if (!entry.WalletData) entry.WalletData = std::make_shared<BaseWalletData>();
    if (!entry.Wallet) entry.Wallet = std::make_shared<Wallet>(entry.WalletID, entry.WalletData, &CurrencyDS->Data());
    return entry.Wallet;
}
bool CurrencyManager::ContainsCustomWallet(const std::string& walletID) const { return FindCustomWallet(walletID); }
std::shared_ptr<Wallet> CurrencyManager::GetOrCreateCustomWallet(const std::string& walletID) {
    if (CurrencySO::CustomWallet* entry = FindCustomWallet(walletID)) return GetOrCreateWallet(*entry);
    auto& wallets = CurrencyDS->Data().CustomWallets;
    if (!wallets) wallets.emplace();
    return GetOrCreateWallet(wallets->emplace_back(CurrencySO::CustomWallet{walletID, nullptr, nullptr}));
}
std::shared_ptr<Wallet> CurrencyManager::TryGetCustomWallet(const std::string& walletID) {
    CurrencySO::CustomWallet* entry = FindCustomWallet(walletID);
    return entry ? GetOrCreateWallet(*entry) : nullptr;
}
bool CurrencyManager::DeleteWalletEntry(const std::string& walletID) {
    CurrencySO::CustomWallet* entry = FindCustomWallet(walletID);
    if (!entry) return false;
    auto& wallets = *CurrencyDS->Data().CustomWallets;
    wallets.erase(wallets.begin() + (entry - wallets.data()));
    return true;
}

}  // namespace Orvik::CurrencySystem::Global
