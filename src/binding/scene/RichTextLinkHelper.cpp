/*
 * Finds the link under a click on the text of the same object and passes it to the listeners, one
 * of which can open the link's id as an address.
 */
#include "binding/scene/RichTextLinkHelper.h"

#include "engine/device/Device.h"

namespace merivo {

void RichTextLinkHelper::Describe(TypeBuilder<RichTextLinkHelper>& type) {
    type.Needs<RichTextUi>()
        .Field("onLinkClicked", &RichTextLinkHelper::onLinkClicked)
        .ListenerMethod("OpenLinkInfoAsUrl", &RichTextLinkHelper::OpenLinkInfoAsUrl);
}

void RichTextLinkHelper::OpenLinkInfoAsUrl(const LinkInfo& clickedLinkInfo) { Device::OpenUrl(clickedLinkInfo.id); }

void RichTextLinkHelper::OnPointerClick(PointerData& data) {
    auto text = GetComponent<RichTextUi>();
    // Index 0 is a link too; only a negative one means that there is nothing to report.
    int link = text ? text->FindLink(data.position) : -1;
    if (link >= 0) HandleLinkClicked(text->Link(link));
}

}
