/*
 * Compares screen rectangles at each update and moves alpha one step towards 0 while a panel
 * overlaps, or towards 1 while none does.
 */
#include "gui/panels/GivesWay.h"

#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/extensions/Rects.h"
#include "gui/panels/SupervisedPanelBase.h"

namespace merivo {

void GivesWay::Describe(TypeBuilder<GivesWay>& type) {
    type.Needs<UiRect, CanvasGroup>().Field("panels", &GivesWay::panels);
}

void GivesWay::Update() {
    const Rect area = GetScreenRect(*Host().Rect());
    const bool isCovered = std::ranges::any_of(panels->FindAllBelow<SupervisedPanelBase>(), [&](auto& panel) {
        return GetScreenRect(panel->RectTransform()).Overlaps(area);
    });
    constexpr float seconds = 0.2f;
    auto group = GetComponent<CanvasGroup>();
    // In unscaled time, so that it also fades while the game is paused. A frame of 0.02 s changes
    // alpha by 0.1.
    const float step = static_cast<float>(Clock::UnscaledDeltaTime()) / seconds;
    group->SetAlpha(std::clamp(group->Alpha() + (isCovered ? -step : step), 0.0f, 1.0f));
}

}
