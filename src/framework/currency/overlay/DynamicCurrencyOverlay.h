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

class ACurrencyOverlay : public Orvik::View::ParentViewBehaviour {
public:
    using CurrencyList = std::vector<Engine::Ref<ABaseCurrencyDefinition>>;
    static void Describe(Engine::TypeBuilder<ACurrencyOverlay>& type) { type.Base<ParentViewBehaviour>(); }
    virtual void SetWindowCurrencies(const CurrencyList& windowCurrencies) = 0;    // shows the bars of the focused window, hides others
    virtual void WillRequireCurrencies(const CurrencyList& windowCurrencies) = 0;  // hides bars that the next window does not need
    virtual void IndicateNotEnoughCurrency(Engine::Ref<ABaseCurrencyDefinition> currency) = 0;
    virtual void FinishGainAnimations() = 0;  // all gains that still fly to their bars arrive at once
};

// The currency bars above all windows. A bar appears by itself when the balance in the player's global wallet changes: gains fly to the
// bar, losses fall from it. Only currencies in UpCurrencies and DownCurrencies have a bar. The bars have the order of these lists.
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
    static void CancelAnimationNotEnoughCurrency(Item& item);  // restores the normal look at once
    // Arranges the bars in the order of ActiveItems, whichever currencies the list contains. Does nothing if the list is empty.
    void ReorderCurrencies(const CurrencyList& windowCurrencies);
    void AnimateIn(float duration) { Fade(0, 1, duration); }
    void AnimateOut(float duration) { Fade(1, 0, duration); }

    const std::vector<Engine::Ref<Item>>& ActiveItems() const { return _activeItems; }  // in the order in which they appeared
    bool IsAnimatingAddedChunks() const { return _isAnimatingAddedChunks; }             // in any bar
    bool IsAnimatingSpentChunks() const { return _isAnimatingSpentChunks; }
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
    void WatchPockets(Engine::Ref<Global::ICurrencyManager> manager);
    template <class T> void Watch(Pockets::CurrencyPocket<T>* pocket);
    template <class T> void OnCurrencyAnimateChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyAnimatedChange<T>& change);
    template <class T> void OnCurrencyDisplayValueChange(Pockets::CurrencyPocket<T>& pocket, const Pockets::CurrencyChange<T>& change);
    Item* FindItem(Engine::Ref<ABaseCurrencyDefinition> currency) const;
    // Returns the bar of the currency and creates it if needed. Returns null for a currency that has no bar.
    Item* GetActivatedPocket(Engine::Ref<ABaseCurrencyDefinition> currency);
    Item& AddOverlayItem(Location location, Engine::Ref<ABaseCurrencyDefinition> currency);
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
    std::vector<CurrencyFreeTimerID> CurrencyFreeTimerIds;  // the badges of the bars show these timers

    std::vector<Engine::Ref<Item>> _activeItems;
    std::vector<Engine::Ref<Item>> _items;  // hidden, for reuse
    bool _isAnimatingAddedChunks = false, _isAnimatingSpentChunks = false;
};

}  // namespace Orvik::CurrencySystem::Overlay
