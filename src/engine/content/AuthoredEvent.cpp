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
    const Value& value = argument.Content;
    if (const auto* text = value.As<std::string>())
        writer.Text(*text);
    else if (const bool* flag = value.As<bool>())
        writer.Bool(*flag);
    else if (const int* integer = value.As<int>())
        writer.Integer(*integer);
    else if (const float* decimal = value.As<float>())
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
            argument.Content = token.Bool;
            break;
        case JsonKind::Integer: {
            const int integer = static_cast<int>(token.Integer);
            if (integer != token.Integer) reader.Fail("the number is too large");
            argument.Content = integer;
            break;
        }
        case JsonKind::Decimal:
            argument.Content = static_cast<float>(Text::ParseNumber(token.Text).value_or(0));
            break;
        case JsonKind::Null:
            argument.Content = {};
            break;
        default:
            reader.Fail("a number, true, false or a text is expected");
    }
    reader.Consume(token.Kind);
}

void AuthoredCall::Describe(TypeBuilder<AuthoredCall>& type) {
    type.Field<&AuthoredCall::_Target>("_Target")
        .Field<&AuthoredCall::_Operation>("_Operation")
        .Field<&AuthoredCall::_Argument>("_Argument");
}

// Calls the operation of the target or, if the target has no such operation, of its first component that has it. Returns false if there is
// no such operation.
static bool CallOperation(Object& target, std::string_view operation, const Value& argument) {
    if (target.GetType().Call(target, operation, argument)) return true;

    const auto* sceneObject = Cast<SceneObject>(&target);
    if (!sceneObject) return false;
    const std::vector<Component*> components = sceneObject->Components();  // a copy, which stays valid if the operation changes the list
    for (Component* component : components)
        if (component->GetType().Call(*component, operation, argument)) return true;
    return false;
}

void AuthoredCall::Run(const Value& eventArgument) const {
    if (!_Target) return;

    // An argument in the JSON file replaces the argument of the event.
    const Value& argument = _Argument.Content.IsNull() ? eventArgument : _Argument.Content;
    const bool wasCalled = CallOperation(*_Target, _Operation, argument);
    if (!wasCalled) Log::Warning("'" + _Target->Name() + "' has no operation '" + _Operation + "'", Ref<const Object>(_Target.Get()));
}

static bool TypeHasOperation(const Type& type, std::string_view name) {
    for (const NamedOperation& operation : type.Data().Operations)
        if (operation.Name == name) return true;
    for (const BaseType& base : type.Data().Bases)
        if (TypeHasOperation(*base.Base, name)) return true;
    return false;
}

static bool TargetHasOperation(const Object& target, std::string_view name) {
    if (TypeHasOperation(target.GetType(), name)) return true;
    const auto* sceneObject = Cast<SceneObject>(&target);
    if (!sceneObject) return false;
    return std::ranges::any_of(sceneObject->Components(),
                               [&](const Component* component) { return TypeHasOperation(component->GetType(), name); });
}

void CheckCalls(const Object& object, std::vector<std::string>& errors) {
    ForEachValue<AuthoredCall>(object, [&](const AuthoredCall& call) {
        if (!call._Target || TargetHasOperation(*call._Target, call._Operation)) return;
        errors.push_back("unknown operation '" + call._Operation + "' of '" + call._Target->Name() + "'");
    });
}

}  // namespace Engine
