#pragma once
#include <vector>

#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Kelmar::UI {

// Shows a given number of instances of a template below a parent. Surplus instances are deactivated and reused later.
template <class TInstance> class TemplateLayout {
public:
    static void Describe(Engine::TypeBuilder<TemplateLayout>& type) {
        type.template Name<TInstance>("Kelmar.UI.TemplateLayout")
            .template Field<&TemplateLayout::_template>("template")
            .template Field<&TemplateLayout::instancesParent>("instancesParent");
    }
    int ActiveCount() const { return _activeCount; }
    TInstance& Get(int index) const { return *_instances[static_cast<std::size_t>(index)]; }
    void SetCount(int count) {
        while (static_cast<int>(_instances.size()) < count) {
            Engine::SceneObject* instance = Engine::Instantiate(Engine::Ref(&_template->GetSceneObject()), instancesParent);
            _instances.push_back(instance->Get<TInstance>());
        }
        for (int i = 0; i < static_cast<int>(_instances.size()); ++i)
            _instances[static_cast<std::size_t>(i)]->GetSceneObject().SetActive(i < count);
        _activeCount = count;
    }
    template <class Action> void ForEachActive(Action action) const {  // calls action(index, instance)
        for (int i = 0; i < static_cast<int>(_instances.size()); ++i) {
            TInstance& instance = *_instances[static_cast<std::size_t>(i)];
            if (instance.GetSceneObject().IsActive()) action(i, instance);
        }
    }

private:
    Engine::Ref<TInstance> _template;
    Engine::Ref<Engine::Transform> instancesParent;
    std::vector<Engine::Ref<TInstance>> _instances;
    int _activeCount = 0;
};

}  // namespace Kelmar::UI
