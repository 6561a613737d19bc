#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/rewards/offers/OfferGenerators.h"

namespace Orvik::View::Window {
class WindowDefinition;
}

namespace Orvik::Offers {

// Knows all offers. A player who lacks money for something can be shown the offer that helps him:
//
//     AGame::Service<IOfferManager>()->DisplayOffer({missing});
class IOfferManager {
public:
    using GeneratorList = std::vector<Engine::Ref<Generators::ABaseOfferGenerator>>;
    virtual ~IOfferManager() = default;
    virtual Definitions::AOfferDefinition::Ptr GetOffer(const std::string& offerID) const = 0;  // these: none when nobody offers it
    virtual Definitions::PackOfferDefinition::Ptr GetRealCurrencyOffer(const std::string& offerID) const = 0;
    virtual Definitions::AVirtualCurrencyOfferDefinition::Ptr GetVirtualCurrencyOffer(const std::string& offerID) const = 0;
    template <class T> T* GetOfferGenerator() const {  // the first of its kind
        for (const auto& generator : Generators())
            if (T* found = Engine::Cast<T>(generator.Get())) return found;
        return nullptr;
    }
    // Opens a window with the closest offer for each; its context is an OfferList. False: there is no offer.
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
    const GeneratorList& GeneratorsForMissingMoney() const { return CurrencyOfferGenerators; }

protected:
    const GeneratorList& Generators() const override { return OfferGenerators; }

private:
    Definitions::AOfferDefinition::Ptr TryGetCurrencyOffer(const ICurrencyAmount& amount) const;

    Engine::Ref<View::Window::WindowDefinition> _singleOfferWindow, _claimWindow;  // the latter may be absent
    GeneratorList OfferGenerators, CurrencyOfferGenerators;                        // found by id and kind; asked for missing money
};

}  // namespace Orvik::Offers
