#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/rewards/offers/OfferGenerators.h"

namespace Orvik::View::Window {
class WindowDefinition;
}

namespace Orvik::Offers {

// Finds offers and shows them in windows. If the player cannot afford something, show the offer that comes closest to the missing
// amount:
//
//     AGame::Service<IOfferManager>()->DisplayOffer({missingAmount});
class IOfferManager {
public:
    using GeneratorList = std::vector<Engine::Ref<Generators::ABaseOfferGenerator>>;
    virtual ~IOfferManager() = default;
    // The next three functions return null if there is no offer of this kind with the given id.
    virtual Definitions::AOfferDefinition::Ptr GetOffer(const std::string& offerID) const = 0;
    virtual Definitions::PackOfferDefinition::Ptr GetRealCurrencyOffer(const std::string& offerID) const = 0;
    virtual Definitions::AVirtualCurrencyOfferDefinition::Ptr GetVirtualCurrencyOffer(const std::string& offerID) const = 0;
    template <class T> T* GetOfferGenerator() const {  // returns the first generator of class T, or null
        for (const auto& generator : Generators())
            if (T* found = Engine::Cast<T>(generator.Get())) return found;
        return nullptr;
    }
    using OfferList = std::vector<Definitions::IOfferDefinition::Ptr>;
    // Opens a window that shows, for each missing amount, the offer that comes closest to it. Returns false if there is no offer to show or
    // no WindowManager.
    virtual bool DisplayOffer(const std::vector<ICurrencyAmount::Ptr>& currenciesNeeded) = 0;
    // Opens the claim window for the reward. Returns false if there is no claim window or no WindowManager.
    virtual bool ShowClaimWindow(IRewardInstance::Ptr rewardInstance) = 0;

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
    GeneratorList OfferGenerators;                                                 // the offers that the Get functions search
    GeneratorList CurrencyOfferGenerators;  // the offers for players who lack currency, see DisplayOffer()
};

}  // namespace Orvik::Offers
