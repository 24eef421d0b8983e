/*
 * Keeps the dialogues of the current content and replaces them as a whole. `Initialize` cuts a
 * document into one text per dialogue, or loads the texts of the package, and has each parsed as a
 * job of its own. Once all are done, `Take` puts the result in place, follows the links, renames
 * dialogues that share a name, and validates. The lookups search the list from its start, so the
 * first match counts.
 */
#include "dialogue/model/Dialogs.h"

#include <charconv>

#include "engine/core/PerRun.h"
#include "engine/records/XmlConverter.h"
#include "engine/resources/Resources.h"
#include "foundation/execution/WorkBatcher.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "services/config/App.h"
#include "services/content/ResourceExceptions.h"

namespace merivo {

namespace {

// The space keeps this from matching the enclosing `<Dialogs`.
constexpr std::string_view Start = "<Dialog ";

/// Links lead from one dialogue into another, and back to where they came from. So all of a document live and die
/// together.
class Generation {
public:
    explicit Generation(std::vector<Ref<Dialog>> dialogs) : dialogs(std::move(dialogs)) {}
    Generation(Generation&&) = default;
    Generation& operator=(Generation&&) = default;
    // Nodes hold their children by `Ref`, so those in a loop would keep each other alive. Clearing
    // `children` breaks the loops; `parents`, `siblings` and `dialog` are plain pointers that
    // could otherwise outlive what they point to. A generation that was moved from has an empty
    // list, so nothing happens here.
    ~Generation() {
        for (auto& dialog : dialogs) {
            for (auto& node : dialog->GetAllNodes()) {
                node->children.clear();
                // For those who still hold a single node.
                node->dialog = nullptr;
                node->parents.clear();
                node->siblings.clear();
            }
            dialog->roots.clear();
        }
    }
    /// By a dialogue that still runs, or somebody who chooses among the old ones.
    bool IsInUse() const {
        // The list itself holds each dialogue once, so any further holder is outside. An empty
        // generation is not in use.
        return !std::ranges::all_of(dialogs, [](auto& dialog) { return dialog->IsHeldOnce(); });
    }

