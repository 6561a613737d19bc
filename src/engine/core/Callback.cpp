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
    : _call(other._call),
      _object(other._object),
      _refIndex(other._refIndex),
      _refGeneration(other._refGeneration),
      _closure(other._closure) {
    std::memcpy(_memberFunction, other._memberFunction, sizeof _memberFunction);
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
    std::swap(_memberFunction, other._memberFunction);
    std::swap(_refIndex, other._refIndex);
    std::swap(_refGeneration, other._refGeneration);
    std::swap(_closure, other._closure);
}
void AnyCallback::SetOwner(const RefTarget* owner) {
    _refIndex = owner->RefIndex();
    _refGeneration = owner->RefGeneration();
}
bool AnyCallback::IsEqual(const AnyCallback& other) const {
    // Also compare the generations: a new object may have the address of a destroyed one.
    const bool isSameOwner = _refIndex == other._refIndex && _refGeneration == other._refGeneration;
    return isSameOwner && _object == other._object && std::memcmp(_memberFunction, other._memberFunction, sizeof _memberFunction) == 0;
}

void AnyCallbackList::AddEntry(AnyCallback entry) {
    MakeWritable();
    auto& entries = _list->Entries;
    const bool isFull = entries.size() == entries.capacity();
    if (isFull) std::erase_if(entries, [](const AnyCallback& existing) { return !existing.IsLive(); });
    entries.push_back(std::move(entry));
}
bool AnyCallbackList::RemoveEntry(const AnyCallback& entry) {
    if (!ContainsEntry(entry)) return false;
    MakeWritable();
    auto& entries = _list->Entries;
    const auto isEqual = [&](const AnyCallback& existing) { return existing.IsEqual(entry); };
    const auto latest = std::find_if(entries.rbegin(), entries.rend(), isEqual);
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
        return;
    }
    const bool isBeingCalled = _list->References > 1;
    if (!isBeingCalled) return;
    --_list->References;
    _list = new List{1, _list->Entries};
}

}  // namespace Engine
