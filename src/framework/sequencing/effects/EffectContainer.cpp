#include "framework/sequencing/effects/EffectContainer.h"

#include <algorithm>

using namespace Engine;

namespace Orvik::EffectSystem {

bool EffectContainerExtensionMethods::ReactsTo(const TriggerEffects::ITriggerEffect& effect,
                                               const TriggerEffects::EffectTriggerDefinition& trigger) {
    return effect.HasTriggers() && std::ranges::any_of(*effect.Triggers(), [&](const auto& own) { return own.Get() == &trigger; });
}

// ---- Containers

void AEffectContainer::AddEffect(IEffect::Ptr effect, bool dispatchChangeEvent) {
    if (!effect) throw ArgumentNullError("effect", "a container holds no missing effects");
    HeldEffects& held = EffectsToChange();
    if (!held) held.emplace();
    Follow(*held->emplace_back(std::move(effect)));
    if (dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
}

bool AEffectContainer::RemoveEffect(IEffect& effect, bool dispatchChangeEvent) {
    HeldEffects& held = EffectsToChange();
    if (!held) return false;
    IEffect::Ptr removed;  // lives until all have heard of it
    if (const auto found = std::ranges::find(*held, &effect, &IEffect::Ptr::get); found != held->end()) {
        removed = std::move(*found);
        held->erase(found);
    }
    Unfollow(effect);
    if (removed && dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
    return removed != nullptr;
}

bool AEffectContainer::AnyList(const std::function<bool(const EffectList&)>& isSo) const {
    const HeldEffects& held = Effects();
    return held && isSo(*held);
}

void AEffectContainer::OnLoaded() {
    HeldEffects& held = EffectsToChange();
    if (!held) return;
    std::erase(*held, nullptr);  // in a foreign file
    for (const IEffect::Ptr& effect : *held) {
        Unfollow(*effect);  // one that was there before is not followed twice
        Follow(*effect);
    }
}

void AEffectContainer::Follow(IEffect& effect) {
    effect.OnDisposeEvent.Add({this, &AEffectContainer::RemoveEnded});
    effect.OnExpiredEvent.Add({this, &AEffectContainer::RemoveEnded});
    effect.OnEffectChanged.Add({this, &AEffectContainer::TellChanged});
}
void AEffectContainer::Unfollow(IEffect& effect) {
    effect.OnDisposeEvent.Remove({this, &AEffectContainer::RemoveEnded});
    effect.OnExpiredEvent.Remove({this, &AEffectContainer::RemoveEnded});
    effect.OnEffectChanged.Remove({this, &AEffectContainer::TellChanged});
}

void EffectContainer::Describe(TypeBuilder<EffectContainer>& type) {
    type.Field<&EffectContainer::_effects>("_effects").Json<&EffectContainer::_effects>("Effects").AfterFill<&EffectContainer::OnLoaded>();
}

EffectContainerProxy::EffectContainerProxy(IEffectDataContainer& effectDataContainer) : _effectDataContainer(&effectDataContainer) {
    OnLoaded();
}

// ---- Groups

void EffectContainerGroup::AddEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent) {
    std::erase(_effectContainers, nullptr);
    _effectContainers.push_back(&readonlyEffectContainer);
    readonlyEffectContainer.OnEffectsUpdatedEvent.Add({this, &EffectContainerGroup::TellUpdated});
    if (dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
}

bool EffectContainerGroup::RemoveEffectContainer(IReadonlyEffectContainer& readonlyEffectContainer, bool dispatchChangeEvent) {
    const auto found = std::ranges::find(_effectContainers, &readonlyEffectContainer, &Ref<IReadonlyEffectContainer>::Get);
    if (found == _effectContainers.end()) return false;
    _effectContainers.erase(found);
    readonlyEffectContainer.OnEffectsUpdatedEvent.Remove({this, &EffectContainerGroup::TellUpdated});
    if (dispatchChangeEvent) OnEffectsUpdatedEvent(*this);
    return true;
}

bool EffectContainerGroup::AnyList(const std::function<bool(const EffectList&)>& isSo) const {
    return std::ranges::any_of(_effectContainers, [&](const auto& container) { return container && container->AnyList(isSo); });
}

}  // namespace Orvik::EffectSystem
