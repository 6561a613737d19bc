#include "engine/content/ContentWalk.h"

#include <optional>

#include "engine/core/Type.h"

namespace Engine {

namespace {

class Walk {
public:
    Walk(const std::type_info& type, FunctionRef<void(const void*)> visit) : _type(&type), _visit(visit) {}
    explicit Walk(FunctionRef<void(Object&)> visitReference) : _visitReference(visitReference) {}

    void Record(const Type& type, void* record) {
        if (const auto& whole = type.Data().StoredAs) Value(whole->Value(), whole->Address(record));
        for (const LayoutEntry<Field>& field : type.LayoutOf(record).Fields) Value(field.Info->Value(), field.AddressIn(record));
    }

private:
    void Value(const ValueType& type, const void* value) {
        if (IsVisited(*type.TypeInfo)) return (*_visit)(value);
        void* inner = const_cast<void*>(value);
        switch (type.Kind) {
            case ValueKind::Record:
                return Record(*type.DeclaredType, inner);
            case ValueKind::List:
                for (std::size_t i = 0; i < type.Length(value); ++i) Value(type.Element(), type.At(inner, i));
                return;
            case ValueKind::Map:
                return type.ForEachEntry(value, [&](const void* key, const void* item) {
                    Value(type.Key(), key);
                    Value(type.Element(), item);
                });
            case ValueKind::Optional:
                if (const void* content = type.ContainedValue(value)) Value(type.Element(), content);
                return;
            case ValueKind::Owned: {
                const Type* actual = nullptr;
                void* owned = type.OwnedObject(value, actual);
                if (!owned || !actual) return;
                return IsVisited(*actual->Data().TypeInfo) ? (*_visit)(owned) : Record(*actual, owned);
            }
            case ValueKind::Reference:
                if (Object* target = _visitReference ? type.Target(value) : nullptr) (*_visitReference)(*target);
                return;
            default:
                return;
        }
    }
    bool IsVisited(const std::type_info& type) const { return _type && type == *_type; }

    const std::type_info* _type = nullptr;  // null if references are visited
    std::optional<FunctionRef<void(const void*)>> _visit;
    std::optional<FunctionRef<void(Object&)>> _visitReference;
};

}  // namespace

void WalkValues(const Object& object, const std::type_info& type, FunctionRef<void(const void*)> visit) {
    Walk(type, visit).Record(object.GetType(), const_cast<void*>(dynamic_cast<const void*>(&object)));
}

void ForEachReference(const Object& object, FunctionRef<void(Object&)> visit) {
    Walk(visit).Record(object.GetType(), const_cast<void*>(dynamic_cast<const void*>(&object)));
}

}  // namespace Engine
