#include "framework/core/DeveloperConsole.h"

#include <algorithm>

#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/core/Utf8.h"
#include "engine/physics/Layers.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/core/RectExtensions.h"
#include "framework/core/SceneExtensions.h"

using namespace Engine;
using namespace Orvik::Core::ExtensionMethods;

namespace Orvik::Core::Debugging {
namespace {

constexpr int FrontSortingLayer = 2000;
constexpr float ConsoleHeight = 560, TextMargin = 20;
constexpr int MaxLineLength = 80;
constexpr bool WithRectTransform = true;

Ref<DeveloperConsole>& CurrentConsole() {
    static constinit Resettable<Ref<DeveloperConsole>> console;
    return *console;
}

std::string_view RemoveIncompleteTag(std::string_view shortened, std::string_view line) {
    // Remove the last tag if its end has been cut off: after the last "<", only the original line has a ">".
    const std::size_t lastTag = shortened.rfind('<');
    const bool isTagOpen = lastTag != shortened.npos && shortened.find('>', lastTag) == shortened.npos;
    const bool wasTagCut = isTagOpen && line.find('>', lastTag) != line.npos;
    return wasTagCut ? shortened.substr(0, lastTag) : shortened;
}

std::string PrefixOf(LogType type) {
    switch (type) {
        case LogType::Log:
            return "  ";
        case LogType::Warning:
            return "? ";
        case LogType::Error:
        case LogType::Assert:
        case LogType::Exception:
            return "! ";
    }
    return {};
}

// Returns the first line of the message with a prefix for its type. A long line is shortened.
std::string FormatLine(const LogEntry& entry) {
    std::string line = PrefixOf(entry.Type) + entry.Message.substr(0, entry.Message.find('\n'));

    const std::string_view beginning = Utf8Prefix(line, MaxLineLength);
    const bool isShortLine = beginning.size() == line.size();
    if (isShortLine) return line;

    const std::string_view shortened = RemoveIncompleteTag(beginning, line);

    // The closing tags may have been cut off. Without closing tags, bold text and colours would continue in the next lines.
    return std::string(shortened) + "...</b></color>";
}

// Creates a child object that covers the console, except for a margin. The console is at the top of the screen.
SceneObject& MakePanel(SceneObject& parent, std::string_view name, float margin) {
    SceneObject& object = SceneObject::Make(std::string(name), &parent.GetTransform(), WithRectTransform);
    object.SetLayer(parent.Layer());

    // Attach the rectangle to the upper edge of the parent and stretch it to the parent's width.
    RectTransform& rectangle = *RectTransform::From(&object.GetTransform());
    rectangle.SetAnchorMin({0, 1});
    rectangle.SetAnchorMax({1, 1});
    rectangle.SetPivot({0.5f, 1});
    rectangle.SetSizeDelta({-2 * margin, ConsoleHeight - 2 * margin});
    rectangle.SetAnchoredPosition({0, -margin});
    return object;
}

void CreateConsole() {
    SceneObject& object = SceneObject::Make("DeveloperConsole", {}, WithRectTransform);
    object.SetLayer(std::max(Layers::Find("UI"), 0));
    CurrentConsole() = &object.Add<DeveloperConsole>();
    Scenes::KeepAcrossScenes(object);
}

}  // namespace

void DeveloperConsole::Describe(TypeBuilder<DeveloperConsole>& type) { type.Base<Component>(); }

bool DeveloperConsole::IsVisible() { return static_cast<bool>(CurrentConsole()); }
void DeveloperConsole::SetVisible(bool visible) {
    if (visible == IsVisible()) return;
    if (visible)
        CreateConsole();
    else
        DestroyNow(&CurrentConsole()->GetSceneObject());
}
void DeveloperConsole::Clear() {
    if (!IsVisible()) return;
    const std::lock_guard lock(CurrentConsole()->_lock);
    CurrentConsole()->_lines.clear();
    CurrentConsole()->_isChanged = true;
}

void DeveloperConsole::OnWake() {
    // Draw the console in front of the game.
    SceneObject& object = GetSceneObject();
    _canvas = &object.Add<Canvas>();
    _canvas->SetMode(Canvas::RenderMode::Overlay);
    _canvas->SetSortingLayer(FrontSortingLayer);

    // Darken the game behind the text. Taps still reach the game.
    Image& background = MakePanel(object, "Background", 0).Add<Image>();
    background.SetColor({0, 0, 0, 0.7f});
    background.SetRaycastTarget(false);

    _label = &MakePanel(object, "Lines", TextMargin).Add<RichTextLabel>();
    _label->SetFontSize(24);
    _label->SetAlignX(AlignX::Left);
    _label->SetAlignY(AlignY::Bottom);

    _listener = Log::AddListener({this, &DeveloperConsole::OnLogged});
}
void DeveloperConsole::OnDestroy() { Log::RemoveListener(_listener); }

void DeveloperConsole::OnLogged(const LogEntry& entry) {
    const std::lock_guard lock(_lock);
    _lines.push_back(FormatLine(entry));
    if (_lines.size() > MaxLines) _lines.pop_front();
    _isChanged = true;
}

void DeveloperConsole::OnFrame() {
    // The camera may have changed with the scene.
    const Ref<Camera> camera = SceneObjectExtensions::FrontmostCamera();
    if (camera != _canvas->WorldCamera()) _canvas->SetWorldCamera(camera);

    // Update the text if lines have been added or removed. The lock is needed because other threads may log at the same time.
    std::string text;
    {
        const std::lock_guard lock(_lock);
        if (!std::exchange(_isChanged, false)) return;
        for (const std::string& line : _lines) text += line + "\n";
    }
    _label->SetText(text);
}

}  // namespace Orvik::Core::Debugging
