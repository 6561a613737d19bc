#include "engine/core/Log.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Object.h"
#include "engine/core/Resettable.h"
#include "engine/core/ScopeExit.h"
#include "engine/core/TryOrLog.h"
#include "engine/scene/Loop.h"

namespace Engine::Log {
namespace {

struct Listener {
    int Id;
    Callback<void(const LogEntry&)> Function;
};
struct Listeners {
    std::recursive_mutex Lock;  // also locked while listeners are called; see RemoveListener()
    std::vector<Listener> List;
    int LastId = 0;
};
Listeners& AllListeners() {
    static constinit Resettable<Listeners> listeners;
    return *listeners;
}
// True while this thread calls listeners. Texts that the listeners log are not passed to listeners again.
thread_local bool IsNotifying = false;

// Returns true if the '<' at the beginning of the text belongs to a formatting tag such as "<b>" or "</color>".
bool BeginsWithFormattingTag(std::string_view text) {
    std::string_view name = text.substr(1);
    if (name.starts_with('/')) name.remove_prefix(1);
    const bool isFormatting = name.starts_with("b>") || name.starts_with("i>") || name.starts_with("color") || name.starts_with("size");
    return isFormatting && text.find('>') != text.npos;
}

// Removes formatting tags such as "<b>" and "</color>", which a terminal would show as text.
std::string RemoveFormattingTags(std::string_view text) {
    std::string result;
    while (!text.empty()) {
        // Copy everything before the next '<'.
        const std::size_t tagBegin = text.find('<');
        result += text.substr(0, tagBegin);
        if (tagBegin == text.npos) break;
        text.remove_prefix(tagBegin);

        // Skip a formatting tag. Any other '<' is ordinary text.
        if (BeginsWithFormattingTag(text)) {
            text.remove_prefix(text.find('>') + 1);
        } else {
            result += '<';
            text.remove_prefix(1);
        }
    }
    return result;
}

// Returns false for line breaks and tabs, which are harmless in a terminal.
bool IsAsciiControlCharacter(char character) {
    const auto byte = static_cast<unsigned char>(character);
    return (byte < 0x20 && byte != '\n' && byte != '\t') || byte == 0x7F;
}

// U+0080 to U+009F are control characters, too. In UTF-8, they consist of the byte C2 and a byte below A0.
bool IsTwoByteControlCharacter(char firstByte, char secondByte) {
    return static_cast<unsigned char>(firstByte) == 0xC2 && static_cast<unsigned char>(secondByte) < 0xA0;
}

// Replaces control characters, except line breaks and tabs, with spaces, because they could change the state of the terminal.
std::string ReplaceControlCharacters(std::string text) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (IsAsciiControlCharacter(text[i])) {
            text[i] = ' ';
        } else if (i + 1 < text.size() && IsTwoByteControlCharacter(text[i], text[i + 1])) {
            text[i] = ' ';
            text[i + 1] = ' ';
        }
    }
    return text;
}

bool IsRegistered(const Listeners& listeners, int id) {
    return std::ranges::find(listeners.List, id, &Listener::Id) != listeners.List.end();
}

// Does nothing if a listener has logged the entry, to avoid an endless recursion.
void NotifyListeners(const LogEntry& entry) {
    if (IsNotifying) return;
    IsNotifying = true;
    const ScopeExit resetFlag([] { IsNotifying = false; });

    Listeners& listeners = AllListeners();
    const std::lock_guard lock(listeners.Lock);                     // a recursive mutex, so listeners may add or remove listeners
    const std::vector<Listener> listenersAtStart = listeners.List;  // a copy, which stays valid if listeners add or remove listeners
    for (const Listener& listener : listenersAtStart)
        if (IsRegistered(listeners, listener.Id)) listener.Function(entry);
}

std::string_view PrefixOf(LogType type) {
    switch (type) {
        case LogType::Error:
            return "error: ";
        case LogType::Assert:
            return "assertion: ";
        case LogType::Warning:
            return "warning: ";
        case LogType::Exception:
            return "exception: ";
        case LogType::Log:
            break;
    }
    return "";
}

void Write(LogType type, std::string text, const Ref<const Object>& context) {
    std::string contextPath = context ? Loop::PathOf(*context) : std::string();

    std::string line(PrefixOf(type));
    line += ReplaceControlCharacters(RemoveFormattingTags(text));
    if (!contextPath.empty()) line += " (" + contextPath + ")";
    std::fprintf(stderr, "%s\n", line.c_str());

    NotifyListeners({.Type = type, .Message = std::move(text), .StackTrace = std::move(contextPath)});
}

}  // namespace

void Info(std::string_view text, Ref<const Object> context) { Write(LogType::Log, std::string(text), context); }
void Warning(std::string_view text, Ref<const Object> context) { Write(LogType::Warning, std::string(text), context); }
void Error(std::string_view text, Ref<const Object> context) { Write(LogType::Error, std::string(text), context); }

void Exception(const std::exception& exception, Ref<const Object> context) {
    std::string text = exception.what();
    if (const auto* error = dynamic_cast<const Engine::Error*>(&exception)) text = std::string(error->Kind()) + ": " + text;
    Write(LogType::Exception, std::move(text), context);
}

int AddListener(Callback<void(const LogEntry&)> listener) {
    Listeners& listeners = AllListeners();
    const std::lock_guard lock(listeners.Lock);
    const int id = ++listeners.LastId;
    listeners.List.push_back({id, std::move(listener)});
    return id;
}

void RemoveListener(int id) {
    Listeners& listeners = AllListeners();
    const std::lock_guard lock(listeners.Lock);
    std::erase_if(listeners.List, [&](const Listener& listener) { return listener.Id == id; });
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
