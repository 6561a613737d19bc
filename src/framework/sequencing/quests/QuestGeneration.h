#pragma once
#include "engine/core/TypeBuilder.h"
#include "framework/sequencing/quests/QuestInstance.h"

namespace Orvik::Conditions {
class ICondition;
}

// Strategies that create the new quests when a category is reset. GenerateQuests() receives the quest definitions of the category.
namespace Orvik::QuestSystem {

class IQuestGenerateStrategy {
public:
    using Ptr = std::shared_ptr<IQuestGenerateStrategy>;
    using Definitions = std::vector<Engine::Ref<AQuestDefinition>>;
    static void Describe(Engine::TypeBuilder<IQuestGenerateStrategy>&) {}
    virtual ~IQuestGenerateStrategy() = default;
    virtual QuestList GenerateQuests(const Definitions& definitions) const = 0;
};

// Creates quests from randomly chosen definitions. In one call, no definition is repeated until all have been chosen.
class RandomQuestGenerateStrategy : public IQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<RandomQuestGenerateStrategy>& type);
    QuestList GenerateQuests(const Definitions& definitions) const override;

private:
    int _GenerateAmount = 1;
};
// Creates one quest from each definition in this strategy's own list. The definitions of the category are not used, but there has to be at
// least one, because a category without definitions never calls its strategy.
class SpecificQuestGenerateStrategy : public IQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<SpecificQuestGenerateStrategy>& type);
    QuestList GenerateQuests(const Definitions& definitions) const override;

private:
    Definitions _Quests;
};
// Uses the first strategy whose condition is true, or the default strategy if all conditions are false.
class ConditionalQuestGenerateStrategy : public IQuestGenerateStrategy {
public:
    class ConditionalStrategy {
    public:
        static void Describe(Engine::TypeBuilder<ConditionalStrategy>& type);
        const std::shared_ptr<Conditions::ICondition>& Condition() const { return _Condition; }
        const Ptr& Strategy() const { return _Strategy; }

    private:
        std::shared_ptr<Conditions::ICondition> _Condition;  // null counts as true
        Ptr _Strategy;
    };
    static void Describe(Engine::TypeBuilder<ConditionalQuestGenerateStrategy>& type);
    QuestList GenerateQuests(const Definitions& definitions) const override;
    const Ptr& GetStrategy() const;

private:
    std::vector<ConditionalStrategy> _Strategies;
    Ptr _DefaultStrategy;
};

}  // namespace Orvik::QuestSystem
