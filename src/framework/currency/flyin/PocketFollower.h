#pragma once
#include "framework/currency/manager/CurrencyManager.h"

namespace Orvik::CurrencyFlyIn {
namespace Pockets = CurrencySystem::Pockets;

// Extends the view class `Base`, so that the view can animate the changes of one pocket, for example with flying coins. The pocket reports
// each change to OnCurrencyAnimatedValueChange(), but only while the view is visible, AutoUpdate() is true and CurrencyDefinition() is not
// null. The amount of a change can be divided into chunks. Call AddToDisplayValue() when the animation of a chunk ends.
template <class Base> class PocketFollower : public Base {
public:
    using Currency = Engine::Ref<CurrencySystem::Definitions::ABaseCurrencyDefinition>;
    static void Describe(Engine::TypeBuilder<PocketFollower>& type) {
        type.template Name<Base>("Orvik.CurrencyFlyIn.PocketFollower")
            .template Base<Base>()
            .template Field<&PocketFollower::_currencyDefinition>("_currencyDefinition")
            .template Field<&PocketFollower::_autoUpdate>("_autoUpdate");
    }

    Currency CurrencyDefinition() const { return _currencyDefinition; }
    virtual void SetCurrencyDefinition(Currency definition) { _currencyDefinition = definition; }
    bool AutoUpdate() const { return _autoUpdate; }
    void SetAutoUpdate(bool value) {
        _autoUpdate = value;
        if (value)
            TryRegisterCallbacks();
        else
            UnregisterCallbacks();
    }
    Pockets::ACurrencyPocket* CurrencyPocket() const { return _currencyPocket.Get(); }
    virtual void LinkCurrencyPocket(Pockets::ACurrencyPocket* pocket) {
        UnregisterCallbacks();
        _currencyPocket = pocket;
        TryRegisterCallbacks();
    }
    void AddToDisplayValue(int chunkSize) {
        // The pocket contains either ints or doubles, so one of these pointers is null.
        auto* intPocket = PocketAs<int>();
        if (intPocket) intPocket->AddDisplayValue(chunkSize);
        auto* doublePocket = PocketAs<double>();
        if (doublePocket) doublePocket->AddDisplayValue(chunkSize);
    }

protected:
    void OnShow() override {
        Base::OnShow();
        if (_autoUpdate) TryRegisterCallbacks();
    }
    void OnHide() override {
        Base::OnHide();
        UnregisterCallbacks();
    }
    virtual void TryRegisterCallbacks() {
        const bool shouldListen = _currencyDefinition && this->IsVisible() && _autoUpdate;
        if (!shouldListen) return;
        SetListening<int>(true);
        SetListening<double>(true);
    }
    virtual void UnregisterCallbacks() {
        SetListening<int>(false);
        SetListening<double>(false);
    }
    virtual void OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<int>&, const Pockets::CurrencyAnimatedChange<int>& change) = 0;
    virtual void OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<double>&, const Pockets::CurrencyAnimatedChange<double>& change) = 0;
    // Returns the currency as an ACurrencyDefinition<T>. Throws an InvalidCastError if the amounts of the currency are not of type T.
    template <class T> Engine::Ref<CurrencySystem::Definitions::ACurrencyDefinition<T>> CurrencyAs() const {
        auto* currency = Engine::Cast<CurrencySystem::Definitions::ACurrencyDefinition<T>>(_currencyDefinition.Get());
        if (!currency)
            throw Engine::InvalidCastError("The currency '" + CurrencySystem::CurrencyIDOf(_currencyDefinition) +
                                           "' does not have the number type of its pocket");
        return currency;
    }

private:
    template <class T> Pockets::CurrencyPocket<T>* PocketAs() const {
        return dynamic_cast<Pockets::CurrencyPocket<T>*>(_currencyPocket.Get());
    }
    template <class T> void SetListening(bool listen) {
        auto* pocket = PocketAs<T>();
        if (!pocket) return;
        void (PocketFollower::*handler)(Pockets::CurrencyPocket<T>&, const Pockets::CurrencyAnimatedChange<T>&) =
            &PocketFollower::OnCurrencyAnimatedValueChange;
        if (listen)
            pocket->SignalOnCurrencyAnimateChange.AddListener({this, handler});
        else
            pocket->SignalOnCurrencyAnimateChange.RemoveListener({this, handler});
    }

    Currency _currencyDefinition;
    bool _autoUpdate = true;
    Engine::Ref<Pockets::ACurrencyPocket> _currencyPocket;
};

// Extends `Base`, which must derive from PocketFollower. SetWallet() finds the pocket of the view's currency in the given wallet.
template <class Base> class WalletFollower : public Base {
public:
    using typename Base::Currency;
    static void Describe(Engine::TypeBuilder<WalletFollower>& type) {
        type.template Name<Base>("Orvik.CurrencyFlyIn.WalletFollower").template Base<Base>();
    }
    // Does not change the pocket. To change the currency and the pocket, call SetWalletAndCurrency().
    void SetCurrencyDefinition(Currency definition) override {
        this->UnregisterCallbacks();
        Base::SetCurrencyDefinition(definition);
        this->TryRegisterCallbacks();
    }
    CurrencySystem::Wallet* Wallet() const { return _wallet.Get(); }
    void SetWallet(CurrencySystem::Wallet* wallet) {
        this->LinkCurrencyPocket(wallet ? wallet->GetCurrencyPocket(this->CurrencyDefinition()) : nullptr);
        _wallet = wallet;
    }
    void SetWalletAndCurrency(CurrencySystem::Wallet* wallet, Currency definition) {
        Base::SetCurrencyDefinition(definition);
        SetWallet(wallet);
    }

private:
    Engine::Ref<CurrencySystem::Wallet> _wallet;
};

}  // namespace Orvik::CurrencyFlyIn
