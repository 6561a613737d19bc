#include "framework/sequencing/tutorials/TutorialsManager.h"

#include "engine/scene/Instantiate.h"
#include "framework/sequencing/tutorials/TutorialController.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;

namespace Orvik::Tutorials {

static void RemoveAll(std::string& text, std::string_view part) {
    std::size_t position = text.find(part);
    while (position != std::string::npos) {
        text.erase(position, part.size());
        position = text.find(part, position);
    }
}
std::string CompletionFlags::TutorialFlag::Identifier() const {
    std::string identifier = Name();
    RemoveAll(identifier, "Tutorial");
    RemoveAll(identifier, "Flag");
    return identifier;
}

void ATutorialsManager::Describe(TypeBuilder<ATutorialsManager>& type) {
    type.Base<AServiceManager>().Field<&ATutorialsManager::TutorialTemplate>("TutorialTemplate");
}

bool ATutorialsManager::IsTutorialActive() const { return TutorialInstance && !TutorialInstance->IsOver(); }
bool ATutorialsManager::TryStartTutorialIfReady(Ref<ATutorialStepList> stepList, Callback<void()> onFinishedCallback) {
    const auto* windows = Core::AGame::Service<View::Window::WindowManager>();
    if (!windows || !TutorialTemplate || !stepList) return false;
    if (IsTutorialActive() || !stepList->IsReadyToStart()) return false;

    // Initialize() may finish this tutorial and thereby start another one, which replaces TutorialInstance.
    const Ref<ATutorialController> tutorial = Instantiate(TutorialTemplate, windows->TopUI());
    TutorialInstance = tutorial;
    try {
        tutorial->SetTutorialStepList(stepList);
        tutorial->Initialize(std::move(onFinishedCallback));
    } catch (...) {  // the overlay would block all input for ever
        Destroy(&tutorial->GetSceneObject());
        throw;
    }
    return true;
}

}  // namespace Orvik::Tutorials
