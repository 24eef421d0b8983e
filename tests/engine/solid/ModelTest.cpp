#include "engine/solid/Model.h"

#include "engine/resources/Resources.h"
#include "engine/solid/AnimationClip.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/solid/SolidTypes.h"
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

}

}
