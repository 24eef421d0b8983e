#pragma once

#include "ui/components/XuiStickyScroll.h"

namespace merivo {

/// Fills the list of cards on the page of the component library.
class ComponentsPage final : public Component {
    TYPE(ComponentsPage, Component)
    static void Describe(TypeBuilder<ComponentsPage>& type) { type.Field("cards", &ComponentsPage::cards); }

protected:
    void Started() override { cards->LoadItems(); }

private:
    Ref<XuiStickyScroll> cards;
};

}
