#pragma once
#include <vector>

#include "engine/core/Error.h"

namespace Engine {

// Thrown by AfterFill work that has found items of an authored list or map at fault and has left them out: each is told with its own line.
// A field that is neither is told as a whole.
class ItemFaults : public Error {
public:
    struct Item {
        std::size_t Index;  // in the field as it was filled
        std::string Text;
    };
    ItemFaults(std::string field, std::vector<Item> items)
        : Error(field + ": " + items.front().Text), _field(std::move(field)), _items(std::move(items)) {}
    std::string_view Kind() const override { return "ItemFaults"; }
    const std::string& Field() const { return _field; }
    const std::vector<Item>& Items() const { return _items; }

private:
    std::string _field;
    std::vector<Item> _items;
};

}  // namespace Engine
