/*
 * Checks how places and people with a task appear, wait, are played and leave. The objects are
 * loaded from JSON into the scene, and Run lets time pass between the steps. The first tests call
 * Spawn, DeSpawn and StartTask on a place by hand, while the later ones leave that to a controller
 * or a spawner. What came of it is read from the pin, from CurrentState and from the text gathered
 * out of the TaskEvent::Ended messages.
 */
#include "ScenarioTest.h"

#include "app/scenario/tasks/MinigameNode.h"
#include "app/scenario/tasks/NpcSpawnController.h"
#include "dialogue/model/Dialogs.h"
#include "engine/resources/Resources.h"
#include "foundation/events/Requests.h"
#include "gui/SpriteCatalog.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"
#include "npc/characters/Character.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

namespace {

// Each task that ends adds a word and a space to `ended`, so one comparison shows how many ended,
// in which order and how.
struct TaskNodeTest : ScenarioTest {
    TaskNodeTest() {
        EventBus::Subscribe<TaskEvent::Ended>(
            [this](const TaskEvent::Ended& message) { ended += message.successful ? "right " : "wrong "; });
    }
    // The position goes in without quotes, so it must be a JSON array such as [0, 0, 3]. The
    // identifier "quiz" is the one the controller below asks for.
    Ref<MinigameNode> Place(const std::string& name, const std::string& position) {
        return scene.Load<MinigameNode>(R"({"name": ")" + name + R"(", "position": )" + position +
                                        R"(, "components": [{"type": "MinigameNode", "identifier": "quiz"}]})");
    }
    // A pin that is still growing does not count, so the tests let some time pass after Spawn
    // before they ask.
    static bool IsMarked(const MinigameNode& place) {
        auto& pin = place.Pin()->Host();
        return pin.IsActive() && pin.LocalScale().x > 0.9f && pin.GetComponent<PointerInteractable>()->IsInteractable();
    }
    std::string ended;
};

TEST_F(TaskNodeTest, APinMarksAPlaceExactlyWhileItWaits) {
    auto place = Place("A", "[0, 0, 3]");
    Run(0.5);
    EXPECT_FALSE(place->Pin()->Host().IsActive());
    place->Spawn();
    Run(0.6);
    EXPECT_TRUE(IsMarked(*place));
    place->DeSpawn();
    Run(0.1);
    // Only 0.1 after DeSpawn, so a hiding that is still under way must not take the pin from the
    // new Spawn.
    place->Spawn();
    Run(0.6);
    EXPECT_TRUE(IsMarked(*place)) << "what was to hide it is forgotten";
    // Nothing runs between the message and the check, so the pin has to go while the message is
    // published.
    EventBus::Publish(New<ModuleEvent::Reset>(nullptr));
    EXPECT_FALSE(place->Pin()->Host().IsActive()) << "at once";

    auto early = Place("B", "[0, 0, 3]");
    early->Spawn();
    Run(0.6);
    EXPECT_TRUE(IsMarked(*early)) << "also when it came before its first frame";
}

TEST_F(TaskNodeTest, ATapPlaysTheQuizzesOfAPlace) {
    using Request = ReplyRequestEventMessage<Ref<MinigameElementBase>, Ref<MinigameElementResult>>;
    Ref<Request> request;
    // The test takes the place of whoever shows quizzes: it accepts the request and keeps it, to
    // answer it by hand further down.
    EventBus::Subscribe<Request>([&](Request& message) {
        message.HandlingRequest();
        request = &message;
    });
    auto place = Place("A", "[0, 0, 3]");
    scene.Load(R"({"name": "Sprites", "components": [{"type": "SpriteCatalog",
        "spriteAssetCollections": ["MerivoSettings/MinigameSprites"]}]})");
    place->SetMinigameList({New<TrueFalseMinigameElement>()});
    EXPECT_EQ(place->TaskIcon(), SpriteCatalog::GetSprite("Minigame_TrueFalse"));
    // The comparison above would also hold for two null sprites. This one shows that an icon was
    // found.
    EXPECT_TRUE(place->TaskIcon());
    for (auto& entry : Resources::Load<SpriteCollectionAsset>("MerivoSettings/MinigameSprites")->SpriteEntries())
        EXPECT_EQ(entry.Sprite()->Rect(), place->TaskIcon()->Rect()) << entry.Name() << " would stand out of its pin";
    Step();
    place->StartTask();
    EXPECT_FALSE(request) << "it isn't there yet";
    place->Spawn();
    place->StartTask();
    ASSERT_TRUE(request);
    // The answer carries 100.0f, which has to end the task as a success. The time after it lets
    // the place finish and take down its pin.
    request->Complete(New<MinigameElementResult>(nullptr, request->Input(), 100.0f, false));
    Run(1.5);
    EXPECT_EQ(ended, "right ");
    EXPECT_EQ(place->CurrentState(), TaskState::Finished);
    EXPECT_FALSE(place->Pin()->Host().IsActive());
}

