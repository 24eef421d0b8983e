/*
 * Gives a dialogue line its words, names, tags and scores, and ties it to the lines around it.
 * Text goes through `GetLanguageSpecification`, which picks the language before `GetPhrase` and
 * `GetSubPhrase` divide the phrase at its square brackets. `ResolveFamily` derives `parents` and
 * `siblings` from `children`, so it has to run before they are used. Since lines can meet again or
 * lead back, this walk and the search for the deepest line both remember where they have been.
 */
#include "dialogue/model/DialogNode.h"

#include <unordered_map>

#include "dialogue/model/Dialog.h"
#include "foundation/extensions/DecoratedString.h"
#include "foundation/extensions/NamedColors.h"
#include "foundation/extensions/Strings.h"
#include "model/scoring/ScoringDefinition.h"
#include "services/config/App.h"

namespace merivo {

void DialogNPC::Describe(TypeBuilder<DialogNPC>& type) {
    type.Field("name", &DialogNPC::name).Attribute().Field("gender", &DialogNPC::gender).Attribute();
}

void DialogTag::Describe(TypeBuilder<DialogTag>& type) { type.Field("name", &DialogTag::name).Attribute(); }

void DialogScore::Describe(TypeBuilder<DialogScore>& type) {
    type.Field("name", &DialogScore::name).Attribute().Field("value", &DialogScore::value).Attribute();
}

void LanguageSpecification::Describe(TypeBuilder<LanguageSpecification>& type) {
    type.Field("language", &LanguageSpecification::language)
        .Attribute()
        .Field("Phrase", &LanguageSpecification::phrase)
        .Field("Feedback", &LanguageSpecification::feedback);
}

void DialogNodeLinks::Describe(TypeBuilder<DialogNodeLinks>& type) {
    type.Field("TreeLink", &DialogNodeLinks::treeLink).Field("NodeLink", &DialogNodeLinks::nodeLink);
}

void DialogNodeMeta::Describe(TypeBuilder<DialogNodeMeta>& type) {
    type.Field("Timeline", &DialogNodeMeta::timeline)
        .Field("OverrideTime", &DialogNodeMeta::overrideTime)
        .Field("Color", &DialogNodeMeta::color);
}

void DialogNode::Describe(TypeBuilder<DialogNode>& type) {
    type.Field("id", &DialogNode::id)
        .Attribute()
        .Field("player", &DialogNode::isPlayer)
        .Attribute()
        .Field("NPC", &DialogNode::npc)
        .Field("TalkTo", &DialogNode::talkTo)
        .Field("Icon", &DialogNode::icon)
        .Field("IconColor", &DialogNode::iconColor)
        .Field("Children", &DialogNode::children)
        .Field("Scores", &DialogNode::scores)
        .Key("Scores", "Score")
        .Field("ScoreDefinitions", &DialogNode::scoreDefinitions)
        .Field("Tags", &DialogNode::tags)
        .Key("Tags", "Tag")
        .Field("Requirement", &DialogNode::requirement)
        .Field("Meta", &DialogNode::meta)
        .Field("LanguageSpecifications", &DialogNode::languageSpecifications)
        .Field("Links", &DialogNode::links)
        .Unwrapped();
}

// An entry in the learner's language with an empty phrase counts as missing, and its feedback is
// passed over with it. The fallback entry is taken even when its phrase is empty. The pointer
// leads into `languageSpecifications`, so it is valid only while that list stays unchanged.
const LanguageSpecification* DialogNode::GetLanguageSpecification() const {
    auto find = [this](const std::string& language) -> const LanguageSpecification* {
        for (auto& entry : languageSpecifications)
            if (EqualsIgnoringCase(entry.language, language)) return &entry;
        return nullptr;
    };
    auto* current = find(App::State::Language());
    return current && !current->phrase.empty() ? current : find(App::Config::FallbackLanguage());
}

std::string DialogNode::GetPhrase() const {
    auto* words = GetLanguageSpecification();
    if (!words) return {};
    return std::string(Trim(RemoveBrackets(words->phrase, BracketType::SquareBrackets, BracketContents::Remove)));
}

std::string DialogNode::GetSubPhrase() const {
    auto* words = GetLanguageSpecification();
    if (!words) return {};
    std::string inBrackets;
    std::string_view rest = words->phrase;
    // The search for `]` starts at the `[` found just before; without a `[` it starts at npos and
    // finds nothing, which ends the loop. "Hi [waves] there [smiles]" gives "waves smiles"; a `[`
    // that is never closed is left out.
    for (size_t open, close; (close = rest.find(']', open = rest.find('['))) != rest.npos; rest.remove_prefix(close))
        inBrackets.append(inBrackets.empty() ? "" : " ").append(rest.substr(open + 1, close - open - 1));
    return std::string(Trim(inBrackets));
}

bool DialogNode::HasTag(std::string_view text, bool caseSensitive) const {
    auto comparison = caseSensitive ? StringComparison::Ordinal : StringComparison::OrdinalIgnoreCase;
    return std::ranges::any_of(tags, [&](auto& tag) { return Equals(tag.name, text, comparison); });
}

bool DialogNode::HasTagStartingWith(std::string_view text, bool caseSensitive) const {
    return std::ranges::any_of(tags, [&](auto& tag) {
        return caseSensitive ? tag.name.starts_with(text) : ToLower(tag.name).starts_with(ToLower(text));
    });
}

std::string DialogNode::GetName() const {
    return "D" + std::to_string(dialog ? dialog->id : 0) + "N" + std::to_string(id);
}

// `Dialogs::GetNodeFor` understands this form with "F", but not the "N" of `GetName`. A node
// without a dialogue gets the number 0 for it.
std::string DialogNode::GetAudioFilename() const {
    if (!audioFileLink.empty()) return audioFileLink;
    return "D" + std::to_string(dialog ? dialog->id : 0) + "F" + std::to_string(id);
}

std::string DialogNode::ToText() const {
    const std::string prefix = isPlayer ? "PLAYER: " : npc ? "NPC (" + npc->name + "): " : "";
    const std::string speaker = StringFormattingExtensions::C(prefix, C::Orchid).B();
    return speaker + std::to_string(dialog ? dialog->id : 0) + "F" + std::to_string(id) + "-" + GetPhrase();
}

// `isVisited` is never taken back, so a call on a node that an earlier walk reached does nothing
// and adds no parent twice. With A leading to B and C, and both of these to D, D gets the parents
// B and C, but its siblings are those under C, the parent walked last.
void DialogNode::ResolveFamily() {
    // Not by calls within calls: a document can be deeper than the stack.
    std::vector<std::pair<DialogNode*, size_t>> way{{this, 0}};
    if (std::exchange(isVisited, true)) return;
    while (!way.empty()) {
        // Each entry is a node and the index of its next child. Both names refer into `way`, so
        // they must not be used after the `emplace_back` below, which may move the entries.
        auto& [node, next] = way.back();
        if (next == node->children.size()) {
            way.pop_back();
            continue;
        }
        auto* child = node->children[next++].Get();
        child->parents.push_back(node);
        child->siblings.clear();
        for (auto& other : node->children)
            if (other != child) child->siblings.push_back(other.Get());
        if (!std::exchange(child->isVisited, true)) way.emplace_back(child, 0);
    }
}

std::vector<Ref<ScoringDefinition>> DialogNodeUtils::GetScoringDefinitions(const DialogNode& node) {
    std::vector<Ref<ScoringDefinition>> found;
    for (auto& resourceId : node.scoreDefinitions) {
        Ref<ScoringDefinition> definition;
        try {
            definition = ScoringDefinition::TryGetByResourceId(resourceId);
        } catch (const std::exception&) {
            // An empty id, or no definitions at all: as good as missing.
        }
        if (definition) found.push_back(definition);
        else
            Console::Warning("Missing ScoringDefinition with resourceId " + resourceId + " in node " +
                             std::to_string(node.id) + " of " + (node.dialog ? node.dialog->name : ""));
    }
    return found;
}

// A score written into the node wins: the first with this name is the result, even when it is 0.
// Only without one are the values of all matching definitions added, so 2 and 3 give 5.
int DialogNodeUtils::GetScoreForCategory(const DialogNode& node, std::string_view category) {
    for (auto& score : node.scores)
        if (score.name == category) return score.value;
    int sum = 0;
    for (auto& definition : GetScoringDefinitions(node))
        if (definition->Category() == category) sum += definition->Value();
    return sum;
}

int DialogNodeUtils::GetScoreForScoreId(const DialogNode& node, std::string_view scoreId) {
    int sum = 0;
    // An id without a dot is compared whole, as `find` gives npos then. A `scoreId` that has a dot
    // itself matches nothing.
    for (auto& definition : GetScoringDefinitions(node))
        if (std::string_view(definition->Id()).substr(0, definition->Id().find('.')) == scoreId)
            sum += definition->Value();
    return sum;
}

namespace {

struct Descendant {
    const DialogNode* node = nullptr; ///< none while the way to it is still walked
    int depth = 0;
};

/// Branches can meet again, and lead back to where they came from.
Descendant FindDeepest(const DialogNode& node, std::unordered_map<const DialogNode*, Descendant>& known) {
    // The entry is made before the children are walked. Whoever comes back to a node on the
    // current way finds it still without a `node`, and skips it; a finished one gives its stored
    // result.
    if (auto [former, isNew] = known.try_emplace(&node); !isNew) return former->second;
    // Stays the result for a leaf. With the children X, a leaf, and Y, which leads to Z, X gives
    // depth 1 and then Z replaces it with 2.
    Descendant deepest{&node, 0};
    for (auto& child : node.children)
        if (auto [last, depth] = FindDeepest(*child, known); last && depth + 1 >= deepest.depth)
            deepest = {last, depth + 1};
    return known[&node] = deepest;
}

// Each search gets a new map, since a result inside a loop depends on where the walk began: with A
// and B leading to each other, a walk from A stores depth 0 for B, while one from B gives 1.
Descendant FindDeepest(const DialogNode& node) {
    std::unordered_map<const DialogNode*, Descendant> known;
    return FindDeepest(node, known);
}

}

const DialogNode& DialogNodeUtils::LastDescendant(const DialogNode& node) { return *FindDeepest(node).node; }
int DialogNodeUtils::DecendantsDepth(const DialogNode& node) { return FindDeepest(node).depth; }

}
