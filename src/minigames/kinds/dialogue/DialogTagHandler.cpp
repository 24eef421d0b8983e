/*
 * Turns the tags that come with the lines of a dialogue into changes of the stage: background,
 * light, people and ambient sound. Messages from the event bus are first checked for belonging to
 * this stage. A start then resets the lights and gathers the people, a tag goes by its keyword to
 * one handler, and an end forgets the people and stops the sound. Light, hide and spawn run a
 * moment late, while backgrounds and sounds wait for what they load. Two counters tell those loads
 * whether a newer request or the end has overtaken them.
 */
#include "minigames/kinds/dialogue/DialogTagHandler.h"

#include "dialogue/DialogContext.h"
#include "engine/audio/AudioSource.h"
#include "engine/records/Scalars.h"
#include "engine/solid/Light.h"
#include "engine/solid/MeshRenderer.h"
#include "engine/solid/SolidStage.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "gui/Fader.h"
#include "minigames/kinds/dialogue/DynamicDialogBackground.h"
#include "npc/characters/Character.h"
#include "services/content/VersionedResources.h"
#include "world/player/Player.h"

namespace merivo::portrait {

namespace {

// Places are those of the stage, turns are in degrees.

struct SpawnPosition {
    CharacterSpawnPosition name;
    Vector3 place, turn;
};

// The two lights are turned together, so that a row holds the Euler angles of both.
struct LightRotation {
    LightRotationSetup name;
    Vector3 primary, secondary;
};

// The first two go to the lights, the third to the stage as a whole.
struct LightColor {
    LightColorSetup name;
    Color primary, secondary, ambient;
};

/// By its name or its number; none for anything else.
template <class T, size_t count>
const T* Choose(const T (&all)[count], const std::string& text) {
    // The enum is taken from the type of the row, so one template serves all three tables.
    decltype(T::name) name{};
    // Null for a word that is no value of this enum lets UseLights try the same word on two
    // tables.
    if (!ReadScalar(text, TypeOf<decltype(T::name)>(), &name)) return nullptr;
    return std::ranges::find(all, name, &T::name);
}

// Both "posleft" and "1" lead to the row with the place (0.43, 0, -0.9) and a turn of -65 about
// the second axis.
const SpawnPosition* FindSpawnPosition(const std::string& text) {
    using enum CharacterSpawnPosition;
    // Static, because the caller gets a pointer into the table that has to outlive this call.
    static constexpr SpawnPosition all[] = {
        {posclose, {0, 0, -0.088f}, {}},
        {posleft, {0.43f, 0, -0.9f}, {0, -65, 0}},
        {posmiddle, {0, 0, -1.6f}, {}},
        {posright, {-0.45f, 0, -0.8f}, {0, 65, 0}},
        {posovershoulder, {-0.124f, 0.004f, 0.166f}, {0, 136, 0}},
        {postiltright, {-0.115f, 0, -0.226f}, {0, 24.495f, 0}},
        {postiltleft, {0.115f, 0, -0.184f}, {0, -36, 0}},
        {posphone, {0, 1.564f, 0.449f}, {-120.523f, -28.216f, -12.017f}},
        {posground, {0, 0.39f, -1.284f}, {}},
        {poscloseright, {-0.183f, 0, -0.065f}, {0, 73, 0}},
        {poscloseleft, {0.155f, -1.19f, -0.47f}, {0, 61, 0}},
        {posbackgroundleft, {0.209f, -0.068f, -1.196f}, {0, -32, 0}},
    };
    return Choose(all, text);
}

const LightRotation* FindLightRotation(const std::string& text) {
    using enum LightRotationSetup;
    static constexpr LightRotation all[] = {
        {standard, {29.63f, 18.02f, -87.26f}, {11.23f, -128.46f, -65.66f}},
        {topright, {31.63f, 6.95f, -95.26f}, {40.7f, -155.3f, 73.73f}},
        {sideright, {31.63f, 6.95f, -95.26f}, {15.32f, -147.54f, 73.73f}},
        {topleft, {31.63f, 16.88f, -95.26f}, {54.3f, 143.6f, 71.73f}},
        {sideleft, {31.63f, 16.88f, -95.26f}, {11.6f, -206.54f, 71.73f}},
        {under, {52.7f, -68.28f, 137.95f}, {-168.65f, -41.5f, -58.2f}},
        {backlit, {178.4f, -314.85f, 320.25f}, {-168.65f, -41.5f, -58.2f}},
        {backlitrightcheek, {58.2f, -69.12f, 18.3f}, {-168.65f, -41.5f, -58.2f}},
        {backlitleft, {0.02f, -106.1f, 36.15f}, {-195.409f, -31.03f, -68.5f}},
        {backlitright, {15.4f, -222.5f, 118}, {-191.74f, -76.35f, -67.93f}},
    };
    return Choose(all, text);
}

const LightColor* FindLightColor(const std::string& text) {
    using enum LightColorSetup;
    static constexpr LightColor all[] = {
        {normal, {1, 0.95f, 0.89f, 1}, {0.86f, 0.89f, 0.93f, 1}, {0.5f, 0.5f, 0.5f, 1}},
        {warm, {1, 0.91f, 0.77f, 1}, {0.93f, 0.87f, 0.69f, 1}, {0.68f, 0.6f, 0.58f, 1}},
        {cold, {0.83f, 0.99f, 1, 1}, {0.65f, 0.69f, 0.93f, 1}, {0.46f, 0.53f, 0.63f, 1}},
        {white, {1, 1, 1, 1}, {1, 1, 1, 1}, {0.68f, 0.68f, 0.68f, 1}},
        {movie, {1, 0.89f, 0.73f, 1}, {0.93f, 0.88f, 0.72f, 1}, {0.52f, 0.53f, 0.64f, 1}},
        {nature, {1, 0.98f, 0.9f, 1}, {0.91f, 0.93f, 0.73f, 1}, {0.45f, 0.52f, 0.45f, 1}},
    };
    return Choose(all, text);
}

// Light, hide and spawn wait this long. A background does not, since the voice has to be paused at
// once.
constexpr double SoonAfterTheLineBegan = 0.25;

// Keeps empty parts and gives at least one: "light:warm" becomes "light" and "warm", "bg:" becomes
// "bg" and "", and an empty text becomes one empty part. Callers therefore check both the count
// and the content of a part.
std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts{""};
    for (char each : text) {
        if (each == separator) parts.emplace_back();
        else parts.back() += each;
    }
    return parts;
}

// Accepts a missing voice, so the steps of a background change can call it without checking.
void PauseVoice(const Ref<AudioSource>& voice) {
    if (voice && voice->IsPlaying()) voice->Pause();
}

}

