#pragma once

#include <optional>

#include "engine/core/Ref.h"
#include "engine/math/Vector.h"

namespace merivo {

class SceneObject;

/// The selected object: keys go to it. A press selects the control that it hits, arrow keys move on from there.
class Focus {
public:
    /// None when it was destroyed.
    static Ref<SceneObject> Selected();
    /// The old one hears that it is no longer selected, then the new one that it is.
    static void Select(const Ref<SceneObject>& object);

    /// Whether keys brought the selection where it is, so that it should be seen.
    static bool IsShown();
    static void SetShown(bool value);

    /// Where keys press something in this step, on the screen. None while they don't.
    static std::optional<Vector2> PressPlace();
    static void PressAt(Vector2 place);

    /// For who walks with the arrow keys, in each step: they select nothing then, unless Tab has gone to the controls.
    static void KeepArrows();
    static bool AreArrowsKept();
    /// Whether they would be if no control had them.
    static bool AreArrowsWanted();
};

}
