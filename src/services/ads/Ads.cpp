#include "services/ads/Ads.h"

#include "engine/scene/Scene.h"

using namespace Engine;

namespace Orvik::Adverts {

std::string ToText(const OfferWallCurrencyUpdates& updates) {
    std::string text;
    for (const OfferWallCurrencyUpdate& update : updates) {
        if (!text.empty()) text += ",";
        text += update.CurrencyID + "-Change:" + std::to_string(update.Change) + " Total:" + std::to_string(update.Total);
    }
    return "[" + text + "]";
}

void AAdverts::Describe(TypeBuilder<AAdverts>& type) {
    type.Base<Component>().Field<&AAdverts::SetKeepAcrossScenes>("SetKeepAcrossScenes");
}
void AAdverts::OnWake() {
    if (SetKeepAcrossScenes) Scenes::KeepAcrossScenes(GetSceneObject());
}

}  // namespace Orvik::Adverts
