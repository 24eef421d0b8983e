#pragma once

#include "foundation/events/PromiseEvent.h"

namespace merivo {

enum class PopupAnswer { Accept = 0, Decline = 1 };

/// Asks the learner something, or tells something, in texts that are translated already. Whoever shows popups answers.
class Popup final : public PromiseEvent<PopupAnswer> {
    TYPE(Popup, PromiseEvent<PopupAnswer>)
public:
    using Text = std::optional<std::string>;
    Popup(Text title, Text content, Text acceptText, Text declineText)
        : title(std::move(title)),
          content(std::move(content)),
          acceptText(std::move(acceptText)),
          declineText(std::move(declineText)) {}

    // What is missing isn't shown.
    const Text title, content, acceptText, declineText;
    /// It leaves the faces of those free who stand behind it.
    bool isInScene = false;
    /// Who accepts loses something: the button that stands out is the one that declines.
    bool isWarning = false;

    /// With one button, "btn_ok" unless it is named.
    static Promise<PopupAnswer> ShowMessage(Text title, Text content, Text okText = {});
    /// The same in a scenario.
    static Promise<PopupAnswer> ShowMessageInScene(Text title, Text content, Text okText = {});
    /// With two, "btn_accept" and "btn_decline".
    static Promise<PopupAnswer> ShowPrompt(Text title, Text content, Text acceptText = {}, Text declineText = {});
    /// The same about something that can't be taken back.
    static Promise<PopupAnswer> ShowWarning(Text title, Text content, Text acceptText, Text declineText);
};

}
