#pragma once
#include "engine/scene/Component.h"
#include "framework/sequencing/quests/QuestInstance.h"

namespace Engine {
class RichTextLabel;
}
namespace Orvik::CustomUI::Progress {
class AnchoredProgressBarFill;
}
namespace Orvik::Rewards::Displays {
class RewardInstanceDisplayController;
}
namespace Orvik::StateControls::StateChange {
class AMultiStateBehaviour;
}

namespace Orvik::QuestSystem::View {

// Displays one quest, updates itself when the quest changes, and marks the quest as no longer new.
//
// The template for the display of a quest is the first of these that is set:
// - QuestDisplayOverride() of the quest's definition
// - QuestDisplayOverride() of the quest's category
// - QuestManager::DefaultQuestDisplay()
class AQuestDisplayController : public Engine::Component {
public:
    enum class QuestDisplayState : std::int32_t { InProgress = 0, Claimable = 1, Claimed = 2 };
    friend std::array<Engine::EnumName, 3> EnumNames(QuestDisplayState) { return {{{"InProgress", 0}, {"Claimable", 1}, {"Claimed", 2}}}; }
    static void Describe(Engine::TypeBuilder<AQuestDisplayController>& type);
    virtual void Initialize(const QuestPtr& questInstance);  // does nothing if questInstance is null
    virtual void UpdateDisplay();

protected:
    QuestPtr QuestInstance;

private:
    void UpdateTitle();
    void UpdateProgress();

    Engine::Ref<Engine::RichTextLabel> _TitleText, _ProgressPercentageText, _ProgressText;
    Engine::Ref<CustomUI::Progress::AnchoredProgressBarFill> _ProgressBar;
    Engine::Ref<Rewards::Displays::RewardInstanceDisplayController> _RewardDisplay;
    Engine::Ref<StateControls::StateChange::AMultiStateBehaviour> _StateBehaviour;
    AQuestInstance::RewardPtr _displayedReward;
};

}  // namespace Orvik::QuestSystem::View
