/*
 * Directs the scene around a dialogue: who is framed, who has to step back, and what the tags in
 * its lines make characters, player and camera do. HandleStart() frames a single partner,
 * Accompany() keeps them in the picture while they walk or are hidden, and HandleEnd() gives the
 * view back to the player. The field framed links the three, and picture says how far the present
 * view has got, from New through Turned to Settled. Tags are split into words and looked up in a
 * table; those that take time for the player hold the dialogue until they are done.
 */
#include "app/scenario/dialogue/DialogueListener.h"

#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/characters/NpcDialogFocus.h"
#include "app/scenario/dialogue/DialogCamera.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/timeline/TimelineDriver.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/log/Console.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/Physics.h"
#include "engine/solid/SolidStage.h"
#include "engine/time/Clock.h"
#include "flow/nodes/Location.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "gui/Fader.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterIcons.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/TalkSpace.h"
#include "ui/components/LoadingScreen.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/Player.h"
#include "world/player/PlayerGaze.h"

namespace merivo {

static bool IsPlayer(const std::string& name) { return ToLower(name) == "player"; }

void DialogueListener::Describe(TypeBuilder<DialogueListener>& type) { type.Refers(&DialogueListener::framed); }

void DialogueListener::OnAwake() {
    EventBus::Subscribe(Bind<&DialogueListener::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&DialogueListener::HandleEnd>(this));
    EventBus::Subscribe(Bind<&DialogueListener::HandleTag>(this));
}

// Cuts at colons and commas after removing all white space, also within names: "WalkTo: Boss,
// Shelf 2" becomes walkto, Boss, Shelf2. Only the command is put in lower case. There is at least
// one part, even for an empty tag, so front() can be used.
std::vector<std::string> DialogueListener::SplitTag(std::string_view dialogueTag) {
    std::vector<std::string> parts{""};
    for (char each : RemoveWhiteSpace(dialogueTag)) {
        if (each == ':' || each == ',') parts.emplace_back();
        else parts.back() += each;
    }
    parts.front() = ToLower(parts.front());
    return parts;
}

// Icons go and bystanders step back for any dialogue. The close view is only for a single partner,
// and only while the player's own camera shows; a view that something else has chosen stays.
void DialogueListener::HandleStart(const DialogEvent::Start& message) {
    auto& participants = message.GetDialogContext()->Participants();
    for (auto& participant : participants)
        if (auto character = As<Character>(participant); character && character->Icons())
            character->Icons()->ShowIcon(std::string(CharacterIcons::WantInteraction), false);
    auto shown = VirtualCameraManager::GetCurrentActiveVirtualCamera();
    KeepOthersAway(*message.GetDialogContext());
    if (participants.size() != 1 || !shown || shown->Name() != CameraManager::PlayerCamera) return;
    auto character = As<Character>(participants.front());
    // A voice alone has no face, and a stage has a camera of its own.
    if (!character || character->Virtual() || SolidStage::Of(character->Host())) return;
    framed = character;
    // The order matters: ClearPicture() measures from where the camera stands, so the rig has to
    // be placed before it.
    DialogCamera::AimCamera(character->Head());
    DialogCamera::PlaceCameraInFrontOfTransform(&character->Host());
    const bool hasMovedOthers = DialogCamera::ClearPicture(*framed);
    DialogCamera::EnableCamera();
    if (hasMovedOthers) DialogCamera::Cut(); // on the way, one would see them jump
}

// Adds up frame time, so it has to run once a frame. It first follows a partner who walks or
// stands elsewhere; only when the rig is with them does the picture advance from New to Turned
// and, after a swing, to Settled.
void DialogueListener::Accompany() {
    auto feet = framed ? framed->GetComponent<NPCNavigator>() : nullptr;
    auto shown = VirtualCameraManager::GetCurrentActiveVirtualCamera();
    // Any other camera has its own idea of the scene, and is left alone.
    if (!feet || !shown || shown->Name() != DialogCamera::CameraName) return;
    const Vector3 place = framed->Host().Position();
    if (!feet->Stands()) {
        auto legs = framed->GetComponent<NavAgent>();
        const Vector3 goal = legs ? legs->Destination() : place;
        // Near the goal they will soon stand, and the branch below can deal with the rest. A rig
        // within 0.1 of the goal is already waiting there and needn't be moved again.
        if (Distance(place, goal) < 1 || DialogCamera::DistanceTo(goal) < 0.1f) return;
        DialogCamera::AimCamera({}); // where they went, nothing flies past
        // Tried again in the next frame, as they may come into view further along. Until then the
        // camera aims at nobody; BeginPicture() gives it the face again.
        if (!DialogCamera::Await(framed, goal)) return;
        BeginPicture(*shown);
    } else if (DialogCamera::DistanceTo(place) >= 1) {
        // They stand 1 or more away from the rig, for instance after a teleport, so the rig is
        // brought to them.
        DialogCamera::PlaceCameraInFrontOfTransform(&framed->Host());
        BeginPicture(*shown);
    } else if (picture == Picture::New) {
        // Set at once, so that turning to the player and making room happen only once for each
        // picture.
        picture = Picture::Turned;
        feet->LookBackAtPlayer();
        if (auto talk = framed->GetDialogContext()) KeepOthersAway(*talk); // a tag can show anybody
    } else if (picture == Picture::Turned) {
        constexpr float Patience = 1;
        // Counts only an unbroken time. Blocked for 0.6 seconds, free for one frame and blocked
        // again starts from zero, so somebody who just walks past doesn't make the camera swing.
        blockedSeconds = DialogCamera::IsBlocked(framed) ? blockedSeconds + Clock::DeltaTime() : 0;
        if (blockedSeconds < Patience) return;
        DialogCamera::SwingRound(framed);
        picture = Picture::Settled; // who reads the answers wants to see the same person in the same place
    }
}

// For a rig that has been moved while its camera was already shown. The picture is New again, so
// Accompany() turns the partner to the player and makes room once more.
void DialogueListener::BeginPicture(VirtualCamera& shown) {
    ShowFace();
    // The view would glide to where a camera was put that is shown already.
    shown.SetEnabled(false);
    shown.SetEnabled(true);
    picture = Picture::New;
}

// Needs framed, and a rig that already stands in its place, since the others are kept out of what
// is seen from there.
void DialogueListener::ShowFace() {
    DialogCamera::AimCamera(framed->Head());
    DialogCamera::ClearPicture(*framed);
}

// Draws a box on the ground around the talkers and the camera, and opens a round space over it for
// everybody but the talkers.
void DialogueListener::KeepOthersAway(const DialogContext& context) {
    auto view = VirtualCameraManager::GetCurrentActiveVirtualCamera();
    std::vector<Ref<SceneObject>> talkers;
    Rect area;
    auto include = [&](Vector3 place) {
        const Vector2 point{place.x, place.z};
        // The first point makes the box. Growing an empty one would pull the origin of the world
        // into it.
        area = talkers.empty() ? Rect::Between(point, point)
                               : Rect::Between({std::min(area.x, point.x), std::min(area.y, point.y)},
                                               {std::max(area.Max().x, point.x), std::max(area.Max().y, point.y)});
    };
    for (auto& participant : context.Participants()) {
        auto character = As<Character>(participant);
        if (!character || character->Virtual()) continue;
        // Before the talker is added to the list, because include() knows the first point by the
        // list being empty.
        include(character->Host().Position());
        talkers.push_back(&character->Host());
    }
    if (talkers.empty() || !view) return;
    // With the camera in the box, the space also covers the line between it and the talkers.
    include(view->Host().Position());
    constexpr float Room = 0.7f, Largest = 2.2f;
    const Vector2 middle = area.Center();
    // Half the diagonal and some room, up to a limit. A box of 1.2 by 1.6 gives 1 + 0.7 = 1.7; one
    // of 3 by 4 would give 3.2 and is cut to 2.2. The second coordinate of the middle is z in the
    // world.
    TalkSpace::Open({middle.x, 0, middle.y}, std::min(area.Size().Length() / 2 + Room, Largest), std::move(talkers));
}

/// The learner looks on at whom they have talked with, wherever that was; but who was sent away from them looks at what
/// is there.
static void LookAfter(const Character& partner, bool wasSent) {
    auto& player = Player::Instance();
    auto eyes = player ? player->Host().FindBelow<PlayerGaze>() : nullptr;
    if (!eyes || !partner.Head()) return;
    const Vector3 place = eyes->Host().Position(), face = partner.Head()->Position();
    constexpr float Together = 3;
    const bool isFar = Distance(place, face) > Together;
    // More than 3 away after a walk or teleport: turning back to the partner would undo what the
    // tag was for.
    if (wasSent && isFar) return eyes->Rest();
    // From an aisle, the shelf right before them would fill the picture below a face that looks over it.
    const Vector3 ahead = place + (face - place).Normalized() - Vector3{0, 0.4f, 0};
    // The test point lies one step towards the face and 0.4 lower. With eyes and face both at 1.6,
    // it is at 1.2, where a shelf would be in the way though the face itself can be seen over it.
    const bool isBeforeShelf = isFar && !Physics::CanSee(place, ahead, partner.Host());
    if (isBeforeShelf || !Physics::CanSee(place, face, partner.Host())) return eyes->TakeBestView();
    PlayerExtensions::Face(player, face);
    eyes->Rest();
}

// Reading sendsLearner and framed also clears them, so the next dialogue starts without either and
// Accompany() has nobody to follow. The player is turned before the camera switches back to their
// eyes.
void DialogueListener::HandleEnd() {
    TalkSpace::Close();
    TimelineDriver::GiveViewBack(); // or the player's camera would still lie below it
    const bool wasSent = std::exchange(sendsLearner, false);
    if (auto partner = std::exchange(framed, {})) LookAfter(*partner, wasSent);
    picture = Picture::New;
    DialogCamera::DisableCamera();
}

// Who isn't found, or has no clothes to change, is passed over without a warning.
static void Dress(const std::string& who, void (NpcClothingEnabler::*change)()) {
    auto character = Character::Tracker::TryGet(who);
    if (auto clothes = character ? character->GetComponent<NpcClothingEnabler>() : nullptr) (*clothes.*change)();
}

// Looks the first word up among the commands and runs it if there are enough words. "lookat:boss"
// has 2 of the 3 it needs and only warns; words beyond that number are ignored.
void DialogueListener::HandleTag(const DialogTagEvent::CustomTag& message) {
    struct Command {
        std::string_view name;
        size_t words; ///< with the name
        void (*handle)(DialogueListener& self, const Ref<DialogContext>& talk, const std::vector<std::string>& words);
    };
    static constexpr Command commands[] = {
        {"walkto", 3, [](auto& self, auto& talk, auto& words) { self.Walk(talk, words[1], words[2]); }},
        {"teleport", 3, [](auto& self, auto& talk, auto& words) { self.Teleport(talk, words[1], words[2]); }},
        {"lookat", 3, [](auto& self, auto&, auto& words) { self.LookAt(words[1], words[2]); }},
        {"stoplookat", 2, [](auto& self, auto&, auto& words) { self.StopLookAt(words[1]); }},
        {"fadeout", 1, [](auto& self, auto& talk, auto&) { self.HoldFor(talk, Fader::FadeOut()); }},
        {"fadein", 1, [](auto& self, auto& talk, auto&) { self.HoldFor(talk, Fader::FadeIn()); }},
        {"despawn", 2, [](auto& self, auto& talk, auto& words) { self.DeSpawn(talk, words[1]); }},
        {"setcamera", 2, [](auto& self, auto&, auto& words) { self.SetCamera(words[1]); }},
        {"enableclothing", 2, [](auto&, auto&, auto& words) { Dress(words[1], &NpcClothingEnabler::Show); }},
        {"disableclothing", 2, [](auto&, auto&, auto& words) { Dress(words[1], &NpcClothingEnabler::Hide); }},
    };
    const auto words = SplitTag(message.Tag());
    // Finds the names because SplitTag() has put the first word in lower case, so they have to be
    // in lower case in the table too.
    auto command = std::ranges::find(commands, words.front(), &Command::name);
    // Not a command for this listener, which is no mistake, so nothing is logged.
    if (command == std::end(commands)) return;
    if (words.size() >= command->words) return command->handle(*this, message.GetDialogContext(), words);
    Console::Warning("The tag '" + message.Tag() + "' needs more arguments.", this);
}

void DialogueListener::StopLookAt(const std::string& who) {
    if (auto npc = CharacterManager::TryGetLoadedNpc(who)) npc->NpcNavigator()->StopLookAt();
}

// The dialogue is held only if somebody was really there to leave.
void DialogueListener::DeSpawn(const Ref<DialogContext>& context, const std::string& who) {
    auto npc = CharacterManager::TryGetLoadedNpc(who);
    if (!npc) return;
    npc->DeSpawn();
    RevealScene(context);
}

static void GoOn(const Ref<DialogContext>& context) {
    if (context->IsPaused()) DialogManager::Instance()->ResumeDialog(context);
}

// Keeps the dialogue waiting for 2 seconds and until the loading screen is hidden, so that no line
// is spoken to a scene that can't be seen yet.
void DialogueListener::RevealScene(const Ref<DialogContext>& context) {
    context->Hold();
    Execute::Promise::Wait(2).Then(this, [] { return LoadingScreen::Hide(); }).Then(this, [context] {
        DialogManager::Instance()->ResumeDialog(context); // also before its pause has begun
    });
}

// Lets the dialogue go on only when both its pause has come and the action is over. If another
// dialogue is running by now, the action still goes on but holds nothing.
void DialogueListener::HoldFor(const Ref<DialogContext>& context, const Promise<>& action) {
    auto manager = DialogManager::Instance();
    if (manager->Controller()->GetDialogContext() != context) return;
    context->Hold();
    // Resolved on success and on failure alike, so a failed action can't leave the dialogue
    // waiting. Only the pause itself can make the pair fail.
    Promise<> isOver;
    action.Finally([isOver] { isOver.Resolve(); }); // where it fails, the log says so, and the dialogue goes on
    // The line may last longer than the action, or the other way round.
    Promises::All({manager->PauseDialog(), isOver})
        .Then(this, [context] { GoOn(context); })
        .Catch([](const std::exception_ptr&) {}); // the dialogue has ended meanwhile
}

// Null when there is no such place; Walk() and Teleport() then do nothing at all, and the dialogue
// isn't held.
Ref<SceneObject> DialogueListener::FindPlace(const std::string& name) {
    auto place = Location::PlaceOf(Location::Resolve(name));
    if (!place && Allow(DebugFilter(), DebugLevel::Warning))
        Console::Warning(Log::Class(GetType(), "Could not find scene point '" + name + "'"), this);
    return place;
}

static void HoldVoice(const Ref<DialogContext>& context, bool isHeld) {
    auto participant = context->CurrentParticipant();
    auto speaker = participant ? participant->GetSceneObject() : nullptr;
    auto voice = speaker ? speaker->GetComponent<AudioSource>() : nullptr;
    if (voice && isHeld) voice->Pause();
    else if (voice) voice->Resume();
}

// A character sets off while the talk goes on. For the player the dialogue is held and the
// speaker's voice paused until they have arrived.
void DialogueListener::Walk(const Ref<DialogContext>& context, const std::string& who,
                            const std::string& locationName) {
    auto place = FindPlace(locationName);
    if (!place) return;
    if (!IsPlayer(who)) {
        auto npc = CharacterManager::TryGetLoadedNpc(who);
        if (!npc) return;
        if (auto animator = npc->Host().FindBelow<Animator>()) animator->SetTrigger("Idle");
        return npc->NpcNavigator()->MoveTo(place, true, true);
    }
    if (!Player::Exists()) return;
    // Tells LookAfter() at the end that the player is elsewhere on purpose.
    sendsLearner = true;
    HoldVoice(context, true);
    // Where no way leads to the place, the player is put there instead, so the dialogue goes on
    // where its next lines expect them.
    auto walk = PlayerExtensions::WalkTo(Player::Instance(), place, true, 0).Catch<NoWayException>(this, [place] {
        PlayerExtensions::Teleport(Player::Instance(), *place);
    });
    HoldFor(context, walk);
    // Hung on the walk itself, not on the pause, so the voice comes back however the walk ends.
    walk.Finally(this, [context] { HoldVoice(context, false); }).MarkHandled();
}

// Only a jump of the player changes the whole view, so only that goes through RevealScene(); a
// character is moved while the dialogue runs on.
void DialogueListener::Teleport(const Ref<DialogContext>& context, const std::string& who,
                                const std::string& locationName) {
    auto place = FindPlace(locationName);
    if (!place) return;
    if (!IsPlayer(who)) {
        if (auto npc = CharacterManager::TryGetLoadedNpc(who)) npc->NpcNavigator()->Teleport(place);
        return;
    }
    if (!Player::Exists()) return;
    sendsLearner = true;
    PlayerExtensions::Teleport(Player::Instance(), *place);
    RevealScene(context);
}

// The player can only be turned to a loaded character who has a head, while a character can look
// at the player too. Other pairs do nothing.
void DialogueListener::LookAt(const std::string& who, const std::string& target) {
    auto other = CharacterManager::TryGetLoadedNpc(target);
    auto head = other ? other->GetCharacter()->Head() : nullptr;
    if (IsPlayer(who)) {
        if (head && Player::Exists()) PlayerExtensions::TurnTowards(Player::Instance(), head, 1);
        return;
    }
    auto npc = CharacterManager::TryGetLoadedNpc(who);
    if (npc && IsPlayer(target)) npc->NpcNavigator()->LookAtPlayer(true);
    else if (npc && head) npc->NpcNavigator()->LookAt(head, true);
}

// Takes the player's view, the close view of a loaded character or, for any other name, the camera
// that is called so.
void DialogueListener::SetCamera(const std::string& name) {
    if (IsPlayer(name)) {
        CameraManager::SwitchCamera(CameraManager::PlayerCamera);
    } else if (auto npc = CharacterManager::TryGetLoadedNpc(name)) {
        // Changes whom Accompany() follows, and whom the player looks at when the dialogue ends.
        framed = npc->GetCharacter();
        // Settled keeps Accompany() from turning them to the player or swinging round them, yet it
        // still follows if they walk.
        picture = Picture::Settled; // they go on with what they do
        DialogCamera::PlaceCameraInFrontOfTransform(&npc->Host());
        ShowFace();
        DialogCamera::DisableCamera(); // so that the view cuts to its new place
        DialogCamera::EnableCamera();
    } else CameraManager::SwitchCamera(name);
}

}
