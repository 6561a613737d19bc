#pragma once
#include "engine/core/Type.h"
#include "framework/core/GlobalData.h"

namespace Orvik::GameFactory {
namespace Skin {
class GameFactorySkin;
}

class GameFactorySettings : public Orvik::Data::Settings<GameFactorySettings> {
public:
    static void Describe(Engine::TypeBuilder<GameFactorySettings>& type);
    static Engine::Ref<Skin::GameFactorySkin> CurrentSkin() { return Instance()._CurrentSkin; }
    static void SetCurrentSkin(Engine::Ref<Skin::GameFactorySkin> skin) { Instance()._CurrentSkin = skin; }

private:
    Engine::Ref<Skin::GameFactorySkin> _CurrentSkin;
};

// Gives access to the current skin (see GameFactorySkinReference.h). The skin must not change while the game runs, because its values are
// cached.
class GameFactory {
public:
    static Engine::Ref<Skin::GameFactorySkin> CurrentSkin() { return GameFactorySettings::CurrentSkin(); }
    static void SetCurrentSkin(Engine::Ref<Skin::GameFactorySkin> skin) { GameFactorySettings::SetCurrentSkin(skin); }
    static Engine::Ref<Skin::GameFactorySkin> GetCurrentSkin() { return CurrentSkin(); }
    template <class TSkin> static TSkin* GetCurrentSkin() { return Engine::Cast<TSkin>(Engine::ObjectOf(CurrentSkin())); }
};

}  // namespace Orvik::GameFactory
