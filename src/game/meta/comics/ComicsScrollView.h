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

// A page in the comics window. A tap frees the next panel, or plays the page again.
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
    Engine::Ref<ComicRenderingController> _renderer;  // rests while the page is out of sight
    Engine::Ref<ComicPageController> _currentPage;
    Engine::Ref<ComicDefinition> _currentComicDefinition;
};

// Pages side by side. The current page is the one that is nearest; the focused one is where the scrolling came to rest.
class ComicsScrollView : public Engine::PagerView<Engine::Ref<ComicDefinition>> {
public:
    using Comic = Engine::Ref<ComicDefinition>;
    static constexpr float PAGE_FOCUS_POSITION_EPSILON = 0.002f;
    static void Describe(Engine::TypeBuilder<ComicsScrollView>& type);

    int CurrentPageIndex() const { return _currentPageIndex; }
    void SetCurrentPageIndex(int index);
    int TotalPageCount() const { return static_cast<int>(Items().size()); }
    Comic CurrentPage() const { return GetPageDefinitionByIndex(_currentPageIndex); }
    Comic GetPageDefinitionByIndex(int index) const;  // none: out of range
    bool TryGetIndexOf(const Comic& comicDefinition, int& index) const;
    bool TryGetDisplayForPage(const Comic& comicDefinition, ComicPageDisplay*& display) const;

    void UpdateData(std::vector<Comic> items, const Comic& first = {});  // opened at that page, so that no other is focused before it
    void SetPage(const Comic& comicDefinition);                          // a jump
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
