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

// Pictures of items, taken on a stage when somebody asks for them: one every few frames, and one for all who ask for the same. The
// latest are kept.
template <class TSelf, class TItemDef, class TKey, class TScene> class AItemThumbnailProvider : public Orvik::Core::AServiceManager<TSelf> {
public:
    static constexpr int SIZE = 256, CACHE_LIMIT = 16;  // pixels; one more than are ever kept

    static void Describe(Engine::TypeBuilder<AItemThumbnailProvider>& type);
    bool GetThumbnail(const TKey& key, ThumbnailReceiver callback);  // true: it was there, and the call has come; false: it comes later
    void Forget() { _cachedThumbnails.Clear(); }                     // what is asked for next is taken anew

protected:
    virtual bool InitializeSceneFor(const TKey& key) = 0;  // false: there is nothing to see
    TScene& Stage() const { return *_ItemPrerenderingSceneController; }

private:
    using Thumbnail = Engine::Held<Engine::Texture>;
    void Initialize();
    Engine::Routine RenderingRoutine();
    Engine::Routine RenderItemRoutine(TKey key);

    Engine::Ref<TScene> _ItemPrerenderingSceneController;
    Engine::OrderedMap<TKey, Thumbnail> _cachedThumbnails;           // oldest first
    Engine::OrderedMap<TKey, Engine::Promise<Thumbnail>> _promises;  // waiting or on the stage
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
                      ThumbnailReceiver callback);  // without weapon or skin no call ever comes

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
