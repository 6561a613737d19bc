#pragma once
#include "engine/core/Signal.h"
#include "framework/saving/SavedDefinition.h"
#include "framework/ui/skins/UniversalLocalizedString.h"

namespace Engine {
class Sprite;
}
namespace Kelmar::Entities::FeatureSystem {

// The saved state of a feature, part of AppDataSO. All flags are false if nothing has been saved for the feature.
struct FeatureData {
    static void Describe(Engine::TypeBuilder<FeatureData>& type);
    bool _Unlocked = false;
    bool _IsNew = false;  // set to true when the feature is unlocked
    bool _IsNotificationActive = false;
};

// A part of the game that the player unlocks later, such as the missions. A disabled feature counts as locked. Until the save files are
// loaded, all features count as locked.
class AFeatureDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AFeatureDefinition>& type);

    bool IsEnabled() const { return _IsEnabled; }
    Engine::Ref<Engine::Sprite> Icon() const { return _Icon; }
    const Engine::LocalizedString& NameLocalized() const { return _NameLocalized; }

    bool Unlocked() const { return ReadFlag(&FeatureData::_Unlocked); }
    void SetUnlocked(bool unlocked);  // also marks a newly unlocked feature as new
    bool IsNew() const { return ReadFlag(&FeatureData::_IsNew); }
    void SetIsNew(bool isNew) { ChangeFlag(&FeatureData::_IsNew, isNew); }
    bool IsNotificationActive() const { return ReadFlag(&FeatureData::_IsNotificationActive); }
    void SetIsNotificationActive(bool active);
    Engine::Signal<>& SignalOnNotificationStateChanged() { return _signalNotificationStateChanged; }

    virtual void Initialize();  // locks or unlocks the feature according to CheckCurrentState()
    virtual void Terminate() {}
    virtual bool CheckCurrentState() const = 0;  // returns true if the feature should be unlocked now

    Engine::Signal<bool> SignalUnlockedStateChanged;

protected:
    bool _IsEnabled = true;

private:
    bool ReadFlag(bool FeatureData::*flag) const;
    bool ChangeFlag(bool FeatureData::*flag, bool value);  // returns false if the flag already had this value

    Orvik::GameFactory::Utils::UniversalLocalizedString _NameLocalized;
    Engine::Ref<Engine::Sprite> _Icon;
    Engine::Signal<> _signalNotificationStateChanged;
};

}  // namespace Kelmar::Entities::FeatureSystem
