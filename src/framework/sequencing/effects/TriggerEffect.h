#pragma once
#include "framework/saving/SavedDefinition.h"
#include "framework/sequencing/effects/Effect.h"

// Effects that react to triggers. Each trigger is an EffectTriggerDefinition asset and has to be listed in Settings/EffectTriggers.
namespace Orvik::EffectSystem::TriggerEffects {

class EffectTriggerDefinition : public Saving::DefinitionTranslation::ASavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<EffectTriggerDefinition>& type);
    std::string SaveID() const override { return UniqueID; }

protected:
    void SetSaveID(std::string saveID) override { UniqueID = std::move(saveID); }

private:
    std::string UniqueID;
};
class EffectTriggerDefinitionsTranslator : public Saving::DefinitionTranslation::ADefinitionsTranslator<EffectTriggerDefinition> {
public:
    static void Describe(Engine::TypeBuilder<EffectTriggerDefinitionsTranslator>& type) { type.Base<ADefinitionsTranslator>(); }
};

class ITriggerEffect : public virtual IEffect {
public:
    using TriggerList = std::optional<std::vector<Engine::Ref<EffectTriggerDefinition>>>;
    static void Describe(Engine::TypeBuilder<ITriggerEffect>& type) { type.Base<IEffect>(); }
    virtual const TriggerList& Triggers() const = 0;
    virtual bool HasTriggers() const = 0;
    virtual void OnEffectTriggered(EffectTriggerDefinition& trigger, const Engine::Value& target, const Engine::Value& param = {}) = 0;
};

class ATriggerEffect : public AEffect, public virtual ITriggerEffect {
public:
    static void Describe(Engine::TypeBuilder<ATriggerEffect>& type);
    const TriggerList& Triggers() const override { return _triggers; }
    bool HasTriggers() const override { return _triggers && !_triggers->empty(); }
    void CopyValuesTo(AEffect& target) const override;

private:
    TriggerList _triggers;
};

}  // namespace Orvik::EffectSystem::TriggerEffects
