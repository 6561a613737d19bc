#pragma once
#include <memory>
#include <vector>

#include "engine/core/Value.h"
#include "engine/platform/Phone.h"

namespace Engine {

// Gives access to Java classes by name. A Value can hold a Java object; a Java null is an empty Value.
class AndroidBridge {
public:
    // Each argument is a bool, an integer, a text, a list of integers, a Java object, or a Callback<void()>, which becomes a Java Runnable.
    using Arguments = std::vector<Value>;
    virtual ~AndroidBridge() = default;
    virtual Value MakeObject(const std::string& className, const Arguments& arguments) = 0;
    virtual Value StaticField(const std::string& className, const std::string& fieldName) = 0;
    virtual Value CallStatic(const std::string& className, const std::string& methodName, const Arguments& arguments) = 0;
    virtual Value Call(const Value& object, const std::string& methodName, const Arguments& arguments) = 0;
};

class AndroidPhone : public Phone {
public:
    static constexpr const char* PlayerClass = "com.orvik.engine.Player";  // Java class with the static field "currentActivity"
    explicit AndroidPhone(std::shared_ptr<AndroidBridge> bridge) : _bridge(std::move(bridge)) {}

    void ShowToast(const std::string& text, bool isLong) override;
    void ShareText(const std::string& text, const std::string& subject, bool isJson) override;
    bool MoveToBackground() override;
    bool CanVibrate() override;
    void Vibrate(std::int64_t milliseconds) override;
    void Vibrate(const std::vector<std::int64_t>& pattern, int repeatIndex) override;

private:
    Value CurrentActivity() const { return _bridge->StaticField(PlayerClass, "currentActivity"); }

    std::shared_ptr<AndroidBridge> _bridge;  // shared with the callbacks of ShowToast(), which run on Android's UI thread
    Value _vibrator;
    bool _hasRequestedVibrator = false;
};

}  // namespace Engine
