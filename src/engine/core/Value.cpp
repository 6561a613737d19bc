#include "engine/core/Value.h"

namespace Engine {

Value::Value() noexcept = default;
Value::Value(const Value& other) = default;
Value::Value(Value&& other) noexcept = default;
Value& Value::operator=(const Value& other) = default;
Value& Value::operator=(Value&& other) noexcept = default;
Value::~Value() = default;

Value::Value(bool value) : _content(value) {}
Value::Value(int value) : _content(value) {}
Value::Value(std::int64_t value) : _content(value) {}
Value::Value(float value) : _content(value) {}
Value::Value(double value) : _content(value) {}
Value::Value(std::string text) : _content(std::move(text)) {}
Value::Value(Ref<Object> object) {
    if (object) _content = object;
}
Value::Value(std::shared_ptr<AnyObject> object) {
    if (object) _content = std::move(object);
}

bool Value::IsNull() const {
    if (const auto* reference = std::get_if<Ref<Object>>(&_content)) return !*reference;
    return _content.index() == 0;
}
AnyObject* Value::SharedObject() const {
    const auto* shared = std::get_if<std::shared_ptr<AnyObject>>(&_content);
    return shared ? shared->get() : nullptr;
}
Object* Value::EngineObject() const {
    const auto* reference = std::get_if<Ref<Object>>(&_content);
    return reference ? reference->Get() : nullptr;
}

}  // namespace Engine
