#pragma once
#include <deque>
#include <utility>

#include "engine/core/OrderedMap.h"
#include "engine/core/Promise.h"
#include "engine/core/Routine.h"
#include "framework/core/ServiceBases.h"

namespace Engine {
class RenderTexture;
class Texture;
}  // namespace Engine
namespace Kelmar::Items::Outfits {
class OutfitDefinition;
}
namespace Kelmar::Items::Weapons {
class WeaponDefinition;
namespace View {
class OutfitPrerenderingSceneController;
class WeaponPrerenderingSceneController;
}  // namespace View
namespace WeaponSkins {
class WeaponSkinDefinition;
}
}  // namespace Kelmar::Items::Weapons

namespace Kelmar::Rendering {

using ThumbnailCallback = Engine::Callback<void(Engine::Ref<Engine::Texture>)>;

// Renders thumbnails of items on request and caches the latest thumbnails.
template <class TSelf, class TItemDef, class TKey, class TScene> class AItemThumbnailProvider : public Orvik::Core::AServiceManager<TSelf> {
public:
    static constexpr int SIZE = 256;        // width and height of a thumbnail in pixels
    static constexpr int CACHE_LIMIT = 16;  // the cache always stays below this number of thumbnails

    static void Describe(Engine::TypeBuilder<AItemThumbnailProvider>& type);

    // Calls the callback when the thumbnail is ready. Returns true if the thumbnail was already in the cache. If the item has no thumbnail
    // template, the callback is never called.
    bool GetThumbnail(const TKey& key, ThumbnailCallback callback);
    void ClearCache() { _cachedThumbnails.Clear(); }

protected:
    virtual bool InitializeSceneFor(const TKey& key) = 0;  // returns false if the item has no thumbnail template
    TScene& SceneController() const { return *_ItemPrerenderingSceneController; }

private:
    using Thumbnail = Engine::StrongRef<Engine::Texture>;
    void StartRendering();
    void Initialize();
    Engine::Routine RenderingRoutine();
    Engine::Routine RenderItemRoutine(TKey key);
    void StoreThumbnail(const TKey& key, const Thumbnail& thumbnail);

    Engine::Ref<TScene> _ItemPrerenderingSceneController;
    Engine::OrderedMap<TKey, Thumbnail> _cachedThumbnails;           // begins with the oldest thumbnail
    Engine::OrderedMap<TKey, Engine::Promise<Thumbnail>> _promises;  // one for each thumbnail that is queued or being rendered
    std::deque<TKey> _renderQueue;
    Engine::RoutineHandle _renderRoutine;
    Engine::StrongRef<Engine::RenderTexture> _renderTexture;
};

class WeaponThumbnailProvider;
using WeaponThumbnailProviderBase = AItemThumbnailProvider<
    WeaponThumbnailProvider, Items::Weapons::WeaponDefinition,
    std::pair<Engine::Ref<Items::Weapons::WeaponDefinition>, Engine::Ref<Items::Weapons::WeaponSkins::WeaponSkinDefinition>>,
    Items::Weapons::View::WeaponPrerenderingSceneController>;
class WeaponThumbnailProvider : public WeaponThumbnailProviderBase {
public:
    static void Describe(Engine::TypeBuilder<WeaponThumbnailProvider>& type);
    // The callback is never called if the weapon or the skin is null.
    bool GetThumbnail(Engine::Ref<Items::Weapons::WeaponDefinition> weaponDefinition,
                      Engine::Ref<Items::Weapons::WeaponSkins::WeaponSkinDefinition> weaponSkin, ThumbnailCallback callback);

protected:
    bool InitializeSceneFor(const std::pair<Engine::Ref<Items::Weapons::WeaponDefinition>,
                                            Engine::Ref<Items::Weapons::WeaponSkins::WeaponSkinDefinition>>& key) override;
};

class OutfitThumbnailProvider;
using OutfitThumbnailProviderBase =
    AItemThumbnailProvider<OutfitThumbnailProvider, Items::Outfits::OutfitDefinition, Engine::Ref<Items::Outfits::OutfitDefinition>,
                           Items::Weapons::View::OutfitPrerenderingSceneController>;
class OutfitThumbnailProvider : public OutfitThumbnailProviderBase {
public:
    static void Describe(Engine::TypeBuilder<OutfitThumbnailProvider>& type);

protected:
    bool InitializeSceneFor(const Engine::Ref<Items::Outfits::OutfitDefinition>& definition) override;
};

}  // namespace Kelmar::Rendering
