#pragma once

namespace merivo {

/// Keeps the player where it is while something else has the learner's attention. Several may ask for it at once; when
/// the last one lets go, the player may do again what it could before the first.
class PlayerFreeze {
public:
    enum class Reason { Dialogue, LoadingScreen, Minigame };

    static void Hold(Reason reason);
    static void Release(Reason reason);
    /// The run is over: nobody holds it any more.
    static void ReleaseAll();

    // What a flow decides; it also holds for the time after.
    static void SetMovementAllowed(bool allowed);
    static void SetCanFindTask(bool allowed);
};

}
