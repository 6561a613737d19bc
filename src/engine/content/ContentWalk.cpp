#include "engine/content/ContentWalk.h"

#include <optional>

#include "engine/core/Type.h"

namespace Engine {

namespace {

// Visits either all values of one type in the fields of an object, or all objects that the fields refer to.
class FieldWalk {
public:
    FieldWalk(const std::type_info& type, FunctionRef<void(const void*)> visitValue) : _visitedType(&type), _visitValue(visitValue) {}
    explicit FieldWalk(FunctionRef<void(Object&)> visitTarget) : _visitTarget(visitTarget) {}

    void WalkFields(const Type& type, void* object) {
        const std::optional<Field>& singleField = type.Data().StoredAs;
        if (singleField) WalkValue(singleField->GetValueType(), singleField->Address(object));
        for (const LayoutEntry<Field>& field : type.LayoutOf(object).Fields) WalkValue(field.Info->GetValueType(), field.AddressIn(object));
    }

private:
    void WalkValue(const ValueType& type, const void* constValue) {
        if (IsVisited(*type.TypeInfo)) {
            (*_visitValue)(constValue);
            return;
        }
        void* value = const_cast<void*>(constValue);  // the functions of ValueType take mutable pointers
        switch (type.Kind) {
            case ValueKind::Struct:
                WalkFields(*type.DeclaredType, value);
                break;
            case ValueKind::List:
                for (std::size_t i = 0; i < type.Length(value); ++i) WalkValue(type.ElementType(), type.At(value, i));
                break;
            case ValueKind::Map:
                type.ForEachEntry(value, [&](const void* key, const void* item) {
                    WalkValue(type.KeyType(), key);
                    WalkValue(type.ElementType(), item);
                });
                break;
            case ValueKind::Optional:
                if (const void* contained = type.ContainedValue(value)) WalkValue(type.ElementType(), contained);
                break;
            case ValueKind::Owned:
                WalkOwnedObject(type, value);
                break;
            case ValueKind::Reference:
                WalkReference(type, value);
                break;
            default:  // other kinds are not searched
                break;
        }
    }
    void WalkOwnedObject(const ValueType& type, const void* owner) {
        const auto [object, objectType] = type.OwnedObject(owner);
        if (!object || !objectType) return;
        if (IsVisited(*objectType->Data().TypeInfo))
            (*_visitValue)(object);
        else
            WalkFields(*objectType, object);
    }
    void WalkReference(const ValueType& type, const void* reference) {
        if (!_visitTarget) return;
        if (Object* target = type.Target(reference)) (*_visitTarget)(*target);
    }
    bool IsVisited(const std::type_info& type) const { return _visitedType && type == *_visitedType; }

    const std::type_info* _visitedType = nullptr;  // null if _visitTarget is set
    std::optional<FunctionRef<void(const void*)>> _visitValue;
    std::optional<FunctionRef<void(Object&)>> _visitTarget;
};

}  // namespace

void WalkValues(const Object& object, const std::type_info& type, FunctionRef<void(const void*)> visit) {
    FieldWalk(type, visit).WalkFields(object.GetType(), const_cast<void*>(dynamic_cast<const void*>(&object)));
}

void ForEachReference(const Object& object, FunctionRef<void(Object&)> visit) {
    FieldWalk(visit).WalkFields(object.GetType(), const_cast<void*>(dynamic_cast<const void*>(&object)));
}

}  // namespace Engine
