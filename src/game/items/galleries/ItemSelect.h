#pragma once
#include <array>

#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/ui/states/Toggles.h"
#include "framework/view/ParentViewBehaviour.h"
#include "game/items/galleries/ItemSelectPaging.h"
#include "game/meta/kit/widgets/TemplateLayout.h"

// Base classes of the galleries for weapons and outfits, see WeaponSelect.h and OutfitSelect.h. A gallery shows the items of one kind, page
// by page. A tap on an item that the player owns selects this item.
namespace Kelmar::View::ItemSelect {

enum class ItemDisplayState : int { Empty = 0, Locked = 1, Available = 2, Selected = 3 };
inline std::array<Engine::EnumName, 4> EnumNames(ItemDisplayState) {
    return {{{"Empty", 0}, {"Locked", 1}, {"Available", 2}, {"Selected", 3}}};
}

// A cell that shows one item.
template <class TItem> class AItemDisplay : public Orvik::View::ParentViewBehaviour {
public:
    using Manager = Items::_Common::AItemsManager<typename TItem::DefinitionType>;

    static void Describe(Engine::TypeBuilder<AItemDisplay>& type) {
        type.template Name<TItem>("Kelmar.View.ItemSelect.AItemDisplay")
            .template Base<ParentViewBehaviour>()
            .template Field<&AItemDisplay::stateSwitcher>("stateSwitcher")
            .template Field<&AItemDisplay::itemNameDisplay>("itemNameDisplay")
            .template Field<&AItemDisplay::button>("button");
    }
    void LinkItem(TItem* item) {  // null makes the cell empty
        UnlinkItem();
        _linkedItem = item;
        if (item) {
            Apply(*item);
            if (itemNameDisplay) itemNameDisplay->SetText(item->Definition().DisplayName().GetTranslation());
        }
        ApplyState();
        if (item) RegisterListeners(*item);
    }
    void UnlinkItem() {
        if (TItem* item = _linkedItem.Get()) UnregisterListeners(*item);
        _linkedItem = {};
    }

protected:
    TItem* LinkedItem() const { return _linkedItem.Get(); }
    virtual void Apply(TItem& item) = 0;  // shows the item; called by LinkItem()
    virtual void RegisterListeners(TItem&) {}
    virtual void UnregisterListeners(TItem&) {}
    virtual void OnClick() {
        auto* manager = Orvik::Core::AGame::Service<Manager>();
        if (manager && _linkedItem && _linkedItem->IsOwned()) manager->SetActiveItem(&_linkedItem->Definition());
    }

    void OnShow() override {
        ParentViewBehaviour::OnShow();
        this->ListenWhileShown(button->SignalClicked(), {this, &AItemDisplay::OnClick});
        if (auto* variable = ActiveItemVariable()) variable->RegisterAutoUpdate({this, &AItemDisplay::OnActiveItemChanged});
    }
    void OnHide() override {
        if (auto* variable = ActiveItemVariable()) variable->UnregisterAutoUpdate({this, &AItemDisplay::OnActiveItemChanged});
        ParentViewBehaviour::OnHide();
    }
    void OnDestroy() override {
        UnlinkItem();
        ParentViewBehaviour::OnDestroy();
    }

private:
    static typename Manager::Variable* ActiveItemVariable() {
        auto* manager = Orvik::Core::AGame::Service<Manager>();
        return manager ? &manager->ActiveItemVariable() : nullptr;
    }
    ItemDisplayState DetermineState() const {
        if (!_linkedItem) return ItemDisplayState::Empty;
        const auto* variable = ActiveItemVariable();
        if (variable && variable->Value() == Engine::Ref(&_linkedItem->Definition())) return ItemDisplayState::Selected;
        return _linkedItem->IsOwned() ? ItemDisplayState::Available : ItemDisplayState::Locked;
    }
    void OnActiveItemChanged(typename Manager::Variable*, const Engine::Ref<typename TItem::DefinitionType>&) { ApplyState(); }
    void ApplyState() {
        if (stateSwitcher) stateSwitcher->ApplyState(DetermineState());
    }

    Engine::Ref<Orvik::StateControls::StateChange::AMultiStateBehaviour> stateSwitcher;  // optional
    Engine::Ref<Engine::RichTextLabel> itemNameDisplay;                                  // optional
    Engine::Ref<Engine::Button> button;
    Engine::Ref<TItem> _linkedItem;
};

template <class TItem> class AItemSelectPage : public Orvik::View::ParentViewBehaviour {
public:
    using PageData = Items::_Common::ItemSelectPageData<TItem>;
    static void Describe(Engine::TypeBuilder<AItemSelectPage>& type) {
        type.template Name<TItem>("Kelmar.View.ItemSelect.AItemSelectPage").template Base<ParentViewBehaviour>();
    }
    virtual void Initialize(const PageData& pageData) = 0;
    virtual int GetCapacity() const = 0;
};

template <class TItem, class TPage> class AItemSelectView : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AItemSelectView>& type) {
        type.template Name<TPage>("Kelmar.View.ItemSelect.AItemSelectView")
            .template Base<AViewBehaviour>()
            .template Field<&AItemSelectView::contentPage>("contentPage")
            .template Field<&AItemSelectView::categoryNameDisplay>("categoryNameDisplay")
            .template Field<&AItemSelectView::categoryNameButton>("categoryNameButton")
            .template Field<&AItemSelectView::categoryTicks>("categoryTicks")
            .template Field<&AItemSelectView::arrowLeft>("arrowLeft")
            .template Field<&AItemSelectView::arrowRight>("arrowRight");
    }
    void OnShowView(Orvik::View::BaseParentViewBehaviour* parentView) override {
        AViewBehaviour::OnShowView(parentView);
        Initialize();
    }
    void OnHideView(Orvik::View::BaseParentViewBehaviour* parentView) override {
        Terminate();
        AViewBehaviour::OnHideView(parentView);
    }
    void GoToPreviousPage() { GoToPage(_currentPageIndex - 1); }
    void GoToNextPage() { GoToPage(_currentPageIndex + 1); }
    void GoToPage(int pageIndex) {  // wraps around at both ends
        const int count = static_cast<int>(_paging.Pages().size());
        if (count == 0) {
            contentPage->Initialize({});
            categoryNameDisplay->SetText("");
            return;
        }
        _currentPageIndex = (pageIndex % count + count) % count;
        const auto& page = _paging.Pages()[static_cast<std::size_t>(_currentPageIndex)];
        contentPage->Initialize(page);
        categoryNameDisplay->SetText(page.Category->Title().GetTranslation());
        categoryTicks.ForEachActive([this](int index, ToggleState& tick) { tick.SetState(index == _currentPageIndex); });
    }
    int GetCapacity() const { return contentPage->GetCapacity(); }

