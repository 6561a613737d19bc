#include "engine/content/AuthoredEvent.h"

#include <algorithm>

#include "engine/content/ContentWalk.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

void WriteJson(JsonWriter& writer, const AuthoredArgument& argument) {
    const Value& content = argument.Content;
    if (const auto* text = content.As<std::string>())
        writer.Text(*text);
    else if (const bool* flag = content.As<bool>())
        writer.Bool(*flag);
    else if (const int* integer = content.As<int>())
        writer.Integer(*integer);
    else if (const float* decimal = content.As<float>())
        writer.Decimal(*decimal);
    else
        writer.Null();
}

void ReadJson(JsonReader& reader, AuthoredArgument& argument) {
    const JsonToken& token = reader.Peek();
    switch (token.Kind) {
        case JsonKind::Text:
            argument.Content = std::string(token.Text);
            break;
        case JsonKind::Bool:
            argument.Content = token.Flag;
            break;
        case JsonKind::Integer:
            if (token.Integer != static_cast<int>(token.Integer)) reader.Fail("the number is too large");
            argument.Content = static_cast<int>(token.Integer);
            break;
        case JsonKind::Decimal:
            argument.Content = static_cast<float>(Text::ParseNumber(token.Text).value_or(0));
            break;
        case JsonKind::Null:
            argument.Content = {};
            break;
        default:
            reader.Fail("a number, a flag or a text is expected");
    }
    reader.Consume(token.Kind);
}

void AuthoredCall::Describe(TypeBuilder<AuthoredCall>& type) {
    type.Field<&AuthoredCall::_Target>("_Target")
        .Field<&AuthoredCall::_Operation>("_Operation")
        .Field<&AuthoredCall::_Argument>("_Argument");
}

void AuthoredCall::Run(const Value& eventArgument) const {
    if (!_Target) return;
    const Value& argument = _Argument.Content.IsNull() ? eventArgument : _Argument.Content;
    if (_Target->GetType().Call(*_Target, _Operation, argument)) return;
    if (const auto* object = Cast<SceneObject>(_Target.Get()))
        for (Component* component : std::vector<Component*>(object->Components()))
            if (component->GetType().Call(*component, _Operation, argument)) return;
    Log::Warning("'" + _Target->Name() + "' has no operation '" + _Operation + "'", Ref<const Object>(_Target.Get()));
}

static bool HasOperation(const Type& type, std::string_view name) {
    for (const NamedOperation& operation : type.Data().Operations)
        if (operation.Name == name) return true;
    return std::ranges::any_of(type.Data().Bases, [&](const BaseType& base) { return HasOperation(*base.Base, name); });
}

void CheckCalls(const Object& object, std::vector<std::string>& errors) {
    ForEachValue<AuthoredCall>(object, [&](const AuthoredCall& call) {
        bool hasOperation = !call._Target || HasOperation(call._Target->GetType(), call._Operation);
        if (const auto* target = Cast<SceneObject>(call._Target.Get()); target && !hasOperation)
            hasOperation = std::ranges::any_of(
                target->Components(), [&](const Component* component) { return HasOperation(component->GetType(), call._Operation); });
        if (!hasOperation) errors.push_back("unknown operation '" + call._Operation + "' of '" + call._Target->Name() + "'");
    });
}

}  // namespace Engine
