#pragma once

#include "engine/input/Input.h"
#include "engine/scene/Component.h"

namespace merivo {

class Selectable;

/// Which control has the keys: where they begin, where Tab and arrows lead, and where they go on after something has
/// come or gone.
class KeyFocus final : public Component {
    TYPE(KeyFocus, Component)
    static void Describe(TypeBuilder<KeyFocus>& type);

public:
    /// The input module's call, once a step.
    void Process();

private:
    /// Gives keys back to a game that goes on after something was opened beside it.
    void FollowGame();
    void FollowKeys(const std::vector<KeyStroke>& strokes);
    void LeadTextToField(const std::vector<KeyStroke>& strokes) const;
    /// The keys are where they can do something.
    void UseSelected(const std::vector<KeyStroke>& strokes);
    /// What keys are used for while no control has them.
    enum class Use { None, Enter, Arrow, Tab, Escape };
    static Use UseOf(const std::vector<KeyStroke>& strokes);
    /// They aren't, and somebody uses them.
    void FindPlaceFor(const std::vector<KeyStroke>& strokes, bool isCovered);
    void Begin(Use use, bool wereInUse);
    /// Nothing has the keys only because what had them is switched off for now.
    bool IsPlaceOff() const;
    void ReturnToPlace();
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

    Ref<SceneObject> makeshift;            ///< they are there because what they wait for isn't there yet
    Ref<SceneObject> place;                ///< where keys were last: a button may be off while it works
    std::vector<Ref<SceneObject>> covered; ///< what keys have left because something came over it
    Ref<SceneObject> beside;               ///< the control beside the game that had them when it was interrupted
    bool isInGame = false;                 ///< somebody walks in it
    bool isFree = false;                   ///< keys have no control: there are only some beside what goes on
    double offeredAt = -1;                 ///< when they went on of themselves
    double ledAt = -1;                     ///< when somebody has used one that isn't Enter
};

}
