/*
 * Keeps the current catalogue of scenarios and the text it was read from. Initialize parses a
 * document, links the scenarios to their categories and then asks for the learner's access and
 * progress. Parsing puts a new ScenarioData in the shared state, so the same text can be read
 * again when another learner comes. Most look-ups of categories work on the shown part of the
 * tree, which UpdateRootScenarioCategories narrows or widens, while originalCategories keeps the
 * full one.
 */
#include "model/scenarios/ScenarioData.h"

#include <charconv>
#include <unordered_map>

#include "engine/core/PerRun.h"
#include "engine/records/XmlConverter.h"
#include "engine/records/XmlNodes.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "services/backend/Api.h"
#include "services/config/App.h"
#include "services/content/VersionedResourceDependency.h"

namespace merivo {

using Categories = std::vector<Ref<ScenarioCategory>>;

namespace {

struct State {
    Ref<ScenarioData> data;
    std::string text;    ///< for the next learner, who may play other scenarios
    std::string learner; ///< whom `data` was made for
    bool hasBeenUpdated = false;
    Event<> scenariosUpdated;
};
PerRun<State> state;

const std::string& CurrentLearner() { return API::CurrentSession().cacheFolder; }

template <class Item, class Key, class Projection>
Ref<Item> FindFirst(const std::vector<Ref<Item>>& items, const Key& key, Projection projection) {
    // The key is compared with whatever member the projection points to, so one search serves ids,
    // tokens and resource ids. The items must not be none. The result is a Ref of its own, as
    // callers also pass lists that end with the call.
    for (auto& item : items)
        if (std::invoke(projection, *item) == key) return item;
    return {};
}

void AddWithSubCategories(const Categories& categories, Categories& all) {
    for (auto& category : categories) {
        all.push_back(category);
        AddWithSubCategories(category->subCategories, all);
    }
}

std::optional<int> ParseId(const std::string& text) {
    int id = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), id);
    // The whole text must be a number: "12" gives 12, while "12a", "-3", an empty text and a
    // number too large for an int give none.
    if (error != std::errc() || end != text.data() + text.size() || id < 0) return {};
    return id;
}

}

void ScenarioConfig::Describe(TypeBuilder<ScenarioConfig>& type) {
    type.Field("NumStarsToCertify", &ScenarioConfig::numStarsToCertify);
}

void ScenarioData::Describe(TypeBuilder<ScenarioData>& type) {
    type.Field("Scenarios", &ScenarioData::scenarios)
        .SkipsBadItems()
        .Field("Categories", &ScenarioData::originalCategories)
        .Field("ScenarioConfig", &ScenarioData::scenarioConfig)
        .SkipsBadItems(); // without its number everybody would be certified
}

// Refers to the slot in the state, whose content changes with the next load. Whoever needs the
// same catalogue for longer must copy the Ref.
const Ref<ScenarioData>& ScenarioData::Data() { return state->data; }
bool ScenarioData::DataHasBeenUpdatedBefore() { return state->hasBeenUpdated; }
IEngineEvent<>& ScenarioData::ScenariosUpdated() { return state->scenariosUpdated; }

void ScenarioData::AnnounceUpdate() {
    // Set before the event, so that listeners already see it.
    state->hasBeenUpdated = true;
    state->scenariosUpdated.Invoke();
}

Promise<> ScenarioData::Initialize(const std::string& text) {
    Console::Log(Log::Message(TypeOf<ScenarioData>(), "Scenarios downloaded! Getting player data"));
    // A failure to parse leaves this call as an exception and not as a rejected promise.
    ParseScenarioData(text);
    return ResolveUserScenarioAccessAndProgress();
}

/// One scenario with a broken tag, or a category with an odd number, keeps nobody from the others.
static Ref<ScenarioData> Read(const std::string& text) {
    auto read = [](const std::string& xml) {
        return XmlConverter::Deserialize<ScenarioData>(xml, {}, BadParts::AreLeftOut);
    };
    // The text is first read as it is. Only an XmlException leads to a second reading without the
    // broken scenarios, and if that fails too, the exception goes to the caller.
    try {
        return read(text);
    } catch (const XmlException&) {
        return read(WithoutBrokenElements(text, "Scenario"));
    }
}

void ScenarioData::ParseScenarioData(const std::string& text) {
    auto data = Read(text);
    // Stored before the check, so when nothing could be read, Data() is none as well. The text and
    // the learner of the last good load stay as they were.
    state->data = data;
    if (!data) throw FormatException("The scenarios are missing.");
    state->text = text;
    state->learner = CurrentLearner();

    // From here on the config can be taken as set.
    if (!data->scenarioConfig) {
        data->scenarioConfig = ScenarioConfig{4};
        Console::Warning(
            "Scenario.ScenarioConfig was auto-initialized because the downloaded resource did not contain any config");
    }
    data->categories = data->originalCategories;
    data->FillCategories();
    // Must come after FillCategories, which reaches only the categories that are shown: narrowed
    // earlier, those outside the root would stay without scenarios. No event is sent for this
    // step.
    if (auto root = App::TryGetArg("scenarioCategory")) data->UpdateRootScenarioCategories(root, false);
}

