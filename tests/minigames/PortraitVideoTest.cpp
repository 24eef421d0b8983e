/*
 * Plays a ten second video inside a question and handles it by keys, by touch and in fullscreen,
 * up to its end or until its page is left. The fixture starts a series and keeps the controller of
 * its first page; a case then calls Load, because the product delivers no video by itself. The
 * waits are chosen against the length of the video, so changing one can move a later check past
 * its end. The last case needs no screen and checks how the duration is calculated.
 */
#include "engine/audio/AudioSource.h"
#include "engine/drawing/Displays.h"
#include "engine/input/Focus.h"
#include "engine/time/Clock.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/video/VideoPlayer.h"
#include "minigames/PortraitTest.h"
#include "minigames/portrait/answers/QuizButton.h"
#include "minigames/portrait/video/VideoController.h"
#include "minigames/portrait/video/VideoManager.h"

namespace merivo::portrait {

namespace {

/// A question with a video of ten seconds, which is wider than high. The product doesn't deliver it here.
struct PortraitVideoTest : PortraitTest {
    PortraitVideoTest() {
        // Real time is taken from the unscaled time of the frames, so that the video keeps pace
        // with Run and not with the wall clock.
        Clock::SetRealTime(&Clock::UnscaledTime);
        PlaySeries({"mc-fish-video", "tf-unknown"});
        // Belongs to the first page; it isn't looked up again when the series goes on.
        video = Page()->Host().FindBelow<VideoController>();
    }
    void Load() {
        video->Load(DemoServer::DemoProduct() / "content/Videos/fish_counter.mp4");
        // A failed assertion leaves this method but not the test that called it.
        ASSERT_TRUE(RunUntil([this] { return video->IsPrepared(); }));
        Step();
    }
    void TapBar(const std::string& button) { Tap("Media/Video/Controls/Bar/Row/" + button); }
    void TapVideo() { Click(Middle(PartOfPage("Media/Video")->Rect()) + Vector2{0, 50}); }
    std::string Timer() {
        return PartOfPage("Media/Video/Controls/Bar/Row/Time")->GetComponent<merivo::Text>()->GetText();
    }

