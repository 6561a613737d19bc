#include "engine/render/Material.h"

#include <algorithm>
#include <charconv>

#include "engine/content/Content.h"
#include "engine/content/InvalidItemsError.h"
#include "engine/core/Resettable.h"
#include "engine/core/Text.h"
#include "engine/core/TypeBuilder.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/render/BuiltInShaders.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"

namespace Engine {

namespace {

const int MainTextureTransform = Shader::Property("_MainTex_ST");  // x, y: scale; z, w: offset

std::uint32_t NextRevision() {
    static std::uint32_t last = 0;
    return ++last;
}

// Returns whether the text is a colour such as "#F0386B" or "#F0386BFF".
bool IsColor(std::string_view text) {
    const bool hasColorLength = text.size() == 7 || text.size() == 9;
    if (!hasColorLength || text[0] != '#') return false;
    return text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string_view::npos;
}
Vec4 ParseColor(std::string_view text) {
    const auto channel = [&](std::size_t start) {
        int value = 0;
        std::from_chars(text.data() + start, text.data() + start + 2, value, 16);
        return static_cast<float>(value) / 255;
    };
    const bool hasAlpha = text.size() == 9;
    return {channel(1), channel(3), channel(5), hasAlpha ? channel(7) : 1};
}

}  // namespace

PropertyValues::Entry& PropertyValues::BeginChange(int property) {
    _revision = NextRevision();
    for (Entry& entry : _entries)
        if (entry.Property == property) return entry;
    return _entries.emplace_back(Entry{property, false, Vec4(0), {}, {}});
}

void PropertyValues::Set(int property, Vec4 value) {
    const Entry* existing = Find(property);
    const bool isVector = existing && !existing->IsTexture && existing->List.empty();
    if (isVector && existing->Value == value) return;

    Entry& entry = BeginChange(property);
    entry.IsTexture = false;
    entry.Value = value;
    entry.List.clear();
}

void PropertyValues::Set(int property, Ref<Texture> texture) {
    const Entry* existing = Find(property);
    if (existing && existing->IsTexture && existing->TextureValue == texture) return;

    Entry& entry = BeginChange(property);
    entry.IsTexture = true;
    entry.TextureValue = texture;
}

void PropertyValues::Set(int property, std::span<const Vec4> list) {
    Entry& entry = BeginChange(property);
    entry.IsTexture = false;
    entry.List.assign(list.begin(), list.end());
}

void PropertyValues::Clear() {
    _entries.clear();
    _revision = NextRevision();
}

static StrongRef<PixelTexture> MakePinkChequerboard() {
    constexpr int size = 8, squareSize = 2;
    const Color pink(1, 0, 0.8f), darkGrey(0.1f, 0.1f, 0.1f);
    StrongRef<PixelTexture> texture = PixelTexture::Make(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const bool isPink = (x / squareSize + y / squareSize) % 2 == 1;
            texture->PixelData()[static_cast<std::size_t>(y * size + x)] = isPink ? pink : darkGrey;
        }
    }
    texture->Apply();
    return texture;
}

// Returns a pink chequerboard, so that missing textures are noticed.
static Ref<Texture> MissingTexture() {
    static constinit Resettable<StrongRef<PixelTexture>> texture;
    if (!*texture) *texture = MakePinkChequerboard();
    return *texture;
}

static void ReadColorOrTexture(JsonReader& reader, PropertyDefinition& definition) {
    const std::string text = reader.ConsumeText();
    if (IsColor(text)) {
        definition.Vector = ParseColor(text);
        return;
    }
    if (!text.starts_with('@')) reader.Fail("expected a number, a list, a colour or a texture");

    const Ref<Texture> texture = Content::Load<Texture>(text.substr(1));
    definition.TextureValue = texture ? texture : MissingTexture();  // set this first, because Fail() throws an exception
    if (!texture) reader.Fail("there is no texture '" + text + "'");
}

static float ReadNumber(JsonReader& reader) {
    if (reader.Peek().Kind == JsonKind::Integer) return static_cast<float>(reader.Consume(JsonKind::Integer).Integer);
    return static_cast<float>(Text::ParseNumber(reader.Consume(JsonKind::Decimal).Text).value_or(0));
}

static void ReadVector(JsonReader& reader, Vec4& vector) {
    reader.Consume(JsonKind::ArrayBegin);
    for (int i = 0; reader.Peek().Kind != JsonKind::ArrayEnd; ++i) {
        if (i == 4) reader.Fail("a property has at most four numbers");
        vector[i] = ReadNumber(reader);
    }
    reader.Consume(JsonKind::ArrayEnd);
}

void ReadJson(JsonReader& reader, PropertyDefinition& definition) {
    definition = {};
    switch (reader.Peek().Kind) {
        case JsonKind::Text:
            ReadColorOrTexture(reader, definition);
            break;
        case JsonKind::ArrayBegin:
            ReadVector(reader, definition.Vector);
            break;
        default:  // a single number
            definition.Vector.x = ReadNumber(reader);
    }
}

