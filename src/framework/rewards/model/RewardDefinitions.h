#pragma once
#include <deque>

#include "framework/rewards/model/Reward.h"

namespace Orvik::Rewards {

enum class RandomMode : int {
    WithoutRandom = 0,    // always given
    PercentChance = 1,    // the probability is in percent
    ZeroToOneChance = 2,  // the probability is from 0 to 1
    WeightedChance = 3,   // the probability is a weight: a multi reward gives one of its weighted rewards; never given on its own
};
inline std::array<Engine::EnumName, 4> EnumNames(RandomMode) {
    return {{{"WithoutRandom", 0}, {"PercentChance", 1}, {"ZeroToOneChance", 2}, {"WeightedChance", 3}}};
}
// Normal_60 is a normal distribution with 60 % of its values between Min and Max; values outside are drawn again.
enum class RandomAmountMode : int {
    One = 0,     // always 1
    Linear = 1,  // every amount from Min to Max is equally likely
    Normal_60 = 2,
    Normal_80 = 3,
    Normal_90 = 4,
    Normal_95 = 5,
    Normal_98 = 6,
    Normal_99 = 7,
    Normal_998 = 8,
    Normal_999 = 9,
};
inline std::array<Engine::EnumName, 10> EnumNames(RandomAmountMode) {
    return {{{"One", 0},
             {"Linear", 1},
             {"Normal_60", 2},
             {"Normal_80", 3},
             {"Normal_90", 4},
             {"Normal_95", 5},
             {"Normal_98", 6},
             {"Normal_99", 7},
             {"Normal_998", 8},
             {"Normal_999", 9}}};
}

namespace Interface {
class IRewardDefinition {
public:
    using Ptr = std::shared_ptr<IRewardDefinition>;
    static void Describe(Engine::TypeBuilder<IRewardDefinition>&) {}
    virtual ~IRewardDefinition() = default;
    // If chance decides that no reward is given, CreateReward returns an EmptyRewardInstance and TryCreateReward returns null. With
    // noConditionalCheck, the reward is given regardless of its probability.
    virtual IRewardInstance::Ptr CreateReward(bool noConditionalCheck = false) = 0;
    virtual IRewardInstance::Ptr TryCreateReward() = 0;
};
class IRandomRewardDefinition : public virtual IRewardDefinition {
public:
    virtual Rewards::RandomMode RandomMode() const = 0;
    virtual void SetRandomMode(Rewards::RandomMode randomMode) = 0;
    virtual float Probability() const = 0;
    virtual void SetProbability(float probability) = 0;
};
}  // namespace Interface
using Interface::IRewardDefinition;

class ARewardDefinition : public virtual IRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<ARewardDefinition>& type) { type.Base<IRewardDefinition>(); }
    IRewardInstance::Ptr CreateReward(bool noConditionalCheck = false) override;
    IRewardInstance::Ptr TryCreateReward() override { return ShouldPass() ? GetRewardInstance() : nullptr; }

protected:
    virtual bool ShouldPass() { return true; }
    virtual IRewardInstance::Ptr GetRewardInstance() = 0;  // may return null
};

class ARandomRewardDefinition : public ARewardDefinition, public virtual Interface::IRandomRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<ARandomRewardDefinition>& type);
    Rewards::RandomMode RandomMode() const override { return _randomMode; }
    void SetRandomMode(Rewards::RandomMode randomMode) override { _randomMode = randomMode; }
    float Probability() const override { return _probability; }
    void SetProbability(float probability) override { _probability = probability; }

protected:
    bool ShouldPass() override;

private:
    Rewards::RandomMode _randomMode = Rewards::RandomMode::WithoutRandom;
    float _probability = 1;
};

class ABaseRandomAmountRewardDefinition : public ARandomRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseRandomAmountRewardDefinition>& type);
    Rewards::RandomAmountMode RandomAmountMode = Rewards::RandomAmountMode::One;
    int Min = 1, Max = 1;

protected:
    virtual int GetAmount();
};
class ARandomAmountRewardDefinition : public ABaseRandomAmountRewardDefinition {  // draws GetAmount() rewards
public:
    static void Describe(Engine::TypeBuilder<ARandomAmountRewardDefinition>& type) { type.Base<ABaseRandomAmountRewardDefinition>(); }

protected:
    IRewardInstance::Ptr GetRewardInstance() override;
    virtual IRewardInstance::Ptr GetSingleRewardInstance() = 0;
};

// Each draw gives all rewards whose own chance succeeds, and exactly one of the weighted ones (RandomMode::WeightedChance).
class MultiRewardDefinition : public ARandomAmountRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardDefinition>& type);
    MultiRewardDefinition() = default;
    explicit MultiRewardDefinition(std::vector<Ptr> definitions) : RewardDefinitions(std::move(definitions)) {}
    std::vector<Ptr> RewardDefinitions;

protected:
    IRewardInstance::Ptr GetSingleRewardInstance() override;
    virtual std::shared_ptr<MultiRewardInstance> GetNewMultiRewardInstance() { return std::make_shared<MultiRewardInstance>(); }
};

struct RewardDefinitionUtils {
    using MultiRewardInstanceFactory = std::shared_ptr<MultiRewardInstance> (*)();
    static std::shared_ptr<MultiRewardInstance> DefaultMultiRewardInstanceFactory() { return std::make_shared<MultiRewardInstance>(); }
    // Returns the reward itself for a single definition, a multi reward for several, and null for an empty list.
    static IRewardInstance::Ptr ToRewardInstance(const std::vector<IRewardDefinition::Ptr>& definitions,
                                                 bool returnNullIfNoneGenerated = false,
                                                 MultiRewardInstanceFactory factory = DefaultMultiRewardInstanceFactory);
    static std::vector<IRewardInstance::Ptr> ToRewardInstanceList(const std::vector<IRewardDefinition::Ptr>& definitions);
    // Returns all definitions of class T, `root` itself and those inside it, in breadth-first order.
    template <class T> static std::vector<T*> RewardDefinitionType(IRewardDefinition& root, int maxDepth = 1 << 30) {
        std::vector<T*> found;
        std::deque<std::pair<IRewardDefinition*, int>> queue{{&root, 0}};
        for (; !queue.empty(); queue.pop_front()) {
            const auto [definition, depth] = queue.front();
            if (auto* typed = dynamic_cast<T*>(definition)) found.push_back(typed);
            if (auto* multi = dynamic_cast<MultiRewardDefinition*>(definition); multi && depth < maxDepth)
                for (const auto& child : multi->RewardDefinitions)
                    if (child) queue.emplace_back(child.get(), depth + 1);
        }
        return found;
    }
};

}  // namespace Orvik::Rewards
