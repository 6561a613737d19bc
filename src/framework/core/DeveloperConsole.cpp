#include "framework/core/DeveloperConsole.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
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
constexpr float Height = 560, Margin = 20;
constexpr int MaxLineLength = 80;

Ref<DeveloperConsole>& Current() {
    static constinit ProcessState<Ref<DeveloperConsole>> console;
    return *console;
}

std::string FormatLine(const LogEntry& entry) {
    static constexpr std::string_view prefixes[] = {"! ", "! ", "? ", "  ", "! "};
    std::string line = std::string(prefixes[static_cast<int>(entry.Type)]) + entry.Message.substr(0, entry.Message.find('\n'));
    std::string_view shown = Utf8Prefix(line, MaxLineLength);
    if (shown.size() == line.size()) return line;
    const std::size_t lastTag = shown.rfind('<');
    const bool isTagCutInTwo = lastTag != shown.npos && shown.find('>', lastTag) == shown.npos && line.find('>', lastTag) != line.npos;
    if (isTagCutInTwo) shown = shown.substr(0, lastTag);
    return std::string(shown) + "...</b></color>";  // closes tags that were cut off, so that they do not affect the next lines
}

SceneObject& MakeChild(SceneObject& parent, std::string_view name, float margin) {
    SceneObject& object = SceneObject::Make(std::string(name), &parent.GetTransform(), true);
    object.SetLayer(parent.Layer());
    RectTransform& rectangle = *RectTransform::From(&object.GetTransform());
    rectangle.SetAnchorMin({0, 1});
    rectangle.SetAnchorMax({1, 1});
    rectangle.SetPivot({0.5f, 1});
    rectangle.SetSizeDelta({-2 * margin, Height - 2 * margin});
    rectangle.SetAnchoredPosition({0, -margin});
    return object;
}

}  // namespace

void DeveloperConsole::Describe(TypeBuilder<DeveloperConsole>& type) { type.Base<Component>(); }

bool DeveloperConsole::IsVisible() { return static_cast<bool>(Current()); }
void DeveloperConsole::SetVisible(bool visible) {
    if (visible == IsVisible()) return;
    if (!visible) return DestroyNow(&Current()->GetSceneObject());
    SceneObject& object = SceneObject::Make("DeveloperConsole", {}, true);
    object.SetLayer(std::max(Layers::Find("UI"), 0));
    Current() = &object.Add<DeveloperConsole>();
    Scenes::KeepAcrossScenes(object);
}
void DeveloperConsole::Clear() {
    if (!IsVisible()) return;
    const std::lock_guard lock(Current()->_lock);
    Current()->_lines.clear();
    Current()->_isChanged = true;
}

void DeveloperConsole::OnWake() {
    SceneObject& object = GetSceneObject();
    _canvas = &object.Add<Canvas>();
    _canvas->SetMode(Canvas::RenderMode::Overlay);
    _canvas->SetSortingLayer(FrontSortingLayer);
    Image& background = MakeChild(object, "Background", 0).Add<Image>();
    background.SetColor({0, 0, 0, 0.7f});
    background.SetRaycastTarget(false);
    _label = &MakeChild(object, "Lines", Margin).Add<RichTextLabel>();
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
    if (const Ref<Camera> camera = SceneObjectExtensions::FrontmostCamera(); camera != _canvas->WorldCamera())
        _canvas->SetWorldCamera(camera);
    std::string text;
    {
        const std::lock_guard lock(_lock);
        if (!std::exchange(_isChanged, false)) return;
        for (const std::string& line : _lines) text += line + "\n";
    }
    _label->SetText(text);
}

}  // namespace Orvik::Core::Debugging
