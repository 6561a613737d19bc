#pragma once
#include "engine/core/Callback.h"

// Interfaces for services. AGame calls the hooks of all registered services that implement them.
namespace Orvik::Core {

struct IUpdateHandler {
    virtual ~IUpdateHandler() = default;
    virtual void OnUpdate() = 0;  // called once per frame
};

struct IApplicationPauseHandler {
    virtual ~IApplicationPauseHandler() = default;
    virtual void OnApplicationPause(bool isPaused) = 0;  // true when the game goes to the background or quits, false when it returns
};

struct IApplicationQuitHandler {
    virtual ~IApplicationQuitHandler() = default;
    virtual void OnApplicationQuit() = 0;
};

class IOnEndOfFrameHandler {
public:
    using ChangeListener = Engine::Callback<void(IOnEndOfFrameHandler& sender, bool enabled)>;

    virtual ~IOnEndOfFrameHandler() = default;
    virtual void AddOnEndOfFrameCallbackChange(ChangeListener listener) = 0;
    virtual void RemoveOnEndOfFrameCallbackChange(const ChangeListener& listener) = 0;
    virtual bool EndOfFrameCallbackEnabled() const = 0;
    virtual void OnEndOfFrame() = 0;  // called each frame while EndOfFrameCallbackEnabled() is true
};

class AEndOfFrameHandler : public virtual IOnEndOfFrameHandler {
public:
    void AddOnEndOfFrameCallbackChange(ChangeListener listener) override { _onEndOfFrameCallbackChange.Add(std::move(listener)); }
    void RemoveOnEndOfFrameCallbackChange(const ChangeListener& listener) override { _onEndOfFrameCallbackChange.Remove(listener); }
    bool EndOfFrameCallbackEnabled() const override { return _endOfFrameCallbackEnabled; }
    void SetEndOfFrameCallbackEnabled(bool enabled) {
        if (_endOfFrameCallbackEnabled == enabled) return;
        _endOfFrameCallbackEnabled = enabled;
        _onEndOfFrameCallbackChange(*this, enabled);
    }

private:
    Engine::CallbackList<IOnEndOfFrameHandler&, bool> _onEndOfFrameCallbackChange;
    bool _endOfFrameCallbackEnabled = true;
};

}  // namespace Orvik::Core
