#include "framework/ui/skins/game/KelmarFactorySkin.h"

using namespace Engine;

namespace GameFactory {

void References::GameWorldSkinReference::Describe(TypeBuilder<GameWorldSkinReference>& type) {
    GameFactorySkinReference::Describe(type);
    type.Field<&GameWorldSkinReference::_UniqueID>("_UniqueID").Field<&GameWorldSkinReference::_IsInvalidated>("_IsInvalidated");
}
auto References::GameWorldSkinReference::BundleOf(const KelmarFactorySkin& skin) -> const Bundle& { return skin.WorldSkins(); }

void KelmarFactorySkin::Describe(TypeBuilder<KelmarFactorySkin>& type) {
    type.Base<GameFactorySkin>()
        .Field<&KelmarFactorySkin::worldSkinsOLD>("worldSkinsOLD")
        .Field<&KelmarFactorySkin::_WorldSkins>("_WorldSkins");
}
void KelmarFactorySkin::OnAfterDeserialize() {
    GameFactorySkin::OnAfterDeserialize();
    MoveToBundle(worldSkinsOLD, _WorldSkins);
}

}  // namespace GameFactory
