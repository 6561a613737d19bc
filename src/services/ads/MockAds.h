#pragma once
#include "framework/core/RectExtensions.h"
#include "framework/data/SerializableValues.h"
#include "services/ads/Ads.h"

// Mock adverts show nothing: the components destroy or disable themselves in OnWake(). MockUtils, in contrast, shows an overlay that blocks
// taps.
namespace Orvik::Adverts {
namespace MockAds {

class MockAdverts : public AAdverts {  // destroys itself in OnWake()
public:
    static void Describe(Engine::TypeBuilder<MockAdverts>& type) { type.Base<AAdverts>(); }

protected:
    void OnWake() override;
};

class AMockLoading : public Engine::Component {  // the base class of the mock components
public:
    static void Describe(Engine::TypeBuilder<AMockLoading>& type);

protected:
    explicit AMockLoading(DataStructures::MinMax::MinMaxPair loadTime) : VirtualLoadTime(loadTime) {}
    void OnWake() override { SetEnabled(false); }  // managers ignore disabled components

private:
    bool AutoPreload = true, ReloadAfterShown = true;
    int AutoPreloadDelay = 5;                            // seconds
    DataStructures::MinMax::MinMaxPair VirtualLoadTime;  // seconds
};

class MockInterstitialAds : public AMockLoading, public virtual IInterstitialAds {  // every call throws NotImplementedError
public:
    static void Describe(Engine::TypeBuilder<MockInterstitialAds>& type) { type.Base<AMockLoading>(); }
    MockInterstitialAds() : AMockLoading({2, 10}) {}
    void Load(const Placement& adTag) override;
    bool ShowIfReady(const Placement& adTag) override;
    void LoadAndShow(const Placement& adTag) override;
    bool IsLoaded(const Placement& adTag) const override;
};

class MockRewardedVideoAds : public AMockLoading, public virtual IRewardedVideoAds {  // every call throws NotImplementedError
public:
    static void Describe(Engine::TypeBuilder<MockRewardedVideoAds>& type) { type.Base<AMockLoading>(); }
    MockRewardedVideoAds() : AMockLoading({1, 3}) {}
    void Load(const Placement& adTag) override;
    bool ShowIfReady(const std::string& uniqueVideoID, const Placement& adTag) override;
    bool IsLoaded(const Placement& adTag) const override;
};

}  // namespace MockAds

struct MockUtils {
    using AnchorPresets = Core::ExtensionMethods::AnchorPresets;
    using PivotPresets = Core::ExtensionMethods::PivotPresets;
    // The overlay covers the whole screen, or the given rectangle, until the returned object is destroyed.
    static Engine::SceneObject& ShowBlockingOverlay(Engine::Color backgroundColor);
    static Engine::SceneObject& ShowBlockingOverlay(Engine::Color backgroundColor, AnchorPresets anchor, PivotPresets pivot,
                                                    Engine::Vec2 size);
};

}  // namespace Orvik::Adverts
