#pragma once
#include <deque>
#include <mutex>
#include <string>

#include "engine/core/Log.h"
#include "engine/scene/Component.h"

namespace Engine {
class Canvas;
class RichTextLabel;
}  // namespace Engine

namespace Orvik::Core::Debugging {

// Shows the latest log messages on top of the running game.
class DeveloperConsole : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DeveloperConsole>& type);
    static constexpr std::size_t MaxLines = 14;

    static bool IsVisible();
    static void SetVisible(bool visible);  // the console is empty when it becomes visible
    static void Clear();

protected:
    void OnWake() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void OnLogged(const Engine::LogEntry& entry);  // called on the thread that logs

    Engine::Ref<Engine::Canvas> _canvas;
    Engine::Ref<Engine::RichTextLabel> _label;
    int _listener = 0;
    std::mutex _lock;
    std::deque<std::string> _lines;
    bool _isChanged = false;
};

}  // namespace Orvik::Core::Debugging
