#pragma once

#include "model/PropertyBag.h"
#include "npc/behaviour/AIState.h"

namespace merivo {

/// A state that does nothing but choose which exit to take. This one takes the first.
class AICondition : public AIState {
    TYPE(AICondition, AIState)
public:
    void Enter() override { ForgetTransition(); }
    void Exit() override {}
    void Tick() override { CheckCondition(); }
    virtual void CheckCondition() { Take(0); }

protected:
    AICondition() = default;
    /// Logs when the document has too few.
    void Take(size_t exit);
    /// The first exit that fits, else the last one.
    template <class Fits>
    void TakeWhere(Fits fits) {
        size_t chosen = 0;
        while (chosen + 1 < Exits().size() && !fits(*Exits()[chosen])) chosen++;
        Take(chosen);
    }
    Ref<Character> GetCharacter() const;
};

/// Stays until others end it.
class AIConditionAnd final : public AICondition {
    TYPE(AIConditionAnd, AICondition)
public:
    void CheckCondition() override {}
};

class AIConditionOr final : public AICondition {
    TYPE(AIConditionOr, AICondition)
};

class AIConditionPlayerCanInteract final : public AICondition {
    TYPE(AIConditionPlayerCanInteract, AICondition)
public:
    void CheckCondition() override;
};

class AIConditionPlayerInConversation final : public AICondition {
    TYPE(AIConditionPlayerInConversation, AICondition)
public:
    void CheckCondition() override;
};

/// Each exit names the distance below which it is taken.
class AIConditionDistance final : public AICondition {
    TYPE(AIConditionDistance, AICondition)
public:
    void CheckCondition() override;
};

/// Each exit names a tag of the NPC.
class AIConditionTag final : public AICondition {
    TYPE(AIConditionTag, AICondition)
public:
    void CheckCondition() override;
};

/// Each exit names a comparison, such as "Score >= 10".
class AIConditionProperty final : public AICondition {
    TYPE(AIConditionProperty, AICondition)
    static void Describe(TypeBuilder<AIConditionProperty>& type);

public:
    void CheckCondition() override;
    /// The written value stands on the left: "Score >= 10" holds for a score of 4.
    bool CheckExit(std::string_view exitCondition) const;
    GamePropertyType PropertyType() const { return propertyType; }

private:
    GamePropertyType propertyType = GamePropertyType::Character;
};

/// Each exit names how probable it is, such as "25%".
class AIConditionRandom final : public AICondition {
    TYPE(AIConditionRandom, AICondition)
public:
    void CheckCondition() override;
    static float GetNumerical(const AIStateExit& exit);
};

/// As documents write it.
std::optional<float> ReadNumber(std::string_view text);

}
