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

// A change of a balance that its display value does not include yet. Has no effect if the pocket no longer exists.
class IUpdateCurrencyDisplayValue {
public:
    using Ptr = std::shared_ptr<IUpdateCurrencyDisplayValue>;
    virtual ~IUpdateCurrencyDisplayValue() = default;
    virtual Pockets::ACurrencyPocket* CurrencyPocket() const = 0;
    virtual bool IsValid() const = 0;
    virtual void ApplyToDisplayValue() = 0;  // adds the change at once; a second call adds it again
    // Only dispatches a signal. The fly-in animation that receives it updates the display value.
    virtual void Animate(std::optional<Engine::Vec3> fromPosition = {}, float delay = 0) = 0;
    void Animate(const Engine::Component& from, float delay = 0);
};

// A pocket contains the balance of one currency in a wallet (wallet/Wallet.h). It has two values: the real value changes at once and is
// saved. The display value is shown in the UI and changes later, when the change is animated. Add, Subtract and Set change only the real
// value and return an entry that updates the display value:
//
//     auto entry = pocket.Add(50);   // the player can already spend the 50
//     entry.Animate(chestPosition);  // or entry.ApplyToDisplayValue()
//
// Exceptions that listeners throw are only logged: an error in a display must not interrupt a purchase after the payment.
namespace Pockets {

class ACurrencyPocketSO {  // a balance in the save file
public:
    static void Describe(Engine::TypeBuilder<ACurrencyPocketSO>& type) { type.Json<&ACurrencyPocketSO::CurrencyID>("id"); }
    virtual ~ACurrencyPocketSO() = default;
    virtual bool OverrideWith(const ACurrencyPocketSO& target) = 0;  // copies the value; returns false if the number types differ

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
    bool OverrideWith(const ACurrencyPocketSO& target) override {
        const auto* typed = dynamic_cast<const CurrencyPocketSO*>(&target);
        if (typed) Value = typed->Value;
        return typed;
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
    std::optional<Engine::Vec3> FromPosition;  // in the world
    float Delay = 0;                           // seconds
};

class ACurrencyPocket : public Engine::RefTarget {
public:
    using SaveObject = Orvik::Saving::Dirty::ISaveObjectDirty;

    virtual ~ACurrencyPocket() = default;
    Engine::Ref<Definitions::ABaseCurrencyDefinition> Definition() const { return _definition; }
    Engine::Ref<SaveObject> Saving() const { return _saveObject; }  // the wallet marks it as changed, the pocket does not
    virtual std::shared_ptr<ACurrencyPocketSO> PocketSO() const = 0;
    virtual ICurrencyAmount::Ptr CurrencyAmount() const = 0;
    virtual ICurrencyAmount::Ptr DisplayCurrencyAmount() const = 0;
    virtual IUpdateCurrencyDisplayValue::Ptr SetToZero() = 0;
    // Returns false if the number types differ.
    virtual bool CopyBalanceFrom(const ACurrencyPocketSO& other) { return PocketSO()->OverrideWith(other); }
    virtual void SyncDisplayValue(bool dispatchChangeEvent = true) = 0;
    virtual std::string Print() const = 0;  // "coins:25"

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
    CurrencyPocketChangeEntry() = default;  // invalid: nothing was changed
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
        if (_pocket) _pocket->Notify(_pocket->SignalOnCurrencyAnimateChange, CurrencyAnimatedChange<T>(_change, fromPosition, delay));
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

    // The real value. Amounts may be negative, and so may the balance. An int is clamped to its range.
    virtual T Value() const { return _pocketSO->Value; }
    ChangeEntry Add(T value) { return SetClamped(Widen(Value()) + Widen(value)); }
    ChangeEntry Subtract(T value) { return SetClamped(Widen(Value()) - Widen(value)); }
    ChangeEntry Set(T value) {
        const T old = _pocketSO->Value;
        _pocketSO->Value = value;
        return DispatchChange(Clamp(Widen(value) - Widen(old)));
    }
    IUpdateCurrencyDisplayValue::Ptr SetToZero() override { return Set(T(0)).ToPtr(); }
    // Returns the entry of a change, but leaves the real value unchanged.
    ChangeEntry GetFakeChangeEntry(T changeDelta, T newValue) { return {{changeDelta, newValue}, *this}; }

    T DisplayValue() const { return _displayValue; }
    void SetDisplayValue(T value) {
        const T old = std::exchange(_displayValue, value);
        Notify(SignalOnCurrencyDisplayValueChange, CurrencyChange<T>(Clamp(Widen(value) - Widen(old)), value));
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
    // Ints are added as 64-bit integers and then clamped, so they cannot overflow.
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
    T _displayValue{};  // set by the wallet when it adds the pocket
};
using CurrencyPocketInt = CurrencyPocket<int>;
using CurrencyPocketDouble = CurrencyPocket<double>;

}  // namespace Pockets
}  // namespace Orvik::CurrencySystem
