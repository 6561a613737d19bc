#pragma once
#include <deque>

#include "framework/rewards/model/Reward.h"

namespace Orvik::Rewards {

// Decides whether a reward is given, and what Probability() means.
enum class RandomMode : int {
    WithoutRandom = 0,    // not random; the probability is ignored
    PercentChance = 1,    // the probability is a percentage from 0 to 100
    ZeroToOneChance = 2,  // the probability ranges from 0 to 1
    // The probability is a weight: a multi reward gives one of its weighted rewards. Outside a multi reward, only CreateReward(true)
    // gives such a reward.
    WeightedChance = 3,
};
inline std::array<Engine::EnumName, 4> EnumNames(RandomMode) {
    return {{{"WithoutRandom", 0}, {"PercentChance", 1}, {"ZeroToOneChance", 2}, {"WeightedChance", 3}}};
}
// Decides how a random amount is drawn.
enum class RandomAmountMode : int {
    One = 0,     // always 1
    Linear = 1,  // every amount from Min to Max is equally likely
    // Normal distributions: amounts near the middle of Min and Max are the most likely, especially in the modes with high numbers. The
    // number is the percentage of the distribution that lies between Min and Max (99.8 % for Normal_998). Values outside are drawn again.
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
    // Some rewards are only given with a certain probability. If the reward is not given this time, TryCreateReward() returns null, and
    // CreateReward() returns an empty reward. `noConditionalCheck` skips this random decision.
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
    IRewardInstance::Ptr CreateReward(bool noConditionalCheck = false) override;  // noConditionalCheck skips ShouldPass()
    IRewardInstance::Ptr TryCreateReward() override { return ShouldPass() ? GetRewardInstance() : nullptr; }

protected:
    virtual bool ShouldPass() { return true; }             // returns false if the reward is not given this time
    virtual IRewardInstance::Ptr GetRewardInstance() = 0;  // creates the reward; may return null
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
// Can give several rewards: GetAmount() decides how many times GetSingleRewardInstance() is called.
class ARandomAmountRewardDefinition : public ABaseRandomAmountRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<ARandomAmountRewardDefinition>& type) { type.Base<ABaseRandomAmountRewardDefinition>(); }

protected:
    IRewardInstance::Ptr GetRewardInstance() override;
    virtual IRewardInstance::Ptr GetSingleRewardInstance() = 0;
};

// Gives one of the rewards with RandomMode::WeightedChance, and each other reward according to its own RandomMode. Repeats this GetAmount()
// times.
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
    // Returns a multi reward with the rewards that the definitions give, or the reward itself if there is only one definition. Returns null
    // if the list is empty. If no definition gives a reward, returns null or an EmptyRewardInstance, depending on
    // `returnNullIfNoneGenerated`.
    static IRewardInstance::Ptr ToRewardInstance(const std::vector<IRewardDefinition::Ptr>& definitions,
                                                 bool returnNullIfNoneGenerated = false,
                                                 MultiRewardInstanceFactory factory = DefaultMultiRewardInstanceFactory);
    static std::vector<IRewardInstance::Ptr> ToRewardInstanceList(const std::vector<IRewardDefinition::Ptr>& definitions);
    // Returns all definitions of class T among `root` and the definitions inside multi rewards, in breadth-first order.
    template <class T> static std::vector<T*> RewardDefinitionType(IRewardDefinition& root, int maxDepth = UnlimitedDepth) {
        std::vector<T*> found;
        std::deque<std::pair<IRewardDefinition*, int>> queue{{&root, 0}};
        while (!queue.empty()) {
            const auto [definition, depth] = queue.front();
            queue.pop_front();
            if (auto* match = dynamic_cast<T*>(definition)) found.push_back(match);

            auto* multiDefinition = dynamic_cast<MultiRewardDefinition*>(definition);
            if (!multiDefinition || depth >= maxDepth) continue;
            for (const auto& child : multiDefinition->RewardDefinitions)
                if (child) queue.emplace_back(child.get(), depth + 1);
        }
        return found;
    }
};

}  // namespace Orvik::Rewards
