#pragma once

#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"

namespace merivo {

class Selectable;
class Touchable;
enum class Direction;

/// Where the mouse is for the input module beside it, when that is not where it really is.
class InputSource : public Component {
    TYPE(InputSource, Component)
public:
    virtual Vector2 MousePosition() const { return Input::PointerPosition(); }
};

/// Turns what mouse, fingers and keys do into events for the objects of the scene.
class InputModule : public Component {
    TYPE(InputModule, Component)
    static void Describe(TypeBuilder<InputModule>& type);

public:
    /// The event system's call, once a step.
    void Process();
    /// The finger with which keys carry something. None when they don't.
    const Ref<PointerData>& Held() const { return held; }

protected:
    void Disabled() override;

    /// A locked cursor can't be seen, so it points at nothing unless a subclass knows better.
    virtual bool PointsWhileLocked() const { return false; }
    virtual float DragThreshold() const;

private:
    void ProcessKeys();
    /// Gives keys back to a game that goes on after something was opened beside it.
    void FollowGame();
    void FollowKeys(const std::vector<KeyStroke>& strokes);
    void Follow(const KeyStroke& stroke);
    /// Tab, the shift key with it goes back.
    void Advance(bool backwards);
    /// After Return in a field that does nothing with it: to the next field of the form.
    void LeadOn(const Ref<Selectable>& control);
    void GoTo(const Ref<Selectable>& control);
    /// As a wheel would what is read.
    void Scroll(float notches);
    void Submit(const Ref<SceneObject>& selected);
    static std::vector<Ref<Selectable>> ControlsInTabOrder();
    /// The next one that takes the keys of itself.
    Ref<Selectable> FindOffered() const;
    void FollowOffer();
    enum class Wish { OfItself, Asked };
    /// Where keys are to begin, or to go on after a dialog has come or gone.
    Ref<Selectable> FindStart(Wish wish);
    Ref<Selectable> FindFirst(Wish wish);
    void CallOff();
    /// From the controls beside a game that somebody walks in. False when that is not where the keys are.
    bool ReturnToGame();

    // A finger that keys hold.
    void Touch(const Ref<Touchable>& control);
    /// While it carries something, keys are for that. False once they no longer are.
    bool Carry(const std::vector<KeyStroke>& strokes);
    Vector2 FindPlace(Direction direction) const;
    void Send(Direction direction);
    void MoveHeldTo(Vector2 position);
    enum class Ending { LetGo, PutBack };
    void EndCarry(Ending ending);

    void ProcessMouse();
    void ProcessFingers();

    void LookUnder(PointerData& data);
    /// Enters and leaves what has come and gone under the pointer.
    void Hover(PointerData& data, const Ref<SceneObject>& object);
    void Press(PointerData& data);
    void PressOn(const Ref<SceneObject>& object, PointerData& data);
    /// What took no press may still be moved.
    void PressRefused(PointerData& data);
    void Drag(PointerData& data);
    void BeginDrag(PointerData& data);
    void Release(PointerData& data);
    /// Ends what was begun, and nothing follows from it.
    void Cancel(PointerData& data);
    void EndPress(PointerData& data);
    void EndDrag(PointerData& data);
    void LetGoOfInactive(PointerData& data);

    Ref<SceneObject> makeshift;            ///< they are there because what they wait for isn't there yet
    Ref<SceneObject> place;                ///< where keys were last: a button may be off while it works
    std::vector<Ref<SceneObject>> covered; ///< what keys have left because something came over it
    Ref<SceneObject> beside;               ///< the control beside the game that had them when it was interrupted
    bool isInGame = false;                 ///< somebody walks in it
    bool isFree = false;                   ///< keys have no control: there are only some beside what goes on
    double offeredAt = -1;                 ///< when they went on of themselves
    double ledAt = -1;                     ///< when somebody has used one that isn't Enter
    Ref<PointerData> held;
    Ref<SceneObject> holder;             ///< the control that its thing was taken up from
    Vector2 heldTo;                      ///< the place that it is on its way to
    bool isLetGoThere = false;           ///< by itself, since an arrow key says all
    std::vector<Ref<PointerData>> mouse; ///< one for each button
    std::vector<Ref<PointerData>> fingers;
    std::vector<Ref<SceneObject>> chain; // kept for its memory
};

}
