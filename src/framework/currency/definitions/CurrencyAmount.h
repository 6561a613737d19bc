#pragma once
#include <string>
#include <string_view>

#include "engine/core/Type.h"
#include "framework/data/Operator.h"

namespace Orvik::CurrencySystem {
namespace Definitions {
class ABaseCurrencyDefinition;
}

// So much of one currency. An amount never changes: operations answer new ones. Amounts of two currencies are never added up, the
// first one comes back as it was.
class ICurrencyAmount {
public:
    virtual ~ICurrencyAmount() = default;
    virtual Engine::Ref<Definitions::ABaseCurrencyDefinition> CurrencyDefinition() const = 0;
    virtual std::string GetID() const = 0;  // "_undef" without a currency
    virtual bool IsFree() const = 0;
};

std::string CurrencyIDOf(const Engine::Ref<Definitions::ABaseCurrencyDefinition>& definition);

template <class TAmount, class T> class CurrencyAmount : public virtual ICurrencyAmount {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmount>& type) {
        type.template Name<T>("Orvik.CurrencySystem.CurrencyAmount")
            .template Field<&CurrencyAmount::_currencyDefinition>("_currencyDefinition")
            .template Field<&CurrencyAmount::_value>("_value")
            .template Json<&CurrencyAmount::_currencyDefinition>("UID")
            .template Json<&CurrencyAmount::_value>("V");
    }

    Engine::Ref<Definitions::ABaseCurrencyDefinition> CurrencyDefinition() const override { return _currencyDefinition; }
    std::string GetID() const override { return CurrencyIDOf(_currencyDefinition); }
    bool IsDefined() const { return _currencyDefinition && GetID() != "_undefInt"; }  // the id of a placeholder for no currency
    bool IsFree() const override { return Utils::Operator::Equals(_value, T(0)); }
    T Value() const { return _value; }

    TAmount Add(const CurrencyAmount& amount) const {
        return CopyWithValue(IsSameCurrency(amount) ? Utils::Operator::Add(_value, amount._value) : _value);
    }
    TAmount Add(T addValue) const { return CopyWithValue(Utils::Operator::Add(_value, addValue)); }
    TAmount Subtract(const CurrencyAmount& amount) const {
        return CopyWithValue(IsSameCurrency(amount) ? Utils::Operator::Subtract(_value, amount._value) : _value);
    }
    TAmount Subtract(T subValue) const { return CopyWithValue(Utils::Operator::Subtract(_value, subValue)); }
    TAmount CopyWithValue(T newValue) const { return TAmount(_currencyDefinition, newValue); }
    int CompareTo(const CurrencyAmount& other) const {  // 0 for another currency
        return _currencyDefinition && IsSameCurrency(other) ? Utils::Operator::CompareTo(_value, other._value) : 0;
    }

protected:
    CurrencyAmount() = default;
    CurrencyAmount(Engine::Ref<Definitions::ABaseCurrencyDefinition> currency, T value) : _currencyDefinition(currency), _value(value) {}

private:
    bool IsSameCurrency(const CurrencyAmount& other) const { return _currencyDefinition == other._currencyDefinition; }

    Engine::Ref<Definitions::ABaseCurrencyDefinition> _currencyDefinition;
    T _value{};
};

class CurrencyAmountInt : public CurrencyAmount<CurrencyAmountInt, int> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmountInt>& type);
    CurrencyAmountInt() = default;
    CurrencyAmountInt(Engine::Ref<Definitions::ABaseCurrencyDefinition> currency, int value) : CurrencyAmount(currency, value) {}
    CurrencyAmountInt(std::string_view uniqueID, int value);  // no currency when the id is one of the other number type
};

class CurrencyAmountDouble : public CurrencyAmount<CurrencyAmountDouble, double> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmountDouble>& type);
    CurrencyAmountDouble() = default;
    CurrencyAmountDouble(Engine::Ref<Definitions::ABaseCurrencyDefinition> currency, double value) : CurrencyAmount(currency, value) {}
    CurrencyAmountDouble(std::string_view uniqueID, double value);
};

}  // namespace Orvik::CurrencySystem
