#include "game/meta/hud/WorldOpening.h"

#include <algorithm>
#include <utility>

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
bool WorldOpening::UpdateWorldIndex() {
    auto* progress = Orvik::Core::AGame::Service<Worlds::GameProgressManager>();
    if (!progress) return false;
    const int previousIndex = _worldIndex;
    _worldIndex = progress->Main().CurrentWorldIndex();
    if (progress->ActiveGameFlow() != &progress->Main() || _worldIndex <= previousIndex) return false;
    // After the last world, the known ones are repeated.
    return _worldIndex < std::ssize(Worlds::AGameFlow::WorldDefinitionsTranslator().OrderedWorlds());
}
bool WorldOpening::IsFirstVisit() {
    const auto& flow = Orvik::Core::AGame::RequiredService<Worlds::GameProgressManager>().Main();
    return flow.MaxVisitedLevelIndex() < flow.CurrentWorldStartLevelIndex();
}
void WorldOpening::SwitchByGameModeSkin(const GameWorldSkin& skin) {
    const bool isNew = UpdateWorldIndex();
    const Ref<const GameWorldSkin> previousSkin = std::exchange(_currentSkin, Ref(&skin));
    if (previousSkin == _currentSkin) return;
    const bool isGameStart = !previousSkin;
    if (isGameStart && !(isNew && IsFirstVisit())) return;

    _icon->SetSprite(skin.Icon());
    _worldName->SetWorld(skin);
    _nameGroup->GetSceneObject().SetActive(isNew);
    Play(isNew);
}

void WorldOpening::Play(bool isNew) {
    const Pace& pace = isNew ? _newWorldPace : _knownWorldPace;
    const auto grow = [this](float scale) {
        _icon->GetTransform().SetLocalScale(Vec3(scale));
        _nameGroup->SetAlpha(std::min(scale, 1.f));
    };

    if (!_holeMaterial) _holeMaterial = Material::Make(Shader::Find("Comic/Hole"));
    _holeMaterial->Set(Shader::Property("_Focus"), 1.f);
    _holeMaterial->Set(Shader::Property("_Thickness"), 2.f);
    _Cover->SetMaterial(_holeMaterial);
    _Cover->GetSceneObject().SetActive(true);
    SetHoleProgress(0);
    grow(0);

    Tweens::Kill(*this);
    TweenSequence opening = Tweens::Sequence(*this);
    if (isNew) opening.AppendCallback([] { AudioManager::Play("new_world"); });
    opening.Append(Tweens::Run(*_icon, 0.f, 1.f, _AppearSeconds, grow).SetEase(Ease::OutBack));
    opening.AppendInterval(pace.StaySeconds);
    opening.Append(
        Tweens::Run(*_icon, 0.f, 1.f, pace.OpenSeconds, [this](float progress) { SetHoleProgress(progress); }).SetEase(Ease::InQuad));
    opening.AppendCallback([this] { _Cover->GetSceneObject().SetActive(false); });
    opening.AppendInterval(pace.PopUpDelaySeconds);
    opening.SetUnscaled();

    auto* sequencer = Orvik::Core::AGame::Service<Orvik::SequenceActions::ISequencer>();
    if (!sequencer) return;  // without a sequencer, the tweens start by themselves
    const auto action = std::make_shared<Orvik::SequenceActions::Actions::TweenSequenceAction>(opening);
    action->StringID = "WorldOpening";
    const bool isAdvertFirst = sequencer->GetSequenceAction("WaitWhileInterstitialRunning") != nullptr;
    if (isAdvertFirst)
        sequencer->Append(action, "PopUps");
    else
        sequencer->Prepend(action, "PopUps");  // other pop-ups wait until the level is visible
}
void WorldOpening::SetHoleProgress(float progress) {
    static const int radiusProperty = Shader::Property("_Radius");
    const RectTransform& page = _Cover->Rectangle();
    const float pixelsPerUnit = Ref(_Cover->GetSceneObject().FindUpwards<Canvas>())->ScaleFactor();
    const float iconRadius = _icon->Rectangle().Size().x / 2, pageRadius = glm::length(page.Size()) / 2;
    const float radius = Math::Lerp(iconRadius, pageRadius, progress);
    _holeMaterial->Set(radiusProperty, progress > 0 ? radius * pixelsPerUnit : 0.f);
    _icon->GetTransform().SetLocalScale(Vec3(radius / iconRadius));
    _icon->SetColor({1, 1, 1, 1 - progress * 2});
    _nameGroup->SetAlpha(std::max(1 - progress * 16, 0.f));  // the name has faded out before the hole reaches it
}

}  // namespace Kelmar::UI
