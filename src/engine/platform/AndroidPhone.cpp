#include "engine/platform/AndroidPhone.h"

#include "engine/core/Callback.h"

namespace Engine {

void AndroidPhone::ShowToast(const std::string& text, bool isLong) {
    const Value activity = CurrentActivity();
    if (activity.IsNull()) return;
    const Callback<void()> show([bridge = _bridge, activity, text, isLong] {
        bridge->Call(bridge->CallStatic("android.widget.Toast", "makeText", {activity, text, isLong ? 1 : 0}), "show", {});
    });
    _bridge->Call(activity, "runOnUiThread", {show});
}

void AndroidPhone::ShareText(const std::string& text, const std::string& subject, bool asJson) {
    const std::string intentClass = "android.content.Intent";
    const Value activity = CurrentActivity();
    if (activity.IsNull()) return;
    const Value intent = _bridge->Make(intentClass, {});
    _bridge->Call(intent, "setAction", {_bridge->StaticField(intentClass, "ACTION_SEND")});
    _bridge->Call(intent, "putExtra", {_bridge->StaticField(intentClass, "EXTRA_SUBJECT"), subject});
    _bridge->Call(intent, "putExtra", {_bridge->StaticField(intentClass, "EXTRA_TEXT"), text});
    _bridge->Call(intent, "setType", {asJson ? "text/json" : "text/plain"});
    _bridge->Call(activity, "startActivity", {intent});
}

bool AndroidPhone::MoveToBackground() {
    if (const Value activity = CurrentActivity(); !activity.IsNull()) _bridge->Call(activity, "moveTaskToBack", {true});
    return true;
}

bool AndroidPhone::CanVibrate() {
    if (!std::exchange(_hasAskedForVibrator, true))
        if (const Value activity = CurrentActivity(); !activity.IsNull())
            _vibrator = _bridge->Call(activity, "getSystemService", {"vibrator"});
    return !_vibrator.IsNull();
}
void AndroidPhone::Vibrate(std::int64_t milliseconds) {
    if (CanVibrate()) _bridge->Call(_vibrator, "vibrate", {milliseconds});
}
void AndroidPhone::Vibrate(const std::vector<std::int64_t>& pattern, int repeat) {
    if (CanVibrate()) _bridge->Call(_vibrator, "vibrate", {pattern, repeat});
}

}  // namespace Engine
