#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/Version.h"
#include "framework/saving/SaveObject.h"
#include "game/flow/FeatureDefinition.h"
#include "services/analytics/game/EngagementTimeSO.h"

namespace Data {

// The save object in "appdata.dat". The setters change the saved values. For example, SetMuteMusic() saves the setting, but does not mute
// the music.
class AppDataSO : public Orvik::Saving::Dirty::AJsonSaveObjectDirty {
public:
    using Version = Orvik::Core::Versions::Version;
    using FeatureData = Kelmar::Entities::FeatureSystem::FeatureData;
    using AFeatureDefinition = Kelmar::Entities::FeatureSystem::AFeatureDefinition;

    static void Describe(Engine::TypeBuilder<AppDataSO>& type);
    void WriteDefaults() override;
    void OnLoaded() override;

    int RewardedAdsWatchedCount() const { return _rewardedAdsWatchedCount; }
    void SetRewardedAdsWatchedCount(int count);
    int InterstitialsShownCount() const { return _interstitialsShownCount; }
    void SetInterstitialsShownCount(int count);
    int AppOpenCount() const { return _appOpenCount; }
    void SetAppOpenCount(int count);

    bool MuteMusic() const { return _muteMusic; }
    void SetMuteMusic(bool muted);
    bool MuteEffects() const { return _muteEffects; }
    void SetMuteEffects(bool muted);
    bool MuteAll() const { return _muteAll; }
    void SetMuteAll(bool muted);
    bool VibrationsOn() const { return _vibrationsOn; }
    void SetVibrationsOn(bool on);
    bool ShadowsOn() const { return _shadowsOn; }
    void SetShadowsOn(bool on);
    bool OutlinesOn() const { return _outlinesOn; }
    void SetOutlinesOn(bool on);
    bool TrailOn() const { return _trailOn; }
    void SetTrailOn(bool on);

    // Get or set a flag by its key in the save file. Throw a KeyNotFoundError if the key is unknown.
    bool Flag(std::string_view key) const;
    void SetFlag(std::string_view key, bool value);

    bool RatedApp() const { return _ratedApp; }
    void SetRatedApp(bool rated);
    int RateWindowOfferedTimes() const { return _rateWindowOfferedTimes; }
    void SetRateWindowOfferedTimes(int times);

    const std::optional<std::string>& CurrentLimitedOfferID() const { return _currentLimitedOfferID; }
    void SetCurrentLimitedOfferID(std::optional<std::string> id);
    Kelmar::Analytics::EngagementTimeSO& EngagementTimeSO() { return _engagementTimeSO; }  // call SetDirty() after changing this object

    const std::vector<Version>& PlayedVersions() const { return _playedVersions; }
    bool TryRegisterPlayedVersion(const Version& version);  // returns false if the version is already registered
    bool HasPlayedVersion(const Version& version) const;
    bool HasPlayedVersionSatisfying(const std::function<bool(const Version&)>& predicate) const;

    FeatureData GetFeatureData(const AFeatureDefinition& feature) const;
    void SetFeatureData(const AFeatureDefinition& feature, const FeatureData& data);

private:
    template <class T> void SetAndMarkDirty(T& member, T value, Orvik::Saving::Dirty::DirtyFlag flag) {
        member = std::move(value);
        SetDirty(flag);
    }

    std::vector<Version> _playedVersions;
    int _rewardedAdsWatchedCount = 0, _interstitialsShownCount = 0, _appOpenCount = 0, _rateWindowOfferedTimes = 0;
    bool _muteMusic = false, _muteEffects = false, _muteAll = false;
    bool _vibrationsOn = true, _shadowsOn = false, _outlinesOn = true, _trailOn = false, _ratedApp = false;
    Kelmar::Analytics::EngagementTimeSO _engagementTimeSO;
    Engine::OrderedMap<std::string, FeatureData> _featureData;  // by the feature's save ID
    std::optional<std::string> _currentLimitedOfferID;
};

}  // namespace Data
