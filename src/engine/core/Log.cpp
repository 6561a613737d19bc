#include "engine/core/Log.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Object.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TryOrLog.h"
#include "engine/scene/Loop.h"

namespace Engine::Log {
namespace {

struct Listeners {
    std::recursive_mutex Lock;  // also locked during the calls, so that RemoveListener() waits for them
    std::vector<std::pair<int, Callback<void(const LogEntry&)>>> List;
    int LastId = 0;
};
Listeners& AllListeners() {
    static constinit ProcessState<Listeners> listeners;
    return *listeners;
}
thread_local bool IsNotifying = false;  // while set, texts only go to standard error, so that a listener can log without being called again

// Removes the tags for bold, italic, colours and sizes, which a terminal would show as text.
std::string WithoutTags(std::string_view text) {
    std::string bare;
    while (!text.empty()) {
        const std::size_t open = text.find('<');
        bare += text.substr(0, open);
        if (open == text.npos) break;
        text.remove_prefix(open);
        std::string_view tag = text.substr(1);
        if (tag.starts_with('/')) tag.remove_prefix(1);
        const bool isTag = tag.starts_with("b>") || tag.starts_with("i>") || tag.starts_with("color") || tag.starts_with("size");
        const std::size_t close = text.find('>');
        if (isTag && close != text.npos) {
            text.remove_prefix(close + 1);
        } else {
            bare += '<';
            text.remove_prefix(1);
        }
    }
    return bare;
}

// Texts from saves and servers may contain control characters, which could change the state of the terminal.
std::string WithoutControlCharacters(std::string text) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto letter = static_cast<unsigned char>(text[i]);
        const bool isTwoByteControl = letter == 0xC2 && i + 1 < text.size() && static_cast<unsigned char>(text[i + 1]) < 0xA0;
        const bool isControl = (letter < 0x20 && letter != '\n' && letter != '\t') || letter == 0x7F;
        if (isTwoByteControl || isControl) text[i] = ' ';
        if (isTwoByteControl) text[++i] = ' ';
    }
    return text;
}

void Write(LogType type, std::string text, const Ref<const Object>& context) {
    static constexpr const char* prefixes[] = {"error: ", "assertion: ", "warning: ", "", "exception: "};
    const LogEntry entry{type, std::move(text), context ? Loop::PathOf(*context) : std::string()};
    std::fprintf(stderr, "%s%s%s%s%s\n", prefixes[static_cast<int>(type)], WithoutControlCharacters(WithoutTags(entry.Message)).c_str(),
                 entry.StackTrace.empty() ? "" : " (", entry.StackTrace.c_str(), entry.StackTrace.empty() ? "" : ")");
    if (IsNotifying) return;
    IsNotifying = true;
    struct Reset {
        ~Reset() { IsNotifying = false; }
    } reset;
    Listeners& listeners = AllListeners();
    const std::lock_guard lock(listeners.Lock);
    const auto called = listeners.List;
    for (const auto& [id, listener] : called)  // a listener may remove others, which are then not called
        if (std::ranges::find(listeners.List, id, [](const auto& existing) { return existing.first; }) != listeners.List.end())
            listener(entry);
}

}  // namespace

void Info(std::string_view text, Ref<const Object> context) { Write(LogType::Log, std::string(text), context); }
void Warning(std::string_view text, Ref<const Object> context) { Write(LogType::Warning, std::string(text), context); }
void Error(std::string_view text, Ref<const Object> context) { Write(LogType::Error, std::string(text), context); }

void Exception(const std::exception& exception, Ref<const Object> context) {
    const auto* typed = dynamic_cast<const Engine::Error*>(&exception);
    std::string text = typed ? std::string(typed->Kind()) + ": " + exception.what() : std::string(exception.what());
    Write(LogType::Exception, std::move(text), context);
}

int AddListener(Callback<void(const LogEntry&)> listener) {
    Listeners& listeners = AllListeners();
    const std::lock_guard lock(listeners.Lock);
    listeners.List.emplace_back(++listeners.LastId, std::move(listener));
    return listeners.LastId;
}

void RemoveListener(int listener) {
    Listeners& listeners = AllListeners();
    const std::lock_guard lock(listeners.Lock);
    std::erase_if(listeners.List, [&](const auto& existing) { return existing.first == listener; });
}

}  // namespace Engine::Log

void Engine::LogCaughtError(const Ref<const Object>& context) {
    try {
        throw;
    } catch (const std::exception& error) {
        Log::Exception(error, context);
    } catch (...) {
        Log::Error("a call has thrown something that is not a std::exception", context);
    }
}
