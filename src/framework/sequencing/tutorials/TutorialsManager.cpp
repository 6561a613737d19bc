#include "framework/sequencing/tutorials/TutorialsManager.h"

#include "engine/scene/Instantiate.h"
#include "framework/sequencing/tutorials/TutorialController.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;

namespace Orvik::Tutorials {

static void RemoveAllOccurrences(std::string& text, std::string_view word) {
    std::size_t position = text.find(word);
    while (position != std::string::npos) {
        text.erase(position, word.size());
        position = text.find(word, position);
    }
}
std::string CompletionFlags::TutorialFlag::Identifier() const {
    std::string identifier = Name();
    RemoveAllOccurrences(identifier, "Tutorial");
    RemoveAllOccurrences(identifier, "Flag");
    return identifier;
}

void ATutorialsManager::Describe(TypeBuilder<ATutorialsManager>& type) {
    type.Base<AServiceManager>().Field<&ATutorialsManager::TutorialTemplate>("TutorialTemplate");
}

bool ATutorialsManager::IsTutorialActive() const { return TutorialInstance && !TutorialInstance->IsOver(); }
bool ATutorialsManager::CanStart(const Ref<ATutorialStepList>& stepList) const {
    if (!TutorialTemplate || IsTutorialActive()) return false;
    return stepList && stepList->IsReadyToStart();
}
bool ATutorialsManager::TryStartTutorialIfReady(Ref<ATutorialStepList> stepList, Callback<void()> onFinishedCallback) {
    const auto* windowManager = Core::AGame::Service<View::Window::WindowManager>();
    if (!windowManager || !CanStart(stepList)) return false;

    // Create the overlay of the tutorial in the top layer of the UI.
    const Ref<ATutorialController> tutorial = Instantiate(TutorialTemplate, windowManager->TopUI());
    TutorialInstance = tutorial;

    // Start the tutorial. If it finishes immediately, another tutorial may replace TutorialInstance. So use the local variable.
    try {
        tutorial->SetTutorialStepList(stepList);
        tutorial->Initialize(std::move(onFinishedCallback));
    } catch (...) {
        Destroy(&tutorial->GetSceneObject());  // otherwise, the overlay could block all input forever
        throw;
    }
    return true;
}

}  // namespace Orvik::Tutorials
