/*
 * Plays a dialogue element of a quiz as a real dialogue in the scene. Play takes the request,
 * BringGuests creates those speakers who aren't there, and Begin starts the dialogue; its end or a
 * quit leads to Finish, which completes the request, while Refuse fails it. The element field
 * marks that something is being played: it is set in Play, cleared in Finish and Refuse, and
 * checked by Begin and the handlers of both endings, as a quit can come in between.
 */
#include "app/scenario/minigames/DialogueElementPlayer.h"

#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/model/Dialogs.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/log/Console.h"
#include "engine/navigation/Navigation.h"
#include "engine/time/Routine.h"
#include "foundation/execution/Execute.h"
#include "minigames/framework/Minigamer.h"
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterRole.h"
#include "npc/navigation/NPCNavigator.h"
#include "world/player/Player.h"

namespace merivo {

/// How far guests stand from the learner, and from everybody else.
constexpr float GuestDistance = 1.5f, GuestRoom = 0.7f;

void DialogueElementPlayer::Describe(TypeBuilder<DialogueElementPlayer>& type) {
    type.Refers(&DialogueElementPlayer::handler)
        .Refers(&DialogueElementPlayer::guests)
        .Refers(&DialogueElementPlayer::element)
        .Refers(&DialogueElementPlayer::dialog);
}

void DialogueElementPlayer::Created() {
    handler = New<Handler>(Bind<&DialogueElementPlayer::Play>(this), [this](const Ref<MinigameElementBase>& input) {
        return CanPlay(input) && Minigamer::IsPlayedOn(Stage(), input);
    });
    handler->Enlist();
    MinigamePlayers::Enlist(*this);
    using Self = DialogueElementPlayer;
    EventBus::Subscribe(Bind<&Self::HandleSelected>(this));
    EventBus::Subscribe(Bind<&Self::HandleDialogEnd>(this));
    EventBus::Subscribe<MinigameQuitMessage>(Bind<&Self::HandleQuit>(this));
}

void DialogueElementPlayer::Destroyed() {
    handler->Suspend();
    MinigamePlayers::Suspend(*this);
}

// Each npc must be in the scene already or have a role to be created from; a single one with
// neither makes this false.
bool DialogueElementPlayer::CanPlay(const Ref<MinigameElementBase>& candidate) const {
    auto wanted = As<DialogueMinigameElement>(candidate);
    auto talk = wanted ? Dialogs::GetDialog(wanted->dialogueId) : nullptr;
    if (!talk) return static_cast<bool>(wanted); // which is reported when it is played
    // Those who can't come here are only seen in the pages.
    return std::ranges::all_of(talk->npcs, [](auto& npc) {
        return Character::Tracker::TryGet(npc.name) ||
               std::ranges::any_of(Character::Roles(), [&](auto& role) { return role->name == npc.name; });
    });
}

void DialogueElementPlayer::Play(const Ref<Handler::IRequest>& request) {
    // The handler's condition asked CanPlay, which is false for other kinds of elements, so
    // element isn't null here.
    element = As<DialogueMinigameElement>(request->Input());
    dialog = Dialogs::GetDialog(element->dialogueId);
    if (!dialog) return Refuse("there is no dialogue " + std::to_string(element->dialogueId));
    if (DialogManager::Instance()->IsInDialog()) return Refuse("the learner is in a dialogue already");
    BringGuests().Then(
        this, [this] { Begin(); },
        [this](const std::exception_ptr& problem) {
            Console::Exception(problem, this);
            Begin(); // without a body they can still be heard
        });
}

/// Somebody farther away would look out from behind whoever stands there.
static bool HidesSomebody(const SceneObject& learner, Vector3 place) {
    constexpr float Farthest = 5, SameWay = 0.94f; // less than 20 degrees apart
    const Vector3 sight = (place - learner.Position()).Normalized();
    return std::ranges::any_of(Character::Tracker::All(), [&](auto& other) {
        // Compares directions from the learner: somebody 3 away and 10 degrees off the place has a
        // cosine of 0.98 and counts as hidden, at 30 degrees with 0.87 not.
        const Vector3 way = other->Host().Position() - learner.Position();
        return way.Length() > GuestDistance && way.Length() < Farthest && Dot(way.Normalized(), sight) > SameWay;
    });
}

/// Before the learner if there is room, else as near to that as can be.
static Vector3 FindRoom(const SceneObject& learner) {
    // The first pass wants a place that is free and hides nobody, the second only a free one.
    // Turns go from straight ahead outward to both sides, so the place nearest the middle of the
    // learner's view wins.
    for (bool hidesNobody : {true, false})
        for (float turn : {0, 30, -30, 60, -60, 90, -90}) {
            Vector3 place = learner.ToWorld(Quaternion::Euler({0, turn, 0}) * Vector3(0, 0, GuestDistance));
            bool isFree = Navigation::Sample(place, GuestRoom / 2) &&
                          std::ranges::none_of(Character::Tracker::All(), [&](auto& other) {
                              return Distance(other->Host().Position(), place) < GuestRoom;
                          });
            if (isFree && !(hidesNobody && HidesSomebody(learner, place))) return place;
        }
    // All 14 tries failed: crowding straight ahead is accepted rather than leaving the guest
    // without a place.
    return learner.ToWorld({0, 0, GuestDistance});
}

/// The view of a talk that has just ended goes back to the learner's eyes first: guests would come right before it.
static Routine WaitForView() {
    // Waits out one frame before the first look, so that a blend which starts in this frame is
    // seen.
    do co_await Wait::EndOfFrame();
    while (std::ranges::any_of(CameraBrain::Active(), &CameraBrain::IsBlending));
}

Promise<> DialogueElementPlayer::BringGuests() {
    std::vector<std::string> missing;
    for (auto& npc : dialog->npcs)
        if (!Character::Tracker::TryGet(npc.name)) missing.push_back(npc.name);
    if (missing.empty() || !Player::Exists()) return Promise<>::Resolved();
    return Execute::RoutineAsPromise(WaitForView()).Then(this, [this, missing] {
        return element ? Call(missing) : Promise<>::Resolved(); // ended meanwhile
    });
}

Promise<> DialogueElementPlayer::Call(const std::vector<std::string>& missing) {
    return CharacterManager::InstantiateByName(missing).Then(this, [this, missing] {
        auto& learner = Player::Instance()->Host();
        // A helper that only carries position and rotation for Teleport; one serves all guests and
        // is destroyed after the loop.
        auto place = SceneObject::Create("Guest", &Host());
        for (auto& name : missing) {
            auto guest = Character::Tracker::TryGet(name);
            if (!guest) continue;
            // Only those created here are noted, so Finish removes them and leaves alone whoever
            // was in the scene before.
            guests.push_back(&guest->Host());
            // Sought anew for each guest, after the one before was sent to its place, so that two
            // don't get the same spot.
            place->SetPosition(FindRoom(learner));
            place->SetRotation(Quaternion::Looking(learner.Position() - place->Position()));
            auto navigator = guest->GetComponent<NPCNavigator>();
            if (!navigator) continue;
            navigator->SetEnabled(true);
            navigator->Teleport(place);
            navigator->PauseMovement(); // whoever is in the way
        }
        Destroy(place);
    });
}

void DialogueElementPlayer::Begin() {
    if (!element) return; // ended meanwhile
    CameraEffects::BlurCamera(false);
    // Made new before the dialogue starts, so the percent at its end covers this playing alone.
    result = DialogResult(*dialog);
    if (!DialogManager::Instance()->StartDialog(dialog)) Refuse("its dialogue can't begin");
}

void DialogueElementPlayer::HandleDialogEnd(const DialogEvent::End& message) {
    if (element && message.GetDialogContext()->GetDialog() == dialog) Finish(result.Percent(), false);
}

void DialogueElementPlayer::HandleQuit() {
    if (!element) return;
    auto& running = DialogManager::Instance()->Controller()->GetDialogContext();
    bool isTalking = running && running->GetDialog() == dialog;
    // Finish clears element first, so the end event that EndDialog brings finds nothing to finish
    // and the request isn't completed twice.
    Finish(0, true);
    if (isTalking) DialogManager::Instance()->EndDialog();
}

void DialogueElementPlayer::Refuse(const std::string& reason) {
    std::string text = "Can't play '" + element->uniqueName + "': " + reason;
    Console::Error(text, this);
    // Cleared after the text is built from it and before the request fails, so whatever answers
    // the failure finds nothing being played.
    element = {};
    handler->Request()->Fail(Failure(InvalidMinigameElementException(text)));
}

void DialogueElementPlayer::Finish(float correctPercent, bool isForceQuit) {
    for (auto& guest : std::exchange(guests, {}))
        if (guest) Destroy(guest);
    CameraEffects::BlurCamera(true); // as for the other elements of the series
    // Emptied before Complete, as its answer may begin the next element, which Play stores here.
    auto played = std::exchange(element, nullptr);
    handler->Request()->Complete(
        New<MinigameElementResultOf<DialogueMinigameElement>>(nullptr, played, correctPercent, isForceQuit));
}

}
