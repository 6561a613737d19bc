#pragma once
#include "game/items/model/ItemsManager.h"

namespace Kelmar::Items::_Common {

template <class TItem> struct ItemSelectPageData {
    ItemCategory* Category = nullptr;
    std::vector<TItem*> Items;
};

template <class TItem> class ItemSelectPaging {  // the pages of a gallery
public:
    explicit ItemSelectPaging(std::vector<ItemSelectPageData<TItem>> pages = {}) : pages(std::move(pages)) {}
    const std::vector<ItemSelectPageData<TItem>>& Pages() const { return pages; }
    int GetPageIndexWithSelectedSkin() const {  // the page of the active item, or 0 if it is on none
        const auto* manager = Orvik::Core::AGame::Service<AItemsManager<typename TItem::DefinitionType>>();
        for (std::size_t i = 0; manager && i < pages.size(); ++i)
            for (const TItem* item : pages[i].Items)
                if (manager->ActiveItem() == Engine::Ref(&item->Definition())) return static_cast<int>(i);
        return 0;
    }

private:
    std::vector<ItemSelectPageData<TItem>> pages;
};

// Each category begins a new page, in the order in which they first appear among the items. Items without a category are not shown.
template <class TItem> struct ItemSelectPagingBuilder {
    static ItemSelectPaging<TItem> Build(int maxItemsPerPage) {
        Engine::OrderedMap<ItemCategory*, std::vector<TItem*>> categories;
        for (TItem* item : ItemsCache<TItem>::GetAllItems())
            if (ItemCategory* category = item->Definition().Category()) categories[category].push_back(item);
        std::vector<ItemSelectPageData<TItem>> pages;
        for (const auto& [category, items] : categories)
            for (std::size_t i = 0; i < items.size(); ++i) {
                if (i == 0 || static_cast<int>(pages.back().Items.size()) >= maxItemsPerPage) pages.push_back({category, {}});
                pages.back().Items.push_back(items[i]);
            }
        return ItemSelectPaging<TItem>(std::move(pages));
    }
};

}  // namespace Kelmar::Items::_Common
