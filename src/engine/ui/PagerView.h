#pragma once
#include <cmath>
#include <vector>

#include "engine/scene/Instantiate.h"

namespace Engine {

// One of the cells in which a PagerView shows its items.
template <class TItem> class PagerCell : public Component {
public:
    static void Describe(TypeBuilder<PagerCell>& type) { type.template Name<TItem>("Engine.PagerCell").template Base<Component>(); }
    virtual void UpdateContent(const TItem& item) = 0;
    // At 0.5 the cell is in the centre of the view, at 0 just out of sight on the left, at 1 on the right.
    virtual void UpdatePosition(float position) = 0;
};

// Shows any number of items in three cells, which are reused while the player scrolls. An item always appears in the same cell, and a
// hidden cell keeps its item, so the same item is never in two cells.
template <class TItem> class PagerView : public Component {
public:
    using Cell = PagerCell<TItem>;
    static void Describe(TypeBuilder<PagerView>& type) {
        type.template Name<TItem>("Engine.PagerView")
            .template Base<Component>()
            .template Field<&PagerView::_CellContainer>("_CellContainer");
    }

    const std::vector<TItem>& Items() const { return _items; }
    const std::vector<Ref<Cell>>& Cells() const { return _cells; }  // empty before the first call of Place()

protected:
    virtual void Initialize() {}  // called once, when the cells have been created
    virtual Ref<Cell> CellTemplate() const = 0;
    Transform& CellContainer() const { return *_CellContainer; }

    void SetItems(std::vector<TItem> items) {  // takes effect with the next call of Place()
        _items = std::move(items);
        _cellItems.assign(CellCount, -1);
    }
    // Moves the cells so that the item with this index is in the centre of the view. Fractions are positions between two items.
    void ShowPosition(float position) {
        if (_cells.empty()) {
            for (int i = 0; i < CellCount; ++i) _cells.push_back(Instantiate(CellTemplate(), _CellContainer));
            Initialize();
        }
        const int first = static_cast<int>(std::ceil(position)) - 1;  // the leftmost item that can be visible
        for (int i = first; i < first + CellCount; ++i) {
            const int cell = (i % CellCount + CellCount) % CellCount;
            UpdateCell(cell, i, 0.5f + (static_cast<float>(i) - position) * 0.5f);
        }
    }

private:
    static constexpr int CellCount = 3;

    void UpdateCell(int cell, int item, float position) {
        const bool isVisible = item >= 0 && item < static_cast<int>(_items.size()) && position <= 1;
        _cells[cell]->GetSceneObject().SetActive(isVisible);
        if (!isVisible) return;
        if (std::exchange(_cellItems[cell], item) != item) _cells[cell]->UpdateContent(_items[item]);
        _cells[cell]->UpdatePosition(position);
    }

    Ref<Transform> _CellContainer;
    std::vector<TItem> _items;
    std::vector<Ref<Cell>> _cells;
    std::vector<int> _cellItems = std::vector<int>(CellCount, -1);  // the index of the item in each cell, or -1
};

}  // namespace Engine