void DialogTagHandler::Describe(TypeBuilder<DialogTagHandler>& type) {
    type.Field("primaryLight", &DialogTagHandler::primaryLight)
        .Field("secondaryLight", &DialogTagHandler::secondaryLight)
        .Field("wallMesh", &DialogTagHandler::wallMesh)
        .Field("ambientSoundSource", &DialogTagHandler::ambientSoundSource)
        .Refers(&DialogTagHandler::npcs);
}

void DialogTagHandler::Created() {
    if (!ambientSoundSource) Console::Log("AudioSource not connected to DialogTagHandler in DialogScene");
    // Without an ambient source the rest still works, as the methods that use it check for it.
    EventBus::Subscribe(Bind<&DialogTagHandler::HandleStart>(this));
    EventBus::Subscribe(Bind<&DialogTagHandler::HandleEnd>(this));
    EventBus::Subscribe(Bind<&DialogTagHandler::HandleTag>(this));
}

/// The tags of other dialogues mean the people and the light of another place.
bool DialogTagHandler::IsOnThisStage(const DialogEvent& message) const {
    // One participant on the same stage is enough. A message without a context belongs to no
    // stage, and participants that are missing or have no object are passed over.
    auto& context = message.GetDialogContext();
    return context && std::ranges::any_of(context->Participants(), [this](auto& participant) {
               auto object = participant ? participant->GetSceneObject() : nullptr;
               return object && SolidStage::Of(*object) == SolidStage::Of(Host());
           });
}

void DialogTagHandler::HandleStart(const DialogEvent::Start& message) {
    if (!IsOnThisStage(message)) return;
    // The dialogue before may have left other angles and colours behind, as its end doesn't touch
    // the lights.
    SetStandardLights();
    npcs.clear();
    std::vector<std::string> names;
    for (auto& participant : message.GetDialogContext()->Participants()) {
        if (auto character = As<Character>(participant)) npcs.push_back(character);
        if (participant) names.push_back(participant->Archetype());
    }
    Console::Log("participant npcs: " + Join(" ", names));
    // The current one may be in the list already. FindNpc takes the first match, so a second entry
    // changes nothing.
    if (auto current = As<Character>(message.GetDialogContext()->CurrentParticipant())) npcs.push_back(current);
    else Console::Log("Can't find CurrentNpc");
}

void DialogTagHandler::HandleEnd(const DialogEvent::End& message) {
    if (!IsOnThisStage(message)) return;
    npcs.clear();
    // Counting up makes a picture or clip that is still loading stale, so that it can't appear
    // after the end. The cover of a background change is lifted all the same.
    lastBackground++;
    lastSound++;
    if (ambientSoundSource && ambientSoundSource->IsPlaying()) ambientSoundSource->Stop();
}

