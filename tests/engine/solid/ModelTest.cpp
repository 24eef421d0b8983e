#include "engine/solid/Model.h"

#include "engine/core/Exceptions.h"
#include "engine/files/Files.h"
#include "engine/resources/AssetBundle.h"
#include "engine/resources/Resources.h"
#include "engine/solid/AnimationClip.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/solid/SolidTypes.h"
#include "engine/text/Base64.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct ModelTest : EngineTest {
    ModelTest() { AddSolidTypes(); }
};

TEST_F(ModelTest, APersonHasBonesAFaceAndClipsThatFit) {
    auto mia = Instantiate(Resources::Load<SceneObject>("Models/People/Mia"));
    ASSERT_TRUE(mia);
    auto head = mia->Find("Root/Hips/Spine/Chest/Neck/Head");
    ASSERT_TRUE(head);
    EXPECT_NEAR(head->Position().y, 1.35, 0.15);
    EXPECT_LT(mia->Find("Root/Hips/Spine/Chest/LeftShoulder/LeftUpperArm")->Position().x, -0.05) << "left is left";

    auto face = mia->Find("Face")->GetComponent<SkinnedMesh>();
    ASSERT_TRUE(face);
    EXPECT_EQ(face->Bones().at(0)->Root().Name(), "Mia") << "its own bones, not those of the template";
    ASSERT_TRUE(face->ShapeIndex("Happy"));
    EXPECT_EQ(face->ShapeName(*face->ShapeIndex("Happy")), "Happy");
    EXPECT_FALSE(face->GetMesh()->Shapes().at(*face->ShapeIndex("Happy")).changes.empty());

    auto clips = Resources::Load<ModelClips>("Models/People/Clips");
    ASSERT_TRUE(clips);
    auto walk = clips->Find("Walk");
    ASSERT_TRUE(walk);
    EXPECT_TRUE(walk->isLooping);
    EXPECT_FLOAT_EQ(walk->length, 1);
    auto root = std::ranges::find(walk->tracks, "Root", &AnimationClip::Track::bone);
    ASSERT_NE(root, walk->tracks.end());
    EXPECT_GT(root->positions.At(1).z, root->positions.At(0).z + 1) << "ahead";
}

TEST_F(ModelTest, DocumentsBuildThingsOfBoxesAndChangeThoseOfModels) {
    auto box = scene.Load<MeshRenderer>(R"({"components": [{
        "type": "MeshRenderer", "mesh": {"type": "BoxMesh", "size": [2, 1, 4]},
        "materials": [{"color": "#FF0000", "surface": {"gloss": 0.5}}]}]})");
    EXPECT_EQ(box->GetMesh()->Bounds().Size(), Vector3(2, 1, 4));
    EXPECT_EQ(box->Materials().at(0)->GetColor(), Color::Red());
    EXPECT_EQ(box->Materials().at(0)->GetSurface().gloss, 0.5f);
    EXPECT_THROW(box->Materials().at(1), std::out_of_range);

    auto mia = scene.Load(R"({"template": "Models/People/Mia", "children": [
        {"name": "Face", "components": [{"type": "SkinnedMesh", "weights": [0, 0, 70]}]}]})");
    auto face = mia->Find("Face")->GetComponent<SkinnedMesh>();
    EXPECT_EQ(face->Weight(2), 70);
    EXPECT_EQ(face->Weight(3), 0);
    face->SetWeight(3, -130);
    EXPECT_EQ(face->Weight(3), -130);
    EXPECT_THROW(face->Weight(face->ShapeCount()), ArgumentOutOfRangeException);
}

TEST_F(ModelTest, BrokenModelsInBundlesAreNamedInOneLine) {
    std::string good = Files::Read(Files::PackagedFolder() + "/Models/Shop/WetSign.glb").value();
    auto with = [&](std::string_view text, std::string_view replacement) {
        std::string file = good;
        return file.replace(file.find(text), text.size(), replacement);
    };
    std::string longer = good; // than its numbers are
    longer[longer.find("\"count\":") + 8] = '9';
    std::pair<std::string, std::string> files[] = {
        {"", "it is no binary glTF file"},
        {good.substr(0, good.size() / 2), "the file is cut off"},
        {with("{\"", "{}"), "its JSON part is broken"},
        {with("\"POSITION\":", "\"PLACES\"  :"), "POSITION is missing"},
        {with("\"componentType\":5126", "\"componentType\":5127"), "numbers of the type 5127"},
        {longer, "beyond its end"},
    };
    int number = 0;
    for (auto& [file, problem] : files) {
        std::string name = "bundle" + std::to_string(number++);
        auto bundle =
            AssetBundle::Load(R"({"name": ")" + name + R"(", "assets": {"Sign": ")" + ToBase64(file) + "\"}}", name);
        EXPECT_FALSE(bundle->Assets().Load<SceneObject>("Sign"));
        EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::AllOf(testing::StartsWith(name + "/Sign can't be used: "),
                                                                   testing::HasSubstr(problem))));
    }
}

}

}
