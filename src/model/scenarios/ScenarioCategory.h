#pragma once

#include "model/scenarios/Scenario.h"
#include "model/scenarios/ScenarioMapSticker.h"

namespace merivo {

/// Where a scenario stands on the map of its category.
struct CategorizedScenario {
    static void Describe(TypeBuilder<CategorizedScenario>& type);
    std::string resourceId, backgroundColor;
    float x = 0, y = 0, pivotX = 0, pivotY = 0;
};

/// A group of scenarios, and of other categories, with a map.
class ScenarioCategory : public ResourceElement {
    TYPE(ScenarioCategory, ResourceElement)
    static void Describe(TypeBuilder<ScenarioCategory>& type);

public:
    // For views of categories without colours of their own; alpha comes first.
    static constexpr std::string_view FallbackMapBackgroundColor = "FF333333";
    static constexpr std::string_view FallbackMapItemBackgroundColor = "DD000000";

    /// Those of the sub-categories first. One that is in several of them comes several times.
    std::vector<Ref<Scenario>> GetAllScenarios() const;
    int GetNumScenarios() const { return static_cast<int>(scenarios.size()); }
    int GetNumCertified() const;
    /// Whether there is a scenario in it or below it.
    bool HasChildren() const;

    int id = 0;
    LocalizedString name, description;
    std::string image;
    std::vector<Ref<ScenarioCategory>> subCategories;
    std::vector<int> scenarioIds;
    std::vector<Ref<Scenario>> scenarios; ///< with these ids
    std::vector<CategorizedScenario> categorizedScenarios;
    std::vector<Ref<ScenarioMapSticker>> mapStickers;
    MediaElement background;
    std::string backgroundColor, mapBackgroundColor;
    float x = 0, y = 0, pivotX = 0.5f, pivotY = 0.5f;
    int mapWidth = 0, mapHeight = 0;
    float mapStartX = 0, mapStartY = 0;
    bool canScrollHorizontally = false, canScrollVertically = false;
};

}
