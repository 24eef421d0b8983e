/*
 * Turns what a running dialogue announces into four things the learner sees: the spoken line,
 * feedback, a card to think about and a countdown. Events from the EventBus set observable
 * properties and show or hide the panels. The way back is through completing the line, marking the
 * card as read or publishing that the countdown has ended. The line panel and the permission to
 * skip are held in one shared record, which the static functions use, while the other three keep
 * their state to themselves.
 */
#include "app/scenario/dialogue/DialoguePanels.h"

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/shell/overlays/OverlayPanel.h"
#include "dialogue/DialogContext.h"
#include "engine/core/PerRun.h"
#include "engine/input/Focus.h"
#include "engine/input/Input.h"
#include "engine/input/Unread.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/DisplayList.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/ReadSpeedGuestimator.h"
#include "foundation/extensions/Rects.h"
#include "foundation/extensions/Strings.h"
#include "gui/panels/ISupervisedPanel.h"
#include "minigames/framework/Minigamer.h"
#include "minigames/portrait/pages/ReadingRow.h"
#include "npc/characters/Character.h"
#include "services/config/App.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"
#include "ui/components/GraphicTweens.h"
#include "world/audio/AudioManager.h"

namespace merivo {

namespace {

/// Whoever taps twice has not read the next line yet.
constexpr float ShortestLook = 0.4f;

// The panel created last enters itself here, so HidePanel reaches that one. The permission lies
// beside the panel, not in it, so it can be set before there is a panel and still holds when
// another takes over.
struct NpcLines {
    Ref<NpcDialoguePanel> panel;
    bool canSkip = false;
};
PerRun<NpcLines> npcLines;

// Role names are compared without regard to case, so a speaker "anna" gets the display name of the
// role "Anna". A speaker without a role keeps the plain name, and a line without a speaker gets an
// empty one.
std::string DisplayNameOf(const std::optional<DialogNPC>& speaker) {
    if (speaker)
        for (auto& role : Character::Roles())
            if (EqualsIgnoringCase(role->name, speaker->name)) return role->displayName.ToText();
    return speaker ? speaker->name : "";
}

}

// What an NPC says

void NpcDialoguePanel::Describe(TypeBuilder<NpcDialoguePanel>& type) {
    type.Needs<UiRect>()
        .Field("words", &NpcDialoguePanel::words)
        .Field("aroundLine", &NpcDialoguePanel::aroundLine)
        .Refers(&NpcDialoguePanel::line)
        .Property("Text", &NpcDialoguePanel::text)
        .Property("DisplayName", &NpcDialoguePanel::displayName)
        .Property("ShowSkipIcon", &NpcDialoguePanel::showSkipIcon)
        .Method("SkipLine", &NpcDialoguePanel::SkipLine);
}

void NpcDialoguePanel::HidePanel() {
    if (auto& panel = npcLines->panel) panel->Hide();
}
bool NpcDialoguePanel::CanSkip() { return npcLines->canSkip; }
// A line that is already shown keeps its icon as it is. HandleText reads the new value when the
// next line comes.
void NpcDialoguePanel::SetCanSkip(bool value) { npcLines->canSkip = value; }

void NpcDialoguePanel::Created() {
    npcLines->panel = this;
    using Panel = NpcDialoguePanel;
    // The event type follows from the handler's parameter here. The handlers below take none, so
    // their event has to be named.
    EventBus::Subscribe(Bind<&Panel::HandleText>(this));
    EventBus::Subscribe<DialogEvent::NodeSelectionRequired>(Bind<&Panel::HandleLineOver>(this));
    // A pause or a coming choice ends the line but leaves it to be read. Only a selected node or
    // the end of the dialogue takes the box away.
    EventBus::Subscribe<DialogEvent::Pause>(Bind<&Panel::HandleLineOver>(this));
    EventBus::Subscribe<DialogEvent::NodeSelected>(Bind<&Panel::Hide>(this));
    EventBus::Subscribe<DialogEvent::Start>(Bind<&Panel::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&Panel::Hide>(this));
}

/// What comes and goes with the lines can be a panel of either kind.
static void ShowBox(const NpcDialoguePanel& lines, bool isShown) {
    // XuiShowable goes first where both kinds are present. With neither, nothing is shown or
    // hidden.
    if (auto showable = lines.GetComponent<XuiShowable>()) {
        if (isShown) showable->Show();
        else showable->Hide();
    } else if (auto panel = lines.GetComponent<ISupervisedPanel>()) {
        if (isShown) panel->Show();
        else panel->Hide();
    }
}

void NpcDialoguePanel::Hide() {
    showSkipIcon.Set(this, false);
    ShowBox(*this, false);
}

void NpcDialoguePanel::HandleText(const DialogTextEvent& message) {
    line = message.VocalizationNodeContext();
    displayName.Set(this, DisplayNameOf(line->Owner()));
    showSkipIcon.Set(this, npcLines->canSkip);
    ShowBox(*this, true);
    Say(message.Text()); // which only appears bit by bit where it can be seen
}

void NpcDialoguePanel::Say(const std::string& line) {
    // The parts are mirrored only when the direction changes: the first line read from the right
    // flips them, a second one leaves them, and the next English line flips them back. An empty
    // line has no direction and keeps the present side.
    if (!line.empty() && portrait::ReadingRow::IsReadFromRight(line) != isReadFromRight) {
        isReadFromRight = !isReadFromRight;
        for (auto& part : aroundLine) portrait::ReadingRow::Mirror(*part);
    }
    text.Set(this, line);
    if (words) words->RevealText(line);
}

void NpcDialoguePanel::ShowWholeLine() {
    if (words) words->Complete();
}

// Taking the icon away also locks SkipLine, which goes by the icon and not by the permission.
void NpcDialoguePanel::HandleLineOver() {
    ShowWholeLine();
    showSkipIcon.Set(this, false);
}

void NpcDialoguePanel::SkipLine() {
    if (!showSkipIcon) ShowWholeLine();
    // A line that is no longer active must not be completed again, for instance by a second key
    // press.
    if (!showSkipIcon || !line || line->State() != DialogNodeContextState::Active) return;
    if (line->SecondsActive() < ShortestLook) return;
    // This comes before Complete, because completing may bring the next line at once. HandleText
    // then sets the icon for that line, and clearing it afterwards would lock the new line.
    showSkipIcon.Set(this, false);
    line->Complete();
}

/// Behind a question that lies over everything, or what the learner looks up.
static bool IsBehindOverlay(const UiRect& rect) {
    // Only the middle of the panel is tested, so an overlay that merely touches its edge does not
    // count.
    auto above = DisplayList::FindTopmost(GetScreenRect(rect).Center());
    return above && above->Host().FindAbove<OverlayPanel>();
}

void NpcDialoguePanel::Update() {
    // Set anew in each frame, so the hold ends by itself once the overlay is gone.
    if (line && line->State() == DialogNodeContextState::Active) line->SetHeld(IsBehindOverlay(*Host().Rect()));
    // Who can skip has a button over all of the screen.
    if (!showSkipIcon && Input::Down(MouseButton::Left)) ShowWholeLine();
    if (Focus::Selected()) return; // a control that is selected has the keys for itself
    if (Input::Down("Submit") || Input::Down(Key::Space)) SkipLine();
}

// Feedback

void DialogueFeedbackPanel::Describe(TypeBuilder<DialogueFeedbackPanel>& type) {
    type.Property("Body", &DialogueFeedbackPanel::body)
        .Property("Logo", &DialogueFeedbackPanel::logo)
        .Property("IsAboutQuiz", &DialogueFeedbackPanel::isAboutQuiz);
}

void DialogueFeedbackPanel::Started() {
    static constexpr const char* LogoName = "logo_square";
    // Without a logo for the current language the property stays unset. Otherwise it is filled
    // when the sprite has arrived.
    if (VersionHandler::HasResourceVersion(LogoName, App::State::Language()))
        VersionedSprite::Get(LogoName).Then(this, [this](const Ref<Sprite>& sprite) { logo.Set(this, sprite); });
}

void DialogueFeedbackPanel::Created() {
    using Self = DialogueFeedbackPanel;
    EventBus::Subscribe(Bind<&Self::HandleFeedback>(this));
    // A pause hides the present text but leaves the queue alone, so ShowNext goes on with the next
    // one.
    EventBus::Subscribe<DialogEvent::Pause>(Bind<&Self::Hide>(this));
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&Self::Clear>(this));
}

