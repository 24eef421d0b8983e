/*
 * Shows how a run went and lets the learner replay it or leave. Selecting a module puts the score
 * back to 0 and starts to fetch the badges; Initialize later hands the result to Fill, which sets
 * the observables, builds the challenge tiles, composes the feedback and starts the animation of
 * stars and signs. Fill depends on its order: hasChallenges, isCertified and isPerfected have to
 * be set before the lines that read them, and the lit stars before Celebrate. Tiles and feedback
 * take their counts from the same challenge views, so they agree.
 */
#include "app/shell/menu/SummaryPanel.h"

#include "app/AppUtils.h"
#include "app/scenario/hud/ChallengeViews.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/RunContent.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/shell/UiEvent.h"
#include "app/shell/client/RunRules.h"
#include "engine/ui/GridLayout.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/ScrollBar.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "gui/texts/LocalizedUIText.h"
#include "minigames/framework/content/MinigameContainer.h"
#include "minigames/framework/wiki/Wiki.h"
#include "model/challenges/Challenges.h"
#include "services/content/VersionedResources.h"
#include "ui/components/GraphicTweens.h"
#include "ui/components/XuiShowable.h"
#include "ui/styling/ThemeColors.h"

namespace merivo {

void ChallengeSummary::Describe(TypeBuilder<ChallengeSummary>& type) {
    type.Property("Icon", &ChallengeSummary::icon)
        .Property("Count", &ChallengeSummary::count)
        .Property("Description", &ChallengeSummary::description);
}

void StarDisplay::Describe(TypeBuilder<StarDisplay>& type) {
    type.Field("lights", &StarDisplay::lights).Property("LitStars", &StarDisplay::litStars);
}

// Shared by PopIn and GiveOneByOne, so that the time the latter returns fits the tween.
static constexpr float PopTime = 0.35f;

// Whatever still runs on the object is killed first, or a tween left from an earlier run would go
// on changing the scale. At scale zero the object stays unseen until its delay is over.
static void PopIn(const Ref<SceneObject>& object, float delay) {
    Tweens::Kill(object);
    object->SetLocalScale({});
    TweenScale(object, 1, PopTime)->SetEase(Ease::OutBack)->SetDelay(delay);
}

// Star i starts at delay + i * 0.12 seconds. With a delay of 0.3 and three lit stars they start at
// 0.3, 0.42 and 0.54; the loop leaves delay at 0.66, and 0.66 - 0.12 + 0.35 gives 0.89, the end of
// the last tween.
float StarDisplay::GiveOneByOne(float delay) {
    constexpr float between = 0.12f;
    // Bounded by the lights too: five lit stars on a display with three lights pop three.
    for (int i = 0; i < std::min(LitStars(), static_cast<int>(lights.size())); i++, delay += between)
        PopIn(lights[i], delay);
    return delay - between + PopTime;
}

void AnimatedProgressBar::Describe(TypeBuilder<AnimatedProgressBar>& type) {
    type.Refers(&AnimatedProgressBar::image)
        .Refers(&AnimatedProgressBar::tween)
        .Method("AnimateBar", &AnimatedProgressBar::AnimateBar, {"toPercent"});
}

// The earlier tween has to go, or two would pull at the same fill. The new one sets out from the
// fill reached so far, so calls in quick succession don't make the bar jump.
void AnimatedProgressBar::AnimateBar(float toPercent) {
    if (tween) tween->Kill();
    tween = Tweens::To(image, &Image::FillAmount, &Image::SetFillAmount, toPercent, 0.1f);
}

// Nothing in this class assigns the members given as Field. The code uses most of them unchecked,
// such as starDisplay, scrollRect and the buttons; only details, certifySign and perfectSign may
// be missing.
void SummaryPanel::Describe(TypeBuilder<SummaryPanel>& type) {
    type.Field("challengeSummaryTemplate", &SummaryPanel::challengeSummaryTemplate)
        .Field("challengeSummaryParent", &SummaryPanel::challengeSummaryParent)
        .Field("starDisplay", &SummaryPanel::starDisplay)
        .Field("certifySign", &SummaryPanel::certifySign)
        .Field("perfectSign", &SummaryPanel::perfectSign)
        .Field("scrollRect", &SummaryPanel::scrollRect)
        .Field("replayButton", &SummaryPanel::replayButton)
        .Field("menuButton", &SummaryPanel::menuButton)
        .Field("certifyEncouragementText", &SummaryPanel::certifyEncouragementText)
        .Field("perfectEncouragementText", &SummaryPanel::perfectEncouragementText)
        .Field("details", &SummaryPanel::details)
        .Field("defaultCertifyBadge", &SummaryPanel::defaultCertifyBadge)
        .Field("defaultPerfectBadge", &SummaryPanel::defaultPerfectBadge)
        .Refers(&SummaryPanel::articles)
        .Property("ModuleName", &SummaryPanel::moduleName)
        .Property("DisplayedFeedback", &SummaryPanel::displayedFeedback)
        .Property("HasChallenges", &SummaryPanel::hasChallenges)
        .Property("HasArticles", &SummaryPanel::hasArticles)
        .Method("ShowArticles", &SummaryPanel::ShowArticles)
        .Property("DisplayedScore", &SummaryPanel::displayedScore)
        .Property("IsCertified", &SummaryPanel::isCertified)
        .Property("IsPerfected", &SummaryPanel::isPerfected)
        .Property("CertifyBadge", &SummaryPanel::certifyBadge)
        .Property("PerfectBadge", &SummaryPanel::perfectBadge);
}

void SummaryPanel::OnAwake() {
    Lowlander::OnAwake();
    EventBus::Subscribe(Bind<&SummaryPanel::HandleModuleSelected>(this));
    replayButton->OnClicked().Subscribe(Bind<&SummaryPanel::HandleReplayButtonClicked>(this));
    menuButton->OnClicked().Subscribe(Bind<&SummaryPanel::HandleMenuButtonClicked>(this));
}

void SummaryPanel::OnStart() {
    Lowlander::OnStart();
    // The theme's colour may not be known yet at the start, so this waits for it. Inactive texts
    // are included because Fill hides an encouragement once its goal is reached, and it may be
    // shown again after another run.
    Execute::OnCondition(&ThemeColors::HasBeenSet, Bind(this, [this] {
        for (auto& encouragement : {certifyEncouragementText, perfectEncouragementText})
            for (auto& text : encouragement->FindAllBelow<RichTextUi>(Inactive::Include))
                text->SetColor(ThemeColors::Primary());
    }));
}

// While the run plays there is time to fetch them.
void SummaryPanel::HandleModuleSelected(const ModuleEvent::Selected& message) {
    displayedScore.Set(this, 0); // the next one is counted up from there, not down from that of another run
    // The number goes up once, when the lambda is made, so both badges of a selection share it. If
    // a sprite asked for by selection 1 arrives when selections is already 2, the comparison drops
    // it.
    auto load = [this, selection = ++selections](const std::string& name, const Ref<Sprite>& fallback,
                                                 SpriteObservable SummaryPanel::* badge) {
        (this->*badge).Set(this, fallback); // one that doesn't come mustn't leave that of another scenario
        // A scenario without a badge of its own keeps the fallback that was just set.
        if (!name.empty())
            VersionedSprite::Get(name).Then(this, [=, this](const Ref<Sprite>& sprite) {
                if (selection == selections) (this->*badge).Set(this, sprite); // nor may one that comes too late
            });
    };
    load(message.Scenario()->certifiedBadge, defaultCertifyBadge, &SummaryPanel::certifyBadge);
    load(message.Scenario()->perfectedBadge, defaultPerfectBadge, &SummaryPanel::perfectBadge);
}

// Does nothing if there is no panel or no module, so callers needn't check for either.
void SummaryPanel::Initialize(const Ref<FlowModule>& module, int score, int stars) {
    if (Exists() && module) Self()->Fill(module, score, stars);
}

/// Those about the scenario, and those that its quizzes recommend.
static Wiki::Articles FindArticles(const Scenario& scenario) {
    // The scenario's own articles come first, then those of each quiz in turn, obligatory before
    // recommended. An article that two quizzes name is listed once, at its first place.
    auto found = Wiki::Data().GetArticles("", scenario.id);
    RunContent content(scenario);
    for (auto& quiz : content.Quizzes())
        for (auto* ids : {&quiz->obligatoryArticles, &quiz->recommendedArticles})
            for (auto& article : Wiki::Data().GetArticles(*ids))
                if (std::ranges::find(found, article) == found.end()) found.push_back(article);
    return found;
}

void SummaryPanel::Fill(const Ref<FlowModule>& module, int score, int stars) {
    auto& scenario = *module->Scenario();
    // Both click handlers switch the buttons off, and the same panel serves the next run.
    SetButtonsInteractable(true);
    if (auto panel = GetComponent<XuiShowable>()) panel->Show();
    SetUpChallenges(scenario.challenges);
    articles = FindArticles(scenario);
    hasArticles.Set(this, !articles.empty());
    displayedFeedback.Set(this, GenerateFeedbackText(module));
    moduleName.Set(this, scenario.GetName());
    displayedScore.Set(this, score);
    starDisplay->SetLitStars(stars);
    isCertified.Set(this, scenario.playerData.IsCertified(stars));
    certifyEncouragementText->SetActive(!isCertified);
    // The text may just have been hidden, hence the search among inactive ones. What goes into it
    // is the number of stars needed, not the number reached.
    if (auto text = certifyEncouragementText->FindBelow<LocalizedUIText>(Inactive::Include))
        text->FormatInjectValue(std::to_string(scenario.playerData.StarsToCertify()));
    // With a maxScore of 100, a score of 100 is perfect and 99 is not. With a maxScore of 0, a
    // score of 0 would pass the second test, so the first one is needed.
    isPerfected.Set(this, score > 0 && score >= scenario.maxScore); // some scenarios give no points
    perfectEncouragementText->SetActive(!isPerfected);
    Celebrate();

    // The text holds at least the line break after the star feedback, so a test for an empty
    // string would never hide the scroll view.
    bool hasFeedback = !IsNullOrWhiteSpace(displayedFeedback.Value());
    scrollRect->Host().SetActive(hasFeedback);
    if (details) details->SetActive(hasFeedback || hasChallenges);
    if (hasFeedback) AlignFeedbackSoon();
}

/// Once the card is there: first the stars, then what they have brought.
void SummaryPanel::Celebrate() {
    constexpr float cardIsThere = 0.3f;
    // Both signs start together when the last star has reached its size, 0.89 seconds after the
    // call for three stars.
    const float next = starDisplay->GiveOneByOne(cardIsThere);
    if (isCertified && certifySign) PopIn(certifySign, next);
    if (isPerfected && perfectSign) PopIn(perfectSign, next);
}

void SummaryPanel::ShowArticles() { EventBus::Publish(New<UiEvent::ShowWiki>(articles)); }

/// Once the scroll bar knows whether it is needed.
void SummaryPanel::AlignFeedbackSoon() { Execute::Delayed(0.1, Bind<&SummaryPanel::AlignFeedback>(this)); }

/// In the middle, or to be read from its start.
void SummaryPanel::AlignFeedback() {
    // A view without a bar counts as one that doesn't scroll, so its text is centred.
    bool scrolls = scrollRect->VerticalBar() && scrollRect->VerticalBar()->Host().IsActive();
    scrollRect->Content()->SetPivot({0.5f, scrolls ? 0 : 0.5f});
    // Position 1 is the start of the text.
    if (scrolls) scrollRect->SetVerticalPosition(1);
}

namespace {

struct MetChallenge {
    Ref<Challenge> challenge;
    int count;
};

// Empty if the challenge is unknown or has no view in this run. Callers leave such a challenge out
// instead of showing it with a count of 0.
std::optional<MetChallenge> Find(const ScenarioChallenge& wanted) {
    auto challenge = Challenges::TryGetByResourceId(wanted.challengeResourceId);
    auto view = challenge ? ChallengeViewManager::TryGetView(challenge->identifier) : nullptr;
    if (!view) return {};
    return MetChallenge{challenge, view->TotalCount()};
}

}

// Can be called again: the old tiles go first, and hasChallenges only becomes true with the first
// new tile. If none of the challenges was met, it stays false.
void SummaryPanel::SetUpChallenges(const std::vector<Ref<ScenarioChallenge>>& challenges) {
    hasChallenges.Set(this, false);
    Utils::DestroyChildren(challengeSummaryParent->Host());
    for (auto& wanted : challenges) {
        auto met = Find(*wanted);
        if (!met) continue;
        auto tile = Instantiate(challengeSummaryTemplate, &challengeSummaryParent->Host());
        tile->Host().SetActive(true);
        tile->SetCount(met->count);
        tile->SetDescription(met->challenge->description.Value());
        // The tile is shown at once and gets its icon when the sprite has come.
        if (!met->challenge->icon.empty())
            VersionedSprite::Get(met->challenge->icon).Then(tile, [tile = tile.Get()](const Ref<Sprite>& sprite) {
                tile->SetIcon(sprite);
            });
        hasChallenges.Set(this, true);
    }
    if (auto grid = challengeSummaryParent->GetComponent<GridLayout>()) grid->SetColumns(challenges.size() > 1 ? 2 : 1);
}

// The stars are read from the ScoreManager at the time of the call, so it must still hold the
// result of this run. Feedback "Well done" and one challenge with "Good calls" give these two
// lines with a blank one between them.
std::string SummaryPanel::GenerateFeedbackText(const Ref<FlowModule>& module) {
    auto& scenario = *module->Scenario();
    std::string text = scenario.GetFeedbackForStars(ScoreManager::GetCurrentStars()) + "\n";
    for (auto& wanted : scenario.challenges) {
        auto met = Find(*wanted);
        auto feedback = met ? wanted->GetFeedbackForChallengeCount(met->count) : std::string();
        // A challenge without words for its count adds no blank lines either.
        if (!IsNullOrWhiteSpace(feedback)) text += "\n" + feedback + "\n";
    }
    return text;
}

void SummaryPanel::SetButtonsInteractable(bool value) {
    replayButton->SetIsInteractable(value);
    menuButton->SetIsInteractable(value);
}

void SummaryPanel::HandleReplayButtonClicked() {
    // Asked before the buttons are switched off: after a refusal the learner can still use both of
    // them.
    if (!RunRules::MayStartRun()) return;
    SetButtonsInteractable(false);
    ModuleManager::RestartCurrentModule();
}

void SummaryPanel::HandleMenuButtonClicked() {
    // Off before leaving, so that a second tap can't ask for another exit or a replay.
    SetButtonsInteractable(false);
    ModuleManager::ExitToMainMenu(false, 0);
}

}
