/*
 * Checks that models become usable scene objects: packaged people with bones, faces and clips,
 * meshes with fewer triangles, and glTF files built in memory. Glb wraps a JSON document and its
 * numbers into a binary file, Square fills in a document for four corners, and Model::Read turns
 * the result into objects whose meshes and log lines are compared. Broken files go through an
 * AssetBundle instead, where they have to end in a log line and not in an exception.
 */
#include "engine/solid/Model.h"

#include <meshoptimizer.h>

#include <thread>

#include "engine/core/Exceptions.h"
#include "engine/files/Files.h"
#include "engine/resources/AssetBundle.h"
#include "engine/resources/FileBeingRead.h"
#include "engine/resources/Resources.h"
#include "engine/solid/AnimationClip.h"
#include "engine/solid/MeshDetail.h"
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
    // The clip itself carries Root more than a unit ahead within its second, rather than walking
    // on the spot.
    EXPECT_GT(root->positions.At(1).z, root->positions.At(0).z + 1) << "ahead";
}

// The tube is straight, so judged by its shape alone the middle rings could go unnoticed. But at
// the elbow the weights pass from bone 0 to bone 1, and without points there the arm couldn't bend
// properly.
TEST_F(ModelTest, AStraightArmKeepsThePointsByWhichItsElbowBends) {
    constexpr uint32_t around = 12, rings = 21, elbow = 10;
    Mesh::Data arm;
    for (uint32_t i = 0; i < around * rings; i++) {
        const uint32_t ring = i / around;
        const float angle = static_cast<float>(i % around) * 2 * 3.14159f / around;
        Mesh::Vertex point;
        point.position = {std::cos(angle) * 0.05f, static_cast<float>(ring) * 0.025f, std::sin(angle) * 0.05f};
        arm.vertices.push_back(point);
        // Rings 0 to 9 follow bone 0, rings 11 to 20 follow bone 1, and ring 10 follows both by
        // half.
        const float lower = ring < elbow ? 0.0f : ring > elbow ? 1.0f : 0.5f;
        arm.influences.push_back(lower > 0.9f ? Mesh::Influence{{1}, {1}}
                                              : Mesh::Influence{{0, 1}, {1 - lower, lower}});
        if (ring + 1 == rings) continue;
        // Wraps around within the ring: after point 11 comes point 0, not 12, which already lies
        // in the ring above.
        const uint32_t next = ring * around + (i + 1) % around;
        for (uint32_t corner : {i, i + around, next, next, i + around, next + around}) arm.indices.push_back(corner);
    }
    arm.parts = {{0, static_cast<uint32_t>(arm.indices.size())}};
    arm.restPlaces.resize(2);
    const MeshDetail fewer(arm, 0.4f);
    EXPECT_LT(fewer.Indices().size(), arm.indices.size() / 2);
    // The elbow is at 10 * 0.025 = 0.25 and the next rings are 0.025 away, so a tolerance of 0.01
    // counts that ring alone.
    EXPECT_EQ(std::ranges::count_if(fewer.Rest().places, [](auto& place) { return std::abs(place.y - 0.25f) < 0.01f; }),
              around);
}

TEST_F(ModelTest, DocumentsBuildThingsOfBoxesAndChangeThoseOfModels) {
    auto box = scene.Load<MeshRenderer>(R"({"components": [{
        "type": "MeshRenderer", "mesh": {"type": "BoxMesh", "size": [2, 1, 4]},
        "materials": [{"color": "#FF0000", "surface": {"gloss": 0.5}}]}]})");
    EXPECT_EQ(box->GetMesh()->Bounds().Size(), Vector3(2, 1, 4));
    EXPECT_EQ(box->Materials().at(0)->GetColor(), Color::Red());
    EXPECT_EQ(box->Materials().at(0)->GetSurface().gloss, 0.5f);
    EXPECT_THROW(box->Materials().at(1), std::out_of_range);

    // The child and its component are matched with those of the template, so the weights land on
    // the face that Mia already has. Shapes beyond the end of the list stay at 0.
    auto mia = scene.Load(R"({"template": "Models/People/Mia", "children": [
        {"name": "Face", "components": [{"type": "SkinnedMesh", "weights": [0, 0, 70]}]}]})");
    auto face = mia->Find("Face")->GetComponent<SkinnedMesh>();
    EXPECT_EQ(face->Weight(2), 70);
    EXPECT_EQ(face->Weight(3), 0);
    // Weights aren't held between 0 and 100.
    face->SetWeight(3, -130);
    EXPECT_EQ(face->Weight(3), -130);
    EXPECT_THROW(face->Weight(face->ShapeCount()), ArgumentOutOfRangeException);
}

