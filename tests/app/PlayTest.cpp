/*
 * Plays scenarios the way a learner would, frame by frame. PlayUntil() steps the app and, whenever
 * the pause since the last tap is over, lets Act() do one thing: answer a popup, a quiz or a
 * reflection, choose a line, or go to somebody in the shop. What comes of it is not noted where
 * the tap is made but through the events subscribed to in Listen(), which fill the lists that the
 * tests and the Worth methods read. One flag, answersWell, turns the choice of lines and quiz
 * answers from the best to the worst.
 */
#include "PlayTest.h"

#include "app/scenario/characters/TaskNpc.h"
#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/dialogue/DialogueSelectionView.h"
#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/shell/overlays/PopupPanel.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "binding/scene/Storyboard.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/navigation/NavAgent.h"
#include "engine/resources/Resources.h"
#include "foundation/events/EventBus.h"
#include "minigames/PageFinger.h"
#include "minigames/framework/Minigame.h"
#include "minigames/framework/MinigameResult.h"
#include "minigames/kinds/bubbles/BubblesSelectionView.h"
#include "minigames/kinds/choice/MultipleChoiceSelectionView.h"
#include "minigames/kinds/connect/ConnectSelectionView.h"
#include "minigames/kinds/hotspot/HotspotPanel.h"
#include "minigames/kinds/info/InfoPanel.h"
#include "minigames/kinds/ranking/RankingMinigameElement.h"
#include "minigames/kinds/ranking/RankingSelectionView.h"
#include "minigames/kinds/survey/SurveyMinigames.h"
#include "minigames/kinds/survey/SurveyMultipleChoicePanel.h"
#include "minigames/kinds/swipe/SwipeSelectionView.h"
#include "minigames/kinds/swipe/SwipeTarget.h"
#include "minigames/kinds/truefalse/TrueFalsePanel.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scoring/ScoringDefinition.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "services/content/ResourceProvider.h"
#include "ui/components/LoadingScreen.h"
#include "ui/components/XuiShowable.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/Player.h"

namespace merivo {

PlayTest::PlayTest() { Listen(); }

// Subscribes anew after the restart, as the constructor does for the first start, and before the
// first scene is loaded, so that its events are heard too.
void PlayTest::StartAgain() {
    Restart();
    AddRooms();
    Listen();
    Scenes::Load(0);
}

void PlayTest::Listen() {
    Resources::AddFolder(server.ConfigFolder());
    // A walk and a tap time from before a restart mean nothing to the new start; an old time still
    // ahead would keep the learner idle.
    walk = nullptr;
    nextTap = 0;
    EventBus::Subscribe<DialogEvent::NodeSelected>(
        [this](const DialogEvent::NodeSelected& message) { choices.push_back(message.GetDialogNode()); });
    EventBus::Subscribe<DialogEvent::End>([this](const DialogEvent::End& message) {
        talks.push_back(message.GetDialogContext()->GetDialog()->id);
        // After a talk people may have moved on, so things given up as hidden get another five
        // tries.
        triedInVain.clear();
    });
    EventBus::Subscribe<MinigameEvent::End>([this](const MinigameEvent::End& message) {
        // Surveys know no right answer and would spoil both the percentages and the number of
        // quizzes that WorthOfRows() counts. An end without a minigame is treated alike, which
        // also keeps the next line from reading through null.
        const bool isOpinion = !message.Minigame() || As<SurveyMinigameBase>(message.Minigame());
        if (!isOpinion) quizzes.emplace_back(message.Minigame()->uniqueName, message.Result()->CorrectPercent());
    });
    // Cleared when a run starts and not when it ends, so a test can still read the results at the
    // summary.
    EventBus::Subscribe<ModuleEvent::Started>([this] {
        choices.clear();
        talks.clear();
        quizzes.clear();
        greeted.clear();
        triedInVain.clear();
        walk = nullptr;
    });
}

void PlayTest::SignIn(const std::string& learner) {
    Scenes::Load("Language"); // whatever comes first
    Step();
    auto signedIn = User::Initialize(server.SignIn(learner));
    ASSERT_TRUE(RunUntil([&] { return signedIn.IsResolved(); }));
    auto content = ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn); // as the way to the menu waits for it
    ASSERT_TRUE(RunUntil([&] { return content.IsResolved(); }));
    LocalPlayerSettings::SetHasSeenTutorial(true);
    Scenes::Load("Boot");
    ASSERT_TRUE(RunUntil([] { return IsMenuReady(); }));
}

std::string PlayTest::Frame() { return Storyboard::Instance()->CurrentFrame()->Name(); }

