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
    ListenToPageTicks();

    _comicsManager = AGame::Service<ComicsManager>();
    if (_comicsManager) ListUnlockedPages();
}
void ComicsWindowController::ListenToPageTicks() {
    // Each tick is a button that opens a page. UpdatePagination() chooses the pages.
    _comicPaginationPageLinks.resize(_PageTicks.size());
    for (std::size_t i = 0; i < _PageTicks.size(); ++i)
        _PageTicks[i]->Button().SignalClicked().AddListener({this, [this, i] { OnTickClicked(i); }});
}
void ComicsWindowController::ListUnlockedPages() {
    _comicPagesPaginationHelper = _comicsManager->UnlockedStoryComicPages();
    const Comic separator;
    _comicPagesPaginationHelper.push_back(separator);
    const std::vector<Comic> specialPages = _comicsManager->UnlockedSpecialComicPages();
    _comicPagesPaginationHelper.insert(_comicPagesPaginationHelper.end(), specialPages.begin(), specialPages.end());
}
void ComicsWindowController::OnStart() {
    if (!_comicsManager) return;
    Comic initialPage = TypedContext() ? TypedContext()->ComicToFocus() : Comic();
    if (!initialPage) _comicsManager->TryGetFirstNewComic(initialPage);
    _PagesScrollView->UpdateData(_comicsManager->AllUnlockedPages(), initialPage);
    if (initialPage) SetInitialNewPage(initialPage);
}
void ComicsWindowController::OnDestroy() {
    KelmarWindowController::OnDestroy();
    if (_comicsManager) _comicsManager->ClearAllRenderers();
}
void ComicsWindowController::OnWindowOpening() {
    KelmarWindowController::OnWindowOpening();
    if (auto* sounds = AGame::Service<Sound::SoundManager>()) sounds->FadeAllExceptComics(false);  // fades out
}
void ComicsWindowController::OnWindowClosing() {
    KelmarWindowController::OnWindowClosing();
    if (auto* sounds = AGame::Service<Sound::SoundManager>()) sounds->FadeAllExceptComics(true);  // fades in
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
void ComicsWindowController::UpdatePageTurnButtons() {
    for (const auto& button : {_ButtonPrev, _ButtonNext}) {
        const bool canTurnPage = _isPageTurningEnabled && button->IsInteractableItself();
        button->GetSceneObject().SetActive(canTurnPage);
    }
}

static void RevealNewPage(const ComicPageDisplay& display) {
    const Ref<ComicDefinition> comic = display.CurrentComicDefinition();
    comic->LinkedSaveData()->SetIsNew(false);
    comic->ExecuteStoryEvents();

    display.CurrentPage()->SetCovered(true);
    display.CurrentPage()->PlayRevealEffect();
}

void ComicsWindowController::OnFocusedPageChanged(int pageIndex) {
    const Comic focusedComic = _PagesScrollView->GetPageDefinitionByIndex(pageIndex);
    for (const auto& cell : _PagesScrollView->Cells()) {
        const auto* display = Cast<ComicPageDisplay>(cell.Get());
        if (!display || !display->CurrentPage()) continue;

        // A new page stays covered until the page gets the focus. All panels of an old page are visible.
        const Comic comic = display->CurrentComicDefinition();
        const bool isNew = comic->LinkedSaveData()->IsNew();
        if (isNew && comic == focusedComic)
            RevealNewPage(*display);
        else
            display->CurrentPage()->SetCovered(isNew);
    }
}
void ComicsWindowController::OnCurrentPageChanged(int pageIndex) {
    _ButtonPrev->SetInteractable(pageIndex > 0);
    _ButtonNext->SetInteractable(pageIndex < _PagesScrollView->TotalPageCount() - 1);
    UpdatePageTurnButtons();
    UpdatePagination(pageIndex);
}
// Returns -1 if the list does not contain the page.
static int IndexOf(const std::vector<Ref<ComicDefinition>>& pages, const Ref<ComicDefinition>& page) {
    const auto found = std::find(pages.begin(), pages.end(), page);
    return found == pages.end() ? -1 : static_cast<int>(found - pages.begin());
}
void ComicsWindowController::UpdatePagination(int currentPageIndex) {
    // The ticks also show the separator between the story pages and the special pages, which does not exist in the scroll view.
    const std::vector<Comic>& pagesAndSeparator = _comicPagesPaginationHelper;
    const Comic currentPage = _PagesScrollView->GetPageDefinitionByIndex(currentPageIndex);
    const int currentListIndex = IndexOf(pagesAndSeparator, currentPage);

    // The tick in the middle shows the current page, except near the start of the list.
    const int tickCount = static_cast<int>(_PageTicks.size());
    const int firstListIndex = std::max(currentListIndex - tickCount / 2, 0);
    for (int tickIndex = 0; tickIndex < tickCount; ++tickIndex) {
        const int listIndex = firstListIndex + tickIndex;
        const Comic page = listIndex < std::ssize(pagesAndSeparator) ? pagesAndSeparator[listIndex] : Comic();
        _comicPaginationPageLinks[tickIndex] = page;
        UpdateTick(*_PageTicks[tickIndex], page, /*isCurrentPage=*/listIndex == currentListIndex);
    }
}

void ComicsWindowController::UpdateTick(ComicPageTickController& tick, const Comic& page, bool isCurrentPage) {
    const bool isEmptyTick = !page;  // at the separator and after the end of the list
    if (isEmptyTick) {
        tick.SetState(ComicPageTickState::Locked);
        return;
    }
    tick.SetText(_comicsManager->GetComicIndexLabel(page));
    tick.SetState(isCurrentPage ? ComicPageTickState::Selected : ComicPageTickState::Normal);
}
void ComicsWindowController::OnTickClicked(std::size_t tickIndex) {
    const Comic page = _comicPaginationPageLinks[tickIndex];  // a copy, because SetPage() changes the links
    if (page) _PagesScrollView->SetPage(page);
}
void ComicsWindowController::TurnPages(int offset) {
    const int lastIndex = std::max(_PagesScrollView->TotalPageCount() - 1, 0);
    _PagesScrollView->ScrollToIndex(std::clamp(_PagesScrollView->CurrentPageIndex() + offset, 0, lastIndex));
}

}  // namespace Kelmar::Comics
