#include "framework/sequencing/tutorials/TutorialReferences.h"

#include "framework/core/SceneExtensions.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"

using namespace Engine;

namespace Orvik::Tutorials {
namespace References {

void TutorialReferencedObject::Describe(TypeBuilder<TutorialReferencedObject>& type) {
    type.Field<&TutorialReferencedObject::ReferenceID>("ReferenceID").Field<&TutorialReferencedObject::Value>("Value");
}
void ATutorialReferencesAssigner::Describe(TypeBuilder<ATutorialReferencesAssigner>& type) {
    type.Base<AViewBehaviour>().Field<&ATutorialReferencesAssigner::ReferencedObjects>("ReferencedObjects");
}
void ATutorialReferencesAssigner::AssignReferences() const {
    for (const TutorialReferencedObject& object : ReferencedObjects) object.ReferenceID->SetValue(object.Value);
}
void TutorialAwakeReferencesAssigner::OnWake() {
    ATutorialReferencesAssigner::OnWake();
    AssignReferences();
}

}  // namespace References

void ATutorialStartTrigger::Describe(TypeBuilder<ATutorialStartTrigger>& type) {
    type.Base<ATutorialReferencesAssigner>().Field<&ATutorialStartTrigger::TutorialPreset>("TutorialPreset");
}
void ATutorialStartTrigger::TryStartTutorial() {
    if (!TutorialPreset->IsReadyToStart()) return;
    AssignReferences();
    auto* tutorialsManager = Core::AGame::Service<ITutorialsManager>();
    if (tutorialsManager) tutorialsManager->TryStartTutorialIfReady(TutorialPreset);
}
void TriggerTutorialOnShow::OnShow() {
    ATutorialStartTrigger::OnShow();
    Core::ExtensionMethods::ComponentExtensions::InvokeNextFrame(*this, {this, &TriggerTutorialOnShow::TryStartTutorial});
}

}  // namespace Orvik::Tutorials
