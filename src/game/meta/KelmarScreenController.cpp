#include "game/meta/KelmarScreenController.h"

#include "engine/audio/AudioManager.h"
#include "engine/render/Material.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "game/playback/SceneRenderSettings.h"

using namespace Engine;

namespace Kelmar {

void KelmarScreenController::Describe(TypeBuilder<KelmarScreenController>& type) { type.Base<BaseScreenController>(); }

void KelmarScreenController::OnScreenOpened() {
    BaseScreenController::OnScreenOpened();
    AudioManager::Play("menu_open_close");
}
void KelmarScreenController::OnScreenClosing() {
    BaseScreenController::OnScreenClosing();
    AudioManager::Play("menu_open_close");
}
void KelmarScreenController::OnScreenFocusChange(bool hasFocus) {
    BaseScreenController::OnScreenFocusChange(hasFocus);
    SceneRenderSettings settings;
    if (hasFocus && SceneRenderSettings::TryGet(GetSceneObject().GetScene()->Name(), settings)) settings.ApplyToCurrentScene();
}

}  // namespace Kelmar
