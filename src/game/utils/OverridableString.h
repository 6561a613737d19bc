#pragma once
#include <memory>
#include <string>
#include <vector>

namespace Kelmar::Utils {

// A text that others replace for a while. The highest priority wins, among equal ones the text that sorts last.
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

private:
    std::string _defaultValue;
    std::vector<Token> _messages;
};

}  // namespace Kelmar::Utils