Ref<Scenario> PlayTest::FindScenario(const std::string& token) { return ScenarioData::Data()->GetScenario(token); }

// Looks through each root called "Ui", as the first may lack the path. Unlike Part() it throws
// when nothing is found and doesn't ask whether the part can be seen.
Ref<SceneObject> PlayTest::Ui(const std::string& path) {
    for (auto& root : Scenes::Find("MainScene")->RootObjects())
        if (root->Name() == "Ui")
            if (auto found = root->Find(path)) return found;
    throw InvalidOperationException("There is no " + path);
}

// For "Menu/List/Start" it takes each active rect named "Menu" and looks for "List/Start" below
// it; a path without a slash means the rect itself. It goes on past hidden finds, so a second
// "Menu" that is showing still counts.
Ref<Component> PlayTest::Part(std::string_view path) {
    size_t end = path.find('/');
    for (auto& rect : Scenes::FindAllActive<UiRect>()) {
        if (rect->Name() != path.substr(0, end)) continue;
        auto part = end == path.npos ? Ref<SceneObject>(&rect->Host()) : rect->Host().Find(path.substr(end + 1));
        if (part && part->IsActiveInHierarchy()) return part->Rect();
    }
    return {};
}

void PlayTest::Begin(const std::string& scenarioToken) {
    EventBus::Publish(New<ModuleEvent::Selected>(FindScenario(scenarioToken)));
    // The frame can be there while the loading screen still covers it, so both are waited for.
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario" && !LoadingScreen::IsShown(); }));
}

void PlayTest::Tap(const Ref<Component>& target) {
    finger.Press(target);
    // Press and release fall into different frames, so that the app sees the finger down before it
    // is up.
    Step();
    finger.Release();
    Step();
}

void PlayTest::Tap(const std::string& path) {
    auto isReady = [&] {
        auto part = Part(path);
        // A part without a Selectable is ready as soon as it can be seen; a control must be within
        // reach as well.
        auto control = part ? part->GetComponent<Selectable>() : nullptr;
        return part && (!control || control->IsWithinReach());
    };
    // The streamed message is evaluated only on failure, so Look() runs just then.
    ASSERT_TRUE(RunUntil(isReady)) << path << (Look(), " is not there");
    Run(0.6);
    // Looked up again, since the part may have been replaced during the wait.
    Tap(Part(path));
}

// Adds the full score of each played quiz from that container, whatever percentage was reached: it
// tells what could be won, not what was.
int PlayTest::WorthOfDrawn(std::string_view container) const {
    int sum = 0;
    for (auto& [name, percent] : quizzes)
        if (auto element = Minigame::Elements::Get(name); element->Container()->uniqueName == container)
            sum += element->FullScore();
    return sum;
}

// The share runs from 0 to 1 across the target's rect: the default is its middle, {0, 0} and {1,
// 1} are opposite corners. With x = -50 and a width of 100, a share of 0.5 gives 0 in the target's
// own space, which then goes to the world and on to the screen.
static Vector2 OnScreen(const Component& target, Vector2 share = {0.5f, 0.5f}) {
    auto& object = target.Host();
    auto area = object.Rect()->Rect();
    auto canvas = object.FindAbove<Canvas>(Inactive::Include);
    return Camera::ToScreen(canvas->ViewCamera().Get(),
                            object.ToWorld({area.x + area.width * share.x, area.y + area.height * share.y, 0}));
}

void PlayTest::Drag(const Ref<Component>& what, const Ref<Component>& to) {
    // Both ends are fixed before the press, as the things may move once the drag begins.
    Vector2 from = OnScreen(*what), end = OnScreen(*to);
    finger.Press(from);
    Step();
    for (int i = 1; i <= 12; i++) {
        // Goes in twelfths, a frame for each; the last, 12/12, lies exactly on the end, so the
        // release happens there.
        finger.MoveTo(from + (end - from) * (static_cast<float>(i) / 12));
        Step();
    }
    finger.Release();
    Step();
}

bool PlayTest::PlayUntil(const std::function<bool()>& condition, double minutes) {
    // The limit is counted in the app's time, which also runs on during the steps taken by taps
    // and drags. The condition is asked before the first step, so one that already holds costs
    // nothing.
    for (double end = Clock::Time() + minutes * 60; !condition(); Step(1 / 30.0)) {
        if (Clock::Time() > end) {
            Look(); // to see what holds the learner up
            return false;
        }
        // The pause starts after Act() is done. When there was nothing to do, nextTap stays as it
        // is and the next frame tries again.
        if (Clock::Time() >= nextTap && Act()) nextTap = Clock::Time() + secondsBetweenTaps;
    }
    return true;
}

