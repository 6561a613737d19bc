#include "engine/json/JsonTree.h"

#include <algorithm>
#include <charconv>

#include "engine/json/JsonWriter.h"

namespace Engine {

namespace {

void WriteToken(JsonWriter& writer, const JsonToken& token) {
    switch (token.Kind) {
        case JsonKind::ObjectBegin:
            writer.ObjectBegin();
            break;
        case JsonKind::ObjectEnd:
            writer.ObjectEnd();
            break;
        case JsonKind::ArrayBegin:
            writer.ArrayBegin();
            break;
        case JsonKind::ArrayEnd:
            writer.ArrayEnd();
            break;
        case JsonKind::Key:
            writer.Key(token.Text);
            break;
        case JsonKind::Text:
            writer.Text(token.Text);
            break;
        case JsonKind::Integer:
            writer.Integer(token.Integer);
            break;
        case JsonKind::Decimal:
            writer.Raw(token.Text);
            break;
        case JsonKind::Bool:
            writer.Bool(token.Bool);
            break;
        case JsonKind::Null:
        case JsonKind::SyntaxError:
            writer.Null();
            break;
    }
}

// Removes an index such as "[12]" from the beginning of the path. Returns nullopt if the path does not begin with a valid index.
std::optional<std::size_t> ConsumeIndex(std::string_view& path) {
    const char* end = path.data() + path.size();
    std::size_t index = 0;
    const auto [digitsEnd, error] = std::from_chars(path.data() + 1, end, index);
    if (error != std::errc() || digitsEnd == end || *digitsEnd != ']') return {};
    path.remove_prefix(digitsEnd + 1 - path.data());
    return index;
}

// Removes a key from the beginning of the path and returns it. The key ends before the next '.' or '['.
std::string_view ConsumeKey(std::string_view& path) {
    const std::string_view key = path.substr(0, path.find_first_of(".["));
    path.remove_prefix(key.size());
    return key;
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
    if (path.empty()) return *this;

    // Only a key at the beginning of the path has no dot before it.
    std::optional<JsonTree> selected = *this;
    const bool beginsWithKey = path[0] != '[';
    if (beginsWithKey) {
        const std::string_view key = ConsumeKey(path);
        selected = SelectMember(key);
    }

    // Each round removes ".key" or "[index]" from the beginning of the path, and selects this child.
    while (selected && !path.empty()) {
        if (path[0] == '[') {
            const std::optional<std::size_t> index = ConsumeIndex(path);
            selected = selected->SelectItem(index);
        } else if (path[0] == '.') {
            path.remove_prefix(1);
            const std::string_view key = ConsumeKey(path);
            selected = selected->SelectMember(key);
        } else {
            return {};
        }
    }
    return selected;
}

std::optional<JsonTree> JsonTree::SelectItem(std::optional<std::size_t> index) const {
    if (!index || Kind() != JsonKind::ArrayBegin) return {};
    const std::vector<JsonTree> items = Children();
    if (*index >= items.size()) return {};
    return items[*index];
}

std::optional<JsonTree> JsonTree::SelectMember(std::string_view key) const {
    if (Kind() != JsonKind::ObjectBegin) return {};

    // If the object contains the key more than once, the last value counts.
    const std::vector<JsonTree> members = Children();
    const auto member = std::find_if(members.rbegin(), members.rend(), [&](const JsonTree& child) { return child.Name() == key; });
    if (member == members.rend()) return {};
    return *member;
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
    constexpr bool isIndented = true;
    JsonWriter writer(text, isIndented);
    const std::size_t end = Value().IndexAfter();
    for (std::size_t index = _index; index < end; ++index) WriteToken(writer, (*_tokens)[index]);
    return text;
}

}  // namespace Engine
