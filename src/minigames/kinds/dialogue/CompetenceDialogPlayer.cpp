/*
 * Stages a dialogue with characters that a camera of its own draws into a texture, which the page
 * shows as an image. StartDialog prepares the view and the background, then DoStartDialog fetches
 * an actor for each NPC, places it and, once all are there, hands the cast to the DialogManager.
 * While they talk, node events turn the speaker and the eyes of universal actors. A null dialog
 * means that nothing plays, and performance counts the starts, so that results which arrive late
 * can be told from current ones. CleanUpCharacters ends it all and empties the stage.
 */
#include "minigames/kinds/dialogue/CompetenceDialogPlayer.h"

#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/model/Dialogs.h"
#include "engine/animation/Animator.h"
#include "engine/animation/EyesAndHead.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/math/Random.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/Collider.h"
#include "engine/resources/Resources.h"
#include "engine/solid/MeshRenderer.h"
#include "engine/ui/RawImage.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "foundation/extensions/Strings.h"
#include "minigames/kinds/dialogue/DynamicDialogBackground.h"
#include "minigames/kinds/dialogue/UniversalActor.h"
#include "minigames/portrait/actors/CharacterIndex.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "services/config/App.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

void CompetenceDialogPlayer::Describe(TypeBuilder<CompetenceDialogPlayer>& type) {
    type.Field("characterContainer", &CompetenceDialogPlayer::characterContainer)
        .Field("characterCamera", &CompetenceDialogPlayer::characterCamera)
        .Field("wall", &CompetenceDialogPlayer::wall)
        .Field("characterSpawnPositions", &CompetenceDialogPlayer::characterSpawnPositions)
        .Refers(&CompetenceDialogPlayer::characterRenderTexture)
        .Refers(&CompetenceDialogPlayer::room)
        .Refers(&CompetenceDialogPlayer::dialogCharacters)
        .Refers(&CompetenceDialogPlayer::lookTargetControllers);
}

void CompetenceDialogPlayer::OnAwake() { EventBus::Subscribe(Bind<&CompetenceDialogPlayer::OnDialogNode>(this)); }

void CompetenceDialogPlayer::OnDestroyed() {
    // Without a dialog there is nothing to take back: either none was started, or
    // CleanUpCharacters has already done it.
    if (dialog) EyesAndHead::SetPlayer({});
}

std::string CompetenceDialogPlayer::GetModuleName() {
    return App::Config::IsPickerApp() ? "pellam_picker" : App::Info::ProductName();
}

bool CompetenceDialogPlayer::IsActorUniversal(const std::string& actorName) { return UniversalActor::Plays(actorName); }

bool CompetenceDialogPlayer::NpcUsesUniversalActor(const std::string& npcName) {
    return IsActorUniversal(CharacterIndex::GetCharacterActorByNpcName(npcName));
}

Ref<SceneObject> CompetenceDialogPlayer::GetLookAt() const { return &characterCamera->Host(); }

Promise<bool> CompetenceDialogPlayer::StartDialog(int dialogId, const Ref<RawImage>& image,
                                                  const Ref<UiRect>& container, const std::string& backgroundImage,
                                                  const BigAssets& cachedActors) {
    std::vector<std::string> names;
    for (auto& actor : cachedActors) names.push_back(actor->Name());
    Console::Log("Starting competence dialog with id: " + std::to_string(dialogId) +
                 " and cached actors: " + Join(", ", names));
    room = container;
    // Made once, in the size that the room has at the first start, and used again for later
    // dialogues. The field of view is noted here because FitView changes it on the camera; read
    // later, it would already be widened, and would widen further each time.
    if (!characterRenderTexture) {
        const Vector2 size = GetScreenRect(*room).Size();
        characterRenderTexture = New<RenderTexture>(size.x, size.y, 24);
        characterCamera->SetTarget(characterRenderTexture);
        fieldOfView = characterCamera->FieldOfView();
    }
    // An unknown id ends here, before the cast, the counter and the dialog that may be playing are
    // touched.
    auto wanted = Dialogs::GetDialog(dialogId);
    if (!wanted) {
        Console::Error("Cannot start dialog, it is null!", this);
        return Promise<bool>::Resolved(false);
    }
    // FitView needs the dialog, since IsOneAlone counts its NPCs.
    dialog = wanted;
    FitView();
    // From here on, actors and backgrounds still on their way for an earlier start count as late.
    performance++;
    currentPosIndex = 0;
    dialogCharacters.clear();
    lookTargetControllers.clear();
    image->SetTexture(characterRenderTexture);
    characterCamera->Host().SetActive(true);
    EyesAndHead::SetPlayer(GetLookAt()); // through which the learner sees them
    return ShowBackground(backgroundImage.empty() ? "DialogBackground" : backgroundImage)
        .Then(this, [this, cachedActors] { return DoStartDialog(cachedActors); });
}

