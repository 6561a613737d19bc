#pragma once
#include <atomic>
#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "framework/core/LoadingRoutine.h"

namespace Orvik::External::SdkExtensions {

class ASdkComponent : public Engine::Component {  // a component that needs the analytics service
public:
    static void Describe(Engine::TypeBuilder<ASdkComponent>& type);
    virtual Engine::Routine Initialize() = 0;
};

// A startup step that checks whether the analytics service is available. If the service is available, the step initialises the components
// that need the service, one after the other. The next startup steps run at the same time.
class SdkAppLoader : public Engine::Component, public virtual Core::IHasAsyncLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<SdkAppLoader>& type);
    Engine::Routine LoadingRoutine() override;
    // Destroys the scene object after the initialisation, but keeps it if the service is not available.
    Engine::Routine AsyncLoadingRoutine() override;
    float GetLoadingProgress() const override { return *_dependencyStatus == DependencyStatus::Unknown ? 0.0f : 1.0f; }

private:
    enum class DependencyStatus { Unknown, Available, Unavailable };

    std::vector<Engine::Ref<ASdkComponent>> _DependentComponents;
    // The service may set the status on any thread, even after this object has been destroyed.
    using SharedStatus = std::atomic<DependencyStatus>;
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
