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

class ComicPageTickController : public Engine::Component {  // a page's number below the pages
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

// Where the player reads all pages that he has unlocked. It begins with the page of its context, else with the first new one. A page
// counts as read once it comes to rest in the middle: then it plays and its story events happen. The first one has to end, or to be
// tapped once, before the player can turn the pages. Opened anew each time; all other sound is silent meanwhile.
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
    void SetTurningEnabled(bool enabled);
    void OnFirstPageRevealed() { SetTurningEnabled(true); }
    void ShowTurnButtons();
    void OnFocusedPageChanged(int pageIndex);
    void OnCurrentPageChanged(int pageIndex);
    void UpdatePagination(int currentPageIndex);
    void OnPrevClicked() { TurnBy(-1); }
    void OnNextClicked() { TurnBy(1); }
    void TurnBy(int pages);

    Engine::Ref<ComicsScrollView> _PagesScrollView;
    Engine::Ref<Engine::Button> _ButtonPrev, _ButtonNext;
    std::vector<Engine::Ref<ComicPageTickController>> _PageTicks;
    bool _isTurningEnabled = true;

    Engine::Ref<ComicsManager> _comicsManager;
    std::vector<Comic> _comicPagesPaginationHelper;  // story pages, none, special pages
    std::vector<Comic> _comicPaginationPageLinks;    // by tick, the page that it opens
};

}  // namespace Kelmar::Comics