Ref<XuiMovable> DialogueFeedbackPanel::Panel() const { return GetComponent<XuiMovable>(); }

void DialogueFeedbackPanel::Hide() {
    if (auto panel = Panel()) panel->Hide();
}

void DialogueFeedbackPanel::Clear() {
    // The first entry has to stay, because the callback in ShowNext erases it once the panel is
    // hidden. With three texts waiting, two are dropped here and the last goes there.
    if (waiting.size() > 1) waiting.resize(1); // the one that is shown leaves by itself
    Hide();
}

void DialogueFeedbackPanel::ShowFeedback(const std::string& feedback) {
    waiting.push_back(feedback);
    // The front of the queue is the text on screen. A second text finds the size at 2 and merely
    // waits, as the running chain will reach it.
    if (waiting.size() == 1) ShowNext();
}

void DialogueFeedbackPanel::ShowNext() {
    auto panel = Panel();
    // An emptied queue lets the next ShowFeedback start afresh. Left filled, its size would never
    // be 1 again and nothing more would appear.
    if (!panel || waiting.empty()) return waiting.clear();
    body.Set(this, waiting.front());
    isAboutQuiz.Set(this, Minigamer::HasActiveGame());
    panel->Show();
    // Sliding in takes part of the time, so it is added: 4 seconds of reading and a transition of
    // 0.5 make 4.5.
    const float seconds = ReadSpeedGuestimator::Guestimate(waiting.front()) + panel->TransitionDuration();
    Ref<IDeferredExecution> reading = Execute::Delayed(seconds, Bind<&XuiShowable::HideMe>(Ref<XuiShowable>(panel)));
    auto next = Execute::OnCondition([panel] { return !panel || panel->State() == TransitionState::Hidden; },
                                     Bind(this, [this, reading] {
                                         // Left running, the old delay would hide the next text
                                         // too early.
                                         reading->Cancel(); // a dialogue that was paused has hidden it before
                                         waiting.erase(waiting.begin());
                                         ShowNext();
                                     }));
    // The scene may change while one reads.
    for (auto& wait : {reading, next}) wait->MakeStatic();
}

