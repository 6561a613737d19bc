#include "framework/sequencing/tutorials/TutorialConditions.h"

#include "framework/data/Operator.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"
#include "framework/view/ViewIdentifier.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::Tutorials {
namespace CompletionFlags {

static ITutorialsManager* FindManagerFor(const Ref<TutorialFlag>& flag) {
    return flag && !flag->Identifier().empty() ? AGame::Service<ITutorialsManager>() : nullptr;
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
    if (ITutorialsManager* manager = FindManagerFor(Flag)) manager->SetTutorialFlagCompleted(*Flag, true);
}

}  // namespace CompletionFlags

void RemoteConfigTutorialCondition::Describe(TypeBuilder<RemoteConfigTutorialCondition>& type) {
    type.Base<AIntReference>().Field<&RemoteConfigTutorialCondition::RemoteConfigId>("RemoteConfigId");
}
int RemoteConfigTutorialCondition::GetValue() const {
    if (RemoteConfigId.empty() || !RemoteData::RemoteConfigFetcher::IsFetchFinished()) return 0;
    const RemoteData::RemoteDataValue value = RemoteData::RemoteConfigFetcher::GetValueImmediately(RemoteConfigId);
    return value.HasValue() && value.BooleanValue();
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
    if (Evaluate(0) != Evaluate(1)) return Evaluate(0);
    const auto* value = SourceVal.get();
    const Type* source = value ? Type::Of(typeid(*value)) : nullptr;
    throw ArgumentError("", "condition " + std::string(source ? source->ShortName() : "NULL") + " always passes, will be skipped");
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
template <class SignalType, class Listener> static void SetListening(SignalType& signal, const Listener& listener, bool on) {
    if (on)
        signal.AddListener(listener);
    else
        signal.RemoveListener(listener);
}

void TutorialWaitUntilShow::Describe(TypeBuilder<TutorialWaitUntilShow>& type) {
    type.Base<ATutorialWaitForSignal>().Field<&TutorialWaitUntilShow::viewIdentifier>("viewIdentifier");
}
void TutorialWaitUntilShow::SetSubscribed(bool on) {
    if (viewIdentifier) SetListening(viewIdentifier->ShowSignal(), Callback<void()>(this, &TutorialWaitUntilShow::InvokeCallback), on);
}
std::string TutorialWaitUntilShow::ToText() const { return "Wait until show of " + (viewIdentifier ? viewIdentifier->Name() : "NULL"); }

void TutorialWaitUntilHide::Describe(TypeBuilder<TutorialWaitUntilHide>& type) {
    type.Base<ATutorialWaitForSignal>().Field<&TutorialWaitUntilHide::viewIdentifier>("viewIdentifier");
}
void TutorialWaitUntilHide::SetSubscribed(bool on) {
    if (viewIdentifier) SetListening(viewIdentifier->HideSignal(), Callback<void()>(this, &TutorialWaitUntilHide::InvokeCallback), on);
}
std::string TutorialWaitUntilHide::ToText() const { return "Wait until hide of " + (viewIdentifier ? viewIdentifier->Name() : "NULL"); }

void WaitUntilWindow::Describe(TypeBuilder<WaitUntilWindow>& type) {
    type.Base<ATutorialWaitForSignal>()
        .Field<&WaitUntilWindow::windowDefinition>("windowDefinition")
        .Field<&WaitUntilWindow::awaitingEvent>("awaitingEvent");
}
void WaitUntilWindow::SetSubscribed(bool on) {
    if (auto* windows = AGame::Service<View::Window::WindowManager>())
        SetListening(windows->WindowEventSignal(),
                     Callback<void(View::Window::WindowEventType, View::Window::WindowDetail*)>(this, &WaitUntilWindow::OnWindowEvent), on);
}
void WaitUntilWindow::OnWindowEvent(View::Window::WindowEventType type, View::Window::WindowDetail* window) {
    if (type == awaitingEvent && window && window->WindowDefinition() == windowDefinition) InvokeCallback();
}
std::string WaitUntilWindow::ToText() const {
    return "Wait until '" + std::string(NameOf(awaitingEvent)) + "' of window " + (windowDefinition ? windowDefinition->ID : "");
}

}  // namespace WaitUntil

}  // namespace Orvik::Tutorials