private:
    using ToggleState = Orvik::StateControls::Toggle::ToggleState;

    void Initialize() {
        _paging = Items::_Common::ItemSelectPagingBuilder<TItem>::Build(GetCapacity());
        arrowLeft->SignalClicked().AddListener({this, &AItemSelectView::GoToPreviousPage});
        arrowRight->SignalClicked().AddListener({this, &AItemSelectView::GoToNextPage});
        categoryNameButton->SignalClicked().AddListener({this, &AItemSelectView::GoToNextPage});
        categoryTicks.SetCount(static_cast<int>(_paging.Pages().size()));
        categoryTicks.ForEachActive([this](int index, ToggleState& tick) { ConnectTick(tick, index); });
        GoToPage(_paging.GetPageIndexWithSelectedSkin());
    }
    void ConnectTick(ToggleState& tick, int pageIndex) {  // when the player clicks the tick, the gallery goes to this page
        const Engine::Ref<Engine::Button> button = tick.template Get<Engine::Button>();
        if (!button) return;
        const Engine::Callback<void()> onTickClicked(this, [this, pageIndex] { GoToPage(pageIndex); });
        button->SignalClicked().AddListener(onTickClicked);
        _actionsOnTermination.push_back([button, onTickClicked] {
            if (button) button->SignalClicked().RemoveListener(onTickClicked);
        });
    }
    void Terminate() {
        if (arrowLeft) arrowLeft->SignalClicked().RemoveListener({this, &AItemSelectView::GoToPreviousPage});
        if (arrowRight) arrowRight->SignalClicked().RemoveListener({this, &AItemSelectView::GoToNextPage});
        if (categoryNameButton) categoryNameButton->SignalClicked().RemoveListener({this, &AItemSelectView::GoToNextPage});
        const auto actions = std::exchange(_actionsOnTermination, {});
        for (const Engine::Callback<void()>& action : actions) action();
    }

    Engine::Ref<TPage> contentPage;
    Engine::Ref<Engine::RichTextLabel> categoryNameDisplay;
    Engine::Ref<Engine::Button> categoryNameButton, arrowLeft, arrowRight;
    UI::TemplateLayout<ToggleState> categoryTicks;  // the page indicator, with one tick for each page

    Items::_Common::ItemSelectPaging<TItem> _paging;
    int _currentPageIndex = 0;
    std::vector<Engine::Callback<void()>> _actionsOnTermination;
};

}  // namespace Kelmar::View::ItemSelect
