#pragma once
#include <functional>

#include "framework/sequencing/effects/TriggerEffect.h"

// Containers hold effects and remove them when they expire or are disposed, also those that were loaded from a save. A group makes it
// possible to query several containers at once, for example those of a hero, his weapon and the level.
//
// Each query adds its results to the list that it is given, and returns this list. So the memory of one list can be used for many queries.
namespace Orvik::EffectSystem {

using EffectList = std::vector<IEffect::Ptr>;
using OptionalEffectList = std::optional<EffectList>;  // nullopt until the first effect is added

template <class T> class FoundEffects : public Utils::PriorityList<std::shared_ptr<T>> {  // result of a query, sorted by priority
public:
    using List = Utils::PriorityList<std::shared_ptr<T>>;
    FoundEffects() = default;
    FoundEffects(List list) : List(std::move(list)), _hasValue(true) {}
    explicit operator bool() const { return _hasValue; }  // false if the query was given no list and found no effect list to search
    void EnsureValue() { _hasValue = true; }

private:
    bool _hasValue = false;
};

struct EffectContainerExtensionMethods {  // the queries for a single list of effects
    template <class TFiltered, class TBase> static void CastFilteredEffects(const EffectList& effects, FoundEffects<TBase>& destList) {
        destList.EnsureValue();
        for (const IEffect::Ptr& effect : effects)
            if (auto match = std::dynamic_pointer_cast<TFiltered>(effect)) destList.Add(std::move(match));
    }
    template <class T> static void GetFilteredTriggerEffects(const EffectList& effects,
                                                             const TriggerEffects::EffectTriggerDefinition& trigger,
                                                             FoundEffects<TriggerEffects::ITriggerEffect>& destList) {
        destList.EnsureValue();
        for (const IEffect::Ptr& effect : effects)
            if (auto match = std::dynamic_pointer_cast<T>(effect); match && ReactsTo(*match, trigger)) destList.Add(std::move(match));
    }
    template <class T> static bool ContainsEffect(const EffectList& effects) {
        return std::ranges::any_of(effects, [](const IEffect::Ptr& effect) { return dynamic_cast<const T*>(effect.get()) != nullptr; });
    }

private:
    static bool ReactsTo(const TriggerEffects::ITriggerEffect& effect, const TriggerEffects::EffectTriggerDefinition& trigger);
};

class IReadonlyEffectContainer {
public:
    using ITriggerEffect = TriggerEffects::ITriggerEffect;
    using EffectTriggerDefinition = TriggerEffects::EffectTriggerDefinition;
    virtual ~IReadonlyEffectContainer() = default;

    bool HasEffects() const {
        return AnyOfEffectLists([](const EffectList& effects) { return !effects.empty(); });
    }
    FoundEffects<IEffect> GetEffects(FoundEffects<IEffect> destList = {}) const { return GetFilteredEffects<IEffect>(std::move(destList)); }
    template <class T> bool ContainsEffect() const { return AnyOfEffectLists(&EffectContainerExtensionMethods::ContainsEffect<T>); }
    template <class T> FoundEffects<T> GetFilteredEffects(FoundEffects<T> destList = {}) const {
        return CastFilteredEffects<T, T>(std::move(destList));
    }
    template <class TFiltered, class TBase> FoundEffects<TBase> CastFilteredEffects(FoundEffects<TBase> destList = {}) const {
        AnyOfEffectLists([&](const EffectList& effects) {
            EffectContainerExtensionMethods::CastFilteredEffects<TFiltered>(effects, destList);
            return false;
        });
        return destList;
    }
    template <class T> FoundEffects<ITriggerEffect> GetFilteredTriggerEffects(const EffectTriggerDefinition& triggerDefinition,
                                                                              FoundEffects<ITriggerEffect> destList = {}) const {
        AnyOfEffectLists([&](const EffectList& effects) {
            EffectContainerExtensionMethods::GetFilteredTriggerEffects<T>(effects, triggerDefinition, destList);
            return false;
        });
        return destList;
    }

    // Calls the predicate with the effect list of each container, until it returns true. Returns whether it did.
    virtual bool AnyOfEffectLists(const std::function<bool(const EffectList& effects)>& predicate) const = 0;

