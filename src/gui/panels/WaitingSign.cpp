/*
 * Shows its sign once a wait has lasted `seconds`, by keeping the moment the wait began and moving
 * it up to now while there is nothing to wait for. `Update` compares the two and calls `SetSeen`
 * only on a change.
 */
#include "gui/panels/WaitingSign.h"

#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/LayoutElement.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

/// Whether another page lies over the sign.
static bool IsCovered(const SceneObject& page, const UiRect& sign) {
    auto above = DisplayList::FindTopmost(GetScreenRect(sign).Center());
    return above && !above->Host().IsBelow(page);
}

void WaitingSign::Enabled() {
    begin = Clock::UnscaledTime();
    SetSeen(false);
}

void WaitingSign::Update() {
    const double now = Clock::UnscaledTime();
    const auto* page = Host().Parent();
    const float pageAlpha = page ? CanvasGroup::At(*page).alpha : 1;
    // Nobody waits, or no longer.
    if ((isSeen ? pageAlpha <= 0 : pageAlpha < 1) || (page && IsCovered(*page, *Host().Rect()))) begin = now;
    // Unseen, the sign counts from when its page is fully opaque; seen, it stays while the page
    // fades, until alpha 0. With 0.3 seconds, a wait begun at 10 shows it from 10.3.
    if (const bool isLong = now - begin >= seconds; isLong != isSeen) SetSeen(isLong);
}

void WaitingSign::SetSeen(bool value) {
    isSeen = value;
    Host().GetOrAddComponent<CanvasGroup>()->SetAlpha(value ? 1.0f : 0.0f);
    if (auto element = GetComponent<LayoutElement>()) element->SetIgnoresLayout(!value); // what stands beside it rests
}

}
