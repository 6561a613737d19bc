#pragma once
#include <vector>

#include "engine/core/Error.h"

namespace Engine {

// Thrown by AfterFieldsLoaded functions (see TypeBuilder) that have found invalid items in a list or map, or an invalid value in another
// field. ContentReader reports each of these items.
class InvalidItemsError : public Error {
public:
    struct Item {
        std::size_t Index;  // position in the list or map before the AfterFieldsLoaded function has removed items; 0 for other fields
        std::string Text;
    };
    InvalidItemsError(std::string field, std::vector<Item> items)
        : Error(field + ": " + items.front().Text), _field(std::move(field)), _items(std::move(items)) {}
    std::string_view Kind() const override { return "InvalidItemsError"; }
    const std::string& Field() const { return _field; }
    const std::vector<Item>& Items() const { return _items; }

private:
    std::string _field;
    std::vector<Item> _items;
};

}  // namespace Engine
