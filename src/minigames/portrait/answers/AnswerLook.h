#pragma once

#include "engine/math/Color.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class Graphic;
class Image;
class Tween;

namespace portrait {

/// Shows on an answer, whatever the page, how it was: with a mark, and in the colours that the style sheet has for
/// "positive-score", "negative-score" and, for what stands on them, "score-content". Its parts are authored; those that
/// aren't there are left out.
class AnswerLook final : public Component {
    TYPE(AnswerLook, Component)
    static void Describe(TypeBuilder<AnswerLook>& type);

public:
    /// Colours the ground, and what stands on it.
    void Fill(bool isRight);
    /// In a colour that needn't be that of a result. Without a ground, the first image has it.
    Ref<Tween> Fill(Color color, float seconds = 0.3f);
    /// A check mark in the right colour, or a cross in the wrong one.
    void Mark(bool isRight);
    /// Takes the mark away.
    void Reset();
    void Fade(float alpha);

    /// The style sheet's class for what stands on the colour of a result.
    static constexpr const char* ContentClass = "score-content";
    /// That for a result.
    static const char* StatusClass(bool isRight) { return isRight ? "positive-score" : "negative-score"; }
    /// How marks come.
    static void Pop(const Component& mark);
    /// In place of the classes that it has.
    static void SetClass(const Component& part, const std::string& className);

protected:
    void Created() override { Reset(); }

private:
    Ref<Graphic> ground;
    std::vector<Ref<Graphic>> content;
    Ref<Graphic> mark;   ///< the plate of the mark
    Ref<Image> markIcon; ///< whose object is only there with a mark
    bool isMarkAlwaysThere = false;
    bool isFilled = false;
};

}

}