void WriteJson(JsonWriter& writer, const PropertyDefinition& definition) {
    writer.ArrayBegin();
    for (int i = 0; i < 4; ++i) writer.Decimal(definition.Vector[i]);
    writer.ArrayEnd();
}

void Material::Describe(TypeBuilder<Material>& type) {
    type.Field<&Material::_Shader>("_Shader")
        .Field<&Material::_Properties>("_Properties")
        .Field<&Material::_Keywords>("_Keywords")
        .AfterFieldsLoaded<&Material::ApplyLoadedFields>();
}

void Material::ApplyLoadedFields() {
    const bool shaderExists = Engine::Shader::Exists(_Shader);
    _shader = shaderExists ? Engine::Shader::Find(_Shader) : MissingShader();
    _keywordBitsVersion = -1;  // the keyword bits have to be computed for the new shader
    ApplyLoadedProperties();

    if (!shaderExists) ReportMissingShader();
    RemoveUnknownProperties();
}

void Material::ApplyLoadedProperties() {
    for (const auto& [name, definition] : _Properties) {
        const int property = Engine::Shader::Property(name);
        if (definition.TextureValue)
            _values.Set(property, definition.TextureValue);
        else
            _values.Set(property, definition.Vector);
    }
}

void Material::ReportMissingShader() {
    const std::string missingName = _Shader;
    _Shader = _shader->Name();  // so that copies of this material do not report the missing shader again
    throw InvalidItemsError("_Shader", {{0, "there is no shader '" + missingName + "'"}});
}

void Material::RemoveUnknownProperties() {
    std::vector<InvalidItemsError::Item> errors;
    std::vector<std::string> unknownNames;
    std::size_t index = 0;
    for (const auto& [name, definition] : _Properties) {
        const bool isKnown = _shader->Declares(Engine::Shader::Property(name));
        if (!isKnown) {
            errors.push_back({index, "the shader '" + _Shader + "' has no such property"});
            unknownNames.push_back(name);
        }
        ++index;
    }
    if (errors.empty()) return;

    for (const std::string& name : unknownNames) _Properties.Remove(name);
    throw InvalidItemsError("_Properties", std::move(errors));
}

StrongRef<Material> Material::Make(Ref<Engine::Shader> shader) {
    StrongRef<Material> material = MakeResource<Material>();
    material->_shader = shader;
    return material;
}

StrongRef<Material> Material::Make(const Material& copied) {
    StrongRef<Material> material = Make(copied._shader);
    material->SetName(copied.Name());
    material->_values = copied._values;
    material->_Keywords = copied._Keywords;
    return material;
}

static Ref<Material> GetOrMake(StrongRef<Material>& material, std::string_view shaderName) {
    if (!material) material = Material::Make(Shader::Find(shaderName));
    return material;
}
Ref<Material> DefaultQuadMaterial() {
    static constinit Resettable<StrongRef<Material>> material;
    return GetOrMake(*material, "Sprites/Default");
}
Ref<Material> ScreenCopyMaterial() {
    static constinit Resettable<StrongRef<Material>> material;
    return GetOrMake(*material, "Screen/Copy");
}

bool Material::Declares(int property) const { return _shader && _shader->Declares(property); }

Vec4 Material::Vector(int property) const {
    const PropertyValues::Entry* entry = _values.Find(property);
    if (entry) return entry->Value;
    return _shader ? _shader->Default(property) : Vec4(0);
}
float Material::Float(int property) const { return Vector(property).x; }
int Material::Integer(int property) const { return static_cast<int>(Vector(property).x); }
Color Material::ColorOf(int property) const { return Vector(property); }
Ref<Texture> Material::TextureOf(int property) const {
    const PropertyValues::Entry* entry = _values.Find(property);
    return entry ? entry->TextureValue : StrongRef<Texture>();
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
    const int currentVersion = Engine::Shader::GlobalKeywordVersion();
    if (_keywordBitsVersion != currentVersion) {
        _keywordBitsVersion = currentVersion;
        _keywordBits = _shader ? _shader->KeywordBits(_Keywords) : 0;
    }
    return _keywordBits;
}

Vec2 Material::TextureScale() const {
    const PropertyValues::Entry* entry = _values.Find(MainTextureTransform);
    return entry ? Vec2(entry->Value) : Vec2(1);
}
Vec2 Material::TextureOffset() const {
    const PropertyValues::Entry* entry = _values.Find(MainTextureTransform);
    return entry ? Vec2(entry->Value.z, entry->Value.w) : Vec2(0);
}
void Material::SetTextureScale(Vec2 scale) { _values.Set(MainTextureTransform, Vec4(scale, TextureOffset())); }
void Material::SetTextureOffset(Vec2 offset) { _values.Set(MainTextureTransform, Vec4(TextureScale(), offset)); }

}  // namespace Engine
