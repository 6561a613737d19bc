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

constexpr int LastSiblingIndex = INT_MAX;  // SetSiblingIndex() clamps this value to the index of the last sibling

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
    Core::AGame::WhenService<Global::ICurrencyManager>().Then({this, &DynamicCurrencyOverlay::ListenToPockets});
}
void DynamicCurrencyOverlay::ListenToPockets(Ref<Global::ICurrencyManager> manager) {
    for (const CurrencyList* list : {&UpCurrencies, &DownCurrencies})
        for (const auto& currency : *list) {
            // The pocket contains either ints or doubles, so one of these calls gets null and does nothing.
            ListenTo(manager->GetCurrencyPocket<int>(currency));
            ListenTo(manager->GetCurrencyPocket<double>(currency));
        }
}
template <class T> void DynamicCurrencyOverlay::ListenTo(Pockets::CurrencyPocket<T>* pocket) {
    if (!pocket) return;
    pocket->SignalOnCurrencyAnimateChange.AddListener({this, &DynamicCurrencyOverlay::OnCurrencyAnimateChange<T>});
    pocket->SignalOnCurrencyDisplayValueChange.AddListener({this, &DynamicCurrencyOverlay::OnCurrencyDisplayValueChange<T>});
}
template <class T>
void DynamicCurrencyOverlay::OnCurrencyAnimateChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyAnimatedChange<T>& change) {
    // Find the bar that shows the balance of this currency, or add the bar. The result is null if the currency never has a bar.
    Item* currencyBar = GetActivatedPocket(pocket.Definition());
    if (!currencyBar) return;

    // A loss changes the displayed balance immediately. The pocket then calls OnCurrencyDisplayValueChange(), which animates the loss.
    const bool isLoss = change.ChangeDelta < 0;
    if (isLoss)
        pocket.ApplyChangeToDisplayValue(change);
    else
        AnimateGain(*currencyBar, pocket, change);
}
// Lets symbols of the currency fly to the bar.
template <class T> void DynamicCurrencyOverlay::AnimateGain(Item& currencyBar, const Pockets::CurrencyPocket<T>& pocket,
                                                            const Pockets::CurrencyAnimatedChange<T>& change) {
    const int amount = CurrencyFlyIn::TruncateToInt(change.ChangeDelta);
    const auto arrivalPromise = MultiCurrencyChunksManager->AnimateCurrency(amount, currencyBar.AnimationTarget(), pocket.Definition(),
                                                                            change.FromPosition, change.Delay);
    currencyBar.SetChunksAddedAnimationPromise(arrivalPromise);  // the bar stays visible until the whole amount has arrived
}
template <class T>
void DynamicCurrencyOverlay::OnCurrencyDisplayValueChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyChange<T>& change) {
    Item* bar = GetActivatedPocket(pocket.Definition());
    if (!bar || change.ChangeDelta >= 0) return;
    const int amount = CurrencyFlyIn::TruncateToInt(change.ChangeDelta);
    const auto promise = MultiCurrencyChunksManager->AnimateCurrencySpend(amount, bar->AnimationTarget(), pocket.Definition());
    if (promise) bar->SetChunksSpentAnimationPromise(*promise);
}

// ---- Requests of windows

