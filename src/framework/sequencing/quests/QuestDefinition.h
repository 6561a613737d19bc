#pragma once
#include "engine/text/Localization.h"
#include "framework/saving/SavedDefinition.h"
#include "framework/sequencing/quests/QuestInstance.h"

namespace Orvik::Conditions {
class ICondition;
}
namespace Orvik::Rewards::Interface {
class IRewardDefinition;
}

namespace Orvik::QuestSystem {
namespace View {
class AQuestDisplayController;
}

// Defines the title, the reward and the availability of a quest. CreateInstance() creates the quest for the player.
class AQuestDefinition : public Saving::DefinitionTranslation::SavedDefinition {
public:
    using RewardDefinitionPtr = std::shared_ptr<Rewards::Interface::IRewardDefinition>;
    static void Describe(Engine::TypeBuilder<AQuestDefinition>& type);

    const RewardDefinitionPtr& RewardDefinition() const { return _RewardDefinition; }
    Engine::Ref<View::AQuestDisplayController> QuestDisplayOverride() const { return _QuestDisplayOverride; }
    bool EvaluateAvailabilityCondition() const;

    virtual Engine::LocalizedString TitleLocalized() const = 0;
    virtual QuestPtr CreateInstance() = 0;  // may return null
    virtual void PopulateLocalizeParams(LocalizeParams& /*localizeParams*/) const {}

protected:
    virtual bool EvaluateScriptAvailabilityCondition() const { return true; }

private:
    RewardDefinitionPtr _RewardDefinition;
    std::shared_ptr<Conditions::ICondition> _Condition;
    Engine::Ref<View::AQuestDisplayController> _QuestDisplayOverride;
};

namespace Data {
class QuestDefinitionsTranslator : public Saving::DefinitionTranslation::ADefinitionsTranslator<AQuestDefinition> {
public:
    static void Describe(Engine::TypeBuilder<QuestDefinitionsTranslator>& type) { type.Base<ADefinitionsTranslator>(); }

protected:
    AQuestDefinition& CreateInvalidatedDefinition(std::string saveID) override;
};
}  // namespace Data

}  // namespace Orvik::QuestSystem
