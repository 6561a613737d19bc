#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/MathTypes.h"
#include "engine/core/Signal.h"
#include "engine/core/TryOrLog.h"
#include "engine/scene/Component.h"
#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/saving/SaveObject.h"

namespace Orvik::CurrencySystem {
namespace Pockets {
class ACurrencyPocket;
}

// A change of a balance that the UI does not show yet. ApplyToDisplayValue() shows the change immediately, Animate() asks the UI to animate
// it. Both functions do nothing if the pocket with the balance no longer exists.
class IUpdateCurrencyDisplayValue {
public:
    using Ptr = std::shared_ptr<IUpdateCurrencyDisplayValue>;
    virtual ~IUpdateCurrencyDisplayValue() = default;
    virtual Pockets::ACurrencyPocket* CurrencyPocket() const = 0;
    virtual bool IsValid() const = 0;
    virtual void ApplyToDisplayValue() = 0;  // a second call adds the change again
    // Dispatches SignalOnCurrencyAnimateChange. The animation that listens to this signal has to update the display value. `fromPosition`
    // is in world coordinates, `delay` in seconds.
    virtual void Animate(std::optional<Engine::Vec3> fromPosition = {}, float delay = 0) = 0;
    void Animate(const Engine::Component& from, float delay = 0);
};

// A pocket contains the balance of one currency in a wallet (wallet/Wallet.h). Each pocket stores the balance twice: the real value is
// saved and spent, the display value is shown in the UI. Add, Subtract and Set change the real value. They return an entry that updates the
// display value later, so that the UI can animate the change:
//
//     auto entry = pocket.Add(50);   // the player can already spend the 50 coins
//     entry.Animate(chestPosition);  // or entry.ApplyToDisplayValue()
//
// If a listener of a pocket throws an exception, the pocket logs the error and continues. So an error in a view cannot interrupt a purchase
// between the payment and the reward.
namespace Pockets {

class ACurrencyPocketSO {  // a balance in the save file
public:
    static void Describe(Engine::TypeBuilder<ACurrencyPocketSO>& type) { type.Json<&ACurrencyPocketSO::CurrencyID>("id"); }
    virtual ~ACurrencyPocketSO() = default;
    // Copies the value of `other`. Returns false if one value is an int and the other a double.
    virtual bool OverrideWith(const ACurrencyPocketSO& other) = 0;

    std::string CurrencyID;
};
template <class T> class CurrencyPocketSO : public ACurrencyPocketSO {
public:
    static void Describe(Engine::TypeBuilder<CurrencyPocketSO>& type) {
        type.template Name<T>("Orvik.CurrencySystem.Pockets.CurrencyPocketSO")
            .template Base<ACurrencyPocketSO>()
            .JsonName(std::same_as<T, int> ? "_CInt" : "_CDbl")
            .template Json<&CurrencyPocketSO::Value>("V");
    }
    CurrencyPocketSO() = default;
    CurrencyPocketSO(std::string id, T value) : Value(value) { CurrencyID = std::move(id); }
    bool OverrideWith(const ACurrencyPocketSO& other) override {
        const auto* sameTypeBalance = dynamic_cast<const CurrencyPocketSO*>(&other);
        if (!sameTypeBalance) return false;
        Value = sameTypeBalance->Value;
        return true;
    }

    T Value{};
};
using CurrencyPocketIntSO = CurrencyPocketSO<int>;
using CurrencyPocketDoubleSO = CurrencyPocketSO<double>;

class ICurrencyChange {
public:
    virtual ~ICurrencyChange() = default;
    virtual ICurrencyAmount::Ptr GetAsCurrencyAmount(Engine::Ref<Definitions::ABaseCurrencyDefinition> currencyDefinition) const = 0;
    virtual int GetCompareToZero() const = 0;  // negative for a loss, positive for a gain
};
template <class T> struct CurrencyChange : ICurrencyChange {
    CurrencyChange() = default;
    CurrencyChange(T changeDelta, T currentValue) : ChangeDelta(changeDelta), CurrentValue(currentValue) {}
    CurrencyAmountOf<T> GetAsCurrencyAmountTyped(Engine::Ref<Definitions::ACurrencyDefinition<T>> currencyDefinition) const {
        return {currencyDefinition, ChangeDelta};
    }
    ICurrencyAmount::Ptr GetAsCurrencyAmount(Engine::Ref<Definitions::ABaseCurrencyDefinition> currencyDefinition) const override {
        return GetAsCurrencyAmountTyped(Engine::Cast<Definitions::ACurrencyDefinition<T>>(currencyDefinition.Get())).Copy();
    }
    int GetCompareToZero() const override { return Orvik::Utils::Operator::CompareTo(ChangeDelta, T(0)); }

    T ChangeDelta{}, CurrentValue{};
};
template <class T> struct CurrencyAnimatedChange : CurrencyChange<T> {
    CurrencyAnimatedChange(CurrencyChange<T> change, std::optional<Engine::Vec3> fromPosition = {}, float delay = 0)
        : CurrencyChange<T>(change), FromPosition(fromPosition), Delay(delay) {}
    std::optional<Engine::Vec3> FromPosition;  // world coordinates
    float Delay = 0;                           // seconds
};

class ACurrencyPocket : public Engine::RefTarget {
public:
    using SaveObject = Orvik::Saving::Dirty::ISaveObjectDirty;

