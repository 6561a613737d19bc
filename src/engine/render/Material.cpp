#include "engine/render/Material.h"

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/content/InvalidItemsError.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Text.h"
#include "engine/core/TypeBuilder.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/render/BuiltInShaders.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"

namespace Engine {

namespace {

const int MainTextureScale = Shader::Property("_MainTex_ST");  // x, y: scale; z, w: offset

std::uint32_t NextRevision() {
    static std::uint32_t last = 0;
    return ++last;
}

// Reads two hexadecimal digits as 0 to 1.
float ColorChannel(std::string_view text, std::size_t start) {
    int value = 0;
    for (const char digit : text.substr(start, 2)) value = value * 16 + (digit <= '9' ? digit - '0' : (digit | 32) - 'a' + 10);
    return static_cast<float>(value) / 255;
}
bool IsColor(std::string_view text) {
    return (text.size() == 7 || text.size() == 9) && text[0] == '#' &&
           text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string_view::npos;
}

}  // namespace

PropertyValues::Entry& PropertyValues::EntryToChange(int property) {
    _revision = NextRevision();
    for (Entry& entry : _entries)
        if (entry.Property == property) return entry;
    return _entries.emplace_back(Entry{property, false, Vec4(0), {}, {}});
}

void PropertyValues::Set(int property, Vec4 value) {
    if (const Entry* entry = Find(property); entry && !entry->IsTexture && entry->List.empty() && entry->Value == value) return;
    Entry& entry = EntryToChange(property);
    entry.IsTexture = false;
    entry.Value = value;
    entry.List.clear();
}

void PropertyValues::Set(int property, Ref<Texture> picture) {
    if (const Entry* entry = Find(property); entry && entry->IsTexture && entry->TextureValue == picture) return;
    Entry& entry = EntryToChange(property);
    entry.IsTexture = true;
    entry.TextureValue = picture;
}

void PropertyValues::Set(int property, std::span<const Vec4> list) {
    Entry& entry = EntryToChange(property);
    entry.IsTexture = false;
    entry.List.assign(list.begin(), list.end());
}

void PropertyValues::Clear() {
    _entries.clear();
    _revision = NextRevision();
}

// A pink chequerboard, so that a missing texture is noticed.
static Ref<Texture> MissingTexture() {
    static constinit ProcessState<Held<PixelTexture>> state;
    Held<PixelTexture>& texture = *state;
    if (texture) return texture;
    constexpr int size = 8;
    texture = PixelTexture::Make(size, size);
    for (int i = 0; i < size * size; ++i) {
        const bool isPink = (i / 2 + i / (2 * size)) % 2 == 1;  // squares of 2 by 2 pixels
        texture->PixelData()[static_cast<std::size_t>(i)] = isPink ? Color(1, 0, 0.8f) : Color(0.1f, 0.1f, 0.1f);
    }
    texture->Apply();
    return texture;
}

static void ReadColorOrTexture(JsonReader& reader, AuthoredValue& value) {
    const std::string text = reader.ConsumeText();
    if (IsColor(text)) {
        value.Value = {ColorChannel(text, 1), ColorChannel(text, 3), ColorChannel(text, 5), text.size() == 9 ? ColorChannel(text, 7) : 1};
        return;
    }
    if (!text.starts_with('@')) reader.Fail("expected a number, a list, a colour or a texture");
    value.TextureValue = Content::Load<Texture>(text.substr(1));
    if (value.TextureValue) return;
    value.TextureValue = MissingTexture();
    reader.Fail("there is no texture '" + text + "'");
}

static float ReadNumber(JsonReader& reader) {
    if (reader.Peek().Kind == JsonKind::Integer) return static_cast<float>(reader.Consume(JsonKind::Integer).Integer);
    return static_cast<float>(Text::ParseNumber(reader.Consume(JsonKind::Decimal).Text).value_or(0));
}

void ReadJson(JsonReader& reader, AuthoredValue& value) {
    const JsonKind kind = reader.Peek().Kind;
    value = {};
    if (kind == JsonKind::Text) return ReadColorOrTexture(reader, value);
    if (kind != JsonKind::ArrayBegin) {
        value.Value.x = ReadNumber(reader);
        return;
    }
    reader.Consume(JsonKind::ArrayBegin);
    for (int i = 0; reader.Peek().Kind != JsonKind::ArrayEnd; ++i) {
        if (i == 4) reader.Fail("a property has at most four numbers");
        value.Value[i] = ReadNumber(reader);
    }
    reader.Consume(JsonKind::ArrayEnd);
}

void WriteJson(JsonWriter& writer, const AuthoredValue& value) {
    writer.ArrayBegin();
    for (int i = 0; i < 4; ++i) writer.Decimal(value.Value[i]);
    writer.ArrayEnd();
}

void Material::Describe(TypeBuilder<Material>& type) {
    type.Field<&Material::_Shader>("_Shader")
        .Field<&Material::_Properties>("_Properties")
        .Field<&Material::_Keywords>("_Keywords")
        .AfterFill<&Material::ApplyContentValues>();
}

void Material::ApplyContentValues() {
    const bool exists = Engine::Shader::Exists(_Shader);
    _shader = exists ? Engine::Shader::Find(_Shader) : MissingShader();
    std::vector<InvalidItemsError::Item> errors;
    std::size_t index = 0;
    for (const auto& [name, value] : _Properties) {
        const int property = Engine::Shader::Property(name);
        if (exists && !_shader->Declares(property)) errors.push_back({index, "the shader '" + _Shader + "' has no such property"});
        ++index;
        if (value.TextureValue)
            _values.Set(property, value.TextureValue);
        else
            _values.Set(property, value.Value);
    }
    _keywordBitsVersion = -1;
    // Unknown properties are removed, or copies of this material would report them again.
    for (auto error = errors.rbegin(); error != errors.rend(); ++error)
        _Properties.Remove(std::string((_Properties.begin() + static_cast<std::ptrdiff_t>(error->Index))->Key));
    if (!exists) {
        const std::string missing = std::exchange(_Shader, _shader->Name());
        throw InvalidItemsError("_Shader", {{0, "there is no shader '" + missing + "'"}});
    }
    if (!errors.empty()) throw InvalidItemsError("_Properties", std::move(errors));
}

Held<Material> Material::Make(Ref<Engine::Shader> shader) {
    Held<Material> material = MakeResource<Material>();
    material->_shader = shader;
    return material;
}

Held<Material> Material::Make(const Material& copied) {
    Held<Material> material = Make(copied._shader);
    material->SetName(copied.Name());
    material->_values = copied._values;
    material->_Keywords = copied._Keywords;
    return material;
}

static Ref<Material> MakeOnce(Held<Material>& material, std::string_view shader) {
    if (!material) material = Material::Make(Shader::Find(shader));
    return material;
}
Ref<Material> DefaultQuadMaterial() {
    static constinit ProcessState<Held<Material>> material;
    return MakeOnce(*material, "Sprites/Default");
}
Ref<Material> ScreenCopyMaterial() {
    static constinit ProcessState<Held<Material>> material;
    return MakeOnce(*material, "Screen/Copy");
}

bool Material::Declares(int property) const { return _shader && _shader->Declares(property); }

Vec4 Material::Vector(int property) const {
    if (const PropertyValues::Entry* entry = _values.Find(property)) return entry->Value;
    return _shader ? _shader->Default(property) : Vec4(0);
}
float Material::Float(int property) const { return Vector(property).x; }
int Material::Integer(int property) const { return static_cast<int>(Vector(property).x); }
Color Material::ColorOf(int property) const { return Vector(property); }
Ref<Texture> Material::TextureOf(int property) const {
    const PropertyValues::Entry* entry = _values.Find(property);
    return entry ? entry->TextureValue : Held<Texture>();
}

void Material::Set(int property, float value) { _values.Set(property, Vec4(value, 0, 0, 0)); }
void Material::Set(int property, int value) { Set(property, static_cast<float>(value)); }
void Material::Set(int property, Color value) { _values.Set(property, Vec4(value)); }
void Material::Set(int property, Vec4 value) { _values.Set(property, value); }
void Material::Set(int property, Ref<Texture> value) { _values.Set(property, value); }

bool Material::HasKeyword(std::string_view keyword) const {
    return std::find(_Keywords.begin(), _Keywords.end(), keyword) != _Keywords.end();
}

void Material::SetKeyword(std::string_view keyword, bool on) {
    if (HasKeyword(keyword) == on) return;
    if (on)
        _Keywords.emplace_back(keyword);
    else
        std::erase(_Keywords, keyword);
    _keywordBitsVersion = -1;
}

std::uint32_t Material::KeywordBits() const {
    if (_keywordBitsVersion != Engine::Shader::GlobalKeywordVersion()) {
        _keywordBitsVersion = Engine::Shader::GlobalKeywordVersion();
        _keywordBits = _shader ? _shader->KeywordBits(_Keywords) : 0;
    }
    return _keywordBits;
}

Vec2 Material::TextureScale() const {
    const PropertyValues::Entry* entry = _values.Find(MainTextureScale);
    return entry ? Vec2(entry->Value) : Vec2(1);
}
Vec2 Material::TextureOffset() const {
    const PropertyValues::Entry* entry = _values.Find(MainTextureScale);
    return entry ? Vec2(entry->Value.z, entry->Value.w) : Vec2(0);
}
void Material::SetTextureScale(Vec2 scale) { _values.Set(MainTextureScale, Vec4(scale, TextureOffset())); }
void Material::SetTextureOffset(Vec2 offset) { _values.Set(MainTextureScale, Vec4(TextureScale(), offset)); }

}  // namespace Engine
