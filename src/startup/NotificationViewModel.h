/*
 * Declares the bound state of a notification banner: texts, colours, visibility and a command to
 * dismiss. The bus handlers fill it, `Update` empties it, and changes of the current notification
 * run through `SetCurrentNotification`, so that the command learns of them.
 */
#pragma once

#include "binding/Command.h"

namespace merivo {

class ErrorNotification;
class Notification;

/// Shows the newest notification until it is dismissed or expires.
class NotificationViewModel final : public ObservableComponent {
    TYPE(NotificationViewModel, ObservableComponent)
    static void Describe(TypeBuilder<NotificationViewModel>& type);

public:
    // Empty when nothing is shown. One that was just dismissed can still be here until the next
    // `Update`.
    const Ref<Notification>& CurrentNotification() const { return currentNotification; }
    const Ref<ButtonCommand>& DismissNotificationCommand();

    std::string TitleContent() const { return titleContent; }
    std::string TextContent() const { return textContent; }
    bool IsVisible() const { return isVisible; }
    Color TitleTextColor() const { return titleTextColor; }
    Color TitleBackgroundColor() const { return titleBackgroundColor; }
    Color TextColor() const { return textColor; }
    Color BackgroundColor() const { return backgroundColor; }

    // To see what it looks like.
    void TestNotification();
    void TestError();
    void TestClearAll();

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void HandleError(ErrorNotification& notification);
    void HandleNotification(Notification& notification);
    /// False when it is shown already: errors come as what they are, and then as notifications.
    bool ShowNotification(Notification& notification);
    void SetCurrentNotification(const Ref<Notification>& value);
    void ClearTextsWithoutNotification();
    bool CanDismissNotification() const;
    void DismissNotification();

    StringObservable titleContent, textContent;
    BoolObservable isVisible, isError;
    Event<> onReceivedNotification;
    bool leavesOutFloatingTexts = false; ///< in scenes where they are seen to float
    ColorObservable titleTextColor{Color::White()}, titleBackgroundColor{Color::Blue()};
    // The handlers leave these two alone; an error shows in the title's colours and in `isError`.
    ColorObservable textColor{Color::Black()}, backgroundColor{Color::White()};
    // Copied in `Created` from the two title colours, so a value set before then is the default.
    Color defaultTitleTextColor, defaultTitleBackgroundColor;
    Ref<ButtonCommand> dismissNotificationCommand;
    Ref<Notification> currentNotification;
    std::string testTitle = "Notification Title", testText = "This is what a longer notification looks like.";
    // At 0 or less the test notifications get no expiry.
    int testExpirySeconds = 3;
};

}