// Reflections

void DialogueReflectionPanel::Describe(TypeBuilder<DialogueReflectionPanel>& type) {
    using Panel = DialogueReflectionPanel;
    type.Field("continueButton", &Panel::continueButton)
        .Refers(&Panel::currentEvent)
        .Property("ReflectionTitle", &Panel::reflectionTitle)
        .Property("ReflectionText", &Panel::reflectionText)
        .Property("HasImage", &Panel::hasImage)
        .Property("Image", &Panel::image);
}

void DialogueReflectionPanel::OnAwake() {
    BaseClass::OnAwake();
    // The card counts as read when it has fully gone, however it was hidden, and not when the
    // button is clicked.
    OnHideComplete().Subscribe(Bind<&DialogueReflectionPanel::HandleHidden>(this));
    if (continueButton) continueButton->Clicked().Subscribe(Bind<&DialogueReflectionPanel::HandleContinue>(this));
    using Panel = DialogueReflectionPanel;
    EventBus::Subscribe<DialogEvent::Start>(Bind<&Panel::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&Panel::HandleEnd>(this));
    EventBus::Subscribe(Bind<&Panel::HandleReflection>(this));
}

void DialogueReflectionPanel::HandleReflection(const DialogReflectionEvent& message) {
    reflectionText.Set(this, message.Text());
    Show(); // may first end how the last card leaves, which isn't the end of this one
    Unread::Mark(Host(), Unread::Kind::Question);
    // Set only after Show, since HandleHidden marks whatever stands here. Set earlier, the new
    // card could be marked as read by the old one's leaving.
    currentEvent = &message;
}

void DialogueReflectionPanel::HandleStart() {
    reflectionText.Set(this, "");
    HandleEnd();
}

void DialogueReflectionPanel::HandleEnd() {
    // Emptied before hiding, so that HandleHidden finds nothing to mark when the dialogue itself
    // takes the card away.
    currentEvent = {};
    Hide();
}

void DialogueReflectionPanel::HandleContinue() {
    if (IsShown()) Hide();
}