std::vector<std::string> PlayTest::TakeProblems() {
    auto lines = TakeLog();
    std::erase_if(lines, [](const std::string& line) {
        return std::ranges::any_of(FlowLines, [&](auto& start) { return line.starts_with(start); });
    });
    return lines;
}

bool PlayTest::Act() {
    // The first that does something ends the turn. The habit comes before the usual ways and can
    // replace them; the shop comes last, when nothing on the screen asks for an answer.
    return (habit && habit()) || AnswerPopup() || AnswerQuiz() || Reflect() || ChooseLine() || Meet();
}

bool PlayTest::AnswerPopup() {
    Ref<PopupPanel> topmost;
    // Popups still on their way in or out are passed over; of those fully shown the last one found
    // is taken.
    for (auto& popup : Scenes::FindAllActive<PopupPanel>())
        if (popup->GetComponent<XuiShowable>()->State() == TransitionState::Shown) topmost = popup;
    if (!topmost) return false;
    const std::string answers = topmost->IsWarning() ? "StayOrGo" : "Answers"; // who wants to leave does
    Tap(Ref<Component>(topmost->Host().Find("Dialog/" + answers + "/Accept")->Rect()));
    return true;
}

bool PlayTest::Reflect() {
    for (auto& panel : Scenes::FindAllActive<DialogueReflectionPanel>())
        if (panel->State() == TransitionState::Shown) {
            Tap(panel->Host().FindBelow<Button>());
            return true;
        }
    return false;
}

static int ValueOf(const DialogNode& node) {
    int sum = 0;
    for (auto& definition : DialogNodeUtils::GetScoringDefinitions(node)) sum += definition->Value();
    return sum;
}

int PlayTest::WorthOfChoices() const {
    int sum = 0;
    for (auto& choice : choices) sum += ValueOf(*choice);
    return sum;
}

bool PlayTest::ChooseLine() {
    Ref<SelectableDialogNodeAlternative> best;
    for (auto& line : Scenes::FindAllActive<SelectableDialogNodeAlternative>()) {
        if (!line->IsInteractable() || !line->IsResponsive() || !line->Data()) continue;
        auto rank = [this](auto& item) {
            // The lowest pair wins. With lines worth 10 and 25 a good learner compares -10 and -25
            // and takes the 25, a poor one compares 10 and 25 and takes the 10. Equal values are
            // settled by the lower id, so the choice doesn't depend on the order in which lines
            // are found.
            return std::pair((answersWell ? -1 : 1) * ValueOf(*item->Data()), item->Data()->id);
        };
        if (!best || rank(line) < rank(best)) best = line;
    }
    if (best) Tap(best);
    return static_cast<bool>(best);
}

// Quizzes

namespace {

/// The first part of a panel that can be seen and fits.
template <class T, class Condition>
Ref<T> Find(const SceneObject& panel, Condition fits) {
    for (auto& item : panel.FindAllBelow<T>())
        if (fits(*item)) return item;
    return {};
}

// Leaving out what is selected lets a question with several right answers be worked off one tap at
// a time, until only the button is left.
bool IsOpen(const SelectableListAlternativeBase& answer) {
    return answer.IsInteractable() && answer.IsResponsive() && !answer.IsSelected();
}

/// Somewhere in the picture where nothing is to be found.
Vector2 EmptySpot(const SceneObject& panel) {
    auto picture = panel.FindBelow<HotspotSelectionView>();
    auto places = picture->Items();
    // Tries a grid over the picture, from 0.03 in steps of 0.05, and takes the first spot outside
    // the rects of all places. Should they cover the whole grid, the middle is returned.
    for (float x = 0.03f; x < 1; x += 0.05f)
        for (float y = 0.03f; y < 1; y += 0.05f) {
            Vector2 spot = OnScreen(*picture, {x, y});
            if (std::ranges::none_of(places, [&](auto& place) {
                    return Rect::Between(OnScreen(*place, {0, 0}), OnScreen(*place, {1, 1})).Contains(spot);
                }))
                return spot;
        }
    return OnScreen(*picture);
}

}

void PlayTest::TapAt(Vector2 place) {
    finger.Press(place);
    Step();
    finger.Release();
    Step();
}

