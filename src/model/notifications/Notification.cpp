/*
 * Keeps the notifications that are neither dismissed nor expired in a shared list, and tells
 * listeners once when one of them is consumed. Each adds itself when it is constructed and leaves
 * through Dismiss or SetIsExpired. Purge uses the list to expire those of one class.
 */
#include "model/notifications/Notification.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "services/texts/Texts.h"

namespace merivo {

static PerRun<std::vector<Ref<Notification>>> live;

Notification::Notification(std::string textContent, std::string titleContent)
    : titleContent(std::move(titleContent)), textContent(std::move(textContent)) {
    live->push_back(this);
}

void Notification::SetIsExpired(bool value) {
    if (!value || std::exchange(isExpired, true)) return;
    // The list may hold the last reference, and the members below are still needed after the
    // erase.
    Ref<Notification> self = this;
    std::erase(*live, self);
    // Whoever dismissed it has raised the event already. Expiring later just sets the flag.
    if (!isDismissed) onConsumed.Invoke();
}

void Notification::Dismiss() {
    if (isExpired) return Console::Error("Shouldn't happen...");
    if (std::exchange(isDismissed, true)) return;
    Ref<Notification> self = this;
    std::erase(*live, self);
    onConsumed.Invoke();
}

Promise<> Notification::Expire(double seconds) {
    if (isExpired) return Promise<>::Resolved();
    // The wait holds a reference and is not cut short by Dismiss, so a dismissed notification
    // still expires when the time is up.
    return Execute::Promise::Wait(seconds).Then([self = Ref<Notification>(this)] { self->MarkExpired(); });
}

Promise<> Notification::WhenConsumed() {
    Promise<> consumed;
    // The event is not raised a second time, so a listener added now would wait for ever.
    if (IsConsumed()) consumed.Resolve();
    else onConsumed.AddOneTimeListener([consumed] { consumed.Resolve(); });
    return consumed;
}

void Notification::Purge(const Type& type) {
    // Goes through a copy, because MarkExpired takes the notification out of the live list.
    for (auto& notification : std::vector(*live))
        if (notification->GetType().IsA(type)) notification->MarkExpired();
}

Ref<ErrorNotification> ErrorNotification::Tell(std::string text, double seconds) {
    auto error = New<ErrorNotification>(std::move(text), Texts::Get("generic_error.title"));
    EventBus::Publish(error);
    if (seconds > 0) error->Expire(seconds);
    return error;
}

}
