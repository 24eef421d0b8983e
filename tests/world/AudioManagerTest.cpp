/*
 * Plays sounds through the AudioManager of the sounds template and lets time pass with Run to see
 * what still sounds. The tests cover the pool of effect sources, music and its fades, the groups
 * of the mixer, and clips found by name or downloaded. Footsteps and clicks are checked by
 * watching the audio sources themselves. The manager is a single shared instance that comes with
 * the template, so the fixtures set up the world and the template first.
 */
#include "world/audio/AudioManager.h"

#include "engine/audio/AudioSource.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Button.h"
#include "services/config/App.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"
#include "support/Sounds.h"
#include "ui/Ui.h"
#include "world/World.h"
#include "world/audio/AudioClipCatalog.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

using testing::ElementsAre;
using testing::HasSubstr;

// The manager is fetched after the template has been instantiated. The beep lasts one second, and
// the waiting times in the tests are measured against that.
struct AudioManagerTest : EngineTest {
    AudioManagerTest() {
        AddWorld();
        Instantiate(Resources::Load<SceneObject>("Templates/World/Sounds"));
        audio = AudioManager::Instance();
    }
    Ref<AudioManager> audio;
    Ref<AudioClip> beep = BeepClip(1);
};

TEST_F(AudioManagerTest, TheSameSoundIsNotBegunTwiceAtOnce) {
    auto first = audio->Play(beep);
    ASSERT_TRUE(first);
    EXPECT_EQ(first, audio->GetChannel(AudioChannel::SoundFX)) << "the first of the pool";
    Run(0.1);
    // A clip that began 0.1 s ago is refused; 0.3 s after its last start it may begin again, even
    // while the earlier ones still sound.
    EXPECT_FALSE(audio->Play(beep));
    EXPECT_TRUE(audio->Play(beep, {.overrideCooldown = true}));
    // Exclusive mode refuses a clip as long as it is playing anywhere, and lifting the cool-down
    // doesn't change that, as the later call with both options shows.
    EXPECT_FALSE(audio->Play(beep, {.exclusiveMode = true}));
    Run(0.3);
    EXPECT_TRUE(audio->Play(beep));
    EXPECT_FALSE(audio->Play(beep, {.exclusiveMode = true, .overrideCooldown = true})) << "exclusive";
    // A missing clip gives an empty source and a message, not an exception.
    EXPECT_EQ(audio->Play(nullptr), nullptr);
    EXPECT_THAT(TakeLog(), ElementsAre("AudioClip is null"));
    audio->Stop(beep);
    EXPECT_FALSE(first->IsPlaying());
}

TEST_F(AudioManagerTest, MoreEffectsThanThereIsRoomForAreRefused) {
    // Each round makes a new clip, so the cool-down of a single clip can't be what refuses one. 28
    // effects use up what is there for them, although the message counts 32 sources in all.
    for (int i = 0; i < 28; i++) EXPECT_TRUE(audio->Play(BeepClip(1)));
    EXPECT_FALSE(audio->Play(beep));
    EXPECT_THAT(TakeLog(),
                ElementsAre("Could not find any available sources, looks like you have used up all 32sources.",
                            "No free audio sources available to play the sound"));
    EXPECT_FALSE(audio->IsPlayingMusic()) << "its source is for music alone";
    audio->StopAllChannels();
    int ended = 0;
    // The callback is called once when the sound is stopped. Waiting 1.1 s, longer than the clip,
    // shows that its regular end doesn't call it a second time.
    EXPECT_TRUE(audio->Play(beep, {}, [&] { ended++; }));
    audio->Stop(beep);
    Run(1.1);
    EXPECT_EQ(ended, 1);
}

