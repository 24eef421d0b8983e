#pragma once

#include <optional>

#include "dialogue/model/Requirement.h"
#include "dialogue/timeline/Timeline.h"

namespace merivo {

class Dialog;

enum class Gender { Male = 0, Female = 1 };

/// Who takes part in a dialogue, or speaks a line of it.
struct DialogNPC {
    static void Describe(TypeBuilder<DialogNPC>& type);
    std::string name; ///< the character's archetype
    Gender gender = Gender::Male;
};

struct DialogTag {
    static void Describe(TypeBuilder<DialogTag>& type);
    std::string name;
};

/// A score that is written into the node itself. Content of today names scoring definitions instead.
struct DialogScore {
    static void Describe(TypeBuilder<DialogScore>& type);
    std::string name;
    int value = 0;
};

struct LanguageSpecification {
    static void Describe(TypeBuilder<LanguageSpecification>& type);
    std::string language, phrase, feedback;
};

/// Names of nodes such as "D12F7".
struct DialogNodeLinks {
    static void Describe(TypeBuilder<DialogNodeLinks>& type);
    std::string treeLink; ///< stands in this node's place, with all that follows it
    std::string nodeLink; ///< lends it its text and voice
};

struct DialogNodeMeta {
    static void Describe(TypeBuilder<DialogNodeMeta>& type);
    Ref<Timeline> timeline;
    float overrideTime = 0; ///< how long an NPC's line stays up at least, in place of the usual time
    std::string color;
};

/// A line of a dialogue: something an NPC says, or one of the things that the learner can choose to say.
///
/// The dialogues of one document own their nodes together, since links lead from one into another, and back.
class DialogNode : public Shared {
    TYPE(DialogNode, Shared)
    static void Describe(TypeBuilder<DialogNode>& type);

public:
    /// The first of those that have it as a child.
    DialogNode* Parent() const { return parents.empty() ? nullptr : parents.front(); }
    [[deprecated("Use `parents`.")]] void SetParent(DialogNode* value) { parents.insert(parents.begin(), value); }

    /// In the learner's language, else in the fallback language; else none.
    const LanguageSpecification* GetLanguageSpecification() const;
    /// What is said: without the parts in square brackets. Empty when the node has no text in either language.
    std::string GetPhrase() const;
    /// What stands in the brackets.
    std::string GetSubPhrase() const;

    bool HasTag(std::string_view text, bool caseSensitive = false) const;
    bool HasTagStartingWith(std::string_view text, bool caseSensitive = false) const;

    /// "D12N7"
    std::string GetName() const;
    /// "D12F7", or the name of the node that lends its voice.
    std::string GetAudioFilename() const;
    std::string ToText() const override;

    /// Fills `parents` and `siblings` of all that follows.
    void ResolveFamily();

    int id = 0;
    bool isPlayer = false;
    std::optional<DialogNPC> npc;
    std::string talkTo, icon, iconColor;
    std::vector<Ref<DialogNode>> children;
    std::vector<DialogScore> scores;
    std::vector<std::string> scoreDefinitions; ///< resource ids
    std::vector<DialogTag> tags;
    std::optional<models::Requirement> requirement;
    DialogNodeMeta meta;
    std::vector<LanguageSpecification> languageSpecifications;
    std::vector<DialogNodeLinks> links; ///< only the first counts

    // Known once its document was loaded.
    Dialog* dialog = nullptr; ///< the one that it was written in
    std::string audioFileLink;
    std::vector<DialogNode*> parents, siblings;

private:
    bool isVisited = false;
};

class ScoringDefinition;

class DialogNodeUtils {
public:
    /// Those that the node names and the content has; each missing one is reported.
    static std::vector<Ref<ScoringDefinition>> GetScoringDefinitions(const DialogNode& node);

    static int GetScoreForCategory(const DialogNode& node, std::string_view category);
    /// A definition such as "empathy.good" counts for "empathy".
    static int GetScoreForScoreId(const DialogNode& node, std::string_view scoreId);

    /// The deepest node below this one; of several the one behind the later child.
    static const DialogNode& LastDescendant(const DialogNode& node);
    static int DecendantsDepth(const DialogNode& node);
};

}
