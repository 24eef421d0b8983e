/*
 * Works out which voices, quizzes, speakers and visitors a scenario's flow can bring, then
 * downloads what is lacking. The constructor gathers the default values in the flow as names and
 * looks each up as a quiz and as the id or category of a talk. AddTalk and AddQuiz call each
 * other, since a talk can lead to a quiz and a quiz can contain a talk. Fetch reads the collected
 * sets and changes none of them.
 */
#include "app/scenario/lifecycle/RunContent.h"

#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/minigames/DialogueMinigames.h"
#include "dialogue/model/Dialogs.h"
#include "engine/records/XmlConverter.h"
#include "engine/time/Clock.h"
#include "flow/engine/documents/Flow.h"
#include "foundation/execution/Execute.h"
#include "minigames/framework/Minigame.h"
#include "minigames/framework/Minigamer.h"
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"
#include "minigames/portrait/actors/CharacterIndex.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterRole.h"
#include "services/config/App.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"

namespace merivo {

RunContent::RunContent(const Scenario& scenario) {
    auto flow = FlowModule::TryGetFlow(scenario);
    if (!flow) return;
    for (auto* element : flow->GetNestedElements())
        if (auto* input = As<IDefaultValue>(element)) names.insert(input->GetDefaultValue().GetOr<std::string>(""));
    // Inputs without a text default all leave this one fallback entry, which names nothing.
    names.erase("");
    for (auto& name : names) AddQuiz(name);
    for (auto& dialog : Dialogs::All()) {
        if (Names(dialog->resourceId) || Names(dialog->category)) AddTalk(*dialog);
        // Only a category lets people in as visitors; a talk named by its id alone adds its voices
        // but not its npcs.
        if (Names(dialog->category))
            for (auto& npc : dialog->npcs) visitors.insert(npc.name);
    }
}

RunContent::~RunContent() = default;

bool RunContent::Brings(const CharacterRole& role) const {
    return Names(role.resourceId) || visitors.contains(role.name);
}

void RunContent::AddTalk(const Dialog& dialog) {
    for (auto& node : dialog.GetAllNodes()) {
        // A voice that is known already skips its node, quiz included, so a talk reached by two
        // ways adds nothing the second time.
        if (!voices.insert(node->GetAudioFilename()).second) continue;
        if (auto quiz = FindQuizId(*node); !quiz.empty()) AddQuiz(quiz);
    }
}

void RunContent::AddQuiz(const std::string& id) {
    // The same id is tried as a unique name, then as a resource id, then as that of a single
    // element, whose container is taken.
    auto quiz = Minigame::Containers::GetByUniqueName(id);
    if (!quiz) quiz = Minigame::Containers::GetByResourceId(id);
    if (!quiz)
        if (auto element = Minigame::GetMinigame(id)) quiz = element->Container();
    if (!quiz || std::ranges::find(quizzes, quiz) != quizzes.end()) return;
    // Entered before its elements are looked at: if one of its talks leads back to this quiz, the
    // check above ends the recursion.
    quizzes.push_back(quiz);
    for (auto& element : quiz->elements) {
        auto talk = As<DialogueMinigameElement>(element);
        auto dialog = talk ? Dialogs::GetDialog(talk->dialogueId) : nullptr;
        if (!dialog) continue;
        AddTalk(*dialog);
        // Decides what Fetch looks for: guests need the bundle of their role's actor, speakers
        // their own actor's bundle and three textures.
        const bool isInScene = Minigamer::IsPlayedOn(MinigameStage::Panels, element);
        for (auto& npc : dialog->npcs)
            if (isInScene) guests.insert(npc.name);
            else if (auto speaker = portrait::CharacterIndex::GetIndexedCharacterByNpcName(npc.name))
                speakers.push_back(speaker);
    }
}

/// A sound that is on the server, but not here.
static bool IsMissingSound(const std::string& name) {
    // Names of talks and quizzes are asked for too; the file ending sorts them out.
    auto* version = VersionHandler::ServerVersions().Find(name, App::State::Language());
    return version && (version->path.ends_with(".ogg") || version->path.ends_with(".wav")) &&
           VersionHandler::ShouldDownload(*version);
}

Promise<> RunContent::Fetch() const {
    std::set<std::string> sounds, pictures, bundles;
    for (auto* list : {&names, &voices})
        std::ranges::copy_if(*list, std::inserter(sounds, sounds.end()), &IsMissingSound);
    std::vector<VersionedResourceDependency> files = Minigame::GetResources();
    // Dropped first, so that no quiz has to be serialized when nothing is lacking.
    std::erase_if(files, [](auto& file) { return !VersionHandler::ShouldDownloadResource(file.VersionName()); });
    for (auto& quiz : quizzes) {
        if (files.empty()) break;
        // Each kind of question names its files in places of its own.
        std::string document = XmlConverter::Serialize(*quiz);
        for (auto& file : files) {
            // The enclosing brackets demand a whole value: a file named door isn't found where the
            // document says door2.
            if (document.find(">" + file.VersionName() + "<") == document.npos) continue;
            if (file.Type() == VersionType::Image) pictures.insert(file.VersionName());
            if (file.Type() == VersionType::Sound) sounds.insert(file.VersionName());
        }
    }
    for (auto& speaker : speakers) {
        if (VersionHandler::ShouldDownloadResource(speaker->actor)) bundles.insert(speaker->actor);
        for (auto* texture : {&speaker->faceTexture, &speaker->bodyTexture, &speaker->outfitTexture})
            if (VersionHandler::ShouldDownloadResource(*texture)) pictures.insert(*texture);
    }
    for (auto& role : Character::Roles())
        if (guests.contains(role->name) && VersionHandler::ShouldDownloadResource(role->actorName))
            bundles.insert(role->actorName);
    if (sounds.empty() && pictures.empty() && bundles.empty()) return Promise<>::Resolved();

    for (auto& name : sounds) VersionedAudioClip::Cache(name);
    for (auto& name : pictures) VersionedTexture::Cache(name);
    for (auto& name : bundles) VersionedAssetBundle::Cache(name);
    constexpr double patience = 5;
    // The deadline is fixed once, when the condition is made, and in real time: after 5 seconds
    // the promise resolves even while downloads are still counted.
    return Execute::Promise::OnCondition([end = Clock::RealTime() + patience] {
        return VersionHandler::CurrentDownloadCount() == 0 || Clock::RealTime() > end;
    });
}

}
