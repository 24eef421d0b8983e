/*
 * Builds small scenes from JSON and checks what becomes visible of a character: the weights of its
 * blend shapes, the meshes picked for it and the place where it appears. Load makes a face with
 * known shapes, and Shape writes the JSON for one expression on it. The expression tests then
 * start something by a direct call or through the event bus, let simulated time pass with Run, and
 * read the weights or blend target that result. The tests of random choices repeat the choice many
 * times and check rules that must hold after each round.
 */
#include "dialogue/DialogueTest.h"
#include "dialogue/timeline/TimelineEvents.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/solid/SolidTypes.h"
#include "npc/NpcEvents.h"
#include "npc/appearance/CharacterAnimations.h"
#include "npc/appearance/CharacterMeshSetup.h"
#include "npc/appearance/Expressions.h"
#include "npc/characters/CharacterFactory.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// A face with two shapes, "Smile" and "Brow", and a second mesh that has only the latter.
struct FaceTest : DialogueTest {
    // A shape's index is its place in this list. "Brow" is therefore 1 on the face but 0 on the
    // lashes, which is why the tests read different indexes for the same shape.
    static Ref<Mesh> MakeMesh(const std::vector<std::string>& shapes) {
        Mesh::Data data;
        for (auto& name : shapes) data.shapes.push_back({name, {}});
        return New<Mesh>(std::move(data));
    }
    // Both arguments are pasted into the JSON as they are. `expressions` lands inside an array, so
    // several need commas between them; `more` follows a finished component and must begin with a
    // comma.
    Ref<SceneObject> Load(const std::string& expressions, const std::string& more = "") {
        AddSolidTypes();
        auto clerk = scene.Load(R"({"name": "Clerk", "active": false, "components": [
            {"type": "Character", "archetypeName": "Clerk"}, "EyesAndHead",
            {"type": "Expressions", "meshes": ["Face", "Lashes"], "expressions": [)" +
                                expressions + "]}" + more + R"(],
            "children": [{"name": "Head"}, {"name": "Face", "components": [{"type": "SkinnedMesh"}]},
                         {"name": "Lashes", "components": [{"type": "SkinnedMesh"}]}]})");
        face = clerk->Find("Face")->GetComponent<SkinnedMesh>();
        lashes = clerk->Find("Lashes")->GetComponent<SkinnedMesh>();
        face->SetMesh(MakeMesh({"Smile", "Brow"}));
        lashes->SetMesh(MakeMesh({"Brow"}));
        // The object was loaded inactive so that both meshes have their shapes before its
        // components start. The step afterwards lets one round of updates pass before a test
        // looks.
        clerk->SetActive(true);
        Step();
        return clerk;
    }
    // The curve is 1 at both ends, so the weight doesn't depend on the moment at which a test
    // reads it. `index` counts in the face's list of shapes, and `more` adds fields to the
    // expression itself, again with a leading comma.
    static std::string Shape(const std::string& name, const std::string& mode, int index,
                             const std::string& more = "") {
        return R"({"expressionName": ")" + name + R"(", "mode": ")" + mode + R"(", "duration": 1, "blendShapes": [
            {"shapeIndexes": [)" +
               std::to_string(index) + R"(], "curve": {"keys": [{"time": 0, "value": 1},
            {"time": 1, "value": 1}]}}])" +
               more + "}";
    }
    Ref<SkinnedMesh> face, lashes;
};

TEST_F(FaceTest, ExpressionsAddUp) {
    auto clerk = Load(Shape("Idle", "PermanentBlend", 0) + "," + Shape("Happy", "PermanentBlend", 1) + "," +
                      Shape("Surprised", "Triggered", 1, R"(, "minWait": 9)"));
    auto all = clerk->GetComponent<Expressions>();
    // The name is found whatever its case. The target 0.3 times the curve's 1 makes a weight of 30
    // on a scale to 100.
    all->Run("HAPPY", 0.3f, 0.1f);
    Run(2);
    EXPECT_NEAR(face->Weight(1), 30, 0.5);
    // The expression names index 1, but the lashes have "Brow" at 0, so this holds only if shapes
    // are matched across meshes by name.
    EXPECT_NEAR(lashes->Weight(0), 30, 0.5);
    all->Run("surprised", 0, 0);
    Run(0.5);
    // Both expressions move the same shape: 30 from the lasting one plus 100 from the triggered
    // one. The sum isn't cut off at 100.
    EXPECT_NEAR(face->Weight(1), 130, 0.5);
    Run(1);
    // Now 1.5 seconds have gone by since the trigger, more than its duration of 1, so its 100 is
    // gone and the lasting 30 is left.
    EXPECT_NEAR(face->Weight(1), 30, 0.5) << "once";
    all->StopPermanentBlend("happy");
    Run(2);
    EXPECT_NEAR(face->Weight(1), 0, 0.5);
    EXPECT_EQ(face->Weight(0), 0);
    all->Run("Angry", 1, 1);
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Couldn't find expression Angry on character Clerk")));
}

