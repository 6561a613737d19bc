#pragma once
#include <optional>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/TypeBuilder.h"

namespace Orvik::Utils {

// A value that can be switched off.
template <class T> class ToggleableField {
public:
    static void Describe(Engine::TypeBuilder<ToggleableField>& type) {
        type.Name("Orvik.Utils.ToggleableField")
            .template Field<&ToggleableField::isToggled>("isToggled")
            .template Field<&ToggleableField::field>("field");
    }
    ToggleableField() = default;
    ToggleableField(T value, bool toggled = true) : isToggled(toggled), field(std::move(value)) {}

    bool IsToggled() const { return isToggled; }
    void SetIsToggled(bool toggled) { isToggled = toggled; }
    const T& Field() const { return field; }
    void SetField(T value) { field = std::move(value); }
    operator const T&() const { return field; }  // returns the value even if IsToggled() is false

private:
    bool isToggled = true;
    T field{};
};

template <class T> Engine::Ref<T> EvaluateField(const ToggleableField<Engine::Ref<T>>& field) {
    return field.IsToggled() ? field.Field() : Engine::Ref<T>();
}
template <class T> std::optional<T> ToNullable(const ToggleableField<T>& field) {
    return field.IsToggled() ? std::optional<T>(field.Field()) : std::nullopt;
}
template <class T> std::vector<T> ToValueList(const std::vector<ToggleableField<T>>& list) {
    return std::vector<T>(list.begin(), list.end());
}
template <class T> std::vector<T> ToValueListFiltered(const std::vector<ToggleableField<T>>& list, bool toggled) {
    std::vector<T> values;
    for (const ToggleableField<T>& field : list)
        if (field.IsToggled() == toggled) values.push_back(field.Field());
    return values;
}
template <class T> std::vector<ToggleableField<T>> ToToggleableList(const std::vector<T>& list) {
    return std::vector<ToggleableField<T>>(list.begin(), list.end());
}

// A serialized reference to an object that is used through an interface. Value() returns null if the object does not implement the
// interface.
template <class TObject, class TInterface> class SerializableInterfaceFieldOf {
public:
    static void Describe(Engine::TypeBuilder<SerializableInterfaceFieldOf>& type) {
        type.Name("Orvik.Utils.SerializableInterfaceField").template StoredAs<&SerializableInterfaceFieldOf::field>();
    }
    TInterface* Value() const { return Engine::Cast<TInterface>(static_cast<Engine::Object*>(field.Get())); }
    void SetValue(Engine::Ref<TInterface> value) { field = Engine::Cast<TObject>(Engine::ObjectOf(value)); }
    operator TInterface*() const { return Value(); }

private:
    Engine::Ref<TObject> field;
};
template <class TInterface> using SerializableInterfaceField = SerializableInterfaceFieldOf<Engine::Object, TInterface>;
template <class TInterface> using DataAssetInterfaceField = SerializableInterfaceFieldOf<Engine::DataAsset, TInterface>;

}  // namespace Orvik::Utils
