#pragma once
#include "engine/motion/Tween.h"
#include "engine/ui/Image.h"
#include "game/items/rewards/OutfitUnlocking.h"
#include "game/items/rewards/VideoButton.h"
#include "game/meta/kit/ModularWindow.h"

namespace Engine {
class Animator;
class RichTextLabel;
}  // namespace Engine
namespace Kelmar::Items::_Common {
class AItemDisplay;
}

namespace Kelmar::Windows::Controllers {

// Offers the player a new outfit as the reward for watching a video. An animated figure wears the outfit.
class NewOutfitViewController : public AModularViewBehaviourOf<Contexts::NewOutfitContext> {
public:
    static void Describe(Engine::TypeBuilder<NewOutfitViewController>& type);

protected:
    using AModularViewBehaviourOf::InitializeWithContext;
    void InitializeWithContext(const ContextPtr& context) override;
    void OnShow() override;

private:
    void OnVideoWatched();
    void OnDeclineClicked() { CloseWithResult(/*isClaimed=*/false); }
    void CloseWithResult(bool isClaimed);

    Engine::Ref<Items::_Common::AItemDisplay> _OutfitDisplay;
    Engine::Ref<Adverts::VideoButton> _ClaimButton;
    Engine::Ref<Engine::Button> _DeclineButton;
    Engine::Ref<Engine::Animator> outfitDisplayAnimator;
    Engine::Ref<Engine::RichTextLabel> outfitNameDisplay;
};

}  // namespace Kelmar::Windows::Controllers
namespace Kelmar::UI {

// Shows the progress towards the next outfit.
class NewOutfitProgressDisplay : public AModularViewBehaviourOf<Windows::Contexts::ILevelContext> {
public:
    static void Describe(Engine::TypeBuilder<NewOutfitProgressDisplay>& type);
    void SetProgress(float progress);

protected:
    using AModularViewBehaviourOf::InitializeWithContext;
    void InitializeWithContext(const ContextPtr& context) override;
    void OnHide() override;

private:
    void ShowProgressInLevel(int levelIndex, const OutfitUnlockingManager& outfits);
    void AnimateProgress(float from, float to);

    Engine::Ref<Engine::Image> progressBar;
    Engine::Ref<Engine::RichTextLabel> progressPercentageText;
    Engine::Tween _progressTween;
};

}  // namespace Kelmar::UI
