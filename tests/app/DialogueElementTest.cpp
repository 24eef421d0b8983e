/*
 * Plays talks as elements of a quiz and checks their scores, their ends and the people who appear
 * in them. DialogueElementTest sets up two talks with a clerk; Play queues elements with
 * MinigameManager, the question arrives in choices, Choose answers it as the view would, and a
 * finished element adds its result to percents. The promise from Play tells whether the whole
 * series was perfect. The PlayTest cases run the real intro and start quizzes inside it, where
 * people and objects of the shop may already stand.
 */
#include "PlayTest.h"
#include "ScenarioTest.h"

#include "app/scenario/hud/ChallengeViews.h"
#include "app/scenario/minigames/DialogueElementPlayer.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "app/scenario/tasks/Disorder.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/model/Dialogs.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/resources/Resources.h"
#include "engine/solid/SolidStage.h"
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"
#include "model/scenarios/ScenarioChallenge.h"
#include "model/scoring/ScoringDefinition.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"

namespace merivo {

namespace {

using testing::ElementsAre;

/// A question of a clerk with one answer that is best, one that is fair, and one that is rude.
struct DialogueElementTest : ScenarioTest {
    DialogueElementTest() {
        ScoringDefinition::Initialize(R"([
            {"resource_id": "best", "name": "Best", "category": "Service", "group": "Dialog", "value": 20},
            {"resource_id": "fair", "name": "Fair", "category": "Service", "group": "Dialog", "value": 5},
            {"resource_id": "rude", "name": "Rude", "category": "Service", "group": "Dialog", "value": -5}])");
        // Makes three sibling answers, best, fair and rude, and puts the same follow-up under
        // each. An empty follow-up ends the talk there, as in dialogue 7. Nested once, as in
        // dialogue 9, it gives a second question after whichever answer was chosen first.
        auto answers = [](const std::string& next) {
            std::string nodes;
            for (std::string worth : {"best", "fair", "rude"})
                nodes += "<DialogNode player='true'><NPC name='Clerk'/><ScoreDefinitions><string>" + worth +
                         "</string></ScoreDefinitions><LanguageSpecifications><LanguageSpecification "
                         "language='english'><Phrase>" +
                         worth + "</Phrase></LanguageSpecification></LanguageSpecifications><Children>" + next +
                         "</Children></DialogNode>";
            return nodes;
        };
        const std::string people = "<NPCs><NPC name='Clerk' gender='Female'/></NPCs>";
        Dialogs::Initialize("<Dialogs><Dialog id='7'><Name>Hello</Name>" + people + "<Roots>" + answers("") +
                            "</Roots></Dialog><Dialog id='9'><Name>Long</Name>" + people + "<Roots>" +
                            answers(answers("")) + "</Roots></Dialog></Dialogs>");
        Run(0.1);
        // The name matches the NPC in the dialogues above, so that their speaker is found.
        Character::Util::SetArchetype(Object("Clerk")->AddComponent<Character>(), "Clerk");
        LogsOnly({"Character.ResolveHeadTransform("}); // it has no head
        Object("Talks")->AddComponent<DialogueElementPlayer>();
        // Holds the alternatives of the latest question, which replace those of the one before.
        EventBus::Subscribe<DialogEvent::NodeSelectionRequired>(
            [this](const DialogEvent::NodeSelectionRequired& message) { choices = message.Alternatives(); });
        EventBus::Subscribe<MinigameEvent::End>(
            [this](const MinigameEvent::End& message) { percents.push_back(message.Result()->CorrectPercent()); });
    }
    // Queues the same talk as many times as asked, as separate elements of one series, and returns
    // one promise for them together.
    static Promise<bool> Play(int dialog = 7, int times = 1) {
        MinigameManager::Elements elements;
        for (int i = 0; i < times; i++) {
            elements.push_back(New<DialogueMinigameElement>());
            As<DialogueMinigameElement>(elements.back())->dialogueId = dialog;
        }
        return MinigameManager::Play(elements);
    }
    // Answers and lets enough time pass for the talk to end or to ask its next question. A test
    // that has to step in sooner calls Choose.
    void Say(const std::string& words) {
        Choose(words);
        Run(4);
    }
    // Finds the answer by its phrase, which in this fixture is also the name of its score. The
    // choices are emptied afterwards, so a second call before a new question fails instead of
    // answering the old one again. A failed ASSERT leaves this helper, not the test.
    void Choose(const std::string& words) {
        auto chosen = std::ranges::find(choices, words, [](auto& choice) { return choice->GetPhrase(); });
        ASSERT_NE(chosen, choices.end());
        EventBus::Publish(
            New<DialogEvent::NodeSelected>(DialogManager::Instance()->Controller()->GetDialogContext(), *chosen));
        choices.clear();
    }
    std::vector<Ref<DialogNode>> choices;
    std::vector<float> percents;
};

TEST_F(DialogueElementTest, TheBestWayThroughItIsAPerfectAnswer) {
    for (std::string answer : {"best", "fair", "rude"}) {
        auto play = Play();
        EXPECT_TRUE(play.IsPending());
        Say(answer);
        // The best way is worth 20, so fair with 5 gives 25 percent and rude with -5 gives 0, not
        // less. The promise is true for 100 alone.
        EXPECT_EQ(play.Value(), answer == "best");
    }
    EXPECT_THAT(percents, ElementsAre(100, 25, 0));
    EXPECT_TRUE(player->CanMove());
}

TEST_F(DialogueElementTest, WhatLiesAboutHasNoSignWhileSomebodyTalks) {
    auto spill = scene.Load<Disorder>(R"({"name": "Spill", "components": ["TwoStateObject", "Disorder"], "children": [
        {"name": "Signs", "components": ["CharacterIcons"], "children": [{"name": "want_interaction"}]}]})");
    Step();
    spill->Spawn();
    auto sign = spill->Host().Find("Signs")->Find("want_interaction");
    EXPECT_TRUE(sign->IsActiveInHierarchy());
    // Starts the talk directly and not as a quiz element, since the sign has to go for talks of
    // both kinds. It is looked at a frame after each change.
    DialogManager::Instance()->StartDialog(Dialogs::GetDialog(7));
    Step();
    EXPECT_FALSE(sign->IsActiveInHierarchy());
    DialogManager::Instance()->EndDialog();
    Step();
    EXPECT_TRUE(sign->IsActiveInHierarchy());
}

