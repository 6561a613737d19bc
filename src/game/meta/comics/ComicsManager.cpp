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
    const auto story = std::find(_StoryComicPages.begin(), _StoryComicPages.end(), comicDefinition);
    if (story != _StoryComicPages.end()) return std::to_string(story - _StoryComicPages.begin());
    const auto special = std::find(_SpecialComicPages.begin(), _SpecialComicPages.end(), comicDefinition);
    const auto index = static_cast<std::size_t>(special - _SpecialComicPages.begin());
    if (special == _SpecialComicPages.end() || index >= LETTERS.size()) return {};
    return std::string(1, LETTERS[index]);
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
    Comic first;
    if (_Feature) _Feature->SetIsNotificationActive(TryGetFirstNewComic(first));
}
void ComicsManager::ShowComic(Comic comic) {
    auto* sequencer = AGame::Service<ISequencer>();
    if (!sequencer) return;
    const auto* popUps = sequencer->GetTrackSequence(SequencerTrackID::POP_UPS);
    if (popUps && popUps->GetSequenceAction(SHOW_COMIC_SEQUENCE_ID)) return;
    const auto* outfits = AGame::Service<Items::_Common::AItemsManager<OutfitDefinition>>();
    const auto action = std::make_shared<WindowSequenceAction>(
        _ComicsWindow, Orvik::View::Window::WindowState::Closing,
        Value(std::make_shared<ComicsContext>(comic, outfits ? outfits->ActiveItem() : Ref<OutfitDefinition>())));
    action->StringID = SHOW_COMIC_SEQUENCE_ID;
    sequencer->Append(action, SequencerTrackID::POP_UPS);
}

// ---- Rendering

Ref<ComicRenderingController> ComicsManager::RequestRenderer(const Comic& comicDefinition) {
    if (!comicDefinition) return {};
    if (const auto* existing = _renderingControllers.Find(comicDefinition)) return *existing;
    const Ref<ComicRenderingController> renderer = Instantiate(_ComicRenderingControllerTemplate, _ComicRenderingRoot);
    _renderingControllers[comicDefinition] = renderer;
    const int width = Screen().Width;
    renderer->Initialize(*comicDefinition, width, Math::RoundToInt(_ComicPageRatio.y / _ComicPageRatio.x * static_cast<float>(width)));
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
    for (const auto& entry : _renderingControllers) entry.Value->GetTransform().SetLocalPosition(Vec3(_ComicRendererSpacing * index++, 0));
}

}  // namespace Kelmar::Comics
