#pragma once
#include "engine/core/TypeBuilder.h"
#include "framework/sequencing/quests/QuestInstance.h"

namespace Orvik::Conditions {
class ICondition;
}

// Which quests a category gives when it starts anew; authored.
namespace Orvik::QuestSystem {

class IQuestGenerateStrategy {
public:
    using Ptr = std::shared_ptr<IQuestGenerateStrategy>;
    using Definitions = std::vector<Engine::Ref<AQuestDefinition>>;
    static void Describe(Engine::TypeBuilder<IQuestGenerateStrategy>&) {}
    virtual ~IQuestGenerateStrategy() = default;
    virtual QuestList GenerateQuests(const Definitions& definitions) const = 0;
};

class RandomQuestGenerateStrategy : public IQuestGenerateStrategy {  // each definition once before one comes again
public:
    static void Describe(Engine::TypeBuilder<RandomQuestGenerateStrategy>& type);
    QuestList GenerateQuests(const Definitions& definitions) const override;

private:
    int _GenerateAmount = 1;
};
class SpecificQuestGenerateStrategy : public IQuestGenerateStrategy {  // always its own
public:
    static void Describe(Engine::TypeBuilder<SpecificQuestGenerateStrategy>& type);
    QuestList GenerateQuests(const Definitions& definitions) const override;

private:
    Definitions _Quests;
};
class ConditionalQuestGenerateStrategy : public IQuestGenerateStrategy {  // the first whose condition holds
public:
    class ConditionalStrategy {
    public:
        static void Describe(Engine::TypeBuilder<ConditionalStrategy>& type);
        const std::shared_ptr<Conditions::ICondition>& Condition() const { return _Condition; }
        const Ptr& Strategy() const { return _Strategy; }

    private:
        std::shared_ptr<Conditions::ICondition> _Condition;  // none: holds always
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
