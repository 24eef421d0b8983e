/*
 * Turns scores, minigame results and finished dialogues into steps of the chosen scenario's
 * challenges. The manager builds a view for each challenge it can find when a scenario is
 * selected, then passes events on to the views with the matching trigger as Progress,
 * ProgressByBonus or Rewind. A view makes one move at a time: while isAnimating is up, further
 * calls wait until EndMove. A full combo publishes a bonus score, which comes back through the
 * manager with isPayingBonus raised. Settle cuts the waiting short when the run ends.
 */
#include "app/scenario/hud/ChallengeViews.h"

#include "app/AppUtils.h"
#include "dialogue/DialogContext.h"
#include "engine/core/PerRun.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/execution/PromiseAdapters.h"
#include "foundation/extensions/Strings.h"
#include "model/notifications/Notification.h"
#include "model/scenarios/ScenarioChallenge.h"
#include "model/scoring/ScoreEventMessage.h"
#include "model/scoring/ScoringDefinition.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"
#include "ui/components/GraphicTweens.h"
#include "ui/components/XuiShowable.h"
#include "ui/styling/ThemeColors.h"
#include "world/audio/AudioManager.h"

namespace merivo {

namespace {

// Shared by the punch and the fill, so that a fill nobody waits for is over when the move ends.
constexpr float MoveSeconds = 0.5f;

struct State {
    // Whoever reads an entry tests it for null first.
    std::vector<Ref<ChallengeView>> views;
    // Up only during the Publish in PostComboBonusScore; Tell reads it to tell a bonus from an
    // ordinary score.
    bool isPayingBonus = false;
};
PerRun<State> state;

// Looks among inactive objects too, as the icon of a step not yet reached may be switched off. Can
// be null.
Ref<XuiShowable> ShowableOf(const ChallengeViewIcon& icon) {
    return icon.Host().FindBelow<XuiShowable>(Inactive::Include);
}

}

void ChallengeViewIcon::Describe(TypeBuilder<ChallengeViewIcon>& type) {
    // The setters pass these same names to Set; keep both in step.
    type.Property("Icon", &ChallengeViewIcon::icon).Property("IsActive", &ChallengeViewIcon::isActive);
}

// What both kinds do

void ChallengeView::Describe(TypeBuilder<ChallengeView>& type) {
    type.Refers(&ChallengeView::data)
        .Refers(&ChallengeView::picture)
        .Refers(&ChallengeView::waiting)
        .Method("Explain", &ChallengeView::Explain);
}

// Must come before anything that uses ComboCount, which reads data.
void ChallengeView::SetUp(const Ref<Challenge>& challenge) {
    data = challenge;
    identifier = challenge->identifier;
    totalCount = currentCount = 0;
    if (!IsNullOrWhiteSpace(challenge->icon))
        VersionedSprite::Get(challenge->icon).Then(this, [this](const Ref<Sprite>& sprite) {
            // Kept as well as shown: the large view may have no icons yet when the picture
            // arrives, and asks for it later.
            ShowIcon(picture = sprite);
        });
}

// A step tests isAnimating again when it runs, and queues itself anew if another has moved first.
// Steps already done are dropped here, so that Settle doesn't force them again.
void ChallengeView::WhenStill(std::function<void()> step) {
    std::erase_if(waiting, [](auto& each) { return each->HasExecuted(); });
    waiting.push_back(Execute::OnCondition([this] { return !isAnimating; }, Bind(this, std::move(step))));
}

void ChallengeView::Progress() {
    if (isAnimating) return WhenStill([this] { Progress(); });
    isAnimating = true;
    AudioManager::Instance()->PlayClipByName("TinyHit");
    currentCount++;
    totalCount++;
    // Noted before the animation, so that Settle can pay the bonus even if the move is never seen
    // to its end.
    isBonusDue = currentCount >= ComboCount();
    auto changed = ShowProgress();
    app::BlingExtensions::BlingMervDots(*changed, ThemeColors::Surface());
    PunchScale(changed, {0.5f, 0.5f, 0.5f}, MoveSeconds, 0, 0)
        ->OnComplete(Bind<&ChallengeView::HandleProgressShown>(this));
}

// With a combo of 3 a bonus can raise the count from 0 to 1 or from 1 to 2, but not from 2 to 3.
// The test comes after the wait, since the count may have changed meanwhile.
void ChallengeView::ProgressByBonus() {
    if (isAnimating) return WhenStill([this] { ProgressByBonus(); });
    if (currentCount + 1 < ComboCount()) Progress();
}

void ChallengeView::HandleProgressShown() {
    if (currentCount < ComboCount()) return EndMove();
    // Emptied before ShowCombo, whose bonus may count towards the next combo.
    currentCount = 0;
    ShowCombo().Then(this, [this] { EndMove(); });
}

// Ends the running move first, then each waiting one. The count is emptied and the move ended
// before the bonus is paid, because its score may come straight back to this view as a step of the
// next combo.
void ChallengeView::Settle() {
    auto settleMove = [this] {
        if (currentCount >= ComboCount()) currentCount = 0;
        EndMove();
        PayDueBonus();
    };
    settleMove();
    // Taken out of the member first: a step that has to wait again joins the new list, not the one
    // in the loop.
    for (auto& step : std::exchange(waiting, {})) {
        step->ForceExecute();
        settleMove();
    }
}

// Breaks the present combo only; totalCount stays. With nothing gained yet there is neither sound
// nor movement.
void ChallengeView::Rewind() {
    if (isAnimating) return WhenStill([this] { Rewind(); });
    if (currentCount == 0) return;
    isAnimating = true;
    currentCount = 0;
    AudioManager::Instance()->PlayClipByName("FailBoom");
    ShowRewind().Then(this, [this] { EndMove(); });
}

void ChallengeView::Explain() {
    auto news =
        New<Notification>(Texts::GetFilled("txt_challenge", {data->description.Value(), std::to_string(ComboCount())}),
                          data->name.Value());
    EventBus::Publish(news);
    constexpr double readingTime = 5;
    news->Expire(readingTime);
}

// Both ShowCombo and Settle get here for the same combo; whoever comes first lowers the flag and
// pays.
void ChallengeView::PayDueBonus() {
    if (std::exchange(isBonusDue, false)) PostComboBonusScore();
}

// Pays while the icons are still leaving. The view counts as moving until then, so its own share
// of the bonus waits for EndMove.
Promise<> ChallengeView::ShowCombo() {
    auto gone = ShowRewind();
    PayDueBonus();
    return gone;
}

void ChallengeView::PostComboBonusScore() {
    auto& bonus = data->comboBonusScoreDefinition;
    auto definition = IsNullOrWhiteSpace(bonus) ? nullptr : ScoringDefinition::TryGet(bonus);
    if (!definition) return;
    // Seen only by handlers that run within Publish. A step that has to wait remembers its kind by
    // calling ProgressByBonus again.
    state->isPayingBonus = true;
    EventBus::Publish(definition->CreateEvent(EventLocation::ScreenCenter()));
    state->isPayingBonus = false;
}

// Small ones

void ChallengeViewCompacted::Describe(TypeBuilder<ChallengeViewCompacted>& type) {
    type.Field("icon", &ChallengeViewCompacted::icon)
        .Field("backgroundFill", &ChallengeViewCompacted::backgroundFill)
        .Field("iconFill", &ChallengeViewCompacted::iconFill)
        .Field("activeShowable", &ChallengeViewCompacted::activeShowable);
}

void ChallengeViewCompacted::SetUp(const Ref<Challenge>& challenge) {
    BaseClass::SetUp(challenge);
    ShowAnew();
}

// Both images start together and take equally long, so the promise of the last one stands for
// both.
Promise<> ChallengeViewCompacted::FillTo(float amount) {
    Ref<Tween> fill;
    for (auto& image : {backgroundFill, iconFill})
        fill = Tweens::To(image, &Image::FillAmount, &Image::SetFillAmount, amount, MoveSeconds);
    return AsPromise(fill);
}

Ref<SceneObject> ChallengeViewCompacted::ShowProgress() {
    // Step 1 of 4 fills to 0.25. Without the casts, whole-number division would give 0 until the
    // combo is full.
    FillTo(static_cast<float>(CurrentCount()) / static_cast<float>(ComboCount())).MarkHandled(); // the view may go
    return &icon->Host();
}

// The full icon hides before it is emptied, so nobody sees it drain. If Settle has paid meanwhile,
// PayDueBonus does nothing.
Promise<> ChallengeViewCompacted::ShowCombo() {
    return activeShowable->Hide().Then(this, [this] {
        ShowAnew();
        PayDueBonus();
    });
}

void ChallengeViewCompacted::ShowAnew() {
    for (auto& image : {backgroundFill, iconFill}) image->SetFillAmount(0);
    activeShowable->ImmediateVisibility(true);
}

// Large ones

void ChallengeViewExpanded::Describe(TypeBuilder<ChallengeViewExpanded>& type) {
    type.Field("iconTemplate", &ChallengeViewExpanded::iconTemplate).Refers(&ChallengeViewExpanded::icons);
}

// Call it once for each view: icons are appended, and there has to be exactly one for each step.
// The template is switched off only after it was copied, as nothing here switches the copies on.
void ChallengeViewExpanded::SetUp(const Ref<Challenge>& challenge) {
    BaseClass::SetUp(challenge);
    for (int i = 0; i < ComboCount(); i++) icons.push_back(Instantiate(iconTemplate, &Host()));
    if (Icon()) ShowIcon(Icon()); // one that is on the device came before them
    iconTemplate->Host().SetActive(false);
}

void ChallengeViewExpanded::ShowIcon(const Ref<Sprite>& sprite) {
    for (auto& icon : icons) icon->SetIcon(sprite);
}

Ref<SceneObject> ChallengeViewExpanded::ShowProgress() {
    // The count is already raised: the first success has count 1 and lights icon 0. It stays
    // within 1 to ComboCount, as a full combo empties it before the next step.
    auto& icon = icons.at(CurrentCount() - 1);
    icon->SetIsActive(true);
    if (auto showable = ShowableOf(*icon)) showable->Show();
    return &icon->Host();
}

// All icons leave at once; the promise is that of the last one shown, or resolved already if none
// was.
Promise<> ChallengeViewExpanded::ShowRewind() {
    Promise<> gone = Promise<>::Resolved();
    for (auto& icon : icons) {
        icon->SetIsActive(false);
        if (auto showable = ShowableOf(*icon); showable && showable->IsShown()) gone = showable->Hide();
    }
    return gone;
}

// All of them

void ChallengeViewManager::Describe(TypeBuilder<ChallengeViewManager>& type) {
    type.Field("expandedTemplate", &ChallengeViewManager::expandedTemplate)
        .Field("compactedTemplate", &ChallengeViewManager::compactedTemplate);
}

Ref<ChallengeView> ChallengeViewManager::TryGetView(const std::string& identifier) {
    for (auto& view : state->views)
        if (view && view->Identifier() == identifier) return view;
    return {};
}

void ChallengeViewManager::SettleAll() {
    // Over a copy, since settling publishes scores, and a listener might change the list.
    for (auto& view : std::vector(state->views))
        if (view) view->Settle();
}

void ChallengeViewManager::Created() {
    // The list of views is shared beyond this object, so entries of an earlier manager have to go
    // first.
    ClearAll();
    using Manager = ChallengeViewManager;
    EventBus::Subscribe(Bind<&Manager::HandleSelected>(this));
    // ClearAll takes no message, so the event type has to be named here.
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&Manager::ClearAll>(this));
    EventBus::Subscribe(Bind<&Manager::HandleScore>(this));
    EventBus::Subscribe(Bind<&Manager::HandleMinigame>(this));
    EventBus::Subscribe(Bind<&Manager::HandleDialogStart>(this));
    EventBus::Subscribe(Bind<&Manager::HandleChoice>(this));
    EventBus::Subscribe(Bind<&Manager::HandleDialogEnd>(this));
}
void ChallengeViewManager::ClearAll() {
    Utils::DestroyChildren(Host());
    state->views.clear();
    dialogResults.clear();
}

