#include "engine/platform/RemoteValueTable.h"

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/json/JsonTree.h"

namespace Engine {

void RemoteValueTable::Describe(TypeBuilder<RemoteValueTable>&) {}
Object& RemoteValueTable::Read(std::string_view, std::string_view bytes) {
    const std::optional<JsonTree> root = JsonTree::ParseObject(bytes);
    if (!root) throw FormatError("an object with a member for each value is expected");
    auto& table = Objects::Make<RemoteValueTable>();
    for (const JsonTree& member : root->Children()) table.Values.emplace_back(member.Name(), member.Text());
    return table;
}

}  // namespace Engine