TEST_F(AudioManagerTest, ASoundForAWhileEndsAlsoWhenTheSceneOfItsBeginningIsGone) {
    auto shop = Scenes::Create("Shop");
    Scenes::SetActive(shop);
    // The clip lasts 0.3 s but must sound for a whole second, so it has to repeat. It is still
    // heard after 0.9 s and silent after 1.1 s.
    audio->PlayForSeconds(BeepClip(0.3), 1, 1, true);
    // The sound began while this scene was active. If its timer went away with the scene, the
    // sound would never end.
    Scenes::Unload(shop);
    Run(0.9);
    EXPECT_TRUE(audio->GetChannel(AudioChannel::SoundFX)->IsPlaying());
    Run(0.2);
    EXPECT_FALSE(audio->GetChannel(AudioChannel::SoundFX)->IsPlaying());
}

TEST_F(AudioManagerTest, MusicSurvivesTheFadeOfItsLastEnd) {
    audio->PlayMusic("ScenarioMusic", 1);
    auto music = audio->GetChannel(AudioChannel::Music);
    Run(1.1);
    // The music is faded in to 0.35, not to 1.
    EXPECT_NEAR(music->Volume(), 0.35, 0.01);
    audio->StopMusic(2);
    Run(1);
    EXPECT_TRUE(audio->IsPlayingMusic());
    // Halfway through the fade of 2 s the volume is about 0.35 / 2 = 0.175.
    EXPECT_LT(music->Volume(), 0.2);
    audio->PlayMusic("ScenarioMusic");
    // This goes past the moment at which the old fade would have stopped the source. The new start
    // must have cancelled it, or the music would fall silent here.
    Run(2);
    EXPECT_TRUE(audio->IsPlayingMusic());
    EXPECT_NEAR(music->Volume(), 0.35, 0.01);
    audio->StopMusic();
    EXPECT_FALSE(audio->IsPlayingMusic());
    audio->PlayMusic("Nothing");
    audio->PlayAmbience("Nothing");
    audio->PlayClipByName("correct");
    // Music and ambience ask for the same missing name, and one message comes of it. The clip
    // correct isn't found because this call heeds the case; the catalogue has it as Correct.
    EXPECT_THAT(TakeLog(), ElementsAre("Clip not found: Nothing", "Clip not found: correct"));
}

TEST_F(AudioManagerTest, MutingFadesAGroup) {
    auto mixer = audio->Mixer();
    audio->SetMuteMusic(true);
    EXPECT_THAT(TakeLog(true), ElementsAre(HasSubstr("Muting Mixer-channel: Music")));
    Run(0.5);
    // The fade takes about a second: after half of it the volume lies between full, which is 0 dB,
    // and silent, which is -80 dB.
    EXPECT_LT(*mixer->Get("MusicVolume"), -20);
    EXPECT_GT(*mixer->Get("MusicVolume"), -80);
    Run(0.6);
    EXPECT_EQ(mixer->Get("MusicVolume"), -80);
    audio->SetMuteMusic(false);
    Run(1.1);
    EXPECT_EQ(mixer->Get("MusicVolume"), 0);
    EXPECT_EQ(audio->GetChannel(AudioChannel::Music)->Output(), mixer->FindGroups("Music").front());
    auto faded = audio->SetVolumeForChannel(AudioChannel::Dialogue, 0.5f, 0.5f);
    Run(0.6);
    EXPECT_TRUE(faded.IsResolved());
    // The volume of a channel is a factor, that of the mixer is in decibels: 20 * log10(0.5) is
    // about -6.02. Reading it back through the channel gives 0.5 again.
    EXPECT_NEAR(*mixer->Get("DialogueVolume"), -6.02, 0.01);

    auto channel = AudioMixerGroupChannel::TryCreate(mixer, "Dialogue");
    ASSERT_TRUE(channel);
    EXPECT_NEAR(channel->Volume(), 0.5, 0.001);
    auto voice = Object("Anna")->AddComponent<AudioSource>();
    // This source belongs to a person and not to the manager. Pausing the channel reaches it all
    // the same, because its output leads into the Dialogue group.
    audio->SetToDialogMixerOutput(voice);
    voice->SetClip(beep);
    voice->Play();
    channel->Pause();
    EXPECT_FALSE(voice->IsPlaying());
    channel->Resume();
    EXPECT_TRUE(voice->IsPlaying());
    EXPECT_FALSE(AudioMixerGroupChannel::TryCreate(mixer, "Radio"));
    EXPECT_THAT(TakeLog(), ElementsAre("Mixer Mixer has no AudioMixerGroup with the name 'Radio'"));
}