void ChallengeViewManager::HandleSelected(const ModuleEvent::Selected& message) {
    ClearAll();
    auto& challenges = message.Scenario()->challenges;
    // Goes by the number listed, not found: of two challenges with one unknown, the other is still
    // shown small.
    auto& prototype = challenges.size() == 1 ? expandedTemplate : compactedTemplate;
    for (auto& each : challenges) {
        auto challenge = Challenges::TryGetByResourceId(each->challengeResourceId);
        if (!challenge || !prototype) continue;
        auto view = Instantiate(prototype, &Host());
        view->Host().SetActive(true);
        view->SetUp(challenge);
        state->views.push_back(view);
    }
    Host().SetActive(!challenges.empty());
}

// Over a copy for the same reason as in SettleAll. Failure is asked first, so even a bonus rewinds
// when it counts as one.
template <class Trigger>
static void Tell(bool isSuccess) {
    for (auto& view : std::vector(state->views)) {
        if (!view || !As<Trigger>(view->Data()->trigger)) continue;
        if (!isSuccess) view->Rewind();
        else if (state->isPayingBonus) view->ProgressByBonus();
        else view->Progress();
    }
}

void ChallengeViewManager::HandleScore(const ScoreEventMessage& message) {
    // A score of 0 or less breaks the combo.
    Tell<ScoreCategoryChallengeTrigger>(message.Score() >= 1);
}