    Engine::CallbackList<IReadonlyEffectContainer&> OnEffectsUpdatedEvent;
};

class IEffectContainer : public virtual IReadonlyEffectContainer {
public:
    virtual void AddEffect(IEffect::Ptr effect, bool dispatchChangeEvent = true) = 0;  // an effect can be added more than once
    virtual bool RemoveEffect(IEffect& effect, bool dispatchChangeEvent = true) = 0;
};
class IEffectContainerGroup : public virtual IReadonlyEffectContainer {
public:
    virtual void AddEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) = 0;
    virtual bool RemoveEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) = 0;
};
class IEffectDataContainer {  // stores the effect list of an EffectContainerProxy, for example in a save object
public:
    virtual ~IEffectDataContainer() = default;
    virtual OptionalEffectList& EffectsData() = 0;
};
class IHasEffectContainer {
public:
    virtual ~IHasEffectContainer() = default;
    virtual IEffectContainer& GetEffectContainer() = 0;
};
class IHasReadonlyEffectContainer {
public:
    virtual ~IHasReadonlyEffectContainer() = default;
    virtual IReadonlyEffectContainer& GetEffectContainer() = 0;
};

class AEffectContainer : public Engine::RefTarget, public virtual IEffectContainer {
public:
    void AddEffect(IEffect::Ptr effect, bool dispatchChangeEvent = true) override;
    bool RemoveEffect(IEffect& effect, bool dispatchChangeEvent = true) override;
    bool AnyOfEffectLists(const std::function<bool(const EffectList& effects)>& predicate) const override;
    virtual const OptionalEffectList& Effects() const = 0;
    void OnLoaded();  // subscribes to the events of effects that were loaded from a save or from content

protected:
    virtual OptionalEffectList& MutableEffects() = 0;

private:
    void Subscribe(IEffect& effect);
    void Unsubscribe(IEffect& effect);
    void OnEffectEnded(IEffect& effect) { RemoveEffect(effect); }
    void OnEffectChanged(IEffect&) { OnEffectsUpdatedEvent(*this); }
};

class EffectContainer : public AEffectContainer {  // stores its effects itself; can be authored and saved
public:
    static void Describe(Engine::TypeBuilder<EffectContainer>& type);
    const OptionalEffectList& Effects() const override { return _effects; }

protected:
    OptionalEffectList& MutableEffects() override { return _effects; }

private:
    OptionalEffectList _effects;
};

// A container for an effect list that its owner stores. The owner has to call OnLoaded() after it has loaded the list.
class EffectContainerProxy : public AEffectContainer {
public:
    explicit EffectContainerProxy(IEffectDataContainer& effectDataContainer);  // has to derive from Engine::Living
    const OptionalEffectList& Effects() const override { return _effectDataContainer->EffectsData(); }

protected:
    OptionalEffectList& MutableEffects() override { return _effectDataContainer->EffectsData(); }

private:
    Engine::Ref<IEffectDataContainer> _effectDataContainer;
};

class EffectContainerGroup : public Engine::RefTarget,
                             public virtual IEffectContainerGroup {  // ignores containers that have been destroyed
public:
    void AddEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) override;
    bool RemoveEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) override;
    bool AnyOfEffectLists(const std::function<bool(const EffectList& effects)>& predicate) const override;

    // Triggers all effects of type T that react to this trigger, in the order of their priority, and counts one use of each.
    template <class T = ITriggerEffect>
    void ActivateTriggerEffects(EffectTriggerDefinition& trigger, const Engine::Value& target, const Engine::Value& param = {}) {
        Utils::TempPriorityList<std::shared_ptr<ITriggerEffect>> effects;
        *effects = GetFilteredTriggerEffects<T>(trigger, std::move(*effects));
        for (const std::shared_ptr<ITriggerEffect>& effect : *effects) {
            effect->OnEffectTriggered(trigger, target, param);
            effect->OnEffectApplied();
        }
    }

private:
    void OnContainerUpdated(IReadonlyEffectContainer&) { OnEffectsUpdatedEvent(*this); }

    std::vector<Engine::Ref<IReadonlyEffectContainer>> _effectContainers;
};

}  // namespace Orvik::EffectSystem
