#include "game/items/visuals/OutfitDisplay.h"

#include <array>

#include "engine/render/Shader.h"
#include "engine/render/SkinnedRenderer.h"

using namespace Engine;

namespace Kelmar::Items::Outfits {

static constexpr int CapeSlot = 4;  // index of the cape's colour; colours 0 to 3 belong to the body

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
    HideReloadBand();
}
void ABaseOutfitDisplay::HideReloadBand() {
    // When the hero reloads, the shader shows a band of light on his body. Hide the band until then.
    static const int reloadHeightProperty = Shader::Property("_Reload");
    constexpr float HiddenHeight = -100;
    if (mainMeshRenderer && mainMeshRenderer->Material()) mainMeshRenderer->Material()->Set(reloadHeightProperty, HiddenHeight);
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
    const bool usesLodMesh = lodMesh && definition.LodMesh();
    mainMeshRenderer->SetMesh(usesLodMesh ? definition.LodMesh() : definition.MainMesh());
    mainMeshRenderer->SetMaterial(materialOverride ? materialOverride : definition.MainMaterial());

    static const int outlineWidthProperty = Shader::Property("_FirstOutlineWidth");
    if (forceOutlineSize != -1) mainMeshRenderer->MakeMaterialUnique().Set(outlineWidthProperty, forceOutlineSize);
}
void ABaseOutfitDisplay::ApplyByDefinition(Ref<OutfitDefinition> definition) {
    if (mainMeshRenderer && definition) mainMeshRenderer->SetMaterial(definition->MainMaterial());
}

void ABaseOutfitDisplay::ApplyOutfitColors(OutfitItem& outfit) { ApplyOutfitColors(outfit.Definition(), &outfit.CustomColorOverrides()); }
void ABaseOutfitDisplay::ApplyOutfitColors(const OutfitDefinition& definition, const OutfitCustomColorsData* overrides) {
    if (!mainMeshRenderer) return;
    if (!materialOverride)
        for (int slot = 0; slot < CapeSlot; ++slot) ShowSlotColor(slot, OutfitColorUtils::GetOutfitColor(definition, overrides, slot));
    if (capeRenderer) ApplyCapeColor(definition, overrides);
}
void ABaseOutfitDisplay::ApplyCapeColor(const OutfitDefinition& definition, const OutfitCustomColorsData* overrides) {
    const Color noColor{0, 0, 0, 0};
    const Color capeColor = OutfitColorUtils::GetOutfitColor(definition, overrides, CapeSlot);
    const bool hasCape = capeColor != noColor;
    capeRenderer->GetSceneObject().SetActive(enableCape && hasCape);
    if (!materialOverride) ShowSlotColor(CapeSlot, capeColor);
}
void ABaseOutfitDisplay::ShowSlotColor(int slot, Color color) {
    static const std::array<int, CapeSlot + 1> colorProperties{Shader::Property("_Clr1"), Shader::Property("_Clr2"),
                                                               Shader::Property("_Clr3"), Shader::Property("_Clr4"),
                                                               Shader::Property("_Color")};
    const auto& renderer = slot == CapeSlot ? capeRenderer : mainMeshRenderer;
    if (renderer) renderer->MakeMaterialUnique().Set(colorProperties[static_cast<std::size_t>(slot)], color);
}

void OutfitDisplay::Describe(TypeBuilder<OutfitDisplay>& type) {
    type.Base<ABaseOutfitDisplay>().Field<&OutfitDisplay::ApplyOnAwake>("ApplyOnAwake");
}
void OutfitDisplay::OnWake() { ApplyByDefinition(ApplyOnAwake); }

}  // namespace Kelmar::Items::Outfits
