#include "framework/data/Observables.h"

namespace Orvik::DataStructures::Observables::BaseTypes {

void OBool::Describe(Engine::TypeBuilder<OBool>& type) { type.JsonName("_OBool").Base<Observable<bool>>(); }
void OInt::Describe(Engine::TypeBuilder<OInt>& type) { type.Base<Observable<int>>(); }
void OLong::Describe(Engine::TypeBuilder<OLong>& type) { type.Base<Observable<std::int64_t>>(); }
void OFloat::Describe(Engine::TypeBuilder<OFloat>& type) { type.JsonName("OFloat").Base<Observable<float>>(); }
void ODouble::Describe(Engine::TypeBuilder<ODouble>& type) { type.JsonName("ODouble").Base<Observable<double>>(); }

}  // namespace Orvik::DataStructures::Observables::BaseTypes