TEST_F(DialogueElementTest, ItEndsWithTheQuizAndNeverInsideOfAnotherDialogue) {
    auto play = Play();
    // Leaving early resolves the promise with false and ends the talk too, but no result is
    // reported, as the empty percents at the end show.
    MinigameManager::ForceEnd();
    Step();
    EXPECT_FALSE(play.Value());
    EXPECT_FALSE(DialogManager::Instance()->IsInDialog());

    DialogManager::Instance()->StartDialog(Dialogs::GetDialog(7));
    // Two plays that can't start: a talk is already open, and 8 is neither of the two known
    // dialogues. Each leaves its line in the log, and the open talk goes on.
    Play();
    Play(8);
    Step();
    EXPECT_FALSE(Minigamer::HasActiveGame());
    EXPECT_TRUE(DialogManager::Instance()->IsInDialog());
    EXPECT_THAT(TakeLog(), ElementsAre(testing::HasSubstr("in a dialogue already"), testing::HasSubstr("dialogue 8")));
    EXPECT_TRUE(percents.empty());
}

TEST_F(DialogueElementTest, WhoLeavesBetweenTwoElementsHasLeftTheSeries) {
    auto play = Play(7, 2);
    Step();
    Choose("fair");
    // Waits for the end of the first element, so that ForceEnd falls into the gap before the
    // second has begun, when no talk is there to be ended.
    ASSERT_TRUE(RunUntil([this] { return !percents.empty(); }));
    MinigameManager::ForceEnd();
    Step();
    EXPECT_FALSE(Minigamer::HasActiveGame()) << "the next run may begin at once";
    ASSERT_TRUE(play.IsResolved());
    EXPECT_FALSE(play.Value());
    // Gives the second element time to start after all, which it must not.
    Run(3);
    EXPECT_FALSE(DialogManager::Instance()->IsInDialog());
}

TEST_F(DialogueElementTest, PerfectDialoguesInARowMakeACombo) {
    Instantiate(Resources::Load<SceneObject>("Templates/UI/Bling"), &canvas->Host());
    Challenges::ParseChallengeData(R"(<Challenges><Challenge><ResourceId>c</ResourceId><Identifier>talk</Identifier>
        <PerfectDialogueChallengeTrigger><ScoreCategories><string>Service</string></ScoreCategories>
        </PerfectDialogueChallengeTrigger><HasCombo>true</HasCombo><ComboCount>3</ComboCount></Challenge></Challenges>)");
    Show(R"({"name": "Challenges", "children": [{"name": "Views", "components": [{"type": "ChallengeViewManager",
        "expandedTemplate": "View"}]}, {"name": "View", "active": false, "components": [
        {"type": "ChallengeViewExpanded", "iconTemplate": "Icon"}], "children": [
        {"name": "Icon", "components": ["ChallengeViewIcon"]}]}]})");
    auto scenario = New<Scenario>();
    scenario->challenges.push_back(New<ScenarioChallenge>());
    // Ties the scenario to the challenge by its resource id "c", while the view is looked up by
    // the identifier "talk".
    scenario->challenges.front()->challengeResourceId = "c";
    // Published after the challenge and the view manager are in place, since the views for a
    // scenario's challenges are made when it is selected.
    EventBus::Publish(New<ModuleEvent::Selected>(scenario));
    auto view = ChallengeViewManager::TryGetView("talk");
    ASSERT_TRUE(view);
    // Plays a whole talk of one question and returns the length of the row after it. Best counts
    // up, and anything less sets it back to 0, while the total keeps its 3.
    auto talk = [&](const std::string& answer) {
        DialogManager::Instance()->StartDialog(Dialogs::GetDialog(7));
        Say(answer);
        return view->CurrentCount();
    };
    EXPECT_EQ(talk("best"), 1);
    EXPECT_EQ(talk("best"), 2);
    EXPECT_EQ(talk("fair"), 0) << "a fair answer breaks the row";
    EXPECT_EQ(talk("best"), 1);
    EXPECT_EQ(view->TotalCount(), 3);

    auto manager = DialogManager::Instance();
    manager->StartDialog(Dialogs::GetDialog(9));
    Choose("best");
    // Paused right after the first of the two answers, so the talk is half done when another one
    // comes between.
    manager->PauseDialog();
    Run(4);
    // Kept before the other talk starts, because the controller then has that one's context, and
    // ResumeDialog needs this one.
    auto paused = manager->Controller()->GetDialogContext();
    EXPECT_EQ(talk("fair"), 0);
    manager->ResumeDialog(paused);
    // Lets the second question arrive; Choose emptied the list, so Say would find nothing without
    // it.
    Run(0.1);
    Say("best");
    // The fair answer in between set the row to 0, and the resumed talk was best throughout, so it
    // counts 1. Mixing the answers of both talks would leave 0.
    EXPECT_EQ(view->CurrentCount(), 1) << "what was said in between is another talk's";
}