bool PlayTest::AnswerQuiz() {
    for (auto& panel : Scenes::FindAllActive<MinigamePanelBase>())
        if (auto pages = As<portrait::VerticalMinigameHandlerPanel>(panel)) {
            // Panels with pages have their own player. Without a current element the search goes
            // on to the next panel.
            if (pages->AnyCurrentElement()) return portrait::PageFinger(*this, answersWell).Play(*pages);
        } else if (auto element = panel->AnyCurrentElement()) return Answer(panel->Host(), element);
    return false;
}

// Asked again each turn, it moves a quiz on by small steps: first a row to its rank, then an open
// answer, and a button only when neither is left, as that may end the question.
bool PlayTest::Answer(const SceneObject& panel, const Ref<MinigameElementBase>& element) {
    if (As<RankingMinigameElement>(element) && Rank(panel)) return true;
    if (Ref<Component> next = FindAnswer(panel, element)) return Tap(next), true;
    // The sides to sort to are buttons as well.
    auto button = Find<Button>(
        panel, [](Button& each) { return each.TakesInput() && !each.GetComponent<SwipeMinigameTarget>(); });
    if (button) Tap(button);
    return static_cast<bool>(button);
}

/// What is to be tapped next; none when only a button is left. Drags are carried out at once.
Ref<Component> PlayTest::FindAnswer(const SceneObject& panel, const Ref<MinigameElementBase>& element) {
    // Comparing isCorrect with answersWell picks right answers for a good learner and wrong ones
    // for a poor one.
    if (auto choice = Find<SelectableMultipleChoiceAnswer>(
            panel, [this](auto& each) { return IsOpen(each) && each.Data()->isCorrect == answersWell; }))
        return choice;
    if (auto bubble = Find<SelectableBubblesMinimageAnswer>(panel, [this](auto& each) {
            return IsOpen(each) && each.Data()->isCorrect == answersWell && ScriptedPointer::CanPress(each);
        }))
        return bubble;
    // Returns even when nothing fits, so Answer() goes on to the button. If the statement is
    // false, a poor learner looks for the answer "true".
    if (auto statement = As<TrueFalseMinigameElement>(element))
        return Find<SelectableTrueFalseAnswer>(
            panel, [&](auto& each) { return IsOpen(each) && (each.Data() == statement->answer) == answersWell; });
    if (auto card = Find<SelectableInfoAnswer>(panel, [](auto& each) { return IsOpen(each); })) return card;
    if (auto opinion = Find<SurveySelectableMultipleChoiceAnswer>(panel, [](auto& each) { return IsOpen(each); }))
        return opinion;
    // Places are tapped only while no button takes input. A poor learner's miss is carried out
    // right here, so nothing is returned for it.
    if (As<HotspotMinigameElement>(element) && !Find<Button>(panel, [](Button& each) { return each.TakesInput(); })) {
        auto place = Find<SelectableHotspotAnswer>(panel, [](auto& each) { return !each.IsSelected(); });
        if (place && !answersWell) TapAt(EmptySpot(panel));
        return answersWell ? place : nullptr;
    }
    // After these drags nothing is returned either, and Answer() looks for a button in the same
    // turn. If there is none, the turn doesn't count as used and no pause follows.
    if (auto pairs = As<ConnectMinigameElement>(element)) Join(panel, *pairs);
    if (auto cards = As<SwipeMinigameElement>(element)) Sort(panel, *cards);
    return {};
}

/// False when it was done already.
bool PlayTest::Rank(const SceneObject& panel) {
    using Row = minigames::SelectableRankingAnswer;
    auto count = static_cast<int>(panel.FindAllBelow<Row>().size());
    for (int rank = 0; rank < count; rank++) {
        auto there = Find<Row>(panel, [&](Row& row) { return row.Index() == rank; });
        // A poor learner aims one rank too far: with three rows, those that belong at 0, 1 and 2
        // are wanted at 1, 2 and 0, so none is right.
        auto wanted =
            Find<Row>(panel, [&](Row& row) { return (row.correctIndex + (answersWell ? 0 : 1)) % count == rank; });
        if (wanted == there || wanted->isLocked) continue;
        // One drag a turn, because it changes the indexes of other rows; they are read afresh next
        // time.
        Drag(wanted, there);
        Run(0.5);
        return true;
    }
    return false;
}

void PlayTest::Join(const SceneObject& panel, const ConnectMinigameElement& element) {
    using Piece = SelectableConnectMinigameAnswer;
    // Finished pieces are left out, so a later call takes up just the pairs that are still open.
    auto find = [&](const Ref<CompetenceAnswer>& answer) {
        return Find<Piece>(panel, [&](Piece& piece) { return !piece.isFinished && piece.Data() == answer; });
    };
    for (auto& pair : element.answers) {
        auto left = find(pair->left);
        auto right = find(pair->right);
        // Takes the first open piece on the right that doesn't belong to this pair. If there is
        // none, the pair is skipped.
        if (!answersWell)
            right = Find<Piece>(
                panel, [&](Piece& piece) { return !piece.isFinished && !piece.isLeft && piece.Data() != pair->right; });
        if (!left || !right) continue;
        Drag(left, right);
        Run(1.6);
    }
}

