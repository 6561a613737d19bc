#include "framework/sequencing/effects/EffectContainer.h"

#include <algorithm>

using namespace Engine;

namespace Orvik::EffectSystem {

bool EffectContainerExtensionMethods::ReactsTo(const TriggerEffects::ITriggerEffect& effect,
                                               const TriggerEffects::EffectTriggerDefinition& trigger) {
    if (!effect.HasTriggers()) return false;
    return std::ranges::any_of(*effect.Triggers(), [&](const auto& effectTrigger) { return effectTrigger.Get() == &trigger; });
}

// ---- Containers

void AEffectContainer::AddEffect(IEffect::Ptr effect, bool dispatchChangeEvent) {
    if (!effect) throw ArgumentNullError("effect", "a container cannot hold a null effect");
    OptionalEffectList& effects = MutableEffects();
    if (!effects) effects.emplace();
    Subscribe(*effect);
    effects->push_back(std::move(effect));
    if (dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
}

bool AEffectContainer::RemoveEffect(IEffect& effect, bool dispatchChangeEvent) {
    OptionalEffectList& effects = MutableEffects();
    if (!effects) return false;

    // Unsubscribe even if the effect is not found: the owner of the list may already have removed the effect from it.
    Unsubscribe(effect);
    const auto found = std::ranges::find(*effects, &effect, &IEffect::Ptr::get);
    if (found == effects->end()) return false;
    const IEffect::Ptr removed = std::move(*found);  // keeps the effect alive until all listeners have been called
    effects->erase(found);
    if (dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
    return true;
}

bool AEffectContainer::AnyOfEffectLists(const std::function<bool(const EffectList&)>& predicate) const {
    const OptionalEffectList& effects = Effects();
    return effects && predicate(*effects);
}

void AEffectContainer::OnLoaded() {
    OptionalEffectList& effects = MutableEffects();
    if (!effects) return;
    std::erase(*effects, nullptr);  // content files and saves may contain null
    for (const IEffect::Ptr& effect : *effects) {
        Unsubscribe(*effect);  // otherwise, the container could be subscribed to this effect twice
        Subscribe(*effect);
    }
}

void AEffectContainer::Subscribe(IEffect& effect) {
    effect.OnDisposeEvent.Add({this, &AEffectContainer::OnEffectEnded});
    effect.OnExpiredEvent.Add({this, &AEffectContainer::OnEffectEnded});
    effect.OnEffectChanged.Add({this, &AEffectContainer::OnEffectChanged});
}
void AEffectContainer::Unsubscribe(IEffect& effect) {
    effect.OnDisposeEvent.Remove({this, &AEffectContainer::OnEffectEnded});
    effect.OnExpiredEvent.Remove({this, &AEffectContainer::OnEffectEnded});
    effect.OnEffectChanged.Remove({this, &AEffectContainer::OnEffectChanged});
}

void EffectContainer::Describe(TypeBuilder<EffectContainer>& type) {
    type.Field<&EffectContainer::_effects>("_effects")
        .Json<&EffectContainer::_effects>("Effects")
        .AfterFieldsLoaded<&EffectContainer::OnLoaded>();
}

EffectContainerProxy::EffectContainerProxy(IEffectDataContainer& effectDataContainer) : _effectDataContainer(&effectDataContainer) {
    OnLoaded();
}

// ---- EffectContainerGroup

void EffectContainerGroup::AddEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent) {
    std::erase(_effectContainers, nullptr);  // containers that have been destroyed
    _effectContainers.push_back(&readonlyEffectContainer);
    readonlyEffectContainer.OnEffectsUpdatedEvent.Add({this, &EffectContainerGroup::OnContainerUpdated});
    if (dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
}

bool EffectContainerGroup::RemoveEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent) {
    const auto found = std::ranges::find(_effectContainers, &readonlyEffectContainer, &Ref<IReadonlyEffectContainer>::Get);
    if (found == _effectContainers.end()) return false;
    _effectContainers.erase(found);
    readonlyEffectContainer.OnEffectsUpdatedEvent.Remove({this, &EffectContainerGroup::OnContainerUpdated});
    if (dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
    return true;
}

bool EffectContainerGroup::AnyOfEffectLists(const std::function<bool(const EffectList&)>& predicate) const {
    return std::ranges::any_of(_effectContainers,
                               [&](const auto& container) { return container && container->AnyOfEffectLists(predicate); });
}

}  // namespace Orvik::EffectSystem
