#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Object.h"

namespace Engine {

// Replaces the remote values that an analytics service would send. The values come from a content file with the extension ".jsonc", which
// contains a plain JSON object with one member for each value.
class RemoteValueTable : public Object {
public:
    static void Describe(TypeBuilder<RemoteValueTable>& type);
    static Object& Read(std::string_view path, std::string_view bytes);  // throws a FormatError if the file has no JSON object

    std::vector<std::pair<std::string, std::string>> Values;  // pairs of key and text
};

}  // namespace Engine
