#include "framework/saving/conditions/Conditions.h"

#include <algorithm>

#include "engine/core/Log.h"

using namespace Engine;

namespace Orvik::Conditions {

bool IsFulfilled(ComparisonActivationRule rule, int comparison) {
    switch (rule) {
        case ComparisonActivationRule::GreaterOrEqualsTo:
            return comparison >= 0;
        case ComparisonActivationRule::GreaterThan:
            return comparison > 0;
        case ComparisonActivationRule::EqualsTo:
            return comparison == 0;
        case ComparisonActivationRule::LessOrEqualsTo:
            return comparison <= 0;
        case ComparisonActivationRule::LessThan:
            return comparison < 0;
    }
    throw ArgumentRangeError("activationRule", static_cast<int>(rule));
}

void ABoolCondition::Describe(TypeBuilder<ABoolCondition>& type) {
    type.Base<ICondition>()
        .Field<&ABoolCondition::activationRule>("activationRule")
        .Json<&ABoolCondition::activationRule>("activationRule");
}
void AIntCondition::Describe(TypeBuilder<AIntCondition>& type) { type.Base<AConstComparingCondition<int>>(); }
void AStringCondition::Describe(TypeBuilder<AStringCondition>& type) {
    type.Base<ICondition>()
        .Field<&AStringCondition::ActivationVal>("ActivationVal")
        .Json<&AStringCondition::ActivationVal>("ActivationVal");
}

void CompoundCondition::Describe(TypeBuilder<CompoundCondition>& type) {
    type.Base<ICondition>()
        .JsonName("CompoundCondition")
        .Field<&CompoundCondition::_operator>("operator")
        .Field<&CompoundCondition::conditions>("conditions")
        .Json<&CompoundCondition::_operator>("operator")
        .Json<&CompoundCondition::conditions>("conditions");
}
bool CompoundCondition::Evaluate() const {
    const auto isFulfilled = [](const std::shared_ptr<ICondition>& condition) {
        if (!condition) throw NullReferenceError("a compound condition has an empty entry");
        return condition->Evaluate();
    };
    if (_operator == ConditionConjunction::All) return std::all_of(conditions.begin(), conditions.end(), isFulfilled);
    if (_operator == ConditionConjunction::Any) return std::any_of(conditions.begin(), conditions.end(), isFulfilled);
    return true;  // unknown operator: conditions from a remote configuration may contain any number
}

void SharedConditionSO::Describe(TypeBuilder<SharedConditionSO>& type) {
    type.Base<DataAsset>().Field<&SharedConditionSO::Condition>("Condition");
}
void SharedCondition::Describe(TypeBuilder<SharedCondition>& type) {
    type.Base<ICondition>().Field<&SharedCondition::_conditionSO>("_conditionSO");
}
bool SharedCondition::Evaluate() const {
    if (!_conditionSO || !_conditionSO->Condition) {
        Log::Error("Condition missing!");
        return false;
    }
    const ConditionRecursionGuard guard;
    return _conditionSO->Condition->Evaluate();
}

namespace {
// A condition can refer to itself through other conditions. These limits stop such a circle, and conditions that would take too long.
constexpr int MaxDepth = 32, MaxEvaluations = 1000;
thread_local int currentDepth = 0, evaluationCount = 0;
}  // namespace

ConditionRecursionGuard::ConditionRecursionGuard() {
    if (currentDepth == 0) evaluationCount = 0;
    ++evaluationCount;
    if (currentDepth == MaxDepth || evaluationCount > MaxEvaluations) throw InvalidOperationError("a condition leads back to itself");
    ++currentDepth;
}
ConditionRecursionGuard::~ConditionRecursionGuard() { --currentDepth; }

void ConditionEvaluator::Describe(TypeBuilder<ConditionEvaluator>& type) {
    type.Field<&ConditionEvaluator::defaultValue>("defaultValue").Field<&ConditionEvaluator::condition>("condition");
}
void ConditionEvaluator::UnregisterCondition(const EvaluateCondition& condition) {
    const auto found = std::find(_temporaryConditions.begin(), _temporaryConditions.end(), condition);
    if (found != _temporaryConditions.end()) _temporaryConditions.erase(found);
}
bool ConditionEvaluator::AreTemporaryConditionsFulfilled() const {
    const std::vector<EvaluateCondition> conditions = _temporaryConditions;  // a copy, because a condition may change the list
    for (const EvaluateCondition& isFulfilled : conditions) {
        const bool isOwnerAlive = isFulfilled.IsLive();
        if (isOwnerAlive && !isFulfilled()) return false;
    }
    return true;
}
bool ConditionEvaluator::Evaluate() const {
    try {
        if (!AreTemporaryConditionsFulfilled()) return false;
        return condition ? condition->Evaluate() : defaultValue;
    } catch (const std::exception& error) {
        Log::Error("Evaluation of condition failed, returning default value!");
        Log::Exception(error);
        return defaultValue;
    }
}

}  // namespace Orvik::Conditions
