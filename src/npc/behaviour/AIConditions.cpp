/*
 * Chooses which exit an AI state machine takes next, by the player, the NPC's tags and properties,
 * or chance. Each tick calls CheckCondition, which tests the names of the exits and passes the
 * chosen one's next states to TransitionTo. Most of the tests go through TakeWhere, so the order
 * of exits matters: the first that fits wins, and the last is taken untested when none before it
 * does.
 */
#include "npc/behaviour/AIConditions.h"

#include "dialogue/DialogManager.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "engine/records/Scalars.h"
#include "foundation/extensions/Strings.h"
#include "npc/AIPropertyOperators.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "world/player/Player.h"

namespace merivo {

std::optional<float> ReadNumber(std::string_view text) {
    float number = 0;
    return ReadScalar(text, TypeOf<float>(), &number) ? std::optional(number) : std::nullopt;
}

// An index beyond the exits is logged and causes no transition.
void AICondition::Take(size_t exit) {
    if (exit < Exits().size()) TransitionTo(Exits()[exit]->NextStates());
    else Console::Error("The condition '" + Name() + "' needs more exits.", &Agent());
}

Ref<Character> AICondition::GetCharacter() const {
    auto character = Agent().GetComponent<Character>();
    if (!character) Console::Error(GetType().Name() + " needs a Character.", &Agent());
    return character;
}

void AIConditionPlayerCanInteract::CheckCondition() {
    Take(Player::Exists() && Player::Instance()->CanInteract() ? 0 : 1);
}

void AIConditionPlayerInConversation::CheckCondition() { Take(DialogManager::Instance()->IsInDialog() ? 0 : 1); }

void AIConditionDistance::CheckCondition() {
    // Without a player the distance is infinite, so no limit exceeds it and the last exit is
    // taken.
    float distance = std::numeric_limits<float>::infinity();
    if (Player::Exists()) {
        Vector3 way = Player::Instance()->Host().Position() - Agent().Host().Position();
        // Height is ignored: 3 along x and 4 along z make 5, whatever y is.
        distance = std::hypot(way.x, way.z);
    }
    // Limits should rise from exit to exit. At a distance of 3, exits "2", "5" and "9" lead to
    // "5"; with "9" first, that would win.
    TakeWhere([&](const AIStateExit& exit) {
        auto limit = dynamic_cast<const AIStateExitCondition*>(&exit) ? ReadNumber(exit.Name()) : std::nullopt;
        return limit && distance < *limit;
    });
}

void AIConditionTag::CheckCondition() {
    auto character = GetCharacter();
    TakeWhere([&](const AIStateExit& exit) { return character && character->Tags().Contains(exit.Name()); });
}

void AIConditionProperty::Describe(TypeBuilder<AIConditionProperty>& type) {
    type.Field("PropertyType", &AIConditionProperty::propertyType);
}

void AIConditionProperty::CheckCondition() {
    TakeWhere([&](const AIStateExit& exit) { return CheckExit(exit.Name()); });
}

/// "==" is left to the caller, since each kind of value is equal in its own way.
template <class T>
static bool IsOrdered(const T& value, std::string_view comparison, const T& property) {
    if (comparison == "<") return value < property;
    if (comparison == "<=") return value <= property;
    if (comparison == ">=") return value >= property;
    return value > property;
}

// Splits "Score >= 10" into "Score", ">=" and "10". With a score of 4 it tests 10 >= 4 and fits.
// Text without a blank or a known operator doesn't fit.
bool AIConditionProperty::CheckExit(std::string_view exitCondition) const {
    auto blank = exitCondition.find(' ');
    if (blank == exitCondition.npos) return false;
    std::string name(exitCondition.substr(0, blank));
    auto rest = exitCondition.substr(blank);
    rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size()));
    auto comparison = std::ranges::find_if(AIPropertyOperators::CompareOperators, [&](std::string_view each) {
        // The blank after the operator keeps "<" from matching the start of "<=".
        return rest.starts_with(each) && rest.substr(each.size()).starts_with(' ');
    });
    if (comparison == AIPropertyOperators::CompareOperators.end()) return false;
    std::string value(Trim(rest.substr(comparison->size())));

    bool asksForEqual = *comparison == "==", asksForOther = *comparison == "!=";
    // A value that reads as a number is compared as one, with a small tolerance for equality.
    // Other text is ordered as strings.
    if (auto number = ReadNumber(value)) {
        float property = Agent().GetFloatProperty(propertyType, name);
        if (asksForEqual) return std::abs(*number - property) < 0.0001f;
        if (asksForOther) return std::abs(*number - property) > 0.0001f;
        return IsOrdered(*number, *comparison, property);
    }
    if (!asksForEqual && !asksForOther)
        return IsOrdered(value, *comparison, Agent().GetStringProperty(propertyType, name));
    bool isTrue = EqualsIgnoringCase(value, "true");
    bool isTruth = isTrue || EqualsIgnoringCase(value, "false");
    bool isEqual = isTruth ? Agent().GetBoolProperty(propertyType, name) == isTrue
                           : Agent().GetStringProperty(propertyType, name) == value;
    // For "!=" asksForEqual is false, so the exit fits when the values differ.
    return isEqual == asksForEqual;
}

float AIConditionRandom::GetNumerical(const AIStateExit& exit) {
    std::string text = exit.Name();
    std::erase(text, '%');
    return ReadNumber(text).value_or(0);
}

// Weights needn't add up to 100, as the draw runs up to their sum. With "25%" and "75%", a draw of
// 60 passes 25 and stops at 100, the second exit. Unreadable names weigh 0; if all do, the first
// exit is taken.
void AIConditionRandom::CheckCondition() {
    float sum = 0;
    for (auto& exit : Exits()) sum += GetNumerical(*exit);
    float draw = Random::Range(0.0f, sum), reached = 0;
    for (auto& exit : Exits()) {
        reached += GetNumerical(*exit);
        if (draw <= reached) return TransitionTo(exit->NextStates());
    }
}

}
