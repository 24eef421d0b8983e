/*
 * Builds popups and publishes each on the event bus, which gives back the promise of an answer.
 * Button texts left unset get their translated labels here, except in a warning, which is passed
 * on as given. A message differs from a prompt by having no decline text, and so one button.
 */
#include "app/scenario/lifecycle/Popup.h"

#include "foundation/events/EventBus.h"
#include "services/texts/Texts.h"

namespace merivo {

static Promise<PopupAnswer> Ask(const Ref<Popup>& popup) { return EventBus::Promise::Publish(popup); }

static Ref<Popup> Message(Popup::Text title, Popup::Text content, Popup::Text okText) {
    if (!okText) okText = Texts::Get("btn_ok");
    return New<Popup>(std::move(title), std::move(content), std::move(okText), Popup::Text());
}

Promise<PopupAnswer> Popup::ShowMessage(Text title, Text content, Text okText) {
    return Ask(Message(std::move(title), std::move(content), std::move(okText)));
}

Promise<PopupAnswer> Popup::ShowMessageInScene(Text title, Text content, Text okText) {
    auto popup = Message(std::move(title), std::move(content), std::move(okText));
    // Set before Ask, since publishing hands the popup to whoever shows it.
    popup->isInScene = true;
    return Ask(popup);
}

Promise<PopupAnswer> Popup::ShowPrompt(Text title, Text content, Text acceptText, Text declineText) {
    if (!acceptText) acceptText = Texts::Get("btn_accept");
    if (!declineText) declineText = Texts::Get("btn_decline");
    return Ask(New<Popup>(std::move(title), std::move(content), std::move(acceptText), std::move(declineText)));
}

Promise<PopupAnswer> Popup::ShowWarning(Text title, Text content, Text acceptText, Text declineText) {
    auto popup = New<Popup>(std::move(title), std::move(content), std::move(acceptText), std::move(declineText));
    popup->isWarning = true;
    return Ask(popup);
}

}
