#include "framework/RegisterFramework.h"
#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/currency/definitions/StartAmounts.h"
#include "framework/currency/exchange/VCExchangeButtons.h"
#include "framework/currency/flyin/CurrencyChunk.h"
#include "framework/currency/flyin/CurrencyChunksManager.h"
#include "framework/currency/flyin/MultiCurrencyChunksManager.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/currency/overlay/AnimatedLayout.h"
#include "framework/currency/overlay/CurrencyChangeParticles.h"
#include "framework/currency/regen/CurrencyRegen.h"
#include "framework/currency/regen/CurrencyRegenDisplays.h"
#include "framework/currency/view/CurrencyController.h"
#include "framework/currency/view/CurrencyDisplay.h"

using namespace Engine;

namespace Orvik {

void RegisterCurrencyTypes() {
    using namespace CurrencySystem::Definitions;
    RegisterType<CurrencyColorID>();
    RegisterType<CurrencySpriteID>();
    RegisterType<CurrencySpriteNameID>();
    RegisterType<CurrencySkin>();
    RegisterType<CurrencyDefinitionInt>();
    RegisterType<CurrencyDefinitionDouble>();
    RegisterType<CurrencyDefinitions>();
    RegisterType<CurrencyDefinitionWithStartAmountInt>();
    RegisterType<CurrencyDefinitionWithStartAmountDouble>();
    RegisterType<CurrencySystem::CurrencyAmountInt>();
    RegisterType<CurrencySystem::CurrencyAmountDouble>();
    RegisterType<CurrencySystem::Pockets::CurrencyPocketIntSO>();
    RegisterType<CurrencySystem::Pockets::CurrencyPocketDoubleSO>();
    RegisterType<CurrencySystem::Global::CurrencyManager>();
    using namespace CurrencySystem::View;
    RegisterType<Formatters::SimpleCurrencyFormatter>();
    RegisterType<Formatters::SimpleLetterSuffixedCurrencyFormatter>();
    RegisterType<CurrencyDefinitionDisplay>();
    RegisterType<CurrencyDisplay>();
    RegisterType<CurrencyDisplayWithTotalAmount>();
    RegisterType<CurrencyController>();
    RegisterType<GlobalCurrencyController>();
    RegisterType<CurrencyDisplayPunch>();
    RegisterType<CurrencyControllerChangeSound>();
    using namespace CurrencyFlyIn;
    RegisterType<CurrencyChunk>();
    RegisterType<CurrencyChunksManager>();
    RegisterType<GlobalCurrencyChunksManager>();
    RegisterType<WalletChunksManager>();
    RegisterType<WalletChunksWrapper>();
    RegisterType<MultiCurrencyChunksManager>();
    RegisterType<GlobalMultiCurrencyChunksManager>();
    using namespace CurrencySystem::Overlay;
    RegisterType<AnimatedLayout>();
    RegisterType<CurrencyOverlayItem>();
    RegisterType<DynamicCurrencyOverlayItem>();
    RegisterType<DynamicCurrencyOverlay>();
    RegisterType<CurrencyChangeParticles>();
    using namespace CurrencySystem::Regen;
    RegisterType<CurrencyDefinitionRegenInt>();
    RegisterType<CurrencyPocketRegenIntSO>();
    RegisterType<CurrencyManagerRegen>();
    RegisterType<CurrencyDisplayRegen>();
    RegisterType<CurrencyRegenTimeDisplay>();
    RegisterType<Purchasing::Display::BaseVCExchangeDisplay>();
    RegisterType<Purchasing::Display::VCOfferExchangeDisplay>();
    RegisterType<Purchasing::Display::Buttons::VCOfferExchangeButton>();
    using namespace LocalizationUtils::UniversalTranslation::CurrencySystem;
    RegisterType<UTCurrencyAmountParamSOPreset>();
    RegisterType<CurrencyAmountLocalizeParam>();
    RegisterType<CurrencyParam>();
}

}  // namespace Orvik
