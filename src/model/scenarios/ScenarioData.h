#pragma once

#include <optional>
#include <unordered_set>

#include "engine/promises/Promise.h"
#include "model/scenarios/ScenarioCategory.h"

namespace merivo {

class VersionedResourceDependency;
namespace backend {
struct Scorecard;
struct UserStatusWrapper;
}

struct ScenarioConfig {
    static void Describe(TypeBuilder<ScenarioConfig>& type);
    int numStarsToCertify = 0; ///< where the scenario says nothing else
};

/// The catalogue: all scenarios that the learner may play, in a tree of categories, with the learner's progress.
class ScenarioData : public Shared {
    TYPE(ScenarioData, Shared)
    static void Describe(TypeBuilder<ScenarioData>& type);

public:
    static constexpr std::string_view ConsumerId = "8D24560E-77E8-4D72-B8DF-42773E5CC89D";

    /// None before the first load. Each load makes a new one.
    static const Ref<ScenarioData>& Data();
    /// Loads the document and brings it in line with the learner.
    static Promise<> Initialize(const std::string& text);
    static void ParseScenarioData(const std::string& text);
    /// Asks the backend which scenarios the learner may play, and how they went. Never rejects.
    static Promise<> ResolveUserScenarioAccessAndProgress();
    static bool DataHasBeenUpdatedBefore();
    /// There are other scenarios, or new progress.
    static IEngineEvent<>& ScenariosUpdated();
    /// The pictures of the scenarios.
    static std::vector<VersionedResourceDependency> GetResources();

    ~ScenarioData() override;

    // The first one that fits, or none. Categories are looked for in what is shown.
    Ref<Scenario> GetScenario(int scenarioId) const;
    Ref<Scenario> GetScenario(const std::string& scenarioToken) const;
    Ref<Scenario> GetScenarioByResourceId(const std::string& resourceId) const;
    Ref<ScenarioCategory> GetCategory(int categoryId) const;
    Ref<ScenarioCategory> GetCategory(const std::string& categoryResourceId) const;
    Ref<ScenarioCategory> GetParent(const Ref<ScenarioCategory>& category) const;

    /// Each category before those below it.
    std::vector<Ref<ScenarioCategory>> GetAllCategories() const;
    /// Whatever is shown.
    std::vector<Ref<ScenarioCategory>> GetAllOriginalCategories() const;
    /// Those that are in a category.
    std::vector<Ref<Scenario>> GetActiveScenarios() const;
    int GetTotalHighscore() const;

    /// Shows only what lies below one category, named by its id or resource id; without a name everything.
    void UpdateRootScenarioCategories(const std::optional<std::string>& rootScenarioCategory, bool sendUpdate);
    const Ref<ScenarioCategory>& RootCategory() const { return rootCategory; }
    /// Whether the learner may not play all scenarios.
    bool HasNonAccessibleScenarios() const { return hasNonAccessibleScenarios; }

    std::vector<Ref<Scenario>> scenarios;
    std::vector<Ref<ScenarioCategory>> originalCategories;
    std::vector<Ref<ScenarioCategory>> categories; ///< the top level of what is shown
    std::optional<ScenarioConfig> scenarioConfig;

private:
    void FillCategories();
    /// From the document, when the present one is for somebody else, or has nothing left that could be played.
    static void ReloadForLearner();
    static void AnnounceUpdate();

    static Promise<> ResolveApplicationScenarioAccess();
    static Promise<> ResolveUserState();
    void KeepScenarios(const std::unordered_set<std::string>& tokens);
    void Remove(const Ref<Scenario>& scenario);
    void ApplyUserState(const backend::UserStatusWrapper& state);

    std::optional<std::string> currentRootCategory;
    Ref<ScenarioCategory> rootCategory;
    bool hasNonAccessibleScenarios = false;
};

}
