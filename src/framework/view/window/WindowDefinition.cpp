#include "framework/view/window/WindowDefinition.h"

#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Orvik::View::Window {

void WindowDefinition::Describe(TypeBuilder<WindowDefinition>& type) {
    type.Base<DataAsset>()
        .Field<&WindowDefinition::ID>("ID")
        .Field<&WindowDefinition::ResourcePath>("ResourcePath")
        .Field<&WindowDefinition::PreloadSetting>("PreloadSetting")
        .Field<&WindowDefinition::PoolingBehaviour>("PoolingBehaviour");
}
void ACustomReturnValue::Describe(TypeBuilder<ACustomReturnValue>& type) { type.Base<DataAsset>(); }
template <class T> void ACustomReturnValueOf<T>::Describe(TypeBuilder<ACustomReturnValueOf>& type) {
    type.Name("Orvik.View.Window.ACustomReturnValue")
        .template Base<ACustomReturnValue>()
        .template Field<&ACustomReturnValueOf::Value>("Value");
}
void BoolReturnValue::Describe(TypeBuilder<BoolReturnValue>& type) { type.Base<ACustomReturnValueOf<bool>>(); }
void IntReturnValue::Describe(TypeBuilder<IntReturnValue>& type) { type.Base<ACustomReturnValueOf<int>>(); }
void StringReturnValue::Describe(TypeBuilder<StringReturnValue>& type) { type.Base<ACustomReturnValueOf<std::string>>(); }

}  // namespace Orvik::View::Window
