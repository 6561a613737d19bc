#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "framework/core/ServiceBases.h"
#include "framework/data/CallbackPromise.h"

namespace Kelmar::Entities::FeatureSystem {
class AFeatureDefinition;
}
namespace Kelmar::Items::Outfits {
class OutfitDefinition;
}
namespace Orvik::View::Window {
class WindowDefinition;
}
namespace Kelmar::Comics {
class ComicDefinition;
class ComicRenderingController;
class ComicsDataSO;

// The context with which the comics window is opened.
class ComicsContext : public virtual Engine::AnyObject {
public:
    using Comic = Engine::Ref<ComicDefinition>;
    using Outfit = Engine::Ref<Items::Outfits::OutfitDefinition>;
    ComicsContext(Comic comicToFocus, Outfit heroOutfit) : _comicToFocus(comicToFocus), _heroOutfit(heroOutfit) {}
    const Comic& ComicToFocus() const { return _comicToFocus; }  // if null, the window starts with the first new page
    const Outfit& HeroOutfit() const { return _heroOutfit; }

private:
    Comic _comicToFocus;
    Outfit _heroOutfit;
};

// Manages the comic pages. Each time a level has been initialized, the manager unlocks all pages whose conditions are met, provided that
// the comics feature is enabled.
//
// The manager also provides a ComicRenderingController for each page that the comics window displays.
class ComicsManager : public Orvik::Core::ALoadableServiceManager<ComicsManager> {
public:
    using Comic = Engine::Ref<ComicDefinition>;
    using Comics = std::vector<Comic>;
    static constexpr auto LEVEL_INITIALIZED_CALLBACK_PRIORITY = Orvik::Utils::CallbackPriority::HighPriority;
    static constexpr std::string_view SHOW_COMIC_SEQUENCE_ID = "ShowComic", LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    static void Describe(Engine::TypeBuilder<ComicsManager>& type);

    const Comics& StoryComicPages() const { return _StoryComicPages; }
    const Comics& SpecialComicPages() const { return _SpecialComicPages; }
    Comics AllComicPages() const;  // story pages first
    Comics AllUnlockedPages() const { return FilterUnlocked(AllComicPages()); }
    Comics UnlockedStoryComicPages() const { return FilterUnlocked(_StoryComicPages); }
    Comics UnlockedSpecialComicPages() const { return FilterUnlocked(_SpecialComicPages); }
    std::string GetComicIndexLabel(const Comic& comicDefinition) const;  // story pages: "0", "1" ...; special pages: "A", "B" ...

    void TryUnlockNewComicIfAvailable();
    bool TryGetFirstNewComic(Comic& resultComic) const;
    void UpdateNotificationState();
    void ShowComic(Comic comic);  // queues the comic as a pop-up; does nothing if another comic is already queued

    Engine::Ref<ComicRenderingController> RequestRenderer(const Comic& comicDefinition);
    void ClearRenderer(const Comic& comicDefinition);
    void ClearAllRenderers();
    void UpdateRendererLayout();

protected:
    Engine::Routine ServiceLoadingRoutine() override;

private:
    static Comics FilterUnlocked(Comics pages);
    void OnLevelInitialized() { TryUnlockNewComicIfAvailable(); }

    Engine::Ref<Entities::FeatureSystem::AFeatureDefinition> _Feature;
    Engine::Ref<Orvik::View::Window::WindowDefinition> _ComicsWindow;
    Comics _StoryComicPages, _SpecialComicPages;
    Engine::Ref<ComicsDataSO> _saveData;

    Engine::Ref<ComicRenderingController> _ComicRenderingControllerTemplate;
    Engine::Ref<Engine::Transform> _ComicRenderingRoot;
    Engine::Vec2 _ComicRendererSpacing{20, 0}, _ComicPageRatio{9, 16};
    Engine::OrderedMap<Comic, Engine::Ref<ComicRenderingController>> _renderingControllers;
};

}  // namespace Kelmar::Comics
