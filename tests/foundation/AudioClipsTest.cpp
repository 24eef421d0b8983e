/*
 * Plays a two-second clip on an AudioSource and follows the promise that Play returns to its end:
 * resolved once the clip has run out, or rejected with a CancelledException that says what got in
 * the way. The engine's clock moves when a test calls Run or Step, so a disturbance takes effect
 * on the promise in a later frame, not in the call that causes it. Log lines that a test provokes
 * are taken with TakeLog or LogsOnly before it goes on.
 */
#include "foundation/extensions/AudioClips.h"

#include "support/EngineTest.h"
#include "support/Sounds.h"

namespace merivo {

using testing::Contains;
using testing::ElementsAre;
using testing::StartsWith;

struct AudioClipsTest : EngineTest {
    // Marks the promise as handled before looking at it, because the rejection is expected here.
    // The ASSERT leaves this helper early, so Error() is not read from a promise that was not
    // rejected. The reason is compared as a prefix.
    void ExpectCancelled(const PlayAudioClipPromise& promise, const std::string& reason) {
        promise.MarkHandled();
        ASSERT_TRUE(promise.IsRejected());
        EXPECT_EQ(TypeNameOf(promise.Error()), "CancelledException");
        EXPECT_THAT(MessageOf(promise.Error()), StartsWith(reason));
    }

    Ref<AudioSource> source = Object("Kari")->AddComponent<AudioSource>();
    Ref<AudioClip> clip = BeepClip(2, "Hello");
};

TEST_F(AudioClipsTest, ResolvesWhenTheClipHasPlayed) {
    auto played = AudioClipExtensions::Play(source, clip);
    EXPECT_THAT(TakeLog(true), ElementsAre("PlayAudioClipPromise - Playing clip 'Hello' (2s)"));
    Run(1);
    std::vector<float> shares;
    played.OnProgress([&](float share) { shares.push_back(share); });
    // A late subscriber is told the current share inside the OnProgress call: 1 s of a 2 s clip
    // gives 0.5.
    ASSERT_EQ(shares.size(), 1) << "at once";
    EXPECT_NEAR(shares[0], 0.5, 0.01);
    Run(0.9);
    EXPECT_TRUE(played.IsPending());
    EXPECT_NEAR(shares.back(), 0.95, 0.01);
    Run(0.2);
    EXPECT_TRUE(played.IsResolved());
}

TEST_F(AudioClipsTest, TheSameClipStartsAgainAfterTheFrame) {
    auto first = AudioClipExtensions::Play(source, clip);
    Run(0.5);
    auto second = AudioClipExtensions::Play(source, clip);
    std::vector<float> shares;
    second.OnProgress([&](float share) { shares.push_back(share); });
    // Playing the same clip again leaves the source at rest until the next frame, which lets the
    // first promise see a source that has stopped and resolve instead of being cancelled.
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_TRUE(shares.empty()) << "nothing was played yet";
    Step();
    EXPECT_TRUE(source->IsPlaying());
    EXPECT_THAT(shares, testing::Each(0));
    EXPECT_FALSE(shares.empty());
    EXPECT_TRUE(first.IsResolved()) << "it found its source at rest";
}

TEST_F(AudioClipsTest, PausesAreWaitedFor) {
    auto played = AudioClipExtensions::Play(source, clip);
    Run(0.5);
    source->Pause();
    Run(1);
    EXPECT_THAT(TakeLog(), ElementsAre(StartsWith("Clip Hello paused @ 0.5")));
    // Moving the paused clip to 1 s leaves 1 s to play, so after Play the promise is still pending
    // at 0.9 s and resolved by 1.1 s.
    source->SetTime(1);
    Step();
    EXPECT_THAT(TakeLog(), ElementsAre("Source time was changed to 1 while paused"));
    source->Play();
    Run(0.9);
    EXPECT_TRUE(played.IsPending());
    Run(0.2);
    EXPECT_TRUE(played.IsResolved());
}

TEST_F(AudioClipsTest, IsCancelledWhenSomethingElseTakesTheSource) {
    struct Case {
        std::function<void()> disturb;
        std::string reason;
    };
    // Steps one frame so that the pause is noticed before the second disturbance comes, and takes
    // the pause's own log line.
    auto pause = [&] {
        source->Pause();
        Step();
        LogsOnly({"Clip Hello paused @"});
    };
    const Case cases[] = {
        {[&] { source->SetClip(BeepClip(1)); }, "Clip was changed."},
        {[&] { source->Play(); }, "Clip was replayed before finishing"},
        {[&] {
             // With the 0.5 s already played this reaches 2.1 s, past the end of the clip, where a
             // looping source would go round again.
             source->SetLooping(true);
             Run(1.6);
         },
         "AudioSource is loop-playing"},
        {[&] {
             pause();
             source->Stop();
         },
         "Clip Hello stopped while paused at 0.5"},
        {[&] {
             pause();
             source->SetClip(BeepClip(1));
         },
         "AudioSource.clip was changed while paused"},
        {[&] { source->Host().SetActive(false); }, "Routine was stopped on Kari (AudioSource)"},
        {[&] { DestroyNow(Ref<SceneObject>(&source->Host())); }, "Routine was stopped on Kari (AudioSource)"},
    };
    for (auto& [disturb, reason] : cases) {
        // Each case needs a source of its own, since the earlier ones are left looping, inactive
        // or destroyed.
        source = Object("Kari")->AddComponent<AudioSource>();
        auto played = AudioClipExtensions::Play(source, clip);
        Run(0.5);
        disturb();
        Step();
        ExpectCancelled(played, reason);
    }
}

TEST_F(AudioClipsTest, AClipThatCannotBePlayedIsNotWaitedFor) {
    auto broken = New<AudioClip>();
    broken->Decode("?");
    LogsOnly({"Can't read a sound into  ("});
    auto played = AudioClipExtensions::Play(source, broken);
    Run(0.1);
    ExpectCancelled(played, "Clip  can't be played");
}

TEST_F(AudioClipsTest, ASourceThatStaysSilentIsNotWaitedForLong) {
    source->SetEnabled(false);
    auto played = AudioClipExtensions::Play(source, clip);
    // A disabled source makes no sound, yet the promise waits a while for it to begin: still
    // pending after 0.9 s, cancelled by 1.1 s.
    Run(0.9);
    EXPECT_TRUE(played.IsPending());
    Run(0.2);
    ExpectCancelled(played, "Clip Hello doesn't begin to play");
}

}
