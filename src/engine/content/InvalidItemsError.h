#pragma once
#include <vector>

#include "engine/core/Error.h"

namespace Engine {

// Thrown by AfterFill functions that have removed invalid items from an authored list or map. Each item is reported with its own line.
// An invalid field that is neither a list nor a map is reported as a whole.
class InvalidItemsError : public Error {
public:
    struct Item {
        std::size_t Index;  // in the list or map before the invalid items were removed
        std::string Text;
    };
    InvalidItemsError(std::string field, std::vector<Item> items)
        : Error(field + ": " + items.front().Text), _field(std::move(field)), _items(std::move(items)) {}
    std::string_view Kind() const override { return "ItemFaults"; }
    const std::string& Field() const { return _field; }
    const std::vector<Item>& Items() const { return _items; }

private:
    std::string _field;
    std::vector<Item> _items;
};

}  // namespace Engine
