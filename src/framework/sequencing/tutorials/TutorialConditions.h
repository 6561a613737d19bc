#pragma once
#include "engine/core/Signal.h"
#include "framework/saving/conditions/Conditions.h"
#include "framework/sequencing/tutorials/TutorialStep.h"
#include "framework/view/window/WindowManager.h"

namespace Orvik::View {
class ViewIdentifier;
}

// Conditions for tutorials, an action, and classes that let a step wait for a view or a window.
namespace Orvik::Tutorials {
namespace CompletionFlags {
class TutorialFlag;

class IsTutorialFlagCompleted : public Conditions::ABoolCondition {  // the value is also false if Flag is null
public:
    static void Describe(Engine::TypeBuilder<IsTutorialFlagCompleted>& type);

protected:
    bool GetValue() const override;

private:
    Engine::Ref<TutorialFlag> Flag;
};

class MarkTutorialFlagCompleted : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<MarkTutorialFlagCompleted>& type);
    void Execute() override;

private:
    Engine::Ref<TutorialFlag> Flag;
};

}  // namespace CompletionFlags

class AIntReference {
public:
    static void Describe(Engine::TypeBuilder<AIntReference>&) {}
    virtual ~AIntReference() = default;
    virtual int GetValue() const = 0;
};

// The value is 1 if the fetch of remote values has ended and the value of RemoteConfigId is true, otherwise 0.
class RemoteConfigTutorialCondition : public AIntReference {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigTutorialCondition>& type);
    int GetValue() const override;

private:
    std::string RemoteConfigId;
};

class TutorialCondition : public Conditions::ICondition {  // compares the value of SourceVal with ActivationVal, using ActivationRule
public:
    static void Describe(Engine::TypeBuilder<TutorialCondition>& type);
    bool Evaluate() const override { return Evaluate(CurrentValue()); }
    bool Evaluate(int value) const;
    int CurrentValue() const { return SourceVal ? SourceVal->GetValue() : 0; }
    // Despite its name, returns true if the value 0 fulfils the condition and the value 1 does not. Returns false in the opposite case.
    // Throws an ArgumentError if the result is the same for both values.
    bool GetPassingBool() const;

private:
    std::shared_ptr<AIntReference> SourceVal;
    Conditions::ComparisonActivationRule ActivationRule = Conditions::ComparisonActivationRule::GreaterOrEqualsTo;
    int ActivationVal = 0;
};

namespace WaitUntil {

class ATutorialWaitForSignal : public ATutorialWaitUntil {  // waits until a signal is dispatched
public:
    static void Describe(Engine::TypeBuilder<ATutorialWaitForSignal>& type) { type.Base<ATutorialWaitUntil>(); }
    void RegisterCallback(Engine::Callback<void()> callback) override;
    void Cancel() override { SetSubscribed(false); }

protected:
    virtual void SetSubscribed(bool subscribed) = 0;  // adds or removes the listener that calls InvokeCallback()
    void InvokeCallback();

private:
    Engine::Callback<void()> _currentCallBack;
};

class TutorialWaitUntilShow : public ATutorialWaitForSignal {
public:
    static void Describe(Engine::TypeBuilder<TutorialWaitUntilShow>& type);
    std::string ToText() const override;

protected:
    void SetSubscribed(bool subscribed) override;

private:
    Engine::Ref<View::ViewIdentifier> viewIdentifier;
};

class TutorialWaitUntilHide : public ATutorialWaitForSignal {
public:
    static void Describe(Engine::TypeBuilder<TutorialWaitUntilHide>& type);
    std::string ToText() const override;

protected:
    void SetSubscribed(bool subscribed) override;

private:
    Engine::Ref<View::ViewIdentifier> viewIdentifier;
};

class WaitUntilWindow : public ATutorialWaitForSignal {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilWindow>& type);
    std::string ToText() const override;

protected:
    void SetSubscribed(bool subscribed) override;

private:
    void OnWindowEvent(View::Window::WindowEventType type, View::Window::WindowDetail* window);

    Engine::Ref<View::Window::WindowDefinition> windowDefinition;
    View::Window::WindowEventType awaitingEvent = View::Window::WindowEventType::Opening;
};

}  // namespace WaitUntil

}  // namespace Orvik::Tutorials
