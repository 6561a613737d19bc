#pragma once
#include <map>
#include <optional>
#include <string>

#include "framework/data/SerializableTime.h"
#include "framework/rewards/model/RewardDefinitions.h"
#include "framework/ui/localization/LocalizableString.h"

// Discounted packs that are offered for a few hours, one at a time. ISpecialOffersSO saves when each was shown and bought, and how often it
// was bought or has expired.
namespace Orvik::SpecialOffers {
using LocalizationUtils::LocalizableString;
using Rewards::IRewardInstance;

Engine::DateTime LocalNow();

namespace Core {

class ISpecialOfferRewardPack {
public:
    using Ptr = std::shared_ptr<ISpecialOfferRewardPack>;
    static void Describe(Engine::TypeBuilder<ISpecialOfferRewardPack>&) {}
    virtual ~ISpecialOfferRewardPack() = default;
    virtual const std::string& OfferID() const = 0;
    virtual const LocalizableString& OfferName() const = 0;
    virtual double HourDuration() const = 0;
    virtual int PercentDiscount() const = 0;
    virtual bool GrantContent() = 0;  // gives the player the whole reward; returns false if some of it cannot be claimed
    virtual IRewardInstance::Ptr RewardInstance() const = 0;
};
class ISpecialOfferDefinition {
public:
    using Ptr = std::shared_ptr<ISpecialOfferDefinition>;
    static void Describe(Engine::TypeBuilder<ISpecialOfferDefinition>&) {}
    virtual ~ISpecialOfferDefinition() = default;
    virtual const std::string& OfferID() const = 0;
    virtual const LocalizableString& OfferName() const = 0;
    virtual double HourDuration() const = 0;
    virtual int PercentDiscount() const = 0;
    virtual bool IsAvailable() const = 0;
    virtual ISpecialOfferRewardPack::Ptr CreateSpecialOfferPack() = 0;
};
class ISpecialOffersSO {  // all times are local times of the device
public:
    using OptionalDateTime = std::optional<Engine::DateTime>;
    virtual ~ISpecialOffersSO() = default;
    virtual ISpecialOfferRewardPack::Ptr ActiveRewardPack() const = 0;
    virtual void SetActiveRewardPack(ISpecialOfferRewardPack::Ptr pack) = 0;
    virtual OptionalDateTime TryGetSpecialOfferLastShownTime(const std::string& offerID) const = 0;
    virtual OptionalDateTime TryGetSpecialOfferLastBoughtTime(const std::string& offerID) const = 0;
    virtual void RegisterSpecialOfferShown(const std::string& offerID) = 0;
    virtual void RegisterSpecialOfferBought(const std::string& offerID) = 0;
    virtual void RegisterSpecialOfferExpired(const std::string& offerID) = 0;
    virtual int GetNumTimesSpecialOfferBought(const std::string& offerID) const = 0;
    virtual int GetNumTimesSpecialOfferExpired(const std::string& offerID) const = 0;
    virtual int GetTotalTimesSpecialOfferBought() const = 0;
    virtual OptionalDateTime LastShownSpecialOfferTime() const = 0;
    virtual void SetLastShownSpecialOfferTime(OptionalDateTime time) = 0;
    virtual void WipeData() = 0;
};

}  // namespace Core
namespace Impl {

class SpecialOfferDefinition : public Rewards::ARewardDefinition, public virtual Core::ISpecialOfferDefinition {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferDefinition>& type);
    const std::string& OfferID() const override { return _offerID; }
    const LocalizableString& OfferName() const override { return _offerName; }
    double HourDuration() const override { return _hourDuration; }
    int PercentDiscount() const override { return _percentDiscount; }
    bool IsAvailable() const override { return true; }
    Core::ISpecialOfferRewardPack::Ptr CreateSpecialOfferPack() override { return nullptr; }  // derived classes create it

protected:
    IRewardInstance::Ptr GetRewardInstance() override { return RewardDefinition ? RewardDefinition->CreateReward() : nullptr; }

private:
    std::string _offerID;
    LocalizableString _offerName;
    double _hourDuration = 1;
    int _percentDiscount = 75;
    std::shared_ptr<Rewards::MultiRewardDefinition> RewardDefinition;
};

class SpecialOfferRewardPack : public Core::ISpecialOfferRewardPack {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferRewardPack>& type);
    SpecialOfferRewardPack() = default;
    SpecialOfferRewardPack(std::string offerID, LocalizableString offerName, double hourDuration, int percentDiscount)
        : _offerID(std::move(offerID)), _offerName(std::move(offerName)), _hourDuration(hourDuration), _percentDiscount(percentDiscount) {}

