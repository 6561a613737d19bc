#pragma once
#include <functional>

#include "framework/sequencing/effects/TriggerEffect.h"

// Who holds which effects. An effect that runs out or is disposed leaves its containers by itself, also after it was loaded from a
// save. A group answers for several containers at once, say those of a hero, his weapon and the level.
//
// Each query adds what it finds to the list it is given and answers that list, so that one can be used again and again.
namespace Orvik::EffectSystem {

using EffectList = std::vector<IEffect::Ptr>;
using HeldEffects = std::optional<EffectList>;  // none until the first effect comes

template <class T> class FoundEffects : public Utils::PriorityList<std::shared_ptr<T>> {  // by priority
public:
    using List = Utils::PriorityList<std::shared_ptr<T>>;
    FoundEffects() = default;
    FoundEffects(List list) : List(std::move(list)), _isList(true) {}
    explicit operator bool() const { return _isList; }  // false: no list was given, and there was none to look in
    void BeginList() { _isList = true; }

private:
    bool _isList = false;
};

struct EffectContainerExtensionMethods {  // the queries, on any list
    template <class TFiltered, class TBase> static void CastFilteredEffects(const EffectList& effects, FoundEffects<TBase>& destList) {
        destList.BeginList();
        for (const IEffect::Ptr& effect : effects)
            if (auto fitting = std::dynamic_pointer_cast<TFiltered>(effect)) destList.Add(std::move(fitting));
    }
    template <class T> static void GetFilteredTriggerEffects(const EffectList& effects,
                                                             const TriggerEffects::EffectTriggerDefinition& trigger,
                                                             FoundEffects<TriggerEffects::ITriggerEffect>& destList) {
        destList.BeginList();
        for (const IEffect::Ptr& effect : effects)
            if (auto fitting = std::dynamic_pointer_cast<T>(effect); fitting && ReactsTo(*fitting, trigger))
                destList.Add(std::move(fitting));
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
        return AnyList([](const EffectList& effects) { return !effects.empty(); });
    }
    FoundEffects<IEffect> GetEffects(FoundEffects<IEffect> destList = {}) const { return GetFilteredEffects<IEffect>(std::move(destList)); }
    template <class T> bool ContainsEffect() const { return AnyList(&EffectContainerExtensionMethods::ContainsEffect<T>); }
    template <class T> FoundEffects<T> GetFilteredEffects(FoundEffects<T> destList = {}) const {
        return CastFilteredEffects<T, T>(std::move(destList));
    }
    template <class TFiltered, class TBase> FoundEffects<TBase> CastFilteredEffects(FoundEffects<TBase> destList = {}) const {
        AnyList([&](const EffectList& effects) {
            EffectContainerExtensionMethods::CastFilteredEffects<TFiltered>(effects, destList);
            return false;
        });
        return destList;
    }
    template <class T> FoundEffects<ITriggerEffect> GetFilteredTriggerEffects(const EffectTriggerDefinition& triggerDefinition,
                                                                              FoundEffects<ITriggerEffect> destList = {}) const {
        AnyList([&](const EffectList& effects) {
            EffectContainerExtensionMethods::GetFilteredTriggerEffects<T>(effects, triggerDefinition, destList);
            return false;
        });
        return destList;
    }

    // Whether it is so for one of the lists that effects are held in; asks no further then.
    virtual bool AnyList(const std::function<bool(const EffectList& effects)>& isSo) const = 0;

    Engine::CallbackList<IReadonlyEffectContainer&> OnEffectsUpdatedEvent;
};

class IEffectContainer : public virtual IReadonlyEffectContainer {
public:
    virtual void AddEffect(IEffect::Ptr effect, bool dispatchChangeEvent = true) = 0;  // also a second time
    virtual bool RemoveEffect(IEffect& effect, bool dispatchChangeEvent = true) = 0;
};
class IEffectContainerGroup : public virtual IReadonlyEffectContainer {
public:
    virtual void AddEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) = 0;
    virtual bool RemoveEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) = 0;
};
class IEffectDataContainer {  // an owner that keeps the list itself, say in a save object of its own form
public:
    virtual ~IEffectDataContainer() = default;
    virtual HeldEffects& EffectsData() = 0;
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

class AEffectContainer : public Engine::Living, public virtual IEffectContainer {
public:
    void AddEffect(IEffect::Ptr effect, bool dispatchChangeEvent = true) override;
    bool RemoveEffect(IEffect& effect, bool dispatchChangeEvent = true) override;
    bool AnyList(const std::function<bool(const EffectList& effects)>& isSo) const override;
    virtual const HeldEffects& Effects() const = 0;
    void OnLoaded();  // follows the effects that a save or content has put into the list

protected:
    virtual HeldEffects& EffectsToChange() = 0;

private:
    void Follow(IEffect& effect);
    void Unfollow(IEffect& effect);
    void RemoveEnded(IEffect& effect) { RemoveEffect(effect); }
    void TellChanged(IEffect&) { OnEffectsUpdatedEvent(*this); }
};

class EffectContainer : public AEffectContainer {  // saved and authored with its effects
public:
    static void Describe(Engine::TypeBuilder<EffectContainer>& type);
    const HeldEffects& Effects() const override { return _effects; }

protected:
    HeldEffects& EffectsToChange() override { return _effects; }

private:
    HeldEffects _effects;
};

// Its owner loads the list and calls OnLoaded after that.
class EffectContainerProxy : public AEffectContainer {
public:
    explicit EffectContainerProxy(IEffectDataContainer& effectDataContainer);  // one that is Engine::Living
    const HeldEffects& Effects() const override { return _effectDataContainer->EffectsData(); }

protected:
    HeldEffects& EffectsToChange() override { return _effectDataContainer->EffectsData(); }

private:
    Engine::Ref<IEffectDataContainer> _effectDataContainer;
};

class EffectContainerGroup : public Engine::Living, public virtual IEffectContainerGroup {  // forgets containers that are no more
public:
    void AddEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) override;
    bool RemoveEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent = true) override;
    bool AnyList(const std::function<bool(const EffectList& effects)>& isSo) const override;

    // Something has happened: all effects of that kind that react to it do so, by priority, and each has been used once more.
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
    void TellUpdated(IReadonlyEffectContainer&) { OnEffectsUpdatedEvent(*this); }

    std::vector<Engine::Ref<IReadonlyEffectContainer>> _effectContainers;
};

}  // namespace Orvik::EffectSystem
