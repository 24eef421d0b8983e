#pragma once

#include "engine/input/TabOrder.h"

namespace merivo {

class Selectable;

/// Lets Tab go from control to control of its list while one of them is selected.
class TabNavigationGroup final : public TabOrder {
    TYPE(TabNavigationGroup, TabOrder)
    static void Describe(TypeBuilder<TabNavigationGroup>& type);

public:
    /// In which order the controls follow each other: by their places on the screen, or as listed.
    enum class NavigationFlow { Automatic, Vertical, Horizontal, Explicit };
    /// Below 0 where the first of two controls comes first, 0 where the list decides.
    struct SelectableNavigationComparer {
        NavigationFlow navigationFlow;

        int Compare(const Selectable& x, const Selectable& y) const;
        /// From top to bottom, then from right to left.
        static int CompareVertical(const Selectable& a, const Selectable& b);
        /// From left to right, then from bottom to top.
        static int CompareHorizontal(const Selectable& a, const Selectable& b);
    };
    enum class Direction { Forward, Backward };
    enum class AtEnd { WrapAround, Stay };

    /// Moves the selection, unless the next control can't be used. None when nothing here is selected.
    Ref<Selectable> HandleHotkeySelect(Direction direction, AtEnd atEnd);
    bool Follow(bool backwards) override;
    bool TakesEnter() const override;
    Ref<Selectable> FindNextSelectable(const Ref<Selectable>& current, Direction direction, AtEnd atEnd) const;

protected:
    void Update() override;

private:
    /// The selected one, if it belongs to the group.
    Ref<Selectable> Current() const;

    NavigationFlow navigationFlow = NavigationFlow::Vertical;
    std::vector<Ref<Selectable>> selectables;
    bool overrideEnterKey = false; ///< Return goes on to the next control and presses it
};

}
