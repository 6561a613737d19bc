#include "game/meta/comics/ComicsScrollView.h"

#include <algorithm>

#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Scroller.h"
#include "framework/core/AGame.h"
#include "framework/core/SceneExtensions.h"
#include "game/meta/comics/ComicDefinition.h"
#include "game/meta/comics/ComicPageController.h"
#include "game/meta/comics/ComicRenderingController.h"
#include "game/meta/comics/ComicsManager.h"

using namespace Engine;

namespace Kelmar::Comics {

// ---- One page

void ComicPageDisplay::Describe(TypeBuilder<ComicPageDisplay>& type) {
    type.Base<PagerCell>()
        .Field<&ComicPageDisplay::_PageImage>("_PageImage")
        .Field<&ComicPageDisplay::_PageButton>("_PageButton")
        .Callable<&ComicPageDisplay::ReplayCurrentComic>("ReplayCurrentComic");
}
void ComicPageDisplay::OnWake() { _PageButton->SignalClicked().AddListener({this, &ComicPageDisplay::OnPageButtonClicked}); }
void ComicPageDisplay::UpdateContent(const Ref<ComicDefinition>& comicDefinition) {
    if (comicDefinition == _currentComicDefinition) return;
    auto& comics = Orvik::Core::AGame::RequiredService<ComicsManager>();
    comics.ClearRenderer(_currentComicDefinition);
    _currentComicDefinition = comicDefinition;
    _renderer = comics.RequestRenderer(comicDefinition);
    _currentPage = _renderer ? _renderer->ComicPageController() : Ref<ComicPageController>();
    _PageImage->SetTexture(_renderer ? _renderer->RenderTexture() : Ref<RenderTexture>());
    if (_currentPage) _currentPage->SetCovered(comicDefinition->LinkedSaveData()->IsNew());
}
void ComicPageDisplay::UpdatePosition(float position) {
    _currentPosition = position;
    const bool isInView = position > 0 && position < 1;
    if (_renderer) _renderer->SetEnabled(isInView);

    auto& rectangle = RectTransform::Require(*this, "ComicPageDisplay");
    const RectTransform* view = rectangle.ParentRectangle();
    const float viewWidth = view ? view->Size().x : 0;
    rectangle.SetAnchoredPosition({Math::Lerp(-viewWidth, viewWidth, position), 0});
}
void ComicPageDisplay::OnPageButtonClicked() {
    if (!_currentPage) return;
    if (_currentPage->IsPlaying())
        _currentPage->SkipPanel();
    else
        _currentPage->PlayRevealEffect();
}
void ComicPageDisplay::ReplayCurrentComic() {
    if (_currentPage) _currentPage->PlayRevealEffect();
}

// ---- All pages

void ComicsScrollView::Describe(TypeBuilder<ComicsScrollView>& type) {
    type.Base<PagerView>()
        .Field<&ComicsScrollView::_Scroller>("_Scroller")
        .Field<&ComicsScrollView::_PageDisplayTemplate>("_PageDisplayTemplate");
}
void ComicsScrollView::OnWake() { Orvik::Core::ExtensionMethods::TransformExtensions::DestroyChildren(CellContainer()); }
void ComicsScrollView::Initialize() {
    SetCurrentPageIndex(0);
    _Scroller->SetPositionCallback({this, &ComicsScrollView::OnScrollerValueChanged});
}

void ComicsScrollView::SetCurrentPageIndex(int index) {
    if (index == _currentPageIndex) return;
    _currentPageIndex = index;
    CurrentPageChangedSignal.Dispatch(index);
}
ComicsScrollView::Comic ComicsScrollView::GetPageDefinitionByIndex(int index) const {
    return index >= 0 && index < TotalPageCount() ? Items()[index] : Comic();
}
bool ComicsScrollView::TryGetIndexOf(const Comic& comicDefinition, int& index) const {
    const auto found = std::find(Items().begin(), Items().end(), comicDefinition);
    index = found == Items().end() ? -1 : static_cast<int>(found - Items().begin());
    return index >= 0;
}
bool ComicsScrollView::TryGetDisplayForPage(const Comic& comicDefinition, ComicPageDisplay*& display) const {
    for (const Ref<Cell>& cell : Cells()) {
        display = Cast<ComicPageDisplay>(cell.Get());
        if (display && display->CurrentComicDefinition() == comicDefinition) return true;
    }
    display = nullptr;
    return false;
}

void ComicsScrollView::UpdateData(std::vector<Comic> items, const Comic& initialPage) {
    SetItems(std::move(items));
    _Scroller->SetTotalCount(TotalPageCount());
    int initialIndex = 0;
    if (initialPage && TryGetIndexOf(initialPage, initialIndex)) _Scroller->SetPosition(static_cast<float>(initialIndex));
    ShowPosition(_Scroller->Position());
    UpdateIndexes(_Scroller->Position());
}
void ComicsScrollView::SetPage(const Comic& comicDefinition) {
    int index;
    if (!TryGetIndexOf(comicDefinition, index)) return;
    ShowPosition(static_cast<float>(index));
    SetCurrentPageIndex(index);
    _Scroller->SetPosition(static_cast<float>(index));
}
void ComicsScrollView::ScrollToIndex(int index) {
    constexpr float Seconds = 0.2f;
    _Scroller->ScrollTo(index, Seconds);
}
void ComicsScrollView::SetScrollingEnabled(bool active) { _Scroller->SetEnabled(active); }

void ComicsScrollView::OnScrollerValueChanged(float position) {
    ShowPosition(position);
    UpdateIndexes(position);
    PositionChangedSignal.Dispatch(position);
}
void ComicsScrollView::UpdateIndexes(float position) {
    if (Items().empty()) return;
    const int nearestIndex = Math::RoundToInt(position);
    SetCurrentPageIndex(std::clamp(nearestIndex, 0, TotalPageCount() - 1));

    const bool isCentered = std::abs(position - static_cast<float>(nearestIndex)) < PAGE_FOCUS_POSITION_EPSILON;
    if (!isCentered || _currentFocusedPageIndex == _currentPageIndex) return;
    _currentFocusedPageIndex = _currentPageIndex;
    FocusedPageChangedSignal.Dispatch(_currentFocusedPageIndex);
}

}  // namespace Kelmar::Comics