void DialogTagHandler::HandleTag(const DialogTagEvent& message) {
    if (!IsOnThisStage(message)) return;
    // The handlers compare in lower case, so names, positions and actions in a tag may be written
    // either way.
    const std::string tag = ToLower(message.Tag());
    // A keyword counts wherever it stands in the tag, and the first branch that matches takes it.
    // The order of the branches therefore matters when one is added.
    auto has = [&](std::string_view keyword) { return tag.find(keyword) != std::string::npos; };
    // The people are looked up when the change runs, not when the tag arrives: if the dialogue has
    // ended by then, the list is empty and nobody is hidden or moved.
    auto soon = [&](auto change) { Execute::Delayed(SoonAfterTheLineBegan, Bind(this, change)); };
    if (has("bg")) {
        auto participant = message.GetDialogContext()->CurrentParticipant();
        auto speaker = participant ? participant->GetSceneObject() : nullptr;
        // The line of a player node is spoken by the player's own object, not by the current
        // participant.
        if (message.GetDialogNode()->isPlayer) speaker = Player::Exists() ? &Player::Instance()->Host() : nullptr;
        auto voice = speaker ? speaker->GetComponent<AudioSource>() : nullptr;
        if (!voice) Console::Warning("DialogTagHandler: ", this);
        // From here on ChangeDialogBackground owes the voice a Resume, also when it can't read the
        // tag.
        PauseVoice(voice);
        ChangeDialogBackground(tag, voice, wallMesh);
    } else if (has("light")) soon([this, tag] { ChangeCharacterLight(tag, primaryLight, secondaryLight); });
    else if (has("hide")) soon([this, tag] { HideCharacter(tag, npcs); });
    else if (has("lipsync")) Console::Error("Changing the lip-sync from a tag is disabled", this);
    else if (has("spawn")) soon([this, tag] { SpawnCharacter(tag, npcs); });
    else if (has("ambientsound")) AmbientSoundPlayer(tag, ambientSoundSource);
}

void DialogTagHandler::ChangeDialogBackground(const std::string& tag, const Ref<AudioSource>& voice,
                                              const Ref<MeshRenderer>& wall) {
    const auto parts = Split(tag, ':');
    if (parts.size() < 2 || IsNullOrWhiteSpace(parts[1])) {
        Console::Warning("Unable to parse background image from tag: " + tag, this);
        if (voice) voice->Resume(); // the line goes on
        return;
    }
    Console::Log("Setting " + parts[1] + " as background image");
    // Only the newest request may show its picture. If requests 1 and 2 overlap and the picture of
    // 1 arrives last, the counter stands at 2 and that picture is dropped. A tag that can't be
    // read never gets here and leaves a running request valid.
    auto show = [this, wall, number = ++lastBackground](const Ref<Texture>& texture) {
        if (number == lastBackground) DynamicDialogBackground::Show(texture, *wall);
    };
    auto goOn = [](const std::exception_ptr&) {}; // whatever was in the way of the cover
    // The order hides the change: cover the screen, wait, fetch and show the picture, wait again,
    // then uncover. A cover that fails is ignored, so the picture still changes.
    Fader::FadeOut(0.1f)
        .Catch(goOn)
        .Then(this,
              [voice] {
                  PauseVoice(voice); // it may have begun meanwhile
                  return Execute::Promise::Wait(0.15);
              })
        .Then(this,
              [voice, picture = parts[1]] {
                  // Paused again before each step that takes time, because the voice can start
                  // during any of the waits.
                  PauseVoice(voice);
                  return VersionedTexture::Get(picture);
              })
        .Then(this, show)
        .Then(
            this, [] {}, [](const std::exception_ptr& missing) { Console::Exception(missing); })
        .Then(this,
              [voice] {
                  // Reached with or without a picture, as the handler before it logs a failure and
                  // lets the chain go on.
                  PauseVoice(voice);
                  return Execute::Promise::Wait(0.5);
              })
        .Finally([voice] {
            // Runs however the chain ended; otherwise the screen could stay covered and the line
            // silent.
            Fader::FadeIn(0.5f).MarkHandled();
            if (voice) voice->Resume();
        })
        .Catch(goOn);
}

void DialogTagHandler::ChangeCharacterLight(const std::string& tag, const Ref<Light>& primary,
                                            const Ref<Light>& secondary) {
    const auto parts = Split(tag, ':');
    if (parts.size() < 2 || IsNullOrWhiteSpace(parts[1]))
        return Console::Warning("Unable to parse light tag: " + tag + ", will do nothing", this);
    UseLights(parts[1], primary, secondary);
}

void DialogTagHandler::UseLights(const std::string& name, const Ref<Light>& primary, const Ref<Light>& secondary) {
    // The name is tried on both tables, and what isn't found stays as it was. "warm" changes
    // colours alone and "topright" angles alone, while "1" is the number of both and sets the two
    // together.
    if (auto* rotation = FindLightRotation(name)) {
        primary->Host().SetLocalEulerAngles(rotation->primary);
        secondary->Host().SetLocalEulerAngles(rotation->secondary);
    }
    if (auto* color = FindLightColor(name)) {
        primary->SetColor(color->primary);
        secondary->SetColor(color->secondary);
        SetAmbientColor(color->ambient);
    }
}

