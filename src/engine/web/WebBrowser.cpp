/*
 * Chooses what runs web pages: the function set by SetStart, or a new WebHelper when that is
 * empty.
 */
#include "engine/web/WebBrowser.h"

#include "engine/web/WebHelper.h"

namespace merivo {

static std::function<std::shared_ptr<WebBrowser>()> startOther;

std::shared_ptr<WebBrowser> WebBrowser::Start() { return startOther ? startOther() : std::make_shared<WebHelper>(); }
void WebBrowser::SetStart(std::function<std::shared_ptr<WebBrowser>()> start) { startOther = std::move(start); }

}
