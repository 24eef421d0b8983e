/*
 * Plays short beeps and a long piece of music through sources and the mixer, and checks what comes
 * out as well as what the sources say of themselves. Hear() listens to the mixed samples while
 * frames run, so sound advances with the time of the test and not with a real clock. Most checks
 * compare two such measurements, or a source's Time() with the seconds that were run. After a
 * change of loudness or place, one Hear() is thrown away first, because the mixer glides to the
 * new level.
 */
#include "engine/audio/AudioFilters.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Mixer.h"
#include "engine/audio/Sound.h"
#include "engine/audio/VoiceLevel.h"
#include "engine/drawing/Camera.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneReader.h"
#include "support/EngineTest.h"
#include "support/Sounds.h"

namespace merivo {

struct AudioTest : EngineTest {
    static constexpr double Silence = 1e-4; // the mixing library adds a trace of noise
    /// What the next tenth of a second sounds like, as a mean power from 0 to 1.
    double Hear(double seconds = 0.1) {
        // The result is the root of the mean square, so it grows in step with the amplitude: a
        // sound at half the volume gives half the number. With no samples at all the count is
        // raised to 1 and the result is 0.
        double power = 0, count = 0;
        Mixer::SetListener([&](std::span<const int16_t> samples) {
            for (double value : samples) power += value * value / (32768.0 * 32768);
            count += static_cast<double>(samples.size());
        });
        Run(seconds);
        // The listener refers to local variables and must be gone before they are.
        Mixer::SetListener(nullptr);
        return std::sqrt(power / std::max(count, 1.0));
    }
    static Ref<AudioMixer> ReadMixer(std::string_view json) {
        auto mixer = New<AudioMixer>();
        SceneReader::ReadFields(json, *mixer, "Mixer");
        return mixer;
    }