TEST_F(ModelTest, TheAppMayEndWhileBodiesAreMadeReady) {
    for (int milliseconds : {0, 1, 3, 10}) { // from the first thread's first work to the last one's
        // Weak pointers watch the contents without keeping them alive. Each person is released at
        // the end of its pass, so after EndEngine a content that hasn't expired is still held
        // elsewhere, as by a thread that wasn't waited for.
        std::vector<std::weak_ptr<const Mesh::Data>> contents;
        for (std::string name : {"Mia", "Jonas", "Grace"}) {
            auto person = Instantiate(Resources::Load<SceneObject>("Models/People/" + name));
            ASSERT_TRUE(person) << name;
            for (auto& part : person->FindAllBelow<SkinnedMesh>()) contents.push_back(part->GetMesh()->Content());
        }
        ASSERT_FALSE(contents.empty());
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
        EndEngine();
        for (auto& content : contents) EXPECT_TRUE(content.expired()) << "a thread still has it";
        Restart();
        // The fixture's constructor runs once per test, so the types have to be added by hand for
        // the engine that has just started.
        AddSolidTypes();
    }
}

TEST_F(ModelTest, BrokenModelsInBundlesAreNamedInOneLine) {
    std::string good = Files::Read(Files::PackagedFolder() + "/Models/Shop/WetSign.glb").value();
    // Each replacement is as long as the text it replaces, so the lengths in the file's headers
    // stay right and reading gets as far as the intended fault. If the text isn't found, replace
    // throws, and the test can't pass with a good file.
    auto with = [&](std::string_view text, std::string_view replacement) {
        std::string file = good;
        return file.replace(file.find(text), text.size(), replacement);
    };
    std::string longer = good; // than its numbers are
    // Overwrites the first digit after the colon, so that a count of 240, say, becomes 940 and
    // reaches past the numbers.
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
        // ElementsAre allows for exactly one line, so a fault that is reported twice fails as
        // well.
        EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::AllOf(testing::StartsWith(name + "/Sign can't be used: "),
                                                                   testing::HasSubstr(problem))));
    }
}

/// A model of numbers and of a document about them.
std::string Glb(std::string json, std::string_view numbers) {
    auto word = [](size_t value) {
        auto number = static_cast<uint32_t>(value);
        return std::string(reinterpret_cast<const char*>(&number), 4);
    };
    while (json.size() % 4 != 0) json += ' ';
    // The 28 bytes are the file's header of 12 and two chunk headers of 8. The sizes are taken
    // after the JSON has been padded to a multiple of 4. BIN needs its explicit length, or the
    // string would end before its zero byte.
    return "glTF" + word(2) + word(28 + json.size() + numbers.size()) + word(json.size()) + "JSON" + json +
           word(numbers.size()) + std::string("BIN\0", 4) + std::string(numbers);
}

