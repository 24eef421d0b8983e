/*
 * Loads the scoring definitions from a JSON text into one shared registry and answers lookups from
 * it by id, by resource id or as a whole list. Initialize checks the text, reads it, and lets
 * Register sort out nameless and duplicate entries before the registry is replaced. Until that has
 * succeeded once, TryGet finds nothing and the lookups that go through Loaded throw. Each
 * definition also finds its own display name among the texts and creates the event messages that
 * carry its points.
 */
#include "model/scoring/ScoringDefinition.h"

#include <map>

#include "engine/core/PerRun.h"
#include "engine/records/JsonConverter.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"
#include "model/scoring/ScoreColors.h"
#include "model/scoring/ScoreEventMessage.h"
#include "services/config/App.h"
#include "services/content/ResourceExceptions.h"
#include "services/texts/Texts.h"

namespace merivo {

using Definitions = std::vector<Ref<ScoringDefinition>>;

namespace {

// Both members hold the same definitions: inOrder keeps the order of the document for listing and
// for the search by resource id, byId serves the lookup by id. Register throws rather than return
// an empty one, so a registry that is set has at least one definition.
struct Registry {
    Definitions inOrder;
    std::map<std::string, Ref<ScoringDefinition>> byId; ///< in lower case
};
PerRun<std::optional<Registry>> registry;
// Set by SuppressNextDefinitionCreationWarning and used up by the next call of the constructor
// that takes an id.
PerRun<bool> isNextOneExpected;

// Reads the text a second time, as plain maps, because the typed reading has no field for
// "BaseValue" that could reveal its use. One object with that key is enough to refuse the whole
// document.
void CheckDeprecatedNames(const std::string& text) {
    auto objects = JsonConverter::Deserialize<std::vector<std::map<std::string, Value>>>(text);
    if (!objects) throw JsonException("The scoring definitions are no list.");
    if (std::ranges::any_of(*objects, [](auto& object) { return object.contains("BaseValue"); }))
        throw InvalidResourceException(
            "Use of deprecated property name: 'BaseValue'. Has been renamed to 'Value', please update your data "
            "accordingly.");
}

// Takes its own copy of the list to sort it. The sort ignores case and is stable, so entries with
// the same id stand together in the order of the document.
void ReportDuplicates(Definitions duplicates) {
    std::ranges::stable_sort(duplicates, {}, [](auto& definition) { return ToUpper(definition->Id()); });
    std::string lines = "Duplicate ScoringDefinitions : " + std::to_string(duplicates.size()) + "\n";
    for (auto& duplicate : duplicates) lines += "   Duplicate: " + duplicate->ToText() + "\n";
    Console::Error(lines);
}

// The first definition of an id wins, and ids that differ only in case count as the same. From
// "Dialog.Gain", "dialog.gain" and one without a name, the first is kept, the second is reported
// as a duplicate and the third is logged and left out.
Registry Register(const Definitions& definitions) {
    Registry result;
    Definitions duplicates;
    for (auto& definition : definitions) {
        if (definition->Id().empty()) {
            Console::Error("A scoring definition without a name is left out: " + definition->ToText());
            continue;
        }
        // emplace leaves an existing entry as it is, and its second tells whether this one went
        // in. The key must be lowered just as TryGet lowers the id it looks for.
        bool isNew = result.byId.emplace(ToLower(definition->Id()), definition).second;
        (isNew ? result.inOrder : duplicates).push_back(definition);
    }
    if (result.inOrder.empty()) throw ArgumentNullException("key", "No scoring definition has a name.");
    if (!duplicates.empty()) ReportDuplicates(std::move(duplicates));
    return result;
}

// The reference points into the registry, so it must not be kept across another Initialize.
const Definitions& Loaded() {
    if (!*registry) throw InvalidResourceException("ScoringDefinition not loaded yet");
    return (*registry)->inOrder;
}

/// "a.b.c", "a.b", "a", and last the category.
std::vector<std::string> DisplayNameTokens(const ScoringDefinition& definition) {
    // For "a.b.c" the list starts as "a.b.c". At part b the prefix "a" goes in at index 1, at part
    // c "a.b" goes in before it, which gives "a.b.c", "a.b", "a". The full id is not added again,
    // since a prefix goes in only when another part follows.
    std::vector<std::string> tokens{definition.Id()};
    std::string parts;
    for (auto part : std::views::split(definition.Id(), '.')) {
        if (part.empty()) continue;
        if (!parts.empty()) tokens.insert(tokens.begin() + 1, parts), parts += '.';
        parts.append(part.begin(), part.end());
    }
    tokens.push_back(definition.Category());
    return tokens;
}

}

void ScoreColors::Describe(TypeBuilder<ScoreColors>& type) {
    type.Field("positive", &ScoreColors::positive)
        .Field("neutral", &ScoreColors::neutral)
        .Field("negative", &ScoreColors::negative)
        .Field("primary", &ScoreColors::primary)
        .Field("primaryContent", &ScoreColors::primaryContent)
        .Field("secondary", &ScoreColors::secondary);
}

void ScoringDefinition::Describe(TypeBuilder<ScoringDefinition>& type) {
    type.Field("name", &ScoringDefinition::id)
        .Field("category", &ScoringDefinition::category)
        .Field("group", &ScoringDefinition::group)
        .Field("value", &ScoringDefinition::value)
        .Field("resource_id", &ScoringDefinition::resourceId)
        .Field("display_names", &ScoringDefinition::displayNames);
}

// The new registry is built completely before it is assigned, so when Register throws, the
// definitions loaded earlier stay in use.
Promise<> ScoringDefinition::Initialize(const std::string& serializedText) {
    try {
        CheckDeprecatedNames(serializedText);
        auto definitions = JsonConverter::Deserialize<Definitions>(serializedText, BadParts::AreLeftOut);
        if (definitions) std::erase(*definitions, nullptr); // a hole in the list is none
        if (!definitions || definitions->empty())
            throw InvalidResourceException("Data couldn't be parsed correctly or there is no data in the file.");
        *isNextOneExpected = false; // it was the first of these
        *registry = Register(*definitions);
    } catch (const InvalidResourceException& invalid) {
        return Promise<>::Rejected(invalid);
    }
    // Counts what Register kept, without duplicates and nameless entries.
    if (Allow(App::GetDebugLevel(), DebugLevel::Info))
        Console::Log(
            Log::Message(TypeOf<ScoringDefinition>(), std::to_string(Loaded().size()) + " definitions loaded"));
    return Promise<>::Resolved();
}

// Gives null both for an unknown id and before anything was loaded, so Get throws the same
// exception in both cases.
Ref<ScoringDefinition> ScoringDefinition::TryGet(const std::string& id) {
    if (!*registry) return {};
    auto found = (*registry)->byId.find(ToLower(id));
    return found == (*registry)->byId.end() ? nullptr : found->second;
}

Ref<ScoringDefinition> ScoringDefinition::Get(const std::string& id) {
    auto definition = TryGet(id);
    if (!definition) throw ArgumentOutOfRangeException("id", "ScoringDefinition not found: '" + id + "'");
    return definition;
}

// Goes through the list in the order of the document, and the first match counts. An empty id is
// refused because it would match a definition that has no resource id.
Ref<ScoringDefinition> ScoringDefinition::TryGetByResourceId(const std::string& resourceId) {
    if (resourceId.empty()) throw ArgumentNullException("resourceId");
    auto found = std::ranges::find(Loaded(), resourceId, [](auto& definition) { return definition->resourceId; });
    return found == Loaded().end() ? nullptr : *found;
}

Ref<ScoringDefinition> ScoringDefinition::GetByResourceId(const std::string& resourceId) {
    auto definition = TryGetByResourceId(resourceId);
    if (!definition) throw MissingResourceException(resourceId);
    return definition;
}

Definitions ScoringDefinition::GetAll() { return Loaded(); }

ScoringDefinition::ScoringDefinition(std::string id, std::string category, std::string group, int value)
    : id(std::move(id)), category(std::move(category)), group(std::move(group)), value(value) {
    // exchange clears the flag while reading it, so a suppression covers one construction only.
    if (std::exchange(*isNextOneExpected, false)) return;
    Console::Warning("Creating a ScoringDefinition 'on the fly' (" + this->id +
                     ") refactor your code to use ScoringDefinition.Get(definitionId) instead");
}

void ScoringDefinition::SuppressNextDefinitionCreationWarning() { *isNextOneExpected = true; }

// Remembers the token that had a text, not the text itself, so a text that changes under the same
// token is picked up at the next call. The remembered token is used as long as it has a text; once
// it has none, it is dropped and the search starts again from the full id.
std::string ScoringDefinition::DisplayName() const {
    if (!displayNames.empty()) return RandomElement(displayNames).Value();
    if (!displayNameToken.empty()) {
        if (auto text = Texts::TryGet(displayNameToken)) return *text;
        Console::Warning("Invalidating cached token for DisplayName: " + displayNameToken);
        displayNameToken.clear();
    }
    for (auto& token : DisplayNameTokens(*this))
        if (auto text = Texts::TryGet(token)) {
            displayNameToken = token;
            return *text;
        }
    Console::Warning("No suitable display name found, using raw category. Tried '" + id +
                     "' (and it's sub-permutations around '.') and '" + category + "'");
    return category;
}

// With an empty override the message asks DisplayName whenever its description is read.
Ref<ScoreEventMessage> ScoringDefinition::CreateEvent(std::string descriptionOverride) {
    return New<ScoreEventMessage>(this, std::move(descriptionOverride));
}

Ref<ScoreEventMessage> ScoringDefinition::CreateEvent(std::optional<EventLocation> eventLocation,
                                                      std::string descriptionOverride) {
    return New<ScoreEventMessage>(this, std::move(descriptionOverride), std::move(eventLocation));
}

// Group, resource id and display names don't count. Whatever is compared here must match what
// GetHashCode uses, or equal definitions could get different hashes.
bool ScoringDefinition::operator==(const ScoringDefinition& other) const {
    return value == other.value && EqualsIgnoringCase(id, other.id) && EqualsIgnoringCase(category, other.category);
}

size_t ScoringDefinition::GetHashCode() const {
    // The line breaks keep the parts apart: id "ab" with category "c" gives another text than "a"
    // with "bc".
    return std::hash<std::string>()(ToLower(id) + '\n' + ToLower(category) + '\n' + std::to_string(value));
}

std::string ScoringDefinition::ToText() const {
    return Log::Class(GetType(), "'" + id + "' :> ('" + category + "', " + std::to_string(value) + ")");
}

}