void DialogueReflectionPanel::HandleHidden() {
    if (auto read = std::exchange(currentEvent, {})) read->MarkRead();
}

// Quick decisions

void DialogueQuickDecisionTimer::Describe(TypeBuilder<DialogueQuickDecisionTimer>& type) {
    using Timer = DialogueQuickDecisionTimer;
    type.Needs<UiRect>()
        .Field("parent", &Timer::parent)
        .Refers(&Timer::dialogContext)
        .Property("TimeLeftString", &Timer::timeLeftString)
        .Property("IsNearlyOver", &Timer::isNearlyOver)
        .Property("TimeLeftPercentage", &Timer::timeLeftPercentage);
}

void DialogueQuickDecisionTimer::Initialize() {
    using Timer = DialogueQuickDecisionTimer;
    if (parent) {
        parent->OnShowStart().Subscribe(Bind<&Timer::HandleShowStart>(this));
        parent->OnShowComplete().Subscribe(Bind<&Timer::HandleShowComplete>(this));
    }
    EventBus::Subscribe(Bind<&Timer::HandleTimerStarted>(this));
    EventBus::Subscribe<DialogEvent::NodeSelected>(Bind<&Timer::HandleSelected>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&Timer::HandleEnd>(this));
    // The clock stays out of sight until a timer is announced, so choices without a time limit
    // show none.
    Host().SetActive(false);
}

// This only arms the clock. Counting starts in HandleShowComplete, once the answers are fully in.
void DialogueQuickDecisionTimer::HandleTimerStarted(const DialogEvent::QuickDecisionTimerStarted& message) {
    dialogContext = message.GetDialogContext();
    totalTime = timeLeft = message.timeLimit;
    isCountingDown = false;
    readyToStart = true;
    ShowTime();
    // While the parent is still hiding, the clock would appear among the old answers.
    // HandleShowStart then activates it with the new ones.
    if (!parent || parent->State() != TransitionState::HideTransition) Host().SetActive(true);
}

void DialogueQuickDecisionTimer::HandleShowStart() {
    isCountingDown = false;
    Host().SetActive(readyToStart);
}

void DialogueQuickDecisionTimer::HandleShowComplete() {
    // Answers that come in without an armed timer start nothing, and an armed one starts once.
    if (!std::exchange(readyToStart, false)) return;
    isCountingDown = true;
    PunchScale(&Host(), {0.5f, 0.5f, 0.5f}, 0.5f, 2);
    AudioManager::Instance()->PlayClipByName("ClockStart");
}

void DialogueQuickDecisionTimer::Update() {
    // While something covers the clock no time passes, so the learner loses none.
    if (!isCountingDown || IsCovered(*Host().Rect())) return;
    // The earlier value shows when a full second is crossed: from 2.01 to 1.99 the rounded-up
    // value falls from 3 to 2 and the clock pulses, from 1.9 to 1.8 it does not. ShowTime must run
    // in between, as it updates isNearlyOver.
    const float before = std::exchange(timeLeft, timeLeft - Clock::DeltaTime());
    ShowTime();
    if (timeLeft <= 0) EventBus::Publish(New<DialogEvent::QuickDecisionTimerEnded>(dialogContext, true));
    else if (isNearlyOver && std::ceil(timeLeft) < std::ceil(before)) PunchScale(&Host(), {0.1f, 0.1f, 0.1f}, 0.3f, 2);
}

void DialogueQuickDecisionTimer::ShowTime() {
    constexpr float last = 3;
    isNearlyOver.Set(this, timeLeft <= last);
    // With 4 of 10 seconds left this is 0.4. A total of zero gives 0 instead of a division by
    // zero.
    timeLeftPercentage.Set(this, totalTime > 0 ? timeLeft / totalTime : 0);
    timeLeftString.Set(this, std::to_string(Truncated(timeLeft)));
}

void DialogueQuickDecisionTimer::HandleSelected() {
    readyToStart = false; // who answers while the answers still come in needs no clock
    // The end is published only if the clock was running, with false because an answer stopped it
    // and not the time.
    if (std::exchange(isCountingDown, false))
        EventBus::Publish(New<DialogEvent::QuickDecisionTimerEnded>(dialogContext, false));
}

void DialogueQuickDecisionTimer::HandleEnd() { readyToStart = isCountingDown = false; }

}