/// Four corners of a square, in the order of a strip.
std::string Square(const std::string& primitive, const std::string& material, const std::string& more = "") {
    // The 12 floats of the places fill the first 48 bytes and the 8 for the picture the next 32,
    // as the two buffer views say. What is passed as more has to begin with a comma, because it
    // follows the list of materials.
    const float numbers[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0, /* on the picture: */ 0, 1, 1, 1, 0, 0, 1, 0};
    return Glb(R"({"scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}], "buffers": [{"byteLength": 80}], "bufferViews":
        [{"buffer": 0, "byteLength": 48}, {"buffer": 0, "byteOffset": 48, "byteLength": 32}], "accessors": [
        {"bufferView": 0, "componentType": 5126, "count": 4, "type": "VEC3"},
        {"bufferView": 1, "componentType": 5126, "count": 4, "type": "VEC2"}], "meshes": [{"primitives": [
        {"attributes": {"POSITION": 0, "TEXCOORD_0": 1}, "material": 0, )" +
                   primitive + "}]}], \"materials\": [{" + material + "}]" + more + "}",
               {reinterpret_cast<const char*>(numbers), sizeof numbers});
}

/// How many triangles face the viewer in front of the square, and how many the one behind it.
std::pair<int, int> Sides(const Mesh& mesh) {
    std::pair<int, int> sides;
    auto& indices = mesh.Indices();
    for (size_t i = 0; i < indices.size(); i += 3) {
        // Corners are looked up through the indices, three to a triangle; their order decides the
        // sign of z and so the side.
        auto at = [&](size_t corner) { return mesh.Vertices()[indices[i + corner]].position; };
        (Cross(at(1) - at(0), at(2) - at(0)).z > 0 ? sides.first : sides.second)++;
    }
    return sides;
}

TEST_F(ModelTest, StripsFansAndThinThingsKeepAllTheirTriangles) {
    // The corners are 0, 0 then 1, 0 then 0, 1 then 1, 1. A fan takes the triangles 0 1 2 and 0 2
    // 3, which turn opposite ways, hence one for each side. A strip swaps the order of its second
    // triangle, so both face the same way, and a double-sided material adds each one again from
    // behind.
    struct {
        const char *primitive, *material;
        std::pair<int, int> sides;
    } cases[] = {{R"("mode": 5)", "", {2, 0}},
                 {R"("mode": 6)", "", {1, 1}}, // the corners lie crosswise
                 {R"("mode": 5)", R"("doubleSided": true)", {2, 2}}};
    for (auto& [primitive, material, sides] : cases) {
        auto square = Model::Read(Square(primitive, material));
        EXPECT_EQ(Sides(*square->GetComponent<MeshRenderer>()->GetMesh()), sides) << primitive << material;
        DestroyNow(square);
    }
}

TEST_F(ModelTest, PicturesLieWhereTheirTransformPutsThem) {
    // Gives the name with which the log line below begins, so it has to exist while the model is
    // read.
    FileBeingRead reading("Square");
    auto square = Model::Read(Square(R"("mode": 5)", R"("pbrMetallicRoughness": {"baseColorTexture": {"index": 0,
        "extensions": {"KHR_texture_transform": {"offset": [0.5, 0], "scale": [0.25, 0.5], "rotation": 1.5707963}}}})",
                                     R"(, "textures": [{"source": 0}], "images": [{"name": "Wood", "uri": "a.png"}])"));
    // The scale makes 0.25, 0.5 of 1, 1, the quarter turn makes 0.5, -0.25 of that, and the offset
    // 1, -0.25. The engine counts y from the other end, so it becomes 1 - -0.25 = 1.25.
    auto& corner = square->GetComponent<MeshRenderer>()->GetMesh()->Vertices().at(2);
    EXPECT_NEAR(corner.uv.x, 1, 1e-5) << "x of the file's 1, 1";
    EXPECT_NEAR(corner.uv.y, 1.25, 1e-5);
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Square is shown without the picture Wood, which isn't in the file."));
    DestroyNow(square);
}

TEST_F(ModelTest, CompressedNumbersAreReadAndOtherCompressionIsNamed) {
    const float places[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    std::string packed(meshopt_encodeVertexBufferBound(3, 12), '\0');
    // The bound is only the most that packing may need; the string is cut to the bytes really
    // used, since the document states its size as byteLength.
    packed.resize(
        meshopt_encodeVertexBuffer(reinterpret_cast<unsigned char*>(packed.data()), packed.size(), places, 3, 12));
    // The view speaks of 36 plain bytes in buffer 1, while the extension points to the packed ones
    // in buffer 0. The right bounds can therefore only come from unpacking.
    auto with = [&](const std::string& extension) {
        return Glb(R"({"extensionsRequired": [")" + extension + R"("], "scenes": [{"nodes": [0]}],
            "nodes": [{"mesh": 0}], "bufferViews": [{"buffer": 1, "byteLength": 36, "extensions": {")" +
                       extension + R"(": {"buffer": 0, "byteLength": )" + std::to_string(packed.size()) +
                       R"(, "byteStride": 12, "count": 3, "mode": "ATTRIBUTES"}}}],
            "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"}],
            "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}]})",
                   packed);
    };
    auto triangle = Model::Read(with("EXT_meshopt_compression"));
    EXPECT_EQ(triangle->GetComponent<MeshRenderer>()->GetMesh()->Bounds().Size(), Vector3(1, 1, 0));
    DestroyNow(triangle);
    try {
        Model::Read(with("KHR_draco_mesh_compression"));
        FAIL();
    } catch (const FormatException& exception) {
        EXPECT_THAT(exception.Message(), testing::HasSubstr("KHR_draco_mesh_compression"));
    }
}

}

}
