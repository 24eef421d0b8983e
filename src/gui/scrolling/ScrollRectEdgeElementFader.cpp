/*
 * Sets a graphic's alpha by how near a scroll view is to one of its edges. Each scroll leads to
 * `OnScrolled`, as does enabling, at once and again a frame later. `Update` then has the last word
 * where nearly all of the content is visible.
 */
#include "gui/scrolling/ScrollRectEdgeElementFader.h"

#include "engine/time/Routine.h"
#include "engine/ui/Graphic.h"
#include "gui/scrolling/VisibleShare.h"

namespace merivo {

void ScrollRectEdgeElementFader::Describe(TypeBuilder<ScrollRectEdgeElementFader>& type) {
    type.Field("scrollRect", &ScrollRectEdgeElementFader::scrollRect)
        .Field("scrollOffset", &ScrollRectEdgeElementFader::scrollOffset)
        .Field("edge", &ScrollRectEdgeElementFader::edge)
        .Field("fadeBehavior", &ScrollRectEdgeElementFader::fadeBehavior);
}

void ScrollRectEdgeElementFader::Created() {
    scrollRect->Changed().AddListener(Bind<&ScrollRectEdgeElementFader::OnScrolled>(this));
}

static Routine FadeWhenLaidOut(Ref<ScrollRectEdgeElementFader> fader, Ref<ScrollView> view) {
    co_await Wait::NextFrame();
    fader->OnScrolled(view->Position());
}

void ScrollRectEdgeElementFader::Enabled() {
    OnScrolled(scrollRect->Position());
    // A list that has just come has no height yet, and its first one is no scroll that the view would report.
    StartRoutine(FadeWhenLaidOut(this, scrollRect));
}

void ScrollRectEdgeElementFader::OnScrolled(Vector2 position) {
    // At the top edge with a zone of 0.2, a position of 0.95 is 0.05 away and gives a nearness of
    // 0.75. Without a zone the nearness is 0, as there is nothing to divide by.
    const float zone = scrollOffset.y, distance = edge == ElementPosition::TopEdge ? 1 - position.y : position.y;
    const float nearness = zone != 0 ? Clamp01(1 - distance / zone) : 0;
    SetAlpha(fadeBehavior == FadeSetting::FadeInAtEdges ? nearness : 1 - nearness);
}

void ScrollRectEdgeElementFader::CheckScrollbarSize() {
    // Such content hardly scrolls, so its position tells little; above 0.9 visible, the alpha is
    // that of an edge wherever it stands.
    if (scrollRect && VisibleShare(*scrollRect, Axis::Vertical) > 0.9f)
        SetAlpha(fadeBehavior == FadeSetting::FadeInAtEdges ? 1 : 0);
}

void ScrollRectEdgeElementFader::SetAlpha(float alphaValue) {
    if (auto graphic = GetComponent<Graphic>()) graphic->SetTintAlpha(alphaValue);
}

}
