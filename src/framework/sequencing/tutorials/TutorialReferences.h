#pragma once
#include "engine/scene/Scene.h"
#include "framework/sequencing/tutorials/TutorialStep.h"
#include "framework/view/ViewBehaviour.h"

// How steps, which are assets, find the objects of a scene: whoever knows the objects gives them to the reference assets, at the
// latest when the tutorial starts.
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

template <std::derived_from<Engine::Component> T> class ATutorialSceneObjectReferenceByType : public ATutorialSceneObjectReference {
public:  // the first one in the loaded scenes; a new one is looked for when it is gone
    static void Describe(Engine::TypeBuilder<ATutorialSceneObjectReferenceByType>& type) {
        type.template Name<T>("Orvik.Tutorials.SceneObjectReferences.ATutorialSceneObjectReferenceByType")
            .template Base<ATutorialSceneObjectReference>();
    }
    Engine::Ref<Engine::SceneObject> GetValue() override {
        if (!_storedReference)
            if (T* found = Engine::Scenes::FindFirst<T>()) _storedReference = &found->GetSceneObject();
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

class ATutorialStartTrigger : public References::ATutorialReferencesAssigner {  // its parent view names it: it links itself to none
public:
    static void Describe(Engine::TypeBuilder<ATutorialStartTrigger>& type);

protected:
    void OnWake() override {}
    virtual void TryStartTutorial();

private:
    Engine::Ref<ATutorialStepList> TutorialPreset;
};

class TriggerTutorialOnShow : public ATutorialStartTrigger {  // in the frame after its view was shown
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialOnShow>& type) { type.Base<ATutorialStartTrigger>(); }

protected:
    void OnShow() override;
};

}  // namespace Orvik::Tutorials
