#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Log.h"
#include "engine/core/MathTypes.h"
#include "engine/core/Text.h"
#include "engine/core/Value.h"

// Texts with tags for the log: HT::Bold("Service") becomes "<b>Service</b>", and Log::I(*this) + "saved" becomes "[SavingManager] saved".
namespace Orvik::Core::Debugging::HtmlBuilder {

// A tree of tags around plain text. Copies share their items: an item that is added to one copy appears in all of them.
class RichText {
public:
    RichText() = default;  // creates an empty text, which ignores Add()
    RichText(std::string prefix, std::string suffix);
    explicit RichText(std::string text) : RichText(std::string(), std::move(text)) {}
    static RichText Group(const RichText& item1, const RichText& item2);

    RichText& Add(const RichText& item);
    std::string ToText() const;
    operator std::string() const { return ToText(); }

    friend RichText operator/(const RichText& node, const RichText& tag) { return node.AddOrGroup(tag); }
    friend RichText operator/(std::string_view text, const RichText& tag) { return Group(RichText(std::string(text)), tag); }
    friend RichText operator+(const RichText& a, const RichText& b) { return Group(a, b); }
    friend RichText operator+(std::string_view text, const RichText& node) { return Group(RichText(std::string(text)), node); }
    friend RichText operator+(const RichText& node, std::string_view text) { return node.AddOrGroup(RichText(std::string(text))); }

    // `color` is a name or a code such as "#FF8000FF".
    static RichText Color(std::string_view color) { return {"<color=" + std::string(color) + ">", "</color>"}; }
    static RichText Size(std::string_view size = "25") { return {"<size=" + std::string(size) + ">", "</size>"}; }
    static RichText Size(int size) { return Size(std::to_string(size)); }

    static const RichText EMPTY, BOLD, ITALIC, SPACE, NEW_LINE, TAB, ROUND_BRACKET, CURLY_BRACKET, SQUARE_BRACKET, ANGLE_BRACKET;
    static const RichText AQUA, BLACK, BLUE, BROWN, CYAN, DARKBLUE, FUCHSIA, GREEN, GREY, LIGHTBLUE, LIME, MAGENTA, MAROON, NAVY, OLIVE,
        ORANGE, PURPLE, RED, SILVER, TEAL, WHITE, YELLOW;

private:
    // Adds the item to this node and returns a copy of the node. If the node is plain text, returns a new group of the node and the item
    // instead.
    RichText AddOrGroup(const RichText& item) const;
    void WriteItemsAndSuffix(std::string& text) const;

    std::string _prefix, _suffix;
    std::shared_ptr<std::vector<RichText>> _items;
};

// Functions that add tags or other characters to `node`, which is a text or a RichText. The tag that is applied last is the outermost one.
struct HT {
    template <class Node> static RichText Bold(const Node& node) { return node / RichText::BOLD; }
    template <class Node> static RichText Italic(const Node& node) { return node / RichText::ITALIC; }
    template <class Node> static RichText BctRound(const Node& node) { return node / RichText::ROUND_BRACKET; }
    template <class Node> static RichText BctCurly(const Node& node) { return node / RichText::CURLY_BRACKET; }
    template <class Node> static RichText BctSquare(const Node& node) { return node / RichText::SQUARE_BRACKET; }
    template <class Node> static RichText BctAngle(const Node& node) { return node / RichText::ANGLE_BRACKET; }
    template <class Node> static RichText Space(const Node& node) { return node / RichText::SPACE; }
    template <class Node> static RichText NewLine(const Node& node) { return node / RichText::NEW_LINE; }
    template <class Node> static RichText Color(const Node& node, std::string_view hexColor) { return node / RichText::Color(hexColor); }
    template <class Node> static RichText Color(const Node& node, Engine::Color color) { return node / RichText::Color(HexCode(color)); }
    template <class Node> static RichText Size(const Node& node, int size = 12) { return node / RichText::Size(size); }
    template <class Node> static RichText Aqua(const Node& node) { return node / RichText::AQUA; }
    template <class Node> static RichText Black(const Node& node) { return node / RichText::BLACK; }
    template <class Node> static RichText Blue(const Node& node) { return node / RichText::BLUE; }
    template <class Node> static RichText Brown(const Node& node) { return node / RichText::BROWN; }
    template <class Node> static RichText Cyan(const Node& node) { return node / RichText::CYAN; }
    template <class Node> static RichText Darkblue(const Node& node) { return node / RichText::DARKBLUE; }
    template <class Node> static RichText Fuchsia(const Node& node) { return node / RichText::FUCHSIA; }
    template <class Node> static RichText Green(const Node& node) { return node / RichText::GREEN; }
    template <class Node> static RichText Grey(const Node& node) { return node / RichText::GREY; }
    template <class Node> static RichText Lightblue(const Node& node) { return node / RichText::LIGHTBLUE; }
    template <class Node> static RichText Lime(const Node& node) { return node / RichText::LIME; }
    template <class Node> static RichText Magenta(const Node& node) { return node / RichText::MAGENTA; }
    template <class Node> static RichText Maroon(const Node& node) { return node / RichText::MAROON; }
    template <class Node> static RichText Navy(const Node& node) { return node / RichText::NAVY; }
    template <class Node> static RichText Olive(const Node& node) { return node / RichText::OLIVE; }
    template <class Node> static RichText Orange(const Node& node) { return node / RichText::ORANGE; }
    template <class Node> static RichText Purple(const Node& node) { return node / RichText::PURPLE; }
    template <class Node> static RichText Red(const Node& node) { return node / RichText::RED; }
    template <class Node> static RichText Silver(const Node& node) { return node / RichText::SILVER; }
    template <class Node> static RichText Teal(const Node& node) { return node / RichText::TEAL; }
    template <class Node> static RichText White(const Node& node) { return node / RichText::WHITE; }
    template <class Node> static RichText Yellow(const Node& node) { return node / RichText::YELLOW; }

private:
    static std::string HexCode(Engine::Color color);  // "#FF8000FF"
};

struct EditorSkinColorHtmlTagPreset {  // a text colour for light and dark consoles; the developer console is dark
    RichText LightColor, DarkColor;
    const RichText& Color() const { return DarkColor; }
};
struct LogCP {
    static const EditorSkinColorHtmlTagPreset Yellow, Red, Blue, Green, Cyan, Magenta;
};

struct Log {  // I() returns the beginning of a log line: "[Class] method "
    static RichText I(const Engine::Object& caller, std::string_view method = {});
    static RichText I(std::string_view caller, std::string_view method = {});
};

struct Emoji {
    static constexpr std::string_view Love = "\u2764", CrossMarkOk = "\u2714", CrossMarkNo = "\u2718", Biohazard = "\u2623",
                                      Radioactive = "\u2622", Skull = "\u2620", WhiteStar = "\u2606", BlackStar = "\u2605",
                                      ArrowLeft = "\u2190", ArrowRight = "\u2192", ArrowUp = "\u2191", ArrowDown = "\u2193",
                                      TradeMark = "\u2122", Sniper = "(\u3000-_\uFF65) \uFE3B\u30C7\u2550\u4E00 \u25B8",
                                      Bug = "\u00AF\\_(\u30C4)_/\u00AF";
};

}  // namespace Orvik::Core::Debugging::HtmlBuilder