TEST_F(FaceTest, CuesHoldUntilTheNextLineOrTheirTime) {
    auto clerk = Load(Shape("Idle", "PermanentBlend", 0) + "," + Shape("Happy", "PermanentBlend", 1),
                      R"(, {"type": "CharacterAnimations", "mood": "Calm", "moods": [{"name": "Calm",
                          "settings": {"twitchType": "Normal"}}], "twitchTypes": [{"name": "Normal"}]})");
    // No test code asks for "Idle"; it reaches full weight by itself once the character has a mood
    // to rest in.
    Run(4);
    EXPECT_NEAR(face->Weight(0), 100, 1) << "it rests";
    // The component is looked up once and captured, so the same cue can be sent again after the
    // object is gone.
    auto publish = [character = clerk->GetComponent<Character>()] {
        auto cue = New<TimelineItemPlayNPCFacialAnimationEvent>();
        cue->character = character;
        cue->animationName = "Happy";
        cue->blendTime = 0.1f;
        EventBus::Publish(cue);
    };
    publish();
    Run(5);
    EXPECT_NEAR(face->Weight(0), 0, 1);
    EXPECT_NEAR(face->Weight(1), 100, 1) << "without a time of its own it stays";
    // The cue was still held after 5 seconds and must have ended by 15, when "Idle" takes the face
    // back.
    Run(10);
    EXPECT_NEAR(face->Weight(0), 100, 1);
    EXPECT_NEAR(face->Weight(1), 0, 1);
    DestroyNow(clerk);
    // There is no expectation here: the test passes if a cue for a destroyed character gets
    // through the bus and the next second without harm.
    publish();
    Run(1);
}

TEST_F(FaceTest, WhatAFaceIsToldBeforeItStartsIsSeen) {
    auto director = scene.Load<CharacterAnimations>(R"({"name": "Clerk", "components": [{"type": "Expressions",
        "expressions": [{"expressionName": "Happy", "mode": "PermanentBlend"},
                        {"expressionName": "Idle", "mode": "PermanentBlend"}]}, "CharacterAnimations"]})");
    // No step lies between loading and this call, so the wish has to outlast the start of the
    // components. There are no meshes either, hence the look at the blend target instead of a
    // weight.
    director->PlayFacialExpression("Happy", 0, 1, 0.1f);
    Run(0.5);
    EXPECT_EQ(director->GetComponent<Expressions>()->GetExpression("Happy")->blendTarget, 1);
}

TEST_F(FaceTest, PartsThatDontGoTogetherAreNeverShownTogether) {
    // The coat denies group 1, which holds the long hair and the scarf. The shirt denies nothing,
    // so three of the four pairs of clothes and hair remain.
    auto customer = scene.Load(R"({"name": "Customer", "components": [{"type": "CharacterMeshSetup",
        "upperBodies": [{"mesh": "Coat", "denyGroup": 1}, {"mesh": "Shirt"}],
        "hairs": [{"mesh": "Long", "inGroup": 1}, {"mesh": "Short"}], "props": [{"mesh": "Scarf", "inGroup": 1}]}],
        "children": [{"name": "Coat"}, {"name": "Shirt"}, {"name": "Long"},
                     {"name": "Short"}, {"name": "Scarf"}]})");
    auto shows = [&](const char* name) { return customer->Find(name)->IsActive(); };
    std::set<std::string> looks;
    for (int i = 0; i < 60; i++) {
        customer->GetComponent<CharacterMeshSetup>()->RandomizeMeshes();
        EXPECT_NE(shows("Coat"), shows("Shirt"));
        EXPECT_NE(shows("Long"), shows("Short"));
        // The scarf is the sole prop, so it is worn whenever the coat doesn't forbid it, which
        // means with the shirt.
        EXPECT_EQ(shows("Scarf"), shows("Shirt"));
        EXPECT_FALSE(shows("Coat") && shows("Long"));
        looks.insert(std::string(shows("Coat") ? "coat" : "shirt") + (shows("Long") ? " long" : " short"));
    }
    // A set is sorted, so the expected looks are in alphabetical order. Sixty rounds make it very
    // likely that each of them has turned up.
    EXPECT_THAT(looks, ElementsAre("coat short", "shirt long", "shirt short"));
}

TEST_F(FaceTest, CharactersComeAtPlacesThatChange) {
    auto factory = scene.Load<CharacterFactory>(R"({"name": "Factory", "components": [{"type": "CharacterFactory"}],
        "children": [{"name": "Door", "position": [1, 0, 0]}, {"name": "Stairs", "position": [2, 0, 0]},
                     {"name": "Lift", "position": [3, 0, 0]}]})");
    // No place has the index -1, so the first choice is free; after that the same place must not
    // come twice running.
    int before = -1;
    for (int i = 0; i < 50; i++) {
        int place = factory->RandomizeSpawn();
        EXPECT_NE(place, before);
        before = place;
    }
    EXPECT_FALSE(factory->GetSpawnPoint("Door")->IsActive());
    EXPECT_FALSE(factory->CreateCharacter("Nobody", "Door"));
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("non existent character: Nobody")));
}

}

}
