/*
 * Puts a person from the resources into a scene, lets frames run and measures how far eyes and
 * head point past a target. The fixture gives its person full confidence and no nervousness before
 * a test begins. The tests then drive the look through LookAt() and the clock through Run() or
 * Step(), and read the outcome from bones, from the shape weights of the face and from the state
 * of the Animator.
 */
#include "engine/animation/EyesAndHead.h"

#include "engine/animation/Animator.h"
#include "engine/animation/Mouth.h"
#include "engine/audio/AudioSource.h"
#include "engine/resources/Resources.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/solid/SolidTypes.h"
#include "support/EngineTest.h"
#include "support/Sounds.h"

namespace merivo {

namespace {

struct EyesAndHeadTest : EngineTest {
    EyesAndHeadTest() {
        AddSolidTypes();
        ken = Instantiate(Resources::Load<SceneObject>("Models/People/Ken"));
        ken->AddComponent<Animator>()->SetController(Resources::Load<AnimatorController>("Animators/Person"));
        look = ken->AddComponent<EyesAndHead>();
        look->SetConfidence(1);
        look->SetNervousness(0);
        eye = ken->Find("Root/Hips/Spine/Chest/Neck/Head/LeftEye");
        head = ken->Find("Root/Hips/Spine/Chest/Neck/Head");
    }
    /// Degrees by which the object looks past the point.
    static float Off(const Ref<SceneObject>& object, Vector3 point) {
        // Rounding can lift the cosine of two equal directions just above 1, where acos gives NaN
        // and each comparison with it would fail.
        float cosine = Dot(object->Forward(), (point - object->Position()).Normalized());
        return ToDegrees(std::acos(std::min(cosine, 1.0f)));
    }

    Ref<SceneObject> ken, eye, head;
    Ref<EyesAndHead> look;
};

TEST_F(EyesAndHeadTest, EyesFindSomebodyAtOnceAndTheHeadComesAfter) {
    auto guest = Object("Guest");
    guest->SetPosition({1.5f, 1.6f, 1.5f});
    look->LookAt(guest);
    Run(0.1);
    // A tenth of a second is too short for the head, which is still over 30 degrees off. After a
    // whole second it may stay up to 20 degrees behind, and the eyes make up the rest.
    EXPECT_GT(Off(head, guest->Position()), 30);
    Run(0.9);
    EXPECT_LT(Off(eye, guest->Position()), 4);
    EXPECT_LT(Off(head, guest->Position()), 20);

    guest->SetPosition({0, 1.6f, 2});
    Run(1);
    ken->GetComponent<Animator>()->SetTrigger("ShakeHead");
    // The mean over 90 frames, a second and a half, is judged, so a single frame in which the eyes
    // lag does no harm.
    float lost = 0;
    for (int frame = 0; frame < 90; frame++) {
        Step();
        lost += Off(eye, guest->Position()) / 90;
    }
    EXPECT_LT(lost, 2) << "a shaken head doesn't lose them";
    guest->SetPosition({-1.5f, 1.6f, 1.5f});
    Run(1);
    EXPECT_LT(Off(eye, guest->Position()), 4);
    Destroy(guest);
    Run(8);
    EXPECT_GT(Off(eye, guest->Position()), 10) << "the look ended with its target";
}

TEST_F(EyesAndHeadTest, ABodyCanComeLater) {
    auto person = Object("Person");
    person->AddComponent<Animator>()->SetController(Resources::Load<AnimatorController>("Animators/Person"));
    person->AddComponent<EyesAndHead>()->LookAt(Vector3{-2, 1.5f, 1});
    // One frame passes while there are no bones at all, so both components must cope with that and
    // find the bones of a child that is added afterwards.
    Step();
    auto mia = Instantiate(Resources::Load<SceneObject>("Models/People/Mia"), person.Get());
    Run(1);
    EXPECT_LT(Off(mia->Find("Root/Hips/Spine/Chest/Neck/Head/RightEye"), {-2, 1.5f, 1}), 5);
    // An arm that has left its default rotation shows that the Animator found the late body too,
    // and not just the eyes.
    EXPECT_NE(mia->Find("Root/Hips/Spine/Chest/LeftShoulder/LeftUpperArm")->LocalRotation(), Quaternion());
}

TEST_F(EyesAndHeadTest, TheBodyMustTurnForWhatLiesBehind) {
    struct Case {
        Vector3 point;
        bool isReached;
    };
    // Seen from the origin along +z, the second point lies about 63 degrees to the side and the
    // third about 108.
    for (auto& [point, isReached] :
         {Case{{0, 1.5f, 3}, true}, {{3, 1.5f, 1.5f}, true}, {{-3, 1.5f, -1}, false}, {{0, 1.5f, -3}, false}})
        EXPECT_EQ(look->CanGetIntoView(point), isReached) << ToText(point);
    ken->SetLocalEulerAngles({0, 180, 0});
    EXPECT_TRUE(look->CanGetIntoView({0, 1.5f, -3}));
}

TEST_F(EyesAndHeadTest, FacesMoveInEveryFrameAndLidsAddToWhatOthersDo) {
    auto face = ken->Find("Face")->GetComponent<SkinnedMesh>();
    int lid = *face->ShapeIndex("BlinkLeft"), frames = 0, blinks = 0;
    // Stands for another component that holds the lid a little closed. A blink has to come on top
    // of these 20 and give them back.
    face->SetWeight(lid, 20);
    bool wasClosed = false;
    look->Updated().AddListener([&] {
        frames++;
        bool isClosed = face->Weight(lid) > 80;
        // Counts the change from open to closed, as a blink keeps the lid above 80 for several
        // frames.
        blinks += isClosed && !wasClosed;
        wasClosed = isClosed;
    });
    Run(30);
    // 30 seconds at 60 frames each: the event comes once a frame, even with nobody to look at.
    EXPECT_EQ(frames, 1800);
    EXPECT_GT(blinks, 3);
    EXPECT_LT(blinks, 20);
    look->LookAt(Vector3{0, 1.5f, 5});
    Run(1);
    while (face->Weight(lid) > 20.001f) Step();
    // The loop before this lets a blink that is under way finish, or the weight could be caught in
    // the middle of it.
    EXPECT_NEAR(face->Weight(lid), 20, 0.001f);
}

TEST_F(EyesAndHeadTest, MouthAndHandsSpeakWithTheVoice) {
    auto voice = ken->AddComponent<AudioSource>();
    ken->AddComponent<Mouth>();
    auto face = ken->Find("Face")->GetComponent<SkinnedMesh>();
    auto open = [&] {
        float sum = 0;
        for (int shape = 0; shape < face->ShapeCount(); shape++)
            if (face->ShapeName(shape).starts_with("Mouth")) sum += face->Weight(shape);
        return sum;
    };
    voice->SetClip(BeepClip(1.5));
    voice->Play();
    Run(1);
    EXPECT_GT(open(), 20);
    EXPECT_EQ(ken->GetComponent<Animator>()->CurrentState()->name, "Speak");
    Run(3);
    // The clip ended after 1.5 seconds, and the shapes must be back at exactly 0, not just near
    // it.
    EXPECT_EQ(open(), 0);
    EXPECT_EQ(ken->GetComponent<Animator>()->CurrentState()->name, "Idle");
}

}

}
