#pragma once
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Component.h"

namespace Orvik::Purchasing::Display::Buttons {
class IOfferConsumer;
struct OfferConsumedArgs;
}  // namespace Orvik::Purchasing::Display::Buttons

namespace Orvik::Analytics::Utils {

class OfferUsedTracking : public Engine::Component {  // logs an event when the player accepts the offer of the button on this object
public:
    static constexpr std::string_view OfferConsumedID = "OfferConsumed";
    static void Describe(Engine::TypeBuilder<OfferUsedTracking>& type) { type.Base<Component>(); }

protected:
    void OnWake() override;

private:
    using IOfferConsumer = Purchasing::Display::Buttons::IOfferConsumer;
    void OnOfferConsumed(IOfferConsumer& consumer, const Purchasing::Display::Buttons::OfferConsumedArgs& offer);
};

}  // namespace Orvik::Analytics::Utils
