#pragma once

#include "engine/ui/Selectable.h"

namespace merivo {

/// Stands at or above touchables whose things are carried from place to place: Return takes one up, arrow keys take it
/// on, Return lets it go, and Escape puts it back.
class ICarrier {
    INTERFACE(ICarrier)
    /// What is taken up where the keys are. None when there is nothing now.
    virtual Ref<SceneObject> FindCarried(const Ref<SceneObject>& touched) { return touched; }
    /// Where it can go, on the screen.
    virtual std::vector<Vector2> PlacesFor(const Ref<SceneObject>& carried) = 0;
    /// Whether this arrow key does it all, for who has only one thing to carry: it takes it up, and lets it go there.
    virtual bool IsTakenBy(Direction) const { return false; }
};

/// Lets keys do what fingers do to an object that only listens to pointers: Return touches it.
class Touchable final : public Selectable {
    TYPE(Touchable, Selectable)
    static void Describe(TypeBuilder<Touchable>& type);

public:
    /// For all at and below an object: there is something to touch, or no longer.
    static void SetAllEnabled(const SceneObject& object, bool value);

    /// The object itself, or what lies there below its aim. None when that is something else.
    Ref<SceneObject> FindTouched() const;
    Vector2 PressPlace() const override;
    void Move(Direction direction) override;

protected:
    void Started() override;
    void Update() override;
    void Disabled() override;
    /// Fingers see nothing of it.
    Color StateTint() const override { return Color::White(); }

private:
    Ref<UiRect> aim; ///< for places that can't be seen: arrow keys move it over the object
};

}
