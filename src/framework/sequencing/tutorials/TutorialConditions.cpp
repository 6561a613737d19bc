#include "framework/sequencing/tutorials/TutorialConditions.h"

#include "framework/data/Operator.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"
#include "framework/view/ViewIdentifier.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::Tutorials {
namespace CompletionFlags {

// Returns null if the flag is missing or has no identifier, or if there is no ITutorialsManager.
static ITutorialsManager* FindManagerFor(const Ref<TutorialFlag>& flag) {
    const bool isValid = flag && !flag->Identifier().empty();
    return isValid ? AGame::Service<ITutorialsManager>() : nullptr;
}

void IsTutorialFlagCompleted::Describe(TypeBuilder<IsTutorialFlagCompleted>& type) {
    type.Base<ABoolCondition>().Field<&IsTutorialFlagCompleted::Flag>("Flag");
}
bool IsTutorialFlagCompleted::GetValue() const {
    const ITutorialsManager* manager = FindManagerFor(Flag);
    return manager && manager->IsTutorialFlagCompleted(*Flag);
}

void MarkTutorialFlagCompleted::Describe(TypeBuilder<MarkTutorialFlagCompleted>& type) {
    type.Base<ATutorialAction>().Field<&MarkTutorialFlagCompleted::Flag>("Flag");
}
void MarkTutorialFlagCompleted::Execute() {
    ITutorialsManager* manager = FindManagerFor(Flag);
    if (manager) manager->SetTutorialFlagCompleted(*Flag, /*completed=*/true);
}

}  // namespace CompletionFlags

void RemoteConfigTutorialCondition::Describe(TypeBuilder<RemoteConfigTutorialCondition>& type) {
    type.Base<AIntReference>().Field<&RemoteConfigTutorialCondition::RemoteConfigId>("RemoteConfigId");
}
int RemoteConfigTutorialCondition::GetValue() const {
    if (RemoteConfigId.empty() || !RemoteData::RemoteConfigFetcher::IsFetchFinished()) return 0;
    const RemoteData::RemoteDataValue value = RemoteData::RemoteConfigFetcher::GetValueImmediately(RemoteConfigId);
    const bool isTrue = value.HasValue() && value.BooleanValue();
    return isTrue ? 1 : 0;
}

void TutorialCondition::Describe(TypeBuilder<TutorialCondition>& type) {
    type.Base<ICondition>()
        .Field<&TutorialCondition::SourceVal>("SourceVal")
        .Field<&TutorialCondition::ActivationRule>("ActivationRule")
        .Field<&TutorialCondition::ActivationVal>("ActivationVal");
}
bool TutorialCondition::Evaluate(int value) const {
    return Conditions::IsFulfilled(ActivationRule, Utils::Operator::CompareTo(value, ActivationVal));
}
bool TutorialCondition::GetPassingBool() const {
    const bool isFulfilledByFalse = Evaluate(0);
    const bool isFulfilledByTrue = Evaluate(1);
    if (isFulfilledByFalse != isFulfilledByTrue) return isFulfilledByFalse;

    const AIntReference* source = SourceVal.get();
    const Type* sourceType = source ? Type::Of(typeid(*source)) : nullptr;
    const std::string sourceName(sourceType ? sourceType->ShortName() : "NULL");
    throw ArgumentError("", "condition " + sourceName + " always passes, will be skipped");
}

namespace WaitUntil {

void ATutorialWaitForSignal::RegisterCallback(Callback<void()> callback) {
    _currentCallBack = std::move(callback);
    SetSubscribed(true);
}
void ATutorialWaitForSignal::InvokeCallback() {
    SetSubscribed(false);
    const Callback<void()> callback = std::exchange(_currentCallBack, {});
    callback();
}
template <class SignalType, class Listener> static void SetSubscribed(SignalType& signal, const Listener& listener, bool subscribed) {
    if (subscribed)
        signal.AddListener(listener);
    else
        signal.RemoveListener(listener);
}

void TutorialWaitUntilShow::Describe(TypeBuilder<TutorialWaitUntilShow>& type) {
    type.Base<ATutorialWaitForSignal>().Field<&TutorialWaitUntilShow::viewIdentifier>("viewIdentifier");
}
void TutorialWaitUntilShow::SetSubscribed(bool subscribed) {
    if (!viewIdentifier) return;
    const Callback<void()> listener(this, &TutorialWaitUntilShow::InvokeCallback);
    WaitUntil::SetSubscribed(viewIdentifier->ShowSignal(), listener, subscribed);
}
std::string TutorialWaitUntilShow::ToText() const { return "Wait until show of " + (viewIdentifier ? viewIdentifier->Name() : "NULL"); }

void TutorialWaitUntilHide::Describe(TypeBuilder<TutorialWaitUntilHide>& type) {
    type.Base<ATutorialWaitForSignal>().Field<&TutorialWaitUntilHide::viewIdentifier>("viewIdentifier");
}
void TutorialWaitUntilHide::SetSubscribed(bool subscribed) {
    if (!viewIdentifier) return;
    const Callback<void()> listener(this, &TutorialWaitUntilHide::InvokeCallback);
    WaitUntil::SetSubscribed(viewIdentifier->HideSignal(), listener, subscribed);
}
std::string TutorialWaitUntilHide::ToText() const { return "Wait until hide of " + (viewIdentifier ? viewIdentifier->Name() : "NULL"); }

void WaitUntilWindow::Describe(TypeBuilder<WaitUntilWindow>& type) {
    type.Base<ATutorialWaitForSignal>()
        .Field<&WaitUntilWindow::windowDefinition>("windowDefinition")
        .Field<&WaitUntilWindow::awaitingEvent>("awaitingEvent");
}
void WaitUntilWindow::SetSubscribed(bool subscribed) {
    auto* windowManager = AGame::Service<View::Window::WindowManager>();
    if (!windowManager) return;
    using WindowListener = Callback<void(View::Window::WindowEventType, View::Window::WindowDetail*)>;
    const WindowListener listener(this, &WaitUntilWindow::OnWindowEvent);
    WaitUntil::SetSubscribed(windowManager->WindowEventSignal(), listener, subscribed);
}
void WaitUntilWindow::OnWindowEvent(View::Window::WindowEventType type, View::Window::WindowDetail* window) {
    if (type == awaitingEvent && window && window->WindowDefinition() == windowDefinition) InvokeCallback();
}
std::string WaitUntilWindow::ToText() const {
    return "Wait until '" + std::string(NameOf(awaitingEvent)) + "' of window " + (windowDefinition ? windowDefinition->ID : "");
}

}  // namespace WaitUntil

}  // namespace Orvik::Tutorials