void DynamicCurrencyOverlay::SetWindowCurrencies(const CurrencyList& windowCurrencies) {
    WillRequireCurrencies(windowCurrencies);
    for (const auto& currency : windowCurrencies) {
        Item* item = GetActivatedPocket(currency);
        if (item) item->SetIsRequested(true);
    }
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
void DynamicCurrencyOverlay::CancelAnimationNotEnoughCurrency(Item& item) { Tweens::Kill(item, /*complete=*/true); }
void DynamicCurrencyOverlay::ReorderCurrencies(const CurrencyList& windowCurrencies) {
    if (windowCurrencies.empty()) return;
    for (const Ref<Item>& item : _activeItems) item->GetTransform().SetSiblingIndex(LastSiblingIndex);
}
void DynamicCurrencyOverlay::ReorderCurrencies() {
    for (const CurrencyList* list : {&UpCurrencies, &DownCurrencies})
        for (const auto& currency : *list) {
            Item* item = FindItem(currency);
            if (item) item->GetTransform().SetSiblingIndex(LastSiblingIndex);
        }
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
    Item* activeItem = FindItem(currency);
    if (activeItem) return activeItem;
    if (Contains(UpCurrencies, currency)) return &AddOverlayItem(Location::Up, currency);
    if (Contains(DownCurrencies, currency)) return &AddOverlayItem(Location::Down, currency);
    return nullptr;
}
DynamicCurrencyOverlay::Item& DynamicCurrencyOverlay::AddOverlayItem(Location location, Ref<ABaseCurrencyDefinition> currency) {
    Item& item = ReuseOrCreateItem(location == Location::Up ? UpParentTransform : DownParentTransform);
    item.SetCurrencyDefinition(currency);
    item.OnStateUpdatedEvent.Add({this, &DynamicCurrencyOverlay::HandleItemStateUpdatedEvent});
    item.OnCurrencyUpdatedEvent.Add({this, &DynamicCurrencyOverlay::HandleCurrencyUpdatedEvent});
    item.SetTimerID(FindTimerID(currency));
    _activeItems.push_back(&item);
    return item;
}
DynamicCurrencyOverlay::Item& DynamicCurrencyOverlay::ReuseOrCreateItem(Ref<Transform> parent) {
    std::vector<Ref<Item>>& pooledItems = _items;
    if (pooledItems.empty()) {
        const Ref<Item> newItem = Instantiate(OverlayItemTemplate, parent)->Get<Item>();
        return *newItem;
    }

    const Ref<Item> item = pooledItems.back();
    pooledItems.pop_back();
    if (item->GetTransform().Parent() != parent.Get()) item->GetTransform().SetParent(parent, /*keepWorldPose=*/false);
    item->GetSceneObject().SetActive(true);
    return *item;
}
std::string DynamicCurrencyOverlay::FindTimerID(Ref<ABaseCurrencyDefinition> currency) const {
    for (const CurrencyFreeTimerID& entry : CurrencyFreeTimerIds)
        if (entry.CurrencyDefinition == currency) return entry.TimerID;
    return {};
}
void DynamicCurrencyOverlay::ReleaseItem(Item& item) {
    Tweens::Kill(item, /*complete=*/true);
    item.OnStateUpdatedEvent.Remove({this, &DynamicCurrencyOverlay::HandleItemStateUpdatedEvent});
    item.OnCurrencyUpdatedEvent.Remove({this, &DynamicCurrencyOverlay::HandleCurrencyUpdatedEvent});
    item.SetTimerID("");
    std::erase(_activeItems, Ref<Item>(&item));
    _items.push_back(&item);
    item.GetSceneObject().SetActive(false);
}
void DynamicCurrencyOverlay::HandleItemStateUpdatedEvent(Item& item) {
    if (item.CurrentState() == Item::State::Hidden) ReleaseItem(item);

    // Send an event when the first bar starts to animate a gain, and when the last bar has finished. Do the same for losses.
    const bool isAnyBarGaining = std::ranges::any_of(_activeItems, &Item::IsAnimatingAddedChunks);
    const bool isAnyBarLosing = std::ranges::any_of(_activeItems, &Item::IsAnimatingSpentChunks);
    if (isAnyBarGaining != _isAnimatingAddedChunks) {
        _isAnimatingAddedChunks = isAnyBarGaining;
        OnChunksAnimationStateEvent();
    }
    if (isAnyBarLosing != _isAnimatingSpentChunks) {
        _isAnimatingSpentChunks = isAnyBarLosing;
        OnChunksAnimationStateEvent();
    }
}

}  // namespace Orvik::CurrencySystem::Overlay
