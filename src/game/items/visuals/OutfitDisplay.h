#pragma once
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/model/ItemDisplay.h"

namespace Engine {
class SkinnedRenderer;
}

namespace Kelmar::Items::Outfits {

// Shows an outfit on a character, and updates its colours when the player changes them. Only the mesh is exchanged, not the skeleton, so
// the meshes of all outfits must use the same bones in the same order. The cape is a separate renderer; it is only visible if the outfit
// has a colour for it.
class ABaseOutfitDisplay : public _Common::ItemDisplay<OutfitItem> {
public:
    static void Describe(Engine::TypeBuilder<ABaseOutfitDisplay>& type);
    void ApplyByDefinition(Engine::Ref<OutfitDefinition> definition);                                     // applies the material only
    void ApplyOutfitColors(const OutfitDefinition& definition, const OutfitCustomColorsData* overrides);  // including the cape

protected:
    virtual Engine::Signal<>* GetCustomColorChangeSignal(OutfitItem& outfit) { return &outfit.SignalOnCustomColorsChanged(); }
    virtual void ApplyOutfitColors(OutfitItem& outfit);

    void OnItemLinked(OutfitItem& outfit) override;
    void OnItemWillUnlink(OutfitItem& outfit) override;

private:
    void OnCustomColorsChanged();
    void ApplyMesh(const OutfitDefinition& definition);

    Engine::Ref<Engine::SkinnedRenderer> mainMeshRenderer, capeRenderer;
    bool enableCape = true;
    Engine::Ref<Engine::Material> materialOverride;  // replaces the materials of all outfits; keeps its own colours
    float forceOutlineSize = -1;                     // -1: the outline width of the material
    bool lodMesh = false;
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
