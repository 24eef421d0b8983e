/*
 * Shows the scenarios of the root category as a row of cards and publishes the one that the
 * learner picks. The manager listens for updated scenarios, finds or creates a card by scenario
 * id, hands it the new record and then arranges the row. A card follows the player data of its
 * record, and a click either selects the scenario or, if it is locked, tells what would open it.
 * The cards share one flag, so that a second click can't select another scenario while one is
 * starting. Most methods of a card need SetScenario to have run before.
 */
#include "app/shell/menu/ScenarioView.h"

#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/shell/client/RunRules.h"
#include "engine/scene/Scene.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LineLayout.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/CompositeFormat.h"
#include "foundation/extensions/Strings.h"
#include "model/notifications/Notification.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scenarios/ScoreUtility.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"
#include "ui/components/LoadingScreen.h"

namespace merivo {

// Shared by all cards: the click that selects a scenario turns it off for the others too.
static PerRun<bool> canBeClicked;

bool ScenarioView::CanBeClicked() { return *canBeClicked; }
void ScenarioView::SetCanBeClicked(bool value) { *canBeClicked = value; }

void ScenarioView::Describe(TypeBuilder<ScenarioView>& type) {
    type.Refers(&ScenarioView::scenario)
        .Refers(&ScenarioView::button)
        .Refers(&ScenarioView::lockNotice)
        .Property("ScenarioName", &ScenarioView::scenarioName)
        .Property("HighScore", &ScenarioView::highScore)
        .Property("HighScoreText", &ScenarioView::highScoreText)
        .Property("HighScoreStars", &ScenarioView::highScoreStars)
        .Property("HighScoreShare", &ScenarioView::highScoreShare)
        .Property("Image", &ScenarioView::image)
        .Property("IsLocked", &ScenarioView::isLocked);
}

void ScenarioView::Created() {
    button = GetComponent<XuiButton>();
    if (button) button->OnClicked().Subscribe(Bind<&ScenarioView::HandleButtonClicked>(this));
    Localizer::Register(*this);
    // Each card listens, so its notice also goes when the scenario was picked on another card.
    EventBus::Subscribe<ModuleEvent::Selected>(Bind<&ScenarioView::TakeBackLockNotice>(this));
}

void ScenarioView::SetScenario(const Ref<merivo::Scenario>& value) {
    // A catalogue that was loaded anew has other records of the same scenarios.
    if (scenario) scenario->PlayerDataUpdated().RemoveListener(Bind<&ScenarioView::HandlePlayerDataUpdated>(this));
    scenario = value;
    SetScenarioName(scenario->GetName());
    ShowHighScore(
        ScoreUtility::StarsFromScoreAndMaxStarsThresholdScore(scenario->playerData.highscore, scenario->maxScore));
    SetImage(scenario->image);
    scenario->PlayerDataUpdated().Subscribe(Bind<&ScenarioView::HandlePlayerDataUpdated>(this));
    CheckScenarioLock();
}

void ScenarioView::ShowHighScore(int stars) {
    int score = scenario->playerData.highscore;
    SetHighScore(score);
    ShowPoints();
    SetHighScoreStars(stars);
    // 450 of 600 points give 0.75, and 700 of 600 are cut to 1. A maximum of 0 is raised to 1, so
    // nothing is divided by zero.
    highScoreShare.Set(this, Clamp01(static_cast<float>(score) / static_cast<float>(std::max(scenario->maxScore, 1))));
}

void ScenarioView::ShowPoints() {
    SetHighScoreText(CompositeFormat("{0} {1}", {std::to_string(HighScore()), Texts::Get("lbl_points")}));
}

void ScenarioView::SetImage(const std::string& resourceId) {
    if (resourceId.empty()) return;
    // Remembers the latest request. If A is asked for, then B, and A arrives last, the ids differ
    // and A is dropped. An empty id keeps the picture as it is.
    imageId = resourceId;
    VersionedSprite::GetEventually(resourceId).Then(this, [this, resourceId](const Ref<Sprite>& sprite) {
        if (imageId == resourceId) SetImage(sprite);
    });
}

void ScenarioView::Localize() {
    // Created registers the card for texts before it has a scenario.
    if (!scenario) return;
    SetImage(scenario->image);
    SetScenarioName(scenario->GetName());
    ShowPoints();
}

void ScenarioView::CheckScenarioLock() { SetIsLocked(scenario->IsLocked()); }

void ScenarioView::HandlePlayerDataUpdated() {
    ShowHighScore(scenario->playerData.stars);
    CheckScenarioLock();
}

void ScenarioView::HandleButtonClicked() {
    // Without time left they are closed too, but then the learner hears why.
    const bool isStarting = !CanBeClicked() && RunRules::HasTimeLeft();
    // The lock is checked first, so a locked card explains itself even while another scenario is
    // starting.
    if (scenario && isLocked) return TellWhatOpensIt();
    if (!scenario || isStarting || !RunRules::MayStartRun()) return;
    // Turned off before publishing, so that a click made while the event is handled finds it
    // closed.
    SetCanBeClicked(false);
    EventBus::Publish(New<ModuleEvent::Selected>(scenario));
    // One that can't be played leaves the learner here.
    if (Scenes::FindActive<ModuleManager>() && !ModuleManager::CurrentModule()) SetCanBeClicked(true);
}

/// With blanks around the word between them.
static std::string List(const char* token, const std::vector<std::string>& parts) {
    return Join(" " + Texts::Get(token) + " ", parts);
}

/// "play “First day” and “The morning rush”": what is still to be done on one of the ways to a scenario.
static std::string DescribeWay(const ScenarioDependencyContainer& way) {
    // Gathers what is still unmet, grouped by type in the order of the list below. With two
    // scenarios left to play and one to certify, the two names are joined within the "lock_played"
    // text, and that step is then joined to the "lock_certified" one. A type with nothing left
    // adds no step.
    std::vector<std::string> steps;
    for (auto [type, token] : {std::pair(DependencyType::Played, "lock_played"),
                               {DependencyType::Certified, "lock_certified"},
                               {DependencyType::Perfected, "lock_perfected"}}) {
        std::vector<std::string> names;
        for (auto& dependency : way.dependencies)
            if (dependency.dependencyType == type)
                for (auto& other : ScenarioPlayerData::ScenariosOf(dependency))
                    if (!ScenarioPlayerData::CheckScenarioDependency(*other, type))
                        names.push_back(Texts::GetFilled("lock_name", {other->GetName()}));
        if (!names.empty()) steps.push_back(Texts::GetFilled(token, {List("list_and", names)}));
    }
    return List("list_and", steps);
}

std::optional<std::string> ScenarioView::DescribeWhatOpens(const merivo::Scenario& scenario) {
    if (!Texts::TryGet("scenario_locked")) return {};
    std::vector<std::string> ways;
    // Each container is an alternative, hence "list_or" here and "list_and" within a way.
    for (auto& way : scenario.dependencies) ways.push_back(DescribeWay(way));
    return Texts::GetFilled("scenario_locked", {List("list_or", ways)});
}

void ScenarioView::TellWhatOpensIt() {
    const auto text = DescribeWhatOpens(*scenario);
    if (!text) return;
    // Otherwise repeated clicks on the same card would pile up notices.
    TakeBackLockNotice();
    lockNotice = New<Notification>(*text, scenario->GetName());
    EventBus::Publish(lockNotice);
    constexpr double lettersPerSecond = 14;
    // Leaves time to read: a text of 140 characters stays for 2 + 140 / 14 = 12 seconds.
    lockNotice->Expire(2 + static_cast<double>(text->size()) / lettersPerSecond);
}

/// It would lie over the scenario that the learner opens instead.
void ScenarioView::TakeBackLockNotice() {
    // The member is emptied first, so a second call finds nothing to dismiss.
    if (auto notice = std::exchange(lockNotice, nullptr); notice && !notice->IsConsumed()) notice->Dismiss();
}

void ScenarioViewManager::Describe(TypeBuilder<ScenarioViewManager>& type) {
    type.Field("scenarioViewTemplate", &ScenarioViewManager::scenarioViewTemplate)
        .Field("scrollRect", &ScenarioViewManager::scrollRect)
        .Refers(&ScenarioViewManager::scenarioViews)
        .Property("HasNothing", &ScenarioViewManager::hasNothing)
        .Method("AskAgain", &ScenarioViewManager::AskAgain);
}

void ScenarioViewManager::OnAwake() {
    Lowlander::OnAwake();
    ScenarioData::ScenariosUpdated().Subscribe(Bind<&ScenarioViewManager::HandleScenariosUpdated>(this));
}

void ScenarioViewManager::OnStart() {
    Lowlander::OnStart();
    // Clears out what lies in the content besides the cards. Cards from an update that came before
    // the start are in scenarioViews and stay.
    for (auto& child : scrollRect->Content()->Host().Children())
        if (std::ranges::none_of(scenarioViews, [&](auto& view) { return &view->Host() == child.Get(); }))
            Destroy(child);
    // Makes up for an update that was published before OnAwake subscribed.
    if (ScenarioData::DataHasBeenUpdatedBefore()) UpdateFromRootScenarioCategory();
}

void ScenarioViewManager::UpdateFromRootScenarioCategory() {
    auto root = ScenarioData::Data() ? ScenarioData::Data()->GetCategory(0) : nullptr;
    UpdateViews(root ? root->scenarios : std::vector<Ref<Scenario>>());
    // Judged by the cards and not by the list: UpdateViews leaves existing cards alone when the
    // list is empty, so an empty update after a filled one doesn't set it.
    hasNothing.Set(this, scenarioViews.empty());
}

void ScenarioViewManager::AskAgain() {
    LoadingScreen::Show().Then(this, &ScenarioData::ResolveUserScenarioAccessAndProgress).Then(this, [] {
        return LoadingScreen::Hide();
    });
}

void ScenarioViewManager::UpdateViews(const std::vector<Ref<Scenario>>& scenarios) {
    const bool isVerbose = Allow(DebugFilter(), DebugLevel::Verbose);
    if (isVerbose) Console::Log(Log::Message(this, "Updating scenario views."), this);
    if (scenarios.empty()) {
        if (Allow(DebugFilter(), DebugLevel::Warning))
            Console::Warning(Log::Message(this, "Scenario list was null or empty."), this);
        return;
    }
    for (auto& scenario : scenarios) {
        if (isVerbose) Console::Log(Log::Message(this, "Setting up scenario id:" + std::to_string(scenario->id)), this);
        auto view = GetOrCreateView(scenario->id);
        view->SetScenario(scenario);
        // Listed only after SetScenario, because GetOrCreateView reads the scenario id of each
        // listed card and would meet a null one otherwise.
        if (std::ranges::find(scenarioViews, view) == scenarioViews.end()) scenarioViews.push_back(view);
    }
    Arrange();
    auto& content = *scrollRect->Content();
    content.SetAnchoredPosition({0, content.AnchoredPosition().y, 0});
}

void ScenarioViewManager::Arrange() {
    if (!scrollRect || !scenarioViewTemplate || scenarioViews.empty()) return;
    auto& content = *scrollRect->Content();
    auto size = scenarioViewTemplate->GetComponent<LayoutElement>();
    auto row = content.GetComponent<RowLayout>();
    auto count = static_cast<float>(scenarioViews.size());
    // Five cards of 300 with a spacing of 20 need 5 * 300 + 4 * 20 = 1580. In a width of 1200 that
    // is too long, so the row scrolls and starts at the left; three cards need 940 and are centred
    // without scrolling.
    float needed = count * (size ? size->PreferredSize(Axis::Horizontal) : 0);
    if (row) needed += (count - 1) * row->Spacing();

    bool isTooLong = Host().Rect()->Size().x < needed;
    scrollRect->SetEnabled(isTooLong);
    const Vector2 pivot{isTooLong ? 0 : 0.5f, 0.5f};
    // With the same pivot the row keeps its position, so arranging it again doesn't scroll it
    // back.
    if (content.Pivot() == pivot) return;
    content.SetPivot(pivot);
    content.SetAnchoredPosition({0, content.AnchoredPosition().y, 0});
}

// A new card comes back without a scenario and isn't listed yet; both are left to the caller.
Ref<ScenarioView> ScenarioViewManager::GetOrCreateView(int scenarioId) {
    for (auto& view : scenarioViews)
        if (view->Scenario()->id == scenarioId) return view;
    auto view = Instantiate(scenarioViewTemplate, &scrollRect->Content()->Host());
    view->Host().SetActive(true);
    if (Allow(DebugFilter(), DebugLevel::Verbose))
        Console::Log(Log::Message(this, "Created view for scenario id: " + std::to_string(scenarioId)), this);
    return view;
}

}
