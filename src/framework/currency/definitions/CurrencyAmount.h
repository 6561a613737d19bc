#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/TypeBuilder.h"
#include "framework/data/MathHelper.h"
#include "framework/data/Operator.h"

namespace Orvik::CurrencySystem {
namespace Definitions {
class ABaseCurrencyDefinition;
}

// An amount of one currency, as an int or a double. The operations do not change an amount, but return a new one. Adding or subtracting an
// amount with another currency or number type returns an unchanged copy.
class ICurrencyAmount {
public:
    using Ptr = std::shared_ptr<ICurrencyAmount>;
    using RoundingMode = Orvik::Utils::MathHelper::RoundingMode;

    static void Describe(Engine::TypeBuilder<ICurrencyAmount>&) {}
    virtual ~ICurrencyAmount() = default;
    virtual Engine::Ref<Definitions::ABaseCurrencyDefinition> CurrencyDefinition() const = 0;
    virtual std::string GetID() const = 0;  // the ID of the currency, or "_undef" if the amount has no currency
    virtual std::string GetFormattedValue(bool useThousandsSeparator) const = 0;
    virtual bool IsFree() const = 0;
    // TValue may be any number type or std::string. A conversion to an integer type rounds to the nearest integer: 2.5 becomes 2, and 3.5
    // becomes 4. GetValue<int>() throws an OverflowError if the result does not fit into an int.
    template <class TValue> TValue GetValue() const;
    virtual Ptr Add(const ICurrencyAmount& amount) const = 0;
    virtual Ptr Subtract(const ICurrencyAmount& amount) const = 0;
    template <class TScalar> Ptr Multiply(TScalar scalar) const;
    template <class TScalar> Ptr Multiply(TScalar scalar, RoundingMode roundingMode) const;
    virtual Ptr Copy() const = 0;
    // Returns -1, 0 or 1. Compares the values, even if the currencies differ. Returns -1 if one amount is an int and the other a double.
    virtual int CompareTo(const ICurrencyAmount& amount) const = 0;
};

std::string CurrencyIDOf(const Engine::Ref<Definitions::ABaseCurrencyDefinition>& definition);

struct GenericCurrencyUtility {
    // With thousands separators, the result is "1,234.5", or "1.234,5" in languages with a decimal comma. Without separators, the result is
    // "1234.5".
    static std::string FormatNumber(int amount, bool useThousandsSeparator);
    static std::string FormatNumber(float amount, bool useThousandsSeparator);
    static std::string FormatNumber(double amount, bool useThousandsSeparator);

    // If an int is multiplied by a float or double, the product is rounded to the nearest int: 2.5 becomes 2, and 3.5 becomes 4. If this
    // product does not fit into an int, the function throws an OverflowError. The product of two ints wraps around instead.
    template <class T, class TScalar> static T Multiply(T value, TScalar scalar) {
        if constexpr (std::same_as<T, double>)
            return value * scalar;
        else if constexpr (std::same_as<TScalar, int>)
            return Orvik::Utils::Operator::Multiply(value, scalar);
        else
            return Orvik::Utils::MathHelper::RoundToInt(static_cast<double>(static_cast<TScalar>(value) * scalar),
                                                        ICurrencyAmount::RoundingMode::Nearest);
    }
    template <class T, class TScalar> static T Multiply(T value, TScalar scalar, ICurrencyAmount::RoundingMode roundingMode) {
        if constexpr (std::same_as<T, double>)
            return Orvik::Utils::MathHelper::Round(value * static_cast<double>(scalar), roundingMode);
        else if constexpr (std::same_as<TScalar, int>)
            // A float has only 24 bits of precision, so the last digits of products above 16,777,216 may change.
            return Orvik::Utils::MathHelper::RoundToInt(static_cast<float>(Multiply(value, scalar)), roundingMode);
        else
            return Orvik::Utils::MathHelper::RoundToInt(static_cast<TScalar>(value) * scalar, roundingMode);
    }
};

template <class TAmount, class T> class CurrencyAmount : public virtual ICurrencyAmount {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmount>& type) {
        type.template Name<T>("Orvik.CurrencySystem.CurrencyAmount")
            .template Base<ICurrencyAmount>()
            .template Field<&CurrencyAmount::_currencyDefinition>("_currencyDefinition")
            .template Field<&CurrencyAmount::_value>("_value")
            .template Json<&CurrencyAmount::_currencyDefinition>("UID")
            .template Json<&CurrencyAmount::_value>("V");
    }

    Engine::Ref<Definitions::ABaseCurrencyDefinition> CurrencyDefinition() const override { return _currencyDefinition; }
    std::string GetID() const override { return CurrencyIDOf(_currencyDefinition); }
    std::string GetFormattedValue(bool useThousandsSeparator) const override {
        return GenericCurrencyUtility::FormatNumber(_value, useThousandsSeparator);
    }
    bool IsDefined() const {  // a currency with the ID "_undefInt" stands for "no currency"
        return _currencyDefinition && GetID() != "_undefInt";
    }
    bool IsFree() const override { return Orvik::Utils::Operator::Equals(_value, T(0)); }
    T Value() const { return _value; }

