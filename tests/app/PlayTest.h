#pragma once

#include "ShellTest.h"
#include "dialogue/model/DialogNode.h"
#include "minigames/framework/Minigamer.h"

namespace merivo {

class ConnectMinigameElement;
class Scenario;
class SwipeMinigameElement;

/// The whole app beside the demo server, and a learner who plays its scenarios with a finger: taps what is there to
/// tap, goes to whoever waits, and gives the best answers or the worst.
///
///     SignIn();
///     Begin("intro");
///     ASSERT_TRUE(PlayUntil([&] { return Frame() == "Summary"; }));
struct PlayTest : ShellTest {
    PlayTest();

    /// The app's next start on the same device, up to its first scene.
    void StartAgain();
    /// Up to the menu.
    void SignIn(const std::string& learner = "kari");
    /// Starts a run, also of a scenario that is locked.
    void Begin(const std::string& scenarioToken);
    /// The learner plays, for so many minutes of the app's time at most. False when that was not enough.
    bool PlayUntil(const std::function<bool()>& condition, double minutes = 30);
    bool PlayToSummary() {
        return PlayUntil([] { return Frame() == "Summary"; });
    }

    // How they play
    bool answersWell = true;
    bool tidiesUp = true, greets = true;
    double secondsBetweenTaps = 0.5;
    /// Takes part of a scenario in its own way; true when it did something in place of the usual.
    std::function<bool()> habit;

    // What they see and do
    static std::string Frame();
    static Ref<Scenario> FindScenario(const std::string& token);
    static Ref<SceneObject> Ui(const std::string& path);
    /// A part of the screen by the end of its path; none while it can't be seen.
    static Ref<Component> Part(std::string_view path);
    /// On its middle, as a finger does. What lies over it gets the tap.
    void Tap(const Ref<Component>& target);
    /// Once it is there and rests.
    void Tap(const std::string& path);
    void TapAt(Vector2 place);
    void Drag(const Ref<Component>& what, const Ref<Component>& to);

    /// What was logged, without what flows always tell of their steps.
    std::vector<std::string> TakeProblems();

    DemoServer server;
    ScriptedPointer finger = ScriptedPointer::Finger();
    /// The dialogues that have ended, by number, and all that was chosen in them.
    std::vector<int> talks;
    std::vector<Ref<DialogNode>> choices;
    /// The quizzes that were played, with their percentage.
    std::vector<std::pair<std::string, float>> quizzes;
    /// What those of a container are worth, from which a place in the shop draws another one in each run.
    int WorthOfDrawn(std::string_view container) const;
    /// What comes on top when all tasks were perfect: two make a row.
    int WorthOfRows() const { return static_cast<int>(quizzes.size()) / 2 * 25; }
    int WorthOfChoices() const;

private:
    void Listen();
    bool Act();
    bool AnswerPopup();
    bool Reflect();
    bool ChooseLine();
    bool AnswerQuiz();
    bool Answer(const SceneObject& panel, const Ref<MinigameElementBase>& element);
    Ref<Component> FindAnswer(const SceneObject& panel, const Ref<MinigameElementBase>& element);
    bool Rank(const SceneObject& panel);
    void Join(const SceneObject& panel, const ConnectMinigameElement& element);
    void Sort(const SceneObject& panel, const SwipeMinigameElement& element);
    bool Meet();
    bool GoAndTap(const Ref<SceneObject>& object);

    std::set<std::string> greeted;
    std::map<int, int> triedInVain; ///< to see what lies at their feet, with somebody before them
    Promise<> walk = nullptr;
    Ref<SceneObject> meeting; ///< where it leads
    double nextTap = 0;
};

}
