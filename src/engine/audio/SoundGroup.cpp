#include "engine/audio/SoundGroup.h"

#include "engine/core/TypeBuilder.h"

namespace Engine {

void SoundVariation::Describe(TypeBuilder<SoundVariation>& type) {
    type.Field<&SoundVariation::_Name>("_Name")
        .Field<&SoundVariation::_Clip>("_Clip")
        .Field<&SoundVariation::_Volume>("_Volume")
        .Field<&SoundVariation::_Pitch>("_Pitch");
}

void SoundGroup::Describe(TypeBuilder<SoundGroup>& type) {
    type.Base<Component>()
        .Field<&SoundGroup::_Bus>("_Bus")
        .Field<&SoundGroup::_Volume>("_Volume")
        .Field<&SoundGroup::_Pitch>("_Pitch")
        .Field<&SoundGroup::_Loop>("_Loop")
        .Field<&SoundGroup::_Variations>("_Variations");
}

}  // namespace Engine
