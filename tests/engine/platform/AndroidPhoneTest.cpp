#include <gtest/gtest.h>

#include "engine/core/Callback.h"
#include "engine/platform/AndroidPhone.h"

using namespace Engine;

namespace {

struct RecordingBridge : AndroidBridge {
    struct Thing {  // named after where it came from
        std::string Name;
    };
    static std::string Text(const Value& value) {
        if (const auto* thing = value.As<Thing>()) return thing->Name;
        if (const auto* text = value.As<std::string>()) return '"' + *text + '"';
        if (const bool* flag = value.As<bool>()) return *flag ? "true" : "false";
        if (const int* whole = value.As<int>()) return std::to_string(*whole);
        if (const auto* large = value.As<std::int64_t>()) return std::to_string(*large) + "L";
        if (value.As<Callback<void()>>()) return "work";
        std::string list = "[";
        for (const std::int64_t each : value.Get<std::vector<std::int64_t>>()) list += std::to_string(each) + "L ";
        return list + "]";
    }
    void Note(const std::string& what, const Arguments& arguments) {
        Log += what + "(";
        for (const Value& argument : arguments) Log += (Log.back() == '(' ? "" : ", ") + Text(argument);
        Log += ")\n";
    }
    Value Make(const std::string& className, const Arguments& arguments) override {
        Note("new " + className, arguments);
        return Thing{"made"};
    }
    Value StaticField(const std::string& className, const std::string& field) override {
        if (field != "currentActivity") return Thing{field};
        EXPECT_EQ(className, AndroidPhone::PlayerClass);
        return HasActivity ? Value(Thing{"activity"}) : Value();
    }
    Value CallStatic(const std::string& className, const std::string& operation, const Arguments& arguments) override {
        Note(className + "." + operation, arguments);
        return Thing{"toast"};
    }
    Value Call(const Value& object, const std::string& operation, const Arguments& arguments) override {
        Note(Text(object) + "." + operation, arguments);
        if (operation == "runOnUiThread") (*arguments[0].As<Callback<void()>>())();
        return operation == "getSystemService" ? Thing{"vibrator"} : Value();
    }
    std::string Log;
    bool HasActivity = true;
};

TEST(AndroidPhoneTest, CallsTheDeviceInItsOwnWords) {
    const auto bridge = std::make_shared<RecordingBridge>();
    AndroidPhone phone(bridge);
    struct Case {
        void (*Do)(Phone& phone);
        std::string Calls;
    };
    for (const auto& [act, calls] : {
             Case{[](Phone& phone) { phone.ShowToast("Saved", true); },
                  "activity.runOnUiThread(work)\nandroid.widget.Toast.makeText(activity, \"Saved\", 1)\ntoast.show()\n"},
             Case{[](Phone& phone) { phone.ShowToast("Saved", false); },
                  "activity.runOnUiThread(work)\nandroid.widget.Toast.makeText(activity, \"Saved\", 0)\ntoast.show()\n"},
             Case{[](Phone& phone) { phone.ShareText("Look", "Me", false); },
                  "new android.content.Intent()\nmade.setAction(ACTION_SEND)\nmade.putExtra(EXTRA_SUBJECT, \"Me\")\n"
                  "made.putExtra(EXTRA_TEXT, \"Look\")\nmade.setType(\"text/plain\")\nactivity.startActivity(made)\n"},
             Case{[](Phone& phone) { phone.ShareText("{}", "", true); },
                  "new android.content.Intent()\nmade.setAction(ACTION_SEND)\nmade.putExtra(EXTRA_SUBJECT, \"\")\n"
                  "made.putExtra(EXTRA_TEXT, \"{}\")\nmade.setType(\"text/json\")\nactivity.startActivity(made)\n"},
             Case{[](Phone& phone) { EXPECT_TRUE(phone.MoveToBackground()); }, "activity.moveTaskToBack(true)\n"},
             Case{[](Phone& phone) { phone.Vibrate(20); }, "activity.getSystemService(\"vibrator\")\nvibrator.vibrate(20L)\n"},
             Case{[](Phone& phone) {
                      phone.Vibrate({0, 5}, -1);
                  },
                  "vibrator.vibrate([0L 5L ], -1)\n"},
         }) {
        act(phone);
        EXPECT_EQ(std::exchange(bridge->Log, {}), calls);
    }
}

TEST(AndroidPhoneTest, WithoutActivityNothingHappens) {
    const auto bridge = std::make_shared<RecordingBridge>();
    bridge->HasActivity = false;
    AndroidPhone phone(bridge);
    phone.ShowToast("Saved", true);
    phone.ShareText("Look", "Me", false);
    phone.Vibrate(20);
    EXPECT_FALSE(phone.CanVibrate());
    EXPECT_EQ(bridge->Log, "");
}

}  // namespace
