#pragma once
#include "engine/content/AuthoredEvent.h"
#include "framework/view/window/ConfirmationWindow.h"

// With these conversions, a content file can connect the events of an OpenWindowButton to functions whose argument is a WindowDetail or a
// WindowReturnData.
template <> inline std::shared_ptr<Orvik::View::Window::WindowDetail> Engine::ArgumentFrom(const Value& value) {
    return value.Get<std::shared_ptr<Orvik::View::Window::WindowDetail>>();
}
template <> inline Orvik::View::Window::WindowReturnData Engine::ArgumentFrom(const Value& value) {
    return value.Get<Orvik::View::Window::WindowReturnData>();
}

// Ready-made components for windows.
namespace Orvik::View::Window::Util {

class AWindowButtonBehaviour : public AWindowBehaviour {  // reacts to clicks on the Button of the same object
protected:
    void OnShow() override;
    virtual void OnClicked() = 0;
};

enum class ReturnType : int { Nothing = 0, String = 1, Integer = 2, Bool = 3 };
inline std::array<Engine::EnumName, 4> EnumNames(ReturnType) { return {{{"Nothing", 0}, {"String", 1}, {"Integer", 2}, {"Bool", 3}}}; }

class CloseWindowButton : public AWindowButtonBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CloseWindowButton>& type);

protected:
    void OnClicked() override;

private:
    Engine::Value GetResult() const;

    bool CloseImmediately = false;
    ReturnType ReturnValue = ReturnType::Nothing;
    std::string ReturnString;
    int ReturnInt = 0;
    bool ReturnBool = false;
};

class OpenWindowButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OpenWindowButton>& type);

protected:
    void OnWake() override;

private:
    void OnClick();
    void OpenCallback(WindowDetail& windowDetail);
    void CloseCallback(const WindowReturnData& windowReturnData);

    Engine::Ref<WindowDefinition> _WindowDefinition;
    bool _OverrideContext = false;
    Engine::Ref<Engine::Object> _Context;
    Engine::AuthoredEvent<std::shared_ptr<WindowDetail>> _OpenCallbackEvents;
    Engine::AuthoredEvent<WindowReturnData> _CloseCallbackEvents;
};

class QuitGameButton : public AWindowButtonBehaviour {
public:
    static void Describe(Engine::TypeBuilder<QuitGameButton>& type);
    static void QuitGame();  // moves the game to the background instead if the device supports this
    static void QuitGameWithConfirmation(Engine::Ref<WindowDefinition> windowDefinition,
                                         Engine::Ref<Util::ConfirmationWindowSetup> confirmationWindowSetup);
    static void OnExitConfirmation(const WindowReturnData& windowReturnData);  // quits if the result is true

protected:
    void OnClicked() override;

private:
    bool ShowConfirmationWindow = false;
    Engine::Ref<WindowDefinition> ConfirmationWindowDefinition;
    Engine::Ref<Util::ConfirmationWindowSetup> ConfirmationWindowSetup;
};

class MoveCanvasToWindowCamera : public Engine::Component {  // renders the canvas of the same object with the camera of the windows
public:
    static void Describe(Engine::TypeBuilder<MoveCanvasToWindowCamera>& type);

protected:
    void OnStart() override;
};

}  // namespace Orvik::View::Window::Util
