#pragma once
#include "engine/content/DataAsset.h"
#include "framework/rewards/model/Reward.h"

// Filters that accept or reject rewards.
namespace Orvik::Rewards::Filters {

class IRewardFilter {
public:
    using Ptr = std::shared_ptr<IRewardFilter>;
    static void Describe(Engine::TypeBuilder<IRewardFilter>&) {}
    virtual ~IRewardFilter() = default;
    virtual bool Evaluate(const IRewardInstance& reward) const = 0;
};
class RewardFilterDefinition : public Engine::DataAsset, public virtual IRewardFilter {  // a filter that is an asset
public:
    static void Describe(Engine::TypeBuilder<RewardFilterDefinition>& type);
    bool Evaluate(const IRewardInstance& reward) const override { return filter ? filter->Evaluate(reward) : defaultValue; }

private:
    Ptr filter;
    bool defaultValue = false;  // the result if there is no filter
};
class RewardFilterDefinitionHolder : public IRewardFilter {  // refers to a filter that is an asset
public:
    static void Describe(Engine::TypeBuilder<RewardFilterDefinitionHolder>& type);
    bool Evaluate(const IRewardInstance& reward) const override { return definition->Evaluate(reward); }

private:
    Engine::Ref<RewardFilterDefinition> definition;
};
class MultiRewardFilter : public IRewardFilter {
public:
    enum class Operation : int { And = 0, Or = 1 };
    friend std::array<Engine::EnumName, 2> EnumNames(Operation) { return {{{"And", 0}, {"Or", 1}}}; }
    static void Describe(Engine::TypeBuilder<MultiRewardFilter>& type);
    bool Evaluate(const IRewardInstance& reward) const override;

private:
    Operation operation = Operation::And;
    std::vector<Ptr> filters;
};

}  // namespace Orvik::Rewards::Filters
