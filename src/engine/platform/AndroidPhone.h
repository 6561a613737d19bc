#pragma once
#include <memory>
#include <vector>

#include "engine/core/Value.h"
#include "engine/platform/Phone.h"

namespace Engine {

// Calls Java code on the device, by the names of classes and methods. A Java object is a Value that only the bridge can read; null is an
// empty Value.
class AndroidBridge {
public:
    using Arguments = std::vector<Value>;  // bool, integer, text, list of integers, Java object, or a Callback<void()> as Runnable
    virtual ~AndroidBridge() = default;
    virtual Value Make(const std::string& className, const Arguments& arguments) = 0;
    virtual Value StaticField(const std::string& className, const std::string& field) = 0;
    virtual Value CallStatic(const std::string& className, const std::string& operation, const Arguments& arguments) = 0;
    virtual Value Call(const Value& object, const std::string& operation, const Arguments& arguments) = 0;
};

class AndroidPhone : public Phone {
public:
    static constexpr const char* PlayerClass = "com.orvik.engine.Player";  // its static field currentActivity holds the running activity
    explicit AndroidPhone(std::shared_ptr<AndroidBridge> bridge) : _bridge(std::move(bridge)) {}

    void ShowToast(const std::string& text, bool isLong) override;
    void ShareText(const std::string& text, const std::string& subject, bool asJson) override;
    bool MoveToBackground() override;
    bool CanVibrate() override;
    void Vibrate(std::int64_t milliseconds) override;
    void Vibrate(const std::vector<std::int64_t>& pattern, int repeat) override;

private:
    Value CurrentActivity() const { return _bridge->StaticField(PlayerClass, "currentActivity"); }

    std::shared_ptr<AndroidBridge> _bridge;  // shared with the callbacks that wait for the UI thread
    Value _vibrator;
    bool _hasAskedForVibrator = false;
};

}  // namespace Engine
