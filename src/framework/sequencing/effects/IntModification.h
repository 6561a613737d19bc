#pragma once
#include <memory>

#include "engine/core/TypeBuilder.h"
#include "framework/data/MathHelper.h"

// Operations by which effects change an integer.
namespace Orvik::EffectSystem::IntModification {

class AIntModification {
public:
    using Ptr = std::shared_ptr<AIntModification>;
    static void Describe(Engine::TypeBuilder<AIntModification>&) {}
    virtual ~AIntModification() = default;
    virtual int ApplyToValue(int toValue) const = 0;    // returns the changed value
    virtual int GetValueDiff(int baseValue) const = 0;  // returns the change, for example 5 for "add 5"
    virtual Ptr GetCopy() const = 0;
};
class IntModificationAdd : public AIntModification {
public:
    static void Describe(Engine::TypeBuilder<IntModificationAdd>& type);
    IntModificationAdd() = default;
    explicit IntModificationAdd(int value) : Value(value) {}
    int ApplyToValue(int toValue) const override;
    int GetValueDiff(int) const override { return Value; }
    Ptr GetCopy() const override { return std::make_shared<IntModificationAdd>(*this); }
    int Value = 0;
};
class IntModificationMultiply : public AIntModification {
public:
    static void Describe(Engine::TypeBuilder<IntModificationMultiply>& type);
    IntModificationMultiply() = default;
    explicit IntModificationMultiply(float value) : Value(value) {}
    int ApplyToValue(int toValue) const override;    // the result is always rounded toward zero
    int GetValueDiff(int baseValue) const override;  // the result is rounded with RoundingMode
    Ptr GetCopy() const override { return std::make_shared<IntModificationMultiply>(*this); }
    float Value = 0;
    Utils::MathHelper::RoundingMode RoundingMode = Utils::MathHelper::RoundingMode::Floor;
};

}  // namespace Orvik::EffectSystem::IntModification
