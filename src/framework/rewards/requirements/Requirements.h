#pragma once
#include <memory>
#include <string>

#include "framework/saving/conditions/Conditions.h"

// CheckUnlocked() unlocks a requirement if a value of the game, such as the number of runs, fulfils a condition. An unlocked requirement is
// never locked again. To add a requirement, derive from a class below and return the value from SourceValue(). For an AFloatRequirement,
// also override the two functions that return the displayed values.
//
//     class RunsRequirement : public AIntRequirement {
//         int SourceValue() const override { return SaveData::WorldProgress().RunsStartedCount(); }
//     };
namespace Orvik::Unlockables {

enum class BoolActivationRule : int { IsTrue = 0, IsFalse = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(BoolActivationRule) { return {{{"IsTrue", 0}, {"IsFalse", 1}}}; }

class IUnlockable {
public:
    virtual ~IUnlockable() = default;
    virtual bool Unlocked() const = 0;
    virtual float GetUnlockedRatio() const = 0;
    virtual bool CheckUnlocked(bool deepCheck = false) = 0;
};
class IRequirement : public virtual IUnlockable {
public:
    virtual std::shared_ptr<IRequirement> GetCopy() const = 0;
};
class INumericValueRequirement {
public:
    virtual ~INumericValueRequirement() = default;
    virtual float CurrentValue() const = 0;
    virtual float ActivationValue() const = 0;
    virtual float StartValue() const = 0;
    virtual void LoadCurrentValueAsStartValue() = 0;
};
class ISaveEnabled {
public:
    virtual ~ISaveEnabled() = default;
    virtual std::string SaveID() const = 0;
    virtual bool SaveToObject(const Engine::Value& target) = 0;
    virtual bool LoadFromObject(const Engine::Value& source) = 0;
};

namespace Requirements {
using Conditions::ComparisonActivationRule;

class ARequirement {
public:
    static void Describe(Engine::TypeBuilder<ARequirement>& type);
    virtual ~ARequirement() = default;
    bool Unlocked() const { return _unlocked; }
    // Unlocks the requirement if its condition is fulfilled. `deepCheck` has no effect here, but derived classes can use it.
    virtual bool CheckUnlocked(bool deepCheck = false);
    virtual float GetUnlockedRatio() const = 0;  // 0 to 1
    virtual std::string GetActivationDisplayValue() const = 0;
    virtual std::string GetCurrentDisplayValue() const = 0;

protected:
    virtual bool IsMet() const = 0;

private:
    bool _unlocked = false;
};

class ABoolRequirement : public ARequirement {
public:
    static void Describe(Engine::TypeBuilder<ABoolRequirement>& type);
    explicit ABoolRequirement(BoolActivationRule activationRule) : ActivationRule(activationRule) {}
    float GetUnlockedRatio() const override { return Unlocked() ? 1 : 0; }
    std::string GetActivationDisplayValue() const override { return "1"; }
    std::string GetCurrentDisplayValue() const override { return SourceValue() ? "1" : "0"; }
    virtual bool SourceValue() const = 0;

protected:
    bool IsMet() const override;

private:
    BoolActivationRule ActivationRule;
};

// The condition compares CurrentValue() with ActivationVal. CurrentValue() is the progress since the start: SourceValue() minus StartVal.
template <class T> class ANumberRequirement : public ARequirement {
public:
    static void Describe(Engine::TypeBuilder<ANumberRequirement>& type);
    virtual T SourceValue() const = 0;
    T CurrentValue() const { return SourceValue() - StartVal; }
    float GetUnlockedRatio() const override;

protected:
    ANumberRequirement(ComparisonActivationRule activationRule, T activationVal, T startVal)
        : StartVal(startVal), ActivationRule(activationRule), ActivationVal(activationVal) {}
    bool IsMet() const override;

    T StartVal;
    ComparisonActivationRule ActivationRule;
    T ActivationVal;
};
class AIntRequirement : public ANumberRequirement<int> {
public:
    static void Describe(Engine::TypeBuilder<AIntRequirement>& type) { type.Base<ANumberRequirement>(); }
    explicit AIntRequirement(ComparisonActivationRule activationRule = ComparisonActivationRule::GreaterOrEqualsTo, int activationVal = 0,
                             int startVal = 0)
        : ANumberRequirement(activationRule, activationVal, startVal) {}
    std::string GetActivationDisplayValue() const override { return std::to_string(ActivationVal); }
    std::string GetCurrentDisplayValue() const override { return std::to_string(std::min(CurrentValue(), ActivationVal)); }
};
class AFloatRequirement : public ANumberRequirement<float> {
public:
    static void Describe(Engine::TypeBuilder<AFloatRequirement>& type) { type.Base<ANumberRequirement>(); }
    explicit AFloatRequirement(ComparisonActivationRule activationRule, float activationVal = 0, float startVal = 0)
        : ANumberRequirement(activationRule, activationVal, startVal) {}
};
class ADoubleRequirement : public ANumberRequirement<double> {
public:
    static void Describe(Engine::TypeBuilder<ADoubleRequirement>& type) { type.Base<ANumberRequirement>(); }
    explicit ADoubleRequirement(ComparisonActivationRule activationRule, double activationVal = 0, double startVal = 0)
        : ANumberRequirement(activationRule, activationVal, startVal) {}
    std::string GetActivationDisplayValue() const override;
    std::string GetCurrentDisplayValue() const override;  // not capped: can show 12 if ActivationVal is 10
};

}  // namespace Requirements
}  // namespace Orvik::Unlockables