    // The base class is constructed before this member, so the engine is there when the object is
    // made.
    Ref<AudioSource> source = Object("Radio")->AddComponent<AudioSource>();
};

TEST_F(AudioTest, SoundsAreReadByWhatIsInThem) {
    for (auto& file :
         {Beep(0.5), *Files::Read(MERIVO_TEST_SOUNDS "beep.ogg"), *Files::Read(MERIVO_TEST_SOUNDS "beep.mp3")}) {
        // Decode() gets nothing but the bytes, neither a name nor a type, so it must tell WAV, Ogg
        // and MP3 apart by their content.
        AudioClip clip;
        EXPECT_EQ(clip.LoadState(), AudioClipLoadState::Unloaded);
        EXPECT_TRUE(clip.Decode(file));
        EXPECT_EQ(clip.LoadState(), AudioClipLoadState::Loaded);
        EXPECT_NEAR(clip.Length(), 0.5, 0.15) << "MP3 files end with a rest";
    }
}

TEST_F(AudioTest, LoudspeakersHearWhatPlays) {
    // SDL's disk driver writes the output to a file in place of a device. Both variables have to
    // be set before the loudspeakers are opened, as SDL looks at them then.
    const std::string heard = Files::DataFolder() + "/heard.raw";
    Files::MakeFolderFor(heard);
    for (auto [name, value] : {std::pair{"SDL_AUDIODRIVER", "disk"}, {"SDL_DISKAUDIOFILE", heard.c_str()}})
        setenv(name, value, true);
    source->SetClip(BeepClip(0.5));
    source->SetLooping(true);
    source->Play();
    Run(0.1);
    Mixer::OpenLoudspeakers(); // which have a beat of their own
    // Silence is written as zero bytes, so the first other byte proves that the beep got through.
    EXPECT_TRUE(RunUntil([&] { return Files::Read(heard).value_or("").find_first_not_of('\0') != std::string::npos; }));
    Mixer::CloseLoudspeakers();
    EXPECT_TRUE(source->IsPlaying());
    EXPECT_GT(Hear(), 0.01) << "it goes on without them";
}

TEST_F(AudioTest, WhatIsNoSoundIsLoggedAndFails) {
    std::string ogg = *Files::Read(MERIVO_TEST_SOUNDS "beep.ogg");
    // The playlist below names this file, which exists and could be played. Decoding must fail
    // because a playlist is refused, not because its target is missing.
    Files::Write(Files::DataFolder() + "/secret.wav", Beep(1));
    // In turn: nothing, a web page, a WAV file cut within its header, an Ogg file cut near its
    // start and a playlist.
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
    // 44 bytes of header and 16000 bytes of samples, which is one of the two seconds.
    EXPECT_TRUE(half.Decode(Beep(2).substr(0, 16044))) << "of a cut file the part that came can be heard";
    EXPECT_NEAR(half.Length(), 1, 1e-3);
}

TEST_F(AudioTest, ClipsAreFoundAmongThePackagedFiles) {
    // Load() is given the path without the ending, and the clip takes its name from the last part.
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
    // A place set during a pause is where Play() goes on: 0.75 and 0.2 seconds make 0.95. The next
    // tenth passes the end at 1, which stops the source and puts its time back to 0.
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
    // The new clip starts at its beginning without another Play(): half a second later the time is
    // 0.5, not 1.
    source->SetClip(next);
    EXPECT_TRUE(source->IsPlaying());
    DestroyNow(next); // it can be heard to its end
    Run(0.5);
    EXPECT_NEAR(source->Time(), 0.5, 2e-3);

    source->SetLooping(true);
    // Two seconds are one whole round of this clip, so the time comes out the same as before.
    Run(2);
    EXPECT_NEAR(source->Time(), 0.5, 2e-3);
    source->Host().SetActive(false);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioTest, GroupsOfAMixerAreTurnedDownByName) {
    auto mixer =
        ReadMixer(R"({"groups": ["Master", "Master/Dialogue", "Master/Music"], "values": {"MusicVolume": -6}})");
    ASSERT_EQ(mixer->FindGroups("Dialogue").size(), 1u);
    EXPECT_EQ(mixer->FindGroups("Dialogue"), mixer->FindGroups("Master/Dialogue"));
    // A name has to match a whole step of the path; a part of a word finds nothing.
    EXPECT_TRUE(mixer->FindGroups("ialogue").empty());
    EXPECT_EQ(mixer->Get("MusicVolume"), -6);
    // No group is called Narrator, so its volume can be neither read nor set. MasterVolume can be
    // set below although the JSON gives no value for it.
    EXPECT_EQ(mixer->Get("NarratorVolume"), std::nullopt);
    EXPECT_FALSE(mixer->Set("NarratorVolume", 0));

    source->SetClip(BeepClip(10));
    source->SetLooping(true);
    source->Play();
    double loud = Hear();
    EXPECT_GT(loud, 0.05);
    source->SetOutput(mixer->FindGroups("Music").front());
    Hear();
    // -6 dB is a factor of 10^(-6/20), about 0.501.
    EXPECT_NEAR(Hear() / loud, 0.5, 0.02);
    mixer->Set("MasterVolume", -80);
    Hear();
    // -80 dB is a factor of 0.0001, which takes a loudness below 1 under the threshold of silence.
    EXPECT_LT(Hear(), Silence);
    EXPECT_TRUE(source->IsPlaying()) << "nobody hears it, but it goes on";
    mixer->Set("MasterVolume", 0);
    mixer->Set("MusicVolume", 0);
    source->SetVolume(0.5f);
    Hear();
    // With both groups back at 0 dB, only the source's own factor of 0.5 is left. It is linear,
    // unlike the decibels of the groups.
    EXPECT_NEAR(Hear() / loud, 0.5, 0.02);
}

TEST_F(AudioTest, AVolumeThatIsNoNumberSpoilsNothing) {
    source->SetClip(BeepClip(10));
    source->Play();
    const double plain = Hear();
    // The mixer glides from one volume to the next. Had NaN entered that sum, each later value
    // would be NaN as well and the source could not be heard again.
    source->SetVolume(NAN);
    Hear();
    source->SetVolume(1);
    EXPECT_NEAR(Hear(), plain, 0.01);
}

TEST_F(AudioTest, FiltersCountWhileTheyAreOn) {
    source->SetClip(BeepClip(10)); // 400 Hz, with overtones
    source->Play();
    double plain = Hear(0.2);
    // Measures one filter by itself: it lets the sound settle, compares it with the plain one and
    // switches the filter off before the next is added.
    auto change = [&](const Ref<Component>& filter) {
        Hear();
        double heard = Hear(0.2);
        filter->SetEnabled(false);
        return heard / plain;
    };
    auto highPass = source->Host().AddComponent<HighPassFilter>();
    EXPECT_LT(change(highPass), 0.7);
    auto lowPass = source->Host().AddComponent<LowPassFilter>();
    // Half the frequency of the beep, so the base tone is weakened along with the overtones.
    lowPass->cutoff = 200;
    EXPECT_LT(change(lowPass), 0.97);
    double distorted = change(source->Host().AddComponent<DistortionFilter>());
    EXPECT_GT(distorted, 0.5);
    EXPECT_LT(distorted, 2);
    Hear();
    // All three filters are still on the object but disabled, and must leave the sound as it was.
    EXPECT_NEAR(Hear(0.2), plain, plain / 20);
}

TEST_F(AudioTest, SoundsAreFarOrNear) {
    auto camera = Object("Camera");
    // The object with this tag is where sounds are heard from. It stays at the origin while the
    // source moves away along z.
    camera->SetTag("MainCamera");
    camera->AddComponent<Camera>();
    source->SetClip(BeepClip(10));
    source->SetSpatialBlend(1);
    source->Play();
    auto hearAt = [&](float distance) {
        source->Host().SetPosition({0, 0, distance});
        Hear();
        return Hear();
    };
    double near = hearAt(1), far = hearAt(10);
    EXPECT_GT(near, 3 * far);
    EXPECT_GT(far, Silence);
    // At 10 the beep is still above the threshold, at 20 it is gone: distance ends a sound and
    // doesn't just thin it out.
    EXPECT_LT(hearAt(20), Silence);
}

/// 70 seconds, each ten of them louder than those before.
struct MusicTest : AudioTest {
    MusicTest() {
        auto clip = New<AudioClip>();
        clip->Decode(*Files::Read(MERIVO_TEST_SOUNDS "music.ogg"));
        source->SetClip(clip);
    }
    /// Which ten seconds are heard.
    double HearPart() {
        Hear(); // to another loudness it goes gently
        // Part n is n + 1 times as loud as the first, so the quotient is rounded and lowered by
        // one. In the fourth part the loudness is 4 × 0.6 × 0.0647, about 0.155, which gives 4 and
        // then 3.
        return std::round(Hear() / (Mono * Loudness)) - 1;
    }
    // Loudness is the root mean square of a sine with an amplitude of 3000 in 16-bit samples,
    // about 0.0647. Mono is the share of it that arrives in the mixed output.
    static constexpr double Mono = 0.6, Loudness = 3000 / 32768.0 / std::numbers::sqrt2;
};

TEST_F(MusicTest, IsHeardToItsEnd) {
    EXPECT_NEAR(source->Clip()->Length(), 70, 0.01);
    source->Play();
    for (int part = 0; part < 7; part++) {
        EXPECT_EQ(HearPart(), part);
        // HearPart() uses up 0.2 seconds, and the 9.8 at the end of the loop fill the ten, so each
        // round starts exactly at a new part.
        EXPECT_NEAR(source->Time(), part * 10 + 0.2, 0.01);
        // What the source reports is four times the root mean square, capped at 1, and has no Mono
        // factor. The first part gives about 0.26; from the fourth on it is 1.
        EXPECT_NEAR(source->Loudness(), std::min(1.0, 4 * Loudness * (part + 1)), 0.02);
        Run(9.8);
    }
    Run(0.1);
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_EQ(source->Time(), 0);
    source->Play();
    EXPECT_EQ(HearPart(), 0);
}

TEST_F(MusicTest, HasNoSeams) {
    int widest = 0, last = 0;
    Mixer::SetListener([&](std::span<const int16_t> samples) {
        // Samples of left and right alternate, so steps of two compare neighbours of the same
        // channel.
        for (size_t i = 0; i < samples.size(); i += 2)
            widest = std::max(widest, std::abs(samples[i] - std::exchange(last, samples[i])));
    });
    source->Play();
    // Nine seconds stay within the first part, where the amplitude doesn't change. A gap or a
    // repeated piece between two decoded blocks would show as a jump far wider than the wave's
    // own.
    Run(9);
    EXPECT_GT(widest, 50);
    EXPECT_LT(widest, 150) << "its wave goes 100 steps in a sample where it is steepest";
}

TEST_F(MusicTest, GoesOnWhereItIsTold) {
    source->SetLooping(true);
    source->Play();
    source->SetTime(65);
    EXPECT_EQ(HearPart(), 6);
    // 65 and 10 seconds make 75, which is 5 in the second round of 70.
    Run(9.8);
    EXPECT_NEAR(source->Time(), 5, 0.01) << "from the start again";
    EXPECT_EQ(HearPart(), 0);

    source->Pause();
    source->SetTime(35);
    Run(1);
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_EQ(source->Time(), 35);
    source->Resume();
    EXPECT_EQ(HearPart(), 3);

    // Looping is switched off less than a second before the end. The source must still stop at 70
    // and not begin again: at 69.6 it plays, at 70.1 it doesn't.
    source->SetTime(69);
    Run(0.1);
    source->SetLooping(false);
    Run(0.5);
    EXPECT_TRUE(source->IsPlaying());
    Run(0.5);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioTest, APauseOfEverythingKeepsAllPlaces) {
    source->SetClip(BeepClip(1));
    source->Play();
    Run(0.5);
    Mixer::SetPaused(true);
    Run(2);
    // Unlike Pause() on a source, a pause of the whole mixer leaves IsPlaying() true; only the
    // time stands still.
    EXPECT_TRUE(source->IsPlaying());
    EXPECT_NEAR(source->Time(), 0.5, 1e-3);
    Mixer::SetPaused(false);
    Run(0.25);
    EXPECT_NEAR(source->Time(), 0.75, 1e-3);
}

TEST_F(AudioTest, SoundsThatNobodyHeardForLongAreLetGoAndComeBack) {
    auto first = BeepClip(60), playing = BeepClip(60); // a megabyte each
    source->SetClip(playing);
    source->Play();
    // Weak pointers, since a strong one held here would itself keep the samples in memory.
    std::weak_ptr<const Samples> sound = first->Content(), played = playing->Content();
    std::vector<Ref<AudioClip>> others;
    for (int i = 0; i < 10; i++) others.push_back(BeepClip(60));
    // Ten more megabytes push out the clip that was not in use, while the one that plays keeps its
    // samples. The length outlives them, and Play() brings the sound back.
    EXPECT_TRUE(sound.expired());
    EXPECT_FALSE(played.expired());
    EXPECT_EQ(first->Length(), 60);
    source->SetClip(first);
    source->Play();
    EXPECT_GT(Hear(), 0.05);
}

TEST_F(AudioTest, SoundsThatWereLetGoAreDecodedBesideTheFramesAgain) {
    auto clip = New<AudioClip>();
    int reads = 0;
    clip->DecodeWhenNeeded([&] {
        reads++;
        return std::make_shared<const std::string>(Beep(60));
    });
    std::weak_ptr<const Samples> sound = clip->Content();
    std::vector<Ref<AudioClip>> others;
    for (int i = 0; i < 10; i++) others.push_back(BeepClip(60));
    ASSERT_TRUE(sound.expired());
    clip->Prepare();
    // One read came before the samples were let go, the second belongs to Prepare(). It asks for
    // the bytes before it returns.
    EXPECT_EQ(reads, 2);
    EXPECT_TRUE(clip->Content());
    clip->Prepare();
    EXPECT_EQ(reads, 2) << "it is there";
}

TEST_F(AudioTest, PitchAndShortSoundsOverAClip) {
    source->SetPitch(2);
    source->SetClip(BeepClip(1));
    source->Play();
    Run(0.25);
    // At double pitch a quarter of a second covers half a second of the clip.
    EXPECT_NEAR(source->Time(), 0.5, 0.01);
    source->Resume();
    EXPECT_NEAR(source->Time(), 0.5, 0.01) << "only after a pause";
    source->PlayOnce(BeepClip(1));
    // The clip slows down at once: 0.3 seconds at half speed add 0.15 to the 0.5. The short sound
    // started at pitch 2 and keeps it, so it lasts half a second in all.
    source->SetPitch(0.5f);
    Run(0.3);
    EXPECT_NEAR(source->Time(), 0.65, 0.02);
    source->SetClip(nullptr);
    EXPECT_TRUE(source->IsPlaying()) << "the short one";
    Run(0.3);
    // After 0.6 seconds the short sound is over. At the new pitch it would have gone on.
    EXPECT_FALSE(source->IsPlaying()) << "it kept its pitch";
}

TEST_F(AudioTest, MouthsCanFollowAVoice) {
    auto voice = Object("Anna")->AddComponent<VoiceLevel>();
    EXPECT_EQ(voice->Loudness(), 0);
    // The source sits on a child and comes after the VoiceLevel, which has to find it there later.
    auto speaker = Object("Mouth", &voice->Host())->AddComponent<AudioSource>();
    speaker->SetClip(BeepClip(0.5));
    EXPECT_EQ(voice->Loudness(), 0);
    speaker->Play();
    Run(0.2);
    EXPECT_NEAR(voice->Loudness(), 0.61, 0.01);
    speaker->Pause();
    EXPECT_EQ(voice->Loudness(), 0);
    speaker->Resume();
    // With the 0.2 seconds from before the pause this passes the end of the clip, and a finished
    // voice counts as silent.
    Run(0.5);
    EXPECT_EQ(voice->Loudness(), 0);
}

}
