#include "engine/render/Shader.h"

#include <algorithm>
#include <cctype>
#include <deque>
#include <unordered_map>

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/BuiltInShaders.h"
#include "engine/render/Material.h"
#include "engine/render/gl/DeviceDrawing.h"

namespace Engine {

namespace {

struct Shaders {
    OrderedMap<std::string, Held<Shader>> Named;  // null for unknown names that Find() has already warned about
    std::vector<std::string> GlobalKeywords;
    int KeywordChanges = 0;
    bool HasBuiltIn = false;
};
Shaders& AllShaders() {
    static constinit ProcessState<Shaders> state;
    return *state;
}
Shaders& AllShadersWithBuiltIn() {
    Shaders& shaders = AllShaders();
    if (!std::exchange(shaders.HasBuiltIn, true)) AddBuiltInShaders();
    return shaders;
}

// Not a ProcessState, because callers store the ids in constants.
struct PropertyNames {
    std::unordered_map<std::string_view, int> Ids;
    std::deque<std::string> Names;
};
PropertyNames& AllPropertyNames() {
    static PropertyNames names;
    return names;
}

std::string_view NextWord(std::string_view& text) {
    const auto isInWord = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    const auto start = std::find_if(text.begin(), text.end(), isInWord);
    const auto end = std::find_if_not(start, text.end(), isInWord);
    const std::string_view word(start, end);
    text.remove_prefix(static_cast<std::size_t>(end - text.begin()));
    return word;
}

// Calls visit(name, isTexture) for each uniform that the source declares.
template <class Visit> void ForEachUniform(std::string_view source, Visit visit) {
    constexpr std::string_view Keyword = "uniform ";
    for (std::size_t start = source.find(Keyword); start != std::string_view::npos; start = source.find(Keyword)) {
        source.remove_prefix(start + Keyword.size());
        std::string_view declaration = source.substr(0, source.find(';'));
        const bool isTexture = NextWord(declaration).starts_with("sampler");
        while (!declaration.empty()) visit(NextWord(declaration), isTexture);
    }
}

}  // namespace

void Shader::Describe(TypeBuilder<Shader>&) {}

bool Shader::Exists(std::string_view name) {
    const Held<Shader>* found = AllShadersWithBuiltIn().Named.Find(std::string(name));
    return found && *found;
}

Ref<Shader> Shader::Find(std::string_view name) {
    Shaders& shaders = AllShadersWithBuiltIn();
    const std::string key(name);
    if (const Held<Shader>* found = shaders.Named.Find(key)) return *found;
    Log::Warning("There is no shader '" + key + "'.");
    shaders.Named[key] = {};
    return {};
}

Ref<Shader> Shader::Add(std::string name, const ShaderSource& source) {
    Held<Shader>& shader = AllShaders().Named[name];
    if (!shader) {
        shader = MakeResource<Shader>();
        shader->SetName(std::move(name));
    }
    shader->_source = source;
    shader->_programs.clear();
    shader->_properties.clear();
    for (const std::string* text : {&source.Vertex, &source.Fragment}) {
        ForEachUniform(*text, [&](std::string_view uniform, bool isTexture) {
            if (uniform.starts_with('_') && !shader->Declares(Property(uniform)))
                shader->_properties.push_back({Property(uniform), Vec4(0), isTexture});
        });
    }
    for (const auto& [name, value] : source.Defaults) {
        const int property = Property(name);
        if (!shader->Declares(property) && !name.starts_with('_'))
            shader->_properties.push_back({property, value, false});  // blend factors are properties without a uniform
        for (DeclaredProperty& declared : shader->_properties)
            if (declared.Property == property) declared.Default = value;
    }
    for (const std::string& name : source.Effects)
        for (DeclaredProperty& declared : shader->_properties) declared.IsEffect |= declared.Property == Property(name);
    return shader;
}

int Shader::Property(std::string_view name) {
    PropertyNames& properties = AllPropertyNames();
    if (const auto found = properties.Ids.find(name); found != properties.Ids.end()) return found->second;
    const int id = static_cast<int>(properties.Names.size());
    properties.Ids.emplace(properties.Names.emplace_back(name), id);
    return id;
}
std::string_view Shader::PropertyName(int property) { return AllPropertyNames().Names[static_cast<std::size_t>(property)]; }

bool Shader::HasEffects(const PropertyValues& values) const {
    for (const DeclaredProperty& declared : _properties) {
        const PropertyValues::Entry* entry = declared.IsEffect ? values.Find(declared.Property) : nullptr;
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
    Shaders& shaders = AllShaders();
    std::vector<std::string>& keywords = shaders.GlobalKeywords;
    if ((std::find(keywords.begin(), keywords.end(), keyword) != keywords.end()) == on) return;
    if (on)
        keywords.emplace_back(keyword);
    else
        std::erase(keywords, keyword);
    ++shaders.KeywordChanges;
}
int Shader::GlobalKeywordVersion() { return AllShaders().KeywordChanges; }

std::uint32_t Shader::KeywordBits(std::span<const std::string> keywords) const {
    const std::vector<std::string>& global = AllShaders().GlobalKeywords;
    std::uint32_t bits = 0;
    for (std::size_t i = 0; i < _source.Keywords.size(); ++i) {
        const std::string& declared = _source.Keywords[i];
        if (std::find(keywords.begin(), keywords.end(), declared) != keywords.end() ||
            std::find(global.begin(), global.end(), declared) != global.end())
            bits |= 1u << i;
    }
    return bits;
}

float Shader::Time() { return static_cast<float>(Time::Now()); }

void Shader::WarmUp(std::span<const ShaderVariant> variants) {
    for (const ShaderVariant& variant : variants)
        if (variant.Shader) DeviceDrawing::WarmUp(*variant.Shader, variant.Shader->KeywordBits(variant.Keywords));
}

}  // namespace Engine
