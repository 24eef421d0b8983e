/*
 * Tests the people, tags and backgrounds of dialogues, from the character index up to a whole
 * stage with lamps, a wall and a camera. The first fixture sets up what the templates need, and
 * the second builds the stage from its template and loads two dialogues, Stage and Shop. There a
 * test begins a dialogue, publishes tags as events and then reads places, lights, textures or the
 * log. The log is emptied after each preparation, so that what a test finds in it comes from its
 * own steps.
 */
#include "../dialogue/DialogueTest.h"
#include "engine/audio/AudioSource.h"
#include "engine/drawing/Camera.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/resources/Resources.h"
#include "engine/solid/Light.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/solid/SolidStage.h"
#include "engine/solid/SolidTypes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"
#include "gui/Gui.h"
#include "minigames/Minigames.h"
#include "minigames/QuizTest.h"
#include "minigames/kinds/dialogue/CharacterMeshes.h"
#include "minigames/kinds/dialogue/CompetenceDialogPlayer.h"
#include "minigames/kinds/dialogue/DialogTagHandler.h"
#include "minigames/kinds/dialogue/DynamicDialogBackground.h"
#include "minigames/kinds/dialogue/FadeButtonGroup.h"
#include "minigames/kinds/dialogue/UniversalActor.h"
#include "minigames/portrait/actors/CharacterIndex.h"
#include "minigames/portrait/answers/QuizButton.h"
#include "support/Sounds.h"
#include "world/player/Player.h"

