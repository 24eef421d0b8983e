/*
 * Carries what pages of questions have in common, from getting an element to being destroyed.
 * SetMinigame fills a page that may still be waiting, BeginShowMinigame makes it active and
 * usually starts its clock, StopMinigame silences it, and Unload lets go of listeners and media.
 * Answers leave through Score and Complete, the latter by way of questionComplete. Loading, sound
 * and the keys work through callbacks that come later, so they check hasStarted, isPanelActive or
 * a play number before they act.
 */
#include "minigames/portrait/pages/QuestionPanel.h"

#include "engine/audio/AudioClip.h"
#include "engine/input/Focus.h"
#include "engine/input/TakesKeys.h"
#include "engine/time/Clock.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextGraphic.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/framework/MinigameScorer.h"
#include "minigames/portrait/actors/BigAssets.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "minigames/portrait/pages/MediaPanel.h"
#include "minigames/portrait/pages/PageLayout.h"
#include "minigames/portrait/pages/ReadingRow.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"
#include "world/audio/AudioManager.h"

namespace merivo::portrait {

void ContinueButtonUpdate::Describe(TypeBuilder<ContinueButtonUpdate>& type) {
    type.Field("isEnabled", &ContinueButtonUpdate::isEnabled).Field("text", &ContinueButtonUpdate::text);
}

void QuestionPanel::Describe(TypeBuilder<QuestionPanel>& type) {
    type.Refers(&QuestionPanel::minigame)
        .Refers(&QuestionPanel::questionComplete)
        .Refers(&QuestionPanel::continueButtonUpdate)
        .Refers(&QuestionPanel::questionClip)
        .Property("HasAudio", &QuestionPanel::hasAudio)
        .Property("CanPlaySound", &QuestionPanel::canPlaySound)
        .Property("CanPauseSound", &QuestionPanel::canPauseSound)
        .Refers(&QuestionPanel::playAudio)
        .Refers(&QuestionPanel::stopAudio)
        .Property("PlayAudioCommand", &QuestionPanel::PlayAudioCommand)
        .Property("StopAudioCommand", &QuestionPanel::StopAudioCommand)
        .Method("PlayAudio", &QuestionPanel::PlayAudio)
        .Method("StopAudio", &QuestionPanel::StopAudio);
}

// The life of a page

void QuestionPanel::SetMinigame(const Ref<MinigameElementBase>& element) {
    minigame = element;
    shouldAutoContinue = element && element->IsMarked("ShouldAutoContinue");
    // A page can be filled long before it is seen; until BeginShowMinigame, PlayAudio refuses to
    // play.
    isPanelActive = false;
    OnMinigameSet();
    ReadingRow::TurnAll(Host());
}

void QuestionPanel::BeginShowMinigame() {
    // Set before anything else, since a clip that has already arrived waits for hasStarted and
    // then needs isPanelActive to be heard.
    isPanelActive = hasStarted = true;
    // With a delayed start, the start time stays unset here.
    if (!Has(GetTimeBonusConfig(), TimeBonusBehaviour::GameDelayedStart)) InitializeGameStartTime();
    BeginShowMinigameInternal();
}

bool QuestionPanel::Continue(VerticalMinigameHandlerPanel& host, const Ref<QuestionPanel>&) {
    // Starts at 1, so a page with five answers registers four times, and one with a single answer
    // or none not at all.
    for (int i = 1, count = NumAnswers(); i < count; i++) host.RegisterExternalProgress();
    return false;
}

Promise<> QuestionPanel::StopMinigame(const std::vector<std::string>& upcomingDependencies) {
    StopMinigameInternal();
    // StopMinigameInternal still finds the page active. From here on, the end of a clip changes
    // nothing on the buttons any more.
    isPanelActive = false;
    StopAudio();
    if (auto media = Host().FindBelow<MediaPanel>(Inactive::Include)) media->PauseVideo();
    Ref<IBigAssetConsumer> consumer = As<IBigAssetConsumer>(Ref<QuestionPanel>(this));
    // Pages without big assets are done at once. For others the promise waits for the cleanup,
    // which is told what the coming elements depend on.
    if (!consumer) return Promise<>::Resolved();
    return BigAssetFacilitator::CleanUp(consumer, upcomingDependencies).Then([] { Console::Log("Minigame stopped"); });
}

void QuestionPanel::Unload() {
    // Unload may come before the object is destroyed, and OnDestroyed calls it again; only the
    // first call does the work.
    if (std::exchange(isUnloaded, true)) return;
    questionComplete.RemoveAllListeners();
    continueButtonUpdate.RemoveAllListeners();
    for (auto& media : Host().FindAllBelow<MediaPanel>(Inactive::Include)) media->Unload();
    OnUnload();
}

void QuestionPanel::OnDestroyed() {
    // A page that is destroyed while it is played has to be stopped first, so that its sound
    // doesn't outlive it. Nobody waits for the promise here.
    if (isPanelActive) StopMinigame();
    Unload();
}

// Answers

void QuestionPanel::ShowAnswerButton() {
    ShowContinueButton(Texts::Get("btn_answer"));
    BeginKeysAtTop();
}

void QuestionPanel::BeginKeysAtTop() {
    auto findFirst = [this] {
        Ref<Selectable> first;
        // The higher control comes first, and of two in one row the left one. Heights that differ
        // by up to 1 count as the same row: at 300.5 and 300, x decides.
        auto isBefore = [](const Selectable& a, const Selectable& b) {
            const Vector3 way = a.Host().Position() - b.Host().Position();
            return std::abs(way.y) > 1 ? way.y > 0 : way.x < 0;
        };
        for (auto& offer : Host().FindAllBelow<TakesKeys>())
            if (auto control = offer->GetComponent<Selectable>(); control && control->IsWithinReach())
                if (!first || isBefore(*control, *first)) first = control;
        return first;
    };
    // Controls may not be within reach yet, so this waits for the first one. It is looked for
    // again when the time has come, and selected only if the focus is shown.
    Execute::OnCondition([findFirst] { return static_cast<bool>(findFirst()); }, Bind(this, [findFirst] {
                             if (Focus::IsShown()) Focus::Select(&findFirst()->Host());
                         }));
}

void QuestionPanel::LeadKeysToButton() {
    auto pages = Host().FindAbove<VerticalMinigameHandlerPanel>();
    if (!pages) return;
    for (auto& offer : pages->Host().FindAllBelow<TakesKeys>()) {
        auto control = offer->GetComponent<Selectable>();
        // Passes over the controls of this page itself, so that the keys land on one that belongs
        // to the host around it.
        if (!control || offer->Host().IsBelow(Host()) || !control->IsWithinReach()) continue;
        Focus::SetShown(true);
        return control->Select();
    }
}

void QuestionPanel::Score(bool isCorrect, const EventLocation& location, const Ref<ResourceElement>& answer) {
    MinigameScorer::ScoreAndTrackAnswer(isCorrect, minigame, answer, location);
}

void QuestionPanel::Complete(float correctPercent) {
    // What was still to be done would shine through the button that comes in its place.
    for (auto& line : Host().FindAllBelow<BelowColumn>()) line->Host().SetActive(false);
    questionComplete.Invoke(New<MinigameElementResult>(nullptr, minigame, correctPercent, false));
}

// Ends a page that can't be answered with the full 100, as no answer would ever complete it.
void QuestionPanel::CompleteEmpty(const std::string& whatIsMissing) {
    if (minigame)
        Console::Warning("There is nothing to answer in " + minigame->Whereabouts() + ": " + whatIsMissing, this);
    Complete(100);
}

// A point above the middle of the button's upper edge: for one from x 200 to 400 whose top is at y
// 180, that is (300, 200).
Vector2 QuestionPanel::GetEventPosition(const Component& button) {
    constexpr float distance = 20;
    const Rect place = GetScreenRect(*button.Host().Rect());
    return {place.Center().x, place.Max().y + distance};
}

std::optional<LocalizedString> QuestionPanel::GetErrorFeedback() const {
    return minigame ? minigame->GetErrorFeedback() : std::nullopt;
}

void QuestionPanel::ShowMedia(const MediaElement& question, const Ref<MediaPanel>& panel,
                              const Ref<LayoutElement>& text) {
    panel->SetMediaElement(question);
    InitializeAudio(question.audio);
    // Has to come after SetMediaElement, which switches the panel's object off when there is
    // nothing to see. Only then does the text get the free room.
    if (!panel->Host().IsActive()) SpreadText(text);
}

void QuestionPanel::SpreadText(const Ref<LayoutElement>& text) {
    constexpr float larger = 1.2f;
    if (!text) return;
    text->SetFlexibleSize(Axis::Vertical, 1);
    if (auto view = text->Host().FindAbove<ScrollView>(Inactive::Include))
        view->GetComponent<LayoutElement>()->SetFlexibleSize(Axis::Vertical, 1);
    // Enlarges the size it finds, 30 to 36 for example, so this is meant to run once for each
    // text.
    if (auto label = text->Host().FindBelow<TextGraphic>(Inactive::Include))
        label->SetFontSize(label->FontSize() * larger);
}

// The question, spoken

void QuestionPanel::InitializeAudio(const std::string& audioResourceId) {
    hasAudio.Set(this, !audioResourceId.empty());
    if (audioResourceId.empty()) return;
    VersionedAudioClip::Get(audioResourceId)
        .Then(
            this,
            [this](const Ref<AudioClip>& clip) {
                questionClip = clip;
                // The clip may arrive while the page still waits beside the screen. PlayAudio then
                // checks again whether the page is active, so one that was left in the meantime
                // stays silent.
                Execute::OnCondition([this] { return hasStarted; }, Bind<&QuestionPanel::PlayAudio>(this));
            },
            [](const std::exception_ptr&) {});
}

const Ref<ButtonCommand>& QuestionPanel::PlayAudioCommand() {
    return ButtonCommand::Once(playAudio, Bind<&QuestionPanel::PlayAudio>(this));
}

const Ref<ButtonCommand>& QuestionPanel::StopAudioCommand() {
    return ButtonCommand::Once(stopAudio, Bind<&QuestionPanel::StopAudio>(this));
}

void QuestionPanel::PlayAudio() {
    if (!isPanelActive || !questionClip) return;
    // Tells the plays apart. If the clip is stopped and played again, the end of play 1 finds the
    // number at 2 and leaves the buttons as play 2 has set them.
    const int number = ++audioPlayNumber;
    auto end = [this, number] {
        if (!isPanelActive || number != audioPlayNumber) return;
        canPlaySound.Set(this, true);
        canPauseSound.Set(this, false);
    };
    AudioManager::Instance()->Play(questionClip, {}, Bind(this, end));
    canPlaySound.Set(this, false);
    canPauseSound.Set(this, true);
}

void QuestionPanel::StopAudio() {
    if (!questionClip) return;
    // This is also reached from OnDestroyed, when the manager may be gone already; asking first
    // avoids relying on it.
    if (AudioManager::Exists()) AudioManager::Instance()->Stop(questionClip);
    canPlaySound.Set(this, true);
    canPauseSound.Set(this, false);
}

// Time

void QuestionPanel::InitializeGameStartTime() {
    if (gameStartTime)
        Console::Error("Attempting to initialize a game start time which was already initialized!", this);
    SetGameStartTimeToNow();
}

void QuestionPanel::SetGameStartTimeToNow() {
    // The warning doesn't keep the old time: the later call wins.
    if (gameStartTime) Console::Warning("Setting question START time multiple times! Will send extra event.", this);
    gameStartTime = static_cast<float>(Clock::RealTime());
}

void QuestionPanel::SetGameEndTimeToNow() { gameEndTime = static_cast<float>(Clock::RealTime()); }

// Four answers give 2 seconds with the full bonus, and then sqrt(4) * 5 = 10 seconds in which it
// shrinks.
float QuestionPanel::TimeBonusGracePeriod() const { return static_cast<float>(NumAnswers()) * 0.5f; }
float QuestionPanel::TimeBonusPeriod() const { return std::sqrt(static_cast<float>(NumAnswers())) * 5; }

// Falls evenly from the maximum to nothing once the grace is over. With four answers and a maximum
// of 100, 2 seconds still earn 100, 7 seconds earn (10 - 5) / 10 * 100 = 50, and from 12 seconds
// on there is nothing. Without answers both spans are 0, and one of the two checks returns before
// the division by period.
int QuestionPanel::GetTimeBonus(float timeSpent, int maxTimeBonus) const {
    const float grace = TimeBonusGracePeriod(), period = TimeBonusPeriod();
    if (timeSpent <= grace) return maxTimeBonus;
    if (timeSpent > grace + period) return 0;
    // Halves go to the even neighbour, as the default rounding mode has it.
    return static_cast<int>(std::nearbyint((period - (timeSpent - grace)) / period * static_cast<float>(maxTimeBonus)));
}

}
