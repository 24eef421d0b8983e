#include "ScenarioTest.h"

#include "app/scenario/tasks/MinigameNode.h"
#include "foundation/events/Requests.h"
#include "minigames/framework/content/MinigameElements.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

namespace {

struct TaskNodeTest : ScenarioTest {
    TaskNodeTest() {
        EventBus::Subscribe<TaskEvent::Ended>(
            [this](const TaskEvent::Ended& message) { ended += message.successful ? "right " : "wrong "; });
    }
    Ref<MinigameNode> Place(const std::string& name, const std::string& position) {
        return scene.Load<MinigameNode>(R"({"name": ")" + name + R"(", "position": )" + position +
                                        R"(, "components": [{"type": "MinigameNode", "identifier": "quiz"}]})");
    }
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
    place->Spawn();
    Run(0.6);
    EXPECT_TRUE(IsMarked(*place)) << "what was to hide it is forgotten";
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
    EventBus::Subscribe<Request>([&](Request& message) {
        message.HandlingRequest();
        request = &message;
    });
    auto place = Place("A", "[0, 0, 3]");
    place->SetMinigameList({New<TrueFalseMinigameElement>()});
    Step();
    place->StartTask();
    EXPECT_FALSE(request) << "it isn't there yet";
    place->Spawn();
    place->StartTask();
    ASSERT_TRUE(request);
    request->Complete(New<MinigameElementResult>(nullptr, request->Input(), 100.0f, false));
    Run(1.5);
    EXPECT_EQ(ended, "right ");
    EXPECT_EQ(place->CurrentState(), TaskState::Finished);
    EXPECT_FALSE(place->Pin()->Host().IsActive());
}

TEST_F(TaskNodeTest, TasksCanComeWhereNobodyLooks) {
    auto ahead = Place("Ahead", "[0, 0, 5]"), behind = Place("Behind", "[0, 0, -5]");
    auto settings = New<ModuleTaskSettings>();
    settings->spawnSettings = {"quiz", TaskSpawnLogic::OnCooldown, 0, 0, {}, 0};
    auto controller = Object("Controller")->AddComponent<MinigameSpawnController>();
    controller->SetCanSpawnTasksInSight(false);
    controller->ApplyTaskSettings(settings);
    controller->StartActivity();
    Run(0.5);
    EXPECT_EQ(behind->CurrentState(), TaskState::Ready);
    EXPECT_EQ(ahead->CurrentState(), TaskState::Inactive);
    player->Host().SetLocalEulerAngles({0, 180, 0});
    Run(0.1);
    EXPECT_EQ(ahead->CurrentState(), TaskState::Ready);
}

}

}
