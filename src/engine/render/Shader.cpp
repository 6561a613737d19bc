#include "engine/render/Shader.h"

#include <algorithm>
#include <cctype>
#include <deque>
#include <unordered_map>

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Resettable.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/BuiltInShaders.h"
#include "engine/render/Material.h"
#include "engine/render/gl/DeviceDrawing.h"

namespace Engine {

namespace {

struct ShaderRegistry {
    OrderedMap<std::string, StrongRef<Shader>> ByName;  // null: the name is unknown, and Find() has already logged a warning
    std::vector<std::string> GlobalKeywords;
    int GlobalKeywordVersion = 0;
    bool HasBuiltInShaders = false;
};
ShaderRegistry& Registry() {
    static constinit Resettable<ShaderRegistry> registry;
    return *registry;
}
ShaderRegistry& RegistryWithBuiltInShaders() {
    ShaderRegistry& registry = Registry();
    if (!registry.HasBuiltInShaders) {
        registry.HasBuiltInShaders = true;
        AddBuiltInShaders();
    }
    return registry;
}

// The ids of all property names. They stay valid until the process ends, because callers keep them in constants.
struct PropertyNames {
    std::unordered_map<std::string_view, int> Ids;
    std::deque<std::string> Names;  // by id; a deque never moves these strings, to which the keys of Ids refer
};
PropertyNames& AllPropertyNames() {
    static PropertyNames names;
    return names;
}

// Removes the first word from the text and returns the word.
std::string_view ConsumeWord(std::string_view& text) {
    const auto isWordCharacter = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    const auto start = std::find_if(text.begin(), text.end(), isWordCharacter);
    const auto end = std::find_if_not(start, text.end(), isWordCharacter);
    const std::string_view word(start, end);
    text.remove_prefix(static_cast<std::size_t>(end - text.begin()));
    return word;
}

// Calls visit(name, isTexture) for the uniforms that the source declares.
template <class Visit> void ForEachUniform(std::string_view source, Visit visit) {
    constexpr std::string_view keyword = "uniform ";
    for (std::size_t start = source.find(keyword); start != std::string_view::npos; start = source.find(keyword)) {
        source.remove_prefix(start + keyword.size());
        std::string_view declaration = source.substr(0, source.find(';'));  // for example "float _Radius, _Offset"
        const std::string_view type = ConsumeWord(declaration);
        const bool isTexture = type.starts_with("sampler");
        while (!declaration.empty()) visit(ConsumeWord(declaration), isTexture);
    }
}

bool Contains(std::span<const std::string> keywords, std::string_view keyword) {
    return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}

}  // namespace

void Shader::Describe(TypeBuilder<Shader>&) {}

bool Shader::Exists(std::string_view name) {
    const StrongRef<Shader>* shader = RegistryWithBuiltInShaders().ByName.Find(std::string(name));
    return shader && *shader;
}

Ref<Shader> Shader::Find(std::string_view name) {
    ShaderRegistry& registry = RegistryWithBuiltInShaders();
    const std::string key(name);
    if (const StrongRef<Shader>* shader = registry.ByName.Find(key)) return *shader;
    Log::Warning("There is no shader '" + key + "'.");
    registry.ByName[key] = {};
    return {};
}

Ref<Shader> Shader::Add(std::string name, const ShaderSource& source) {
    StrongRef<Shader>& shader = Registry().ByName[name];
    if (!shader) {
        shader = MakeResource<Shader>();
        shader->SetName(std::move(name));
    }

    // Keep an existing shader object, so that the materials with this shader use the new source.
    shader->_source = source;
    shader->_programs.clear();
    shader->CollectProperties();
    return shader;
}

void Shader::CollectProperties() {
    // Uniforms whose names begin with an underscore are properties.
    _properties.clear();
    const auto addUniform = [&](std::string_view name, bool isTexture) {
        if (name.starts_with('_')) AddPropertyIfNew(Property(name), isTexture);
    };
    ForEachUniform(_source.Vertex, addUniform);
    ForEachUniform(_source.Fragment, addUniform);
    SetDefaultValues();

    // Mark the properties that switch on EFFECTS when they differ from their default.
    for (DeclaredProperty& declared : _properties) {
        const std::string_view name = PropertyName(declared.Property);
        declared.IsEffect = Contains(_source.Effects, name);
    }
}

void Shader::AddPropertyIfNew(int property, bool isTexture) {
    if (!Declares(property)) _properties.push_back({property, Vec4(0), isTexture});
}

void Shader::SetDefaultValues() {
    for (const auto& [name, value] : _source.Defaults) {
        const int property = Property(name);
        const bool isUniform = name.starts_with('_');
        if (!isUniform) AddPropertyIfNew(property, /*isTexture=*/false);  // the blend factors are properties, but not uniforms
        const auto declared = std::ranges::find(_properties, property, &DeclaredProperty::Property);
        if (declared != _properties.end()) declared->Default = value;
    }
}

int Shader::Property(std::string_view name) {
    PropertyNames& properties = AllPropertyNames();
    const auto existing = properties.Ids.find(name);
    if (existing != properties.Ids.end()) return existing->second;

    const int newId = static_cast<int>(properties.Names.size());
    const std::string& storedName = properties.Names.emplace_back(name);
    properties.Ids.emplace(storedName, newId);
    return newId;
}
std::string_view Shader::PropertyName(int property) { return AllPropertyNames().Names[static_cast<std::size_t>(property)]; }

bool Shader::HasEffects(const PropertyValues& values) const {
    for (const DeclaredProperty& declared : _properties) {
        if (!declared.IsEffect) continue;
        const PropertyValues::Entry* entry = values.Find(declared.Property);
        if (entry && entry->Value != declared.Default) return true;
    }
    return false;
}

const Shader::DeclaredProperty* Shader::FindProperty(int property) const {
    for (const DeclaredProperty& declared : _properties)
        if (declared.Property == property) return &declared;
    return nullptr;
}
Vec4 Shader::Default(int property) const {
    const DeclaredProperty* declared = FindProperty(property);
    return declared ? declared->Default : Vec4(0);
}

void Shader::SetGlobalKeyword(std::string_view keyword, bool on) {
    ShaderRegistry& registry = Registry();
    if (Contains(registry.GlobalKeywords, keyword) == on) return;
    if (on)
        registry.GlobalKeywords.emplace_back(keyword);
    else
        std::erase(registry.GlobalKeywords, keyword);
    ++registry.GlobalKeywordVersion;
}
int Shader::GlobalKeywordVersion() { return Registry().GlobalKeywordVersion; }

std::uint32_t Shader::KeywordBits(std::span<const std::string> keywords) const {
    std::uint32_t bits = 0;
    for (std::size_t i = 0; i < _source.Keywords.size(); ++i) {
        const std::string& keyword = _source.Keywords[i];
        const bool isEnabled = Contains(keywords, keyword) || Contains(Registry().GlobalKeywords, keyword);
        if (isEnabled) bits |= 1u << i;
    }
    return bits;
}

float Shader::Time() { return static_cast<float>(Time::Now()); }

void Shader::WarmUp(std::span<const ShaderVariant> variants) {
    for (const ShaderVariant& variant : variants)
        if (variant.Shader) DeviceDrawing::WarmUp(*variant.Shader, variant.Shader->KeywordBits(variant.Keywords));
}

}  // namespace Engine
