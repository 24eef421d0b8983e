#pragma once

#include "engine/input/Input.h"
#include "engine/input/PointerData.h"
#include "engine/scene/Component.h"

namespace merivo {

class InputModule;
class Touchable;
enum class Direction;

/// The finger that keys have: it touches what only listens to fingers, and carries things from place to place.
class KeyCarrier final : public Component {
    TYPE(KeyCarrier, Component)
    static void Describe(TypeBuilder<KeyCarrier>& type);

public:
    /// That of an arrow key.
    static std::optional<Direction> DirectionOf(Key key);

    void Touch(const Ref<Touchable>& control);
    /// What it takes up is on its way at once.
    void TouchAndSend(const Ref<Touchable>& control, Direction direction);
    /// The finger, while it carries something.
    const Ref<PointerData>& Held() const { return held; }
    /// Keys are for that then. False once they no longer are.
    bool Carry(const std::vector<KeyStroke>& strokes);
    void PutBack();

private:
    InputModule& Hand() const;
    Vector2 FindPlace(Direction direction) const;
    void Send(Direction direction);
    void MoveHeldTo(Vector2 position);
    enum class Ending { LetGo, PutBack };
    void EndCarry(Ending ending);

    Ref<PointerData> held;
    Ref<SceneObject> holder;   ///< the control that its thing was taken up from
    Vector2 heldTo;            ///< the place that it is on its way to
    bool isLetGoThere = false; ///< by itself, since an arrow key says all
};

}
