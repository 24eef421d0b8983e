/*
 * Tests the video player with a short film whose brightness tells which picture is on the screen.
 * The fixture plays it into a texture shown by an image in the middle of the screen, and its
 * listeners write the player's events into one list. The tests prepare the player, let time run,
 * and compare its time and frame number with the picture seen and the events heard. Preparing,
 * seeking and failing are reported by events, so the tests run the engine until one arrives.
 */
#include "engine/audio/AudioSource.h"
#include "engine/audio/Mixer.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Files.h"
#include "engine/ui/RawImage.h"
#include "engine/video/VideoPlayer.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"

namespace merivo {

/// The video lasts 2 seconds, at 10 pictures a second. Its upper half gets brighter from picture to picture, its lower
/// half is white; it has a tone.
struct VideoTest : ScreenTest {
    // The player comes from its member initializer and so exists before this body uses it.
    VideoTest() {
        auto image =
            Show<RawImage>(R"({"name": "Screen", "rect": {"sizeDelta": [200, 200]}, "components": ["RawImage"]})");
        auto texture = New<RenderTexture>(200.0f, 200.0f);
        image->SetTexture(texture);
        player->SetTarget(texture);
        player->SetUrl(MERIVO_TEST_VIDEOS "count.mp4");
        auto note = [this](const char* name) { return Action<>([this, name] { events.push_back(name); }); };
        player->Prepared().AddListener(note("prepared"));
        player->PlaybackStarted().AddListener(note("started"));
        player->SeekCompleted().AddListener(note("sought"));
        player->LoopPoint().AddListener(note("end"));
        player->Error().AddListener([this](const std::string& reason) { events.push_back(reason); });
    }
    void Prepare() {
        player->Prepare();
        // Any event ends the wait, an error too, so a test that needs success has to check for it
        // afterwards. The list is then emptied, and the test finds just the events that follow.
        ASSERT_TRUE(RunUntil([this] { return !events.empty(); }));
        events.clear();
    }
    /// Which picture is seen.
    int Seen() {
        Look();
        EXPECT_GT(At(200, 60).r, 240) << "it lies on its head";
        // Red grows by 11.65 from picture to picture: a value of 116 gives 9.96, which is rounded
        // to picture 10.
        return static_cast<int>(std::lround(At(200, 240).r / 11.65));
    }

