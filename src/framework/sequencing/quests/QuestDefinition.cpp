#include "framework/sequencing/quests/QuestDefinition.h"

#include "framework/rewards/model/RewardDefinitions.h"
#include "framework/saving/conditions/Conditions.h"
#include "framework/sequencing/quests/QuestDisplay.h"

using namespace Engine;

namespace Orvik::QuestSystem {

void AQuestDefinition::Describe(TypeBuilder<AQuestDefinition>& type) {
    type.Base<SavedDefinition>()
        .Field<&AQuestDefinition::_RewardDefinition>("_RewardDefinition")
        .Field<&AQuestDefinition::_Condition>("_Condition")
        .Field<&AQuestDefinition::_QuestDisplayOverride>("_QuestDisplayOverride");
}
bool AQuestDefinition::EvaluateAvailabilityCondition() const {
    if (_Condition && !_Condition->Evaluate()) return false;
    return EvaluateScriptAvailabilityCondition();
}

namespace Data {
namespace {

// Replaces a definition that has been removed from the game, although a saved quest still refers to it.
class MissingQuestDefinition : public AQuestDefinition {
public:
    static void Describe(TypeBuilder<MissingQuestDefinition>& type) { type.Base<AQuestDefinition>(); }
    LocalizedString TitleLocalized() const override { return {}; }
    QuestPtr CreateInstance() override { return nullptr; }
};

}  // namespace

AQuestDefinition& QuestDefinitionsTranslator::CreateInvalidatedDefinition(std::string saveID) {
    auto& placeholder = Content::Make<MissingQuestDefinition>();
    placeholder.Invalidate(std::move(saveID));
    return placeholder;
}

}  // namespace Data
}  // namespace Orvik::QuestSystem
