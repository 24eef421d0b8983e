#pragma once

#include <optional>

#include "engine/math/Color.h"
#include "foundation/events/EventMessage.h"

namespace merivo {

/// Colours of a card that differ from its usual ones.
struct MessageDecoration {
    std::optional<Color> titleTextColor, bodyTextColor, backgroundColor;
};

/// A card that shows itself for a short while.
class FeedbackEventMessage : public EventMessage {
    TYPE(FeedbackEventMessage, EventMessage)
public:
    static Ref<FeedbackEventMessage> Default() {
        auto message = New<FeedbackEventMessage>();
        message->displaySeconds = 3;
        message->decoration.emplace();
        return message;
    }

    std::string title, body;
    float displaySeconds = 0;
    std::optional<MessageDecoration> decoration;
};

}
