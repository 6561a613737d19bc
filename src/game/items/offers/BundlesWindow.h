#pragma once
#include "game/items/offers/Bundles.h"
#include "game/meta/kit/ModularWindow.h"
#include "game/meta/kit/slides/SlideTriggers.h"

namespace Engine {
class Animator;
class Button;
class Image;
class RichTextLabel;
}  // namespace Engine
namespace Kelmar::Events {
struct EventOfferBought;
}
namespace Kelmar::Items::Outfits {
class ABaseOutfitDisplay;
}
namespace Kelmar::Items::Weapons {
class WeaponDisplay;
}
namespace Orvik::Rewards::Displays {
class RewardInstanceDisplayController;
}

namespace Kelmar::Entities::Bundles {

class BundleDisplayController : public Engine::Component {  // shows one bundle, with a button that gives it to the player
public:
    static void Describe(Engine::TypeBuilder<BundleDisplayController>& type);
    void SetOffer(BundleOfferDefinition::Ptr offer);
    Engine::Signal<> SignalTaken;

protected:
    void OnStart() override;

private:
    void OnTakeClicked();

    Engine::Ref<Engine::RichTextLabel> _LabelText;  // optional
    Engine::Ref<Items::Outfits::ABaseOutfitDisplay> _OutfitDisplay;
    Engine::Ref<Items::Weapons::WeaponDisplay> _WeaponDisplay;
    Engine::Ref<Orvik::Rewards::Displays::RewardInstanceDisplayController> _RewardDisplay;
    Engine::Ref<Engine::Animator> _outfitDisplayAnimator;
    Engine::Ref<Engine::Image> _backgroundImage, _glowImage;
    Engine::Ref<Engine::Button> _TakeButton;
    BundleOfferDefinition::Ptr _offer;
};

// Shows all available bundles.
class BundlesWindowController : public BaseKelmarWindowController {
public:
    static void Describe(Engine::TypeBuilder<BundlesWindowController>& type);

    void OnShowView(Orvik::View::BaseParentViewBehaviour* parentView) override;

protected:
    void OnWake() override;

private:
    void OnOfferBought(const Events::EventOfferBought& event);
    void RefreshBundles();
    void OnBundleTaken();

    Engine::Ref<Engine::Transform> _ContentRoot;
    Engine::Ref<BundleDisplayController> _Template;
};

class BundlesAutoSlide : public UI::AutoSlideByGameState {  // shows the panel only while a bundle is available
public:
    static void Describe(Engine::TypeBuilder<BundlesAutoSlide>& type) { type.Base<AutoSlideByGameState>(); }

protected:
    void OnWake() override;
    bool IsActive() const override;
};

}  // namespace Kelmar::Entities::Bundles