// Gives the base class a concrete type that JSON can name, once Types::Add has made it known.
struct Controller : TaskSpawnControllerBase {
    TYPE(Controller, TaskSpawnControllerBase)
};

TEST_F(TaskNodeTest, TasksCanComeWhereNobodyLooks) {
    auto ahead = Place("Ahead", "[0, 0, 5]"), behind = Place("Behind", "[0, 0, -5]");
    Types::Add<Controller>();
    // Without cooldown and first delay, only the pause and the player's sight can hold a task
    // back.
    auto controller = scene.Load<Controller>(R"({"name": "Controller", "components": [{"type": "Controller",
        "canSpawnTasksInSight": false, "spawnSettings": {"taskIdentifier": "quiz", "spawnCooldown": 0,
        "firstSpawnDelay": 0}}]})");
    controller->StartActivity();
    TaskSpawnControllerBase::SetIsPaused(true);
    Run(0.5);
    EXPECT_EQ(behind->CurrentState(), TaskState::Inactive);
    TaskSpawnControllerBase::SetIsPaused(false);
    TaskSpawner::SetIsPaused(true); // which is for those of flows
    Run(0.5);
    EXPECT_EQ(behind->CurrentState(), TaskState::Ready);
    EXPECT_EQ(ahead->CurrentState(), TaskState::Inactive);
    // The half turn swaps the two places: the one at z 5 was in sight until now and is behind the
    // player afterwards, so it may get its task.
    player->Host().SetLocalEulerAngles({0, 180, 0});
    Run(0.1);
    EXPECT_EQ(ahead->CurrentState(), TaskState::Ready);
}

TEST_F(TaskNodeTest, PeopleComeWithTheirNextDialogue) {
    // The id serves as the name too, which is why the names gathered below can be compared with
    // "1" and "2".
    auto dialog = [](const std::string& id, const std::string& category) {
        return "<Dialog id='" + id + "'><ResourceId>r" + id + "</ResourceId><Name>" + id + "</Name><Category>" +
               category + "</Category><NPCs><NPC name='Clerk' gender='Female'/></NPCs></Dialog>";
    };
    Dialogs::Initialize("<Dialogs>" + dialog("1", "Day") + dialog("2", "Day") + dialog("3", "Night") + "</Dialogs>");
    Run(0.1);
    ASSERT_EQ(Dialogs::All().size(), 3u);
    auto settings = New<ModuleNpcTaskSettings>();
    settings->spawnSettings = {"", TaskSpawnLogic::OnCooldown, 0, 0, {}, 0};
    // Dialogue 3 belongs to "Night" and must never be given.
    settings->dialogCategories = {"Day"};
    auto spawner = Object("Spawner")->AddComponent<TaskSpawner>();
    spawner->ApplyTaskSettings(settings);
    spawner->SetTaskList({New<TaskNpcProxy>("Clerk")});
    std::set<std::string> given;
    // The second clerk must come with the other dialogue. The same one twice would leave a single
    // name in the set.
    for (int visit = 0; visit < 2; visit++) {
        auto clerk = scene.Load<TaskNpc>(
            R"({"name": "Clerk", "components": [{"type": "Character", "archetypeName": "Clerk"}, "TaskNpc"]})");
        // Started once, with the first clerk there. The second has to be noticed by a spawner that
        // is already running.
        if (visit == 0) spawner->StartActivity();
        Run(0.2);
        EXPECT_EQ(clerk->CurrentState(), TaskState::Ready);
        ASSERT_TRUE(clerk->GetCharacter()->DefaultDialog());
        given.insert(clerk->GetCharacter()->DefaultDialog()->name);
        clerk->FinishTask(true);
        Run(0.2);
        EXPECT_EQ(clerk->CurrentState(), TaskState::Finished) << "nobody comes again before leaving";
        DestroyNow(Ref<SceneObject>(&clerk->Host()));
    }
    EXPECT_EQ(given, (std::set<std::string>{"1", "2"}));
    LogsOnly({"Character.ResolveHeadTransform(", "Clerk.TaskNpc ~ No spawn point for Clerk, who stays where it",
              "Spawner.TaskSpawner ~ Could not set Ai on Clerk, npc does"});
}

}

}