namespace merivo::portrait {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// This constructor runs before that of a derived fixture, so DialogueStageTest can already
// instantiate its template in its own.
struct PortraitDialogueTest : DialogueTest {
    PortraitDialogueTest() {
        AddGui();
        AddSolidTypes();
        AddPhysicsTypes();
        AddMinigames();
    }
};

TEST_F(PortraitDialogueTest, TheFirstRecordOfANameCountsAndEachActorIsFetchedOnce) {
    EXPECT_EQ(CharacterIndex::GetCharacterActorByNpcName("Ann"), "");
    // Ann stands here twice and the first record wins, giving One. The actor Two of the second
    // record is still listed, the One of Bob isn't repeated, and Cy adds nothing for want of an
    // actor.
    CharacterIndex::Initialize(R"(<Characters>
        <Character><Gender>Female</Gender><Name>Ann</Name><Actor>One</Actor><BlendShapes><CharacterBlendShape>
            <Name>old</Name><Weight>40</Weight></CharacterBlendShape></BlendShapes></Character>
        <Character><Name>Ann</Name><Actor>Two</Actor></Character>
        <Character><Name>Bob</Name><Actor>One</Actor></Character>
        <Character><Name>Cy</Name></Character></Characters>)");
    EXPECT_EQ(CharacterIndex::GetCharacterActorByNpcName("Ann"), "One");
    // The lookup minds upper and lower case, unlike the names in dialogue tags.
    EXPECT_EQ(CharacterIndex::GetCharacterActorByNpcName("ann"), "");
    EXPECT_THAT(CharacterIndex::GetAllActors(), ElementsAre("One", "Two"));
    auto ann = CharacterIndex::GetIndexedCharacterByNpcName("Ann");
    EXPECT_EQ(ann->gender, Gender::Female);
    ASSERT_EQ(ann->blendShapes.size(), 1u);
    EXPECT_EQ(ann->blendShapes[0].weight, 40);
    // Text that can't be parsed must throw before the old index is touched, so all four records
    // remain. Empty text is no error and clears the index.
    EXPECT_THROW(CharacterIndex::Initialize("<Characters><Character>"), FormatException);
    EXPECT_EQ(CharacterIndex::GetAllIndexedCharacters().size(), 4u) << "those before stay";
    CharacterIndex::Initialize("");
    EXPECT_TRUE(CharacterIndex::GetAllIndexedCharacters().empty());
}

TEST_F(PortraitDialogueTest, AShapeTakesEyesAndNeckAlongAsFarAsItGoes) {
    // Returns how far the head moves. Each call takes a new person, since a second alignment of
    // the same one would start from a place already shifted.
    auto alignedBy = [&](float weight, const std::string& shape = "child") {
        auto person = Instantiate(Resources::Load<SceneObject>("Templates/People/BaseMeshF"));
        auto head = person->Find("BaseMeshF/Root/Hips/Spine/Chest/Neck/Head");
        const Vector3 before = head->Position();
        person->GetComponent<CharacterMeshes>()->AlignMeshes(shape, weight, person);
        const float way = Distance(head->Position(), before);
        DestroyNow(person);
        return way;
    };
    const float whole = alignedBy(100);
    TakeLog(); // not all that people have belongs to this room
    EXPECT_GT(whole, 0.01f);
    // The weight acts like a percentage with limits: 50 goes about half the way, 150 no further
    // than 100, and -10 nowhere.
    EXPECT_NEAR(alignedBy(50), whole / 2, whole / 4);
    EXPECT_NEAR(alignedBy(150), whole, 1e-5f);
    EXPECT_EQ(alignedBy(-10), 0);
    EXPECT_EQ(alignedBy(100, "nobody"), 0);
    // The log was emptied after the first call, so this is the one message that the four later
    // calls leave together.
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Unable to find right eye transform")));
}

TEST_F(PortraitDialogueTest, AnActorIsDressedWithoutItsPictures) {
    QuizTest::PackDocuments();
    // The three textures can't be found, yet dressing has to resolve and still apply the shape
    // with its weight of 40.
    CharacterIndex::Initialize(R"(<Characters><Character><Name>Ann</Name><Actor>BaseMeshF</Actor>
        <FaceTexture>gone</FaceTexture><BodyTexture>gone</BodyTexture><OutfitTexture>gone</OutfitTexture>
        <BlendShapes><CharacterBlendShape><Name>child</Name><Weight>40</Weight></CharacterBlendShape></BlendShapes>
        </Character></Characters>)");
    auto person = Instantiate(Resources::Load<SceneObject>("Templates/People/BaseMeshF"));
    // The archetype links the person to the record of Ann, so both it and the index must be set
    // before Dress is called.
    Character::Util::SetArchetype(person->GetComponent<Character>(), "Ann");
    auto dressed = UniversalActor::Dress(person->GetComponent<Character>());
    dressed.MarkHandled();
    Run(0.5);
    EXPECT_TRUE(dressed.IsResolved());
    auto body = person->GetComponent<CharacterMeshes>()->BodyMesh()->GetComponent<SkinnedMesh>();
    EXPECT_EQ(body->Weight(*body->ShapeIndex("child")), 40);
    TakeLog(); // not all that people have belongs to this room
}

TEST_F(PortraitDialogueTest, AnswersFadeSoonerWhenOthersNeedTheirPlace) {
    // After 0.2 and 0.35 seconds, 0.55 in all, a forced fade is over and its button destroyed,
    // while an unforced one still runs. Another second is enough for both.
    for (bool isForced : {false, true}) {
        auto button = Object("Answer")->AddComponent<QuizButton>();
        auto group = FadeButtonGroup::Fade({button});
        bool isOver = false;
        // Set after Fade has returned, so the group must not complete within that call or nobody
        // would hear of it.
        group->onComplete = [&] { isOver = true; };
        Run(0.2);
        if (isForced) group->ForceFade();
        Run(0.35);
        EXPECT_EQ(isOver, isForced);
        EXPECT_EQ(!button, isForced);
        Run(1);
        EXPECT_TRUE(group->IsComplete());
        EXPECT_FALSE(button);
    }
}

// A stage with two people. The member initialisers make mary and bob before the constructor body
// runs, which then moves them below People, so that their local positions are relative to the
// stage.
struct DialogueStageTest : PortraitDialogueTest {
    DialogueStageTest() {
        stage = Instantiate(Resources::Load<SceneObject>("Templates/Singletons/CompetenceDialogPlayer"));
        for (auto& person : {mary, bob}) person->Host().SetParent(stage->Find("People").Get(), Keep::LocalPlacement);
        Step();
        Load(Text(1, "Stage", You(1, "Hello")) + Text(2, "Shop", You(1, "Hello"))); // which wait for the learner
        TakeLog();
    }
    // Makes the dialogue's list of npcs match the given people before it starts. A failing
    // assertion here returns from this helper only, and the test itself runs on.
    void Begin(const std::string& name, std::vector<Ref<IDialogParticipant>> people) {
        auto dialog = Dialogs::GetDialog(name);
        dialog->npcs.clear();
        for (auto& each : people) dialog->npcs.push_back({each->Archetype()});
        ASSERT_TRUE(DialogManager::Instance()->StartDialog(dialog, std::move(people)));
        TakeLog();
    }
    // Publishes the tag as if it belonged to the first root of the running dialogue, so Begin must
    // come first. The time after it lets the handler do its work before the test looks.
    void Say(const std::string& tag, double seconds = 0.3) {
        auto& talk = DialogManager::Instance()->Controller()->GetDialogContext();
        EventBus::Publish(New<DialogTagEvent::CustomTag>(talk, talk->GetDialog()->roots[0], tag));
        Run(seconds);
    }
    Color LightOf(const char* name) { return stage->Find(name)->GetComponent<Light>()->GetColor(); }

