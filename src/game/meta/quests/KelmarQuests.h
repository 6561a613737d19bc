#pragma once
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/ui/skins/UniversalLocalizedString.h"

// Base classes for the quest types in QuestTypes.h.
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
    IQuestInstance::RewardPtr MakeReward() const;  // returns an EmptyRewardInstance if the quest has no reward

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

// A quest that is completed when something has happened _requiredCount times.
class ACountingQuest : public AQuestInstanceOf<PrimitiveQuestSaveData<int>> {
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
    // Creates an instance of the quest. The first arguments of the constructor are the filters, such as the required weapon.
    template <class TQuest, class... TFilter> QuestPtr MakeQuest(TFilter... filters) {
        return std::make_shared<TQuest>(filters..., _requiredCount, this, MakeReward());
    }
    int _requiredCount = 1;  // number of events that complete the quest
};

}  // namespace Kelmar::Quests
