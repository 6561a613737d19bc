#include "game/meta/comics/ComicsWindowController.h"

#include <algorithm>

#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "game/meta/comics/ComicDefinition.h"
#include "game/meta/comics/ComicPageController.h"
#include "game/meta/comics/ComicsScrollView.h"
#include "game/playback/sounds/SoundManager.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Kelmar::Comics {

void ComicPageTickController::Describe(TypeBuilder<ComicPageTickController>& type) {
    type.Base<Component>()
        .Field<&ComicPageTickController::_StateBehaviour>("_StateBehaviour")
        .Field<&ComicPageTickController::_Text>("_Text")
        .Field<&ComicPageTickController::_Button>("_Button");
}
void ComicPageTickController::SetText(std::string_view text) { _Text->SetText(text); }
void ComicPageTickController::SetState(ComicPageTickState state) { _StateBehaviour->ApplyState(state); }

void PageSelectButtonController::Describe(TypeBuilder<PageSelectButtonController>& type) {
    type.Base<Component>().Field<&PageSelectButtonController::_Button>("_Button").Field<&PageSelectButtonController::_LabelText>(
        "_LabelText");
}

void ComicsWindowController::Describe(TypeBuilder<ComicsWindowController>& type) {
    type.Base<KelmarWindowController>()
        .Field<&ComicsWindowController::_PagesScrollView>("_PagesScrollView")
        .Field<&ComicsWindowController::_ButtonPrev>("_ButtonPrev")
        .Field<&ComicsWindowController::_ButtonNext>("_ButtonNext")
        .Field<&ComicsWindowController::_PageTicks>("_PageTicks");
}

void ComicsWindowController::OnWake() {
    KelmarWindowController::OnWake();
    _PagesScrollView->FocusedPageChangedSignal.AddListener({this, &ComicsWindowController::OnFocusedPageChanged});
    _PagesScrollView->CurrentPageChangedSignal.AddListener({this, &ComicsWindowController::OnCurrentPageChanged});
    _ButtonPrev->SignalClicked().AddListener({this, &ComicsWindowController::OnPrevClicked});
    _ButtonNext->SignalClicked().AddListener({this, &ComicsWindowController::OnNextClicked});
    _comicPaginationPageLinks.resize(_PageTicks.size());
    for (std::size_t i = 0; i < _PageTicks.size(); ++i)
        _PageTicks[i]->Button().SignalClicked().AddListener({this, [this, i] { OnTickClicked(i); }});
    _comicsManager = AGame::Service<ComicsManager>();
    if (!_comicsManager) return;
    _comicPagesPaginationHelper = _comicsManager->UnlockedStoryComicPages();
    _comicPagesPaginationHelper.emplace_back();
    const std::vector<Comic> special = _comicsManager->UnlockedSpecialComicPages();
    _comicPagesPaginationHelper.insert(_comicPagesPaginationHelper.end(), special.begin(), special.end());
}
void ComicsWindowController::OnStart() {
    if (!_comicsManager) return;
    Comic first = TypedContext() ? TypedContext()->ComicToFocus() : Comic();
    if (!first) _comicsManager->TryGetFirstNewComic(first);
    _PagesScrollView->UpdateData(_comicsManager->AllUnlockedPages(), first);
    if (first) SetInitialNewPage(first);
}
void ComicsWindowController::OnDestroy() {
    KelmarWindowController::OnDestroy();
    if (_comicsManager) _comicsManager->ClearAllRenderers();
}
void ComicsWindowController::OnWindowOpening() {
    KelmarWindowController::OnWindowOpening();
    if (auto* sounds = AGame::Service<Sound::SoundManager>()) sounds->FadeAllExceptComics(false);
}
void ComicsWindowController::OnWindowClosing() {
    KelmarWindowController::OnWindowClosing();
    if (auto* sounds = AGame::Service<Sound::SoundManager>()) sounds->FadeAllExceptComics(true);
}

