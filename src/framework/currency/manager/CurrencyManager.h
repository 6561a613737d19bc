#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/currency/wallet/Wallet.h"
#include "framework/saving/DataStorage.h"

namespace Orvik::CurrencySystem::Global {

class CurrencySO : public Saving::Dirty::AJsonSaveObjectDirty {  // the save object with all wallets of the player
public:
    struct CustomWallet {
        static void Describe(Engine::TypeBuilder<CustomWallet>& type);
        std::string WalletID;
        std::shared_ptr<BaseWalletData> WalletData;
        std::shared_ptr<CurrencySystem::Wallet> Wallet;  // not saved; created when the wallet is used for the first time
    };

    static void Describe(Engine::TypeBuilder<CurrencySO>& type);
    void WriteDefaults() override;
    void OnLoaded() override;

    std::shared_ptr<BaseWalletData> GlobalWalletData = std::make_shared<BaseWalletData>();
    std::optional<std::vector<CustomWallet>> CustomWallets;
};

// The service for the player's currencies. The service is registered as soon as the player's global wallet exists. AddCurrency(),
// SpendCurrency() and similar functions call the function of the same name on the global wallet. By default, changes are saved at the
// latest when the game is paused or quits.
class ICurrencyManager {
public:
    using Definition = Wallet::Definition;
    using DirtyFlag = Wallet::DirtyFlag;

    virtual ~ICurrencyManager() = default;
    virtual Wallet* GlobalWallet() const = 0;

    auto& SignalOnCurrencyChange() { return GlobalWallet()->SignalOnCurrencyChange; }
    auto& SignalOnCurrencyDisplayValueChange() { return GlobalWallet()->SignalOnCurrencyDisplayValueChange; }
    auto& SignalOnAnimatedValueChange() { return GlobalWallet()->SignalOnAnimatedValueChange; }
    bool CanHoldCurrency(Definition currency) { return GlobalWallet()->CanHoldCurrency(currency); }
    Pockets::ACurrencyPocket* GetCurrencyPocket(Definition currency) { return GlobalWallet()->GetCurrencyPocket(currency); }
    template <class T> Pockets::CurrencyPocket<T>* GetCurrencyPocket(Definition currency) {
        return GlobalWallet()->GetCurrencyPocket<T>(currency);
    }
    bool HasEnoughCurrency(const ICurrencyAmount& amount) { return GlobalWallet()->HasEnoughCurrency(amount); }
    bool HasEnoughCurrencyDisplayValue(const ICurrencyAmount& amount) { return GlobalWallet()->HasEnoughCurrencyDisplayValue(amount); }
    auto SetCurrency(const ICurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnPause) {
        return GlobalWallet()->SetCurrency(amount, flag);
    }
    auto SetCurrencySilent(const ICurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnPause) {
        return GlobalWallet()->SetCurrencySilent(amount, flag);
    }
    auto AddCurrency(const ICurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnPause) {
        return GlobalWallet()->AddCurrency(amount, flag);
    }
    auto AddCurrencySilent(const ICurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnPause) {
        return GlobalWallet()->AddCurrencySilent(amount, flag);
    }
    auto SpendCurrency(const ICurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnPause) {
        return GlobalWallet()->SpendCurrency(amount, flag);
    }
    auto SpendCurrencySilent(const ICurrencyAmount& amount, DirtyFlag flag = DirtyFlag::OnPause) {
        return GlobalWallet()->SpendCurrencySilent(amount, flag);
    }
    template <class T> void AddToCurrencyDisplayValue(Definition currency, T amount) {
        GlobalWallet()->AddToCurrencyDisplayValue(currency, amount);
    }

    // Custom wallets are additional wallets in the same save file. These functions throw an Error if the manager is not initialized yet.
    virtual bool ContainsCustomWallet(const std::string& walletID) const = 0;
    virtual std::shared_ptr<Wallet> GetOrCreateCustomWallet(const std::string& walletID) = 0;
    virtual std::shared_ptr<Wallet> TryGetCustomWallet(const std::string& walletID) = 0;
    // Removes the wallet from the save object. Existing pointers to the wallet stay valid, but its changes are no longer saved.
    virtual bool DeleteWalletEntry(const std::string& walletID) = 0;
};

class CurrencyManager : public Core::ABaseServiceManager<ICurrencyManager>, public virtual ICurrencyManager {
public:
    static void Describe(Engine::TypeBuilder<CurrencyManager>& type);

    bool Initialized() const { return _initialized; }
    Wallet* GlobalWallet() const override { return _globalWallet.get(); }
    bool ContainsCustomWallet(const std::string& walletID) const override;
    std::shared_ptr<Wallet> GetOrCreateCustomWallet(const std::string& walletID) override;
    std::shared_ptr<Wallet> TryGetCustomWallet(const std::string& walletID) override;
    bool DeleteWalletEntry(const std::string& walletID) override;

protected:
    bool ApplyDestroyProtectionInAwake() const override { return true; }
    void OnWake() override;
    virtual void Initialize();

    std::unique_ptr<Saving::Dirty::JsonDataStorageDirty<CurrencySO>> CurrencyDS;

private:
    void OnLoadedOnWorker(Saving::ISavableObject& storage);
    void BuildGlobalWallet();
    // Converts saved balances whose type no longer matches their currency, for example because the currency regenerates since an update.
    void ConvertMismatchedBalances();
    // Replaces a balance that cannot be converted with null.
    void ConvertMismatchedBalances(BaseWalletData::Balances& savedBalances, Definitions::ABaseCurrencyDefinition& currency);
    CurrencySO::CustomWallet* FindCustomWallet(const std::string& walletID) const;
    std::shared_ptr<Wallet> GetOrCreateWallet(CurrencySO::CustomWallet& entry);

    static constexpr const char* DefaultSaveName = "_CRC";
    std::string DataStorageSaveName = DefaultSaveName, GlobalWalletID = "Global";
    std::vector<Engine::Ref<Definitions::ABaseCurrencyDefinition>> CurrencyDefinitions;
    bool UseAsyncLoad = false, SetNegativeValuesToZero = false;

    std::unique_ptr<Wallet> _globalWallet;
    bool _initialized = false;
};

}  // namespace Orvik::CurrencySystem::Global