    Ref<VideoController> video;
};

TEST_F(PortraitVideoTest, OneThatIsNotThereKeepsNobody) {
    Look();
    EXPECT_TRUE(PartOfPage("Media/Missing")->IsActive());
    EXPECT_FALSE(PartOfPage("Media/Video/Wait")->IsActive());
    // A file that can't be opened comes first, to show that it doesn't block the next Load.
    video->Load("/nothing.mp4");
    Run(0.2);
    Load();
    EXPECT_TRUE(video->IsPlaying()) << "another one can be played after it";
    EXPECT_FALSE(PartOfPage("Media/Missing")->IsActive());
}

TEST_F(PortraitVideoTest, IsHandledByKeys) {
    Load();
    Run(1);
    // Playing is checked before each key, so none but the last Return may pause the video.
    for (Key key : {Key::Tab, Key::Up, Key::Return, Key::Tab, Key::Return}) {
        EXPECT_TRUE(video->IsPlaying());
        keys.Tap(key);
        Run(0.4);
    }
    EXPECT_FALSE(video->IsPlaying());
    keys.Tap(Key::Return);
    // About 2.6 seconds have been played by now, so five more still end before the tenth.
    Run(5);
    EXPECT_TRUE(video->IsPlaying());
    EXPECT_EQ(Focus::Selected(), PartOfPage("Media/Video/Controls/Bar/Row/Pause")) << "it stays while keys are there";
}

TEST_F(PortraitVideoTest, IsHandledByTouch) {
    Load();
    EXPECT_TRUE(video->IsPlaying());
    Run(1);
    Look();
    TapVideo();
    Run(0.4);
    TapBar("Pause");
    EXPECT_FALSE(video->IsPlaying());
    Look();
    // One second and the 0.4 after the tap have passed, and the fraction is dropped.
    EXPECT_EQ(Timer(), "00:01 / 00:10");

    // The handle goes to and fro, and the video once to where it rests.
    int seeks = 0;
    video->Player()->SeekCompleted().Subscribe([&] { seeks++; });
    auto slider = Page()->Host().FindBelow<Slider>();
    // The moves follow each other after 0.1 seconds, too soon for a seek. It happens once the
    // handle has rested, at a quarter of ten seconds.
    for (float place : {0.9f, 0.1f, 0.25f}) {
        slider->SetNormalized(place);
        Run(0.1);
    }
    EXPECT_EQ(seeks, 0);
    Run(0.5);
    EXPECT_EQ(seeks, 1);
    EXPECT_NEAR(video->Time(), 2.5, 0.1);
    TapBar("Play");
    // 7.5 seconds remain from 2.5, so this passes the end.
    Run(8.5);
    EXPECT_FALSE(video->IsPlaying());
    TapVideo();
    Run(0.4);
    TapBar("Play");
    EXPECT_TRUE(video->IsPlaying()) << "from the start again";
    EXPECT_LT(video->Time(), 0.1);
}

TEST_F(PortraitVideoTest, FillsTheScreenUntilItsEnd) {
    Load();
    Ref<VideoManager> screens = VideoManager::Instance();
    Run(0.4);
    TapBar("Expand");
    Run(0.3);
    Look();
    EXPECT_TRUE(screens->IsFullscreen());
    // The fullscreen controls lie outside the page, so their paths start at the panels and Tap,
    // which looks in the page, can't reach them.
    Click("VideoScreens/Turned/Side/Controls");
    Run(0.4);
    Look();
    Click("VideoScreens/Turned/Side/Controls/Bar/Row/Pause");
    EXPECT_FALSE(video->IsPlaying());
    Run(1);
    Click("VideoScreens/Turned/Side/Controls/Bar/Row/Play");
    Run(0.4);
    Click("VideoScreens/Turned/Close");
    EXPECT_FALSE(screens->IsFullscreen());
    Look();
    EXPECT_TRUE(video->IsPlaying());

    video->SwitchToFullscreen();
    // Longer than the whole video, which has to leave fullscreen by itself at its end.
    Run(10.5);
    EXPECT_FALSE(screens->IsFullscreen());
    Look();

    Displays::SetCount(2);
    video->SwitchToFullscreen();
    EXPECT_EQ(Displays::Orientation(), ScreenOrientation::LandscapeLeft);
    Run(0.5);
    Look();
    EXPECT_TRUE(screens->IsFullscreen());
    // Quitting takes the page away during fullscreen; the orientation has to be turned back as
    // well.
    EventBus::Publish(New<MinigameQuitMessage>());
    Run(0.5);
    EXPECT_FALSE(screens->IsFullscreen()) << "its page is gone";
    EXPECT_EQ(Displays::Orientation(), ScreenOrientation::Portrait);
}

TEST_F(PortraitVideoTest, IsSilentOnceItsPageIsLeft) {
    Load();
    auto sound = video->GetComponent<AudioSource>();
    EXPECT_TRUE(sound->IsPlaying());
    // Tries the answers in turn until one of them allows going on, so it needn't know which are
    // right.
    for (auto& answer : Page()->Host().FindAllBelow<QuizButton>())
        if (!host->IsContinueButtonEnabled()) Click(answer->Host().Rect());
    Run(0.3);
    // Continue would wait a full second after the click, but the sound has to stop within 0.1.
    Click("Foot/Next");
    Run(0.1);
    EXPECT_FALSE(sound->IsPlaying());
}

TEST(VideoControllerTest, CountsWholeSeconds) {
    struct Case {
        int64_t frames;
        float rate;
        uint64_t seconds;
    };
    // The rate is cut to a whole number before dividing: 3000 frames at 29.97 count as 3000 / 29,
    // which is 103 and not 100. A rate of 0.5 becomes 0 and gives 0 instead of a division by zero.
    for (auto [frames, rate, seconds] : {Case{3000, 29.97f, 103}, Case{0, 25, 0}, Case{10, 0.5f, 0}, Case{250, 25, 10}})
        EXPECT_EQ(VideoController::DurationOf(frames, rate), seconds);
}

}

}
