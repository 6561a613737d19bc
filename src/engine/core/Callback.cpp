#include "engine/core/Callback.h"

#include <algorithm>

namespace Engine {

void Closure::AddReference(Closure* closure) noexcept {
    if (closure) closure->_references.fetch_add(1, std::memory_order_relaxed);
}
void Closure::Release(Closure* closure) noexcept {
    if (closure && closure->_references.fetch_sub(1, std::memory_order_acq_rel) == 1) delete closure;
}

AnyCallback::AnyCallback(const AnyCallback& other)
    : _call(other._call), _object(other._object), _slot(other._slot), _generation(other._generation), _closure(other._closure) {
    std::memcpy(_operation, other._operation, sizeof _operation);
    Closure::AddReference(_closure);
}
AnyCallback& AnyCallback::operator=(const AnyCallback& other) {
    AnyCallback copy = other;
    Swap(copy);
    return *this;
}
void AnyCallback::Swap(AnyCallback& other) noexcept {
    std::swap(_call, other._call);
    std::swap(_object, other._object);
    std::swap(_operation, other._operation);
    std::swap(_slot, other._slot);
    std::swap(_generation, other._generation);
    std::swap(_closure, other._closure);
}
void AnyCallback::SetOwner(const RefTarget* owner) {
    _slot = owner->RefIndex();
    _generation = owner->RefGeneration();
}
bool AnyCallback::IsEqual(const AnyCallback& other) const {
    return _object == other._object && _slot == other._slot && _generation == other._generation &&
           std::memcmp(_operation, other._operation, sizeof _operation) == 0;
}

void AnyCallbackList::AddEntry(AnyCallback entry) {
    MakeWritable();
    auto& entries = _list->Entries;
    if (entries.size() == entries.capacity()) std::erase_if(entries, [](const AnyCallback& existing) { return !existing.IsLive(); });
    entries.push_back(std::move(entry));
}
bool AnyCallbackList::RemoveEntry(const AnyCallback& entry) {
    if (!ContainsEntry(entry)) return false;
    MakeWritable();
    auto& entries = _list->Entries;
    const auto latest =
        std::find_if(entries.rbegin(), entries.rend(), [&](const AnyCallback& existing) { return existing.IsEqual(entry); });
    entries.erase(std::next(latest).base());
    return true;
}
bool AnyCallbackList::ContainsEntry(const AnyCallback& entry) const {
    return _list && std::ranges::any_of(_list->Entries, [&](const AnyCallback& existing) { return existing.IsEqual(entry); });
}
void AnyCallbackList::Release(List* list) {
    if (--list->References == 0) delete list;
}
void AnyCallbackList::MakeWritable() {
    if (!_list) {
        _list = new List;
    } else if (_list->References > 1) {
        --_list->References;
        _list = new List{1, _list->Entries};
    }
}

}  // namespace Engine
