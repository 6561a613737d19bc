#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Guarded.h"
#include "engine/core/MathTypes.h"
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/saving/SaveObject.h"

namespace Orvik::CurrencySystem {
namespace Pockets {
class ACurrencyPocket;
}

// A change that was made silently and that the screens still have to show. When its pocket is gone it does nothing.
class IUpdateCurrencyDisplayValue {
public:
    using Ptr = std::shared_ptr<IUpdateCurrencyDisplayValue>;
    virtual ~IUpdateCurrencyDisplayValue() = default;
    virtual Pockets::ACurrencyPocket* CurrencyPocket() const = 0;
    virtual bool IsValid() const = 0;
    virtual void ApplyToDisplayValue() = 0;                                                    // at once; twice counts twice
    virtual void Animate(std::optional<Engine::Vec3> fromPosition = {}, float delay = 0) = 0;  // whoever flies it in raises the value
    void Animate(const Engine::Component& from, float delay = 0);
};

// A pocket holds the balance of one currency in a wallet (wallet/Wallet.h), twice: the real value changes at once and is saved, the
// display value is what screens show and follows when the player has seen the change. A silent change answers an entry to show later:
//
//     auto entry = pocket.Add(50);  // saved and spendable
//     entry.Animate(chestPosition);  // or entry.ApplyToDisplayValue()
//
// What a listener throws is logged here: an error in some display must not part a price from its goods.
namespace Pockets {

class ACurrencyPocketSO {  // a balance in the save file
public:
    static void Describe(Engine::TypeBuilder<ACurrencyPocketSO>& type) { type.Json<&ACurrencyPocketSO::CurrencyID>("id"); }
    virtual ~ACurrencyPocketSO() = default;
    virtual bool OverrideWith(const ACurrencyPocketSO& target) = 0;  // takes the value; false: one of the other number type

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
    virtual int GetCompareToZero() const = 0;  // below zero for a loss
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

class ACurrencyPocket : public Engine::Living {
public:
    using SaveObject = Orvik::Saving::Dirty::ISaveObjectDirty;

    virtual ~ACurrencyPocket() = default;
    Engine::Ref<Definitions::ABaseCurrencyDefinition> Definition() const { return _definition; }
    Engine::Ref<SaveObject> Saving() const { return _saveObject; }  // the wallet marks it, not the pocket
    virtual std::shared_ptr<ACurrencyPocketSO> PocketSO() const = 0;
    virtual ICurrencyAmount::Ptr CurrencyAmount() const = 0;
    virtual ICurrencyAmount::Ptr DisplayCurrencyAmount() const = 0;
    virtual IUpdateCurrencyDisplayValue::Ptr SetToZero() = 0;
    virtual bool TakeOver(const ACurrencyPocketSO& other) { return PocketSO()->OverrideWith(other); }  // the balance that it was before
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
        if (_pocket) _pocket->Tell(_pocket->SignalOnCurrencyAnimateChange, CurrencyAnimatedChange<T>(_change, fromPosition, delay));
    }
    Ptr Share() const { return std::make_shared<CurrencyPocketChangeEntry>(*this); }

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

    // The real value. No sign and no balance is tested; a whole number stops at its limits.
    virtual T Value() const { return _pocketSO->Value; }
    ChangeEntry Add(T value) { return SetWide(Wide(Value()) + Wide(value)); }
    ChangeEntry Subtract(T value) { return SetWide(Wide(Value()) - Wide(value)); }
    ChangeEntry Set(T value) {
        const T old = _pocketSO->Value;
        _pocketSO->Value = value;
        return DispatchChange(Limited(Wide(value) - Wide(old)));
    }
    IUpdateCurrencyDisplayValue::Ptr SetToZero() override { return Set(T(0)).Share(); }
    ChangeEntry GetFakeChangeEntry(T changeDelta, T newValue) { return {{changeDelta, newValue}, *this}; }  // as if it had changed

    T DisplayValue() const { return _displayValue; }
    void SetDisplayValue(T value) {
        const T old = std::exchange(_displayValue, value);
        Tell(SignalOnCurrencyDisplayValueChange, CurrencyChange<T>(Limited(Wide(value) - Wide(old)), value));
    }
    T ApplyChangeToDisplayValue(const CurrencyChange<T>& change) { return AddDisplayValue(change.ChangeDelta); }
    T AddDisplayValue(T value) {
        SetDisplayValue(Limited(Wide(_displayValue) + Wide(value)));
        return _displayValue;
    }
    T SubtractDisplayValue(T value) {
        SetDisplayValue(Limited(Wide(_displayValue) - Wide(value)));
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
        Tell(SignalOnCurrencyChange, change);
        return {change, *this};
    }

private:
    friend ChangeEntry;
    template <class Change> void Tell(Engine::Signal<CurrencyPocket&, const Change&>& signal, const Change& change) {
        Engine::Guarded([&] { signal.Dispatch(*this, change); }, Definition());
    }
    static auto Wide(T value) {
        if constexpr (std::same_as<T, int>)
            return static_cast<std::int64_t>(value);
        else
            return value;
    }
    static T Limited(auto value) {
        if constexpr (std::same_as<T, int>)
            return Orvik::Utils::Operator::ToInt(value);
        else
            return value;
    }
    ChangeEntry SetWide(auto value) { return Set(Limited(value)); }

    std::shared_ptr<CurrencyPocketSO<T>> _pocketSO;
    T _displayValue{};  // the wallet brings it up
};
using CurrencyPocketInt = CurrencyPocket<int>;
using CurrencyPocketDouble = CurrencyPocket<double>;

}  // namespace Pockets
}  // namespace Orvik::CurrencySystem
