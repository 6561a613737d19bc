#pragma once
#include "framework/saving/conditions/Conditions.h"
#include "framework/sequencing/quests/QuestManager.h"
#include "game/utils/PrioritySignal.h"

namespace Kelmar::Entities::FeatureSystem {
class AFeatureDefinition;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

namespace Kelmar::Quests {

// Starts the quests as soon as the quests feature is unlocked. When a level of the main flow has been built and there are new quests, the
// manager opens the quests window. But the player must first have seen the animation that unlocks the feature.
class KelmarQuestManager : public Orvik::QuestSystem::QuestManager {
public:
    static void Describe(Engine::TypeBuilder<KelmarQuestManager>& type);

protected:
    Engine::Routine ServiceLoadingRoutine() override;
    void FinalizeLoading() override;

private:
    void OnQuestsFeatureUnlockStateChanged(bool unlocked);
    void OnLevelInitialized();
    bool ShouldOpenQuestsWindow();
    void OpenQuestsWindow();  // waits for the level screen, then opens the window if it is still needed
    void SetRetryAfterScreenChange(bool retry);
    void OnScreenChanged(const std::string& screenName);

    Engine::Ref<Orvik::View::Window::WindowDefinition> _QuestsWindow;
    Engine::Ref<Entities::FeatureSystem::AFeatureDefinition> _QuestsFeature;
    Utils::PrioritySignal::CallbackPriority _levelInitializedCallbackPriority = Utils::PrioritySignal::CallbackPriority::StandardPriority;
};

// A condition for the number of completed quests in the given categories, including archived quests.
class QuestsCompletedCondition : public Orvik::Conditions::AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<QuestsCompletedCondition>& type);

protected:
    bool TryGetValue(int& value) const override;

private:
    std::vector<Engine::Ref<Orvik::QuestSystem::AQuestCategoryDefinition>> _Categories;
};

}  // namespace Kelmar::Quests
