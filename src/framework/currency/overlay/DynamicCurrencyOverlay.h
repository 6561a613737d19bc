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
    virtual void SetWindowCurrencies(const CurrencyList& windowCurrencies) = 0;    // of the window in focus: just these are shown
    virtual void WillRequireCurrencies(const CurrencyList& windowCurrencies) = 0;  // of the next one: the others may go already
    virtual void IndicateNotEnoughCurrency(Engine::Ref<ABaseCurrencyDefinition> currency) = 0;
    virtual void LandGains() = 0;  // those that still fly to their bars
};

// The strip of currency bars above all windows. Bars come and go by themselves: gains of the player's wallet fly into theirs, losses
// fall from it. Only listed currencies have one; the lists give their order.
class DynamicCurrencyOverlay : public ACurrencyOverlay {
public:
    enum class Location : int { Up = 0, Down = 1 };
    using Item = DynamicCurrencyOverlayItem;
    static void Describe(Engine::TypeBuilder<DynamicCurrencyOverlay>& type);

    void SetWindowCurrencies(const CurrencyList& windowCurrencies) override;
    void WillRequireCurrencies(const CurrencyList& windowCurrencies) override;
    void IndicateNotEnoughCurrency(Engine::Ref<ABaseCurrencyDefinition> currency) override;
    void LandGains() override;
    static void AnimateNotEnoughCurrency(Item& item) { item.AnimateNotEnoughCurrency(); }
    static void CancelAnimationNotEnoughCurrency(Item& item);      // it is as before at once
    void ReorderCurrencies(const CurrencyList& windowCurrencies);  // an empty list: nothing. Else to the order of ActiveItems
    void AnimateIn(float duration) { Fade(0, 1, duration); }
    void AnimateOut(float duration) { Fade(1, 0, duration); }

    const std::vector<Engine::Ref<Item>>& ActiveItems() const { return _activeItems; }  // in the order they were taken
    bool IsAnimatingAddedChunks() const { return _isAnimatingAddedChunks; }             // in any bar
    bool IsAnimatingSpentChunks() const { return _isAnimatingSpentChunks; }
    Engine::CallbackList<> OnChunksAnimationStateEvent;  // one of these two has changed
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
    Item* GetActivatedPocket(Engine::Ref<ABaseCurrencyDefinition> currency);  // the bar, made if need be; none: it is not listed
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
    std::vector<CurrencyFreeTimerID> CurrencyFreeTimerIds;  // for the bars' badges

    std::vector<Engine::Ref<Item>> _activeItems, _items;  // the latter for reuse
    bool _isAnimatingAddedChunks = false, _isAnimatingSpentChunks = false;
};

}  // namespace Orvik::CurrencySystem::Overlay
