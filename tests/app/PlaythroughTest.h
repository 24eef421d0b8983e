/*
 * Plays a scenario in the running app without anybody at the controls. The constructor's listeners
 * answer quizzes at once, note in the sets what has happened, and keep a choice in talk and answer
 * until Act publishes it. Play signs in, selects the scenario by its token and then alternates Act
 * and Step until the summary is there, so that things happen between frames, as they would with a
 * person. Tests read the sets and the score after that.
 */
#pragma once

#include "ShellTest.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/scene/SceneContent.h"
#include "app/scenario/tasks/Disorder.h"
#include "app/shell/menu/ScenarioView.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "binding/scene/Storyboard.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Button.h"
#include "foundation/events/Requests.h"
#include "minigames/framework/MinigameResult.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scoring/ScoringDefinition.h"
#include "npc/characters/Character.h"
#include "world/scenes/LoadingScreen.h"

namespace merivo {

/// The whole app beside the demo server, with a learner who talks with everybody who wants to, and clears away what
/// lies around.
struct PlaythroughTest : ShellTest {
    /// Six perfect talks, and as many quizzes, complete rows.
    static constexpr int TalkBonus = 50, QuizBonus = 25;

    PlaythroughTest() {
        Resources::AddFolder(server.ConfigFolder());
        using Quiz = ReplyRequestEventMessage<Ref<MinigameElementBase>, Ref<MinigameElementResult>>;
        // HandlingRequest claims the quiz before it is completed, and both happen within the same
        // message, so no quiz has to be shown. The result is 100 when the learner answers well,
        // else 0.
        EventBus::Subscribe<Quiz>([this](Quiz& message) {
            message.HandlingRequest();
            message.Complete(New<MinigameElementResult>(nullptr, message.Input(), answersWell ? 100 : 0, false));
            quizzes++;
        });
        // The choice is kept for the next Act instead of being published from inside the message
        // that asks for it. Of equal worths minmax gives the first as the worst and the last as
        // the best: 10, -20, 10 leads to the second and the third. There must be at least one
        // alternative.
        EventBus::Subscribe<DialogEvent::NodeSelectionRequired>([this](DialogEvent::NodeSelectionRequired& message) {
            talk = message.GetDialogContext();
            auto [worst, best] = std::ranges::minmax(message.Alternatives(), {}, Worth);
            answer = answersWell ? best : worst;
        });
        EventBus::Subscribe<DialogEvent::End>(
            [this](const DialogEvent::End& message) { talks.insert(message.GetDialogContext()->GetDialog()->id); });
        EventBus::Subscribe<DialogTextEvent>(
            [this](const DialogTextEvent& message) { lines.insert(message.GetDialogNode()->GetAudioFilename()); });
        EventBus::Subscribe<DialogReflectionEvent>([](const DialogReflectionEvent& message) { message.MarkRead(); });
        EventBus::Subscribe<ObjectiveEvent::Completed>(
            [this](const ObjectiveEvent::Completed& message) { objectives.insert(message.Identifier()); });
    }
    // The sum over the scoring definitions. An answer without one is worth 0 and so beats one of
    // -20.
    static int Worth(const Ref<DialogNode>& node) {
        int worth = 0;
        for (auto& definition : DialogNodeUtils::GetScoringDefinitions(*node)) worth += definition->Value();
        return worth;
    }
    // Stays void, since the ASSERT_ macros return without a value. The menu counts as reached when
    // scenarios can be clicked and the loading screen is gone.
    void SignIn() {
        Scenes::Load("Language");
        Step();
        auto signedIn = User::Initialize(server.SignIn("kari"));
        ASSERT_TRUE(RunUntil([&] { return signedIn.IsResolved(); }));
        LocalPlayerSettings::SetHasSeenTutorial(true);
        Scenes::Load("Boot");
        ASSERT_TRUE(RunUntil([] { return ScenarioView::CanBeClicked() && !LoadingScreen::IsShown(); }));
    }
    /// What a learner does in a moment.
    void Act() {
        for (auto& root : Scenes::Find("MainScene")->RootObjects())
            if (root->Name() == "Ui")
                if (auto button = root->Find("Overlays/Popups")->FindBelow<Button>()) button->Clicked().Invoke();
        // Emptied before it is published, since the message may already lead to the next choice,
        // whose answer would be lost if the old one were cleared afterwards.
        if (auto chosen = std::exchange(answer, nullptr))
            EventBus::Publish(New<DialogEvent::NodeSelected>(talk, chosen));
        if (DialogManager::Instance()->IsInDialog()) return;
        // One piece of disorder in a call, and no talk in the same call: the return leaves the
        // rest to later moments.
        for (auto& task : SceneContent::GetAllTasks())
            if (auto disorder = As<Disorder>(task); disorder && disorder->CurrentState() == TaskState::Ready)
                return disorder->StartTask();
        // Talks that have ended are passed over, otherwise the same character would be talked to
        // again and again. The break leaves it at one new talk in a call.
        for (auto& character : Character::Tracker::All())
            if (auto dialog = character->DefaultDialog(); dialog && !talks.contains(dialog->id)) {
                DialogManager::Instance()->StartDialog(dialog);
                break;
            }
    }
    /// From the card to the summary, in a quarter of an hour at most.
    void Play(std::string_view token) {
        SignIn();
        auto& scenarios = ScenarioData::Data()->scenarios;
        // The token has to name a scenario of the data, since what find gives is dereferenced as
        // it is.
        EventBus::Publish(New<ModuleEvent::Selected>(
            *std::ranges::find(scenarios, token, [](auto& scenario) { return scenario->scenarioToken; })));
        // 27000 steps of a thirtieth of a second are 900 seconds. The loop also ends at this
        // limit, which is why the frame is checked again below.
        for (int i = 0; i < 30 * 900 && Frame() != "Summary"; i++) {
            Act();
            Step(1 / 30.0);
            // After about 10 seconds and then every 20: at i = 300, 900, 1500 and so on.
            if (i % 600 == 300) Look();
        }
        EXPECT_EQ(Frame(), "Summary");
        Run(3);
        Look();
        for (auto& line : TakeLog()) EXPECT_THAT(line, testing::Not(testing::HasSubstr("Exception")));
    }
    static std::string Frame() { return Storyboard::Instance()->CurrentFrame()->Name(); }

    /// Whether the learner says the best of what there is to say, or the worst.
    bool answersWell = true;

    DemoServer server;
    Ref<DialogContext> talk;
    Ref<DialogNode> answer;
    std::set<int> talks;
    std::set<std::string> objectives, lines;
    int quizzes = 0;
};

}
