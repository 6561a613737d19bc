#pragma once
#include "engine/scene/Scene.h"
#include "framework/sequencing/tutorials/TutorialStep.h"
#include "framework/view/ViewBehaviour.h"

// Tutorial steps are defined in assets, so they cannot refer to objects in a scene directly. The steps refer to reference assets instead.
// Either components in the scene store objects in these assets, or the assets search for an object themselves.
namespace Orvik::Tutorials {
namespace SceneObjectReferences {

class TutorialSceneObjectReference : public ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<TutorialSceneObjectReference>& type) { type.Base<ATutorialSceneObjectReference>(); }
    Engine::Ref<Engine::SceneObject> GetValue() override { return _storedReference; }
    void SetValue(Engine::Ref<Engine::SceneObject> value) { _storedReference = value; }

private:
    Engine::Ref<Engine::SceneObject> _storedReference;
};

// Refers to the object of the first component of type T in the loaded scenes. Searches again after this object has been destroyed.
template <std::derived_from<Engine::Component> T> class ATutorialSceneObjectReferenceByType : public ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<ATutorialSceneObjectReferenceByType>& type) {
        type.template Name<T>("Orvik.Tutorials.SceneObjectReferences.ATutorialSceneObjectReferenceByType")
            .template Base<ATutorialSceneObjectReference>();
    }
    Engine::Ref<Engine::SceneObject> GetValue() override {
        if (!_storedReference) {
            T* component = Engine::Scenes::FindFirst<T>();
            if (component) _storedReference = &component->GetSceneObject();
        }
        return _storedReference;
    }

private:
    Engine::Ref<Engine::SceneObject> _storedReference;
};

}  // namespace SceneObjectReferences

namespace References {

struct TutorialReferencedObject {
    static void Describe(Engine::TypeBuilder<TutorialReferencedObject>& type);
    Engine::Ref<SceneObjectReferences::TutorialSceneObjectReference> ReferenceID;
    Engine::Ref<Engine::SceneObject> Value;
};

class ATutorialReferencesAssigner : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ATutorialReferencesAssigner>& type);

protected:
    void AssignReferences() const;

private:
    std::vector<TutorialReferencedObject> ReferencedObjects;
};

class TutorialAwakeReferencesAssigner : public ATutorialReferencesAssigner {
public:
    static void Describe(Engine::TypeBuilder<TutorialAwakeReferencesAssigner>& type) { type.Base<ATutorialReferencesAssigner>(); }

protected:
    void OnWake() override;
};

}  // namespace References

// Starts a tutorial if the conditions of the tutorial are fulfilled. This component has to be listed in the ManualChildViewBehaviours of
// its parent view.
class ATutorialStartTrigger : public References::ATutorialReferencesAssigner {
public:
    static void Describe(Engine::TypeBuilder<ATutorialStartTrigger>& type);

protected:
    void OnWake() override {}  // AViewBehaviour would link this component here, but the parent view does that itself
    virtual void TryStartTutorial();

private:
    Engine::Ref<ATutorialStepList> TutorialPreset;
};

class TriggerTutorialOnShow : public ATutorialStartTrigger {  // tries to start the tutorial one frame after the view is shown
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialOnShow>& type) { type.Base<ATutorialStartTrigger>(); }

protected:
    void OnShow() override;
};

}  // namespace Orvik::Tutorials
