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
std::string WithoutTags(std::string_view text) {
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

// Replaces control characters with spaces, except for line breaks and tabs. Control characters could change the state of the terminal.
std::string WithoutControlCharacters(std::string text) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        const bool isAsciiControl = (byte < 0x20 && byte != '\n' && byte != '\t') || byte == 0x7F;
        if (isAsciiControl) text[i] = ' ';

        // U+0080 to U+009F are control characters, too. In UTF-8, they begin with the byte C2.
        const bool isTwoByteControl = byte == 0xC2 && i + 1 < text.size() && static_cast<unsigned char>(text[i + 1]) < 0xA0;
        if (isTwoByteControl) {
            text[i] = ' ';
            text[i + 1] = ' ';
        }
    }
    return text;
}

// Does nothing if a listener has logged the entry, to avoid an endless recursion.
void NotifyListeners(const LogEntry& entry) {
    if (IsNotifying) return;
    IsNotifying = true;
    struct ResetOnReturn {
        ~ResetOnReturn() { IsNotifying = false; }
    } reset;

    Listeners& listeners = AllListeners();
    const std::lock_guard lock(listeners.Lock);
    const std::vector<Listener> listenersAtStart = listeners.List;  // a copy, which stays valid if listeners add or remove listeners
    for (const Listener& listener : listenersAtStart) {
        const bool isRemoved = std::ranges::find(listeners.List, listener.Id, &Listener::Id) == listeners.List.end();
        if (!isRemoved) listener.Function(entry);
    }
}

void Write(LogType type, std::string text, const Ref<const Object>& context) {
    static constexpr const char* prefixes[] = {"error: ", "assertion: ", "warning: ", "", "exception: "};  // indexed by LogType
    std::string contextPath = context ? Loop::PathOf(*context) : std::string();
    const LogEntry entry{type, std::move(text), std::move(contextPath)};

    std::string line = prefixes[static_cast<int>(type)] + WithoutControlCharacters(WithoutTags(entry.Message));
    if (!entry.StackTrace.empty()) line += " (" + entry.StackTrace + ")";
    std::fprintf(stderr, "%s\n", line.c_str());

    NotifyListeners(entry);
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
