#pragma once
#include <string>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/Type.h"
#include "framework/core/GlobalData.h"
#include "framework/core/LoadingRoutine.h"
#include "framework/data/SerializableDictionary.h"
#include "framework/data/UType.h"

namespace Engine {
class SceneObject;
}
namespace Orvik::GameFactory::Skin::Reference {
class GameFactoryManagerReference;
}

// The load order defines which templates GameLoaderOrdered instantiates and loads when the game starts. The load order is divided into
// sections.
namespace Orvik::Core {

// A condition for loading a section of the load order: the preprocessor define must be set or, if _Invert is true, must not be set. The
// game does not check this condition. To disable a section, set its field _IsCurrentlyDisabledByDefines in the content file.
struct ScriptingDefineCondition {
    static void Describe(Engine::TypeBuilder<ScriptingDefineCondition>& type);
    const std::string& Define() const { return _Define; }
    bool Invert() const { return _Invert; }
    std::string _Define;
    bool _Invert = false;
};

class LoadOrderItem {
public:
    static void Describe(Engine::TypeBuilder<LoadOrderItem>& type);
    // Returns the template of _FactoryTemplateReference if _SwitchTemplateByFactory is true, and _Template otherwise.
    Engine::Ref<Engine::SceneObject> Template() const;
    float TemplateLoadWeight() const { return _TemplateLoadWeight; }
    // `loadable` is a component of the template, not of its instance. Returns 1 if _RoutineLoadWeights has no entry for the component.
    float GetRoutineLoadWeight(Engine::Ref<Engine::Component> loadable);

private:
    bool _SwitchTemplateByFactory = false;
    Engine::Ref<GameFactory::Skin::Reference::GameFactoryManagerReference> _FactoryTemplateReference;
    Engine::Ref<Engine::SceneObject> _Template;
    float _TemplateLoadWeight = 1;
    Orvik::Utils::SerializableDictionary<Engine::Ref<Engine::Component>, float> _RoutineLoadWeights;
};

class LoadOrderSection {
public:
    static void Describe(Engine::TypeBuilder<LoadOrderSection>& type);
    const std::string& SectionName() const { return _SectionName; }
    std::vector<LoadOrderItem>& LoadList() { return _LoadList; }
    const std::vector<LoadOrderItem>& LoadList() const { return _LoadList; }
    std::vector<const Engine::Type*> RequiredAsyncServices() const;
    bool RequireAllAsyncServicesLoaded() const { return _RequireAllAsyncServicesLoaded; }
    bool Disabled() const { return _Disabled || _IsCurrentlyDisabledByDefines; }

private:
    std::string _SectionName;
    bool _Disabled = false, _IsCurrentlyDisabledByDefines = false, _RequireAllAsyncServicesLoaded = false;
    std::vector<ScriptingDefineCondition> _RequiredDefines;
    std::vector<DataStructures::UType> _RequiredAsyncServices;
    std::vector<LoadOrderItem> _LoadList;
};

class LoadOrderDefinition : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<LoadOrderDefinition>& type);
    const std::string& ManagersSceneName() const { return _ManagersSceneName; }
    std::vector<LoadOrderSection>& LoadSections() { return _LoadSections; }
    const std::vector<LoadOrderSection>& LoadSections() const { return _LoadSections; }

private:
    std::string _ManagersSceneName;
    std::vector<LoadOrderSection> _LoadSections;
};

class LoaderSettings : public Orvik::Data::Settings<LoaderSettings> {
public:
    static void Describe(Engine::TypeBuilder<LoaderSettings>& type);
    static const std::string& MasterScene() { return Instance()._MasterScene; }
    static void SetMasterScene(std::string scene) { Instance()._MasterScene = std::move(scene); }
    static Engine::Ref<Core::LoadOrderDefinition> LoadOrderDefinition() { return Instance()._LoadOrderDefinition; }
    static void SetLoadOrderDefinition(Engine::Ref<Core::LoadOrderDefinition> order) { Instance()._LoadOrderDefinition = order; }

private:
    std::string _MasterScene;
    Engine::Ref<Core::LoadOrderDefinition> _LoadOrderDefinition;
};

struct LoadOrderUtility {
    // Returns the components with a loading routine on the object and on its direct children.
    static std::vector<Engine::Ref<Engine::Component>> GetLoadableBehaviours(const Engine::SceneObject& object);
};

}  // namespace Orvik::Core
