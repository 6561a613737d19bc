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

class NewOutfitViewController : public AModularViewBehaviourOf<Contexts::NewOutfitContext> {  // offers an outfit, worn by a dancing figure
public:
    static void Describe(Engine::TypeBuilder<NewOutfitViewController>& type);

protected:
    using AModularViewBehaviourOf::InitializeWithContext;
    void InitializeWithContext(const ContextPtr& context) override;
    void OnShow() override;

private:
    void OnVideoWatched();
    void OnDeclineClicked() { CloseWithResult(false); }
    void CloseWithResult(bool isClaimed);

    Engine::Ref<Items::_Common::AItemDisplay> _OutfitDisplay;
    Engine::Ref<Adverts::VideoButton> _ClaimButton;
    Engine::Ref<Engine::Button> _DeclineButton;
    Engine::Ref<Engine::Animator> outfitDisplayAnimator;
    Engine::Ref<Engine::RichTextLabel> outfitNameDisplay;
};

}  // namespace Kelmar::Windows::Controllers
namespace Kelmar::UI {

class NewOutfitProgressDisplay : public AModularViewBehaviourOf<Windows::Contexts::ILevelContext> {  // progress towards the next outfit
public:
    static void Describe(Engine::TypeBuilder<NewOutfitProgressDisplay>& type);
    void SetProgress(float progress);

protected:
    using AModularViewBehaviourOf::InitializeWithContext;
    void InitializeWithContext(const ContextPtr& context) override;
    void OnHide() override;

private:
    Engine::Ref<Engine::Image> progressBar;
    Engine::Ref<Engine::RichTextLabel> progressPercentageText;
    Engine::Tween _progressTween;
};

}  // namespace Kelmar::UI
