#include "app/scenario/lifecycle/Popup.h"

#include "foundation/events/EventBus.h"
#include "services/texts/Texts.h"

namespace merivo {

static Promise<PopupAnswer> Ask(const Ref<Popup>& popup) {
    EventBus::Publish(popup);
    return popup->GetPromise();
}

Promise<PopupAnswer> Popup::ShowMessage(Text title, Text content, Text okText) {
    if (!okText) okText = Texts::Get("btn_ok");
    return Ask(New<Popup>(std::move(title), std::move(content), std::move(okText), Text()));
}

Promise<PopupAnswer> Popup::ShowIntroduction(Text title, Text content, Text okText) {
    auto popup = New<Popup>(std::move(title), std::move(content), std::move(okText), Text());
    popup->isIntroduction = true;
    return Ask(popup);
}

Promise<PopupAnswer> Popup::ShowPrompt(Text title, Text content, Text acceptText, Text declineText) {
    if (!acceptText) acceptText = Texts::Get("btn_accept");
    if (!declineText) declineText = Texts::Get("btn_decline");
    return Ask(New<Popup>(std::move(title), std::move(content), std::move(acceptText), std::move(declineText)));
}

}
