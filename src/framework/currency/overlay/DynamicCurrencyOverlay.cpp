#include "framework/currency/overlay/DynamicCurrencyOverlay.h"

#include <climits>

#include "engine/motion/UiTweens.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Canvas.h"
#include "framework/currency/flyin/MultiCurrencyChunksManager.h"
#include "framework/currency/manager/CurrencyManager.h"

using namespace Engine;

namespace Orvik::CurrencySystem::Overlay {
namespace {

bool Contains(const ACurrencyOverlay::CurrencyList& list, const Ref<ABaseCurrencyDefinition>& currency) {
    return std::find(list.begin(), list.end(), currency) != list.end();
}

}  // namespace

void DynamicCurrencyOverlay::CurrencyFreeTimerID::Describe(TypeBuilder<CurrencyFreeTimerID>& type) {
    type.Field<&CurrencyFreeTimerID::CurrencyDefinition>("CurrencyDefinition").Field<&CurrencyFreeTimerID::TimerID>("TimerID");
}
void DynamicCurrencyOverlay::Describe(TypeBuilder<DynamicCurrencyOverlay>& type) {
    type.Base<ACurrencyOverlay>()
        .Field<&DynamicCurrencyOverlay::UpParentTransform>("UpParentTransform")
        .Field<&DynamicCurrencyOverlay::DownParentTransform>("DownParentTransform")
        .Field<&DynamicCurrencyOverlay::CanvasGroup>("CanvasGroup")
        .Field<&DynamicCurrencyOverlay::OverlayItemTemplate>("OverlayItemTemplate")
        .Field<&DynamicCurrencyOverlay::MultiCurrencyChunksManager>("MultiCurrencyChunksManager")
        .Field<&DynamicCurrencyOverlay::UpCurrencies>("UpCurrencies")
        .Field<&DynamicCurrencyOverlay::DownCurrencies>("DownCurrencies")
        .Field<&DynamicCurrencyOverlay::CurrencyFreeTimerIds>("CurrencyFreeTimerIds");
}

// ---- Changes in the wallet

void DynamicCurrencyOverlay::OnWake() {
    ACurrencyOverlay::OnWake();
    Core::AGame::WhenService<Global::ICurrencyManager>().Then({this, &DynamicCurrencyOverlay::WatchPockets});
}
void DynamicCurrencyOverlay::WatchPockets(Ref<Global::ICurrencyManager> manager) {
    for (const CurrencyList* list : {&UpCurrencies, &DownCurrencies})
        for (const auto& currency : *list) {
            Watch(manager->GetCurrencyPocket<int>(currency));
            Watch(manager->GetCurrencyPocket<double>(currency));
        }
}
template <class T> void DynamicCurrencyOverlay::Watch(Pockets::CurrencyPocket<T>* pocket) {
    if (!pocket) return;
    pocket->SignalOnCurrencyAnimateChange.AddListener({this, &DynamicCurrencyOverlay::OnCurrencyAnimateChange<T>});
    pocket->SignalOnCurrencyDisplayValueChange.AddListener({this, &DynamicCurrencyOverlay::OnCurrencyDisplayValueChange<T>});
}
template <class T>
void DynamicCurrencyOverlay::OnCurrencyAnimateChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyAnimatedChange<T>& change) {
    Item* item = GetActivatedPocket(pocket.Definition());
    if (!item) return;
    if (change.ChangeDelta < 0) {  // OnCurrencyDisplayValueChange animates the loss
        pocket.ApplyChangeToDisplayValue(change);
        return;
    }
    item->SetChunksAddedAnimationPromise(MultiCurrencyChunksManager->AnimateCurrency(
        CurrencyFlyIn::TruncateToInt(change.ChangeDelta), item->AnimationTarget(), pocket.Definition(), change.FromPosition, change.Delay));
}
template <class T>
void DynamicCurrencyOverlay::OnCurrencyDisplayValueChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyChange<T>& change) {
    Item* item = GetActivatedPocket(pocket.Definition());
    if (!item || change.ChangeDelta >= 0) return;
    if (const auto promise = MultiCurrencyChunksManager->AnimateCurrencySpend(CurrencyFlyIn::TruncateToInt(change.ChangeDelta),
                                                                              item->AnimationTarget(), pocket.Definition()))
        item->SetChunksSpentAnimationPromise(*promise);
}

// ---- Requests of windows

