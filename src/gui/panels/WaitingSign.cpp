#include "gui/panels/WaitingSign.h"

#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LayoutElement.h"

namespace merivo {

void WaitingSign::Enabled() {
    begin = Clock::UnscaledTime();
    SetSeen(false);
}

void WaitingSign::Update() {
    const double now = Clock::UnscaledTime();
    const auto* page = Host().Parent();
    const float pageAlpha = page ? CanvasGroup::At(*page).alpha : 1;
    if (isSeen ? pageAlpha <= 0 : pageAlpha < 1) begin = now; // nobody waits, or no longer
    if (const bool isLong = now - begin >= seconds; isLong != isSeen) SetSeen(isLong);
}

void WaitingSign::SetSeen(bool value) {
    isSeen = value;
    Host().GetOrAddComponent<CanvasGroup>()->SetAlpha(value ? 1.0f : 0.0f);
    if (auto element = GetComponent<LayoutElement>()) element->SetIgnoresLayout(!value); // what stands beside it rests
}

}
