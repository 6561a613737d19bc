#include "game/utils/OverridableString.h"

#include <algorithm>
#include <tuple>

namespace Kelmar::Utils {

OverridableString::Token OverridableString::BeginOverride(std::string message, int priority) {
    _messages.push_back(std::make_shared<StringPriorityPair>(StringPriorityPair{priority, std::move(message)}));
    return _messages.back();
}

const std::string& OverridableString::Value() const {
    const auto highest = std::ranges::max_element(
        _messages, [](const Token& a, const Token& b) { return std::tie(a->Priority, a->Value) < std::tie(b->Priority, b->Value); });
    return highest == _messages.end() ? _defaultValue : (*highest)->Value;
}

}  // namespace Kelmar::Utils
