#pragma once
#include <functional>

#include "framework/sequencing/effects/TriggerEffect.h"

// An effect container stores effects, and removes an effect when it expires or is disposed. An EffectContainerGroup can be queried like a
// single container: its results include the effects of all its containers.
//
// A query adds its results to the parameter destList and returns that list. Callers can pass a cleared list from an earlier query to reuse
// its memory.
namespace Orvik::EffectSystem {

using EffectList = std::vector<IEffect::Ptr>;
using OptionalEffectList = std::optional<EffectList>;  // if there are no effects, either nullopt or an empty list

// The result of a query, sorted by priority.
template <class T> class FoundEffects : public Utils::PriorityList<std::shared_ptr<T>> {
public:
    using List = Utils::PriorityList<std::shared_ptr<T>>;
    FoundEffects() = default;
    FoundEffects(List list) : List(std::move(list)), _hasValue(true) {}
    // Returns true if an effect list was searched, even if no effect matched.
    explicit operator bool() const { return _hasValue; }
    void EnsureValue() { _hasValue = true; }

private:
    bool _hasValue = false;
};

struct EffectContainerExtensionMethods {  // queries that search a single effect list
    template <class TFiltered, class TBase> static void CastFilteredEffects(const EffectList& effects, FoundEffects<TBase>& destList) {
        destList.EnsureValue();
        for (const IEffect::Ptr& effect : effects) {
            auto match = std::dynamic_pointer_cast<TFiltered>(effect);
            if (match) destList.Add(std::move(match));
        }
    }
    template <class T> static void GetFilteredTriggerEffects(const EffectList& effects,
                                                             const TriggerEffects::EffectTriggerDefinition& trigger,
                                                             FoundEffects<TriggerEffects::ITriggerEffect>& destList) {
        destList.EnsureValue();
        for (const IEffect::Ptr& effect : effects) {
            auto match = std::dynamic_pointer_cast<T>(effect);
            if (match && ReactsTo(*match, trigger)) destList.Add(std::move(match));
        }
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
        ForEachEffectList(
            [&](const EffectList& effects) { EffectContainerExtensionMethods::CastFilteredEffects<TFiltered>(effects, destList); });
        return destList;
    }
    template <class T> FoundEffects<ITriggerEffect> GetFilteredTriggerEffects(const EffectTriggerDefinition& triggerDefinition,
                                                                              FoundEffects<ITriggerEffect> destList = {}) const {
        ForEachEffectList([&](const EffectList& effects) {
            EffectContainerExtensionMethods::GetFilteredTriggerEffects<T>(effects, triggerDefinition, destList);
        });
        return destList;
    }

    // Returns true if the predicate returns true for the effect list of at least one container.
    virtual bool AnyOfEffectLists(const std::function<bool(const EffectList& effects)>& predicate) const = 0;

    Engine::CallbackList<IReadonlyEffectContainer&> OnEffectsUpdatedEvent;

private:
    template <class Function> void ForEachEffectList(const Function& function) const {
        AnyOfEffectLists([&](const EffectList& effects) {
            function(effects);
            return false;  // continue with the next list
        });
    }
};

class IEffectContainer : public virtual IReadonlyEffectContainer {
public:
    // If the same effect is added twice, the list contains it twice, and queries return it twice.
    virtual void AddEffect(IEffect::Ptr effect, bool dispatchChangeEvent = true) = 0;
    virtual bool RemoveEffect(IEffect& effect, bool dispatchChangeEvent = true) = 0;
};
class IEffectContainerGroup : public virtual IReadonlyEffectContainer {
public:
    virtual void AddEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) = 0;
    virtual bool RemoveEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) = 0;
};
class IEffectDataContainer {  // owns the effect list of an EffectContainerProxy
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
    void OnLoaded();  // call when the effect list has been loaded; subscribes to the events of the effects

protected:
    virtual OptionalEffectList& MutableEffects() = 0;

private:
    void Subscribe(IEffect& effect);
    void Unsubscribe(IEffect& effect);
    void OnEffectEnded(IEffect& effect) { RemoveEffect(effect); }
    void OnEffectChanged(IEffect&) { OnEffectsUpdatedEvent(*this); }
};

class EffectContainer : public AEffectContainer {  // owns its effect list
public:
    static void Describe(Engine::TypeBuilder<EffectContainer>& type);
    const OptionalEffectList& Effects() const override { return _effects; }

protected:
    OptionalEffectList& MutableEffects() override { return _effects; }

private:
    OptionalEffectList _effects;
};

// A container that keeps its effects in an IEffectDataContainer. Call OnLoaded() after the data container has been loaded.
class EffectContainerProxy : public AEffectContainer {
public:
    // The data container has to derive from Engine::RefTarget, because the proxy keeps a Ref to it.
    explicit EffectContainerProxy(IEffectDataContainer& effectDataContainer);
    const OptionalEffectList& Effects() const override { return _effectDataContainer->EffectsData(); }

protected:
    OptionalEffectList& MutableEffects() override { return _effectDataContainer->EffectsData(); }

private:
    Engine::Ref<IEffectDataContainer> _effectDataContainer;
};

// Combines several containers, which other objects own. Destroyed containers are skipped.
class EffectContainerGroup : public Engine::RefTarget, public virtual IEffectContainerGroup {
public:
    void AddEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) override;
    bool RemoveEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) override;
    bool AnyOfEffectLists(const std::function<bool(const EffectList& effects)>& predicate) const override;

    // Triggers all effects of type T that react to the given trigger, in the order of their priority, and counts one use of each effect.
    template <class T = ITriggerEffect>
    void ActivateTriggerEffects(EffectTriggerDefinition& trigger, const Engine::Value& target, const Engine::Value& param = {}) {
        Utils::TempPriorityList<std::shared_ptr<ITriggerEffect>> effects;
        *effects = GetFilteredTriggerEffects<T>(trigger, /*destList=*/std::move(*effects));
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
