#pragma once
#include "framework/data/Fixed64.h"
#include "framework/data/PriorityList.h"

// Operations that change a number, such as "add 5". A PriorityList sorts modifiers by ItemPriority().
namespace Orvik::Modifiers {

template <class T> class IModifier : public Utils::AIntPriorityItem<IModifier<T>>, public virtual Engine::AnyObject {
public:
    static void Describe(Engine::TypeBuilder<IModifier>& type) { type.template Name<T>("Orvik.Modifiers.IModifier"); }
    virtual T ApplyModification(T currentValue) const = 0;
    using Utils::AIntPriorityItem<IModifier<T>>::CompareTo;
    virtual int CompareTo(const Engine::AnyObject& object) const {
        const auto* other = dynamic_cast<const IModifier*>(&object);
        return other ? CompareTo(*other) : 0;
    }
};
using IFloatModifier = IModifier<float>;
using IFixed64Modifier = IModifier<DataStructures::Fixed64>;

template <class T> class AModifier : public IModifier<T> {
public:
    static void Describe(Engine::TypeBuilder<AModifier>& type) {
        type.template Name<T>("Orvik.Modifiers.AModifier")
            .template Base<IModifier<T>>()
            .template Field<&AModifier::_itemPriority>("ItemPriority");
    }
    int ItemPriority() const override { return _itemPriority; }
    virtual void SetItemPriority(int priority) { _itemPriority = priority; }

private:
    int _itemPriority = 0;
};

template <class T> class ArithmeticModifier : public AModifier<T> {  // throws when it is applied while Modification is None
public:
    enum class ModificationType : int { None = 0, Addition = 1, Subtraction = 2, Multiplication = 3, Division = 4 };
    friend std::array<Engine::EnumName, 5> EnumNames(ModificationType) {
        return {{{"None", 0}, {"Addition", 1}, {"Subtraction", 2}, {"Multiplication", 3}, {"Division", 4}}};
    }
    static void Describe(Engine::TypeBuilder<ArithmeticModifier>& type) {
        type.template Name<T>("Orvik.Modifiers.ArithmeticModifier")
            .template Base<AModifier<T>>()
            .template Field<&ArithmeticModifier::Modification>("Modification")
            .template Field<&ArithmeticModifier::Value>("Value");
    }
    T ApplyModification(T currentValue) const override {
        switch (Modification) {
            case ModificationType::Addition:
                return currentValue + Value;
            case ModificationType::Subtraction:
                return currentValue - Value;
            case ModificationType::Multiplication:
                return currentValue * Value;
            case ModificationType::Division:
                return currentValue / Value;
            default:
                throw Engine::ArgumentRangeError("Modification", static_cast<int>(Modification));
        }
    }

    ModificationType Modification = ModificationType::None;
    T Value{};
};

class FloatModifier : public ArithmeticModifier<float> {
public:
    static void Describe(Engine::TypeBuilder<FloatModifier>& type) { type.Base<ArithmeticModifier>(); }
};
class Fixed64Modifier : public ArithmeticModifier<DataStructures::Fixed64> {
public:
    static void Describe(Engine::TypeBuilder<Fixed64Modifier>& type) { type.Base<ArithmeticModifier>(); }
};

}  // namespace Orvik::Modifiers
