#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/ui/Graphic.h"

namespace merivo {

class Selectable;

enum class Direction { Left, Up, Right, Down };
Vector2 WayOf(Direction direction);

enum class NavigationMode {
    None,      ///< arrow keys neither leave nor find it
    Automatic, ///< to the nearest one in that direction
    Vertical,  ///< the same, but only up and down
    Explicit   ///< to those that are named here
};

/// Where arrow keys lead from a control.
struct KeyNavigation {
    NavigationMode mode = NavigationMode::Automatic;
    Ref<Selectable> up, down;

    static void Describe(TypeBuilder<KeyNavigation>& type);
};

/// The tints that show in which state a control is.
struct StateColors {
    Color normal = Color::White();
    Color hovered{0.96f, 0.96f, 0.96f, 1};
    Color pressed{0.8f, 0.8f, 0.8f, 1};
    Color selected{0.9f, 0.9f, 0.9f, 1}; ///< by keys
    Color disabled{0.8f, 0.8f, 0.8f, 0.5f};
    float fadeSeconds = 0.1f;

    static void Describe(TypeBuilder<StateColors>& type);
};

/// Something that can be used and selected: the base of all controls.
class Selectable : public Component,
                   public IPointerEnter,
                   public IPointerExit,
                   public IPointerDown,
                   public IPointerUp,
                   public ISelect,
                   public IDeselect {
    TYPE(Selectable, Component)
    static void Describe(TypeBuilder<Selectable>& type);

public:
    /// Its own switch.
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value);
    /// Whether it can be used now: all groups above have a say in it.
    bool TakesInput() const;
    /// Whether a finger could press it, or scroll to it. Keys lead nowhere else: not behind a dialog.
    bool IsWithinReach() const;

    const KeyNavigation& GetNavigation() const { return navigation; }
    void SetNavigation(KeyNavigation value) { navigation = std::move(value); }
    void SetNavigationMode(NavigationMode value) { navigation.mode = value; }
    /// Where an arrow key leads from here, or none.
    Ref<Selectable> FindNext(Direction direction) const;

    void Select();
    bool IsSelected() const;
    /// Where keys press it, on the screen.
    virtual Vector2 PressPlace() const { return MiddleOnScreen(Host()); }
    static Vector2 MiddleOnScreen(const SceneObject& object);

    /// What shows its state: the object's own graphic unless another one is named.
    Ref<Graphic> Target() const { return target ? target : GetComponent<Graphic>(); }
    void SetTarget(const Ref<Graphic>& value);
    /// Shows only while keys go to the control, and the learner should know.
    const Ref<Graphic>& FocusMark() const { return focusMark; }
    void SetFocusMark(const Ref<Graphic>& value);
    const StateColors& Colors() const { return colors; }
    void SetColors(const StateColors& value);

    /// An arrow key, while it is selected.
    virtual void Move(Direction direction);
    /// In every step while it is selected. True keeps the keys for itself: they neither move the selection nor submit.
    virtual bool TakeKeys() { return false; }
    /// Whether Tab is one of them. Otherwise it always leads on.
    virtual bool KeepsTab() const { return false; }

    // Overrides call these.
    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;
    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;
    void OnSelect() override;
    void OnDeselect() override;

protected:
    // These too.
    void Enabled() override;
    void Disabled() override;
    void ParentChanged() override { ShowState(); }

    bool IsHovered() const { return isHovered; }
    bool IsPressed() const { return isPressed; }
    /// The tint for the present state.
    virtual Color StateTint() const;
    virtual bool ShowsFocus() const;
    void ShowState(bool instantly = false);
    /// As if it was pressed for a moment.
    void Flash();

private:
    friend class CanvasGroup;
    /// Its own switch or that of a group has changed.
    void InputChanged();
    void Show(Color tint, bool instantly);

    bool isInteractable = true;
    KeyNavigation navigation;
    Ref<Graphic> target;
    Ref<Graphic> focusMark; ///< shown only while keys go to the control, and the learner should know
    StateColors colors;

    bool isHovered = false, isPressed = false;
    Color shownTint = Color::White();
    Ref<Tween> fade;
};

}
