#pragma once
#include "engine/core/Signal.h"
#include "engine/ui/PagerView.h"

namespace Engine {
class Button;
class RawImage;
class Scroller;
}  // namespace Engine
namespace Kelmar::Comics {
class ComicDefinition;
class ComicPageController;
class ComicRenderingController;

// One page in the comics window. A tap skips the panel that is being revealed. If no panel is being revealed, a tap plays the page from the
// start.
class ComicPageDisplay : public Engine::PagerCell<Engine::Ref<ComicDefinition>> {
public:
    static void Describe(Engine::TypeBuilder<ComicPageDisplay>& type);

    const Engine::Ref<ComicPageController>& CurrentPage() const { return _currentPage; }
    const Engine::Ref<ComicDefinition>& CurrentComicDefinition() const { return _currentComicDefinition; }
    void UpdateContent(const Engine::Ref<ComicDefinition>& comicDefinition) override;
    void UpdatePosition(float position) override;
    void ReplayCurrentComic();

protected:
    void OnWake() override;
    void OnEnable() override { UpdatePosition(_currentPosition); }

private:
    void OnPageButtonClicked();

    Engine::Ref<Engine::RawImage> _PageImage;
    Engine::Ref<Engine::Button> _PageButton;
    float _currentPosition = 0;
    Engine::Ref<ComicRenderingController> _renderer;  // disabled when the page scrolls out of sight
    Engine::Ref<ComicPageController> _currentPage;
    Engine::Ref<ComicDefinition> _currentComicDefinition;
};

// Scrolls through comic pages that lie side by side. The page nearest to the center of the view is the current page. When this page reaches
// the center, it also becomes the focused page.
class ComicsScrollView : public Engine::PagerView<Engine::Ref<ComicDefinition>> {
public:
    using Comic = Engine::Ref<ComicDefinition>;
    static constexpr float PAGE_FOCUS_POSITION_EPSILON = 0.002f;  // maximum distance of a focused page from the center, in page widths
    static void Describe(Engine::TypeBuilder<ComicsScrollView>& type);

    int CurrentPageIndex() const { return _currentPageIndex; }
    void SetCurrentPageIndex(int index);
    int TotalPageCount() const { return static_cast<int>(Items().size()); }
    Comic CurrentPage() const { return GetPageDefinitionByIndex(_currentPageIndex); }
    Comic GetPageDefinitionByIndex(int index) const;  // null if the index is out of range
    bool TryGetIndexOf(const Comic& comicDefinition, int& index) const;
    bool TryGetDisplayForPage(const Comic& comicDefinition, ComicPageDisplay*& display) const;

    // Replaces all pages. If `initialPage` is not null, the view starts at this page. If the view moved there later, another page
    // would first get the focus and could be marked as read.
    void UpdateData(std::vector<Comic> items, const Comic& initialPage = {});
    void SetPage(const Comic& comicDefinition);  // jumps to the page without scrolling
    void ScrollToIndex(int index);
    void SetScrollingEnabled(bool active);

    Engine::Signal<int> CurrentPageChangedSignal, FocusedPageChangedSignal;
    Engine::Signal<float> PositionChangedSignal;

protected:
    void OnWake() override;
    void Initialize() override;
    Engine::Ref<Cell> CellTemplate() const override { return _PageDisplayTemplate; }

private:
    void OnScrollerValueChanged(float position);
    void UpdateIndexes(float position);

    Engine::Ref<Engine::Scroller> _Scroller;
    Engine::Ref<ComicPageDisplay> _PageDisplayTemplate;
    int _currentPageIndex = -1, _currentFocusedPageIndex = -1;
};

}  // namespace Kelmar::Comics
