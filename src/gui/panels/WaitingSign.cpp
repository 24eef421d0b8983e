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
    if (auto* page = Host().Parent(); page && CanvasGroup::At(*page).alpha <= 0) begin = now; // nobody waits
    if (const bool isLong = now - begin >= seconds; isLong != isSeen) SetSeen(isLong);
}

void WaitingSign::SetSeen(bool value) {
    isSeen = value;
    Host().GetOrAddComponent<CanvasGroup>()->SetAlpha(value ? 1.0f : 0.0f);
    if (auto element = GetComponent<LayoutElement>()) element->SetIgnoresLayout(!value); // what stands beside it rests
}

}
