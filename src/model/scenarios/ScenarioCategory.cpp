/*
 * Reads categories and answers questions about the scenarios in them. A document gives a category
 * only the ids of its scenarios; ScenarioData fills in the scenarios themselves once all are read,
 * and until then the methods here find none. GetAllScenarios and HasChildren go down the whole
 * tree, while GetNumCertified stays with the category's own scenarios.
 */
#include "model/scenarios/ScenarioCategory.h"

namespace merivo {

void CategorizedScenario::Describe(TypeBuilder<CategorizedScenario>& type) {
    type.Field("ResourceId", &CategorizedScenario::resourceId)
        .Field("X", &CategorizedScenario::x)
        .Field("Y", &CategorizedScenario::y)
        .Field("PivotX", &CategorizedScenario::pivotX)
        .Field("PivotY", &CategorizedScenario::pivotY)
        .Field("BackgroundColor", &CategorizedScenario::backgroundColor);
}

void ScenarioCategory::Describe(TypeBuilder<ScenarioCategory>& type) {
    // "Scenarios" in the document holds the places on the map and goes to categorizedScenarios.
    // The member named scenarios isn't read from the document at all.
    type.Field("Id", &ScenarioCategory::id)
        .Field("Name", &ScenarioCategory::name)
        .Field("Description", &ScenarioCategory::description)
        .Field("Image", &ScenarioCategory::image)
        .Field("CanScrollHorizontally", &ScenarioCategory::canScrollHorizontally)
        .Field("CanScrollVertically", &ScenarioCategory::canScrollVertically)
        .Field("SubCategories", &ScenarioCategory::subCategories)
        .Field("ScenarioIds", &ScenarioCategory::scenarioIds)
        .Field("Scenarios", &ScenarioCategory::categorizedScenarios)
        .Field("MapStickers", &ScenarioCategory::mapStickers)
        .SkipsBadItems() // one that lacks a condition would come too early
        .Field("Background", &ScenarioCategory::background)
        .Field("X", &ScenarioCategory::x)
        .Field("Y", &ScenarioCategory::y)
        .Field("PivotX", &ScenarioCategory::pivotX)
        .Field("PivotY", &ScenarioCategory::pivotY)
        .Field("MapWidth", &ScenarioCategory::mapWidth)
        .Field("MapHeight", &ScenarioCategory::mapHeight)
        .Field("MapStartX", &ScenarioCategory::mapStartX)
        .Field("MapStartY", &ScenarioCategory::mapStartY)
        .Field("MapBackgroundColor", &ScenarioCategory::mapBackgroundColor)
        .Field("BackgroundColor", &ScenarioCategory::backgroundColor);
}

std::vector<Ref<Scenario>> ScenarioCategory::GetAllScenarios() const {
    std::vector<Ref<Scenario>> all;
    // Each sub-category gives its full list before the category's own scenarios follow. With A in
    // this one, and B and C in its only sub-category, the result is B, C, A.
    for (auto& category : subCategories)
        for (auto& scenario : category->GetAllScenarios()) all.push_back(scenario);
    all.insert(all.end(), scenarios.begin(), scenarios.end());
    return all;
}

int ScenarioCategory::GetNumCertified() const {
    // Goes with GetNumScenarios, which leaves out the sub-categories too, so the two can be shown
    // as a ratio.
    return static_cast<int>(
        std::ranges::count_if(scenarios, [](auto& scenario) { return scenario->playerData.IsCertified(); }));
}

bool ScenarioCategory::HasChildren() const {
    // Sub-categories alone aren't enough: a tree of empty categories gives false.
    return !scenarios.empty() || std::ranges::any_of(subCategories, [](auto& each) { return each->HasChildren(); });
}

}
