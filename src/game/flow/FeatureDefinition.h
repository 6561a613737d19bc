#pragma once
#include "engine/core/Signal.h"
#include "framework/saving/SavedDefinition.h"
#include "framework/ui/skins/UniversalLocalizedString.h"

namespace Engine {
class Sprite;
}
namespace Kelmar::Entities::FeatureSystem {

struct FeatureData {  // part of AppDataSO; all false if nothing is saved for the feature
    static void Describe(Engine::TypeBuilder<FeatureData>& type);
    bool _Unlocked = false;
    bool _IsNew = false;  // unlocked and not yet shown to the player
    bool _IsNotificationActive = false;
};

// A part of the game that becomes available later. Locked as long as it is disabled or the saves are not loaded.
class AFeatureDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AFeatureDefinition>& type);

    bool IsEnabled() const { return _IsEnabled; }
    Engine::Ref<Engine::Sprite> Icon() const { return _Icon; }
    const Engine::LocalizedString& NameLocalized() const { return _NameLocalized; }

    bool Unlocked() const { return ReadFlag(&FeatureData::_Unlocked); }
    void SetUnlocked(bool unlocked);  // also sets IsNew(): true when unlocked, false when locked
    bool IsNew() const { return ReadFlag(&FeatureData::_IsNew); }
    void SetIsNew(bool isNew) { ChangeFlag(&FeatureData::_IsNew, isNew); }
    bool IsNotificationActive() const { return ReadFlag(&FeatureData::_IsNotificationActive); }
    void SetIsNotificationActive(bool active);
    Engine::Signal<>& SignalOnNotificationStateChanged() { return _signalNotificationStateChanged; }

    virtual void Initialize();  // called at start-up; unlocks or locks the feature according to CheckCurrentState()
    virtual void Terminate() {}
    virtual bool CheckCurrentState() const = 0;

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
