#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Object.h"

namespace Engine {

// What a service for remote values would send, in a content file with the ending ".jsonc": an object with one member for each value.
// These have the service's own form, not that of the content.
class RemoteValueTable : public Object {
public:
    static void Describe(TypeBuilder<RemoteValueTable>& type);
    static Object& Read(std::string_view path, std::string_view bytes);

    std::vector<std::pair<std::string, std::string>> Values;  // key and text
};

}  // namespace Engine
