#include "game/meta/windows/LevelNumber.h"

#include "engine/core/Error.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using namespace Kelmar::Level::Identification;
using Orvik::Core::AGame;

namespace Kelmar::UI {

void LevelNumberLocalizeDisplay::Describe(TypeBuilder<LevelNumberLocalizeDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&LevelNumberLocalizeDisplay::_TermDefaultLevel>("_TermDefaultLevel")
        .Field<&LevelNumberLocalizeDisplay::_TermSecretLevel>("_TermSecretLevel")
        .Field<&LevelNumberLocalizeDisplay::_TargetLocalize>("_TargetLocalize")
        .Field<&LevelNumberLocalizeDisplay::_TargetParam>("_TargetParam");
}
const LocalizedString& LevelNumberLocalizeDisplay::GetText(const ILevelIdentifier& levelIdentifier) const {
    if (dynamic_cast<const LevelIdentifierSecret*>(&levelIdentifier)) return _TermSecretLevel;
    if (dynamic_cast<const LevelIdentifierDefault*>(&levelIdentifier)) return _TermDefaultLevel;

    const Type* type = Type::Of(typeid(levelIdentifier));
    const std::string typeName(type ? type->ShortName() : typeid(levelIdentifier).name());
    throw NotImplementedError("unknown ILevelIdentifier type: " + typeName);
}
void LevelNumberLocalizeDisplay::SetLevel(const ILevelIdentifier& levelIdentifier) {
    // The localized text contains the number as a parameter.
    const LocalizedString& text = GetText(levelIdentifier);
    _TargetParam->SetValue(std::to_string(levelIdentifier.GetFlowLevelNumber()));
    _TargetLocalize->SetTerm(text.Term);
}

void CurrentLevelNumberLocalizeDisplay::OnWake() {
    LevelNumberLocalizeDisplay::OnWake();
    AGame::WhenService<Gameplay::GameplayManager>().Then({this, &CurrentLevelNumberLocalizeDisplay::OnGameplayManager});
}
void CurrentLevelNumberLocalizeDisplay::OnGameplayManager(Ref<Gameplay::GameplayManager> manager) {
    manager->SignalNewLevelLoaded.AddListener({this, &CurrentLevelNumberLocalizeDisplay::OnNewLevelLoaded});
    Refresh();
}
void CurrentLevelNumberLocalizeDisplay::Refresh() {
    const auto* manager = AGame::Service<Gameplay::GameplayManager>();
    if (manager && manager->CurrentLevelInstance()) SetLevel(*manager->CurrentLevelInstance()->LevelIdentifier());
}

}  // namespace Kelmar::UI