// FitView notes the size that it fitted, so this runs it once for each change and not in every
// frame.
void CompetenceDialogPlayer::Update() {
    // A phone can be turned while they talk.
    if (dialog && room && GetScreenRect(*room).Size() != fittedSize) FitView();
}

// Without spawn positions everybody stands at the container itself, which is treated like a single
// person. Needs a dialog.
bool CompetenceDialogPlayer::IsOneAlone() const { return dialog->npcs.size() == 1 || characterSpawnPositions.empty(); }

void CompetenceDialogPlayer::FitView() {
    fittedSize = GetScreenRect(*room).Size();
    const Vector2 picture = characterRenderTexture->Size();
    // Width by height: below 1 the screen is upright.
    const float ratio = fittedSize.x / fittedSize.y;
    // On a phone it sees as many people side by side as it is meant to see above each other.
    const float narrower = std::min(ratio, 1.0f);
    // Of a picture that was made before the screen was turned, only a part is shown: this much of its height.
    const float shown = std::min(picture.x / picture.y / ratio, 1.0f);
    // Dividing the tangent of the half angle widens the view in proportion. With 60 degrees, a
    // ratio of 0.5 and a picture of the same shape, tan 30 = 0.577 becomes 1.155, which is about
    // 98 degrees in all. If that picture is then shown at a ratio of 2, narrower is 1 and shown is
    // 0.5 / 2 = 0.25.
    characterCamera->SetFieldOfView(2 *
                                    ToDegrees(std::atan(std::tan(ToRadians(fieldOfView / 2)) / (narrower * shown))));
    GetComponent<DynamicDialogBackground>()->FindScale();
    // Where the screen lies, the answers stand at its right, and would cover the face.
    const Vector3 wanted = IsOneAlone() && !Screen::IsUpright() ? Vector3{0.3f, 0, 0} : Vector3();
    // Moves only by the difference to the former shift, which aside remembers. Going from 0 to 0.3
    // moves it by 0.3, a further call by 0, and turning the screen upright by -0.3.
    characterContainer->SetPosition(characterContainer->Position() + wanted - std::exchange(aside, wanted));
}

Promise<> CompetenceDialogPlayer::ShowBackground(const std::string& name) {
    // They talk all the same before a bare wall.
    return VersionedTexture::Get(name)
        .Then(this,
              [this, mine = performance](const Ref<Texture>& texture) {
                  // A slow texture of an earlier start must not replace the background of the
                  // present one.
                  if (mine == performance) DynamicDialogBackground::Show(texture, *wall);
              })
        .Then(
            this, [] { return Promise<>::Resolved(); },
            [this](const std::exception_ptr& failure) {
                // The failure ends here as a warning, so StartDialog goes on to the characters
                // after a short wait.
                Console::Warning(MessageOf(failure), this);
                return Execute::Promise::Wait(0.1);
            });
}

Promise<bool> CompetenceDialogPlayer::DoStartDialog(const BigAssets& cachedActors) {
    if (!dialog) return Promise<bool>::Resolved(false);
    if (dialog->npcs.empty()) Console::Warning("Dialog has no NPCs", this);
    // Holds as soon as the dialogue was cleaned up or another start has begun. The number is taken
    // now and compared whenever a step that had to wait goes on.
    const auto isOver = [this, mine = performance] { return !dialog || performance != mine; };
    // All actors are fetched side by side. Their order in dialogCharacters, and with it the place
    // each one gets, follows their arrival and not the list of NPCs.
    std::vector<Promise<>> arrivals;
    for (auto& npc : dialog->npcs)
        arrivals.push_back(FindActor(npc.name, cachedActors)
                               .Then(this, [this, isOver, name = npc.name](const Ref<SceneObject>& actor) {
                                   if (!isOver() && actor) return SpawnCharacter(actor, name);
                                   // An instance that comes too late may not stand below
                                   // characterContainer yet, where CleanUpCharacters looks for
                                   // what it destroys.
                                   if (actor) Destroy(actor);
                                   return Promise<>::Resolved();
                               }));
    auto gather = [this, isOver] {
        const std::string number = std::to_string(dialogCharacters.size());
        if (!isOver()) Console::Log("Num spawned characters: " + number + ", Num loaded textures: " + number);
        return Execute::Promise::OnFrameEnd();
    };
    return Promises::All(arrivals).Then(this, gather).Then(this, [this, isOver] {
        if (isOver()) return false;
        auto manager = DialogManager::Instance();
        // Starting is skipped when the manager already plays this very dialog, and still counts as
        // a success.
        if (manager->IsInDialog() && manager->Controller()->GetDialogContext()->GetDialog() == dialog) {
            Console::Log(
                "Will not re-start the same dialog multiple times. Probably called by several spawned characters.");
            return true;
        }
        return manager->StartDialog(dialog, {dialogCharacters.begin(), dialogCharacters.end()});
    });
}