    std::vector<Ref<Dialog>> dialogs;
};

struct State {
    Generation current{{}};
    std::vector<Generation> former;
    int loadCount = 0;
};
PerRun<State> state;

void SetDialogs(std::vector<Ref<Dialog>> dialogs) {
    state->loadCount++;
    // The old set is moved aside first, since a running dialogue may still need its nodes. Use is
    // tested only at a load, so a set that is released later stays in `former` until the next one.
    state->former.push_back(std::exchange(state->current, Generation(std::move(dialogs))));
    std::erase_if(state->former, [](auto& generation) { return !generation.IsInUse(); });
}

/// Each on its own, so that they can be read over several frames. The breaks before it keep the numbers of its lines.
std::vector<std::string> Cut(std::string_view document) {
    std::vector<std::string> pieces;
    size_t start = document.find(Start);
    auto lines = std::ranges::count(document.substr(0, start), '\n');
    while (start != std::string_view::npos) {
        size_t next = document.find(Start, start + 1);
        std::string_view piece = document.substr(start, next - start);
        pieces.push_back(std::string(static_cast<size_t>(lines), '\n').append(piece));
        lines += std::ranges::count(piece, '\n');
        start = next;
    }
    return pieces;
}

/// Reports one that can't be read, and gives none.
Ref<Dialog> Parse(const std::string& text) {
    try {
        return XmlConverter::Deserialize<Dialog>(text);
    } catch (const std::exception& e) {
        size_t start = text.find('<');
        Console::Error("The dialogue " + text.substr(start, text.find('>') + 1 - start) +
                       " can't be read: " + e.what());
        return {};
    }
}

// The map sorts by key, so the second loop goes over the list again and gives the groups in the
// order of loading, each at its first member. The names A, B, A give one pair: A with two
// dialogues. The keys are copies, so `MakeNamesUnique` can still tell the old name after a change.
template <class Key>
auto GroupBy(Key Dialog::* key) {
    std::vector<std::pair<Key, std::vector<Ref<Dialog>>>> shared;
    std::map<Key, std::vector<Ref<Dialog>>> groups;
    for (auto& dialog : Dialogs::All()) groups[(*dialog).*key].push_back(dialog);
    for (auto& dialog : Dialogs::All())
        if (auto& group = groups[(*dialog).*key]; group.size() > 1 && group.front() == dialog)
            shared.emplace_back((*dialog).*key, group);
    return shared;
}

void MakeNamesUnique() {
    auto shared = GroupBy(&Dialog::name);
    if (shared.empty()) return;
    std::string told = "Renaming dialogs to enforce unique name per dialog rule...\n";
    // The whole group is renamed, the first too: "Greeting" with the NPC "Nurse" becomes
    // "Greeting_Nurse". One without NPCs keeps its name, and those with the same NPCs still share
    // theirs, which `ValidateDialogs` then finds.
    for (auto& [name, dialogs] : shared)
        for (auto& dialog : dialogs) {
            for (auto& npc : dialog->npcs) dialog->name += "_" + npc.name;
            told += "Dialog '" + name + "' renamed to '" + dialog->name + "' \n";
        }
    Console::Warning(told);
}

void ResolveDialogs() {
    // Has to be done for all before the first `Resolve`: once links are followed, nodes of other
    // dialogues can turn up here and would get the wrong owner.
    for (auto& dialog : Dialogs::All())
        for (auto& node : dialog->GetAllNodes()) node->dialog = dialog.Get();
    for (auto& dialog : Dialogs::All()) {
        try {
            dialog->Resolve();
        } catch (const std::exception& e) {
            Console::Error("The links of the dialogue '" + dialog->name + "' can't be followed: " + e.what());
        }
    }
    MakeNamesUnique();
}

// The first kind of duplicate throws, so shared names aren't reported while ids are shared.
void ValidateDialogs() {
    if (auto shared = GroupBy(&Dialog::id); !shared.empty()) {
        std::string told = "Dialog ~ Validation failed!Duplicate IDs detected!\n";
        Console::Error(told);
        for (auto& [id, dialogs] : shared) {
            told += "Id: " + std::to_string(id) + ", Files:\n";
            for (auto& dialog : dialogs) told += "  " + dialog->name + "\n";
        }
        throw InvalidResourceException(told);
    }
    if (auto shared = GroupBy(&Dialog::name); !shared.empty()) {
        std::string told = "Duplicate Names:Duplicate Names detected!\n";
        for (auto& [name, dialogs] : shared) {
            told += "Name: " + name + ", Files:\n";
            for (auto& dialog : dialogs) told += "   " + dialog->name + "\n";
        }
        Console::Error(told);
        Console::Error("VALIDATION OF DIALOGS FAILED, FIND THE ERRORS ABOVE");
        throw InvalidResourceException(told);
    }
}

void Take(std::vector<Ref<Dialog>> read) {
    size_t all = read.size();
    std::erase(read, nullptr);
    // Thrown before `SetDialogs`, so that the former ones stay. A document without a single
    // dialogue has `all` at 0 and passes: the list is empty then.
    if (read.empty() && all > 0) throw InvalidResourceException("None of the dialogs can be read.");
    SetDialogs(std::move(read));
    ResolveDialogs();
    try {
        ValidateDialogs();
    } catch (const InvalidResourceException&) {
        // The dialogues are there all the same: what is shared is found by the first that has it.
        Console::Exception(std::current_exception());
        return;
    }
    Console::Log(Log::Message(TypeOf<Dialogs>(), std::to_string(Dialogs::All().size()) + " dialogs loaded"));
}

}

Promise<> Dialogs::Initialize(const std::string& serializedDialogData) {
    Console::Log(
        Log::Message(TypeOf<Dialogs>(), "Dialogs downloaded! Clearing cached dialogs and loading new dialog data"));
    std::vector<std::string> texts;
    auto has = [&](std::string_view text) { return serializedDialogData.find(text) != std::string::npos; };
    // An enclosing `<Dialogs` needs its end, else a document that broke off would replace the list
    // with only a part. No end is asked for when there is no dialogue in it, as in `<Dialogs/>`.
    // Without the enclosing tag, one dialogue is enough.
    const bool isWhole = has("<Dialogs") ? has("</Dialogs>") || !has(Start) : has(Start);
    if (!serializedDialogData.empty() && !isWhole)
        return Promise<>::Rejected(InvalidResourceException("The document of the dialogues is none, or has no end."));
    if (!serializedDialogData.empty()) texts = Cut(serializedDialogData);
    else {
        std::string folder = ToLower(App::Info::ProductName()) + "/all_dialogs/";
        texts = Resources::LoadAllTexts(folder);
        if (texts.empty()) {
            std::string problem = "No Dialog resources found @ " + folder;
            Console::Error(problem);
            return Promise<>::Rejected(MissingResourceException(problem));
        }
    }
    std::vector<Promise<Ref<Dialog>>> jobs;
    // Each job owns its text, since `texts` is gone once `Initialize` returns.
    for (auto& text : texts) jobs.push_back(WorkBatcher::Enqueue([text = std::move(text)] { return Parse(text); }));
    return Promises::All(jobs).Then([](const std::vector<Ref<Dialog>>& read) { Take(read); });
}

std::vector<VersionedResourceDependency> Dialogs::GetResources() {
    std::vector<VersionedResourceDependency> voices;
    for (auto& dialog : All())
        for (auto& node : dialog->GetAllNodes()) voices.emplace_back(node->GetAudioFilename(), VersionType::Sound);
    return voices;
}

// A reference to the live list: the next load changes what it shows and ends iterators into it.
// Hold a `Ref` to keep a dialogue.
const std::vector<Ref<Dialog>>& Dialogs::All() { return state->current.dialogs; }

int Dialogs::LoadCount() { return state->loadCount; }

static Ref<Dialog> FindFirst(auto matches) {
    auto found = std::ranges::find_if(Dialogs::All(), [&](auto& dialog) { return matches(*dialog); });
    return found == Dialogs::All().end() ? Ref<Dialog>() : *found;
}

Ref<Dialog> Dialogs::GetDialog(std::string_view name) {
    return FindFirst([&](const Dialog& dialog) {
        return dialog.name == name || std::to_string(dialog.id) + "_" + dialog.name == name;
    });
}

Ref<Dialog> Dialogs::GetDialog(int id) {
    return FindFirst([&](const Dialog& dialog) { return dialog.id == id; });
}

Ref<Dialog> Dialogs::GetDialogByResourceId(std::string_view resourceId) {
    return FindFirst([&](const Dialog& dialog) { return dialog.resourceId == resourceId; });
}

Ref<DialogNode> Dialogs::GetNodeFor(std::string_view nodeName) {
    // The "F" ends the number, so a link to dialogue 12 doesn't match dialogue 1.
    auto dialog = FindFirst([&](const Dialog& candidate) {
        return nodeName.find("D" + std::to_string(candidate.id) + "F") != std::string_view::npos;
    });
    if (!dialog) return {};

    // From "D12F7", "D12" is erased, then the "F", and "7" is left to be read as the id. The rest
    // must be a number to its end: "D12F" and "D12F7x" throw, if there is a dialogue 12.
    std::string rest(nodeName), owner = "D" + std::to_string(dialog->id);
    for (size_t at; (at = rest.find(owner)) != std::string::npos;) rest.erase(at, owner.size());
    std::erase_if(rest, [](char c) { return c == 'M' || c == 'K' || c == 'F'; });
    int id = 0;
    auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), id);
    if (error != std::errc() || end != rest.data() + rest.size())
        throw FormatException("The link '" + std::string(nodeName) + "' has no number of a node.");

    auto node = dialog->GetNodeForId(id);
    if (!node)
        Console::Warning("GetNodeFor/Found no match for dialog " + std::to_string(dialog->id) + " node " +
                         std::to_string(id));
    return node;
}

}
