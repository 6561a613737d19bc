#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Object.h"

namespace Engine {

// The values that a service for remote values would send, from a content file with the extension ".jsonc". It holds a plain JSON object
// with one member for each value, not a serialised object as other content files do.
class RemoteValueTable : public Object {
public:
    static void Describe(TypeBuilder<RemoteValueTable>& type);
    static Object& Read(std::string_view path, std::string_view bytes);

    std::vector<std::pair<std::string, std::string>> Values;  // key and text
};

}  // namespace Engine