// People

Promise<Ref<SceneObject>> CompetenceDialogPlayer::FindActor(const std::string& npcName, const BigAssets& cachedActors) {
    const auto announce = [npcName] { Console::Log("Spawning npc: " + npcName); };
    const std::string actorName = CharacterIndex::GetCharacterActorByNpcName(npcName);
    // Cached bundles are compared by the name of the actor, not of the NPC. An NPC without a known
    // actor has an empty name here and goes on to the resources below.
    for (auto& actor : cachedActors)
        if (!actorName.empty() && actor->Name() == actorName)
            return actor->Bundle()
                ->InstantiateTemplateAsset(actor->Bundle()->GetAllAssetNames().at(0))
                .Then([announce](const Ref<SceneObject>& instance) {
                    announce();
                    return instance;
                });

    announce();
    // Names come from documents, and must not lead anywhere else.
    const std::string folder = GetModuleName() + "/Characters";
    const bool isName = npcName.find_first_of("/\\") == std::string::npos && npcName.find("..") == std::string::npos;
    auto found = isName ? Resources::Load<SceneObject>(folder + "/" + npcName) : nullptr;
    // Only when the wanted character wasn't found does this try the others in the folder, and it
    // takes the first that loads. A name with a slash in it, such as "a/b", was never loaded and
    // comes straight here.
    for (auto& other : Resources::TextsIn(folder)) {
        if (found) break;
        found = Resources::Load<SceneObject>(folder + "/" + other);
        if (found) Console::Error("Desired characters not found. Spawning " + found->Name() + " as a fallback.", this);
    }
    if (!found) {
        Console::Error("No character to spawn", this);
        // DoStartDialog passes over an empty actor, so the others still play.
        return Promise<Ref<SceneObject>>::Resolved(nullptr);
    }
    return Promise<Ref<SceneObject>>::Resolved(Instantiate(found, characterContainer.Get()));
}

Promise<> CompetenceDialogPlayer::SpawnCharacter(const Ref<SceneObject>& actor, const std::string& npcName) {
    actor->SetParent(characterContainer.Get(), Keep::LocalPlacement);
    auto character = actor->GetOrAddComponent<Character>();
    // OnDialogNode finds its speakers by this name through FindCharacter, so it has to be the one
    // that the dialog uses.
    Character::Util::SetArchetype(character, npcName);
    // What they hold has a name as well, which somebody in the shop can have too.
    for (auto& held : actor->FindAllBelow<Character>(Inactive::Include))
        if (held != character && !held->Archetype().empty()) Character::Util::SetArchetype(held, held->Archetype());
    dialogCharacters.push_back(character);

    auto& place = IsOneAlone() ? characterContainer : characterSpawnPositions[currentPosIndex];
    // Places are given out in turn and start over: with three of them, the fourth character gets
    // (2 + 1) % 3 = 0, the first place again. The check also keeps the remainder from dividing by
    // zero.
    if (!characterSpawnPositions.empty()) currentPosIndex = (currentPosIndex + 1) % characterSpawnPositions.size();
    actor->SetPosition(place->Position());
    actor->SetRotation(place->Rotation());
    // Nobody walks here or is touched, and all are heard as near as the picture is.
    for (auto& body : actor->FindAllBelow<Collider>(Inactive::Include)) body->SetEnabled(false);
    if (auto feet = actor->GetComponent<NavAgent>()) feet->SetEnabled(false);
    actor->GetOrAddComponent<AudioSource>()->SetSpatialBlend(0);
    const bool isUniversal = NpcUsesUniversalActor(npcName);
    Console::Log(isUniversal ? "Dialog has a universal actor" : "Dialog has a normal actor");
    if (!isUniversal) return Promise<>::Resolved();
    Console::Warning("Universal actor: Configuring universal actor for npc: " + npcName, this);
    // Only universal actors get in here, so only their eyes are moved by OnDialogNode.
    if (auto eyes = character->GetComponent<EyesAndHead>()) lookTargetControllers.push_back(eyes);
    // This promise is one of the arrivals that DoStartDialog waits for, so talking begins only
    // when dressing is done.
    return Execute::Promise::OnFrameEnd().Then(
        character, [character = character.Get()] { return UniversalActor::Dress(character); });
}