TEST_F(AudioManagerTest, ClipsAreFoundByName) {
    EXPECT_TRUE(AudioClipCatalog::GetLocalClip("ButtonClick"));
    // The local lookup wants the exact name, while GetClip finds the same clip whatever the case.
    EXPECT_FALSE(AudioClipCatalog::GetLocalClip("buttonclick"));
    EXPECT_EQ(AudioClipCatalog::GetClip("buttonclick").Value(), AudioClipCatalog::GetLocalClip("ButtonClick")->Clip());
    EXPECT_LT(AudioClipCatalog::GetLocalClip("ButtonClick")->Clip()->Length(), 0.2f);
    auto narrator = audio->PlayNarrator("Correct");
    EXPECT_TRUE(narrator.IsResolved());
    EXPECT_TRUE(audio->IsPlayingNarrator());
    audio->StopNarrator(0.2f);
    Run(0.3);
    EXPECT_FALSE(audio->IsPlayingNarrator());
}

TEST_F(AudioManagerTest, SoundsAreDownloadedOrFromTheCatalogue) {
    DemoServer server;
    server.Write("content/D12F1.wav", Beep(1));
    Resources::AddFolder(server.ConfigFolder());
    ServiceMonitor::Initialize();
    VersionHandler::SelfInit();
    // Plays a clip and waits until the promise is settled, then gives the name of the clip or the
    // message of the error. The promise is marked as handled because a rejection is an expected
    // answer here.
    auto play = [&](const char* name) {
        auto promise = audio->PlayVersionedSoundPromise(name);
        promise.MarkHandled();
        EXPECT_TRUE(RunUntil([&] { return !promise.IsPending(); }));
        return promise.IsResolved() ? promise.Value()->Clip()->Name() : MessageOf(promise.Error());
    };
    EXPECT_EQ(play("D12F1"), "D12F1");
    EXPECT_EQ(play("Correct"), "Correct");
    EXPECT_EQ(play("Nothing"), "AudioClip Nothing was not found");
    LogsOnly({"Resource '"}); // that the server lacks both

    // Playing a download doesn't enter it in the catalogue; asking for it through GetClip does.
    EXPECT_FALSE(AudioClipCatalog::GetLocalClip("D12F1"));
    auto voice = AudioClipCatalog::GetClip("D12F1");
    ASSERT_TRUE(RunUntil([&] { return voice.IsResolved(); }));
    EXPECT_TRUE(AudioClipCatalog::GetLocalClip("D12F1")) << "known from then on";
    EXPECT_TRUE(AudioClipCatalog::GetClip("D12F1").IsResolved());
    // A changed language drops the downloaded clip, so the next request has to fetch it again.
    App::State::SetLanguage("norwegian");
    EXPECT_TRUE(AudioClipCatalog::GetClip("D12F1").IsPending()) << "people speak the learner's new language";
}

