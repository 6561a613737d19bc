#include "game/utils/OverridableString.h"

#include <algorithm>
#include <tuple>

namespace Kelmar::Utils {

OverridableString::Token OverridableString::BeginOverride(std::string message, int priority) {
    _messages.push_back(std::make_shared<StringPriorityPair>(StringPriorityPair{priority, std::move(message)}));
    return _messages.back();
}

const std::string& OverridableString::Value() const {
    if (_messages.empty()) return _defaultValue;
    const auto hasLowerPriority = [](const Token& a, const Token& b) {
        return std::tie(a->Priority, a->Value) < std::tie(b->Priority, b->Value);
    };
    const Token& highest = *std::ranges::max_element(_messages, hasLowerPriority);
    return highest->Value;
}

}  // namespace Kelmar::Utils
