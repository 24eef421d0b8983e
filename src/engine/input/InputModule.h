#pragma once

#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"

namespace merivo {

class Selectable;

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

protected:
    void Disabled() override;

    /// A locked cursor can't be seen, so it points at nothing unless a subclass knows better.
    virtual bool PointsWhileLocked() const { return false; }
    virtual float DragThreshold() const;

private:
    void ProcessKeys();
    void Follow(const KeyStroke& stroke);
    /// Tab, the shift key with it goes back.
    void Advance(bool backwards);
    void GoTo(const Ref<Selectable>& control);
    enum class Wish { OfItself, Asked };
    /// Where keys are to begin, or to go on after a dialog has come or gone.
    Ref<Selectable> FindStart(Wish wish);
    void CallOff();
    void ProcessMouse();
    void ProcessFingers();

    void LookUnder(PointerData& data);
    /// Enters and leaves what has come and gone under the pointer.
    void Hover(PointerData& data, const Ref<SceneObject>& object);
    void Press(PointerData& data);
    void Drag(PointerData& data);
    void BeginDrag(PointerData& data);
    void Release(PointerData& data);
    /// Ends what was begun, and nothing follows from it.
    void Cancel(PointerData& data);
    void EndPress(PointerData& data);
    void EndDrag(PointerData& data);
    void LetGoOfInactive(PointerData& data);

    Ref<SceneObject> place;                ///< where keys were last: a button may be off while it works
    std::vector<Ref<SceneObject>> covered; ///< what keys have left because something came over it
    bool isFree = false;                   ///< keys have no control: there are only some beside what goes on
    std::vector<Ref<PointerData>> mouse;   ///< one for each button
    std::vector<Ref<PointerData>> fingers;
    std::vector<Ref<SceneObject>> chain; // kept for its memory
};

}