void ChallengeViewManager::HandleMinigame(const MinigameEvent::End& message) {
    // 99 percent is a failure like any other.
    Tell<PerfectMinigameChallengeTrigger>(message.Result()->CorrectPercent() >= 100);
}

void ChallengeViewManager::HandleDialogStart(const DialogEvent::Start& message) {
    for (auto& view : state->views)
        if (auto trigger = view ? As<PerfectDialogueChallengeTrigger>(view->Data()->trigger) : nullptr)
            dialogResults.emplace_back(
                view, DialogResult(*message.GetDialogContext()->GetDialog(), trigger->scoreCategories));
}

void ChallengeViewManager::HandleChoice(const DialogEvent::NodeSelected& message) {
    // Each open result hears of each choice; nothing is sorted by dialogue here.
    for (auto& [view, result] : dialogResults) result.Count(message);
}

void ChallengeViewManager::HandleDialogEnd(const DialogEvent::End& message) {
    // Whoever hears of a result may begin the next dialogue.
    for (auto& each : std::exchange(dialogResults, {})) {
        auto& [view, result] = each;
        // Results of other dialogues go back, beside those a listener may have begun meanwhile.
        // One that ended without points neither advances nor breaks a combo.
        if (!result.IsOf(message)) dialogResults.push_back(std::move(each));
        else if (view && result.HasPoints()) result.IsPerfect() ? view->Progress() : view->Rewind();
    }
}

void ChallengePopupHandler::Describe(TypeBuilder<ChallengePopupHandler>& type) {
    type.Field("challengePopupTemplate", &ChallengePopupHandler::challengePopupTemplate);
}

Promise<> ChallengePopupHandler::Show(Vector3, Vector3) { return Promise<>::Resolved(); }

}
