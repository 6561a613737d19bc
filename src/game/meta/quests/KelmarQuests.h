#pragma once
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/ui/skins/UniversalLocalizedString.h"

// Base classes of the game's quests (QuestTypes.h).
namespace Kelmar::Quests {
using Orvik::QuestSystem::AQuestDefinition;
using Orvik::QuestSystem::AQuestInstanceOf;
using Orvik::QuestSystem::IQuestInstance;
using Orvik::QuestSystem::LocalizeParams;
using Orvik::QuestSystem::QuestPtr;
using Orvik::QuestSystem::Data::PrimitiveQuestSaveData;

class KelmarQuestDefinition : public AQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<KelmarQuestDefinition>& type);
    Engine::LocalizedString TitleLocalized() const override { return _TitleLocalized; }

protected:
    IQuestInstance::RewardPtr MakeReward() const;  // an EmptyRewardInstance if there is nothing to win

private:
    Orvik::GameFactory::Utils::UniversalLocalizedString _TitleLocalized;
};

class IKelmarQuestInstance : public virtual IQuestInstance {};
template <class TSaveData> class KelmarQuestInstance : public AQuestInstanceOf<TSaveData>, public virtual IKelmarQuestInstance {
public:
    static void Describe(Engine::TypeBuilder<KelmarQuestInstance>& type) {
        type.template Name<TSaveData>("Kelmar.Quests.KelmarQuestInstance").template Base<AQuestInstanceOf<TSaveData>>();
    }
    using AQuestInstanceOf<TSaveData>::AQuestInstanceOf;
};

class ACountingQuest : public AQuestInstanceOf<PrimitiveQuestSaveData<int>> {  // completed after _requiredCount events
public:
    static void Describe(Engine::TypeBuilder<ACountingQuest>& type);
    ACountingQuest() = default;
    ACountingQuest(int requiredCount, Engine::Ref<AQuestDefinition> definition, RewardPtr reward)
        : AQuestInstanceOf(definition, std::move(reward)), _requiredCount(requiredCount) {}
    bool IsCompleted() const override { return SaveData().CurrentValue >= _requiredCount; }
    float CurrentProgress() const override;
    std::string GetProgressText() const override;

protected:
    void IncreaseCount(int amount = 1);

private:
    int _requiredCount = 0;
};

class ACountingQuestDefinition : public KelmarQuestDefinition {
protected:
    template <class TQuest, class... TFilter> QuestPtr Make(TFilter... filter) {
        return std::make_shared<TQuest>(filter..., _requiredCount, this, MakeReward());
    }
    int _requiredCount = 1;  // registered by each subclass, under its own field name
};

}  // namespace Kelmar::Quests
