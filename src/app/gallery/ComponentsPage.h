#pragma once

#include "foundation/events/EventBus.h"
#include "ui/components/XuiBindingMessage.h"
#include "ui/components/XuiStickyScroll.h"

namespace merivo {

/// Fills the list of cards on the page of the component library, and speaks to the panel there that shows messages.
class ComponentsPage final : public Component {
    TYPE(ComponentsPage, Component)
    static void Describe(TypeBuilder<ComponentsPage>& type) {
        type.Field("cards", &ComponentsPage::cards).Method("Tell", &ComponentsPage::Tell, {"words"});
    }

public:
    void Tell(std::string words) {
        auto message = New<XuiBindingMessage>("Message", DisplayTimeLogic::Calculated);
        message->header = "A message";
        message->body = std::move(words);
        EventBus::Publish(message);
    }

protected:
    void Started() override { cards->LoadItems(); }

private:
    Ref<XuiStickyScroll> cards;
};

}
