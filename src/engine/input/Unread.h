#pragma once

#include "engine/math/Vector.h"

namespace merivo {

class SceneObject;

/// What the learner can't have read yet. Whoever taps on where something else was, or presses Enter once more, means
/// that former thing. Such presses come to nothing for half a second; in talks and quizzes until they stop, for two
/// seconds at most. A tap that was begun later, or elsewhere, counts as soon as one can see what has come. Drags always
/// count. All of it looks as it does otherwise.
///
/// Panels mark themselves when they come. A control that stays, and does something else from now on, has to say so:
///
///     label->SetText(Texts::Get("btn_answer")); // it was "Next"
///     Unread::Mark(button->Host());
class Unread {
public:
    enum class Kind {
        Plain,   ///< whoever has looked at it means it
        Question ///< in a talk or a quiz: its answers take longer to read
    };
    /// The object and all below it.
    static void Mark(SceneObject& object, Kind kind = Kind::Plain);
    static bool Contains(const SceneObject& object);
    /// Whether the press of this step came to nothing. For those who read the pointer without an event.
    static bool HasRefusedPress();

    // The input module hands in each press. False for those that come to nothing.
    static bool AdmitPress(const SceneObject* hit, Vector2 place);
    /// `ledAt` is when another key was used: who has done so since it came has seen it.
    static bool AdmitEnter(const SceneObject& object, double ledAt);
};

}
