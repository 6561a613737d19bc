#pragma once
#include "engine/core/TypeBuilder.h"
#include "framework/sequencing/quests/QuestInstance.h"

namespace Orvik::Conditions {
class ICondition;
}

// Authored strategies that create the new quests when a category is reset. GenerateQuests() receives the quest definitions of the category.
namespace Orvik::QuestSystem {

class IQuestGenerateStrategy {
public:
    using Ptr = std::shared_ptr<IQuestGenerateStrategy>;
    using Definitions = std::vector<Engine::Ref<AQuestDefinition>>;
    static void Describe(Engine::TypeBuilder<IQuestGenerateStrategy>&) {}
    virtual ~IQuestGenerateStrategy() = default;
    virtual QuestList GenerateQuests(const Definitions& definitions) const = 0;
};

// Chooses definitions at random. None is repeated before all others have been chosen.
class RandomQuestGenerateStrategy : public IQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<RandomQuestGenerateStrategy>& type);
    QuestList GenerateQuests(const Definitions& definitions) const override;

private:
    int _GenerateAmount = 1;
};
// Uses its own list of definitions instead of the category's.
class SpecificQuestGenerateStrategy : public IQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<SpecificQuestGenerateStrategy>& type);
    QuestList GenerateQuests(const Definitions& definitions) const override;

private:
    Definitions _Quests;
};
// Uses the first strategy whose condition is true, otherwise the default strategy.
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