    Ref<SceneObject> stage;
    Ref<Character> mary = Person("Mary"), bob = Person("Bob");
};

TEST_F(DialogueStageTest, TagsDirectPeopleAndLight) {
    Begin("Stage", {mary, bob});
    const auto place = [](auto& person) { return person->Host().LocalPosition(); };
    // One tag can place several people, each as name and position joined by an underscore, and the
    // names ignore case.
    Say("Spawn:Mary_posleft:bob_posright");
    EXPECT_EQ(place(mary), Vector3(0.43f, 0, -0.9f));
    EXPECT_EQ(place(bob), Vector3(-0.45f, 0, -0.8f));
    Say("hide:MARY");
    EXPECT_FALSE(mary->Host().IsActive());
    // Spawning also brings back a person who was hidden before.
    Say("spawn:mary_2");
    EXPECT_TRUE(mary->Host().IsActive());
    EXPECT_EQ(place(mary), Vector3(0, 0, -1.6f)) << "by its number";

    const auto turn = [&] { return stage->Find("Lamps/Primary")->LocalRotation(); };
    // Kept for comparison: the warm light changes colours but leaves the lamp's direction alone,
    // while light 3 turns it.
    const auto standard = turn();
    Say("light:warm");
    EXPECT_EQ(LightOf("Lamps/Secondary"), Color(0.93f, 0.87f, 0.69f, 1));
    EXPECT_EQ(stage->GetComponent<SolidStage>()->AmbientColor(), Color(0.68f, 0.6f, 0.58f, 1));
    EXPECT_EQ(turn(), standard);
    Say("light:3");
    EXPECT_NE(turn(), standard);
    EXPECT_EQ(LightOf("Lamps/Primary"), Color::White());
    EXPECT_THAT(TakeLog(), testing::IsEmpty());

    // Each faulty tag must leave exactly one message. TakeLog empties the log in every round, so a
    // second message for the same tag would fail its own round.
    const std::pair<const char*, const char*> faults[] = {
        {"light", "Unable to parse light tag: light"},
        {"light: ", "Unable to parse light tag"},
        {"spawn:mary:bob_posright", "Unable to parse entire spawn character tag: spawn:mary:bob_posright"},
        {"spawn:mary_ann_posleft", "Unable to parse spawn position: ann"},
        {"hide:carol", "Unable to find target npc for hide: carol"},
        {"ambientsound:stop", "$Unable to parse the whole ambience tag: ambientsound:stop"}};
    for (auto& [tag, problem] : faults) {
        Say(tag);
        EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr(problem))) << tag;
    }
    Say("bg:");
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("DialogTagHandler: "), // nobody here has a voice to pause
                                       HasSubstr("Unable to parse background image from tag: bg:")));
    EXPECT_EQ(place(bob), Vector3(-0.45f, 0, -0.8f));
}

TEST_F(DialogueStageTest, ATagWithoutABackgroundSilencesNobody) {
    Begin("Stage", {mary, bob});
    // The voice sits on the player, where a change of background would pause it. A tag that names
    // no picture has to give up before that.
    auto voice = Object("Learner")->AddComponent<Player>()->Host().AddComponent<AudioSource>();
    voice->SetClip(BeepClip(5));
    voice->Play();
    Say("bg");
    EXPECT_TRUE(voice->IsPlaying());
    EXPECT_THAT(TakeLog(), testing::Contains(HasSubstr("Unable to parse background image from tag: bg")));
}

TEST_F(DialogueStageTest, ATalkBeginsWithoutItsBackground) {
    QuizTest::PackDocuments();
    auto canvas = Object("Canvas")->AddComponent<Canvas>();
    auto picture = Object("Picture", &canvas->Host())->AddComponent<RawImage>();
    // The talk is started below with an empty list of people, so the dialogue must not ask for
    // any.
    Dialogs::GetDialog("Stage")->npcs.clear();
    auto started = CompetenceDialogPlayer::Instance()->StartDialog(1, picture, &picture->Rect(), "gone", {});
    started.MarkHandled();
    Run(1);
    // The missing background is a matter for the log alone: the promise resolves, and with true.
    EXPECT_TRUE(started.IsResolved() && started.Value());
    EXPECT_THAT(TakeLog(), testing::Contains(HasSubstr("gone")));
}