void DynamicCurrencyOverlay::SetWindowCurrencies(const CurrencyList& windowCurrencies) {
    WillRequireCurrencies(windowCurrencies);
    for (const auto& currency : windowCurrencies)
        if (Item* item = GetActivatedPocket(currency)) item->SetIsRequested(true);
    ReorderCurrencies();
}
void DynamicCurrencyOverlay::WillRequireCurrencies(const CurrencyList& windowCurrencies) {
    for (const Ref<Item>& item : _activeItems)
        if (!Contains(windowCurrencies, item->CurrencyDefinition())) item->SetIsRequested(false);
}
void DynamicCurrencyOverlay::IndicateNotEnoughCurrency(Ref<ABaseCurrencyDefinition> currency) {
    for (const Ref<Item>& item : _activeItems)
        if (CurrencyIDOf(item->CurrencyDefinition()) == CurrencyIDOf(currency)) item->AnimateNotEnoughCurrency();
}
void DynamicCurrencyOverlay::FinishGainAnimations() { MultiCurrencyChunksManager->FinishAllFlights(); }
void DynamicCurrencyOverlay::CancelAnimationNotEnoughCurrency(Item& item) { Tweens::Kill(item, true); }
void DynamicCurrencyOverlay::ReorderCurrencies(const CurrencyList& windowCurrencies) {
    if (windowCurrencies.empty()) return;
    for (const Ref<Item>& item : _activeItems) item->GetTransform().SetSiblingIndex(INT_MAX);
}
void DynamicCurrencyOverlay::ReorderCurrencies() {
    for (const CurrencyList* list : {&UpCurrencies, &DownCurrencies})
        for (const auto& currency : *list)
            if (Item* item = FindItem(currency)) item->GetTransform().SetSiblingIndex(INT_MAX);
}
void DynamicCurrencyOverlay::Fade(float from, float to, float duration) {
    CanvasGroup->SetAlpha(from);
    Tweens::Fade(*CanvasGroup, to, duration);
}

// ---- Bars

DynamicCurrencyOverlay::Item* DynamicCurrencyOverlay::FindItem(Ref<ABaseCurrencyDefinition> currency) const {
    for (const Ref<Item>& item : _activeItems)
        if (item->CurrencyDefinition() == currency) return item.Get();
    return nullptr;
}
DynamicCurrencyOverlay::Item* DynamicCurrencyOverlay::GetActivatedPocket(Ref<ABaseCurrencyDefinition> currency) {
    if (!currency) return nullptr;
    if (Item* item = FindItem(currency)) return item;
    if (Contains(UpCurrencies, currency)) return &AddOverlayItem(Location::Up, currency);
    if (Contains(DownCurrencies, currency)) return &AddOverlayItem(Location::Down, currency);
    return nullptr;
}
DynamicCurrencyOverlay::Item& DynamicCurrencyOverlay::AddOverlayItem(Location location, Ref<ABaseCurrencyDefinition> currency) {
    const Ref<Transform> parent = location == Location::Up ? UpParentTransform : DownParentTransform;
    Ref<Item> item;
    if (_items.empty()) {
        item = Instantiate(OverlayItemTemplate, parent)->Get<Item>();
    } else {
        item = _items.back();
        _items.pop_back();
        if (item->GetTransform().Parent() != parent.Get()) item->GetTransform().SetParent(parent, false);
        item->GetSceneObject().SetActive(true);
    }
    item->SetCurrencyDefinition(currency);
    item->OnStateUpdatedEvent.Add({this, &DynamicCurrencyOverlay::HandleItemStateUpdatedEvent});
    item->OnCurrencyUpdatedEvent.Add({this, &DynamicCurrencyOverlay::HandleCurrencyUpdatedEvent});
    const auto timer = std::find_if(CurrencyFreeTimerIds.begin(), CurrencyFreeTimerIds.end(),
                                    [&](const CurrencyFreeTimerID& entry) { return entry.CurrencyDefinition == currency; });
    item->SetTimerID(timer == CurrencyFreeTimerIds.end() ? "" : timer->TimerID);
    _activeItems.push_back(item);
    return *item;
}
void DynamicCurrencyOverlay::ReleaseItem(Item& item) {
    Tweens::Kill(item, true);
    item.OnStateUpdatedEvent.Remove({this, &DynamicCurrencyOverlay::HandleItemStateUpdatedEvent});
    item.OnCurrencyUpdatedEvent.Remove({this, &DynamicCurrencyOverlay::HandleCurrencyUpdatedEvent});
    item.SetTimerID("");
    std::erase(_activeItems, Ref<Item>(&item));
    _items.push_back(&item);
    item.GetSceneObject().SetActive(false);
}
void DynamicCurrencyOverlay::HandleItemStateUpdatedEvent(Item& item) {
    if (item.CurrentState() == Item::State::Hidden) ReleaseItem(item);
    const bool isAnyAdding = std::ranges::any_of(_activeItems, &Item::IsAnimatingAddedChunks);
    const bool isAnySpending = std::ranges::any_of(_activeItems, &Item::IsAnimatingSpentChunks);
    const bool wasAnyAdding = std::exchange(_isAnimatingAddedChunks, isAnyAdding);
    if (isAnyAdding != wasAnyAdding) OnChunksAnimationStateEvent();
    const bool wasAnySpending = std::exchange(_isAnimatingSpentChunks, isAnySpending);
    if (isAnySpending != wasAnySpending) OnChunksAnimationStateEvent();
}

}  // namespace Orvik::CurrencySystem::Overlay
