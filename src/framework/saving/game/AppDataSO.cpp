#include "framework/saving/game/AppDataSO.h"

#include <algorithm>

#include "engine/core/Error.h"

using namespace Engine;

namespace Data {
namespace {
constexpr auto OnEndOfFrame = Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame;
constexpr auto OnPause = Orvik::Saving::Dirty::DirtyFlag::OnPause;
}  // namespace

void AppDataSO::Describe(TypeBuilder<AppDataSO>& type) {
    type.Base<AJsonSaveObjectDirty>()
        .Json<&AppDataSO::_playedVersions>("vers")
        .Json<&AppDataSO::_rewardedAdsWatchedCount>("rewC")
        .Json<&AppDataSO::_interstitialsShownCount>("intC")
        .Json<&AppDataSO::_appOpenCount>("openC")
        .Json<&AppDataSO::_muteMusic>("music")
        .Json<&AppDataSO::_muteEffects>("sfx")
        .Json<&AppDataSO::_muteAll>("audio")
        .Json<&AppDataSO::_vibrationsOn>("vib")
        .Json<&AppDataSO::_shadowsOn>("shw")
        .Json<&AppDataSO::_outlinesOn>("outl")
        .Json<&AppDataSO::_trailOn>("trl")
        .Json<&AppDataSO::_ratedApp>("_ratedApp")
        .Json<&AppDataSO::_rateWindowOfferedTimes>("_rateWindowOfferedTimes")
        .Json<&AppDataSO::_engagementTimeSO>("enTime")
        .Json<&AppDataSO::_featureData>("features")
        .Json<&AppDataSO::_currentLimitedOfferID>("limOf");
}

void AppDataSO::WriteDefaults() {  // resets everything except the number of interstitials and the limited offer
    const int interstitialsShownCount = _interstitialsShownCount;
    const std::optional<std::string> currentLimitedOfferID = _currentLimitedOfferID;
    Orvik::Saving::CopySavedMembers(*this, AppDataSO());
    _interstitialsShownCount = interstitialsShownCount;
    _currentLimitedOfferID = currentLimitedOfferID;
}

static bool& FindFlag(const AppDataSO& data, std::string_view key) {
    void* address = const_cast<AppDataSO*>(&data);
    for (const LayoutEntry<SavedField>& field : TypeOf<AppDataSO>().LayoutOf(address).SavedFields) {
        const bool isRequestedFlag = field.Info->Key == key && field.Info->GetValueType().Kind == ValueKind::Bool;
        if (isRequestedFlag) return *static_cast<bool*>(field.AddressIn(address));
    }
    throw KeyNotFoundError("no flag is saved as '" + std::string(key) + "'");
}
bool AppDataSO::Flag(std::string_view key) const { return FindFlag(*this, key); }
void AppDataSO::SetFlag(std::string_view key, bool value) {
    FindFlag(*this, key) = value;
    SetDirty(OnEndOfFrame);
}

void AppDataSO::OnLoaded() {
    AJsonSaveObjectDirty::OnLoaded();

    // A manipulated file may contain negative or extremely large numbers.
    Orvik::Saving::ClampCounts(_rewardedAdsWatchedCount, _interstitialsShownCount, _appOpenCount, _rateWindowOfferedTimes);

    // A manipulated file may contain an impossible time.
    constexpr std::int64_t fiveYears = 5ll * 365 * 24 * 3600;
    constexpr std::int64_t minSecondsOfKnownUser = 1;  // with 0 seconds, the player would be reported as a new user
    const std::int64_t seconds = _engagementTimeSO.RecordedTimeSeconds();
    const bool isPlausible = seconds >= 0 && seconds <= fiveYears;
    if (!isPlausible) _engagementTimeSO.SetRecordedTimeSeconds(minSecondsOfKnownUser);
}

void AppDataSO::SetRewardedAdsWatchedCount(int count) { SetAndMarkDirty(_rewardedAdsWatchedCount, count, OnPause); }
void AppDataSO::SetInterstitialsShownCount(int count) { SetAndMarkDirty(_interstitialsShownCount, count, OnPause); }
void AppDataSO::SetAppOpenCount(int count) { SetAndMarkDirty(_appOpenCount, count, OnEndOfFrame); }
void AppDataSO::SetMuteMusic(bool muted) { SetAndMarkDirty(_muteMusic, muted, OnEndOfFrame); }
void AppDataSO::SetMuteEffects(bool muted) { SetAndMarkDirty(_muteEffects, muted, OnEndOfFrame); }
void AppDataSO::SetMuteAll(bool muted) { SetAndMarkDirty(_muteAll, muted, OnEndOfFrame); }
void AppDataSO::SetVibrationsOn(bool on) { SetAndMarkDirty(_vibrationsOn, on, OnEndOfFrame); }
void AppDataSO::SetShadowsOn(bool on) { SetAndMarkDirty(_shadowsOn, on, OnEndOfFrame); }
void AppDataSO::SetOutlinesOn(bool on) { SetAndMarkDirty(_outlinesOn, on, OnEndOfFrame); }
void AppDataSO::SetTrailOn(bool on) { SetAndMarkDirty(_trailOn, on, OnEndOfFrame); }
void AppDataSO::SetRatedApp(bool rated) { SetAndMarkDirty(_ratedApp, rated, OnEndOfFrame); }
void AppDataSO::SetRateWindowOfferedTimes(int times) { SetAndMarkDirty(_rateWindowOfferedTimes, times, OnEndOfFrame); }
void AppDataSO::SetCurrentLimitedOfferID(std::optional<std::string> id) { SetAndMarkDirty(_currentLimitedOfferID, std::move(id), OnPause); }

bool AppDataSO::TryRegisterPlayedVersion(const Version& version) {
    if (HasPlayedVersion(version)) return false;
    _playedVersions.push_back(version);
    SetDirty(OnEndOfFrame);
    return true;
}
bool AppDataSO::HasPlayedVersion(const Version& version) const {
    return HasPlayedVersionSatisfying([&](const Version& played) { return played.Equals(&version); });
}
bool AppDataSO::HasPlayedVersionSatisfying(const std::function<bool(const Version&)>& predicate) const {
    return std::any_of(_playedVersions.begin(), _playedVersions.end(), predicate);
}

AppDataSO::FeatureData AppDataSO::GetFeatureData(const AFeatureDefinition& feature) const {
    const FeatureData* data = _featureData.Find(feature.SaveID());
    return data ? *data : FeatureData();
}
void AppDataSO::SetFeatureData(const AFeatureDefinition& feature, const FeatureData& data) {
    _featureData[feature.SaveID()] = data;
    SetDirty(OnEndOfFrame);
}

}  // namespace Data
