/*
 * Fades the screen out and in through the static functions of Fader, shows titles on it and checks
 * the promises that these calls return. Note records how a promise ends, and Said hands over the
 * record and empties it, so each check sees what has happened since the one before. A new fade
 * cancels the running one and rejects its promise with the name of the call that took over. Titles
 * queue in the same fader and are aborted when it is destroyed.
 */
#include "gui/Fader.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "gui/Gui.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

struct FaderTest : ScreenTest {
    FaderTest() { AddGui(); }

    // Looks the fader up afresh in each call, because a test may destroy it and get another one.
    static CanvasGroup& Cover() { return *Scenes::FindActive<Fader>()->GetComponent<CanvasGroup>(); }
    static Color CoverColor() { return Scenes::FindActive<Fader>()->GetComponent<Image>()->GetColor(); }
    static float TitleAlpha() { return Scenes::FindActive<Fader>()->Host().FindBelow<Text>()->TintAlpha(); }
    // Handles success and failure alike, so an expected rejection stays out of the log.
    Promise<> Note(Promise<> promise, const std::string& name) {
        return promise.Then([this, name] { said.push_back(name); },
                            [this, name](auto& error) { said.push_back(name + ": " + MessageOf(error)); });
    }
    std::vector<std::string> Said() { return std::exchange(said, {}); }

    std::vector<std::string> said;
};
using Words = std::vector<std::string>;

TEST_F(FaderTest, FadesOutAndInAgain) {
    auto out = Fader::FadeOut();
    // A second request for the fade that is already running gets the same promise.
    EXPECT_EQ(Fader::FadeOut(), out);
    Note(out, "out");
    EXPECT_TRUE(Cover().BlocksRays());
    Run(0.1);
    EXPECT_GT(Cover().Alpha(), 0.4f);
    EXPECT_TRUE(Fader::IsInProgress());
    Run(0.15);
    EXPECT_EQ(Said(), Words{"out"});
    EXPECT_EQ(Cover().Alpha(), 1);
    EXPECT_TRUE(Fader::IsFadedOut());

    Note(Fader::FadeIn(0.2f, Color::Red().WithAlpha(0.5f)), "in");
    Run(0.25);
    EXPECT_EQ(Said(), Words{"in"});
    EXPECT_FALSE(Fader::IsFadedOut());
    EXPECT_FALSE(Cover().BlocksRays());
    // The colour was given with an alpha of 0.5, but the image shows it opaque.
    EXPECT_EQ(CoverColor(), Color::Red());
    // The screen is already visible, so there is nothing to wait for. Given two colours, the fade
    // starts nevertheless.
    EXPECT_TRUE(Fader::FadeIn(1, Color::Red()).IsResolved());
    EXPECT_TRUE(Fader::FadeIn(1, Color::Red(), Color::Blue()).IsPending());
}

TEST_F(FaderTest, ANewFadeTakesOverFromWhereTheOldOneWas) {
    Note(Fader::FadeOut(1), "out");
    Run(0.5);
    float alpha = Cover().Alpha();
    Note(Fader::FadeIn(1), "in");
    // The old promise is rejected inside the FadeIn call, before any frame passes.
    EXPECT_EQ(Said(), Words{"out: FadeIn Cancelled"});
    EXPECT_EQ(Cover().Alpha(), alpha);
    Run(1.1);
    EXPECT_EQ(Said(), Words{"in"});

    // Cancelled before it could be seen, it must not stay in the way of the pointer.
    Fader::FadeOut();
    EXPECT_TRUE(Fader::FadeIn().IsResolved());
    EXPECT_FALSE(Cover().BlocksRays());
    // A fade in that has nothing to undo must leave alone a blocking that was set from outside.
    Cover().SetBlocksRays(true);
    EXPECT_TRUE(Fader::FadeIn().IsResolved());
    EXPECT_TRUE(Cover().BlocksRays()) << "somebody else wants that";

    // Whoever hears of it can ask for the next one at once.
    Fader::FadeOut(1).Catch([] { Fader::FadeOut(0.1f, "Sorry"); });
    Step();
    Note(Fader::FadeIn(), "in");
    EXPECT_EQ(Said(), Words{"in: FadeOut Cancelled"});
    Run(0.2);
    EXPECT_TRUE(Fader::IsFadedOut());
    EXPECT_EQ(Fader::TitleText(), "Sorry");
}

TEST_F(FaderTest, NobodyWaitsForAFaderThatIsGone) {
    Note(Fader::FadeOut(), "out");
    auto title = Fader::QueueTitle("Hello", 1);
    Note(title->WhenShown(), "title");
    // Killing the tween is noticed in the next frame, hence the empty record before Step. The
    // title isn't affected.
    Tweens::Kill(Ref(&Cover()));
    EXPECT_EQ(Said(), Words{});
    Step();
    EXPECT_EQ(Said(), Words{"out: Tween was killed without being completed"});
    Note(Fader::FadeOut(), "out");
    // Destroying the fader settles both promises at once, without a frame in between.
    DestroyNow(&Cover().Host());
    EXPECT_EQ(Said(), (Words{"title: Title aborted", "out: Tween was killed without being completed"}));
    EXPECT_FALSE(Fader::IsFadedOut()) << "of a new one";
}

TEST_F(FaderTest, OneWithoutACanvasCoversTheScreenAllTheSame) {
    auto fader = scene.Load<Fader>(R"({"components": [{"type": "Fader", "startFadedOut": true}]})");
    EXPECT_TRUE(Fader::IsFadedOut());
    // The corner opposite the origin lies at the far end of the screen.
    EXPECT_EQ(fader->Host().Rect()->WorldCorners()[2], (Vector3{400, 300, 0}));
}

TEST_F(FaderTest, TitlesFollowEachOther) {
    // The 0.5 s of a title don't include its fading: after 0.8 s "One" is still partly visible,
    // and after 1.2 s "Two" has replaced it.
    Note(Fader::QueueTitles({{"One", 0.5f}, {"Two", 0.5f}}), "all");
    Run(0.3);
    EXPECT_EQ(Fader::TitleText(), "One");
    EXPECT_EQ(TitleAlpha(), 1);
    Run(0.5);
    EXPECT_LT(TitleAlpha(), 0.6f);
    Run(0.4);
    EXPECT_EQ(Fader::TitleText(), "Two");
    EXPECT_EQ(Said(), Words{});
    Run(0.9);
    EXPECT_EQ(Said(), Words{"all"});
    EXPECT_EQ(TitleAlpha(), 0);
    // An empty list has nothing to show and resolves at once.
    EXPECT_TRUE(Fader::QueueTitles(std::vector<Ref<Fader::Title>>()).IsResolved());

    // One that is pushed away doesn't hide the next one later.
    auto first = Fader::QueueTitle("First", 0.1f);
    Note(first->WhenHidden(), "first");
    Run(0.25);
    // A single title pushes the current one away instead of waiting for it.
    Fader::QueueTitle("Second", 2);
    EXPECT_EQ(Said(), Words{"first: Title aborted"});
    Run(0.6);
    EXPECT_EQ(Fader::TitleText(), "Second");
    EXPECT_EQ(TitleAlpha(), 1);
    // Fading out without a title hides the one on show immediately.
    Fader::FadeOut();
    EXPECT_EQ(TitleAlpha(), 0);
}

}

}
