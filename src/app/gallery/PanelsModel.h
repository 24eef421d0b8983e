#pragma once

#include "gui/lists/SelectableItemsViewPanel.h"

namespace merivo {

/// A country in the list that the page of panels opens.
class CountryItem final : public SelectableListAlternative<std::string> {
    TYPE(CountryItem, SelectableListAlternative<std::string>)
};
class CountryList final : public SelectableItemsViewPanel<std::string, CountryItem> {
    TYPE(CountryList, SelectableItemsViewPanel<std::string, CountryItem>)
};

/// What the page of panels does beyond showing and hiding them.
class PanelsModel final : public ObservableComponent {
    TYPE(PanelsModel, ObservableComponent)
    static void Describe(TypeBuilder<PanelsModel>& type);

public:
    std::string Country() const { return country; }
    /// The screen goes dark for a night, and another day begins.
    void CloseTheShop();

protected:
    void Started() override;

private:
    void Pick(const Ref<CountryItem>& item);

    StringObservable country{"Norway"};
    Ref<CountryList> countries;
    Ref<ISupervisedPanel> countrySheet;
};

/// Leads from one page of the gallery to another.
class PageOpener final : public Component {
    TYPE(PageOpener, Component)
    static void Describe(TypeBuilder<PageOpener>& type);

public:
    void Open(std::string scene);
};

}
