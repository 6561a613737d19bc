#pragma once
#include <map>
#include <optional>
#include <string>

#include "framework/data/SerializableTime.h"
#include "framework/rewards/model/RewardDefinitions.h"
#include "framework/ui/localization/LocalizableString.h"

// A special offer is a pack of rewards at a discount, which the player can buy for a limited time. At most one special offer is active at a
// time. ISpecialOffersSO stores the active offer, and what has happened to each offer so far.
namespace Orvik::SpecialOffers {
using LocalizationUtils::LocalizableString;
using Rewards::IRewardInstance;

Engine::DateTime LocalNow();
// Returns true if less than `period` has passed since `time`. Returns false for nullopt, and for a time in the future (if the clock was set
// back).
bool IsRecent(const std::optional<Engine::DateTime>& time, Engine::TimeSpan period);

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
    // Gives the player the whole reward and opens the claim window, if there is one. Returns false if the reward was not given.
    virtual bool GrantContent() = 0;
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
class ISpecialOffersSO {  // saved data about the special offers; all times are local times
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
    // Derived classes return the pack that the player can buy. Without a pack, the offer never starts.
    Core::ISpecialOfferRewardPack::Ptr CreateSpecialOfferPack() override { return nullptr; }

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
    int GetNumTimesBought() const;  // the latest purchase only counts after 90 seconds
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

struct SpecialOffersConfig {  // settings and offers that can be loaded from JSON
    struct SharedParams {
        static void Describe(Engine::TypeBuilder<SharedParams>& type);
        double MinDelayHours = 0.08, MinShowDelayHours = 6;  // see ASpecialOffersManager
    };
    static void Describe(Engine::TypeBuilder<SpecialOffersConfig>& type);
    SharedParams SharedParameters;
    std::vector<Core::ISpecialOfferDefinition::Ptr> SpecialOffersGenerators;
};

}  // namespace Impl
}  // namespace Orvik::SpecialOffers
