#include "framework/sequencing/effects/EffectContainer.h"

#include <algorithm>

using namespace Engine;

namespace Orvik::EffectSystem {

bool EffectContainerExtensionMethods::ReactsTo(const TriggerEffects::ITriggerEffect& effect,
                                               const TriggerEffects::EffectTriggerDefinition& trigger) {
    return effect.HasTriggers() && std::ranges::any_of(*effect.Triggers(), [&](const auto& listed) { return listed.Get() == &trigger; });
}

// ---- Containers

void AEffectContainer::AddEffect(IEffect::Ptr effect, bool dispatchChangeEvent) {
    if (!effect) throw ArgumentNullError("effect", "a container cannot hold a null effect");
    OptionalEffectList& held = MutableEffects();
    if (!held) held.emplace();
    Subscribe(*effect);
    held->push_back(std::move(effect));
    if (dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
}

bool AEffectContainer::RemoveEffect(IEffect& effect, bool dispatchChangeEvent) {
    OptionalEffectList& held = MutableEffects();
    if (!held) return false;
    IEffect::Ptr removed;  // keeps the effect alive until all listeners have been called
    if (const auto found = std::ranges::find(*held, &effect, &IEffect::Ptr::get); found != held->end()) {
        removed = std::move(*found);
        held->erase(found);
    }
    Unsubscribe(effect);
    if (removed && dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
    return removed != nullptr;
}

bool AEffectContainer::AnyOfEffectLists(const std::function<bool(const EffectList&)>& predicate) const {
    const OptionalEffectList& held = Effects();
    return held && predicate(*held);
}

void AEffectContainer::OnLoaded() {
    OptionalEffectList& held = MutableEffects();
    if (!held) return;
    std::erase(*held, nullptr);  // a file can contain null
    for (const IEffect::Ptr& effect : *held) {
        Unsubscribe(*effect);  // avoids a second subscription to an effect that was in the list before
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
    type.Field<&EffectContainer::_effects>("_effects").Json<&EffectContainer::_effects>("Effects").AfterFill<&EffectContainer::OnLoaded>();
}

EffectContainerProxy::EffectContainerProxy(IEffectDataContainer& effectDataContainer) : _effectDataContainer(&effectDataContainer) {
    OnLoaded();
}

// ---- Groups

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
