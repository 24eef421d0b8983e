#include "engine/audio/AudioSource.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "support/EngineTest.h"
#include "support/Sounds.h"

namespace merivo {

struct AudioTest : EngineTest {
    Ref<AudioSource> source = Object("Radio")->AddComponent<AudioSource>();
};

TEST_F(AudioTest, SoundsAreReadByWhatIsInThem) {
    for (auto& file :
         {Beep(0.5), *Files::Read(MERIVO_TEST_SOUNDS "beep.ogg"), *Files::Read(MERIVO_TEST_SOUNDS "beep.mp3")}) {
        AudioClip clip;
        EXPECT_EQ(clip.LoadState(), AudioClipLoadState::Unloaded);
        EXPECT_TRUE(clip.Decode(file));
        EXPECT_EQ(clip.LoadState(), AudioClipLoadState::Loaded);
        EXPECT_NEAR(clip.Length(), 0.5, 0.15) << "MP3 files end with a rest";
    }
}

TEST_F(AudioTest, WhatIsNoSoundIsLoggedAndFails) {
    std::string ogg = *Files::Read(MERIVO_TEST_SOUNDS "beep.ogg");
    Files::Write(Files::DataFolder() + "/secret.wav", Beep(1));
    for (auto& file : {std::string(), std::string("<html>Not found</html>"), Beep(1).substr(0, 30), ogg.substr(0, 200),
                       "#EXTM3U\n#EXTINF:1\nfile://" + Files::DataFolder() + "/secret.wav\n#EXT-X-ENDLIST\n"}) {
        AudioClip clip;
        clip.SetName("Hello");
        EXPECT_FALSE(clip.Decode(file));
        EXPECT_EQ(clip.LoadState(), AudioClipLoadState::Failed);
        EXPECT_THAT(TakeLog(),
                    testing::ElementsAre(testing::StartsWith("Can't read a sound into Hello (AudioClip): ")));
    }
    AudioClip half;
    EXPECT_TRUE(half.Decode(Beep(2).substr(0, 16044))) << "of a cut file the part that came can be heard";
    EXPECT_NEAR(half.Length(), 1, 1e-3);
}

TEST_F(AudioTest, ClipsAreFoundAmongThePackagedFiles) {
    Files::Write(Files::DataFolder() + "/package/Sounds/Hello.wav", Beep(0.5));
    Resources::AddFolder(Files::DataFolder() + "/package");
    auto clip = Resources::Load<AudioClip>("Sounds/Hello");
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->Name(), "Hello");
    EXPECT_EQ(clip->Length(), 0.5f);
}

TEST_F(AudioTest, PlaysInStepWithTheFrames) {
    source->Play();
    EXPECT_FALSE(source->IsPlaying()) << "without a clip";
    source->SetClip(BeepClip(1));
    source->Play();
    EXPECT_TRUE(source->IsPlaying());
    Run(0.5);
    EXPECT_NEAR(source->Time(), 0.5, 1e-3);

    source->Pause();
    Run(1);
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_NEAR(source->Time(), 0.5, 1e-3);
    source->SetTime(0.75);
    source->Play();
    Run(0.2);
    EXPECT_NEAR(source->Time(), 0.95, 1e-3);
    Run(0.1);
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_EQ(source->Time(), 0);
}

TEST_F(AudioTest, ASourceGoesOnWithAnotherClip) {
    source->SetClip(BeepClip(1));
    source->Play();
    Run(0.5);
    auto next = BeepClip(2);
    source->SetClip(next);
    EXPECT_TRUE(source->IsPlaying());
    DestroyNow(next); // it can be heard to its end
    Run(0.5);
    EXPECT_NEAR(source->Time(), 0.5, 2e-3);

    source->SetLooping(true);
    Run(2);
    EXPECT_NEAR(source->Time(), 0.5, 2e-3);
    source->Host().SetActive(false);
    EXPECT_FALSE(source->IsPlaying());
}

}
