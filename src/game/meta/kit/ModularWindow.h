#pragma once
#include "engine/core/Error.h"
#include "engine/core/Signal.h"
#include "framework/sequencing/sequencer/SequenceAction.h"
#include "framework/view/ViewBehaviour.h"
#include "framework/view/window/WindowController.h"

namespace Orvik::CurrencySystem::Definitions {
class ABaseCurrencyDefinition;
}
namespace Orvik::View::Window {
class WindowManager;
}

// Base classes of the game's windows. A window is opened with a context, which can be any value. A modular window passes this context to
// the modular views inside it:
//
//     class KillCount : public AModularViewBehaviourOf<LevelSuccessContext> {
//         void InitializeWithContext(const ContextPtr& context) override { _text->SetText(...); }
//     };
namespace Kelmar {

// A window with a list of currencies. When the window has opened and has the focus, the currency bars of this list are shown. All other
// bars are hidden, except while a change of their balance is animated.
class BaseKelmarWindowController : public Orvik::View::Window::BaseWindowController {
public:
    static void Describe(Engine::TypeBuilder<BaseKelmarWindowController>& type);
    void OnWindowStateChange() override;

private:
    std::vector<Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>> _CurrenciesInOverlay;
};

class IModularView {
public:
    virtual ~IModularView() = default;
    virtual const Engine::Value& Context() const = 0;  // the context with which the window was last opened
    virtual void Close(const Engine::Value& result = {}) = 0;
    virtual void CloseImmediately() = 0;

    Engine::Signal<const Engine::Value&> SignalContextReceived;
    Engine::Signal<> SignalClosed;
};

class ModularWindowController : public BaseKelmarWindowController, public virtual IModularView {
public:
    static void Describe(Engine::TypeBuilder<ModularWindowController>& type) { type.Base<BaseKelmarWindowController>(); }
    const Engine::Value& Context() const override { return _context; }
    void Close(const Engine::Value& result) override { CloseWindow(result); }
    void CloseImmediately() override { CloseWindowImmediately(); }
    void PrepareToOpenWindow(const Engine::Value& context) override;
    void OnWindowClosed(bool onPreload) override;

private:
    Engine::Value _context;
};

// A window whose context is a std::shared_ptr<TContext>. TypedContext() is null if the window was opened with a value of another type.
template <class TContext> class KelmarWindowController : public ModularWindowController {
public:
    using ContextPtr = std::shared_ptr<TContext>;
    static void Describe(Engine::TypeBuilder<KelmarWindowController>& type) {
        type.template Name<TContext>("Kelmar.KelmarWindowController").template Base<ModularWindowController>();
    }
    const ContextPtr& TypedContext() const { return _typedContext; }
    void PrepareToOpenWindow(const Engine::Value& context) override {
        ModularWindowController::PrepareToOpenWindow(context);
        _typedContext = context.AsShared<TContext>();
        PrepareToOpenWindow(_typedContext);
    }
    virtual void PrepareToOpenWindow(const ContextPtr& /*context*/) {}

private:
    ContextPtr _typedContext;
};

class AModularViewBehaviour : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AModularViewBehaviour>& type) { type.Base<AViewBehaviour>(); }
    void OnShowView(Orvik::View::BaseParentViewBehaviour* parentView) override;
    void OnHideView(Orvik::View::BaseParentViewBehaviour* parentView) override;

protected:
    // The window that contains this view, or null outside a modular window. During the first OnShow(), the window is not known yet, so the
    // pointer is null.
    IModularView* ParentView() const { return _parentView.Get(); }
    virtual void InitializeWithContext(const Engine::Value& /*context*/) {}
    virtual void OnShowView(IModularView& /*parentView*/) {}
    virtual void OnHideView(IModularView& /*parentView*/) {}
    virtual void OnParentClosed(IModularView& /*parentView*/) {}

private:
    void OnContextReceived(const Engine::Value& context) { InitializeWithContext(context); }
    void OnWindowClosed();

    Engine::Ref<IModularView> _parentView;
};

// A view that is initialized with contexts of the type std::shared_ptr<TContext>, and ignores all others.
template <class TContext> class AModularViewBehaviourOf : public AModularViewBehaviour {
public:
    using ContextPtr = std::shared_ptr<TContext>;
    static void Describe(Engine::TypeBuilder<AModularViewBehaviourOf>& type) {
        type.template Name<TContext>("Kelmar.AModularViewBehaviour").template Base<AModularViewBehaviour>();
    }

protected:
    // Throws an InvalidOperationError if the view has not received a context of this type.
    const ContextPtr& Context() const {
        if (!_context) throw Engine::InvalidOperationError("the window was opened without the context that this view needs");
        return _context;
    }
    virtual void InitializeWithContext(const ContextPtr& /*context*/) {}
    void InitializeWithContext(const Engine::Value& context) final {
        ContextPtr typedContext = context.AsShared<TContext>();
        if (!typedContext) return;
        _context = std::move(typedContext);
        InitializeWithContext(_context);
    }

private:
    ContextPtr _context;
};

class PauseGameWhileWindowOpen : public AModularViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PauseGameWhileWindowOpen>& type) { type.Base<AModularViewBehaviour>(); }

protected:
    void OnShow() override;
    void OnHide() override;

private:
    bool _isPaused = false;
};

// Opens a window. The action is completed when the window has reached or passed the state `completionTime`, or has failed to open.
class WindowSequenceAction : public Orvik::SequenceActions::ASequenceAction {
public:
    using Definition = Engine::Ref<Orvik::View::Window::WindowDefinition>;
    using WindowDetail = Orvik::View::Window::WindowDetail;
    WindowSequenceAction(Definition windowDefinition, Orvik::View::Window::WindowState completionTime, Engine::Value context = {},
                         WindowDetail::ClosedCallback callbackOnClosed = {}, Engine::Callback<void(WindowDetail&)> callbackOnOpened = {});
    void Update(float parentDeltaTime) override;
    void Play() override;
    void Kill(bool complete) override;  // also closes the window
    void Dispose() override;

private:
    void OnWindowManager(Engine::Ref<Orvik::View::Window::WindowManager> manager);
    void CompleteWhenStateReached();

    Definition _windowDefinition;
    Orvik::View::Window::WindowState _completionState;
    Engine::Value _context;
    WindowDetail::ClosedCallback _callbackOnClosed;
    Engine::Callback<void(WindowDetail&)> _callbackOnOpened;
    std::shared_ptr<WindowDetail> _openedWindowDetail;
};

struct SequencerTrackID {
    static constexpr std::string_view POP_UPS = "PopUps";  // on this track, each pop-up waits for the previous one
};

}  // namespace Kelmar
