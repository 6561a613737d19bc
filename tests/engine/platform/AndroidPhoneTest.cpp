#include <gtest/gtest.h>

#include "engine/core/Callback.h"
#include "engine/platform/AndroidPhone.h"

using namespace Engine;

namespace {

// Writes all calls into a log instead of passing them to Java.
struct RecordingBridge : AndroidBridge {
    struct JavaObject {
        std::string Name;  // how the log names the object
    };
    static std::string Describe(const Value& value) {
        if (const auto* object = value.As<JavaObject>()) return object->Name;
        if (const auto* text = value.As<std::string>()) return '"' + *text + '"';
        if (const bool* boolean = value.As<bool>()) return *boolean ? "true" : "false";
        if (const int* integer = value.As<int>()) return std::to_string(*integer);
        if (const auto* longInteger = value.As<std::int64_t>()) return std::to_string(*longInteger) + "L";
        if (value.As<Callback<void()>>()) return "work";
        std::string list = "[";
        for (const std::int64_t element : value.Get<std::vector<std::int64_t>>()) list += std::to_string(element) + "L ";
        return list + "]";
    }
    void LogCall(const std::string& function, const Arguments& arguments) {
        Log += function + "(";
        for (const Value& argument : arguments) Log += (Log.back() == '(' ? "" : ", ") + Describe(argument);
        Log += ")\n";
    }
    Value MakeObject(const std::string& className, const Arguments& arguments) override {
        LogCall("new " + className, arguments);
        return JavaObject{"made"};
    }
    Value StaticField(const std::string& className, const std::string& field) override {
        if (field != "currentActivity") return JavaObject{field};
        EXPECT_EQ(className, AndroidPhone::PlayerClass);
        return HasActivity ? Value(JavaObject{"activity"}) : Value();
    }
    Value CallStatic(const std::string& className, const std::string& operation, const Arguments& arguments) override {
        LogCall(className + "." + operation, arguments);
        return JavaObject{"toast"};
    }
    Value Call(const Value& object, const std::string& operation, const Arguments& arguments) override {
        LogCall(Describe(object) + "." + operation, arguments);
        if (operation == "runOnUiThread") {
            const auto& work = *arguments[0].As<Callback<void()>>();
            work();
        }
        return operation == "getSystemService" ? JavaObject{"vibrator"} : Value();
    }
    std::string Log;
    bool HasActivity = true;
};

TEST(AndroidPhoneTest, TranslatesPhoneFunctionsToJavaCalls) {
    const auto bridge = std::make_shared<RecordingBridge>();
    AndroidPhone phone(bridge);
    struct Case {
        void (*UsePhone)(Phone& phone);
        std::string ExpectedCalls;
    };
    for (const auto& [usePhone, expectedCalls] : {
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
        usePhone(phone);
        EXPECT_EQ(std::exchange(bridge->Log, {}), expectedCalls);
    }
}

TEST(AndroidPhoneTest, WithoutAnActivityNothingIsCalled) {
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
