#pragma once

#include "engine/ui/UiRect.h"

namespace merivo {

/// What the groups at and above an object make of it together.
struct GroupEffect {
    float alpha = 1;
    bool isInteractable = true;
    bool blocksRays = true;
    bool takesPresses = true;
};

/// Fades and switches everything below it.
class CanvasGroup final : public Component {
    TYPE(CanvasGroup, Component)
    static void Describe(TypeBuilder<CanvasGroup>& type);

public:
    /// 0 hides, but doesn't stop input.
    float Alpha() const { return alpha; }
    void SetAlpha(float value);
    /// Whether the controls below it can be used.
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value);
    /// Where it doesn't, the pointer reaches what lies behind.
    bool BlocksRays() const { return blocksRays; }
    void SetBlocksRays(bool value) { blocksRays = value; }
    /// Where it doesn't, controls look as they do, but a press or a key comes to nothing: nobody has read yet what it
    /// would do.
    void SetTakesPresses(bool value) { takesPresses = value; }
    bool IgnoresParents() const { return ignoresParents; }
    void SetIgnoresParents(bool value);

    /// Worked out anew with each call.
    static GroupEffect At(const SceneObject& object);

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void TellControls();

    float alpha = 1;
    bool isInteractable = true, blocksRays = true, takesPresses = true, ignoresParents = false;
};

}
