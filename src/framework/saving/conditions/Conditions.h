#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/Callback.h"
#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"

// Content files define conditions in fields of the type shared_ptr<ICondition>. Remote values can contain conditions, too, as JSON.
namespace Orvik::Conditions {

class ICondition {
public:
    static void Describe(Engine::TypeBuilder<ICondition>&) {}
    virtual ~ICondition() = default;
    virtual bool Evaluate() const = 0;
};

enum class ComparisonActivationRule : int { GreaterOrEqualsTo = 0, GreaterThan = 1, EqualsTo = 2, LessOrEqualsTo = 3, LessThan = 4 };
inline std::array<Engine::EnumName, 5> EnumNames(ComparisonActivationRule) {
    return {{{"GreaterOrEqualsTo", 0}, {"GreaterThan", 1}, {"EqualsTo", 2}, {"LessOrEqualsTo", 3}, {"LessThan", 4}}};
}
// `comparison` is the result of comparing a value with the activation value: negative if the value is less, 0 if it is equal, positive if
// it is greater.
bool IsFulfilled(ComparisonActivationRule rule, int comparison);

enum class BoolActivationRule : int { IsTrue = 0, IsFalse = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(BoolActivationRule) { return {{{"IsTrue", 0}, {"IsFalse", 1}}}; }

class ABoolCondition : public ICondition {
public:
    static void Describe(Engine::TypeBuilder<ABoolCondition>& type);
    bool Evaluate() const override { return GetValue() == (activationRule == BoolActivationRule::IsTrue); }

protected:
    virtual bool GetValue() const = 0;
    BoolActivationRule activationRule = BoolActivationRule::IsTrue;
};

template <class T> class AComparingCondition : public ICondition {
public:
    static void Describe(Engine::TypeBuilder<AComparingCondition>& type) {
        type.template Name<T>("Orvik.Conditions.AComparingCondition")
            .template Base<ICondition>()
            .template Field<&AComparingCondition::activationRule>("activationRule")
            .template Json<&AComparingCondition::activationRule>("activationRule");
    }
    bool Evaluate() const override {
        T value{};
        return TryGetValue(value) && IsFulfilled(activationRule, Compare(value, ActivationValue()));
    }

protected:
    virtual T ActivationValue() const = 0;
    virtual bool TryGetValue(T& value) const = 0;  // returns false if there is no value, which makes the condition false
    ComparisonActivationRule activationRule = ComparisonActivationRule::GreaterOrEqualsTo;

private:
    static int Compare(const T& a, const T& b) {
        if constexpr (requires { a.CompareTo(&b); }) {
            return a.CompareTo(&b);
        } else {
            if (a < b) return -1;
            return b < a ? 1 : 0;
        }
    }
};

template <class T> class AConstComparingCondition : public AComparingCondition<T> {
public:
    static void Describe(Engine::TypeBuilder<AConstComparingCondition>& type) {
        type.template Name<T>("Orvik.Conditions.AConstComparingCondition")
            .template Base<AComparingCondition<T>>()
            .template Field<&AConstComparingCondition::activationVal>("activationVal")
            .template Json<&AConstComparingCondition::activationVal>("activationVal");
    }

protected:
    T ActivationValue() const override { return activationVal; }
    T activationVal{};
};

class AIntCondition : public AConstComparingCondition<int> {
public:
    static void Describe(Engine::TypeBuilder<AIntCondition>& type);
};

class AStringCondition : public ICondition {
public:
    static void Describe(Engine::TypeBuilder<AStringCondition>& type);
    bool Evaluate() const override { return GetValue() == ActivationVal; }

protected:
    virtual std::optional<std::string> GetValue() const = 0;  // returns nullopt if there is no value, which makes the condition false
    std::string ActivationVal;
};

class CompoundCondition : public ICondition {
public:
    enum class ConditionConjunction : int { All = 0, Any = 1 };
    friend std::array<Engine::EnumName, 2> EnumNames(ConditionConjunction) { return {{{"All", 0}, {"Any", 1}}}; }

    static void Describe(Engine::TypeBuilder<CompoundCondition>& type);
    bool Evaluate() const override;  // without any conditions, All returns true and Any returns false

private:
    ConditionConjunction _operator = ConditionConjunction::All;
    std::vector<std::shared_ptr<ICondition>> conditions;
};

class SharedConditionSO : public Engine::DataAsset {  // an asset with a condition, which any number of SharedConditions can use
public:
    static void Describe(Engine::TypeBuilder<SharedConditionSO>& type);
    std::shared_ptr<ICondition> Condition;
};

class SharedCondition : public ICondition {  // evaluates the condition of a SharedConditionSO
public:
    static void Describe(Engine::TypeBuilder<SharedCondition>& type);
    bool Evaluate() const override;  // logs an error and returns false if the asset or its condition is missing

private:
    Engine::Ref<SharedConditionSO> _conditionSO;
};

// Protects against conditions that refer to each other in a circle, which would overflow the stack. Create a local object of this class
// before evaluating a condition from another asset or remote value. The constructor throws if conditions are nested too deeply or evaluated
// too often.
class ConditionRecursionGuard {
public:
    ConditionRecursionGuard();
    ~ConditionRecursionGuard();
    ConditionRecursionGuard(const ConditionRecursionGuard&) = delete;
    ConditionRecursionGuard& operator=(const ConditionRecursionGuard&) = delete;
};

// A condition from a content file, to which code can add temporary conditions. All these conditions must be fulfilled. If an error occurs,
// Evaluate() logs the error and returns `defaultValue`.
class ConditionEvaluator {
public:
    using EvaluateCondition = Engine::Callback<bool()>;

    static void Describe(Engine::TypeBuilder<ConditionEvaluator>& type);
    bool Evaluate() const;
    void RegisterCondition(EvaluateCondition condition) { _temporaryConditions.push_back(std::move(condition)); }
    void UnregisterCondition(const EvaluateCondition& condition);  // a condition that was added twice must be removed twice

private:
    bool AreTemporaryConditionsFulfilled() const;  // ignores conditions whose owner was destroyed

    // The result of Evaluate() if an error occurs, or if `condition` is null and all temporary conditions are fulfilled.
    bool defaultValue = false;
    std::shared_ptr<ICondition> condition;
    std::vector<EvaluateCondition> _temporaryConditions;
};

}  // namespace Orvik::Conditions