Ref<Character> CompetenceDialogPlayer::FindCharacter(const std::string& npcName) const {
    // Entries that have become empty are passed over. If two share a name, the one that arrived
    // first is found.
    for (auto& character : dialogCharacters)
        if (character && character->Archetype() == npcName) return character;
    return {};
}

static void LookSoon(const Ref<EyesAndHead>& eyes, const Ref<Character>& at, float seconds) {
    // The character is checked when the delay is over, not before, as it may be gone by then. The
    // random delay keeps several heads from turning at the same moment.
    auto look = [eyes = eyes.Get(), at, seconds] {
        if (at) eyes->LookAt(at->Head(), seconds);
    };
    Execute::Delayed(Random::Range(0.01f, 0.8f), Bind(eyes.Get(), look));
}

/// Gestures then take the hand that doesn't hide the face.
static void SayWhichSideIsSeen(const Character& character, Vector3 eye) {
    auto animator = character.Host().FindBelow<Animator>();
    if (!animator) return;
    constexpr float clearly = 0.3f;
    const Vector3 right = character.Host().Rotation() * Vector3{1, 0, 0};
    // Made one unit long, so that the result depends on the direction alone and not on the
    // distance. Above 0.3 the eye lies within about 72 degrees of the character's right; seen
    // straight from the front, the product is 0 and the left side counts.
    const Vector3 toEye = (eye - character.Host().Position()).Normalized();
    animator->SetFloat("ShowsRightSide", Dot(right, toEye) > clearly ? 1 : 0);
}

void CompetenceDialogPlayer::OnDialogNode(const DialogEvent::NodeProcessing& message) {
    auto& node = *message.GetDialogNode();
    if (!node.npc) return;
    auto speaker = FindCharacter(node.npc->name);
    // Nodes of speakers who aren't in this cast end here, as do those that come after cleaning up.
    if (!speaker) return;
    SayWhichSideIsSeen(*speaker, GetLookAt()->Position());
    // Words to the learner, or to nobody in particular, turn the speaker to the camera. The eyes
    // of the others are left as they are.
    if (node.isPlayer || node.talkTo.empty()) {
        if (auto body = speaker->GetComponent<NPCNavigator>()) body->LookAt(GetLookAt(), true);
        return;
    }
    Console::Log("Handling TalkTo for Dialog node NPC: " + node.npc->name);
    auto voice = speaker->GetComponent<AudioSource>();
    if (!voice) return Console::Log("NPC audio component is null");
    const auto addressee = FindCharacter(node.talkTo);
    for (auto& eyes : lookTargetControllers) {
        const auto own = eyes ? eyes->GetComponent<Character>() : nullptr;
        if (!own) continue;
        // The speaker looks once for each who is there, each time a little later or longer: eyes that don't rest.
        for (auto& character : dialogCharacters) {
            // With a clip of 4 seconds, each listener looks at the speaker for 4, and the speaker
            // at the addressee for 4.5 to 5.5. A listener matches only its own entry in the cast
            // and so looks once. If the addressee isn't there, the speaker's eyes aren't moved.
            const float length = voice->Clip() ? voice->Clip()->Length() : Random::Range(1.0f, 3.0f);
            if (own != speaker && own == character) LookSoon(eyes, speaker, length);
            else if (own == speaker && addressee) LookSoon(eyes, addressee, length + Random::Range(0.5f, 1.5f));
        }
    }
}

Routine CompetenceDialogPlayer::CleanUpCharacters() {
    // Its last picture stays with the page, which may still be leaving.
    characterCamera->Host().SetActive(false);
    // From here on, isOver holds for whatever is still loading, so an actor that arrives during
    // the waits below is destroyed and not placed.
    if (std::exchange(dialog, nullptr)) EyesAndHead::SetPlayer({});
    dialogCharacters.clear();
    lookTargetControllers.clear();
    // Goes through a copy, because destroying a character can change the list of children.
    for (auto& character : std::vector(characterContainer->Children())) Destroy(character);
    // The wall lets go of its texture before unused resources are unloaded; one that is still
    // referred to wouldn't count as unused.
    wall->Materials().at(0)->SetMainTexture(nullptr);
    co_await Wait::NextFrame();
    Resources::UnloadUnused();
    co_await Wait::NextFrame();
}

}
