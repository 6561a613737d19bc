#pragma once
#include "engine/text/Localization.h"
#include "framework/ui/localization/LocalizableString.h"
#include "framework/view/ViewBehaviour.h"

namespace Kelmar::Gameplay {
class GameplayManager;
}
namespace Kelmar::Level {
class Waypoint;
}
namespace Kelmar::Level::Identification {
class ILevelIdentifier;
}
namespace Kelmar::UI {

// Shows the number of a level, e.g. "Level 12" or "Secret level 2".
class LevelNumberLocalizeDisplay : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LevelNumberLocalizeDisplay>& type);
    void SetLevel(const Level::Identification::ILevelIdentifier& levelIdentifier);

private:
    const Engine::LocalizedString& GetText(const Level::Identification::ILevelIdentifier& levelIdentifier) const;

    Engine::LocalizedString _TermDefaultLevel, _TermSecretLevel;
    Engine::Ref<Engine::Localize> _TargetLocalize;
    Engine::Ref<Orvik::LocalizationUtils::SingleStringParam> _TargetParam;
};

class CurrentLevelNumberLocalizeDisplay : public LevelNumberLocalizeDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrentLevelNumberLocalizeDisplay>& type) { type.Base<LevelNumberLocalizeDisplay>(); }

protected:
    void OnWake() override;

private:
    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnNewLevelLoaded(Level::Waypoint&) { Refresh(); }
    void Refresh();
};

}  // namespace Kelmar::UI
