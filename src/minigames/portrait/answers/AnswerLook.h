#pragma once

#include "engine/math/Color.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class Graphic;
class IDeferredExecution;
class Image;
class Text;
class Tween;

namespace portrait {

/// Shows on an answer how it was. One sign has one meaning, on every page:
///
/// - right, and the learner had it: "positive-score", with a check mark
/// - wrong, and the learner chose it: "negative-score", with a cross, which nothing else ever gets
/// - right, and the learner didn't have it: "missed", with a check mark, too. It is shown to be learnt
///
/// These are colours of the style sheet, like "score-content" for what stands on them. The parts are authored; those
/// that aren't there are left out.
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
    /// That it was right, and the learner didn't have it.
    void ShowMissed();
    // The same for a moment, where more answers follow.
    void MarkBriefly(bool isRight);
    void ShowMissedBriefly(double seconds = ToSee);
    /// In place of a mark: what belongs together has the same one.
    void Number(int value);
    /// As it was before it had a mark, or was shown to be learnt.
    void Reset();
    /// An answer can have a sign of its own, which would be taken for a mark.
    void HideSign();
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
    static constexpr double ToSee = 0.8;
    void ResetSoon(double seconds);

    Ref<Graphic> ground;
    std::vector<Ref<Graphic>> content;
    Ref<Graphic> mark;   ///< the plate of the mark
    Ref<Image> markIcon; ///< whose object is only there with a mark
    Ref<Text> markNumber;
    Ref<Graphic> sign;   ///< the answer's own, in whose place the mark comes
    Ref<Graphic> missed; ///< covers the ground of one that is shown to be learnt
    bool isMarkAlwaysThere = false;
    bool isFilled = false;
    Ref<IDeferredExecution> end;     ///< of a mark that doesn't stay
    std::vector<Color> plainContent; ///< while it is shown to be learnt
    std::optional<Color> plainMark;  ///< while it has a check mark or a cross
};

}

}
