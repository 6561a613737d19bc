#include "game/items/rewards/PurchasePrice.h"

#include <algorithm>

#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/data/Operator.h"
#include "framework/saving/game/SaveData.h"
#include "game/items/model/ItemsDataSO.h"

using namespace Engine;
using Orvik::CurrencySystem::CurrencyAmountInt;

namespace Kelmar::Rewards {

std::shared_ptr<APurchasePriceVirtualCurrency> PurchasePrice::VirtualCurrency(const ICurrencyAmount& amount) {
    return std::make_shared<PurchasePriceVirtualCurrency>(amount);
}
PurchasePrice::Ptr PurchasePrice::SingleRewardedVideo(std::string analyticsPlacementID) {
    return std::make_shared<PurchasePriceSingleRewardedVideo>(std::move(analyticsPlacementID));
}

std::string APurchasePriceVirtualCurrency::PriceTypeForAnalytics() const {
    const ICurrencyAmount::Ptr price = Price();
    return !price || price->IsFree() ? "Free" : price->GetID();
}
int APurchasePriceVirtualCurrency::PriceAmountForAnalytics() const {
    const ICurrencyAmount::Ptr price = Price();
    const auto* integerAmount = dynamic_cast<const CurrencyAmountInt*>(price.get());
    return integerAmount ? integerAmount->Value() : 0;
}
void PurchasePriceVirtualCurrency::Describe(TypeBuilder<PurchasePriceVirtualCurrency>& type) {
    type.Base<APurchasePriceVirtualCurrency>()
        .Field<&PurchasePriceVirtualCurrency::_Price>("_Price")
        .Json<&PurchasePriceVirtualCurrency::_Price>("_Price");
}

void IncrementalPrice::Describe(TypeBuilder<IncrementalPrice>& type) {
    type.Base<SavedDefinition>()
        .Field<&IncrementalPrice::_Currency>("_Currency")
        .Field<&IncrementalPrice::_OnboardingPrices>("_OnboardingPrices")
        .Field<&IncrementalPrice::_Increment>("_Increment");
}
int IncrementalPrice::CurrentLevel() const { return std::max(0, Data::SaveData::ItemsData().GetIncrementalPriceLevel(SaveID())); }
void IncrementalPrice::LevelUp() { Data::SaveData::ItemsData().LevelUpIncrementalPrice(SaveID()); }
int IncrementalPrice::GetPriceValueAtLevel(int level) const {
    level = std::max(level, 0);
    const int onboardingCount = static_cast<int>(_OnboardingPrices.size());
    if (level < onboardingCount) return _OnboardingPrices[static_cast<std::size_t>(level)];

    // A damaged save may contain a huge level. 64-bit integers prevent an overflow, and ToInt() limits the result.
    const std::int64_t incrementCount = std::int64_t(level) - onboardingCount + 1;
    const int lastOnboardingPrice = _OnboardingPrices.empty() ? 0 : _OnboardingPrices.back();
    return Orvik::Utils::Operator::ToInt(lastOnboardingPrice + incrementCount * _Increment);
}
ICurrencyAmount::Ptr IncrementalPrice::GetCurrentPrice() const {
    return std::make_shared<CurrencyAmountInt>(_Currency, GetPriceValueAtLevel(CurrentLevel()));
}
void PurchasePriceVirtualCurrencyIncremental::Describe(TypeBuilder<PurchasePriceVirtualCurrencyIncremental>& type) {
    type.Base<APurchasePriceVirtualCurrency>().Field<&PurchasePriceVirtualCurrencyIncremental::_IncrementalPrice>("_IncrementalPrice");
}
void PurchasePriceSingleRewardedVideo::Describe(TypeBuilder<PurchasePriceSingleRewardedVideo>& type) {
    type.Base<PurchasePrice>().Field<&PurchasePriceSingleRewardedVideo::_AnalyticsPlacementID>("_AnalyticsPlacementID");
}

}  // namespace Kelmar::Rewards
