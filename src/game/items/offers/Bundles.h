#pragma once
#include "engine/text/Localization.h"
#include "framework/core/ServiceBases.h"
#include "framework/rewards/offers/OfferGenerators.h"
#include "framework/saving/conditions/Conditions.h"
#include "framework/saving/remote/RemoteDataValueUpdater.h"

namespace Kelmar::Items::Outfits {
class OutfitDefinition;
}
namespace Kelmar::Items::Weapons {
class WeaponDefinition;
}

namespace Kelmar::Entities::Bundles {

// An offer that contains an outfit, and optionally a weapon and a further reward.
class BundleOfferDefinition : public Orvik::Offers::Definitions::PackOfferDefinition {
public:
    using Ptr = std::shared_ptr<BundleOfferDefinition>;
    static void Describe(Engine::TypeBuilder<BundleOfferDefinition>& type);
    std::string_view GetOfferType() const override { return "Bundle"; }

    const Engine::LocalizedString& OfferName() const { return _OfferNameLocalized; }
    Engine::Ref<Items::Outfits::OutfitDefinition> Outfit() const { return _OutfitDefinition; }
    Engine::Ref<Items::Weapons::WeaponDefinition> Weapon() const { return _WeaponDefinition; }  // may be null
    Engine::Color BackgroundColor() const { return _BackgroundColor; }
    Engine::Color GlowColor() const { return _GlowColor; }

    bool CheckAvailability() const;  // true if the player does not own the outfit and _AvailabilityCondition is met
    std::shared_ptr<Orvik::Offers::IOfferInstance> CreateOfferInstance(bool noConditionalCheck = false) override;
    std::shared_ptr<Orvik::Offers::IOfferInstance> TryCreateOfferInstance() override { return CreateOfferInstance(); }

private:
    Engine::LocalizedString _OfferNameLocalized;
    Engine::Ref<Items::Outfits::OutfitDefinition> _OutfitDefinition;
    Engine::Ref<Items::Weapons::WeaponDefinition> _WeaponDefinition;
    std::shared_ptr<Orvik::Conditions::ICondition> _AvailabilityCondition;  // may be null
    Engine::Color _BackgroundColor, _GlowColor;
};

// Lists all bundles. A list from the remote values replaces the list in the game's files.
class BundlesOfferGenerator : public Orvik::Offers::Generators::APackOfferGenerator {
public:
    using OfferList = std::vector<BundleOfferDefinition::Ptr>;
    static void Describe(Engine::TypeBuilder<BundlesOfferGenerator>& type);
    const OfferList& BundleOffers() const { return _BundleOffers; }
    std::vector<Orvik::Offers::Definitions::PackOfferDefinition::Ptr> RealCurrencyOffers() const override;
    // Skips bundles that are not available, for example because the player already owns the outfit.
    Offer GetClosestOfferForCurrency(const Orvik::CurrencySystem::ICurrencyAmount& amount) const override;
    void UpdateOffers() override;

private:
    void OnRemoteOffers(const OfferList& offers, Orvik::RemoteData::RemoteUpdateResolveResult result);

    OfferList _BundleOffers;
    Orvik::RemoteConfig::RemoteConfigValueUpdater _BundleOffersRemoteUpdater;
};

class BundlesManager : public Orvik::Core::AServiceManager<BundlesManager> {
public:
    static void Describe(Engine::TypeBuilder<BundlesManager>& type) { type.Base<AServiceManager>(); }
    BundlesOfferGenerator::OfferList GetAllOffers() const;
    BundlesOfferGenerator::OfferList GetAllAvailableOffers() const;
    bool HasAnyAvailableOffers() const { return !GetAllAvailableOffers().empty(); }
    BundleOfferDefinition::Ptr TryGetOffer(const std::string& id) const;

    Engine::Signal<> BundleTakenSignal;
};

}  // namespace Kelmar::Entities::Bundles