TEST_F(AudioManagerTest, EachLengthOfTheWayIsAStep) {
    auto person = scene.Load(R"({"name": "Anna", "components": [
        {"type": "FootstepAudio", "normalStepSize": 0.5, "footStepsSounds": ["Sounds/Footstep1", "Sounds/Footstep2"],
         "audioSourceLeftFoot": "Left", "audioSourceRightFoot": "Right"}],
        "children": [{"name": "Left", "components": ["AudioSource"]}, {"name": "Right", "components": ["AudioSource"]}]})");
    auto left = person->Find("Left")->GetComponent<AudioSource>(),
         right = person->Find("Right")->GetComponent<AudioSource>();
    std::string steps;
    // Moves the person for some seconds at 60 frames each and writes a letter whenever a foot
    // begins to sound: l or r for the side, a small letter if the volume is below 1. A step is
    // counted when a source changes from silent to playing, so one that goes on over several
    // frames counts once.
    auto listen = [&](float speed, double seconds) {
        steps.clear();
        bool wasLeft = left->IsPlaying(), wasRight = right->IsPlaying();
        for (int i = 0; i < seconds * 60; i++) {
            person->SetPosition(person->Position() + Vector3(speed / 60, 0, 0));
            Step();
            if (!std::exchange(wasLeft, left->IsPlaying()) && wasLeft) steps += left->Volume() < 1 ? 'l' : 'L';
            if (!std::exchange(wasRight, right->IsPlaying()) && wasRight) steps += right->Volume() < 1 ? 'r' : 'R';
        }
        return steps;
    };
    // Somebody who stands still from the start sets down the right foot softly, so the walk after
    // it begins with the left.
    EXPECT_EQ(listen(0, 1), "r") << "as after a walk";
    // 2.45 s at speed 1 make 2.45 of way. With a step each 0.5 that gives four, at 0.5, 1, 1.5 and
    // 2; the fifth would come at 2.5.
    EXPECT_EQ(listen(1, 2.45), "LRLR");
    EXPECT_EQ(listen(0.4f, 1).size(), 1u) << "the last one, softly";
    EXPECT_TRUE(std::islower(steps[0]));
    EXPECT_EQ(listen(0, 1), "");
    // The jump is about 12.7 long, which would be 25 steps, yet a single one may be heard.
    person->SetPosition({9, 0, 9});
    EXPECT_EQ(listen(0, 1).size(), 1u) << "however far it was";
}

struct ClickSoundTest : ScreenTest {
    ClickSoundTest() {
        AddWorld();
        AddUi();
        Instantiate(Resources::Load<SceneObject>("Templates/World/Sounds"));
    }
    // Presses and releases with a frame after each, then counts the sources that play ButtonClick.
    // Stopping the channels at the end keeps this click from being counted in the next call.
    int Clicks(const Ref<Component>& target) {
        pointer.Press(target);
        Step();
        pointer.Release();
        Step();
        int playing = 0;
        for (auto& source : Scenes::FindAllActive<AudioSource>())
            playing += source->IsPlaying() && source->Clip()->Name() == "ButtonClick";
        AudioManager::Instance()->StopAllChannels();
        return playing;
    }
};

TEST_F(ClickSoundTest, ClicksAreHeardOnce) {
    auto button = Show<Button>(R"({"name": "Ok", "components": ["Image", "Button", "ClickSoundBehavior"]})");
    Step();
    EXPECT_EQ(Clicks(button), 1);
    // A button that can't be used must stay silent when clicked.
    button->SetInteractable(false);
    EXPECT_EQ(Clicks(button), 0);
    DestroyNow(&button->Host());
    auto sign = Show<PointerInteractable>(
        R"({"name": "Sign", "components": ["Image", "PointerInteractable", "ClickSoundBehavior"]})");
    // Half a second passes before the same clip is wanted again, longer than the 0.3 s after which
    // a clip may be repeated in the first test.
    Run(0.5);
    EXPECT_EQ(Clicks(sign), 1);
}

TEST_F(ClickSoundTest, AButtonThatLeavesWithItsClickIsHeard) {
    auto button = Show<Button>(R"({"template": "Templates/UI/Button", "name": "Close"})");
    Step();
    // The button switches itself off during its own click, so the sound mustn't depend on the
    // button still being active.
    button->Clicked().AddListener([&] { button->Host().SetActive(false); });
    EXPECT_EQ(Clicks(button), 1);
}

}
