#pragma once

#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"

namespace merivo {

/// Where the mouse is for the input module beside it, when that is not where it really is.
class InputSource : public Component {
    TYPE(InputSource, Component)
public:
    virtual Vector2 MousePosition() const { return Input::PointerPosition(); }
};

/// Turns what mouse and fingers do into events for the objects of the scene. Keys have a `KeyFocus` beside it.
class InputModule : public Component {
    TYPE(InputModule, Component)
    static void Describe(TypeBuilder<InputModule>& type);

public:
    /// The event system's call, once a step.
    void Process();

    // What one finger or button does, also that of keys.
    void LookUnder(PointerData& data);
    /// Enters and leaves what has come and gone under the pointer.
    void Hover(PointerData& data, const Ref<SceneObject>& object);
    void PressOn(const Ref<SceneObject>& object, PointerData& data);
    void Drag(PointerData& data);
    void BeginDrag(PointerData& data);
    void Release(PointerData& data);
    /// Ends what was begun, and nothing follows from it.
    void Cancel(PointerData& data);
    void LetGoOfInactive(PointerData& data);
    /// False while nobody can have read what a press there would do.
    static bool TakesPresses(const Ref<SceneObject>& object);

protected:
    void Disabled() override;

    /// A locked cursor can't be seen, so it points at nothing unless a subclass knows better.
    virtual bool PointsWhileLocked() const { return false; }
    virtual float DragThreshold() const;

private:
    void ProcessMouse();
    void ProcessFingers();
    void Press(PointerData& data);
    /// What took no press may still be moved.
    void PressRefused(PointerData& data);
    void EndPress(PointerData& data);
    void EndDrag(PointerData& data);

    std::vector<Ref<PointerData>> mouse; ///< one for each button
    std::vector<Ref<PointerData>> fingers;
    std::vector<Ref<SceneObject>> chain; // kept for its memory
};

}
