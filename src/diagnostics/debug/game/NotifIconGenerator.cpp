#include "diagnostics/debug/game/NotifIconGenerator.h"

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Graphics.h"
#include "engine/render/SkinnedRenderer.h"
#include "game/items/visuals/OutfitDisplay.h"

using namespace Engine;
using Kelmar::Items::Outfits::OutfitDefinition;
using Kelmar::Items::Outfits::OutfitDisplay;

namespace Kelmar {

static std::string IconPath(const OutfitDefinition& definition, int puppetIndex) {
    const auto isSlash = [](char character) { return character == '/' || character == '\\'; };
    std::string name = definition.DisplayName().ToText();
    std::replace_if(name.begin(), name.end(), isSlash, '-');
    return "NotifIcons/" + name + std::to_string(puppetIndex) + ".png";
}

void NotifIconGenerator::Describe(TypeBuilder<NotifIconGenerator>& type) {
    type.Base<Component>().Field<&NotifIconGenerator::puppets>("puppets").Field<&NotifIconGenerator::definitions>("definitions");
}
void NotifIconGenerator::OnStart() {
    // Find the renderer of each puppet, and hide all puppets. TakeScreenshots() shows one at a time.
    constexpr bool includeInactive = true;
    std::vector<Ref<SkinnedRenderer>>& puppetRenderers = sr;
    for (const Ref<OutfitDisplay>& puppet : puppets) {
        std::vector<SkinnedRenderer*> renderers;
        puppet->GetSceneObject().GetAllInTree(renderers, includeInactive);
        puppetRenderers.emplace_back(renderers.at(0));
        puppet->GetSceneObject().SetActive(false);
    }

    // Show all outfits of the game unless the scene has selected some.
    if (definitions.empty()) definitions = Content::LoadAll<OutfitDefinition>();
    StartRoutine(TakeScreenshots());
}

void NotifIconGenerator::ApplyOutfit(std::size_t puppetIndex, const OutfitDefinition& outfit) {
    SkinnedRenderer& puppetRenderer = *sr[puppetIndex];
    puppetRenderer.SetMesh(outfit.MainMesh());
    puppetRenderer.SetMaterial(outfit.MainMaterial());
    puppets[puppetIndex]->ApplyOutfitColors(outfit, /*overrides=*/nullptr);
}
Routine NotifIconGenerator::TakeScreenshots() {
    SceneObject* visiblePuppet = nullptr;
    for (const Ref<OutfitDefinition>& outfit : definitions) {
        for (std::size_t i = 0; i < puppets.size(); ++i) {
            ApplyOutfit(i, *outfit);

            // Show this puppet instead of the previous one.
            if (visiblePuppet) visiblePuppet->SetActive(false);
            visiblePuppet = &puppets[i]->GetSceneObject();
            visiblePuppet->SetActive(true);

            // The screenshot is taken at the end of this frame, so wait for the next one.
            Graphics::SaveScreenshot(IconPath(*outfit, static_cast<int>(i)));
            co_await NextFrame();
        }
    }
}

}  // namespace Kelmar
