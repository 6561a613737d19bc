#include "framework/sequencing/quests/QuestGeneration.h"

#include "framework/data/RandomHelper.h"
#include "framework/saving/conditions/Conditions.h"
#include "framework/sequencing/quests/QuestDefinition.h"

using namespace Engine;

namespace Orvik::QuestSystem {

void RandomQuestGenerateStrategy::Describe(TypeBuilder<RandomQuestGenerateStrategy>& type) {
    type.Base<IQuestGenerateStrategy>().Field<&RandomQuestGenerateStrategy::_GenerateAmount>("_GenerateAmount");
}

using DefinitionBag = Utils::WeightedRandomBag<Ref<AQuestDefinition>>;
static void FillBag(DefinitionBag& bag, const IQuestGenerateStrategy::Definitions& definitions) {
    for (const Ref<AQuestDefinition>& definition : definitions) bag.AddEntry(definition, /*weight=*/1);
}
QuestList RandomQuestGenerateStrategy::GenerateQuests(const Definitions& definitions) const {
    // Draw the quests from a bag, so that no quest is drawn twice before all others have been drawn.
    QuestList quests;
    DefinitionBag bag;
    bool canRefillBag = true;  // false until a definition from the current bag has created a quest
    while (static_cast<int>(quests.size()) < _GenerateAmount) {
        if (bag.Count() == 0) {
            if (!canRefillBag) break;  // no definition creates a quest, so the loop would never end
            FillBag(bag, definitions);
            canRefillBag = false;
        }

        const Ref<AQuestDefinition> definition = bag.GetRandomAndRemove();
        if (!definition) break;
        QuestPtr quest = definition->CreateInstance();
        if (!quest) continue;
        quests.push_back(std::move(quest));
        canRefillBag = true;
    }
    return quests;
}

void SpecificQuestGenerateStrategy::Describe(TypeBuilder<SpecificQuestGenerateStrategy>& type) {
    type.Base<IQuestGenerateStrategy>().Field<&SpecificQuestGenerateStrategy::_Quests>("_Quests");
}
QuestList SpecificQuestGenerateStrategy::GenerateQuests(const Definitions&) const {
    QuestList quests;
    for (const Ref<AQuestDefinition>& definition : _Quests) {
        QuestPtr quest = definition ? definition->CreateInstance() : nullptr;
        if (quest) quests.push_back(std::move(quest));
    }
    return quests;
}

void ConditionalQuestGenerateStrategy::ConditionalStrategy::Describe(TypeBuilder<ConditionalStrategy>& type) {
    type.Field<&ConditionalStrategy::_Condition>("_Condition").Field<&ConditionalStrategy::_Strategy>("_Strategy");
}
void ConditionalQuestGenerateStrategy::Describe(TypeBuilder<ConditionalQuestGenerateStrategy>& type) {
    type.Base<IQuestGenerateStrategy>()
        .Field<&ConditionalQuestGenerateStrategy::_Strategies>("_Strategies")
        .Field<&ConditionalQuestGenerateStrategy::_DefaultStrategy>("_DefaultStrategy");
}
const IQuestGenerateStrategy::Ptr& ConditionalQuestGenerateStrategy::GetStrategy() const {
    for (const ConditionalStrategy& candidate : _Strategies)
        if (!candidate.Condition() || candidate.Condition()->Evaluate()) return candidate.Strategy();
    return _DefaultStrategy;
}
QuestList ConditionalQuestGenerateStrategy::GenerateQuests(const Definitions& definitions) const {
    const Ptr& strategy = GetStrategy();
    return strategy ? strategy->GenerateQuests(definitions) : QuestList();
}

}  // namespace Orvik::QuestSystem