void DialogTagHandler::SetStandardLights() {
    // "standard" is a set-up of angles and "normal" one of colours, so it takes both names for a
    // full reset.
    for (auto* name : {"standard", "normal"}) UseLights(name, primaryLight, secondaryLight);
}

void DialogTagHandler::SetAmbientColor(Color value) {
    // The stage's own ambient colour comes first, which leaves the light outside it alone.
    if (auto stage = SolidStage::Of(Host())) stage->SetAmbientColor(value);
    else Light::SetAmbientColor(value);
}

static Ref<Character> FindNpc(const std::string& name, const std::vector<Ref<Character>>& npcs) {
    // Only the archetype is lowered here, so the name has to come in lower case already.
    for (auto& npc : npcs)
        if (npc && ToLower(npc->Archetype()) == name) return npc;
    return {};
}

void DialogTagHandler::HideCharacter(const std::string& tag, const std::vector<Ref<Character>>& characters) {
    const auto parts = Split(tag, ':');
    // Part 0 is the keyword. Several can be hidden by one tag, as in "hide:mia:walter", and an
    // unknown name doesn't stop the others. The hidden stay in the list, so a later spawn can find
    // them.
    for (size_t i = 1; i < parts.size(); i++) {
        Console::Log("Hiding character: " + parts[i]);
        if (auto npc = FindNpc(parts[i], characters)) npc->Host().SetActive(false);
        else Console::Warning("Unable to find target npc for hide: " + parts[i], this);
    }
}

void DialogTagHandler::SpawnCharacter(const std::string& tag, const std::vector<Ref<Character>>& characters) {
    const auto parts = Split(tag, ':');
    for (size_t i = 1; i < parts.size(); i++) {
        // "mia_posleft" gives the name "mia" and the position "posleft". Since the underscore
        // separates them, a name can't contain one, and words after the second are ignored.
        const auto words = Split(parts[i], '_');
        if (words.size() < 2 || IsNullOrWhiteSpace(words[0]) || IsNullOrWhiteSpace(words[1]))
            return Console::Warning("Unable to parse entire spawn character tag: " + tag, this);
        Console::Log("Spawning character: " + words[0] + " in position: " + words[1]);
        auto npc = FindNpc(words[0], characters);
        // An unknown name skips this part only, while a malformed one above ends the whole tag and
        // leaves those already placed where they are.
        if (!npc) {
            Console::Warning("Unable to find target npc for spawn: " + words[0], this);
            continue;
        }
        // Shown before the position is looked up: with an unknown position the character still
        // appears, at the place it had.
        npc->Host().SetActive(true);
        if (auto* position = FindSpawnPosition(words[1])) {
            npc->Host().SetLocalPosition(position->place);
            npc->Host().SetLocalEulerAngles(position->turn);
        } else Console::Warning("Unable to parse spawn position: " + words[1], this);
    }
}

void DialogTagHandler::AmbientSoundPlayer(const std::string& tag, const Ref<AudioSource>& audioSource) {
    if (!audioSource) return;
    const auto parts = Split(tag, ':');
    // The word may take the place of the clip or of the action: "ambientsound:stop" or
    // "ambientsound:rain:stop".
    auto isStop = [&](size_t i) { return i < parts.size() && parts[i] == "stop"; };
    if (isStop(1) || isStop(2)) {
        // Also discards a clip that is still loading, which stopping the source alone would not
        // do.
        lastSound++;
        if (audioSource->IsPlaying()) return audioSource->Stop();
    }
    if (parts.size() < 3 || IsNullOrWhiteSpace(parts[1]) || IsNullOrWhiteSpace(parts[2]))
        return Console::Warning("$Unable to parse the whole ambience tag: " + tag, this);
    // The source and the action are copied, as the clip may arrive long after the tag. A number
    // that is no longer the newest means that another sound, a stop or the end came in between.
    auto play = [this, audioSource, action = parts[2], number = ++lastSound](const Ref<AudioClip>& clip) {
        if (number != lastSound) return;
        audioSource->SetClip(clip);
        if (action != "play" && action != "loop")
            return Console::Log("Unable to parse ambient sound tag action: " + action);
        if (action == "loop") audioSource->SetLooping(true);
        audioSource->Play();
    };
    // When the clip can't be had, whatever plays now goes on.
    VersionedAudioClip::Get(parts[1]).Then(this, play, [this, sound = parts[1]](const std::exception_ptr&) {
        Console::Warning("Unable to find clip: " + sound, this);
    });
}

}
