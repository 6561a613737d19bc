#pragma once
#include <cmath>
#include <vector>

#include "engine/scene/Instantiate.h"

namespace Engine {

template <class TItem> class PagerCell : public Component {
public:
    static void Describe(TypeBuilder<PagerCell>& type) { type.template Name<TItem>("Engine.PagerCell").template Base<Component>(); }
    virtual void UpdateContent(const TItem& item) = 0;
    virtual void UpdatePosition(float position) = 0;  // 0.5: in the middle; 0 and 1: just out of sight on either side
};

// Any number of items in three cells, which are used again and again. An item always stands in the same cell, and a cell out of sight
// keeps its item, so no two cells ever hold the same one.
template <class TItem> class PagerView : public Component {
public:
    using Cell = PagerCell<TItem>;
    static void Describe(TypeBuilder<PagerView>& type) {
        type.template Name<TItem>("Engine.PagerView")
            .template Base<Component>()
            .template Field<&PagerView::_CellContainer>("_CellContainer");
    }

    const std::vector<TItem>& Items() const { return _items; }
    const std::vector<Ref<Cell>>& Cells() const { return _cells; }  // none before the first Place

protected:
    virtual void Initialize() {}  // once, before the first cells
    virtual Ref<Cell> CellTemplate() const = 0;
    Transform& CellContainer() const { return *_CellContainer; }

    void SetItems(std::vector<TItem> items) {  // seen from the next Place on
        _items = std::move(items);
        _shown.assign(CellCount, -1);
    }
    void Place(float position) {
        if (_cells.empty()) {
            for (int i = 0; i < CellCount; ++i) _cells.push_back(Instantiate(CellTemplate(), _CellContainer));
            Initialize();
        }
        const int first = static_cast<int>(std::ceil(position)) - 1;  // the left-most one that may be seen
        for (int i = first; i < first + CellCount; ++i) {
            const int cell = (i % CellCount + CellCount) % CellCount;
            PlaceCell(cell, i, 0.5f + (static_cast<float>(i) - position) * 0.5f);
        }
    }

private:
    static constexpr int CellCount = 3;

    void PlaceCell(int cell, int item, float position) {
        const bool isSeen = item >= 0 && item < static_cast<int>(_items.size()) && position <= 1;
        _cells[cell]->GetSceneObject().SetActive(isSeen);
        if (!isSeen) return;
        if (std::exchange(_shown[cell], item) != item) _cells[cell]->UpdateContent(_items[item]);
        _cells[cell]->UpdatePosition(position);
    }

    Ref<Transform> _CellContainer;
    std::vector<TItem> _items;
    std::vector<Ref<Cell>> _cells;
    std::vector<int> _shown = std::vector<int>(CellCount, -1);  // by cell, the item's index
};

}  // namespace Engine
