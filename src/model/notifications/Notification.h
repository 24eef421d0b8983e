#pragma once

#include "engine/promises/Promise.h"
#include "foundation/events/EventMessage.h"

namespace merivo {

/// Something that the learner is told, until it is dismissed or expires.
class Notification : public EventMessage {
    TYPE(Notification, EventMessage)
public:
    explicit Notification(std::string textContent, std::string titleContent = {});

    const std::string& TitleContent() const { return titleContent; }
    const std::string& TextContent() const { return textContent; }

    bool IsExpired() const { return isExpired; }
    bool IsConsumed() const { return isExpired || isDismissed; }
    /// False changes nothing: what has expired stays so.
    void SetIsExpired(bool value);
    void MarkExpired() { SetIsExpired(true); }
    void Dismiss();
    /// After seconds of the app's time. Resolves when it has expired, at once when that was before.
    Promise<> Expire(double seconds);

    /// Raised once, by whichever of the two comes first.
    IEngineEvent<>& OnConsumed() { return onConsumed; }
    Promise<> WhenConsumed();

    /// Expires all live ones of a class.
    template <class T = Notification>
    static void Purge() {
        Purge(TypeOf<T>());
    }

private:
    static void Purge(const Type& type);

    std::string titleContent, textContent;
    bool isExpired = false, isDismissed = false;
    Event<> onConsumed;
};

/// Somebody must show this one: it is reported when nobody does.
class ErrorNotification : public Notification {
    TYPE(ErrorNotification, Notification)
public:
    using Notification::Notification;
    /// Shows one with the usual title: for so many seconds, or until it is dismissed.
    static Ref<ErrorNotification> Tell(std::string text, double seconds = 0);

    bool RequiresSubscribers() const override { return true; }
};

}
