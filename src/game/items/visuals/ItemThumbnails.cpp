#include "game/items/visuals/ItemThumbnails.h"

#include "engine/core/TryOrLog.h"
#include "engine/render/Texture.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/items/visuals/ItemStages.h"
#include "game/utils/TextureUtils.h"

using namespace Engine;

namespace Kelmar::Rendering {

template <class TSelf, class TItemDef, class TKey, class TScene>
void AItemThumbnailProvider<TSelf, TItemDef, TKey, TScene>::Describe(TypeBuilder<AItemThumbnailProvider>& type) {
    type.template Name<TItemDef>("Kelmar.Rendering.AItemThumbnailProvider")
        .template Base<Orvik::Core::AServiceManager<TSelf>>()
        .template Field<&AItemThumbnailProvider::_ItemPrerenderingSceneController>("_ItemPrerenderingSceneController");
}

template <class TSelf, class TItemDef, class TKey, class TScene>
bool AItemThumbnailProvider<TSelf, TItemDef, TKey, TScene>::GetThumbnail(const TKey& key, ThumbnailCallback callback) {
    if (const Thumbnail* cached = _cachedThumbnails.Find(key)) {
        callback(*cached);
        return true;
    }

    const bool isAlreadyRequested = _promises.Find(key) != nullptr;
    if (!isAlreadyRequested) _renderQueue.push_back(key);
    Promise<Thumbnail>& promise = _promises[key];  // the first request creates the promise
    const auto callOrLogError = [callback](const Thumbnail& thumbnail) { TryOrLog([&] { callback(thumbnail); }); };
    promise.Then(callOrLogError);

    if (!_renderRoutine.IsRunning()) StartRendering();
    return false;
}
template <class TSelf, class TItemDef, class TKey, class TScene>
void AItemThumbnailProvider<TSelf, TItemDef, TKey, TScene>::StartRendering() {
    const Ref game(Orvik::Core::AGame::Instance());
    _renderRoutine = game->StartRoutine(RenderingRoutine());
}

template <class TSelf, class TItemDef, class TKey, class TScene> void AItemThumbnailProvider<TSelf, TItemDef, TKey, TScene>::Initialize() {
    constexpr int DepthBits = 32;
    _renderTexture = RenderTexture::Make(SIZE, SIZE, DepthBits);
    SceneController().Initialize(_renderTexture);
}
template <class TSelf, class TItemDef, class TKey, class TScene>
Routine AItemThumbnailProvider<TSelf, TItemDef, TKey, TScene>::RenderingRoutine() {
    if (!_renderTexture) Initialize();
    co_await NextFrame{};
    while (!_renderQueue.empty() && _ItemPrerenderingSceneController) {
        const TKey key = _renderQueue.front();
        _renderQueue.pop_front();
        co_await RenderItemRoutine(key);
        co_await NextFrame{};
    }
}
template <class TSelf, class TItemDef, class TKey, class TScene>
Routine AItemThumbnailProvider<TSelf, TItemDef, TKey, TScene>::RenderItemRoutine(TKey key) {
    if (!InitializeSceneFor(key)) {
        _promises.Remove(key);
        co_return;
    }
    co_await NextFrame{};  // wait until the previous item has been destroyed

    // Render the item and copy the picture to a new texture.
    const StrongRef<PixelTexture> thumbnail = PixelTexture::Make(SIZE, SIZE);
    SceneController().Render(_renderTexture);
    Utils::TextureUtils::TransferRenderTexture(_renderTexture, *thumbnail);
    StoreThumbnail(key, thumbnail);

    // Pass the thumbnail to all callers that have requested it.
    const Promise<Thumbnail> promise = _promises[key];
    _promises.Remove(key);
    promise.Resolve(thumbnail);
}
template <class TSelf, class TItemDef, class TKey, class TScene>
void AItemThumbnailProvider<TSelf, TItemDef, TKey, TScene>::StoreThumbnail(const TKey& key, const Thumbnail& thumbnail) {
    // If the cache is full, remove the oldest thumbnail.
    if (_cachedThumbnails.Count() >= CACHE_LIMIT - 1) {
        const TKey oldestKey = _cachedThumbnails.begin()->Key;
        _cachedThumbnails.Remove(oldestKey);
    }
    _cachedThumbnails[key] = thumbnail;
}

void WeaponThumbnailProvider::Describe(TypeBuilder<WeaponThumbnailProvider>& type) { type.Base<AItemThumbnailProvider>(); }
bool WeaponThumbnailProvider::GetThumbnail(Ref<Items::Weapons::WeaponDefinition> weaponDefinition,
                                           Ref<Items::Weapons::WeaponSkins::WeaponSkinDefinition> weaponSkin, ThumbnailCallback callback) {
    return weaponDefinition && weaponSkin && AItemThumbnailProvider::GetThumbnail({weaponDefinition, weaponSkin}, std::move(callback));
}
bool WeaponThumbnailProvider::InitializeSceneFor(
    const std::pair<Ref<Items::Weapons::WeaponDefinition>, Ref<Items::Weapons::WeaponSkins::WeaponSkinDefinition>>& key) {
    return SceneController().InitializeFor(*key.first, key.second);
}

void OutfitThumbnailProvider::Describe(TypeBuilder<OutfitThumbnailProvider>& type) { type.Base<AItemThumbnailProvider>(); }
bool OutfitThumbnailProvider::InitializeSceneFor(const Ref<Items::Outfits::OutfitDefinition>& definition) {
    return SceneController().InitializeFor(*definition);
}

}  // namespace Kelmar::Rendering
