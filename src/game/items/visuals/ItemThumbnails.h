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

using ThumbnailReceiver = Engine::Callback<void(Engine::Ref<Engine::Texture>)>;

// Renders thumbnails of items on request, one every few frames, and caches the latest ones. Requests for the same thumbnail share one
// rendering.
template <class TSelf, class TItemDef, class TKey, class TScene> class AItemThumbnailProvider : public Orvik::Core::AServiceManager<TSelf> {
public:
    static constexpr int SIZE = 256, CACHE_LIMIT = 16;  // SIZE in pixels; at most CACHE_LIMIT - 1 thumbnails are cached

    static void Describe(Engine::TypeBuilder<AItemThumbnailProvider>& type);

    // Returns true if the thumbnail was cached; the callback has then been called. Otherwise it is called as soon as the thumbnail has been
    // rendered, or never if there is nothing to render.
    bool GetThumbnail(const TKey& key, ThumbnailReceiver callback);
    void ClearCache() { _cachedThumbnails.Clear(); }  // clears the cache, so that all thumbnails are rendered again

protected:
    virtual bool InitializeSceneFor(const TKey& key) = 0;  // returns false if there is nothing to render
    TScene& SceneController() const { return *_ItemPrerenderingSceneController; }

private:
    using Thumbnail = Engine::Held<Engine::Texture>;
    void Initialize();
    Engine::Routine RenderingRoutine();
    Engine::Routine RenderItemRoutine(TKey key);

    Engine::Ref<TScene> _ItemPrerenderingSceneController;
    Engine::OrderedMap<TKey, Thumbnail> _cachedThumbnails;           // oldest first
    Engine::OrderedMap<TKey, Engine::Promise<Thumbnail>> _promises;  // of thumbnails that are queued or being rendered
    std::deque<TKey> _renderQueue;
    Engine::RoutineHandle _renderRoutine;
    Engine::Held<Engine::RenderTexture> _renderTexture;
};

class WeaponThumbnailProvider;
using WeaponThumbnailProviderBase = AItemThumbnailProvider<
    WeaponThumbnailProvider, Items::Weapons::WeaponDefinition,
    std::pair<Engine::Ref<Items::Weapons::WeaponDefinition>, Engine::Ref<Items::Weapons::WeaponSkins::WeaponSkinDefinition>>,
    Items::Weapons::View::WeaponPrerenderingSceneController>;
class WeaponThumbnailProvider : public WeaponThumbnailProviderBase {
public:
    static void Describe(Engine::TypeBuilder<WeaponThumbnailProvider>& type);
    bool GetThumbnail(Engine::Ref<Items::Weapons::WeaponDefinition> weaponDefinition,
                      Engine::Ref<Items::Weapons::WeaponSkins::WeaponSkinDefinition> weaponSkin,
                      ThumbnailReceiver callback);  // never called if the weapon or the skin is null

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
