#pragma once
#include "engine/motion/Tweens.h"
#include "framework/currency/wallet/Wallet.h"
#include "framework/data/SerializableValues.h"
#include "framework/view/ParentViewBehaviour.h"

namespace Engine {
class Camera;
}
namespace Orvik::CurrencySystem::View {
using Definitions::ABaseCurrencyDefinition;
class CurrencyDisplay;

// Shows the display value of one pocket in a CurrencyDisplay. While this view is visible and AutoUpdate() is true, the amount is
// updated after each change.
class ACurrencyController : public Orvik::View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ACurrencyController>& type);

    bool AutoUpdate() const { return _autoUpdate; }
    void SetAutoUpdate(bool value);
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition() const { return _currencyDefinition; }
    virtual void SetCurrencyDefinition(Engine::Ref<ABaseCurrencyDefinition> definition);
    CurrencyDisplay* GetCurrencyDisplay();
    Pockets::ACurrencyPocket* CurrencyPocket() const { return _currencyPocket.Get(); }
    void LinkCurrencyPocket(Pockets::ACurrencyPocket* pocket);
    void UpdateValue();

    Engine::CallbackList<ACurrencyController&> OnCurrencyDefinitionChange, OnCurrencyChange;
    Engine::CallbackList<const Pockets::CurrencyChange<int>&> OnIntCurrencyChange;
    Engine::CallbackList<const Pockets::CurrencyChange<double>&> OnDoubleCurrencyChange;

protected:
    void OnShow() override;
    void OnHide() override;
    void TryRegisterCallbacks();
    void UnregisterCallbacks();
    void StoreCurrencyDefinition(Engine::Ref<ABaseCurrencyDefinition> definition) { _currencyDefinition = definition; }

private:
    template <class T> void OnCurrencyDisplayValueChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyChange<T>& change);
    template <class T> void SetListening(bool listen);

    Engine::Ref<CurrencyDisplay> Display;
    Engine::Ref<ABaseCurrencyDefinition> _currencyDefinition;
    Engine::Ref<Pockets::ACurrencyPocket> _currencyPocket;
    bool _autoUpdate = true;
};

class CurrencyController : public ACurrencyController {  // shows a currency of the wallet that is passed to SetWallet()
public:
    static void Describe(Engine::TypeBuilder<CurrencyController>& type) { type.Base<ACurrencyController>(); }
    CurrencySystem::Wallet* Wallet() const { return _wallet.Get(); }
    void SetWallet(CurrencySystem::Wallet* wallet);
    void SetWalletAndCurrency(CurrencySystem::Wallet* wallet, Engine::Ref<ABaseCurrencyDefinition> definition);

private:
    Engine::Ref<CurrencySystem::Wallet> _wallet;
};

class GlobalCurrencyController : public ACurrencyController {  // shows a currency of the player's global wallet
public:
    static void Describe(Engine::TypeBuilder<GlobalCurrencyController>& type) { type.Base<ACurrencyController>(); }
    void SetCurrencyDefinition(Engine::Ref<ABaseCurrencyDefinition> definition) override;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void LinkGlobalPocket();
};

class CurrencyDisplayPunch : public Engine::Component {  // shakes the display when its amount changes
public:
    static void Describe(Engine::TypeBuilder<CurrencyDisplayPunch>& type);
    void PunchTransform();

protected:
    void OnWake() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void HandleCurrencyChangedEvent(ACurrencyController&) { PunchTransform(); }

    Engine::Ref<Engine::Transform> AnimatedTransform;
    float PunchRotationDuration = 0.3f, PunchRotationElasticity = 1, PunchPositionDuration = 0.2f, PunchPositionStrength = 0.1f,
          PunchPositionElasticity = 1;
    Engine::Vec3 PunchRotationAngle{0, 0, 3};
    int PunchRotationVibrato = 10, PunchPositionVibrato = 10;
    DataStructures::MinMax::MinMaxPair PunchPositionAngle{-45, -10};

    Engine::Ref<ACurrencyController> _controller;
    Engine::TweenSequence _punch;
    Engine::Vec2 _restPosition{0};
};

// Plays a sound when the displayed amount of a currency with int amounts changes. Several gains in one frame play one sound.
class CurrencyControllerChangeSound : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CurrencyControllerChangeSound>& type) { type.Base<Component>(); }

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    void HandleCurrencyValueChange(const Pockets::CurrencyChange<int>& change);
    Engine::Ref<ACurrencyController> _currencyController;
    long _lastGainFrame = -1;
};

struct CurrencyPocketExtensionMethods {
    // Animates a change of a balance. The animation starts where `worldCamera` shows `worldPosition` on the screen.
    static void AnimateFromWorldPos(IUpdateCurrencyDisplayValue& entry, Engine::Vec3 worldPosition, const Engine::Camera& worldCamera,
                                    bool clampToZPlane = true, float delay = 0);
};

}  // namespace Orvik::CurrencySystem::View
