#include "game/items/visuals/OutfitDisplay.h"

#include <array>

#include "engine/render/Shader.h"
#include "engine/render/SkinnedRenderer.h"

using namespace Engine;

namespace Kelmar::Items::Outfits {

void ABaseOutfitDisplay::Describe(TypeBuilder<ABaseOutfitDisplay>& type) {
    type.Base<ItemDisplay>()
        .Field<&ABaseOutfitDisplay::mainMeshRenderer>("mainMeshRenderer")
        .Field<&ABaseOutfitDisplay::capeRenderer>("capeRenderer")
        .Field<&ABaseOutfitDisplay::enableCape>("enableCape")
        .Field<&ABaseOutfitDisplay::materialOverride>("materialOverride")
        .Field<&ABaseOutfitDisplay::forceOutlineSize>("forceOutlineSize")
        .Field<&ABaseOutfitDisplay::lodMesh>("lodMesh");
}

void ABaseOutfitDisplay::OnItemLinked(OutfitItem& outfit) {
    if (Signal<>* colorsChanged = GetCustomColorChangeSignal(outfit))
        colorsChanged->AddListener({this, &ABaseOutfitDisplay::OnCustomColorsChanged});
    ApplyMesh(outfit.Definition());
    ApplyOutfitColors(outfit);
    static const int reload = Shader::Property("_Reload");
    if (mainMeshRenderer && mainMeshRenderer->Material()) mainMeshRenderer->Material()->Set(reload, -100.0f);
}
void ABaseOutfitDisplay::OnItemWillUnlink(OutfitItem& outfit) {
    if (Signal<>* colorsChanged = GetCustomColorChangeSignal(outfit))
        colorsChanged->RemoveListener({this, &ABaseOutfitDisplay::OnCustomColorsChanged});
}
void ABaseOutfitDisplay::OnCustomColorsChanged() {
    if (OutfitItem* outfit = LinkedItem()) ApplyOutfitColors(*outfit);
}

void ABaseOutfitDisplay::ApplyMesh(const OutfitDefinition& definition) {
    if (!mainMeshRenderer) return;
    mainMeshRenderer->SetMesh(lodMesh && definition.LodMesh() ? definition.LodMesh() : definition.MainMesh());
    mainMeshRenderer->SetMaterial(materialOverride ? materialOverride : definition.MainMaterial());
    static const int outline = Shader::Property("_FirstOutlineWidth");
    if (forceOutlineSize != -1) mainMeshRenderer->MakeMaterialUnique().Set(outline, forceOutlineSize);
}
void ABaseOutfitDisplay::ApplyByDefinition(Ref<OutfitDefinition> definition) {
    if (mainMeshRenderer && definition) mainMeshRenderer->SetMaterial(definition->MainMaterial());
}

void ABaseOutfitDisplay::ApplyOutfitColors(OutfitItem& outfit) { ApplyOutfitColors(outfit.Definition(), &outfit.CustomColorOverrides()); }
void ABaseOutfitDisplay::ApplyOutfitColors(const OutfitDefinition& definition, const OutfitCustomColorsData* overrides) {
    static const std::array bodyColors{Shader::Property("_Clr1"), Shader::Property("_Clr2"), Shader::Property("_Clr3"),
                                       Shader::Property("_Clr4")};
    static const int capeColor = Shader::Property("_Color");
    if (!mainMeshRenderer) return;
    const int capeSlot = static_cast<int>(bodyColors.size());
    if (!materialOverride)
        for (int slot = 0; slot < capeSlot; ++slot)
            mainMeshRenderer->MakeMaterialUnique().Set(bodyColors[static_cast<std::size_t>(slot)],
                                                       OutfitColorUtils::GetOutfitColor(definition, overrides, slot));
    if (!capeRenderer) return;
    const Color cape = OutfitColorUtils::GetOutfitColor(definition, overrides, capeSlot);
    capeRenderer->GetSceneObject().SetActive(enableCape && cape != Color{0, 0, 0, 0});
    if (!materialOverride) capeRenderer->MakeMaterialUnique().Set(capeColor, cape);
}

void OutfitDisplay::Describe(TypeBuilder<OutfitDisplay>& type) {
    type.Base<ABaseOutfitDisplay>().Field<&OutfitDisplay::ApplyOnAwake>("ApplyOnAwake");
}
void OutfitDisplay::OnWake() { ApplyByDefinition(ApplyOnAwake); }

}  // namespace Kelmar::Items::Outfits
