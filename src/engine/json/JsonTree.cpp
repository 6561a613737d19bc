#include "engine/json/JsonTree.h"

#include <charconv>

#include "engine/json/JsonWriter.h"

namespace Engine {

namespace {

void Write(JsonWriter& writer, const JsonToken& token) {
    switch (token.Kind) {
        case JsonKind::ObjectBegin:
            return writer.ObjectBegin();
        case JsonKind::ObjectEnd:
            return writer.ObjectEnd();
        case JsonKind::ArrayBegin:
            return writer.ArrayBegin();
        case JsonKind::ArrayEnd:
            return writer.ArrayEnd();
        case JsonKind::Key:
            return writer.Key(token.Text);
        case JsonKind::Text:
            return writer.Text(token.Text);
        case JsonKind::Integer:
            return writer.Integer(token.Integer);
        case JsonKind::Decimal:
            return writer.Raw(token.Text);
        case JsonKind::Bool:
            return writer.Bool(token.Flag);
        case JsonKind::Null:
        case JsonKind::SyntaxError:
            return writer.Null();
    }
}

// Removes an index such as "[12]" from the beginning of the path. Returns nullopt if the path begins otherwise.
std::optional<std::size_t> TakeIndex(std::string_view& path) {
    const char* end = path.data() + path.size();
    std::size_t index = 0;
    const auto [digitsEnd, error] = std::from_chars(path.data() + 1, end, index);
    if (error != std::errc() || digitsEnd == end || *digitsEnd != ']') return {};
    path.remove_prefix(digitsEnd + 1 - path.data());
    return index;
}

}  // namespace

std::optional<JsonTree> JsonTree::Parse(std::string_view text) {
    auto tokens = std::make_shared<const JsonTokens>(ScanJson(text));
    if (tokens->back().Kind == JsonKind::SyntaxError) return {};
    return JsonTree(std::move(tokens), 0);
}

std::optional<JsonTree> JsonTree::ParseObject(std::string_view text) {
    std::optional<JsonTree> tree = Parse(text);
    if (tree && tree->Kind() != JsonKind::ObjectBegin) tree.reset();
    return tree;
}

std::optional<JsonTree> JsonTree::Select(std::string_view path) const {
    std::optional<JsonTree> found = *this;
    for (bool isFirst = true; found && !path.empty(); isFirst = false) {
        const std::vector<JsonTree> children = found->Children();
        const JsonKind kind = found->Kind();
        found.reset();
        if (path[0] == '[') {
            const auto index = TakeIndex(path);
            if (index && kind == JsonKind::ArrayBegin && *index < children.size()) found = children[*index];
        } else {
            if (!isFirst && path[0] != '.') return {};
            if (!isFirst) path.remove_prefix(1);
            const std::string_view name = path.substr(0, path.find_first_of(".["));
            path.remove_prefix(name.size());
            if (kind != JsonKind::ObjectBegin) return {};
            for (const JsonTree& child : children)
                if (child.Name() == name) found = child;  // if a key occurs twice, the last one counts
        }
    }
    return found;
}

std::vector<JsonTree> JsonTree::Children() const {
    std::vector<JsonTree> children;
    for (const JsonMember& member : MembersOf(Value())) children.push_back(JsonTree(_tokens, member.Value.Index));
    for (const JsonValue& item : ItemsOf(Value())) children.push_back(JsonTree(_tokens, item.Index));
    return children;
}

std::string_view JsonTree::Name() const {
    const bool isMember = _index > 0 && (*_tokens)[_index - 1].Kind == JsonKind::Key;
    return isMember ? (*_tokens)[_index - 1].Text : std::string_view();
}

std::string JsonTree::Text() const {
    if (Kind() == JsonKind::Text) return std::string(Token().Text);
    std::string text;
    JsonWriter writer(text, true);
    for (std::size_t index = _index, end = Value().IndexAfter(); index < end; ++index) Write(writer, (*_tokens)[index]);
    return text;
}

}  // namespace Engine
