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

class BundleDisplayController : public Engine::Component {  // one bundle: its figure dances for the player
public:
    static void Describe(Engine::TypeBuilder<BundleDisplayController>& type);
    void SetOffer(BundleOfferDefinition::Ptr offer);
    Engine::Signal<> SignalTaken;

protected:
    void OnStart() override;

private:
    void OnTakeClicked();

    Engine::Ref<Engine::RichTextLabel> _LabelText;  // may be absent
    Engine::Ref<Items::Outfits::ABaseOutfitDisplay> _OutfitDisplay;
    Engine::Ref<Items::Weapons::WeaponDisplay> _WeaponDisplay;
    Engine::Ref<Orvik::Rewards::Displays::RewardInstanceDisplayController> _RewardDisplay;
    Engine::Ref<Engine::Animator> _outfitDisplayAnimator;
    Engine::Ref<Engine::Image> _backgroundImage, _glowImage;
    Engine::Ref<Engine::Button> _TakeButton;
    BundleOfferDefinition::Ptr _offer;
};

class BundlesWindowController : public BaseKelmarWindowController {  // all bundles that there are for the player; without any it closes
public:
    static void Describe(Engine::TypeBuilder<BundlesWindowController>& type);

    void OnShowView(Orvik::View::BaseParentViewBehaviour* parentView) override;

protected:
    void OnWake() override;

private:
    void OnOfferBought(const Events::EventOfferBought& evt);
    void Refill();
    void OnTaken();

    Engine::Ref<Engine::Transform> _ContentRoot;
    Engine::Ref<BundleDisplayController> _Template;
};

class BundlesAutoSlide : public UI::AutoSlideByGameState {  // only while there is a bundle to take
public:
    static void Describe(Engine::TypeBuilder<BundlesAutoSlide>& type) { type.Base<AutoSlideByGameState>(); }

protected:
    void OnWake() override;
    bool IsActive() const override;
};

}  // namespace Kelmar::Entities::Bundles
