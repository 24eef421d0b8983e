/*
 * Holds the answers that content offers and, apart from them, the record of what a learner picked.
 * The offered ones are shared records filled from documents, while `ChosenAnswer` is a plain value
 * that can be compared and used as a key in hashed collections.
 */
#pragma once

#include "model/records/MediaElement.h"
#include "model/records/ResourceElement.h"

namespace merivo {

/// Something that can be picked, dragged or joined: a text or a picture.
class CompetenceAnswer : public ResourceElement {
    TYPE(CompetenceAnswer, ResourceElement)
    static void Describe(TypeBuilder<CompetenceAnswer>& type);

public:
    MediaElement alternative;
};

class MultipleChoiceAnswer : public CompetenceAnswer {
    TYPE(MultipleChoiceAnswer, CompetenceAnswer)
    static void Describe(TypeBuilder<MultipleChoiceAnswer>& type);

public:
    bool isCorrect = false;
};

int CountCorrect(const std::vector<Ref<MultipleChoiceAnswer>>& answers);

/// What a learner has picked.
class ChosenAnswer {
public:
    ChosenAnswer(std::string answerRepresentation, bool correct)
        : answerRepresentation(std::move(answerRepresentation)), correct(correct) {}

    const std::string& AnswerRepresentation() const { return answerRepresentation; }
    bool Correct() const { return correct; }
    // Compares both members, so the same text once right and once wrong makes two different
    // answers.
    bool operator==(const ChosenAnswer&) const = default;

private:
    std::string answerRepresentation;
    bool correct;
};

}

template <>
struct std::hash<merivo::ChosenAnswer> {
    size_t operator()(const merivo::ChosenAnswer& answer) const {
        // Uses the same two members as the comparison, so equal answers get equal hashes. A member
        // added to the one that affects equality needs no place here, but one removed there must
        // go here too. The product is taken before the XOR.
        return std::hash<std::string>()(answer.AnswerRepresentation()) * 397 ^ std::hash<bool>()(answer.Correct());
    }
};
