/*
 * Runs the page of panels: a sheet for choosing a country, a night that passes in the shop, and
 * the way to other pages. Started fills the list and listens to it, and a choice then goes through
 * Pick, which updates the observable, the marks in the list and the sheet, in this order. The
 * list's items hold their own selected state, so Pick has to keep them in step with the country.
 */
#include "app/gallery/PanelsModel.h"

#include "engine/scene/Scene.h"
#include "gui/Fader.h"

namespace merivo {

// A country is known by its exact text. The model's initial "Norway" is compared with these
// entries, and another spelling would leave no item marked.
static const std::vector<std::string> allCountries{
    "Albania",      "Algeria",     "Argentina",       "Armenia",        "Australia",
    "Austria",      "Bangladesh",  "Belgium",         "Bolivia",        "Botswana",
    "Brazil",       "Bulgaria",    "Cambodia",        "Cameroon",       "Canada",
    "Chile",        "China",       "Colombia",        "Costa Rica",     "Croatia",
    "Cuba",         "Cyprus",      "Czechia",         "Denmark",        "Ecuador",
    "Egypt",        "Estonia",     "Ethiopia",        "Finland",        "France",
    "Georgia",      "Germany",     "Ghana",           "Greece",         "Guatemala",
    "Honduras",     "Hungary",     "Iceland",         "India",          "Indonesia",
    "Iraq",         "Ireland",     "Israel",          "Italy",          "Jamaica",
    "Japan",        "Jordan",      "Kazakhstan",      "Kenya",          "Kosovo",
    "Kuwait",       "Laos",        "Latvia",          "Lebanon",        "Lithuania",
    "Luxembourg",   "Madagascar",  "Malawi",          "Malaysia",       "Malta",
    "Mexico",       "Moldova",     "Mongolia",        "Montenegro",     "Morocco",
    "Mozambique",   "Namibia",     "Nepal",           "Netherlands",    "New Zealand",
    "Nicaragua",    "Nigeria",     "North Macedonia", "Norway",         "Oman",
    "Pakistan",     "Panama",      "Paraguay",        "Peru",           "Philippines",
    "Poland",       "Portugal",    "Qatar",           "Romania",        "Rwanda",
    "Senegal",      "Serbia",      "Singapore",       "Slovakia",       "Slovenia",
    "South Africa", "South Korea", "Spain",           "Sri Lanka",      "Sweden",
    "Switzerland",  "Taiwan",      "Tanzania",        "Thailand",       "Tunisia",
    "Türkiye",      "Uganda",      "Ukraine",         "United Kingdom", "United States",
    "Uruguay",      "Uzbekistan",  "Vietnam",         "Zambia",         "Zimbabwe"};

void PanelsModel::Describe(TypeBuilder<PanelsModel>& type) {
    type.Property("Country", &PanelsModel::country)
        .Field("countries", &PanelsModel::countries)
        .Field("countrySheet", &PanelsModel::countrySheet)
        .Method("CloseTheShop", &PanelsModel::CloseTheShop);
}

void PanelsModel::Started() {
    // The last function runs for the items as they are filled in and marks the one that equals the
    // current country, so the list opens with the choice already visible.
    countries->Populate(
        allCountries, [](auto& name) { return name; },
        [this](CountryItem& item, auto& name) { item.SetIsSelected(name == country.Value()); });
    countries->OnAlternativeSelected().Subscribe(Bind<&PanelsModel::Pick>(this));
}

// Keeps to one marked country. The item just picked is left as it is, while all others lose their
// mark and can be pressed again, among them the one chosen before.
void PanelsModel::Pick(const Ref<CountryItem>& item) {
    country.Set(this, item->Data());
    countries->ModifyItems([&](CountryItem& other) {
        if (item == &other) return;
        other.SetIsSelected(false);
        other.SetIsResponsive(true);
    });
    countrySheet->HideDelayed(0.25f); // so that the mark is seen
}

// Each step returns its promise to the chain, so the titles wait until the screen is dark, and the
// screen brightens only after both titles. Without the returns the steps would overlap.
void PanelsModel::CloseTheShop() {
    Fader::FadeOut(0.5f)
        .Then(this, [] { return Fader::QueueTitles({{"The shop is closed", 1}, {"The next morning", 1}}); })
        .Then(this, [] { return Fader::FadeIn(0.5f); });
}

void PageOpener::Describe(TypeBuilder<PageOpener>& type) { type.Method("Open", &PageOpener::Open, {"scene"}); }

void PageOpener::Open(std::string scene) { Scenes::Load(scene); }

}