void ScenarioData::FillCategories() {
    std::unordered_map<int, Ref<Scenario>> byId;
    // emplace keeps the first scenario of an id and ignores later ones. Ids in a category without
    // a scenario are passed over.
    for (auto& scenario : scenarios) byId.emplace(scenario->id, scenario);
    for (auto& category : GetAllCategories())
        for (int id : category->scenarioIds)
            if (auto found = byId.find(id); found != byId.end()) category->scenarios.push_back(found->second);
}

// The new catalogue also starts with the root category given to the app, or with everything,
// whatever root was chosen since.
void ScenarioData::ReloadForLearner() {
    auto& data = state->data;
    if (!data) return;
    const bool hasLostAll = data->hasNonAccessibleScenarios && data->scenarios.empty();
    // ParseScenarioData writes to state->text, so it gets a copy and not a reference to that same
    // string.
    if (state->learner != CurrentLearner() || hasLostAll) ParseScenarioData(std::string(state->text));
}

ScenarioData::~ScenarioData() {
    // Others may hold a Ref to a scenario and keep it alive beyond the catalogue, so its waiting
    // is ended here.
    for (auto& scenario : scenarios)
        if (scenario) scenario->playerData.StopWaiting(); // the last one is none when its document was broken
}

std::vector<VersionedResourceDependency> ScenarioData::GetResources() {
    std::vector<VersionedResourceDependency> pictures;
    if (!Data()) return pictures;
    for (auto& scenario : Data()->scenarios)
        if (!scenario->image.empty()) pictures.emplace_back(scenario->image, VersionType::Image);
    return pictures;
}

Ref<Scenario> ScenarioData::GetScenario(int id) const { return FindFirst(scenarios, id, &Scenario::id); }

Ref<Scenario> ScenarioData::GetScenario(const std::string& token) const {
    return FindFirst(scenarios, token, &Scenario::scenarioToken);
}

Ref<Scenario> ScenarioData::GetScenarioByResourceId(const std::string& resourceId) const {
    return FindFirst(scenarios, resourceId, &Scenario::resourceId);
}

Ref<ScenarioCategory> ScenarioData::GetCategory(int id) const {
    return FindFirst(GetAllCategories(), id, &ScenarioCategory::id);
}

Ref<ScenarioCategory> ScenarioData::GetCategory(const std::string& resourceId) const {
    return FindFirst(GetAllCategories(), resourceId, &ScenarioCategory::resourceId);
}

Ref<ScenarioCategory> ScenarioData::GetParent(const Ref<ScenarioCategory>& category) const {
    // Looks only in what is shown, so a category at the top level there has no parent, even if it
    // has one in the full tree.
    for (auto& parent : GetAllCategories())
        if (std::ranges::find(parent->subCategories, category) != parent->subCategories.end()) return parent;
    return {};
}

Categories ScenarioData::GetAllCategories() const {
    Categories all;
    AddWithSubCategories(categories, all);
    return all;
}

Categories ScenarioData::GetAllOriginalCategories() const {
    Categories all;
    AddWithSubCategories(originalCategories, all);
    return all;
}

std::vector<Ref<Scenario>> ScenarioData::GetActiveScenarios() const {
    // Collects the resource ids first and then filters a copy of the list. This keeps the
    // catalogue's order, and a scenario that is in several categories doesn't come twice.
    std::unordered_set<std::string> inCategories;
    for (auto& category : GetAllCategories())
        for (auto& scenario : category->scenarios) inCategories.insert(scenario->resourceId);
    auto active = scenarios;
    std::erase_if(active, [&](auto& scenario) { return !inCategories.contains(scenario->resourceId); });
    return active;
}

int ScenarioData::GetTotalHighscore() const {
    int total = 0;
    // Counts scenarios outside the shown categories too.
    for (auto& scenario : scenarios) total += scenario->playerData.highscore;
    return total;
}

void ScenarioData::UpdateRootScenarioCategories(const std::optional<std::string>& name, bool sendUpdate) {
    // The same name again changes nothing and sends no event, even with sendUpdate.
    if (name == currentRootCategory) return;
    currentRootCategory = name;
    if (!name || name->empty()) {
        categories = originalCategories;
    } else {
        auto all = GetAllOriginalCategories();
        // A name that is a number is looked up as an id only; the resource id is tried for other
        // names. The search covers the full tree, so one can move from one root to another that
        // isn't shown.
        auto id = ParseId(*name);
        auto found = id ? FindFirst(all, *id, &ScenarioCategory::id) : nullptr;
        if (!id) found = FindFirst(all, *name, &ScenarioCategory::resourceId);
        if (found) {
            rootCategory = found;
            // A category without sub-categories is shown itself. Otherwise its sub-categories
            // become the top level, and it is no longer among GetAllCategories().
            categories = found->subCategories.empty() ? Categories{found} : found->subCategories;
        }
    }
    if (sendUpdate) state->scenariosUpdated.Invoke();
}

}
