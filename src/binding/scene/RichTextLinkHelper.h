#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/ui/RichTextUi.h"

namespace merivo {

/// Tells which link of the text beside it was clicked.
class RichTextLinkHelper : public Component, public IPointerClick {
    TYPE(RichTextLinkHelper, Component)
    static void Describe(TypeBuilder<RichTextLinkHelper>& type);

public:
    Event<LinkInfo> onLinkClicked;

    /// For authored listeners: the link's id is the address.
    void OpenLinkInfoAsUrl(const LinkInfo& clickedLinkInfo);

    void HandleLinkClicked(const LinkInfo& clickedLinkInfo) { onLinkClicked.Invoke(clickedLinkInfo); }

    void OnPointerClick(PointerData& data) override;
};

}
