#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kelmar::Utils {

// A text that can be temporarily replaced by other texts. Value() returns the text with the highest priority.
class OverridableString {
public:
    struct StringPriorityPair {
        int Priority;
        std::string Value;
    };
    using Token = std::shared_ptr<const StringPriorityPair>;

    explicit OverridableString(std::string defaultValue) : _defaultValue(std::move(defaultValue)) {}
    Token BeginOverride(std::string message, int priority);
    void EndOverride(const Token& token) { std::erase(_messages, token); }
    const std::string& Value() const;
    operator const std::string&() const { return Value(); }
    class ScopedOverride {  // overrides the text as long as this object exists
    public:
        ScopedOverride(OverridableString& text, std::string_view message, int priority)
            : _text(text), _token(text.BeginOverride(std::string(message), priority)) {}
        ~ScopedOverride() { _text.EndOverride(_token); }
        ScopedOverride(const ScopedOverride&) = delete;
        ScopedOverride& operator=(const ScopedOverride&) = delete;

    private:
        OverridableString& _text;
        Token _token;
    };

private:
    std::string _defaultValue;
    std::vector<Token> _messages;
};

}  // namespace Kelmar::Utils
