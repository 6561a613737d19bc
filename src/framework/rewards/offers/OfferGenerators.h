#pragma once
#include <vector>

#include "framework/core/EnhancedDataAsset.h"
#include "framework/rewards/offers/Offers.h"

// Offer generators are assets that contain offers. The search functions return null if no offer is found.
namespace Orvik::Offers::Generators {
using namespace Definitions;

class IPackOfferGenerator {
public:
    virtual ~IPackOfferGenerator() = default;
    virtual std::vector<PackOfferDefinition::Ptr> RealCurrencyOffers() const = 0;
    virtual PackOfferDefinition::Ptr GetPackOffer(const std::string& offerID) const;
};
class IVirtualCurrencyOfferGenerator {
public:
    virtual ~IVirtualCurrencyOfferGenerator() = default;
    virtual std::vector<AVirtualCurrencyOfferDefinition::Ptr> VirtualCurrencyOffers() const = 0;
    virtual AVirtualCurrencyOfferDefinition::Ptr GetVirtualCurrencyOffer(const std::string& offerID) const;
};

class ABaseOfferGenerator : public Core::Data::EnhancedDataAsset {
public:
    using Offer = AOfferDefinition::Ptr;
    static void Describe(Engine::TypeBuilder<ABaseOfferGenerator>& type) { type.Base<EnhancedDataAsset>(); }
    virtual Offer GetOffer(const std::string& offerID) const = 0;
    // Returns the offer that comes closest to giving `amount`, see AOfferGenerator::GetClosestOffer().
    virtual Offer GetClosestOfferForCurrency(const ICurrencyAmount& amount) const = 0;
    virtual void TryRemoteUpdate() {}
    virtual void UpdateOffers() {}

protected:
    void PlayModeStarted() override { UpdateOffers(); }
};

class AOfferGenerator : public ABaseOfferGenerator {
public:
    static void Describe(Engine::TypeBuilder<AOfferGenerator>& type) { type.Base<ABaseOfferGenerator>(); }
    // Returns the smallest offer that gives at least `amount`, or else the largest offer. Returns null if no offer gives the currency of
    // `amount`.
    static Offer GetClosestOffer(const Offer& a, const Offer& b, const ICurrencyAmount& amount);
    template <class List> static Offer GetClosestOffer(const List& offers, const ICurrencyAmount& amount) {
        Offer closest;
        for (const auto& offer : offers) closest = GetClosestOffer(closest, offer, amount);
        return closest;
    }
};

class ABasicOfferGenerator : public AOfferGenerator, public virtual IPackOfferGenerator, public virtual IVirtualCurrencyOfferGenerator {
public:
    static void Describe(Engine::TypeBuilder<ABasicOfferGenerator>& type);
    std::vector<PackOfferDefinition::Ptr> RealCurrencyOffers() const override { return realCurrencyOffers; }
    Offer GetOffer(const std::string& offerID) const override;  // searches the packs, then the virtual currency offers
    Offer GetClosestOfferForCurrency(const ICurrencyAmount& amount) const override;
    // Appends all offers that give at least `amount` to `destList`, and returns the list. Returns an empty list if `amount` is null.
    std::vector<Offer> GetOffersForCurrency(const ICurrencyAmount* amount, std::vector<Offer> destList = {}) const;

private:
    std::vector<PackOfferDefinition::Ptr> realCurrencyOffers;
};
class BasicOfferGenerator : public ABasicOfferGenerator {
public:
    static void Describe(Engine::TypeBuilder<BasicOfferGenerator>& type);
    const std::vector<VirtualCurrencyOfferDefinition::Ptr>& Offers() const { return virtualCurrencyOffers; }
    void SetOffers(std::vector<VirtualCurrencyOfferDefinition::Ptr> offers) { virtualCurrencyOffers = std::move(offers); }
    std::vector<AVirtualCurrencyOfferDefinition::Ptr> VirtualCurrencyOffers() const override;

private:
    std::vector<VirtualCurrencyOfferDefinition::Ptr> virtualCurrencyOffers;
};

class APackOfferGenerator : public AOfferGenerator, public virtual IPackOfferGenerator {
public:
    static void Describe(Engine::TypeBuilder<APackOfferGenerator>& type) { type.Base<AOfferGenerator>(); }
    Offer GetOffer(const std::string& offerID) const override { return GetPackOffer(offerID); }
    Offer GetClosestOfferForCurrency(const ICurrencyAmount& amount) const override { return GetClosestOffer(RealCurrencyOffers(), amount); }
};
class PackOfferGenerator : public APackOfferGenerator {
public:
    static void Describe(Engine::TypeBuilder<PackOfferGenerator>& type);
    std::vector<PackOfferDefinition::Ptr> RealCurrencyOffers() const override { return realCurrencyOffers; }

private:
    std::vector<PackOfferDefinition::Ptr> realCurrencyOffers;
};

class AVirtualCurrencyOfferGenerator : public AOfferGenerator, public virtual IVirtualCurrencyOfferGenerator {
public:
    static void Describe(Engine::TypeBuilder<AVirtualCurrencyOfferGenerator>& type) { type.Base<AOfferGenerator>(); }
    Offer GetOffer(const std::string& offerID) const override { return GetVirtualCurrencyOffer(offerID); }
    Offer GetClosestOfferForCurrency(const ICurrencyAmount& amount) const override {
        return GetClosestOffer(VirtualCurrencyOffers(), amount);
    }
};
class VirtualCurrencyOfferGenerator : public AVirtualCurrencyOfferGenerator {
public:
    static void Describe(Engine::TypeBuilder<VirtualCurrencyOfferGenerator>& type);
    std::vector<AVirtualCurrencyOfferDefinition::Ptr> VirtualCurrencyOffers() const override;

private:
    std::vector<VirtualCurrencyOfferDefinition::Ptr> virtualCurrencyOffers;
};

}  // namespace Orvik::Offers::Generators