    TAmount Add(const CurrencyAmount& amount) const {
        return CopyWithValue(IsSameCurrency(amount) ? Orvik::Utils::Operator::Add(_value, amount._value) : _value);
    }
    TAmount Add(T addValue) const { return CopyWithValue(Orvik::Utils::Operator::Add(_value, addValue)); }
    Ptr Add(const ICurrencyAmount& amount) const override {
        const auto* sameTypeAmount = dynamic_cast<const CurrencyAmount*>(&amount);
        return sameTypeAmount ? ToPtr(Add(*sameTypeAmount)) : Copy();
    }
    TAmount Subtract(const CurrencyAmount& amount) const {
        return CopyWithValue(IsSameCurrency(amount) ? Orvik::Utils::Operator::Subtract(_value, amount._value) : _value);
    }
    TAmount Subtract(T subValue) const { return CopyWithValue(Orvik::Utils::Operator::Subtract(_value, subValue)); }
    Ptr Subtract(const ICurrencyAmount& amount) const override {
        const auto* sameTypeAmount = dynamic_cast<const CurrencyAmount*>(&amount);
        return sameTypeAmount ? ToPtr(Subtract(*sameTypeAmount)) : Copy();
    }
    template <class TScalar> TAmount Multiply(TScalar scalar) const {
        return CopyWithValue(GenericCurrencyUtility::Multiply(_value, scalar));
    }
    template <class TScalar> TAmount Multiply(TScalar scalar, RoundingMode roundingMode) const {
        return CopyWithValue(GenericCurrencyUtility::Multiply(_value, scalar, roundingMode));
    }
    Ptr Copy() const override { return ToPtr(CopyWithValue(_value)); }
    TAmount CopyWithValue(T newValue) const { return TAmount(_currencyDefinition, newValue); }
    int CompareTo(const CurrencyAmount& other) const {  // amounts of different currencies, or without a currency, count as equal
        if (!_currencyDefinition || !IsSameCurrency(other)) return 0;
        return Orvik::Utils::Operator::CompareTo(_value, other._value);
    }
    int CompareTo(const ICurrencyAmount& amount) const override {
        const auto* sameTypeAmount = dynamic_cast<const CurrencyAmount*>(&amount);
        return sameTypeAmount ? Orvik::Utils::Operator::CompareTo(_value, sameTypeAmount->_value) : -1;
    }

protected:
    CurrencyAmount() = default;
    CurrencyAmount(Engine::Ref<Definitions::ABaseCurrencyDefinition> currency, T value) : _currencyDefinition(currency), _value(value) {}

private:
    static Ptr ToPtr(TAmount amount) { return std::make_shared<TAmount>(std::move(amount)); }
    bool IsSameCurrency(const CurrencyAmount& other) const { return _currencyDefinition == other._currencyDefinition; }

    Engine::Ref<Definitions::ABaseCurrencyDefinition> _currencyDefinition;
    T _value{};
};

class CurrencyAmountInt : public CurrencyAmount<CurrencyAmountInt, int> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmountInt>& type);
    CurrencyAmountInt() = default;
    CurrencyAmountInt(Engine::Ref<Definitions::ABaseCurrencyDefinition> currency, int value) : CurrencyAmount(currency, value) {}
    CurrencyAmountInt(std::string_view uniqueID, int value);  // CurrencyDefinition() is null if the currency is a CurrencyDefinitionDouble
    std::string ToCustomString() const;                       // for example "coins:25"
};

class CurrencyAmountDouble : public CurrencyAmount<CurrencyAmountDouble, double> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmountDouble>& type);
    CurrencyAmountDouble() = default;
    CurrencyAmountDouble(Engine::Ref<Definitions::ABaseCurrencyDefinition> currency, double value) : CurrencyAmount(currency, value) {}
    // CurrencyDefinition() is null if the currency is a CurrencyDefinitionInt.
    CurrencyAmountDouble(std::string_view uniqueID, double value);
};

template <class T> using CurrencyAmountOf = std::conditional_t<std::same_as<T, int>, CurrencyAmountInt, CurrencyAmountDouble>;

// Calls `operation` with the amount as a CurrencyAmountInt or a CurrencyAmountDouble, depending on its real type.
template <class Operation> auto VisitAmount(const ICurrencyAmount& amount, Operation operation) {
    const auto* intAmount = dynamic_cast<const CurrencyAmountInt*>(&amount);
    if (intAmount) return operation(*intAmount);
    return operation(dynamic_cast<const CurrencyAmountDouble&>(amount));
}
template <class TValue> TValue ICurrencyAmount::GetValue() const {
    return VisitAmount(*this, [](const auto& amount) -> TValue {
        if constexpr (std::same_as<TValue, std::string>)
            return GenericCurrencyUtility::FormatNumber(amount.Value(), false);
        else if constexpr (std::same_as<TValue, int>)
            return Orvik::Utils::MathHelper::RoundToInt(static_cast<double>(amount.Value()), RoundingMode::Nearest);
        else if constexpr (std::integral<TValue>)
            return static_cast<TValue>(Orvik::Utils::MathHelper::Round(static_cast<double>(amount.Value()), RoundingMode::Nearest));
        else
            return static_cast<TValue>(amount.Value());
    });
}
template <class TScalar> ICurrencyAmount::Ptr ICurrencyAmount::Multiply(TScalar scalar) const {
    return VisitAmount(*this, [&](const auto& amount) { return amount.Multiply(scalar).Copy(); });
}
template <class TScalar> ICurrencyAmount::Ptr ICurrencyAmount::Multiply(TScalar scalar, RoundingMode roundingMode) const {
    return VisitAmount(*this, [&](const auto& amount) { return amount.Multiply(scalar, roundingMode).Copy(); });
}

}  // namespace Orvik::CurrencySystem
