#include "game/meta/hud/WorldOpening.h"

#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/motion/Tweens.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/sequencing/sequencer/SequenceActions.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "game/flow/GameWorldDefinition.h"
#include "game/flow/GameWorldSkin.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/worlds/GameWorldUISetters.h"

using namespace Engine;
using Kelmar::Definitions::World::Skin::GameWorldSkin;

namespace Kelmar::UI {

void WorldOpening::Describe(TypeBuilder<WorldOpening>& type) {
    type.Base<AGameWorldElementSwitcher>()
        .Field<&WorldOpening::_Cover>("_Cover")
        .Field<&WorldOpening::_icon>("_Sign")
        .Field<&WorldOpening::_worldName>("worldName")
        .Field<&WorldOpening::_nameGroup>("nameGroup")
        .Field<&WorldOpening::_AppearSeconds>("_AppearSeconds")
        .Field<&WorldOpening::_newWorldPace>("newWorld")
        .Field<&WorldOpening::_knownWorldPace>("knownWorld");
}
void WorldOpening::Pace::Describe(TypeBuilder<Pace>& type) {
    type.Field<&Pace::StaySeconds>("StaySeconds").Field<&Pace::OpenSeconds>("OpenSeconds").Field<&Pace::PopUpDelaySeconds>("LookSeconds");
}
bool WorldOpening::HasReachedNewWorld() const {
    auto* progress = Orvik::Core::AGame::Service<Worlds::GameProgressManager>();
    const bool isMainFlowActive = progress && progress->ActiveGameFlow() == &progress->Main();
    if (!isMainFlowActive) return false;
    const int worldIndex = progress->Main().CurrentWorldIndex();
    if (worldIndex <= _worldIndex) return false;

    // After the last world, the worlds are repeated while the index continues to increase. A repeated world is not new.
    return worldIndex < std::ssize(Worlds::AGameFlow::WorldDefinitionsTranslator().OrderedWorlds());
}
void WorldOpening::RememberCurrentWorld(const GameWorldSkin& skin) {
    _currentSkin = &skin;
    if (auto* progress = Orvik::Core::AGame::Service<Worlds::GameProgressManager>()) _worldIndex = progress->Main().CurrentWorldIndex();
}
bool WorldOpening::IsFirstVisit() {
    const auto& flow = Orvik::Core::AGame::RequiredService<Worlds::GameProgressManager>().Main();
    return flow.MaxVisitedLevelIndex() < flow.CurrentWorldStartLevelIndex();
}
bool WorldOpening::ShouldPlay(const GameWorldSkin& skin, bool isNewWorld) const {
    const bool isGameStart = !_currentSkin;
    if (isGameStart) return isNewWorld && IsFirstVisit();
    return _currentSkin.Get() != &skin;
}
void WorldOpening::SwitchByGameModeSkin(const GameWorldSkin& skin) {
    // Compare the world with the world of the previous level.
    const bool isNewWorld = HasReachedNewWorld();
    const bool shouldPlay = ShouldPlay(skin, isNewWorld);
    RememberCurrentWorld(skin);
    if (!shouldPlay) return;

    _icon->SetSprite(skin.Icon());
    _worldName->SetWorld(skin);
    _nameGroup->GetSceneObject().SetActive(isNewWorld);
    Play(isNewWorld);
}

void WorldOpening::CoverLevel() {
    constexpr float Opacity = 1, EdgeWidth = 2;
    if (!_holeMaterial) _holeMaterial = Material::Make(Shader::Find("Comic/Hole"));
    _holeMaterial->Set(Shader::Property("_Focus"), Opacity);
    _holeMaterial->Set(Shader::Property("_Thickness"), EdgeWidth);
    _Cover->SetMaterial(_holeMaterial);
    _Cover->GetSceneObject().SetActive(true);
    SetHoleProgress(0);
    SetIconScale(0);
}
static void QueueTransition(const TweenSequence& transition) {
    auto* sequencer = Orvik::Core::AGame::Service<Orvik::SequenceActions::ISequencer>();
    if (!sequencer) return;  // without a queue, the transition starts in the next update, like any tween
    const auto action = std::make_shared<Orvik::SequenceActions::Actions::TweenSequenceAction>(transition);
    action->StringID = "WorldOpening";

    // The transition is played before the queued pop-ups. But while an advert is shown, the transition joins the end of the queue, so that
    // it starts after the advert.
    const bool isAdvertQueued = sequencer->GetSequenceAction("WaitWhileInterstitialRunning") != nullptr;
    if (isAdvertQueued)
        sequencer->Append(action, "PopUps");
    else
        sequencer->Prepend(action, "PopUps");
}
void WorldOpening::Play(bool isNewWorld) {
    CoverLevel();
    Tweens::Kill(*this);

    const Pace& pace = isNewWorld ? _newWorldPace : _knownWorldPace;
    TweenSequence opening = Tweens::Sequence(*this);
    if (isNewWorld) opening.AppendCallback([] { AudioManager::Play("new_world"); });
    AppendIconAnimation(opening);
    opening.AppendInterval(pace.StaySeconds);
    AppendHoleAnimation(opening, pace.OpenSeconds);
    opening.AppendInterval(pace.PopUpDelaySeconds);

    opening.SetUnscaled();
    QueueTransition(opening);
}
void WorldOpening::AppendIconAnimation(TweenSequence& opening) {
    // The icon of the world appears in front of the dark cover.
    const auto setIconScale = [this](float scale) { SetIconScale(scale); };
    opening.Append(Tweens::Run(*_icon, 0.f, 1.f, _AppearSeconds, setIconScale).SetEase(Ease::OutBack));
}
void WorldOpening::AppendHoleAnimation(TweenSequence& opening, float seconds) {
    // A hole grows in the cover until the whole level is visible.
    const auto setHoleProgress = [this](float progress) { SetHoleProgress(progress); };
    opening.Append(Tweens::Run(*_icon, 0.f, 1.f, seconds, setHoleProgress).SetEase(Ease::InQuad));
    opening.AppendCallback([this] { _Cover->GetSceneObject().SetActive(false); });
}
void WorldOpening::SetIconScale(float scale) {
    _icon->GetTransform().SetLocalScale(Vec3(scale));
    _nameGroup->SetAlpha(std::min(scale, 1.f));
}
void WorldOpening::SetHoleRadius(float radius) {
    // The shader needs the radius in pixels.
    static const int radiusProperty = Shader::Property("_Radius");
    const Ref<Canvas> canvas = _Cover->GetSceneObject().FindUpwards<Canvas>();
    _holeMaterial->Set(radiusProperty, radius * canvas->ScaleFactor());
}

void WorldOpening::SetHoleProgress(float progress) {
    // The hole grows from the size of the icon to the size of the page. It is closed while the progress is 0.
    const float iconRadius = _icon->Rectangle().Size().x / 2;
    const float pageRadius = glm::length(_Cover->Rectangle().Size()) / 2;  // from the center to a corner
    const float radius = Math::Lerp(iconRadius, pageRadius, progress);
    SetHoleRadius(progress > 0 ? radius : 0);

    _icon->GetTransform().SetLocalScale(Vec3(radius / iconRadius));  // the icon grows with the hole
    FadeOutIconAndName(progress);
}
void WorldOpening::FadeOutIconAndName(float holeProgress) {
    // The icon is invisible when the progress is 0.5. The name fades out faster.
    constexpr float IconFadeSpeed = 2, NameFadeSpeed = 16;
    const float iconAlpha = std::max(1 - holeProgress * IconFadeSpeed, 0.f);
    const float nameAlpha = std::max(1 - holeProgress * NameFadeSpeed, 0.f);
    _icon->SetColor({1, 1, 1, iconAlpha});
    _nameGroup->SetAlpha(nameAlpha);
}

}  // namespace Kelmar::UI