void ComicsWindowController::SetInitialNewPage(const Comic& page) {
    _PagesScrollView->SetPage(page);
    ComicPageDisplay* display = nullptr;
    if (!_PagesScrollView->TryGetDisplayForPage(page, display) || !display->CurrentPage()) return;
    SetPageTurningEnabled(false);
    display->CurrentPage()->RevealCompletedSignal.AddListener({this, &ComicsWindowController::OnFirstPageRevealed});
}
void ComicsWindowController::SetPageTurningEnabled(bool enabled) {
    for (const auto& tick : _PageTicks) {
        tick->Button().SetInteractable(enabled);
        tick->GetSceneObject().SetActive(enabled);
    }
    _PagesScrollView->SetScrollingEnabled(enabled);
    _isPageTurningEnabled = enabled;
    UpdatePageTurnButtons();
}
void ComicsWindowController::UpdatePageTurnButtons() {  // hides the buttons that cannot turn the page
    for (const auto& button : {_ButtonPrev, _ButtonNext})
        button->GetSceneObject().SetActive(_isPageTurningEnabled && button->IsInteractableItself());
}

void ComicsWindowController::OnFocusedPageChanged(int pageIndex) {
    const Comic focused = _PagesScrollView->GetPageDefinitionByIndex(pageIndex);
    for (const auto& cell : _PagesScrollView->Cells()) {
        const auto* display = Cast<ComicPageDisplay>(cell.Get());
        if (!display || !display->CurrentPage()) continue;
        const Comic comic = display->CurrentComicDefinition();
        const bool isNew = comic->LinkedSaveData()->IsNew();
        const bool isReadFirstTime = isNew && comic == focused;
        if (isReadFirstTime) {
            comic->LinkedSaveData()->SetIsNew(false);
            comic->ExecuteStoryEvents();
        }
        display->CurrentPage()->SetCovered(isNew);  // new pages beside the focused one stay covered
        if (isReadFirstTime) display->CurrentPage()->PlayRevealEffect();
    }
}
void ComicsWindowController::OnCurrentPageChanged(int pageIndex) {
    _ButtonPrev->SetInteractable(pageIndex > 0);
    _ButtonNext->SetInteractable(pageIndex < _PagesScrollView->TotalPageCount() - 1);
    UpdatePageTurnButtons();
    UpdatePagination(pageIndex);
}
void ComicsWindowController::UpdatePagination(int currentPageIndex) {
    const auto& pages = _comicPagesPaginationHelper;
    const int tickCount = static_cast<int>(_PageTicks.size()), pageCount = static_cast<int>(pages.size());
    const auto found = std::find(pages.begin(), pages.end(), _PagesScrollView->GetPageDefinitionByIndex(currentPageIndex));
    const int current = found == pages.end() ? -1 : static_cast<int>(found - pages.begin());

    // The current page is shown by the tick in the middle, except near the start.
    const int firstShown = std::max(current - tickCount / 2, 0);
    for (int i = 0; i < tickCount; ++i) {
        const int pageIndex = firstShown + i;
        const Comic page = pageIndex < pageCount ? pages[pageIndex] : Comic();
        _comicPaginationPageLinks[i] = page;
        if (!page) {
            _PageTicks[i]->SetState(ComicPageTickState::Locked);
            continue;
        }
        _PageTicks[i]->SetText(_comicsManager->GetComicIndexLabel(page));
        _PageTicks[i]->SetState(pageIndex == current ? ComicPageTickState::Selected : ComicPageTickState::Normal);
    }
}
void ComicsWindowController::OnTickClicked(std::size_t tickIndex) {
    const Comic page = _comicPaginationPageLinks[tickIndex];  // a copy, because SetPage() changes the links
    if (page) _PagesScrollView->SetPage(page);
}
void ComicsWindowController::TurnPages(int pages) {
    const int last = std::max(_PagesScrollView->TotalPageCount() - 1, 0);
    _PagesScrollView->ScrollToIndex(std::clamp(_PagesScrollView->CurrentPageIndex() + pages, 0, last));
}

}  // namespace Kelmar::Comics