void PlayTest::Sort(const SceneObject& panel, const SwipeMinigameElement& element) {
    using Card = SelectableSwipeMinigameAnswer;
    auto card = Find<Card>(panel, [](Card& each) { return each.IsFalling(); });
    // One falling card a call. A card that belongs on the left gives false, which equals a poor
    // learner's false, so it goes to the right.
    if (card) Drag(card, panel.Find(element.IsRight(card->Data()) == answersWell ? "Area/Right" : "Area/Left")->Rect());
}

// The shop

/// A point of it that a finger on the screen would reach.
static std::optional<Vector2> FindVisiblePoint(const SceneObject& object) {
    auto camera = Camera::Main();
    if (!camera) return {};
    // Several heights are tried, since the middle of a person may be covered while the head is
    // not, and things on the floor are only met low down. Points behind the camera or off the
    // screen are skipped; what is topmost at a point must be the object or a part of it.
    for (float height : {1.2f, 1.5f, 2.08f, 0.8f, 0.4f, 0.1f, 0.02f}) {
        Vector3 point = camera->WorldToScreen(object.Position() + Vector3{0, height, 0});
        if (point.z < 0 ||
            !Rect{0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())}.Contains(
                point.Flat()))
            continue;
        auto hit = EventSystem::Current()->FindTopmost(point.Flat()).object;
        if (hit && (hit.Get() == &object || hit->IsBelow(object))) return point.Flat();
    }
    return {};
}

/// A tap on who has nothing to say is for whoever stands behind and does.
static bool HidesATalk(Vector2 point) {
    return std::ranges::any_of(EventSystem::Current()->RayCast(point), [](const RayHit& hit) {
        auto character = hit.object->FindAbove<Character>();
        return character && character->DefaultDialog();
    });
}

bool PlayTest::Meet() {
    if (!Player::Exists() || !Player::Instance()->CanMove() || DialogManager::Instance()->IsInDialog()) return false;
    // Greetings come before tasks, one for each archetype in a run. It is noted before the tap, so
    // a greeting without effect isn't repeated.
    if (greets)
        for (auto& character : Character::Tracker::All())
            if (!character->DefaultDialog() && !greeted.contains(character->Archetype()))
                if (auto point = FindVisiblePoint(character->Host()); point && !HidesATalk(*point)) {
                    greeted.insert(character->Archetype());
                    return TapAt(*point), true;
                }
    Ref<SceneObject> next;
    for (auto& task : Scenes::FindAllActive<ITask>()) {
        auto object = task->GetSceneObject();
        if (!object || task->CurrentState() != TaskState::Ready) continue;
        if (auto character = object->GetComponent<Character>()) {
            // A person is taken only while nothing else is chosen, but a thing replaces whatever
            // was chosen before. So tidying up goes before talks, until the thing has been tried
            // in vain five times.
            if (character->DefaultDialog() && !next) next = object;
        } else if (tidiesUp && triedInVain[object->InstanceId()] < 5) next = object;
    }
    return next && GoAndTap(next);
}

bool PlayTest::GoAndTap(const Ref<SceneObject>& object) {
    // While a walk is under way the turn is left unused, so no new walk is begun on top of it.
    if (walk && walk.IsPending()) return false;
    auto& player = Player::Instance();
    const float distance = Distance(player->Host().Position(), object->Position());
    auto point = FindVisiblePoint(*object);
    if (point && distance < 4) {
        TapAt(*point);
        return true;
    }
    // The walk below ends at 2.5, so from nearer than that another walk will hardly help. Counting
    // these turns lets Meet() turn to something else in the end.
    if (!point && distance < 2.5f) triedInVain[object->InstanceId()]++;
    auto target = object;
    if (auto feet = object->GetComponent<NPCNavigator>(); feet && !feet->Stands()) {
        // Who is still on the way is met where they are going to stand, as by the arrow.
        if (!meeting) meeting = SceneObject::Create("Meeting");
        meeting->SetPosition(object->GetComponent<NavAgent>()->Destination());
        target = meeting;
    }
    walk = PlayerExtensions::WalkToObject(player, target, 2.5f).MarkHandled(); // and turns to it
    return true;
}

}
