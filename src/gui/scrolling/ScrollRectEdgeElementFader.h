#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class ScrollView;

/// Fades the graphic beside it as a scroll view comes near its top or bottom: a shade that hints at more, for example.
class ScrollRectEdgeElementFader final : public Component {
    TYPE(ScrollRectEdgeElementFader, Component)
    static void Describe(TypeBuilder<ScrollRectEdgeElementFader>& type);

public:
    enum class ElementPosition { TopEdge, BottomEdge };
    enum class FadeSetting { FadeInAtEdges, FadeOutAtEdges };

    void OnScrolled(Vector2 normalizedScrollPos);
    /// Content that nearly fits is at both of its ends.
    void CheckScrollbarSize();
    void SetAlpha(float alphaValue);

protected:
    void Created() override;
    void Enabled() override;
    void Update() override { CheckScrollbarSize(); }

private:
    Ref<ScrollView> scrollRect;
    Vector2 scrollOffset; ///< how long the way is on which it fades, as a share of the whole
    ElementPosition edge = ElementPosition::TopEdge;
    FadeSetting fadeBehavior = FadeSetting::FadeInAtEdges;
};

}
