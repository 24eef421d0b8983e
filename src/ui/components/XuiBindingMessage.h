#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/math/Color.h"
#include "foundation/events/EventMessage.h"

namespace merivo {

enum class DisplayTimeLogic {
    Indefinite, ///< until something else comes
    Calculated, ///< as long as it takes to read the body
    Manual      ///< `displaySeconds`
};

/// A few values for the panel whose object has this name. What is not set leaves the panel as it was.
class XuiBindingMessage final : public EventMessage {
    TYPE(XuiBindingMessage, EventMessage)
public:
    XuiBindingMessage(std::string nameOfReceiver, DisplayTimeLogic timeLogic)
        : nameOfReceiver(std::move(nameOfReceiver)), timeLogic(timeLogic) {}

    std::string nameOfReceiver, header, body;
    Ref<Sprite> sprite;
    Color color;
    float floatNumber = 0;
    DisplayTimeLogic timeLogic;
    float displaySeconds = 0;
};

}