TEST_F(DialogueStageTest, AMissingBackgroundTakesAsLongAsAnyOther) {
    QuizTest::PackDocuments();
    auto voice = Object("Voice")->AddComponent<AudioSource>();
    voice->SetClip(BeepClip(5));
    voice->Play();
    stage->GetComponent<DialogTagHandler>()->ChangeDialogBackground("bg:gone", voice,
                                                                    stage->Find("Wall")->GetComponent<MeshRenderer>());
    // The voice is paused at 0.6 seconds and plays again by 1.0, although no picture was found. A
    // failed load must neither skip the pause nor leave the voice silent for good.
    Run(0.6);
    EXPECT_FALSE(voice->IsPlaying());
    Run(0.4);
    EXPECT_TRUE(voice->IsPlaying());
    EXPECT_THAT(TakeLog(), testing::Contains(HasSubstr("gone")));
}

TEST_F(DialogueStageTest, ABackgroundThatComesTooLateStaysAway) {
    QuizTest::PackDocuments();
    auto wall = [&] { return stage->Find("Wall")->GetComponent<MeshRenderer>()->Materials()[0]->MainTexture(); };
    // The talk that ends early comes first, while the wall is still bare. After the other case a
    // picture would hang there, and a late one couldn't be told from it.
    for (bool isOver : {true, false}) {
        Begin("Stage", {mary, bob});
        // Just 0.1 seconds, so that the talk can end before the picture is on the wall.
        Say("bg:bg_shop", 0.1);
        if (isOver) DialogManager::Instance()->EndDialog();
        Run(1.5);
        EXPECT_EQ(!wall(), isOver);
        LogsOnly({"DialogTagHandler: "});
    }
}

TEST_F(DialogueStageTest, TagsOfOtherPlacesChangeNothingHere) {
    auto clerk = Person("Clerk");
    // The tags below are those that work while Stage is running. During Shop they reach the same
    // stage as events, but it has to leave the lamp and the clerk alone.
    Begin("Shop", {clerk});
    Say("light:warm");
    EXPECT_EQ(LightOf("Lamps/Primary"), Color::White());
    Say("hide:clerk");
    EXPECT_TRUE(clerk->Host().IsActive());
}

TEST_F(DialogueStageTest, APhotoThatIsWiderThanTheWallIsCutAndNotStretched) {
    auto wall = stage->Find("Wall")->GetComponent<MeshRenderer>();
    auto photo = New<Texture>();
    photo->SetPixels(64, 32, std::vector<Color32>(64 * 32));
    DynamicDialogBackground::Show(photo, *wall);
    auto shown = wall->Materials()[0]->MainTexture();
    // The full height of 32 is kept and the width cut to 9/16 of it, which is 18 of the 64 pixels.
    EXPECT_EQ(shown->Width(), 18);
    EXPECT_EQ(shown->Height(), 32);
}

TEST_F(DialogueStageTest, TheWallFillsTheView) {
    auto eye = stage->Find("Eye")->GetComponent<Camera>();
    auto wall = stage->Find("Wall");
    for (Vector2 corner : {Vector2{0.02f, 0.02f}, {0.98f, 0.98f}}) {
        const Ray ray = eye->ViewportRay(corner);
        // Follows the ray to the depth of the wall: the distance in z divided by the ray's share
        // in z gives how far to go. Taking off the wall's position leaves the offset from its
        // middle.
        const Vector3 met = ray.At((wall->Position().z - ray.origin.z) / ray.direction.z) - wall->Position();
        // At a scale of 1 the wall is 0.5625 wide, so with a scale of 10 the ray may meet it up to
        // 2.8125 from the middle, plus the 0.1 allowed.
        EXPECT_LT(std::abs(met.x), wall->LocalScale().x * 0.5625f / 2 + 0.1f);
        EXPECT_LT(std::abs(met.y), wall->LocalScale().y / 2 + 0.1f);
    }
    // Without an upper limit, a wall of any excessive size would pass the checks above.
    EXPECT_LT(wall->LocalScale().y, 20);
}

}

}
