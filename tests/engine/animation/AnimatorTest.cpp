/*
 * Plays animations on a loaded person and on small controllers written as JSON, and checks poses,
 * steps, events and messages. Person() gives the full model, Playing() an object with the given
 * state and a Steps component, which records the methods that clips call. Steps also takes over
 * the animator's movement and gets a say in the finished pose, so adding one to a person changes
 * how that person moves. Bone() finds the parts whose places and turns are measured from frame to
 * frame.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/AnimationHandlers.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneReader.h"
#include "engine/solid/SolidTypes.h"
#include "engine/ui/CanvasGroup.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

/// Counts what clips call, and walks by itself when it is told to.
class Steps final : public Component, public IRootMotion, public IInverseKinematics {
    TYPE(Steps, Component)
    static void Describe(TypeBuilder<Steps>& type) {
        type.Method("Left", &Steps::Left).Method("Done", &Steps::Done).Implements<IRootMotion, IInverseKinematics>();
    }

public:
    void Left() { said += "left "; }
    // Writes first, because the callback may destroy this component's object.
    void Done() {
        said += "done ";
        if (onDone) onDone();
    }
    // Adds up the way instead of moving the object. With this component present the animator
    // leaves the object where it is.
    void OnRootMotion() override { way += GetComponent<Animator>()->DeltaPosition(); }
    void OnInverseKinematics() override {
        if (onPosed) onPosed(*GetComponent<Animator>());
    }

    std::string said;
    Vector3 way;
    std::function<void()> onDone;
    std::function<void(Animator&)> onPosed;
};

struct AnimatorTest : EngineTest {
    AnimatorTest() { AddSolidTypes(); }

    Ref<Animator> Person() {
        auto mia = Instantiate(Resources::Load<SceneObject>("Models/People/Mia"));
        auto animator = mia->AddComponent<Animator>();
        animator->SetController(Resources::Load<AnimatorController>("Animators/Person"));
        return animator;
    }
    // Reads the fields straight from the text, so a test can state just the part of a controller
    // it is about.
    static Ref<AnimatorController> Controller(std::string_view json) {
        auto controller = New<AnimatorController>();
        controller->SetName("Test");
        SceneReader::ReadFields(json, *controller, "Test");
        return controller;
    }
    /// An object whose animator plays this one state, with a component that listens.
    Ref<Steps> Playing(std::string_view state) {
        // The text is placed inside the list of states, so it may hold several, separated by
        // commas; the first one plays. Steps is there before the animator gets its controller.
        auto object = Object("Bubble");
        auto steps = object->AddComponent<Steps>();
        object->AddComponent<Animator>()->SetController(
            Controller(R"({"layers": [{"states": [)" + std::string(state) + "]}]}"));
        return steps;
    }
    // Searches the whole tree with a stack, the last child first, and gives an empty reference
    // when nobody has the name.
    static Ref<SceneObject> Bone(const Ref<Animator>& animator, std::string_view name) {
        std::vector<Ref<SceneObject>> open{&animator->Host()};
        while (!open.empty()) {
            auto object = open.back();
            if (object->Name() == name) return object;
            open.pop_back();
            open.insert(open.end(), object->Children().begin(), object->Children().end());
        }
        return {};
    }
};

TEST_F(AnimatorTest, StepsCarryTheBodyAndStandingFeetStayWhereTheyAre) {
    for (float speed : {0.7f, 1.2f, 1.6f}) {
        auto mia = Person();
        mia->SetFloat("Speed", speed);
        // Gives the walk a second to settle before anything is measured.
        Run(1);
        std::array feet{Bone(mia, "LeftToes"), Bone(mia, "RightToes")};
        std::optional<Vector3> stood[2];
        float start = mia->Host().Position().z, slid = 0;
        for (int frame = 0; frame < 120; frame++) {
            Step();
            for (int i = 0; i < 2; i++) {
                Vector3 place = feet[i]->Position();
                // Higher than this a foot is in the air and its spot is forgotten. When it comes
                // down, the new spot is kept, and the slide is the farthest it strays from there
                // along z.
                if (place.y > 0.0285f) stood[i] = {};
                else if (!stood[i]) stood[i] = place;
                else slid = std::max(slid, std::abs(place.z - stood[i]->z));
            }
        }
        // 120 frames are 2 seconds, so a speed of 0.7 has to carry the body 1.4 forward.
        EXPECT_NEAR(mia->Host().Position().z - start, speed * 2, 0.05f);
        EXPECT_LT(slid, 0.004f) << "at " << speed;
        DestroyNow(&mia->Host());
    }
}

TEST_F(AnimatorTest, FeetDontSlideWhenSomebodyStopsTurnsOrGoesOn) {
    auto mia = Person();
    std::array feet{Bone(mia, "LeftToes"), Bone(mia, "RightToes")};
    float slid = 0, turned = 0;
    Run(1);
    for (int frame = 0; frame < 900; frame++) {
        std::array before{feet[0]->Position(), feet[1]->Position()};
        bool isTurning = frame > 200 && frame < 300;
        // Walks for 150 frames and stands for 250, in turn. The last two arguments let the speed
        // change gradually instead of at once.
        mia->SetFloat("Speed", frame % 400 < 150 ? 1.2f : 0, 0.15f, 1 / 60.0f);
        mia->SetFloat("Angle", isTurning ? 60 : 0);
        if (isTurning) mia->Host().SetLocalEulerAngles({0, turned += 1.3f, 0}); // by other means than its steps
        Step();
        for (int i = 0; i < 2; i++) {
            Vector3 now = feet[i]->Position(), way = now - before[i];
            // Counts a foot just when it was low before and after the step, and adds up the
            // movement along the floor of both feet over all 900 frames.
            if (std::max(now.y, before[i].y) < 0.0288f) slid += Vector3(way.x, 0, way.z).Length();
        }
    }
    EXPECT_LT(slid, 0.2f) << "in 15 seconds";
}

TEST_F(AnimatorTest, NobodyJerksWhateverComesInBetween) {
    auto mia = Person();
    std::vector<Ref<SceneObject>> bones;
    for (auto name :
         {"Chest", "Head", "LeftUpperArm", "RightUpperArm", "RightLowerArm", "LeftUpperLeg", "RightLowerLeg"})
        bones.push_back(Bone(mia, name));
    // The first pose has to be there before it is remembered, or the change from the model's rest
    // pose would count as a jerk.
    Step();
    std::vector<Quaternion> before;
    for (auto& bone : bones) before.push_back(bone->LocalRotation());
    const char* gestures[] = {"Wave", "Angry", "Talk1", "Idle", "ThumbsUp", "Sad", "Point", "Wave"};
    for (int frame = 0; frame < 600; frame++) {
        // A new gesture every 7 frames cuts into the one before while it is still blending in. In
        // the second half of the test just the speed changes.
        if (frame % 7 == 0 && frame < 300) mia->SetTrigger(gestures[frame / 7 % 8]);
        if (frame % 100 == 50) mia->SetFloat("Speed", frame % 200 == 50 ? 1.4f : 0);
        Step();
        for (size_t i = 0; i < bones.size(); i++) {
            // The limit is in degrees a frame, measured against the parent bone, so the turning of
            // the whole body doesn't count.
            EXPECT_LT(AngleBetween(before[i], bones[i]->LocalRotation()), 14) << bones[i]->Name() << " in " << frame;
            before[i] = bones[i]->LocalRotation();
        }
    }
}

TEST_F(AnimatorTest, GesturesEndByThemselvesAndTellHowLongTheyTake) {
    auto mia = Person();
    Step();
    EXPECT_TRUE(mia->HasParameter("Wave"));
    EXPECT_FALSE(mia->HasParameter("wave"));
    mia->SetTrigger("Wave_Big"); // nobody knows it
    mia->SetTrigger("Wave");
    mia->SetTrigger("Nod"); // later: it has to wait for somebody to ask again
    Run(0.1);
    ASSERT_TRUE(mia->NextState());
    EXPECT_EQ(mia->NextState()->name, "Wave");
    // The state's length is that of the clip at normal speed; divided by the speed it gives the
    // seconds it really takes.
    EXPECT_NEAR(mia->NextState()->length / mia->NextState()->speed, 2.5, 0.01);
    Run(1);
    EXPECT_FALSE(mia->NextState());
    EXPECT_EQ(mia->CurrentState()->name, "Wave");
    // 2.6 seconds have passed since the trigger, a little more than the gesture takes.
    Run(1.5);
    EXPECT_EQ(mia->CurrentState()->name, "Idle");

    mia->SetTrigger("Nod");
    // Takes the request back before any frame has seen it, so no change of state begins.
    mia->ResetTrigger("Nod");
    Run(0.2);
    EXPECT_FALSE(mia->NextState());
    mia->Play("Sit", 1, 0.5f);
    // "Sit" is found with 1 and not with 0, so just this second call leaves a message.
    mia->Play("Sit", 0);
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Mia (Animator) has no state \"Sit\"."));
}

TEST_F(AnimatorTest, EveryEventOfAClipComesHoweverLongAFrameTakes) {
    // "Done" has no time and comes at the end of the clip, at 0.5, where the curve ends.
    auto once = Playing(R"({"name": "Pop", "loops": false, "events": [["Left", 0.2], ["Done"]],
                            "changes": [{"property": "alpha", "curve": [[0, 1], [0.5, 0]]}]})");
    auto group = once->Host().AddComponent<CanvasGroup>();
    auto again = Playing(R"({"name": "Walk", "loops": true, "events": [["Left", 0.2], ["Done", 0.5]]})");
    Step(0.1);
    EXPECT_EQ(once->said, "");
    // A straight line from 1 to 0 would already be down to 0.8 after 0.1 seconds; the curve has to
    // start more gently.
    EXPECT_GT(group->Alpha(), 0.8f);
    Step(5);
    EXPECT_EQ(once->said, "left done ");
    EXPECT_EQ(group->Alpha(), 0);
    // One round takes 0.5 seconds and writes "left done ", 10 characters. The steps of 0.1 and 5
    // hold ten whole rounds, and the 0.1 left over reaches no event.
    EXPECT_EQ(std::exchange(again->said, {}).size(), 100) << "ten rounds";
    Step(0.11);
    Step(0.3);
    EXPECT_EQ(again->said, "left done ") << "five rounds and 0.1 before";

    auto bubble = Playing(R"({"name": "Pop", "loops": false, "events": [["Done", 0.1], ["Left"]]})");
    // Destroys the object in the middle of its own event; "Left" at the end of the clip must then
    // find nobody.
    bubble->onDone = [&] { DestroyNow(&bubble->Host()); };
    Run(1);
    EXPECT_EQ(bubble->said, "done ") << "what is gone hears nothing";
}

TEST_F(AnimatorTest, WhoWalksByTheirOwnMeansIsNotMoved) {
    auto mia = Person();
    auto steps = mia->Host().AddComponent<Steps>();
    mia->SetFloat("Speed", 1);
    Run(2);
    EXPECT_EQ(mia->Host().Position(), Vector3());
    // 2 seconds at speed 1 make nearly 2 units, less what is lost while the walk begins.
    EXPECT_GT(steps->way.z, 1.5f);
}

TEST_F(AnimatorTest, HandsReachAndHeadsTurnWhereTheyAreAskedTo) {
    auto mia = Person();
    auto steps = mia->Host().AddComponent<Steps>();
    auto hand = Bone(mia, "RightHand"), head = Bone(mia, "Head");
    Vector3 shelf{0.25f, 1.3f, 0.35f}, friendsFace{-1, 1.4f, 1};
    // Asked again for each pose: the hand and the gaze are held only as long as this keeps setting
    // them, which is why the hand leaves the shelf once it is taken away.
    steps->onPosed = [&](Animator& animator) {
        animator.SetHand(Hand::Right, shelf, Quaternion::About({0, 1, 0}, 90));
        animator.SetLookAt(1, 0, 1, 1, 0.5f);
        animator.SetLookAtPoint(friendsFace);
    };
    Run(0.5);
    EXPECT_LT(Distance(hand->Position(), shelf), 0.01f);
    EXPECT_LT(AngleBetween(hand->Rotation(), Quaternion::About({0, 1, 0}, 90)), 1);
    // 0.99 allows about 8 degrees between where the head faces and the friend's face.
    EXPECT_GT(Dot(head->Forward(), (friendsFace - head->Position()).Normalized()), 0.99f);
    steps->onPosed = nullptr;
    Run(0.5);
    EXPECT_GT(Distance(hand->Position(), shelf), 0.2f) << "they let go";
}

TEST_F(AnimatorTest, ABrokenControllerPlaysWhatIsLeftOfIt) {
    auto steps = Playing(R"({"name": "Odd", "clip": "Dance", "next": "Nowhere", "exits": [{"to": "Moon"}],
                             "events": [["Fly"]]}, {"name": "Tiny", "trigger": "Go", "loops": true, "events": [["Left", 1e-9]]})");
    // The missing clip, the missing next state and the missing exit are told together in one
    // message when the controller is set; the unknown method is told when the event comes.
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::AllOf(testing::HasSubstr("\"Odd\" plays \"Dance\""),
                                                               testing::HasSubstr("\"Nowhere\""),
                                                               testing::HasSubstr("\"Moon\""))));
    auto animator = steps->GetComponent<Animator>();
    Step();
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("calls \"Fly\"")));
    animator->SetTrigger("Go");
    // Sets a trigger as if it were a number, and to no number at all; the animator has to go on
    // playing.
    animator->SetFloat("Go", NAN);
    Step(1);
    // A clip of 1e-9 seconds would make a billion rounds in this one step. "left " has 5
    // characters, so at most 200 calls may come through.
    EXPECT_LE(steps->said.size(), 1000) << "endless rounds in one frame are cut short";
}

}

}
