#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/rewards/offers/OfferGenerators.h"

namespace Orvik::View::Window {
class WindowDefinition;
}

namespace Orvik::Offers {

// Finds offers by id and shows them in windows. A player who cannot afford something can be shown where to get the missing amount:
//
//     AGame::Service<IOfferManager>()->DisplayOffer({missing});
class IOfferManager {
public:
    using GeneratorList = std::vector<Engine::Ref<Generators::ABaseOfferGenerator>>;
    virtual ~IOfferManager() = default;
    // These three return null if there is no such offer.
    virtual Definitions::AOfferDefinition::Ptr GetOffer(const std::string& offerID) const = 0;
    virtual Definitions::PackOfferDefinition::Ptr GetRealCurrencyOffer(const std::string& offerID) const = 0;
    virtual Definitions::AVirtualCurrencyOfferDefinition::Ptr GetVirtualCurrencyOffer(const std::string& offerID) const = 0;
    template <class T> T* GetOfferGenerator() const {  // the first generator of class T, or null
        for (const auto& generator : Generators())
            if (T* found = Engine::Cast<T>(generator.Get())) return found;
        return nullptr;
    }
    // Opens a window with the closest offer for each amount; its context is an OfferList. Returns false if there is no offer.
    using OfferList = std::vector<Definitions::IOfferDefinition::Ptr>;
    virtual bool DisplayOffer(const std::vector<ICurrencyAmount::Ptr>& currenciesNeeded) = 0;
    virtual bool ShowClaimWindow(IRewardInstance::Ptr rewardInstance) = 0;  // the reward is the window's context

protected:
    virtual const GeneratorList& Generators() const = 0;
};

class BaseOfferManager : public Core::AServiceManager<IOfferManager>, public virtual IOfferManager {
public:
    static void Describe(Engine::TypeBuilder<BaseOfferManager>& type);
    Definitions::AOfferDefinition::Ptr GetOffer(const std::string& offerID) const override;
    Definitions::PackOfferDefinition::Ptr GetRealCurrencyOffer(const std::string& offerID) const override;
    Definitions::AVirtualCurrencyOfferDefinition::Ptr GetVirtualCurrencyOffer(const std::string& offerID) const override;
    bool DisplayOffer(const std::vector<ICurrencyAmount::Ptr>& currenciesNeeded) override;
    bool ShowClaimWindow(IRewardInstance::Ptr rewardInstance) override;
    void TryRemoteUpdateGenerators();
    const GeneratorList& GeneratorsForMissingCurrency() const { return CurrencyOfferGenerators; }

protected:
    const GeneratorList& Generators() const override { return OfferGenerators; }

private:
    Definitions::AOfferDefinition::Ptr TryGetCurrencyOffer(const ICurrencyAmount& amount) const;

    Engine::Ref<View::Window::WindowDefinition> _singleOfferWindow, _claimWindow;  // _claimWindow may be null
    GeneratorList OfferGenerators;                                                 // searched by offer id or generator class
    GeneratorList CurrencyOfferGenerators;                                         // searched for missing amounts, see DisplayOffer()
};

}  // namespace Orvik::Offers
