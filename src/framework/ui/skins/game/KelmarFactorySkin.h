#pragma once
#include "framework/saving/SavedDefinition.h"
#include "framework/ui/skins/GameFactorySkin.h"
#include "game/flow/GameWorldSkin.h"

namespace GameFactory {
class KelmarFactorySkin;

namespace References {

// Refers to a GameWorldSkin in the current skin. The UniqueID is the save ID of the reference.
class GameWorldSkinReference : public Orvik::GameFactory::Skin::Reference::GameFactorySkinReference<
                                   GameWorldSkinReference, Engine::Ref<Kelmar::Definitions::World::Skin::GameWorldSkin>, KelmarFactorySkin>,
                               public virtual Orvik::Saving::DefinitionTranslation::ISavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<GameWorldSkinReference>& type);
    static const Bundle& BundleOf(const KelmarFactorySkin& skin);

    const std::string& UniqueID() const { return _UniqueID; }
    std::string SaveID() const override { return _UniqueID; }
    bool IsValid() const override { return !_IsInvalidated && Current(); }
    void Invalidate(std::string saveId) override {
        _UniqueID = std::move(saveId);
        _IsInvalidated = true;
    }
    std::string ToText() const { return Name() + " [" + _UniqueID + "]"; }

private:
    std::string _UniqueID;
    bool _IsInvalidated = false;
};

}  // namespace References

class KelmarFactorySkin : public Orvik::GameFactory::Skin::GameFactorySkin {
public:
    using GameFactoryWorldSkinSkinUtilityBundle =
        Orvik::GameFactory::Skin::Utils::GameFactorySkinUtilityBundle<References::GameWorldSkinReference>;
    static void Describe(Engine::TypeBuilder<KelmarFactorySkin>& type);
    const GameFactoryWorldSkinSkinUtilityBundle& WorldSkins() const { return _WorldSkins; }
    void OnAfterDeserialize() override;

private:
    GameFactoryWorldSkinSkinUtilityBundle::Dictionary worldSkinsOLD;
    GameFactoryWorldSkinSkinUtilityBundle _WorldSkins;
};

}  // namespace GameFactory
