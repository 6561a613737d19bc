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

// A startup step that checks whether the analytics service is available and then initialises the components that need it, one after the
// other, while the next startup steps already run. Without the service, the components are not initialised.
class SdkAppLoader : public Engine::Component, public virtual Core::IHasAsyncLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<SdkAppLoader>& type);
    Engine::Routine LoadingRoutine() override;
    Engine::Routine AsyncLoadingRoutine() override;  // destroys the scene object after initialising the components
    float GetLoadingProgress() const override { return *_dependencyStatus == DependencyStatus::Unknown ? 0.0f : 1.0f; }

private:
    enum class DependencyStatus { Unknown, Available, Unavailable };

    std::vector<Engine::Ref<ASdkComponent>> _DependentComponents;
    using SharedStatus = std::atomic<DependencyStatus>;  // the service may set it on any thread, even after this object is destroyed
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
