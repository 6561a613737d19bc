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
    std::string name = definition.DisplayName().ToText();
    std::replace_if(
        name.begin(), name.end(), [](char letter) { return letter == '/' || letter == '\\'; }, '-');
    return "NotifIcons/" + name + std::to_string(puppetIndex) + ".png";
}

void NotifIconGenerator::Describe(TypeBuilder<NotifIconGenerator>& type) {
    type.Base<Component>().Field<&NotifIconGenerator::puppets>("puppets").Field<&NotifIconGenerator::definitions>("definitions");
}
void NotifIconGenerator::OnStart() {
    for (const Ref<OutfitDisplay>& puppet : puppets) {
        std::vector<SkinnedRenderer*> renderers;
        puppet->GetSceneObject().GetAllInTree(renderers, true);
        sr.emplace_back(renderers.at(0));
        puppet->GetSceneObject().SetActive(false);
    }
    if (definitions.empty()) definitions = Content::LoadAll<OutfitDefinition>();
    StartRoutine(TakeScreenshots());
}

Routine NotifIconGenerator::TakeScreenshots() {
    SceneObject* shown = nullptr;
    for (const Ref<OutfitDefinition>& definition : definitions)
        for (std::size_t i = 0; i < puppets.size(); ++i) {
            sr[i]->SetMesh(definition->MainMesh());
            sr[i]->SetMaterial(definition->MainMaterial());
            puppets[i]->ApplyOutfitColors(*definition, nullptr);
            if (shown) shown->SetActive(false);
            shown = &puppets[i]->GetSceneObject();
            shown->SetActive(true);
            Graphics::SaveScreenshot(IconPath(*definition, static_cast<int>(i)));
            co_await NextFrame();
        }
}

}  // namespace Kelmar