    Ref<VideoPlayer> player = Object("Player")->AddComponent<VideoPlayer>();
    std::vector<std::string> events;
};

using testing::ElementsAre;

TEST_F(VideoTest, PlaysInStepWithTheFrames) {
    EXPECT_FALSE(player->IsPrepared());
    Prepare();
    EXPECT_TRUE(player->IsPrepared());
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_NEAR(player->Length(), 2, 0.01);
    EXPECT_EQ(player->FrameCount(), 20);
    EXPECT_EQ(player->FrameRate(), 10);
    EXPECT_EQ(player->Width(), 64);
    EXPECT_EQ(player->Height(), 48);
    EXPECT_EQ(Seen(), 0);

    player->Play();
    EXPECT_TRUE(player->IsPlaying());
    // This is 10.5 pictures in, half a picture away from the next change, so a small drift in time
    // doesn't alter the frame number.
    Run(1.05);
    EXPECT_NEAR(Seen(), 10, 1);
    EXPECT_EQ(player->Frame(), 10);
    auto sound = player->GetComponent<AudioSource>();
    EXPECT_NEAR(sound->Time(), player->Time(), 0.02);
    player->Pause();
    Run(1);
    EXPECT_EQ(player->Frame(), 10);
    EXPECT_FALSE(sound->IsPlaying());
    player->Play();
    Run(0.1);
    Mixer::SetPaused(true);
    Run(1);
    // 1.05 seconds were played before the pause and 0.1 after it. The second with the mixer paused
    // adds nothing.
    EXPECT_NEAR(player->Time(), 1.17, 0.05);
    Mixer::SetPaused(false);

    while (player->Frame() < 20) Step();
    EXPECT_TRUE(player->IsPlaying()) << "whoever looks once a frame sees the end";
    Step();
    EXPECT_FALSE(player->IsPlaying());
    // Going on after a pause counts as a start, while the pause itself sends no event.
    EXPECT_THAT(events, ElementsAre("started", "started", "end"));
    // At the end the frame number is 20, one past the last picture, 19, which stays on the screen.
    // Playing again begins at the front.
    EXPECT_EQ(player->Frame(), 20);
    EXPECT_NEAR(Seen(), 19, 1);
    player->Play();
    Run(0.5);
    EXPECT_NEAR(Seen(), 5, 1);
}

TEST_F(VideoTest, SeeksInAPauseAndWhilePlaying) {
    Prepare();
    player->SetTime(1.55);
    // The old time holds until the seek has completed.
    EXPECT_EQ(player->Time(), 0);
    ASSERT_TRUE(RunUntil([this] { return !events.empty(); }));
    EXPECT_THAT(events, ElementsAre("sought"));
    EXPECT_NEAR(player->Time(), 1.55, 1e-6);
    EXPECT_NEAR(Seen(), 15, 1);
    player->Play();
    player->SetTime(0.25);
    ASSERT_TRUE(RunUntil([this] { return events.size() > 1; }));
    EXPECT_TRUE(player->IsPlaying());
    EXPECT_NEAR(Seen(), 2, 1);
    player->Stop();
    EXPECT_EQ(player->Time(), 0);
    EXPECT_TRUE(player->IsPrepared());
    EXPECT_EQ(Seen(), 0);
    // Setting the address it already has keeps the player prepared.
    player->SetUrl(player->Url());
    EXPECT_TRUE(player->IsPrepared());
}

TEST_F(VideoTest, LoopsAndChangesItsScreen) {
    player->SetLooping(true);
    // Has to come before preparing. The audio source that the first test finds on the player's
    // object is then not there.
    player->EnableAudio(0, false);
    Prepare();
    EXPECT_FALSE(player->GetComponent<AudioSource>());
    player->Play();
    Run(2.55);
    // 2.55 seconds are one full run of 2 and 0.55 of the next, hence one end and frame 5. Coming
    // round again is not reported as a second start.
    EXPECT_THAT(events, ElementsAre("started", "end"));
    EXPECT_TRUE(player->IsPlaying());
    EXPECT_EQ(player->Frame(), 5);
    player->Pause();
    auto other = New<RenderTexture>(10.0f, 10.0f);
    player->SetTarget(other);
    // The player is paused, yet one Step is enough to put a picture into the new target.
    Step();
    EXPECT_EQ(other->Width(), 10) << "the texture keeps its size";
    EXPECT_EQ(other->Content()->bitmap.width, 64);
    player->Play();
    player->Host().SetActive(false);
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(VideoTest, FilmsOfAPhoneAreUprightHoweverItWasHeld) {
    std::string film = *Files::Read(MERIVO_TEST_VIDEOS "count.mp4");
    // The matrix lies 44 bytes after the start of the name in a track header of version 0: 4 for
    // the name, 4 for version and flags, 20 for times, track number and duration, and 16 for
    // reserved fields, layer, group and volume.
    const size_t matrix = film.find("tkhd") + 44;
    struct {
        int cosine, sine, width, whiteX, whiteY;
    } ways[] = {{0, 1, 48, 110, 150}, {-1, 0, 64, 200, 240}, {0, -1, 48, 290, 150}};
    for (auto& way : ways) {
        int place = 0;
        for (int value : {way.cosine, way.sine, 0, -way.sine, way.cosine}) {
            // A value has 16 bits before the point and 16 behind it, high byte first. Just the
            // whole part is written, so -1 becomes FF FF. All five values are set in each round,
            // which leaves nothing of the previous rotation.
            film[matrix + place] = static_cast<char>(value >> 8);
            film[matrix + place + 1] = static_cast<char>(value);
            place += 4;
        }
        // Each way needs a path of its own, as a player given its present address stays prepared
        // with what it has.
        std::string path = Files::DataFolder() + "/" + std::to_string(way.whiteX) + ".mp4";
        Files::Write(path, film);
        events.clear();
        player->SetUrl(path);
        Prepare();
        EXPECT_EQ(player->Width(), way.width);
        // A quarter turn makes 64 by 48 into 48 by 64. The sum of both sides less the width gives
        // the height in either case.
        EXPECT_EQ(player->Height(), 64 + 48 - way.width);
        Look();
        EXPECT_GT(At(way.whiteX, way.whiteY).r, 240) << path;
        // The point opposite, through the middle at (200, 150), lies in the dark half of the first
        // picture: (110, 150) leads to (290, 150).
        EXPECT_LT(At(400 - way.whiteX, 300 - way.whiteY).r, 15) << path;
    }
}

TEST_F(VideoTest, WhatCantBePlayedSaysSo) {
    std::string good = *Files::Read(MERIVO_TEST_VIDEOS "count.mp4");
    Files::Write(Files::DataFolder() + "/cut.mp4", good.substr(0, 300));
    // A playlist under the name of a film. It is refused although the film it points to can be
    // played.
    Files::Write(Files::DataFolder() + "/list.mp4",
                 "#EXTM3U\n#EXTINF:1\nfile://" MERIVO_TEST_VIDEOS "count.mp4\n#EXT-X-ENDLIST\n");
    Files::Write(Files::DataFolder() + "/broken.mp4", good.substr(0, 5000) + std::string(5000, 'x'));
    for (std::string url : {Files::DataFolder() + "/missing.mp4", Files::DataFolder() + "/cut.mp4",
                            Files::DataFolder() + "/list.mp4", std::string("http://127.0.0.1:1/video.mp4")}) {
        events.clear();
        player->SetUrl(url);
        // Play prepares by itself when that hasn't been done. A failure gives one error and no
        // other event.
        player->Play();
        ASSERT_TRUE(RunUntil([this] { return !events.empty(); })) << url;
        EXPECT_THAT(events, ElementsAre(testing::StartsWith("Can't play " + url + ": ")));
        EXPECT_FALSE(player->IsPrepared());
        EXPECT_FALSE(player->IsPlaying());
    }
    // Whose sound is broken can still be watched.
    std::string mute = good;
    // The type of the sound is 21 bytes after the start of the name: 4 for the name, 4 for version
    // and flags, 5 for a tag with its length, 3 for an id and flags, and 5 for the next tag with
    // its length.
    mute[mute.find("esds") + 21] = 0x6B; // takes its sound for an MP3
    Files::Write(Files::DataFolder() + "/mute.mp4", mute);
    for (const char* name : {"/broken.mp4", "/mute.mp4"}) {
        events.clear();
        player->SetUrl(Files::DataFolder() + name);
        player->Play();
        ASSERT_TRUE(RunUntil([this] { return !events.empty(); })) << name;
        // A little more than the film's 2 seconds, so that its end is among the events.
        Run(2.2);
        EXPECT_THAT(events, ElementsAre("prepared", "started", "end"));
    }
    EXPECT_THAT(TakeLog(), testing::Contains(testing::StartsWith("A video has no sound: ")));
}

TEST_F(VideoTest, VideosComeFromServersToo) {
    DemoServer server;
    server.Write("content/count.mp4", *Files::Read(MERIVO_TEST_VIDEOS "count.mp4"));
    player->SetUrl(server.ContentRoot() + "/data-prod/Acme/Demo/count.mp4");
    Prepare();
    EXPECT_EQ(player->FrameCount(), 20);
    // Listed while the video is still prepared: the folder is empty even during use, and the seek
    // below works all the same.
    EXPECT_THAT(Files::List(Files::DataFolder() + "/videos"), testing::IsEmpty()) << "nor after a run that is killed";
    player->SetTime(1);
    ASSERT_TRUE(RunUntil([this] { return !events.empty(); }));
    EXPECT_NEAR(Seen(), 10, 1);
}

}
