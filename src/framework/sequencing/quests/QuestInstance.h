#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "engine/core/Signal.h"
#include "engine/core/TypeBuilder.h"
#include "framework/data/SerializableTime.h"

namespace Orvik::Rewards::Interface {
class IRewardInstance;
}

// A quest of the player, with its progress and its reward. Each kind of quest derives from AQuestInstanceOf<T>, where T is the class that
// stores the progress. From RegisterListeners() until UnRegisterListeners(), a quest listens to events of the game, for example to count
// them:
//
//     void OnBulletFired(const EventBulletFired&) {
//         ++SaveData().CurrentValue;
//         InvokeStateUpdated();
//         SetDirty();
//     }
//
// A completed quest stops listening. It is marked as new again, to show the player that the reward can be claimed.
namespace Orvik::QuestSystem {
class AQuestDefinition;
using LocalizeParams = Engine::OrderedMap<std::string, std::string>;

namespace Data {
class AQuestSaveData {
public:
    static void Describe(Engine::TypeBuilder<AQuestSaveData>&) {}
    virtual ~AQuestSaveData() = default;
};
template <class T> class PrimitiveQuestSaveData : public AQuestSaveData {
public:
    static void Describe(Engine::TypeBuilder<PrimitiveQuestSaveData>& type) {
        type.template Name<T>("Orvik.QuestSystem.Data.PrimitiveQuestSaveData")
            .template Base<AQuestSaveData>()
            .template Json<&PrimitiveQuestSaveData::CurrentValue>("val");
    }
    T CurrentValue{};
};
}  // namespace Data

class IQuestInstance {
public:
    using RewardPtr = std::shared_ptr<Rewards::Interface::IRewardInstance>;
    virtual ~IQuestInstance() = default;
    virtual AQuestDefinition* Definition() const = 0;
    virtual void SetDefinition(Engine::Ref<AQuestDefinition> definition) = 0;
    virtual const RewardPtr& Reward() const = 0;
    virtual void SetReward(RewardPtr reward) = 0;
    virtual Data::AQuestSaveData& BaseSaveData() = 0;
    virtual bool IsClaimed() const = 0;
    virtual bool IsClaimable() const = 0;  // returns true if the quest is completed and its reward has not been claimed
    virtual bool IsCompleted() const = 0;
    virtual float CurrentProgress() const = 0;  // returns 1 or more if the quest is completed
    virtual bool IsNew() const = 0;
    virtual void SetIsNew(bool isNew) = 0;
    virtual Engine::DateTime TimeReceived() const = 0;  // returns DateTime() if no time has been set
    virtual void SetTimeReceived(Engine::DateTime time) = 0;
    virtual std::optional<Engine::DateTime> TimeCompleted() const = 0;
    virtual void SetTimeCompleted(std::optional<Engine::DateTime> time) = 0;
    virtual void RegisterListeners() = 0;
    virtual void UnRegisterListeners() = 0;
    virtual void SetClaimed() = 0;
    virtual std::string GetProgressText() const = 0;
    virtual LocalizeParams GetLocalizeParams() const = 0;  // values for the placeholders in the title of the quest

    Engine::Signal<> CompletedSignal, StateUpdatedSignal;
    Engine::Signal<> SetDirtySignal;  // dispatched when the quest has changed and has to be saved
};

class AQuestInstance : public Engine::RefTarget, public virtual IQuestInstance {
public:
    static void Describe(Engine::TypeBuilder<AQuestInstance>& type);
    AQuestInstance() = default;
    AQuestInstance(Engine::Ref<AQuestDefinition> definition, RewardPtr reward);

    AQuestDefinition* Definition() const override { return _Definition.Get(); }
    void SetDefinition(Engine::Ref<AQuestDefinition> definition) override { _Definition = definition; }
    const RewardPtr& Reward() const override { return _Reward; }
    void SetReward(RewardPtr reward) override { _Reward = std::move(reward); }
    bool IsClaimed() const override;
    bool IsClaimable() const override { return IsCompleted() && !IsClaimed(); }
    bool IsNew() const override { return _IsNew; }
    void SetIsNew(bool isNew) override;
    Engine::DateTime TimeReceived() const override { return _TimeReceived.value_or(Engine::DateTime()); }
    void SetTimeReceived(Engine::DateTime time) override;
    std::optional<Engine::DateTime> TimeCompleted() const override { return _TimeCompleted; }
    void SetTimeCompleted(std::optional<Engine::DateTime> time) override;
    void RegisterListeners() override {}
    void UnRegisterListeners() override {}
    void SetClaimed() override;
    virtual void OnRewardClaimed() { SetClaimed(); }  // call this function after the player has received the reward
    LocalizeParams GetLocalizeParams() const override;

    void InvokeStateUpdated();
    void SetDirty() { SetDirtySignal.Dispatch(); }

    Engine::Signal<> RewardClaimedSignal;

protected:
    virtual void PopulateLocalizeParams(LocalizeParams& /*localizeParams*/) const {}

private:
    Engine::Ref<AQuestDefinition> _Definition;
    RewardPtr _Reward;
    bool _IsNew = true;
    std::optional<DataStructures::UDateTime> _TimeReceived, _TimeCompleted;
};
using QuestPtr = std::shared_ptr<AQuestInstance>;
using QuestList = std::vector<QuestPtr>;

template <class TSaveData> class AQuestInstanceOf : public AQuestInstance {
public:
    static void Describe(Engine::TypeBuilder<AQuestInstanceOf>& type) {
        type.template Name<TSaveData>("Orvik.QuestSystem.AQuestInstance")
            .template Base<AQuestInstance>()
            .template Json<&AQuestInstanceOf::_SaveData>("saveData");
    }
    using AQuestInstance::AQuestInstance;
    TSaveData& SaveData() { return _SaveData; }
    const TSaveData& SaveData() const { return _SaveData; }
    Data::AQuestSaveData& BaseSaveData() override { return _SaveData; }

private:
    TSaveData _SaveData;
};

}  // namespace Orvik::QuestSystem
