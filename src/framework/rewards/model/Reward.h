#pragma once
#include <memory>
#include <vector>

#include "engine/core/TypeBuilder.h"

// Everything that the game can give to the player, from coins to weapons. A definition (RewardDefinitions.h) is authored and says what
// may be given and how likely; an instance is the reward itself; a claimer (RewardClaimer.h) gives it to the player:
//
//     IRewardInstance::Ptr reward = definition->CreateReward();
//     claimer.TryClaim(reward.get());
//
// A MultiRewardInstance contains several rewards; an EmptyRewardInstance stands for no reward.
namespace Orvik::Rewards {

namespace Interface {
class IRewardInstance {
public:
    using Ptr = std::shared_ptr<IRewardInstance>;
    static void Describe(Engine::TypeBuilder<IRewardInstance>&) {}
    virtual ~IRewardInstance() = default;
    virtual bool IsClaimed() const = 0;
    virtual void SetIsClaimed(bool isClaimed) = 0;
    virtual Ptr GetCopy() const = 0;  // including nested rewards and the claimed state
};
class IMultiRewardInstance : public virtual IRewardInstance {
public:
    virtual std::vector<Ptr>& Rewards() = 0;
};
class IRewardInstanceHolder : public virtual IRewardInstance {  // a reward that wraps another one, as an offer does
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
    // Compares the pointers if either reward is not an IRewardComparable.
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
    std::vector<Ptr> GetFlattenCopy() const;  // copies of the contained rewards; nested multi rewards stay nested

private:
    std::vector<Ptr> _rewards;
};

class EmptyRewardInstance : public ARewardInstance, public Comparing::IRewardComparable {
public:
    static void Describe(Engine::TypeBuilder<EmptyRewardInstance>& type);
    Ptr GetCopy() const override { return std::make_shared<EmptyRewardInstance>(*this); }
    bool RewardEquals(const IRewardComparable& other) const override { return dynamic_cast<const EmptyRewardInstance*>(&other); }
};

struct RewardUtils {
    static std::vector<IRewardInstance::Ptr> GetRewardsCopy(const std::vector<IRewardInstance::Ptr>& source);
    static void ResetClaimedState(IRewardInstance& reward);  // including the rewards inside a multi reward
    static std::vector<IRewardInstance::Ptr> FlattenRewardInstanceToList(const IRewardInstance::Ptr& reward);
    // Returns the only reward inside, a flat multi reward if there are several, or an EmptyRewardInstance.
    static IRewardInstance::Ptr FlattenRewardInstance(const IRewardInstance::Ptr& reward);
    // Returns all rewards of class T: `reward` itself and those inside it. Contained rewards come before their container.
    template <class T>
    static std::vector<std::shared_ptr<T>> ExtractRewardInstanceType(const IRewardInstance::Ptr& reward, int maxDepth = 1 << 30) {
        std::vector<std::shared_ptr<T>> found;
        Extract(reward, maxDepth, found);
        return found;
    }
    // Like ExtractRewardInstanceType, but skips multi rewards of the classes `Closed` together with their contents.
    template <class T, class... Closed>
    static std::vector<std::shared_ptr<T>> FilteredExtractRewardInstanceType(const IRewardInstance::Ptr& reward) {
        std::vector<std::shared_ptr<T>> found;
        Extract<T, Closed...>(reward, 1 << 30, found);
        return found;
    }

private:
    template <class T, class... Closed>
    static void Extract(const IRewardInstance::Ptr& reward, int maxDepth, std::vector<std::shared_ptr<T>>& found) {
        auto* multi = dynamic_cast<Interface::IMultiRewardInstance*>(reward.get());
        if (multi && (dynamic_cast<Closed*>(reward.get()) || ...)) return;
        if (const auto* holder = dynamic_cast<const Interface::IRewardInstanceHolder*>(reward.get()))
            Extract<T, Closed...>(holder->RewardInstance(), maxDepth, found);
        else if (multi && maxDepth > 0)
            for (const auto& child : multi->Rewards()) Extract<T, Closed...>(child, maxDepth - 1, found);
        if (auto typed = std::dynamic_pointer_cast<T>(reward)) found.push_back(std::move(typed));
    }
};

}  // namespace Orvik::Rewards