    const std::string& OfferID() const override { return _offerID; }
    const LocalizableString& OfferName() const override { return _offerName; }
    double HourDuration() const override { return _hourDuration; }
    int PercentDiscount() const override { return _percentDiscount; }
    bool GrantContent() override;
    IRewardInstance::Ptr RewardInstance() const override { return _rewardInstance; }
    void SetRewardInstance(IRewardInstance::Ptr reward) { _rewardInstance = std::move(reward); }
    int GetNumTimesBought() const;  // excludes a purchase in the last 90 seconds, as its window may still be open
    virtual bool IsConditionsMet() const { return true; }

private:
    std::string _offerID;
    LocalizableString _offerName;
    double _hourDuration = 1;
    int _percentDiscount = 75;
    IRewardInstance::Ptr _rewardInstance;
};

class SpecialOffersSO : public Core::ISpecialOffersSO {
public:
    static void Describe(Engine::TypeBuilder<SpecialOffersSO>& type);
    Core::ISpecialOfferRewardPack::Ptr ActiveRewardPack() const override { return _activeRewardPack; }
    void SetActiveRewardPack(Core::ISpecialOfferRewardPack::Ptr pack) override { _activeRewardPack = std::move(pack); }
    OptionalDateTime TryGetSpecialOfferLastShownTime(const std::string& offerID) const override;
    OptionalDateTime TryGetSpecialOfferLastBoughtTime(const std::string& offerID) const override;
    void RegisterSpecialOfferShown(const std::string& offerID) override;
    void RegisterSpecialOfferBought(const std::string& offerID) override;
    void RegisterSpecialOfferExpired(const std::string& offerID) override { ++_specialOfferExpiredCounts[offerID]; }
    int GetNumTimesSpecialOfferBought(const std::string& offerID) const override;
    int GetNumTimesSpecialOfferExpired(const std::string& offerID) const override;
    int GetTotalTimesSpecialOfferBought() const override;
    OptionalDateTime LastShownSpecialOfferTime() const override { return _lastShownSpecialOfferTime; }
    void SetLastShownSpecialOfferTime(OptionalDateTime time) override { _lastShownSpecialOfferTime = time; }
    void WipeData() override { *this = {}; }

private:
    using Times = std::map<std::string, DataStructures::UDateTime>;
    Core::ISpecialOfferRewardPack::Ptr _activeRewardPack;
    Times _boughtSpecialOfferTimeStamps, _shownSpecialOfferTimeStamps;
    std::map<std::string, int> _specialOfferBoughtCounts, _specialOfferExpiredCounts;
    std::optional<DataStructures::UDateTime> _lastShownSpecialOfferTime;
};

struct SpecialOffersConfig {  // for managers that load their offers from JSON
    struct SharedParams {
        static void Describe(Engine::TypeBuilder<SharedParams>& type);
        double MinDelayHours = 0.08, MinShowDelayHours = 6;
    };
    static void Describe(Engine::TypeBuilder<SpecialOffersConfig>& type);
    SharedParams SharedParameters;
    std::vector<Core::ISpecialOfferDefinition::Ptr> SpecialOffersGenerators;
};

}  // namespace Impl
}  // namespace Orvik::SpecialOffers
