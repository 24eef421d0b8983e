/*
 * Lets round bodies fly, meet walls and each other, and be held or switched off, then compares
 * their places, speeds and contacts with simple arithmetic. Blow puts a Bubble on the canvas with
 * a place and a velocity, Run or Step lets time pass, and Bubble notes what it meets. The circles
 * have a radius of 20, so two of them touch once their centres are 40 apart.
 */
#include "engine/physics2d/Physics2D.h"

#include "engine/physics2d/Body2D.h"
#include "engine/physics2d/ContactHandler2D.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// Notes how it meets others, and how fast it is then.
class Bubble final : public Component, public IContact2D {
    TYPE(Bubble, Component)
public:
    void OnContact(const Contact2D& contact) override {
        contacts.push_back(contact);
        // Read within the callback, so that each entry belongs to the contact at the same index.
        velocities.push_back(GetComponent<Body2D>()->Velocity());
    }
    std::vector<Contact2D> contacts;
    std::vector<Vector2> velocities;
};

/// Pushes its body on as fast as it is.
class Pusher final : public Component {
    TYPE(Pusher, Component)
public:
    void FixedUpdate() override { GetComponent<Body2D>()->AddForce(GetComponent<Body2D>()->Velocity()); }
};

}

struct Physics2DTest : ScreenTest {
    Physics2DTest() { Types::Add<Bubble, Pusher>(); }

    // The body text goes into the list of components as it is, so it may name several, such as a
    // Body2D and a Pusher.
    Ref<Bubble> Blow(Vector2 place, Vector2 velocity, std::string_view body = R"({"type": "Body2D", "gravity": 0})") {
        auto bubble = Show<Bubble>(R"({"name": "Bubble", "tag": "Bubble", "rect": {"sizeDelta": 40}, "components": [)" +
                                   std::string(body) + R"(, {"type": "CircleShape2D", "radius": 20}, "Bubble"]})");
        bubble->Host().Rect()->SetAnchoredPosition(place);
        bubble->GetComponent<Body2D>()->SetVelocity(velocity);
        return bubble;
    }
    static Vector2 PlaceOf(const Ref<Bubble>& bubble) { return bubble->Host().Rect()->AnchoredPosition().Flat(); }
    /// Between how one flies on and the way that it came from.
    static float ImpactAngle(const Ref<Bubble>& bubble) {
        // A bubble hit straight on has a velocity along 1, 0 and a normal of 1, 0, which gives 180
        // degrees. Clamping keeps rounding from handing acos a value outside its range.
        Vector2 velocity = bubble->velocities.at(0).Normalized(), normal = bubble->contacts.at(0).normal;
        return ToDegrees(std::acos(std::clamp(Dot(velocity, -normal), -1.0f, 1.0f)));
    }
};

TEST_F(Physics2DTest, BubblesBounceOffEachOther) {
    // The first pair meets after 0.6 seconds, with left at -40; in the other 0.4 right flies on to
    // 40. The second pair lies 35 apart in height, so it touches at a slant.
    auto left = Blow({-100, 0}, {100, 0}), right = Blow({0, 0}, {0, 0});
    auto high = Blow({-100, 135}, {100, 0}), low = Blow({0, 100}, {0, 0});
    Run(1);
    ASSERT_EQ(left->contacts.size(), 1u);
    EXPECT_EQ(left->contacts[0].other->Host().Tag(), "Bubble");
    EXPECT_NEAR(left->contacts[0].normal.x, -1, 0.01) << "from the other one to this one";
    EXPECT_NEAR(right->contacts[0].normal.x, 1, 0.01);
    EXPECT_NEAR(left->contacts[0].relativeVelocity.x, 100, 1) << "before they met";
    EXPECT_NEAR(right->contacts[0].relativeVelocity.x, -100, 1);
    EXPECT_NEAR(right->velocities[0].x, 100, 1) << "after they met";
    EXPECT_GT(ImpactAngle(right), 150);
    EXPECT_LT(ImpactAngle(high), 150) << "it only glanced off";
    EXPECT_NEAR(PlaceOf(right).x, 40, 5);
    EXPECT_NEAR(PlaceOf(left).x, -40, 3);
    EXPECT_EQ(low->contacts.size(), 1u);
}

TEST_F(Physics2DTest, WallsKeepASlowBubbleInside) {
    Show(R"({"name": "Right", "rect": {"position": [100, 0, 0], "sizeDelta": [10, 300]},
             "components": [{"type": "BoxShape2D", "size": [10, 300]}]})");
    // The wall's near side is at 95, so the bubble turns at 75 after 1.5 seconds and is back at 0
    // after 3.
    auto bubble = Blow({0, 0}, {50, 0});
    Run(3);
    EXPECT_NEAR(bubble->GetComponent<Body2D>()->Velocity().x, -50, 1);
    EXPECT_NEAR(PlaceOf(bubble).x, 0, 4);
}

TEST_F(Physics2DTest, DragBalancesABodyThatPushesItself) {
    // The push gives velocity / 2 and the drag takes 0.5 * velocity, so the speed stays at 100,
    // the length of 60, -80.
    auto bubble = Blow({0, 0}, {60, -80}, R"({"type": "Body2D", "gravity": 0, "mass": 2, "drag": 0.5}, "Pusher")");
    Run(10);
    EXPECT_NEAR(bubble->GetComponent<Body2D>()->Velocity().Length(), 100, 2);
    auto letter = Blow({0, 0}, {}, R"({"type": "Body2D", "gravity": 0.1})")->GetComponent<Body2D>();
    // If this lasted for the whole 0.5 seconds, it would add 25 instead of 1, far more than the
    // tolerance.
    letter->AddForce({0, 50});
    Run(0.5);
    EXPECT_NEAR(letter->Velocity().y, 50 * 0.02 - 98.1 * 0.5, 3) << "a force acts once";
}

TEST_F(Physics2DTest, AFingerTakesABubbleAlong) {
    auto held = Blow({0, 0}, {100, 0});
    auto body = held->GetComponent<Body2D>();
    Run(0.1);
    body->SetKinematic(true);
    body->SetVelocity({});
    Step();
    Vector2 place = PlaceOf(held);
    Run(0.5);
    EXPECT_EQ(PlaceOf(held), place);
    held->Host().Rect()->SetAnchoredPosition({0, 80});
    auto other = Blow({-60, 80}, {100, 0});
    Run(0.5);
    EXPECT_NEAR(PlaceOf(held).y, 80, 0.01);
    EXPECT_LT(other->GetComponent<Body2D>()->Velocity().x, -90) << "it bounced off";

    body->SetSimulated(false);
    Run(0.1);
    auto passing = Blow({-60, 80}, {100, 0});
    Run(1.1);
    EXPECT_GT(PlaceOf(passing).x, 45) << "nothing is in the way";
    DestroyNow(&passing->Host());
    DestroyNow(&held->Host());
    Run(0.1);
}

TEST_F(Physics2DTest, EverythingIsAsFastOnASharpScreen) {
    SetDensity(2);
    auto bubble = Blow({-50, 0}, {50, 0}), other = Blow({40, 0}, {});
    Run(1.1);
    // At twice the speed other would be far beyond this; at half the speed the two wouldn't have
    // met, which the count of contacts shows.
    EXPECT_NEAR(PlaceOf(other).x, 42.5, 3);
    EXPECT_EQ(bubble->contacts.size(), 1u);
}

}
