#pragma once

#include "engine/math/Color.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class Graphic;
class Image;

namespace portrait {

/// What became of an answer.
enum class AnswerOutcome {
    Right,  ///< chosen, and right
    Wrong,  ///< chosen, and wrong
    Missed, ///< it would have been right
    Other   ///< rightly left alone
};

/// Shows on an answer, whatever the page, how it was: in colour and with a mark. Its parts are authored; those that
/// aren't there are left out.
class AnswerLook final : public Component {
    TYPE(AnswerLook, Component)
    static void Describe(TypeBuilder<AnswerLook>& type);

public:
    void Show(AnswerOutcome outcome);
    /// As before any answer.
    void Reset();

    // The parts of it, for pages that need them one by one.
    /// Colours the ground, and makes what stands on it white.
    void Fill(Color color);
    /// A check mark in the right colour, or a cross in the wrong one.
    void Mark(bool isRight);
    void Fade(float alpha);

protected:
    void Created() override;

private:
    /// While it has the colour of an answer, the style sheet leaves the ground alone.
    void SetStyled(bool value);

    Ref<Graphic> ground;
    std::vector<Ref<Graphic>> content;
    Ref<Graphic> mark;   ///< the plate of the mark
    Ref<Image> markIcon; ///< whose object is only there with a mark
    bool isMarkAlwaysThere = false;
    Color groundColor, markColor;
    std::vector<Color> contentColors;
    std::vector<std::string> groundClasses;
    bool isFilled = false;
};

}

}
