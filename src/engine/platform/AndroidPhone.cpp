#include "engine/platform/AndroidPhone.h"

#include "engine/core/Callback.h"

namespace Engine {

void AndroidPhone::ShowToast(const std::string& text, bool isLong) {
    const Value activity = CurrentActivity();
    if (activity.IsNull()) return;

    // Toasts have to be shown on Android's UI thread.
    const Callback<void()> showToast([bridge = _bridge, activity, text, isLong] {
        const int duration = isLong ? 1 : 0;  // the values of Toast.LENGTH_LONG and Toast.LENGTH_SHORT
        const Value toast = bridge->CallStatic("android.widget.Toast", "makeText", {activity, text, duration});
        bridge->Call(toast, "show", {});
    });
    _bridge->Call(activity, "runOnUiThread", {showToast});
}

void AndroidPhone::ShareText(const std::string& text, const std::string& subject, bool isJson) {
    const Value activity = CurrentActivity();
    if (activity.IsNull()) return;

    // Ask Android to open an app that can send the text.
    const std::string intentClass = "android.content.Intent";
    const Value intent = _bridge->MakeObject(intentClass, {});
    _bridge->Call(intent, "setAction", {_bridge->StaticField(intentClass, "ACTION_SEND")});
    _bridge->Call(intent, "putExtra", {_bridge->StaticField(intentClass, "EXTRA_SUBJECT"), subject});
    _bridge->Call(intent, "putExtra", {_bridge->StaticField(intentClass, "EXTRA_TEXT"), text});
    _bridge->Call(intent, "setType", {isJson ? "text/json" : "text/plain"});
    _bridge->Call(activity, "startActivity", {intent});
}

bool AndroidPhone::MoveToBackground() {
    constexpr bool nonRoot = true;  // also works if this activity is not the first one of the task
    const Value activity = CurrentActivity();
    if (!activity.IsNull()) _bridge->Call(activity, "moveTaskToBack", {nonRoot});
    return true;
}

bool AndroidPhone::CanVibrate() {
    if (!_hasRequestedVibrator) {
        _hasRequestedVibrator = true;
        const Value activity = CurrentActivity();
        if (!activity.IsNull()) _vibrator = _bridge->Call(activity, "getSystemService", {"vibrator"});
    }
    return !_vibrator.IsNull();
}
void AndroidPhone::Vibrate(std::int64_t milliseconds) {
    if (CanVibrate()) _bridge->Call(_vibrator, "vibrate", {milliseconds});
}
void AndroidPhone::Vibrate(const std::vector<std::int64_t>& pattern, int repeatIndex) {
    if (CanVibrate()) _bridge->Call(_vibrator, "vibrate", {pattern, repeatIndex});
}

}  // namespace Engine
