#include "game/meta/hud/WorldOpening.h"

#include <algorithm>
#include <vector>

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
        .Field<&WorldOpening::_badge>("badge")
        .Field<&WorldOpening::_worldSetter>("worldName")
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

    // After the last world, the worlds are repeated, but the index continues to increase. So a repeated world also counts as new.
    return progress->Main().CurrentWorldIndex() > _worldIndex;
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
    _worldSetter->SetWorld(skin);
    _nameGroup->GetSceneObject().SetActive(isNewWorld);
    Play(isNewWorld);
}

void WorldOpening::CoverLevel() {
    constexpr float Opacity = 1, EdgeSoftness = 1.5f;
    if (!_holeMaterial) _holeMaterial = Material::Make(Shader::Find("Comic/Hole"));
    _holeMaterial->Set(Shader::Property("_Focus"), Opacity);
    _holeMaterial->Set(Shader::Property("_Thickness"), EdgeSoftness);

    // The page consists of several images. They share a material, so that the same hole opens in all of them.
    std::vector<Image*> images;
    _Cover->GetSceneObject().GetAllInTree(images, true);
    for (Image* image : images) image->SetMaterial(_holeMaterial);
    _Cover->GetSceneObject().SetActive(true);
    SetHoleProgress(0);
    SetBadgeScale(0);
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
    AppendBadgeAnimation(opening);
    opening.AppendInterval(pace.StaySeconds);
    AppendHoleAnimation(opening, pace.OpenSeconds);
    opening.AppendInterval(pace.PopUpDelaySeconds);

    opening.SetUnscaled();
    QueueTransition(opening);
}
void WorldOpening::AppendBadgeAnimation(TweenSequence& opening) {
    // The badge with the world's icon appears in front of the panorama, together with the name if the world is new.
    const auto setBadgeScale = [this](float scale) { SetBadgeScale(scale); };
    opening.Append(Tweens::Run(*_icon, 0.f, 1.f, _AppearSeconds, setBadgeScale).SetEase(Ease::OutBack));
}
void WorldOpening::AppendHoleAnimation(TweenSequence& opening, float seconds) {
    // A hole grows in the cover until the whole level is visible.
    const auto setHoleProgress = [this](float progress) { SetHoleProgress(progress); };
    opening.Append(Tweens::Run(*_icon, 0.f, 1.f, seconds, setHoleProgress).SetEase(Ease::InQuad));
    opening.AppendCallback([this] { _Cover->GetSceneObject().SetActive(false); });
}
void WorldOpening::SetBadgeScale(float scale) {
    _badge->SetLocalScale(Vec3(scale));
    _nameGroup->GetTransform().SetLocalScale(Vec3(scale));
}
void WorldOpening::SetHoleProgress(float progress) {
    constexpr float RimWidth = 16;  // in units of the canvas
    constexpr float NameShrinkSpeed = 6;
    static const int radiusProperty = Shader::Property("_Radius"), rimWidthProperty = Shader::Property("_RimWidth");

    // At the start, the radius is negative, so that even the rim of the hole is invisible. At the end, the hole contains the whole page.
    const float pageRadius = glm::length(_Cover->Rectangle().Size()) / 2;  // from the center to a corner
    const float radius = Math::Lerp(-RimWidth, pageRadius, progress);
    const float pixelsPerUnit = _Cover->GetSceneObject().FindUpwards<Canvas>()->ScaleFactor();
    _holeMaterial->Set(radiusProperty, radius * pixelsPerUnit);  // the shader needs pixels
    _holeMaterial->Set(rimWidthProperty, RimWidth * pixelsPerUnit);

    // The hole does not cut through text, so the name vanishes before the hole reaches it.
    _nameGroup->GetTransform().SetLocalScale(Vec3(std::max(1 - progress * NameShrinkSpeed, 0.f)));
}

}  // namespace Kelmar::UI
