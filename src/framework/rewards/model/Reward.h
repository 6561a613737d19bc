#pragma once
#include <memory>
#include <vector>

#include "engine/core/TypeBuilder.h"

// A reward is something that the game gives to the player, such as coins. Three kinds of classes work together:
// - A definition (RewardDefinitions.h) creates instances.
// - An instance is the reward itself, such as 20 coins.
// - A claimer (RewardClaimer.h) gives an instance to the player.
//
//     IRewardInstance::Ptr reward = definition->CreateReward();
//     claimer.TryClaim(reward.get());
//
// A MultiRewardInstance contains other rewards; an EmptyRewardInstance stands for no reward.
namespace Orvik::Rewards {

namespace Interface {
class IRewardInstance {
public:
    using Ptr = std::shared_ptr<IRewardInstance>;
    static void Describe(Engine::TypeBuilder<IRewardInstance>&) {}
    virtual ~IRewardInstance() = default;
    virtual bool IsClaimed() const = 0;
    virtual void SetIsClaimed(bool isClaimed) = 0;
    virtual Ptr GetCopy() const = 0;  // also copies nested rewards
};
class IMultiRewardInstance : public virtual IRewardInstance {
public:
    virtual std::vector<Ptr>& Rewards() = 0;
};
class IRewardInstanceHolder : public virtual IRewardInstance {  // a reward that wraps another reward, such as an offer
public:
    virtual Ptr RewardInstance() const = 0;
};
}  // namespace Interface

namespace Comparing {
class IRewardComparable {
public:
    virtual ~IRewardComparable() = default;
    virtual bool RewardEquals(const IRewardComparable& other) const = 0;
};
struct RewardComparer {
    // Calls RewardEquals() if both rewards are IRewardComparable. Otherwise, compares the pointers.
    static bool Equals(const Interface::IRewardInstance* a, const Interface::IRewardInstance* b);
};
}  // namespace Comparing

using Interface::IRewardInstance;

class ARewardInstance : public virtual IRewardInstance {
public:
    static void Describe(Engine::TypeBuilder<ARewardInstance>& type);
    bool IsClaimed() const override { return _isClaimed; }
    void SetIsClaimed(bool isClaimed) override { _isClaimed = isClaimed; }

private:
    bool _isClaimed = false;
};

class MultiRewardInstance : public ARewardInstance, public virtual Interface::IMultiRewardInstance {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardInstance>& type);
    MultiRewardInstance() = default;
    explicit MultiRewardInstance(std::vector<Ptr> rewards) : _rewards(std::move(rewards)) {}
    std::vector<Ptr>& Rewards() override { return _rewards; }
    MultiRewardInstance& AddReward(Ptr reward) {
        _rewards.push_back(std::move(reward));
        return *this;
    }
    Ptr GetCopy() const override;
    std::vector<Ptr> GetFlattenCopy() const;  // returns copies of the contained rewards; does not flatten nested multi rewards

private:
    std::vector<Ptr> _rewards;
};

class EmptyRewardInstance : public ARewardInstance, public Comparing::IRewardComparable {
public:
    static void Describe(Engine::TypeBuilder<EmptyRewardInstance>& type);
    Ptr GetCopy() const override { return std::make_shared<EmptyRewardInstance>(*this); }
    bool RewardEquals(const IRewardComparable& other) const override { return dynamic_cast<const EmptyRewardInstance*>(&other); }
};

constexpr int UnlimitedDepth = 1 << 30;  // value of `maxDepth` to search all levels of nested rewards

struct RewardUtils {
    static std::vector<IRewardInstance::Ptr> GetRewardsCopy(const std::vector<IRewardInstance::Ptr>& source);
    static void ResetClaimedState(IRewardInstance& reward);  // also resets the rewards inside a multi reward
    // Returns a flat list, in which multi rewards and offers are replaced by the rewards inside, at all levels.
    static std::vector<IRewardInstance::Ptr> FlattenRewardInstanceToList(const IRewardInstance::Ptr& reward);
    // Removes all nesting. Returns a flat multi reward for several rewards, the reward itself if there is only one, and an
    // EmptyRewardInstance if there are no rewards.
    static IRewardInstance::Ptr FlattenRewardInstance(const IRewardInstance::Ptr& reward);
    // Returns all rewards of class T among `reward` and the rewards inside it. Nested rewards come before the reward that contains them.
    // `maxDepth` limits how many levels of nested multi rewards are searched.
    template <class T>
    static std::vector<std::shared_ptr<T>> ExtractRewardInstanceType(const IRewardInstance::Ptr& reward, int maxDepth = UnlimitedDepth) {
        std::vector<std::shared_ptr<T>> found;
        AppendRewardsOfType(reward, maxDepth, found);
        return found;
    }
    // Like ExtractRewardInstanceType, but skips multi rewards of the classes `Excluded` together with their contents.
    template <class T, class... Excluded>
    static std::vector<std::shared_ptr<T>> FilteredExtractRewardInstanceType(const IRewardInstance::Ptr& reward) {
        std::vector<std::shared_ptr<T>> found;
        AppendRewardsOfType<T, Excluded...>(reward, UnlimitedDepth, found);
        return found;
    }

private:
    template <class T, class... Excluded>
    static void AppendRewardsOfType(const IRewardInstance::Ptr& reward, int maxDepth, std::vector<std::shared_ptr<T>>& found) {
        auto* multiReward = dynamic_cast<Interface::IMultiRewardInstance*>(reward.get());
        const bool isExcluded = multiReward && (dynamic_cast<Excluded*>(reward.get()) || ...);
        if (isExcluded) return;

        if (const auto* holder = dynamic_cast<const Interface::IRewardInstanceHolder*>(reward.get())) {
            AppendRewardsOfType<T, Excluded...>(holder->RewardInstance(), maxDepth, found);
        } else if (multiReward && maxDepth > 0) {
            for (const auto& child : multiReward->Rewards()) AppendRewardsOfType<T, Excluded...>(child, maxDepth - 1, found);
        }

        if (auto match = std::dynamic_pointer_cast<T>(reward)) found.push_back(std::move(match));
    }
};

}  // namespace Orvik::Rewards