    virtual ~ACurrencyPocket() = default;
    Engine::Ref<Definitions::ABaseCurrencyDefinition> Definition() const { return _definition; }
    // The save object that contains the balance. Wallet::AddCurrency() and similar functions mark the save object as dirty. The functions
    // of the pocket do not.
    Engine::Ref<SaveObject> Saving() const { return _saveObject; }
    virtual std::shared_ptr<ACurrencyPocketSO> PocketSO() const = 0;
    virtual ICurrencyAmount::Ptr CurrencyAmount() const = 0;
    virtual ICurrencyAmount::Ptr DisplayCurrencyAmount() const = 0;
    virtual IUpdateCurrencyDisplayValue::Ptr SetToZero() = 0;
    // Replaces the real value without notifying listeners. Returns false if one value is an int and the other a double.
    virtual bool CopyBalanceFrom(const ACurrencyPocketSO& other) { return PocketSO()->OverrideWith(other); }
    virtual void SyncDisplayValue(bool dispatchChangeEvent = true) = 0;  // sets the display value to the real value
    virtual std::string Print() const = 0;                               // for example "coins:25"

protected:
    ACurrencyPocket(Engine::Ref<Definitions::ABaseCurrencyDefinition> definition, Engine::Ref<SaveObject> saveObject)
        : _definition(definition), _saveObject(saveObject) {}

private:
    Engine::Ref<Definitions::ABaseCurrencyDefinition> _definition;
    Engine::Ref<SaveObject> _saveObject;
};

template <class T> class CurrencyPocket;

template <class T> class CurrencyPocketChangeEntry final : public IUpdateCurrencyDisplayValue {
public:
    CurrencyPocketChangeEntry() = default;  // creates an invalid entry, which stands for "nothing has changed"
    CurrencyPocketChangeEntry(CurrencyChange<T> change, Pockets::CurrencyPocket<T>& pocket)
        : _isValid(true), _change(change), _pocket(&pocket) {}
    const CurrencyChange<T>& Change() const { return _change; }
    Pockets::CurrencyPocket<T>* CurrencyPocket() const override { return _pocket.Get(); }
    bool IsValid() const override { return _isValid; }
    void ApplyToDisplayValue() override {
        if (_pocket) _pocket->ApplyChangeToDisplayValue(_change);
    }
    using IUpdateCurrencyDisplayValue::Animate;
    void Animate(std::optional<Engine::Vec3> fromPosition = {}, float delay = 0) override {
        if (!_pocket) return;
        const CurrencyAnimatedChange<T> animatedChange(_change, fromPosition, delay);
        _pocket->Notify(_pocket->SignalOnCurrencyAnimateChange, animatedChange);
    }
    Ptr ToPtr() const { return std::make_shared<CurrencyPocketChangeEntry>(*this); }

private:
    bool _isValid = false;
    CurrencyChange<T> _change;
    Engine::Ref<Pockets::CurrencyPocket<T>> _pocket;
};

template <class T> class CurrencyPocket : public ACurrencyPocket {
public:
    using ChangeEntry = CurrencyPocketChangeEntry<T>;

    CurrencyPocket(Engine::Ref<Definitions::ACurrencyDefinition<T>> definition, std::shared_ptr<CurrencyPocketSO<T>> pocketSO,
                   Engine::Ref<SaveObject> saveObject)
        : ACurrencyPocket(definition, saveObject), _pocketSO(std::move(pocketSO)) {}

    // These functions read and change the real value, which may become negative. Add and Subtract clamp an int to the range of its type.
    virtual T Value() const { return _pocketSO->Value; }
    ChangeEntry Add(T value) { return SetClamped(Widen(Value()) + Widen(value)); }
    ChangeEntry Subtract(T value) { return SetClamped(Widen(Value()) - Widen(value)); }
    ChangeEntry Set(T value) {
        const T changeDelta = Clamp(Widen(value) - Widen(_pocketSO->Value));
        _pocketSO->Value = value;
        return DispatchChange(changeDelta);
    }
    IUpdateCurrencyDisplayValue::Ptr SetToZero() override { return Set(T(0)).ToPtr(); }
    // Returns an entry that changes the display value, but not the real value. Use it to show a change that the real value already
    // contains.
    ChangeEntry GetFakeChangeEntry(T changeDelta, T newValue) { return {CurrencyChange<T>(changeDelta, newValue), *this}; }

    T DisplayValue() const { return _displayValue; }
    void SetDisplayValue(T value) {
        const T changeDelta = Clamp(Widen(value) - Widen(_displayValue));
        _displayValue = value;
        Notify(SignalOnCurrencyDisplayValueChange, CurrencyChange<T>(changeDelta, value));
    }
    T ApplyChangeToDisplayValue(const CurrencyChange<T>& change) { return AddDisplayValue(change.ChangeDelta); }
    T AddDisplayValue(T value) {
        SetDisplayValue(Clamp(Widen(_displayValue) + Widen(value)));
        return _displayValue;
    }
    T SubtractDisplayValue(T value) {
        SetDisplayValue(Clamp(Widen(_displayValue) - Widen(value)));
        return _displayValue;
    }
    void SyncDisplayValue(bool dispatchChangeEvent = true) override {
        if (dispatchChangeEvent)
            SetDisplayValue(Value());
        else
            _displayValue = Value();
    }

    std::shared_ptr<ACurrencyPocketSO> PocketSO() const override { return _pocketSO; }
    ICurrencyAmount::Ptr CurrencyAmount() const override { return std::make_shared<CurrencyAmountOf<T>>(Definition(), Value()); }
    ICurrencyAmount::Ptr DisplayCurrencyAmount() const override {
        return std::make_shared<CurrencyAmountOf<T>>(Definition(), _displayValue);
    }
    std::string Print() const override { return CurrencyIDOf(Definition()) + ":" + GenericCurrencyUtility::FormatNumber(Value(), false); }

    Engine::Signal<CurrencyPocket&, const CurrencyChange<T>&> SignalOnCurrencyChange, SignalOnCurrencyDisplayValueChange;
    Engine::Signal<CurrencyPocket&, const CurrencyAnimatedChange<T>&> SignalOnCurrencyAnimateChange;

protected:
    virtual ChangeEntry DispatchChange(T changeDelta) {
        const CurrencyChange<T> change(changeDelta, Value());
        Notify(SignalOnCurrencyChange, change);
        return {change, *this};
    }

private:
    friend ChangeEntry;
    template <class Change> void Notify(Engine::Signal<CurrencyPocket&, const Change&>& signal, const Change& change) {
        Engine::TryOrLog([&] { signal.Dispatch(*this, change); }, Definition());
    }
    // Ints are added and subtracted with 64 bits, so that the result cannot overflow before it is clamped.
    static auto Widen(T value) {
        if constexpr (std::same_as<T, int>)
            return static_cast<std::int64_t>(value);
        else
            return value;
    }
    static T Clamp(auto value) {
        if constexpr (std::same_as<T, int>)
            return Orvik::Utils::Operator::ToInt(value);
        else
            return value;
    }
    ChangeEntry SetClamped(auto value) { return Set(Clamp(value)); }

    std::shared_ptr<CurrencyPocketSO<T>> _pocketSO;
    T _displayValue{};  // the wallet initializes the display value with SyncDisplayValue()
};
using CurrencyPocketInt = CurrencyPocket<int>;
using CurrencyPocketDouble = CurrencyPocket<double>;

}  // namespace Pockets
}  // namespace Orvik::CurrencySystem
