#pragma once
#include "framework/core/ServiceBases.h"
#include "game/flow/FeatureDefinition.h"

namespace Engine {
class RectTransform;
}
namespace Orvik::RemoteData {
class RemoteDataValue;
}
namespace Kelmar::Events {
struct EventNewLevel;
}
namespace Kelmar::UI {
class PopupMessageController;
}

namespace Kelmar::Entities::FeatureSystem {

// A feature that is unlocked at a certain level of the main flow. The remote value "feature_unlocks" can override the configured values.
// In this example, "lvl" is the index of the level, counted from 0:
//
//     { "quests": { "enabled": true, "lvl": 4 } }
class LevelUnlockedFeatureDefinition : public AFeatureDefinition {
public:
    struct LevelUnlockedFeatureRemoteConfig {
        static void Describe(Engine::TypeBuilder<LevelUnlockedFeatureRemoteConfig>& type);
        bool IsEnabled = false;
        int RequiredLevelIndex = 0;
    };
    static void Describe(Engine::TypeBuilder<LevelUnlockedFeatureDefinition>& type);
    int RequiredLevelIndex() const { return _RequiredLevelIndex; }
    void Initialize() override;
    void Terminate() override;
    bool CheckCurrentState() const override;

private:
    void ApplyRemoteConfig(const Orvik::RemoteData::RemoteDataValue& featureUnlocks);
    void OnNewLevel(const Events::EventNewLevel& event);

    int _RequiredLevelIndex = 0;
};

class FeaturesDefinitionsTranslator : public Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<AFeatureDefinition> {
public:
    static void Describe(Engine::TypeBuilder<FeaturesDefinitionsTranslator>& type) { type.Base<ADefinitionsTranslator>(); }
};

struct FeatureUnlockContext {
    Engine::Ref<AFeatureDefinition> FeatureDefinition;
    Engine::Ref<Engine::RectTransform> FlyInTarget;  // the feature's icon flies to this object
    Engine::Callback<void()> FlyInTargetReachedCallback;
};

// Service that initialises all features at start-up, and announces new features.
class FeatureManager : public Orvik::Core::ALoadableServiceManager<FeatureManager> {
public:
    static void Describe(Engine::TypeBuilder<FeatureManager>& type);
    void ShowUnlockAnim(const FeatureUnlockContext& context);

protected:
    Engine::Routine ServiceLoadingRoutine() override;
    void OnDestroy() override;

private:
    Engine::Ref<Kelmar::UI::PopupMessageController> _UnlockPopupTemplate;
};

}  // namespace Kelmar::Entities::FeatureSystem
