#pragma once

#include "engine/math/Rect.h"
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

/// An area of a picture, in shares of its size.
class HotspotShape : public Shared {
    TYPE(HotspotShape, Shared)
public:
    /// What it covers, counted from the lower left corner of the picture.
    virtual Rect Area() const = 0;

protected:
    HotspotShape() = default;
};

/// How far it stays away from each edge.
class HotspotRectangle final : public HotspotShape {
    TYPE(HotspotRectangle, HotspotShape)
    static void Describe(TypeBuilder<HotspotRectangle>& type);

public:
    Rect Area() const override;

    double left = 0, right = 0, top = 0, bottom = 0;
};

/// Its middle counts from the upper left corner. Without an end it has a radius of 0.2.
class HotspotCircle final : public HotspotShape {
    TYPE(HotspotCircle, HotspotShape)
    static void Describe(TypeBuilder<HotspotCircle>& type);

public:
    Rect Area() const override;

    double centerX = 0, centerY = 0, radius = 0;
};

class HotspotAnswer : public ResourceElement {
    TYPE(HotspotAnswer, ResourceElement)
    static void Describe(TypeBuilder<HotspotAnswer>& type);

public:
    Ref<HotspotShape> hotspot;
};

/// Two that belong together.
class ConnectAnswer : public ResourceData {
    TYPE(ConnectAnswer, ResourceData)
    static void Describe(TypeBuilder<ConnectAnswer>& type);

public:
    Ref<CompetenceAnswer> left, right;
};

/// One step of a chain.
class ChoiceChainAnswerPair : public ResourceData {
    TYPE(ChoiceChainAnswerPair, ResourceData)
    static void Describe(TypeBuilder<ChoiceChainAnswerPair>& type);

public:
    Ref<CompetenceAnswer> correct, incorrect;
};

/// What a learner has picked.
class ChosenAnswer {
public:
    ChosenAnswer(std::string answerRepresentation, bool correct)
        : answerRepresentation(std::move(answerRepresentation)), correct(correct) {}

    const std::string& AnswerRepresentation() const { return answerRepresentation; }
    bool Correct() const { return correct; }
    bool operator==(const ChosenAnswer&) const = default;

private:
    std::string answerRepresentation;
    bool correct;
};

}

template <>
struct std::hash<merivo::ChosenAnswer> {
    size_t operator()(const merivo::ChosenAnswer& answer) const {
        return std::hash<std::string>()(answer.AnswerRepresentation()) * 397 ^ std::hash<bool>()(answer.Correct());
    }
};
