#include "framework/core/RichText.h"

#include <cstdio>

#include "engine/core/Type.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debugger.h"
#include "engine/render/DebugLines.h"
#include "framework/core/DeveloperConsole.h"

namespace Orvik::Core::Debugging::HtmlBuilder {

RichText::RichText(std::string prefix, std::string suffix)
    : _prefix(std::move(prefix)), _suffix(std::move(suffix)), _items(std::make_shared<std::vector<RichText>>()) {}
RichText RichText::Group(const RichText& item1, const RichText& item2) {
    RichText group{std::string(), std::string()};
    *group._items = {item1, item2};
    return group;
}

RichText& RichText::Add(const RichText& item) {
    if (_items) _items->push_back(item);
    return *this;
}
RichText RichText::AddOrGroup(const RichText& item) const {
    const bool isPlainText = _prefix.empty() && !_suffix.empty();
    return isPlainText ? Group(*this, item) : RichText(*this).Add(item);
}
std::string RichText::ToText() const {
    std::string text = _prefix;
    WriteItemsAndSuffix(text);
    return text;
}
void RichText::WriteItemsAndSuffix(std::string& text) const {
    if (_items) {
        // The tag that was added last encloses the others, so start with this tag.
        for (auto item = _items->rbegin(); item != _items->rend(); ++item) text += item->_prefix;
        for (const RichText& item : *_items) item.WriteItemsAndSuffix(text);
    }
    text += _suffix;
}

const RichText RichText::EMPTY("", ""), RichText::BOLD("<b>", "</b>"), RichText::ITALIC("<i>", "</i>"), RichText::SPACE("", " "),
    RichText::NEW_LINE("", "\n"), RichText::TAB("", "\t"), RichText::ROUND_BRACKET("(", ")"), RichText::CURLY_BRACKET("{", "}"),
    RichText::SQUARE_BRACKET("[", "]"), RichText::ANGLE_BRACKET("<", ">");
const RichText RichText::AQUA = Color("#00ffffff"), RichText::BLACK = Color("#000000ff"), RichText::BLUE = Color("#0000ffff"),
               RichText::BROWN = Color("#a52a2aff"), RichText::CYAN = Color("#00ffffff"), RichText::DARKBLUE = Color("#0000a0ff"),
               RichText::FUCHSIA = Color("#ff00ffff"), RichText::GREEN = Color("#008000ff"), RichText::GREY = Color("#808080ff"),
               RichText::LIGHTBLUE = Color("#add8e6ff"), RichText::LIME = Color("#00ff00ff"), RichText::MAGENTA = Color("#ff00ffff"),
               RichText::MAROON = Color("#800000ff"), RichText::NAVY = Color("#000080ff"), RichText::OLIVE = Color("#808000ff"),
               RichText::ORANGE = Color("#ffa500ff"), RichText::PURPLE = Color("#800080ff"), RichText::RED = Color("#ff0000ff"),
               RichText::SILVER = Color("#c0c0c0ff"), RichText::TEAL = Color("#008080ff"), RichText::WHITE = Color("#ffffffff"),
               RichText::YELLOW = Color("#ffff00ff");

static EditorSkinColorHtmlTagPreset MakePreset(std::string_view light, std::string_view dark) {
    return {RichText::Color(light), RichText::Color(dark)};
}
const EditorSkinColorHtmlTagPreset LogCP::Yellow = MakePreset("#948200", "#FFFA5C"), LogCP::Red = MakePreset("#820003", "#FF5947"),
                                   LogCP::Blue = MakePreset("#001C82", "#757AF0"), LogCP::Green = MakePreset("#057800", "#00CC05"),
                                   LogCP::Cyan = MakePreset("#008C91", "#00DBDB"), LogCP::Magenta = MakePreset("#8C0096", "#E04FE0");

std::string HT::HexCode(Engine::Color color) {
    const Engine::Rgba8 bytes = color;
    char code[10];
    std::snprintf(code, sizeof code, "#%02X%02X%02X%02X", bytes.r, bytes.g, bytes.b, bytes.a);
    return code;
}

RichText Log::I(const Engine::Object& caller, std::string_view method) { return I(caller.GetType().ShortName(), method); }
RichText Log::I(std::string_view caller, std::string_view method) {
    std::string lineStart = "[" + std::string(caller) + "] ";
    if (!method.empty()) lineStart += std::string(method) + " ";
    return RichText(std::move(lineStart));
}

}  // namespace Orvik::Core::Debugging::HtmlBuilder

namespace Orvik {

bool Debug::isDebugBuild() { return Engine::Application::IsDebugBuild(); }
bool Debug::developerConsoleVisible() { return Core::Debugging::DeveloperConsole::IsVisible(); }
void Debug::SetDeveloperConsoleVisible(bool visible) { Core::Debugging::DeveloperConsole::SetVisible(visible); }
void Debug::ClearDeveloperConsole() { Core::Debugging::DeveloperConsole::Clear(); }
void Debug::Break() { Engine::BreakIntoDebugger(); }
void Debug::DrawLine(Engine::Vec3 start, Engine::Vec3 end, Engine::Color color, float duration, bool depthTest) {
    Engine::DebugLines::Add({start, end, color, duration, depthTest});
}

std::string DebugLite::GetString(const Message& message) {
    if (message.IsNull()) return "Null";
    if (const auto* object = message.As<Engine::Object>()) {
        const std::string typeName(object->GetType().ShortName());
        return object->Name() + " (" + typeName + ")";
    }

    if (const auto* text = message.As<std::string>()) return *text;
    if (const auto* richText = message.As<Core::Debugging::HtmlBuilder::RichText>()) return *richText;

    if (const auto* flag = message.As<bool>()) return *flag ? "True" : "False";
    if (const auto* number = message.As<int>()) return Engine::Text::FormatNumber(std::int64_t{*number});
    if (const auto* number = message.As<std::int64_t>()) return Engine::Text::FormatNumber(*number);
    if (const auto* number = message.As<float>()) return Engine::Text::FormatNumber(*number);
    if (const auto* number = message.As<double>()) return Engine::Text::FormatNumber(*number);
    return "?";  // a type that cannot be converted to text
}

}  // namespace Orvik