TEST_F(PlayTest, AQuizOnATabletBringsThePeopleWhoTalkInIt) {
    Screen::Resize(1280, 800);
    SignIn();
    greets = tidiesUp = false;
    Begin("intro");
    ASSERT_TRUE(PlayUntil([&] { return talks.size() == 1; }));
    auto walter = [] { return Character::Tracker::TryGet("Walter"); };
    EXPECT_FALSE(walter());
    auto place = SceneObject::Create("Place");
    // Puts Grace 2.6 ahead of the player on the player's own z axis. Walter is to stand 1.5 away,
    // so without care he would come right before her.
    place->SetPosition(Player::Instance()->Host().ToWorld({0, 0, 2.6f}));
    Character::Tracker::TryGet("Grace")->GetComponent<NPCNavigator>()->Teleport(place);
    auto play = MinigameManager::Play(std::vector<std::string>{"dl-bag"});
    ASSERT_TRUE(PlayUntil([&] { return static_cast<bool>(walter()); }));
    auto eyes = CameraManager::FindCamera(CameraManager::PlayerCamera);
    // Compares the camera in use with the player's own camera, which may differ by no more than
    // 0.01.
    EXPECT_LT(Distance(Camera::Main()->Host().Position(), eyes->Host().Position()), 0.01f)
        << "and not where the last talk was seen from, which may be close to him";
    ASSERT_TRUE(PlayUntil([&] { return choices.size() > 3; }));
    auto wayTo = [](const char* name) {
        return Character::Tracker::TryGet(name)->Host().Position() - Player::Instance()->Host().Position();
    };
    EXPECT_NEAR(wayTo("Walter").Length(), 1.5f, 0.1f);
    // The dot product of two directions of length 1 is the cosine of the angle between them; below
    // 0.94 means that the two stand at least about 20 degrees apart.
    EXPECT_LT(Dot(wayTo("Walter").Normalized(), wayTo("Grace").Normalized()), 0.94f)
        << "Grace looks out from behind him";
    Look();
    ASSERT_TRUE(PlayUntil([&] { return !play.IsPending(); }));
    EXPECT_TRUE(play.Value());
    Step();
    // Walter came for the quiz and goes with it: a single frame after its end he is no longer
    // registered.
    EXPECT_FALSE(walter());
    LogsOnly(FlowLines);
}

TEST_F(PlayTest, WhoTalksInAQuizHoldsTheirOwnCup) {
    SignIn();
    greets = tidiesUp = false;
    Begin("intro");
    auto cup = [] { return Character::Tracker::TryGet("Mia.Thermos"); };
    auto isInDialog = [] { return DialogManager::Instance()->IsInDialog(); };
    // Mia's cup has to be in the shop already and no talk may be open, since a quiz talk can't
    // begin inside another one.
    ASSERT_TRUE(PlayUntil([&] { return cup() && !isInDialog(); }));
    MinigameManager::Play(std::vector<std::string>{"dl-tired"});
    ASSERT_TRUE(RunUntil(isInDialog));
    // The cup in the shop must still have its solid body while the quiz talk runs, so the talk may
    // not have taken it for its own Mia.
    EXPECT_TRUE(SolidStage::Of(cup()->Host())) << "that of Mia in the shop";
    // Ends the engine before the log is taken, so that lines written while it shuts down are taken
    // as well.
    EndEngine();
    TakeLog();
}

}

}
