#pragma once
#include "game/items/galleries/ItemSelect.h"
#include "game/items/visuals/OutfitDisplay.h"

namespace Kelmar {
class LiveOffscreenRenderer;
}
namespace Kelmar::View {
namespace ItemSelect::OutfitSelect {
using Items::Outfits::OutfitItem;

class OutfitItemDisplay : public AItemDisplay<OutfitItem> {  // a cell of the outfit gallery
public:
    static void Describe(Engine::TypeBuilder<OutfitItemDisplay>& type);

protected:
    void Apply(OutfitItem& outfit) override;

private:
    const Engine::LocalizedString& UnlockHint(const OutfitItem& outfit) const;

    std::vector<Engine::Ref<Items::Outfits::OutfitDisplay>> _OutfitViews;  // characters that wear the outfit
    Engine::Ref<LiveOffscreenRenderer> _characterRenderer;                 // optional; has to render again when the outfit changes
    Engine::Ref<Engine::Localize> _unlockHintText;                         // optional; tells the player how to unlock the outfit
    Engine::LocalizedString _levelsHint, _bossHint, _bundleHint, _comicHint;
    Engine::Ref<Engine::SceneObject> _bundleSymbol;  // optional; visible if the outfit comes from a bundle
};

}  // namespace ItemSelect::OutfitSelect
namespace OutfitSelect {

class OutfitSelectPage : public ItemSelect::AItemSelectPage<Items::Outfits::OutfitItem> {
public:
    static void Describe(Engine::TypeBuilder<OutfitSelectPage>& type);
    void Initialize(const PageData& pageData) override;
    int GetCapacity() const override { return static_cast<int>(outfitDisplays.size()); }

private:
    std::vector<Engine::Ref<ItemSelect::OutfitSelect::OutfitItemDisplay>> outfitDisplays;
};

}  // namespace OutfitSelect
namespace ItemSelect::OutfitSelect {

class OutfitSelectView : public AItemSelectView<OutfitItem, View::OutfitSelect::OutfitSelectPage> {
public:
    static void Describe(Engine::TypeBuilder<OutfitSelectView>& type) { type.Base<AItemSelectView>(); }
};

}  // namespace ItemSelect::OutfitSelect
}  // namespace Kelmar::View
