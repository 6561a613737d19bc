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
    // Moves the cell within the view: 0.5 is the center, 0 is just out of sight on the left, 1 just out of sight on the right.
    virtual void UpdatePosition(float position) = 0;
};

// Shows any number of items in three cells, which are reused when the position changes.
template <class TItem> class PagerView : public Component {
public:
    using Cell = PagerCell<TItem>;
    static void Describe(TypeBuilder<PagerView>& type) {
        type.template Name<TItem>("Engine.PagerView")
            .template Base<Component>()
            .template Field<&PagerView::_CellContainer>("_CellContainer");
    }

    const std::vector<TItem>& Items() const { return _items; }
    const std::vector<Ref<Cell>>& Cells() const { return _cells; }  // empty before the first call of ShowPosition()

protected:
    virtual void Initialize() {}  // called once, after the cells have been created
    virtual Ref<Cell> CellTemplate() const = 0;
    Transform& CellContainer() const { return *_CellContainer; }

    void SetItems(std::vector<TItem> items) {  // the cells show the new items after the next call of ShowPosition()
        _items = std::move(items);
        _itemIndices.assign(CellCount, -1);
    }
    // Moves the cells so that the item with the index `position` is in the center of the view. A fraction is a position between two items.
    void ShowPosition(float position) {
        if (_cells.empty()) {
            for (int i = 0; i < CellCount; ++i) _cells.push_back(Instantiate(CellTemplate(), _CellContainer));
            Initialize();
        }
        const int firstItem = static_cast<int>(std::ceil(position)) - 1;  // the item of the leftmost cell
        for (int itemIndex = firstItem; itemIndex < firstItem + CellCount; ++itemIndex) {
            const float offset = static_cast<float>(itemIndex) - position;  // distance from the center of the view, in items
            UpdateCell(itemIndex, 0.5f + offset * 0.5f);
        }
    }

private:
    static constexpr int CellCount = 3;

    void UpdateCell(int itemIndex, float cellPosition) {
        const int cellIndex = (itemIndex % CellCount + CellCount) % CellCount;  // adding CellCount makes negative remainders positive
        const bool itemExists = itemIndex >= 0 && itemIndex < static_cast<int>(_items.size());
        const bool isVisible = itemExists && cellPosition <= 1;
        Cell& cell = *_cells[cellIndex];
        cell.GetSceneObject().SetActive(isVisible);
        if (!isVisible) return;

        const bool hasNewItem = _itemIndices[cellIndex] != itemIndex;
        _itemIndices[cellIndex] = itemIndex;
        if (hasNewItem) cell.UpdateContent(_items[itemIndex]);
        cell.UpdatePosition(cellPosition);
    }

    Ref<Transform> _CellContainer;
    std::vector<TItem> _items;
    std::vector<Ref<Cell>> _cells;
    std::vector<int> _itemIndices = std::vector<int>(CellCount, -1);  // last item shown in each cell; -1 if the cell has to be updated
};

}  // namespace Engine
