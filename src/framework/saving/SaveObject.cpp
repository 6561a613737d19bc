#include "framework/saving/SaveObject.h"

namespace Orvik::Saving {

bool ASaveObject::Save() {
    if (_saveEvent.IsEmpty()) return false;
    _saveEvent();
    return true;
}

bool ASaveObject::SaveAsync(SavedCallback callback) {
    if (_asyncSaveEvent.IsEmpty()) return false;
    _asyncSaveEvent(std::move(callback));
    return true;
}

namespace Dirty {

void ASaveObjectDirty::SetDirty(Dirty::DirtyFlag flag) {
    const Dirty::DirtyFlag previous = DirtyFlag();
    if (flag <= previous) return;
    SetDirtyFlag(flag);
    _onDirtyChangeEvent(*this, previous);
}

void ASaveObjectDirty::ClearDirty() {
    const Dirty::DirtyFlag previous = DirtyFlag();
    if (previous == Dirty::DirtyFlag::NoChange) return;
    SetDirtyFlag(Dirty::DirtyFlag::NoChange);
    _onDirtyChangeEvent(*this, previous);
}

}  // namespace Dirty
}  // namespace Orvik::Saving
