#pragma once
#include "engine/content/AuthoredEvent.h"
#include "framework/view/window/ConfirmationWindow.h"

// What the events below bring to operations that take it.
template <> inline std::shared_ptr<Orvik::View::Window::WindowDetail> Engine::ArgumentFrom(const Value& value) {
    return value.Get<std::shared_ptr<Orvik::View::Window::WindowDetail>>();
}
template <> inline Orvik::View::Window::WindowReturnData Engine::ArgumentFrom(const Value& value) {
    return value.Get<Orvik::View::Window::WindowReturnData>();
}

// Window parts that need no code: most go on the object of a button.
namespace Orvik::View::Window::Util {

class AClickedWindowBehaviour : public AWindowBehaviour {  // hears the button of its object while it is shown
protected:
    void OnShow() override;
    virtual void OnClicked() = 0;
};

enum class ReturnType : int { Nothing = 0, String = 1, Integer = 2, Bool = 3 };
inline std::array<Engine::EnumName, 4> EnumNames(ReturnType) { return {{{"Nothing", 0}, {"String", 1}, {"Integer", 2}, {"Bool", 3}}}; }

class CloseWindowButton : public AClickedWindowBehaviour {  // closes the window around it
public:
    static void Describe(Engine::TypeBuilder<CloseWindowButton>& type);

protected:
    void OnClicked() override;

private:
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

class QuitGameButton : public AClickedWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<QuitGameButton>& type);
    static void QuitGame();  // a phone only puts it into the background
    static void QuitGameWithConfirmation(Engine::Ref<WindowDefinition> windowDefinition,
                                         Engine::Ref<Util::ConfirmationWindowSetup> confirmationWindowSetup);
    static void OnExitConfirmation(const WindowReturnData& windowReturnData);  // quits when the answer is yes

protected:
    void OnClicked() override;

private:
    bool ShowConfirmationWindow = false;
    Engine::Ref<WindowDefinition> ConfirmationWindowDefinition;
    Engine::Ref<Util::ConfirmationWindowSetup> ConfirmationWindowSetup;
};

class MoveCanvasToWindowCamera : public Engine::Component {  // the canvas of its object is drawn by the windows' camera
public:
    static void Describe(Engine::TypeBuilder<MoveCanvasToWindowCamera>& type);

protected:
    void OnStart() override;
};

}  // namespace Orvik::View::Window::Util
