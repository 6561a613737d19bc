#pragma once
#include <array>
#include <vector>

#include "game/meta/comics/ComicsManager.h"
#include "game/meta/kit/ModularWindow.h"

namespace Engine {
class ALabel;
class Button;
}  // namespace Engine
namespace Orvik::StateControls::StateChange {
class AMultiStateBehaviour;
}
namespace Kelmar::Comics {
class ComicsScrollView;

enum class ComicPageTickState : int { Locked = 0, Normal = 1, Selected = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(ComicPageTickState) { return {{{"Locked", 0}, {"Normal", 1}, {"Selected", 2}}}; }

class ComicPageTickController : public Engine::Component {  // a page's number in the row below the pages; a tap opens the page
public:
    static void Describe(Engine::TypeBuilder<ComicPageTickController>& type);
    Engine::Button& Button() const { return *_Button; }
    void SetText(std::string_view text);
    void SetState(ComicPageTickState state);

private:
    Engine::Ref<Orvik::StateControls::StateChange::AMultiStateBehaviour> _StateBehaviour;
    Engine::Ref<Engine::ALabel> _Text;
    Engine::Ref<Engine::Button> _Button;
};

class PageSelectButtonController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PageSelectButtonController>& type);
    const Engine::Ref<Engine::Button>& Button() const { return _Button; }
    const Engine::Ref<Engine::ALabel>& LabelText() const { return _LabelText; }

private:
    Engine::Ref<Engine::Button> _Button;
    Engine::Ref<Engine::ALabel> _LabelText;
};

// The window in which the player reads all unlocked comic pages. It starts with the page given in its context, or else with the first new
// page, and this page must be revealed or tapped before the player can turn the pages. When a new page is focused for the first time, it is
// marked as read, its panels are revealed and its story events run. All sounds except those of the comics are muted while the window is
// open. The unlocked pages are read only in OnWake(), so each opening needs a new instance of the window.
class ComicsWindowController : public KelmarWindowController<ComicsContext> {
public:
    static void Describe(Engine::TypeBuilder<ComicsWindowController>& type);
    void OnWindowOpening() override;
    void OnWindowClosing() override;

protected:
    void OnWake() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    using Comic = Engine::Ref<ComicDefinition>;
    void SetInitialNewPage(const Comic& page);
    void SetPageTurningEnabled(bool enabled);
    void OnFirstPageRevealed() { SetPageTurningEnabled(true); }
    void UpdatePageTurnButtons();
    void OnFocusedPageChanged(int pageIndex);
    void OnCurrentPageChanged(int pageIndex);
    void UpdatePagination(int currentPageIndex);
    void OnTickClicked(std::size_t tickIndex);
    void OnPrevClicked() { TurnPages(-1); }
    void OnNextClicked() { TurnPages(1); }
    void TurnPages(int pages);

    Engine::Ref<ComicsScrollView> _PagesScrollView;
    Engine::Ref<Engine::Button> _ButtonPrev, _ButtonNext;
    std::vector<Engine::Ref<ComicPageTickController>> _PageTicks;
    bool _isPageTurningEnabled = true;

    Engine::Ref<ComicsManager> _comicsManager;
    std::vector<Comic> _comicPagesPaginationHelper;  // story pages, a null as separator, special pages
    std::vector<Comic> _comicPaginationPageLinks;    // for each of _PageTicks, the page that it opens, or null
};

}  // namespace Kelmar::Comics
