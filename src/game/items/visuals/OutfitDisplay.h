#pragma once
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/model/ItemDisplay.h"

namespace Engine {
class SkinnedRenderer;
}

namespace Kelmar::Items::Outfits {

// Shows an outfit on a character. A new outfit replaces the mesh but keeps the bones, so the meshes of all outfits must have
// the same bones in the same order.
class ABaseOutfitDisplay : public _Common::ItemDisplay<OutfitItem> {
public:
    static void Describe(Engine::TypeBuilder<ABaseOutfitDisplay>& type);
    void ApplyByDefinition(Engine::Ref<OutfitDefinition> definition);  // applies the material of the outfit and keeps the current mesh
    void ApplyOutfitColors(const OutfitDefinition& definition, const OutfitCustomColorsData* overrides);

protected:
    virtual Engine::Signal<>* GetCustomColorChangeSignal(OutfitItem& outfit) { return &outfit.SignalOnCustomColorsChanged(); }
    virtual void ApplyOutfitColors(OutfitItem& outfit);
    void ShowSlotColor(int slot, Engine::Color color);

    void OnItemLinked(OutfitItem& outfit) override;
    void OnItemWillUnlink(OutfitItem& outfit) override;

private:
    void OnCustomColorsChanged();
    void HideReloadBand();
    void ApplyMesh(const OutfitDefinition& definition);
    void ApplyCapeColor(const OutfitDefinition& definition, const OutfitCustomColorsData* overrides);

    Engine::Ref<Engine::SkinnedRenderer> mainMeshRenderer, capeRenderer;
    bool enableCape = true;
    Engine::Ref<Engine::Material> materialOverride;  // if set, linked outfits have this material instead of their own material and colours
    float forceOutlineSize = -1;                     // width of the outline; -1 keeps the width that the material defines
    bool lodMesh = false;                            // true to use the outfit's low-detail mesh, if it has one
};

class OutfitDisplay : public ABaseOutfitDisplay {
public:
    static void Describe(Engine::TypeBuilder<OutfitDisplay>& type);

protected:
    void OnWake() override;

private:
    Engine::Ref<OutfitDefinition> ApplyOnAwake;
};

class ActiveOutfitApplier : public _Common::ActiveItemApplier<OutfitItem> {  // shows the outfit that the hero wears
public:
    static void Describe(Engine::TypeBuilder<ActiveOutfitApplier>& type) { type.Base<ActiveItemApplier>(); }
};

}  // namespace Kelmar::Items::Outfits
