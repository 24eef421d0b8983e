#include "app/scenario/dialogue/DialogueListener.h"

#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/characters/NpcDialogFocus.h"
#include "app/scenario/dialogue/DialogCamera.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/log/Console.h"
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
#include "world/cameras/VirtualCameraManager.h"
#include "world/player/Player.h"
#include "world/scenes/LoadingScreen.h"

namespace merivo {

static constexpr double LongestWalk = 10;

static bool IsPlayer(const std::string& name) { return ToLower(name) == "player"; }

void DialogueListener::Describe(TypeBuilder<DialogueListener>& type) { type.Refers(&DialogueListener::framed); }

void DialogueListener::OnAwake() {
    EventBus::Subscribe(Bind<&DialogueListener::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&DialogueListener::HandleEnd>(this));
    EventBus::Subscribe(Bind<&DialogueListener::HandleTag>(this));
}

std::vector<std::string> DialogueListener::SplitTag(std::string_view dialogueTag) {
    std::vector<std::string> parts{""};
    for (char each : RemoveWhiteSpace(dialogueTag)) {
        if (each == ':' || each == ',') parts.emplace_back();
        else parts.back() += each;
    }
    parts.front() = ToLower(parts.front());
    return parts;
}

static void ShowFace(const Character& character) {
    DialogCamera::AimCamera(character.Head());
    DialogCamera::PlaceCameraInFrontOfTransform(&character.Host());
    DialogCamera::DisableCamera(); // so that the view cuts to its new place
    DialogCamera::EnableCamera();
}

void DialogueListener::HandleStart(const DialogEvent::Start& message) {
    auto& participants = message.GetDialogContext()->Participants();
    for (auto& participant : participants)
        if (auto character = As<Character>(participant); character && character->Icons())
            character->Icons()->ShowIcon(std::string(CharacterIcons::WantInteraction), false);
    auto shown = VirtualCameraManager::GetCurrentActiveVirtualCamera();
    if (participants.size() != 1 || !shown || shown->Name() != CameraManager::PlayerCamera) return;
    auto character = As<Character>(participants.front());
    // A voice alone has no face, and a stage has a camera of its own.
    if (!character || character->IsVirtual() || SolidStage::Of(character->Host())) return;
    framed = character;
    DialogCamera::AimCamera(character->Head());
    DialogCamera::PlaceCameraInFrontOfTransform(&character->Host());
    DialogCamera::EnableCamera();
}

void DialogueListener::Accompany() {
    auto feet = framed ? framed->GetComponent<NPCNavigator>() : nullptr;
    auto shown = VirtualCameraManager::GetCurrentActiveVirtualCamera();
    if (!feet || !shown) return;
    const bool isFramed = shown->Name() == DialogCamera::CameraName;
    if (!isFramed && !(looksAfter && shown->Name() == CameraManager::PlayerCamera)) return;
    const float way = DialogCamera::DistanceTo(framed->Host());
    if (feet->Stands()) {
        constexpr float Patience = 0.3f;
        blockedSeconds = isFramed && DialogCamera::IsBlocked(framed) ? blockedSeconds + Clock::DeltaTime() : 0;
        if (looksAfter || way >= 1 || blockedSeconds >= Patience) {
            ShowFace(*framed);
            looksAfter = hasTurned = false;
            blockedSeconds = 0;
        } else if (isFramed && !std::exchange(hasTurned, true)) feet->LookAtPlayer(true);
    } else if (way > 0.3f) {
        if (isFramed) DialogCamera::DisableCamera();
        looksAfter = true;
        auto& player = Player::Instance();
        if (!player || PlayerExtensions::IsNavigating(player)) return;
        Vector3 ahead = framed->Host().Position() - player->Host().Position();
        ahead.y = 0;
        if (ahead != Vector3()) player->Host().SetRotation(Quaternion::Looking(ahead));
    }
}

void DialogueListener::HandleEnd() {
    framed = {};
    looksAfter = hasTurned = false;
    DialogCamera::DisableCamera();
}

void DialogueListener::HandleTag(const DialogTagEvent::CustomTag& message) {
    auto parts = SplitTag(message.Tag());
    auto& command = parts.front();
    bool takesTwo = command == "walkto" || command == "teleport" || command == "lookat";
    bool takesOne = command == "stoplookat" || command == "despawn" || command == "setcamera" ||
                    command == "enableclothing" || command == "disableclothing";
    if (parts.size() < (takesTwo ? 3u : takesOne ? 2u : 1u))
        return Console::Warning("The tag '" + message.Tag() + "' needs more arguments.", this);
    auto& context = message.GetDialogContext();
    if (command == "walkto") return Walk(context, parts[1], parts[2]);
    if (command == "teleport") return Teleport(context, parts[1], parts[2]);
    if (command == "lookat") return LookAt(parts[1], parts[2]);
    if (command == "setcamera") return SetCamera(parts[1]);
    if (command == "fadeout") return HoldFor(context, Fader::FadeOut());
    if (command == "fadein") return HoldFor(context, Fader::FadeIn());
    if (!takesOne) return;
    if (command == "enableclothing" || command == "disableclothing") {
        auto character = Character::Tracker::TryGet(parts[1]);
        auto clothes = character ? character->GetComponent<NpcClothingEnabler>() : nullptr;
        if (clothes && command == "enableclothing") clothes->Show();
        else if (clothes) clothes->Hide();
        return;
    }
    auto npc = CharacterManager::TryGetLoadedNpc(parts[1]);
    if (!npc) return;
    if (command == "stoplookat") return npc->Navigator()->StopLookAt();
    npc->DeSpawn();
    RevealScene(context);
}

static void GoOn(const Ref<DialogContext>& context) {
    if (context->IsPaused()) DialogManager::Instance()->ResumeDialog(context);
}

void DialogueListener::RevealScene(const Ref<DialogContext>& context) {
    Execute::Promise::Wait(2)
        .Then(this, [] { return LoadingScreen::Hide(); })
        .Then(this, [context] { GoOn(context); })
        .Catch<CancelledException>([] {});
}

void DialogueListener::HoldFor(const Ref<DialogContext>& context, const Promise<>& action) {
    auto manager = DialogManager::Instance();
    if (manager->Controller()->GetDialogContext() != context) return;
    // The line may last longer than the action, or the other way round.
    Promises::All({manager->PauseDialog(), action.Catch([](const std::exception_ptr&) {})})
        .Then(this, [context] { GoOn(context); })
        .Catch([](const std::exception_ptr&) {}); // the dialogue has ended meanwhile
}

Ref<SceneObject> DialogueListener::FindPlace(const std::string& name) {
    auto place = Location::PlaceOf(Location::Resolve(name));
    if (!place) Console::Warning(Log::Class(GetType(), "Could not find scene point '" + name + "'"), this);
    return place;
}

static void HoldVoice(const Ref<DialogContext>& context, bool isHeld) {
    auto participant = context->CurrentParticipant();
    auto speaker = participant ? participant->GetSceneObject() : nullptr;
    auto voice = speaker ? speaker->GetComponent<AudioSource>() : nullptr;
    if (voice && isHeld) voice->Pause();
    else if (voice) voice->Resume();
}

void DialogueListener::Walk(const Ref<DialogContext>& context, const std::string& who,
                            const std::string& locationName) {
    auto place = FindPlace(locationName);
    if (!place) return;
    if (!IsPlayer(who)) {
        auto npc = CharacterManager::TryGetLoadedNpc(who);
        if (!npc) return;
        if (auto animator = npc->Host().FindBelow<Animator>()) animator->SetTrigger("Idle");
        return npc->Navigator()->MoveTo(place, true, true);
    }
    if (!Player::Exists()) return;
    HoldVoice(context, true);
    // Whoever stands in the way and waits for the talk to go on would hold it for good.
    Execute::Delayed(LongestWalk, Bind(this, [this, context, place] {
                         auto& player = Player::Instance();
                         if (context->IsPaused() && player && PlayerExtensions::IsNavigating(player))
                             PlayerExtensions::Teleport(player, *place);
                     }));
    auto walk = PlayerExtensions::WalkTo(Player::Instance(), place, true, 0).Catch([](const std::exception_ptr&) {});
    HoldFor(context, walk);
    walk.Then(this, [context] { HoldVoice(context, false); }).Catch<CancelledException>([] {});
}

void DialogueListener::Teleport(const Ref<DialogContext>& context, const std::string& who,
                                const std::string& locationName) {
    auto place = FindPlace(locationName);
    if (!place) return;
    if (!IsPlayer(who)) {
        if (auto npc = CharacterManager::TryGetLoadedNpc(who)) npc->Navigator()->Teleport(place);
        return;
    }
    if (!Player::Exists()) return;
    PlayerExtensions::Teleport(Player::Instance(), *place);
    RevealScene(context);
}

void DialogueListener::LookAt(const std::string& who, const std::string& target) {
    auto other = CharacterManager::TryGetLoadedNpc(target);
    auto head = other ? other->GetCharacter()->Head() : nullptr;
    if (IsPlayer(who)) {
        if (head && Player::Exists()) PlayerExtensions::TurnTowards(Player::Instance(), head, 1);
        return;
    }
    auto npc = CharacterManager::TryGetLoadedNpc(who);
    if (npc && IsPlayer(target)) npc->Navigator()->LookAtPlayer(true);
    else if (npc && head) npc->Navigator()->LookAt(head, true);
}

void DialogueListener::SetCamera(const std::string& name) {
    if (IsPlayer(name)) {
        CameraManager::SwitchCamera(CameraManager::PlayerCamera);
    } else if (auto npc = CharacterManager::TryGetLoadedNpc(name)) {
        ShowFace(*npc->GetCharacter());
    } else CameraManager::SwitchCamera(name);
}

}
