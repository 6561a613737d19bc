#include "game/items/model/ItemStates.h"

using namespace Engine;

namespace Kelmar::Items::_Common {

void ItemStateData::Describe(TypeBuilder<ItemStateData>& type) {
    type.Json<&ItemStateData::_isOwned>("own").Json<&ItemStateData::_isTempOwned>("temp");
}
void ItemStateData::SetIsOwned(bool owned) {
    const bool wasOwned = std::exchange(_isOwned, owned);
    InvokeSave();
    if (_isOwned != wasOwned) _signalOwnedStateChanged.Dispatch();
}
void ItemStateData::SetIsTempOwned(bool owned) {
    const bool wasOwned = IsOwned();
    _isTempOwned = owned;
    InvokeSave();
    if (IsOwned() != wasOwned) _signalOwnedStateChanged.Dispatch();
}

}  // namespace Kelmar::Items::_Common
