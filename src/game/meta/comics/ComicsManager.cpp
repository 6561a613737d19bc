#include "game/meta/comics/ComicsManager.h"

#include <algorithm>

#include "engine/platform/Device.h"
#include "engine/scene/Instantiate.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/view/window/WindowDefinition.h"
#include "game/flow/FeatureDefinition.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/model/ItemsManager.h"
#include "game/meta/comics/ComicDefinition.h"
#include "game/meta/comics/ComicRenderingController.h"
#include "game/meta/kit/ModularWindow.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Kelmar::Items::Outfits::OutfitDefinition;
using Orvik::Core::AGame;
using Orvik::SequenceActions::ISequencer;

namespace Kelmar::Comics {

void ComicsManager::Describe(TypeBuilder<ComicsManager>& type) {
    type.Base<ALoadableServiceManager>()
        .Field<&ComicsManager::_Feature>("_Feature")
        .Field<&ComicsManager::_ComicsWindow>("_ComicsWindow")
        .Field<&ComicsManager::_StoryComicPages>("_StoryComicPages")
        .Field<&ComicsManager::_SpecialComicPages>("_SpecialComicPages")
        .Field<&ComicsManager::_ComicRenderingControllerTemplate>("_ComicRenderingControllerTemplate")
        .Field<&ComicsManager::_ComicRenderingRoot>("_ComicRenderingRoot")
        .Field<&ComicsManager::_ComicRendererSpacing>("_ComicRendererSpacing")
        .Field<&ComicsManager::_ComicPageRatio>("_ComicPageRatio");
}

Routine ComicsManager::ServiceLoadingRoutine() {
    _saveData = &Data::SaveData::WorldProgress().Comics();
    for (const Comic& page : AllComicPages()) page->SetLinkedSaveData(&_saveData->GetComicData(*page));
    _saveData->StateUpdatedSignal.AddListener({this, &ComicsManager::UpdateNotificationState});
    if (!_Feature || !_Feature->IsEnabled()) co_return;
    co_await Orvik::Core::WaitForService<GameplayManager>();
    AGame::RequiredService<GameplayManager>().SignalLevelInitialized.AddListener({this, &ComicsManager::OnLevelInitialized},
                                                                                 LEVEL_INITIALIZED_CALLBACK_PRIORITY);
    UpdateNotificationState();
}

// ---- Pages

ComicsManager::Comics ComicsManager::AllComicPages() const {
    Comics pages = _StoryComicPages;
    pages.insert(pages.end(), _SpecialComicPages.begin(), _SpecialComicPages.end());
    return pages;
}
ComicsManager::Comics ComicsManager::FilterUnlocked(Comics pages) {
    std::erase_if(pages, [](const Comic& page) { return !page->LinkedSaveData()->IsUnlocked(); });
    return pages;
}
std::string ComicsManager::GetComicIndexLabel(const Comic& comicDefinition) const {
    const auto storyPage = std::find(_StoryComicPages.begin(), _StoryComicPages.end(), comicDefinition);
    if (storyPage != _StoryComicPages.end()) return std::to_string(storyPage - _StoryComicPages.begin());

    const auto specialPage = std::find(_SpecialComicPages.begin(), _SpecialComicPages.end(), comicDefinition);
    const auto letterIndex = static_cast<std::size_t>(specialPage - _SpecialComicPages.begin());
    if (specialPage == _SpecialComicPages.end() || letterIndex >= LETTERS.size()) return {};
    return std::string(1, LETTERS[letterIndex]);
}

void ComicsManager::TryUnlockNewComicIfAvailable() {
    if (!_Feature || !_Feature->IsEnabled()) return;
    for (const Comic& page : AllComicPages()) page->TryUnlock();
}
bool ComicsManager::TryGetFirstNewComic(Comic& resultComic) const {
    const Comics pages = AllComicPages();
    const auto found = std::find_if(pages.begin(), pages.end(), [](const Comic& page) { return page->LinkedSaveData()->IsNew(); });
    resultComic = found == pages.end() ? Comic() : *found;
    return found != pages.end();
}
void ComicsManager::UpdateNotificationState() {
    if (!_Feature) return;
    Comic newPage;
    const bool hasNewPage = TryGetFirstNewComic(newPage);
    _Feature->SetIsNotificationActive(hasNewPage);
}
static bool IsComicQueued(ISequencer& sequencer) {
    const auto* popUps = sequencer.GetTrackSequence(SequencerTrackID::POP_UPS);
    return popUps && popUps->GetSequenceAction(ComicsManager::SHOW_COMIC_SEQUENCE_ID);
}

static Ref<OutfitDefinition> GetHeroOutfit() {
    const auto* outfits = AGame::Service<Items::_Common::AItemsManager<OutfitDefinition>>();
    return outfits ? outfits->ActiveItem() : Ref<OutfitDefinition>();
}

void ComicsManager::ShowComic(Comic comic) {
    auto* sequencer = AGame::Service<ISequencer>();
    if (!sequencer || IsComicQueued(*sequencer)) return;
    const Value context(std::make_shared<ComicsContext>(comic, GetHeroOutfit()));

    // Queue the comics window. The next pop-up may follow as soon as this window starts to close.
    constexpr auto completionState = Orvik::View::Window::WindowState::Closing;
    const auto action = std::make_shared<WindowSequenceAction>(_ComicsWindow, completionState, context);
    action->StringID = SHOW_COMIC_SEQUENCE_ID;
    sequencer->Append(action, SequencerTrackID::POP_UPS);
}

// ---- Rendering

Ref<ComicRenderingController> ComicsManager::RequestRenderer(const Comic& comicDefinition) {
    if (!comicDefinition) return {};
    if (const auto* existingRenderer = _renderingControllers.Find(comicDefinition)) return *existingRenderer;

    const Ref<ComicRenderingController> renderer = Instantiate(_ComicRenderingControllerTemplate, _ComicRenderingRoot);
    _renderingControllers[comicDefinition] = renderer;

    // Render the page as wide as the screen.
    const int width = Screen().Width;
    const float heightPerWidth = _ComicPageRatio.y / _ComicPageRatio.x;
    const int height = Math::RoundToInt(heightPerWidth * static_cast<float>(width));
    renderer->Initialize(*comicDefinition, width, height);
    UpdateRendererLayout();
    return renderer;
}
void ComicsManager::ClearRenderer(const Comic& comicDefinition) {
    const auto* renderer = _renderingControllers.Find(comicDefinition);
    if (!renderer) return;
    (*renderer)->Terminate();
    Destroy(&(*renderer)->GetSceneObject());
    _renderingControllers.Remove(comicDefinition);
    UpdateRendererLayout();
}
void ComicsManager::ClearAllRenderers() {
    for (const auto& entry : _renderingControllers) {
        entry.Value->Terminate();
        Destroy(&entry.Value->GetSceneObject());
    }
    _renderingControllers.Clear();
}
void ComicsManager::UpdateRendererLayout() {
    float index = 0;
    for (const auto& entry : _renderingControllers) {
        entry.Value->GetTransform().SetLocalPosition(Vec3(_ComicRendererSpacing * index, 0));
        ++index;
    }
}

}  // namespace Kelmar::Comics