namespace Orvik {

struct Debug {  // access to the log, the developer console and debug lines
    static bool isDebugBuild();
    static bool developerConsoleVisible();
    static void SetDeveloperConsoleVisible(bool visible);
    static void ClearDeveloperConsole();
    static void Break();  // stops the program if a debugger is attached
    static void DebugBreak() { Break(); }
    template <class... A> static void Assert(bool /*condition*/, const A&... /*message*/) {}  // does nothing, even in debug builds
    static void Log(std::string_view message, Engine::Ref<const Engine::Object> context = {}) { Engine::Log::Info(message, context); }
    static void LogInfo(std::string_view message, Engine::Ref<const Engine::Object> context = {}) { Engine::Log::Info(message, context); }
    static void LogWarning(std::string_view message, Engine::Ref<const Engine::Object> context = {}) {
        Engine::Log::Warning(message, context);
    }
    static void LogError(std::string_view message, Engine::Ref<const Engine::Object> context = {}) { Engine::Log::Error(message, context); }
    static void LogException(const std::exception& exception, Engine::Ref<const Engine::Object> context = {}) {
        Engine::Log::Exception(exception, context);
    }
    using Arguments = std::initializer_list<Engine::TextArgument>;
    static void LogFormat(std::string_view format, Arguments arguments, Engine::Ref<const Engine::Object> context = {}) {
        Log(Engine::Text::Format(format, arguments), context);
    }
    static void LogWarningFormat(std::string_view format, Arguments arguments, Engine::Ref<const Engine::Object> context = {}) {
        LogWarning(Engine::Text::Format(format, arguments), context);
    }
    static void LogErrorFormat(std::string_view format, Arguments arguments, Engine::Ref<const Engine::Object> context = {}) {
        LogError(Engine::Text::Format(format, arguments), context);
    }
    static void DrawLine(Engine::Vec3 start, Engine::Vec3 end, Engine::Color color = {1, 1, 1}, float duration = 0, bool depthTest = true);
    static void DrawRay(Engine::Vec3 start, Engine::Vec3 direction, Engine::Color color = {1, 1, 1}, float duration = 0,
                        bool depthTest = true) {
        DrawLine(start, start + direction, color, duration, depthTest);
    }
};

// Log functions that also accept objects and numbers as messages.
struct DebugLite : private Debug {
    using Message = Engine::Value;
    using Context = Engine::Ref<const Engine::Object>;
    static std::string GetString(const Message& message);  // returns "Null" for an empty value, and "?" for an unsupported type
    static void Log(const Message& message, Context context = {}) { Debug::Log(GetString(message), context); }
    static void LogInfo(const Message& message, Context context = {}) { Debug::LogInfo(GetString(message), context); }
    static void LogWarning(const Message& message, Context context = {}) { Debug::LogWarning(GetString(message), context); }
    static void LogError(const Message& message, Context context = {}) { Debug::LogError(GetString(message), context); }
    using Debug::LogErrorFormat, Debug::LogFormat, Debug::LogWarningFormat;
};

}  // namespace Orvik
