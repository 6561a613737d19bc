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

// A button with the number or letter of a page. A tap jumps to the page.
class ComicPageTickController : public Engine::Component {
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

// The window in which the player reads the unlocked comic pages. The window opens at the page in the ComicsContext or, if there is none, at
// the first new page.
//
// When a new page gets the focus, the page is marked as read, its story events are executed and its panels are revealed.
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
    void ListenToPageTicks();
    void ListUnlockedPages();
    void SetInitialNewPage(const Comic& page);
    void SetPageTurningEnabled(bool enabled);
    void OnFirstPageRevealed() { SetPageTurningEnabled(true); }
    void UpdatePageTurnButtons();
    void OnFocusedPageChanged(int pageIndex);
    void OnCurrentPageChanged(int pageIndex);
    void UpdatePagination(int currentPageIndex);
    void UpdateTick(ComicPageTickController& tick, const Comic& page, bool isCurrentPage);
    void OnTickClicked(std::size_t tickIndex);
    void OnPrevClicked() { TurnPages(-1); }
    void OnNextClicked() { TurnPages(1); }
    void TurnPages(int offset);

    Engine::Ref<ComicsScrollView> _PagesScrollView;
    Engine::Ref<Engine::Button> _ButtonPrev, _ButtonNext;
    std::vector<Engine::Ref<ComicPageTickController>> _PageTicks;
    bool _isPageTurningEnabled = true;

    Engine::Ref<ComicsManager> _comicsManager;
    std::vector<Comic> _comicPagesPaginationHelper;  // all unlocked pages: the story pages, a null separator, the special pages
    std::vector<Comic> _comicPaginationPageLinks;    // the page that each element of _PageTicks opens, or null
};

}  // namespace Kelmar::Comics
