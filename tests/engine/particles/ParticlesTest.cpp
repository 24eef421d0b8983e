/*
 * Plays particle effects on a screen and checks how many live, where they are and what is drawn.
 * `Burst` makes an effect from JSON fields, and `Places` reads the positions back from the mesh,
 * as that is what reaches the canvas. Counts are compared after fixed times that follow from rates
 * and lifetimes.
 */
#include "engine/particles/Particles.h"

#include "engine/math/Random.h"
#include "support/ScreenTest.h"

namespace merivo {

struct ParticlesTest : ScreenTest {
    // A fixed seed keeps random lifetimes and places the same in each run, and with them the
    // bounds below.
    ParticlesTest() { Random::Seed(7); }

    Ref<Particles> Burst(std::string_view fields) {
        return Show<Particles>(R"({"name": "Sparks", "components": [{"type": "Particles", )" + std::string(fields) +
                               "}]}");
    }
    /// Where the middles of all living ones are.
    static std::vector<Vector3> Places(const Ref<Particles>& particles) {
        MeshBuilder mesh;
        particles->BuildMesh(mesh);
        std::vector<Vector3> places;
        // Four corners make one particle, and the first and third lie opposite, so their mean is
        // the middle. The loop stops at the living ones because the mesh keeps its size when some
        // have died.
        for (int i = 0; i < 4 * particles->Count(); i += 4)
            places.push_back((mesh.Get(i).position + mesh.Get(i + 2).position) * 0.5f);
        return places;
    }
};

TEST_F(ParticlesTest, ABurstComesFliesAndGoes) {
    auto sparks = Burst(R"("burst": 20, "lifetime": [0.5, 1], "speed": [100, 100], "destroyAtEnd": true)");
    Step();
    EXPECT_EQ(sparks->Count(), 20);
    Run(0.4);
    EXPECT_EQ(sparks->Count(), 20);
    for (Vector3 place : Places(sparks)) EXPECT_NEAR(place.y, 40, 2);
    MeshBuilder mesh;
    sparks->BuildMesh(mesh);
    const int corners = mesh.Count();
    // At 0.75 s, lifetimes between 0.5 and 1 s have ended for some but not for all.
    Run(0.35);
    EXPECT_GT(sparks->Count(), 1);
    EXPECT_LT(sparks->Count(), 20);
    mesh.Clear();
    sparks->BuildMesh(mesh);
    EXPECT_EQ(mesh.Count(), corners) << "or the whole canvas is composed anew";
    Run(0.4);
    // After 1.15 s all have ended, and `destroyAtEnd` has taken the component along, so the
    // reference is empty.
    EXPECT_FALSE(sparks);
}

TEST_F(ParticlesTest, WhereTheyAppear) {
    auto sparks = Burst(R"("burst": 200, "lifetime": [9, 9], "speed": [0, 0], "playAtStart": false)");
    Step();
    EXPECT_EQ(sparks->Count(), 0);
    struct Case {
        EmitterKind kind;
        std::function<bool(Vector2)> isRight; ///< of a place from -1 to 1
    };
    auto onOutline = [](Vector2 p) { return std::max(std::abs(p.x), std::abs(p.y)) > 0.99f; };
    for (auto& [kind, isRight] :
         std::vector<Case>{{EmitterKind::BoxEdge, onOutline},
                           {EmitterKind::BoxVolume, [](Vector2 p) { return std::abs(p.x) <= 1 && std::abs(p.y) <= 1; }},
                           {EmitterKind::Circle, [](Vector2 p) { return std::abs(p.Length() - 1) < 0.01f; }},
                           {EmitterKind::Sphere, [](Vector2 p) { return p.Length() <= 1.01f; }}}) {
        // The 200 of the previous shape live for 9 s and would otherwise be counted again.
        sparks->Clear();
        sparks->shape = {kind, 1, 0.5f, {80, 40, 0}};
        sparks->Play();
        Step();
        auto places = Places(sparks);
        ASSERT_EQ(places.size(), 200u);
        float width = 0;
        for (Vector3 place : places) {
            // Half of 80 by 40 is 40 by 20, so dividing brings the places to the range from -1 to
            // 1.
            EXPECT_TRUE(isRight(place.Flat() / Vector2{40, 20})) << static_cast<int>(kind) << ToText(place);
            width = std::max(width, std::abs(place.x));
        }
        EXPECT_GT(width, 35) << "they fill the rectangle";
    }
}

TEST_F(ParticlesTest, AStoppedFountainRunsDry) {
    auto fountain = Burst(R"("rate": 30, "loop": true, "startColor": "red", "size": [40, 40], "speed": [0, 0],
                             "colors": {"alphas": [[1, 0], [1, 0.5], [0, 1]]})");
    Run(2);
    EXPECT_NEAR(fountain->Count(), 30, 2);
    Look();
    EXPECT_EQ(At(200, 150), Color32(255, 0, 0));
    // Stopping only ends the supply: half a second later about half of the 30 are left, while
    // `Clear` removes them at once.
    fountain->Stop();
    Run(0.5);
    EXPECT_NEAR(fountain->Count(), 15, 2);
    fountain->Clear();
    EXPECT_EQ(fountain->Count(), 0);
    Look();
    EXPECT_EQ(At(200, 150), At(5, 5));
}

}
