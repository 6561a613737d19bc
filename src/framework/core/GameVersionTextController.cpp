#include "framework/core/GameVersionTextController.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "framework/core/AGame.h"
#include "framework/core/Version.h"

using namespace Engine;

namespace Orvik::Core::Versions::Display {

void GameVersionTextController::Describe(TypeBuilder<GameVersionTextController>& type) {
    type.Base<Component>()
        .Field<&GameVersionTextController::VersionDepth>("VersionDepth")
        .Field<&GameVersionTextController::Prefix>("Prefix")
        .Field<&GameVersionTextController::ZeroFormatting>("ZeroFormatting");
}
void GameVersionTextController::OnWake() {
    _versionTextField = Get<ALabel>();
    if (!_versionTextField) _versionTextField = &GetSceneObject().Add<TextLabel>();
}
void GameVersionTextController::OnStart() {
    const AGame* game = AGame::Instance();
    if (game && game->GameVersion())
        _versionTextField->SetText(game->GameVersion()->Version().GetString(VersionDepth, Prefix, ZeroFormatting));
}

}  // namespace Orvik::Core::Versions::Display
