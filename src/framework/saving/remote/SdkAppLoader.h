#pragma once
#include <atomic>
#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "framework/core/LoadingRoutine.h"

namespace Orvik::External::SdkExtensions {

class ASdkComponent : public Engine::Component {  // needs the analytics and remote-values service
public:
    static void Describe(Engine::TypeBuilder<ASdkComponent>& type);
    virtual Engine::Routine Initialize() = 0;
};

// Part of the start-up: asks whether the service is there and, beside what follows, initialises its components one after the other.
// Without the service they stay as they are and hold nobody up.
class SdkAppLoader : public Engine::Component, public virtual Core::IHasAsyncLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<SdkAppLoader>& type);
    Engine::Routine LoadingRoutine() override;
    Engine::Routine AsyncLoadingRoutine() override;  // its object goes afterwards
    float GetLoadingProgress() const override { return *_dependencyStatus == DependencyStatus::Unknown ? 0.0f : 1.0f; }

private:
    enum class DependencyStatus { Unknown, Available, Unavailable };

    std::vector<Engine::Ref<ASdkComponent>> _DependentComponents;
    using SharedStatus = std::atomic<DependencyStatus>;  // the answer comes on any thread, perhaps after this object's end
    std::shared_ptr<SharedStatus> _dependencyStatus = std::make_shared<SharedStatus>(DependencyStatus::Unknown);
};

}  // namespace Orvik::External::SdkExtensions

namespace Orvik::RemoteConfig {

class RemoteConfigFetcherInitializer : public External::SdkExtensions::ASdkComponent {  // fetches the remote values
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigFetcherInitializer>& type);
    Engine::Routine Initialize() override;
};

}  // namespace Orvik::RemoteConfig
