#pragma once
#include "framework/currency/overlay/CurrencyOverlayItem.h"

namespace Engine {
class CanvasGroup;
}
namespace Orvik::CurrencyFlyIn {
class MultiCurrencyChunksManager;
}
namespace Orvik::CurrencySystem::Global {
class ICurrencyManager;
}
namespace Orvik::CurrencySystem::Overlay {

class ACurrencyOverlay : public Orvik::View::ParentViewBehaviour {  // interface of the currency bars above all windows
public:
    using CurrencyList = std::vector<Engine::Ref<ABaseCurrencyDefinition>>;
    static void Describe(Engine::TypeBuilder<ACurrencyOverlay>& type) { type.Base<ParentViewBehaviour>(); }
    // Shows the bars of these currencies and hides all other bars. A bar that is animating a change of its balance is hidden afterwards.
    virtual void SetWindowCurrencies(const CurrencyList& windowCurrencies) = 0;
    // Call this function when a window starts to open. Hides the bars that the window does not need, like SetWindowCurrencies(), but does
    // not show the missing bars yet.
    virtual void WillRequireCurrencies(const CurrencyList& windowCurrencies) = 0;
    virtual void IndicateNotEnoughCurrency(Engine::Ref<ABaseCurrencyDefinition> currency) = 0;
    virtual void FinishGainAnimations() = 0;  // ends the animations immediately, which updates the display values
};

// The currency bars above all windows. Each currency in the lists UpCurrencies and DownCurrencies can have a bar. A bar also appears while
// a change of its balance is animated. SetWindowCurrencies() sorts the bars in the order of the lists.
class DynamicCurrencyOverlay : public ACurrencyOverlay {
public:
    enum class Location : int { Up = 0, Down = 1 };
    using Item = DynamicCurrencyOverlayItem;
    static void Describe(Engine::TypeBuilder<DynamicCurrencyOverlay>& type);

    void SetWindowCurrencies(const CurrencyList& windowCurrencies) override;
    void WillRequireCurrencies(const CurrencyList& windowCurrencies) override;
    void IndicateNotEnoughCurrency(Engine::Ref<ABaseCurrencyDefinition> currency) override;
    void FinishGainAnimations() override;
    static void AnimateNotEnoughCurrency(Item& item) { item.AnimateNotEnoughCurrency(); }
    static void CancelAnimationNotEnoughCurrency(Item& item);  // restores the normal colours immediately
    // Sorts the bars in the order of ActiveItems(), whatever currencies the list contains. If the list is empty, the function does nothing.
    void ReorderCurrencies(const CurrencyList& windowCurrencies);
    void AnimateIn(float duration) { Fade(0, 1, duration); }
    void AnimateOut(float duration) { Fade(1, 0, duration); }

    const std::vector<Engine::Ref<Item>>& ActiveItems() const { return _activeItems; }  // in the order in which they were added
    bool IsAnimatingAddedChunks() const { return _isAnimatingAddedChunks; }             // true while any bar animates a gain
    bool IsAnimatingSpentChunks() const { return _isAnimatingSpentChunks; }             // true while any bar animates a loss
    Engine::CallbackList<> OnChunksAnimationStateEvent;  // called when IsAnimatingAddedChunks or IsAnimatingSpentChunks changes
    Engine::CallbackList<Item&> OnDisplayedCurrencyUpdatedEvent;

protected:
    void OnWake() override;

private:
    struct CurrencyFreeTimerID {
        static void Describe(Engine::TypeBuilder<CurrencyFreeTimerID>& type);
        Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition;
        std::string TimerID;
    };
    void ListenToPockets(Engine::Ref<Global::ICurrencyManager> manager);
    template <class T> void ListenTo(Pockets::CurrencyPocket<T>* pocket);
    template <class T> void OnCurrencyAnimateChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyAnimatedChange<T>& change);
    template <class T>
    void AnimateGain(Item& currencyBar, const Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyAnimatedChange<T>& change);
    template <class T> void OnCurrencyDisplayValueChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyChange<T>& change);
    Item* FindItem(Engine::Ref<ABaseCurrencyDefinition> currency) const;
    // Finds or creates the bar of the currency. Returns null if the currency is neither in UpCurrencies nor in DownCurrencies.
    Item* GetActivatedPocket(Engine::Ref<ABaseCurrencyDefinition> currency);
    Item& AddOverlayItem(Location location, Engine::Ref<ABaseCurrencyDefinition> currency);
    Item& ReuseOrCreateItem(Engine::Ref<Engine::Transform> parent);
    std::string FindTimerID(Engine::Ref<ABaseCurrencyDefinition> currency) const;  // empty if the bar of the currency has no badge
    void ReleaseItem(Item& item);
    void ReorderCurrencies();
    void HandleItemStateUpdatedEvent(Item& item);
    void HandleCurrencyUpdatedEvent(Item& item) { OnDisplayedCurrencyUpdatedEvent(item); }
    void Fade(float from, float to, float duration);

    Engine::Ref<Engine::Transform> UpParentTransform, DownParentTransform;
    Engine::Ref<Engine::CanvasGroup> CanvasGroup;
    Engine::Ref<Engine::SceneObject> OverlayItemTemplate;
    Engine::Ref<CurrencyFlyIn::MultiCurrencyChunksManager> MultiCurrencyChunksManager;
    CurrencyList UpCurrencies, DownCurrencies;
    std::vector<CurrencyFreeTimerID> CurrencyFreeTimerIds;  // timers that show and hide the badges of the bars

    std::vector<Engine::Ref<Item>> _activeItems;
    std::vector<Engine::Ref<Item>> _items;  // hidden bars that can be reused
    bool _isAnimatingAddedChunks = false, _isAnimatingSpentChunks = false;
};

}  // namespace Orvik::CurrencySystem::Overlay
