/*
 * Takes notifications from the `EventBus` and turns them into the bound texts, colours and
 * visibility of a banner. Both handlers go through `ShowNotification`, which makes the newest one
 * current without queueing the one before, and then set the colours for an error or for the rest.
 * `Update` looks whether the current one is consumed, lets go of it and hides the banner.
 * Subscriptions last from `Enabled` to `Disabled`.
 */
#include "startup/NotificationViewModel.h"

#include "engine/drawing/Palette.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/events/EventBus.h"
#include "ui/feedback/FloatyNotification.h"

namespace merivo {

void NotificationViewModel::Describe(TypeBuilder<NotificationViewModel>& type) {
    using Self = NotificationViewModel;
    type.Property("TitleContent", &Self::titleContent)
        .Property("TextContent", &Self::textContent)
        .Property("IsVisible", &Self::isVisible)
        .Property("IsError", &Self::isError)
        .Property("TitleTextColor", &Self::titleTextColor)
        .Property("TitleBackgroundColor", &Self::titleBackgroundColor)
        .Property("TextColor", &Self::textColor)
        .Property("BackgroundColor", &Self::backgroundColor)
        .Property("DismissNotificationCommand", &Self::DismissNotificationCommand)
        .Field("onReceivedNotification", &Self::onReceivedNotification)
        .Field("leavesOutFloatingTexts", &Self::leavesOutFloatingTexts)
        .Field("testTitle", &Self::testTitle)
        .Field("testText", &Self::testText)
        .Field("testExpirySeconds", &Self::testExpirySeconds)
        .Method("TestNotification", &Self::TestNotification)
        .Method("TestError", &Self::TestError)
        .Method("TestClearAll", &Self::TestClearAll)
        .Refers(&Self::dismissNotificationCommand)
        .Refers(&Self::currentNotification);
}

void NotificationViewModel::Created() {
    // Kept before an error overwrites them; `HandleNotification` puts them back.
    defaultTitleTextColor = titleTextColor;
    defaultTitleBackgroundColor = titleBackgroundColor;
}

void NotificationViewModel::Enabled() {
    ClearTextsWithoutNotification();
    EventBus::Subscribe(Bind<&NotificationViewModel::HandleError>(this));
    EventBus::Subscribe(Bind<&NotificationViewModel::HandleNotification>(this));
}

void NotificationViewModel::Disabled() {
    EventBus::Unsubscribe(Bind<&NotificationViewModel::HandleError>(this));
    EventBus::Unsubscribe(Bind<&NotificationViewModel::HandleNotification>(this));
    if (!IsEnabled()) ClearTextsWithoutNotification();
}

void NotificationViewModel::ClearTextsWithoutNotification() {
    // One that is held but has expired counts as none, so its texts go too.
    if (currentNotification.Get() && !currentNotification->IsExpired()) return;
    titleContent.Set(this, "");
    textContent.Set(this, "");
}

void NotificationViewModel::HandleError(ErrorNotification& notification) {
    if (!ShowNotification(notification)) return;
    isError.Set(this, true);
    titleBackgroundColor.Set(this, Palette::Find("negative-score").value_or(Color::Red())); // the product's own red
    titleTextColor.Set(this, Color::White());
}

void NotificationViewModel::HandleNotification(Notification& notification) {
    const bool isSeenElsewhere = leavesOutFloatingTexts && notification.GetType().IsA(TypeOf<FloatyNotification>());
    // An error that comes again as a notification ends here, because `ShowNotification` returns
    // false. Otherwise it would lose its error colours.
    if (isSeenElsewhere || !ShowNotification(notification)) return;
    isError.Set(this, false);
    titleBackgroundColor.Set(this, defaultTitleBackgroundColor);
    titleTextColor.Set(this, defaultTitleTextColor);
}

bool NotificationViewModel::ShowNotification(Notification& notification) {
    // The object counts, not its words: two notifications with the same text are both shown.
    if (currentNotification == &notification) return false;
    SetCurrentNotification(&notification);
    titleContent.Set(this, notification.TitleContent());
    textContent.Set(this, notification.TextContent());
    isVisible.Set(this, true);
    // Listeners find the new texts and visibility, while the handler sets the colours only after
    // the return.
    onReceivedNotification.Invoke();
    return true;
}

void NotificationViewModel::SetCurrentNotification(const Ref<Notification>& value) {
    currentNotification = value;
    // The command can still be empty here, as it is made on demand.
    if (dismissNotificationCommand) dismissNotificationCommand->RaiseCanExecuteChanged();
}

void NotificationViewModel::Update() {
    // This is true in a single frame for a notification, since the reference is dropped right
    // after. Texts that stay because the banner is still seen, at an alpha of 0.5 say, remain
    // until the next notification, or until `Enabled` or `Disabled` clears them.
    const bool isOver = currentNotification.Get() && currentNotification->IsConsumed();
    if (isOver) SetCurrentNotification({});
    if (currentNotification.Get()) return;
    isVisible.Set(this, false);
    // While the banner goes, its texts stay.
    auto banner = Host().FindBelow<CanvasGroup>(Inactive::Include);
    if (isOver && (!banner || banner->Alpha() <= 0.01f)) ClearTextsWithoutNotification();
}

const Ref<ButtonCommand>& NotificationViewModel::DismissNotificationCommand() {
    return ButtonCommand::Once(dismissNotificationCommand, Bind<&NotificationViewModel::DismissNotification>(this),
                               Bind<&NotificationViewModel::CanDismissNotification>(this));
}

bool NotificationViewModel::CanDismissNotification() const {
    return currentNotification.Get() && !currentNotification->IsConsumed();
}

void NotificationViewModel::DismissNotification() {
    // Needs a current notification, which `CanDismissNotification` checks for the command. The
    // reference stays until `Update` finds it consumed.
    currentNotification->Dismiss();
    dismissNotificationCommand->RaiseCanExecuteChanged();
}

void NotificationViewModel::TestNotification() {
    auto notification = New<Notification>(testText, testTitle);
    if (testExpirySeconds > 0) notification->Expire(testExpirySeconds);
    // It goes the way of a real one, through the bus and the handlers.
    EventBus::Publish(notification);
}

void NotificationViewModel::TestError() {
    auto notification = New<ErrorNotification>(testText, "Error!:" + testTitle);
    if (testExpirySeconds > 0) notification->Expire(testExpirySeconds);
    EventBus::Publish(notification);
}

void NotificationViewModel::TestClearAll() { Notification::Purge(); }

}
