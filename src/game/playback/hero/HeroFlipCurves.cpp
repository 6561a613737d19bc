#include "game/playback/hero/HeroFlipCurves.h"

#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Kelmar::Characters::Hero {

void AHeroFlipCurve::Describe(TypeBuilder<AHeroFlipCurve>& type) { type.Base<DataAsset>(); }
void HeroFlipAnimCurve::Describe(TypeBuilder<HeroFlipAnimCurve>& type) {
    type.Base<AHeroFlipCurve>().Field<&HeroFlipAnimCurve::_AnimationCurve>("_AnimationCurve");
}
void HeroFlipCurvesProvider::Describe(TypeBuilder<HeroFlipCurvesProvider>& type) {
    type.Base<DataAsset>().Field<&HeroFlipCurvesProvider::_Definitions>("_Definitions");
}

}  // namespace Kelmar::Characters::Hero
