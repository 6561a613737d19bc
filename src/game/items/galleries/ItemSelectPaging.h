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
    int GetPageIndexWithSelectedSkin() const {  // the index of the page with the active item, or 0 if no page contains it
        const auto* manager = Orvik::Core::AGame::Service<AItemsManager<typename TItem::DefinitionType>>();
        if (!manager) return 0;
        for (std::size_t i = 0; i < pages.size(); ++i)
            for (const TItem* item : pages[i].Items)
                if (manager->ActiveItem() == Engine::Ref(&item->Definition())) return static_cast<int>(i);
        return 0;
    }

private:
    std::vector<ItemSelectPageData<TItem>> pages;
};

// Distributes all items that have a category over pages. Each category begins on a new page.
template <class TItem> struct ItemSelectPagingBuilder {
    static ItemSelectPaging<TItem> Build(int maxItemsPerPage) {
        Engine::OrderedMap<ItemCategory*, std::vector<TItem*>> itemsByCategory;
        for (TItem* item : ItemsCache<TItem>::GetAllItems())
            if (ItemCategory* category = item->Definition().Category()) itemsByCategory[category].push_back(item);

        std::vector<ItemSelectPageData<TItem>> pages;
        for (const auto& [category, items] : itemsByCategory) {
            for (std::size_t i = 0; i < items.size(); ++i) {
                const bool isNewCategory = i == 0;
                const bool needsNewPage = isNewCategory || static_cast<int>(pages.back().Items.size()) >= maxItemsPerPage;
                if (needsNewPage) pages.push_back({category, {}});
                pages.back().Items.push_back(items[i]);
            }
        }
        return ItemSelectPaging<TItem>(std::move(pages));
    }
};

}  // namespace Kelmar::Items::_Common
