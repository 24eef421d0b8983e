#pragma once

#include <memory>
#include <span>

#include "engine/math/Color.h"
#include "engine/web/WebChannel.h"

namespace merivo {

/// What runs the pages of one view.
class WebBrowser {
public:
    /// The helper program, unless somebody else was named.
    static std::shared_ptr<WebBrowser> Start();
    /// For tests, which have a web of their own. None: the helper again.
    static void SetStart(std::function<std::shared_ptr<WebBrowser>()> start);

    virtual ~WebBrowser() = default;

    virtual void Send(const WebMessage& message) = 0;
    /// Never waits.
    virtual WebChannel::Result Receive(WebMessage& message) = 0;

    /// The size of the page in pixels, and how many of them make a point.
    virtual void Resize(int width, int height, float density) = 0;
    virtual int Width() const = 0;
    virtual int Height() const = 0;
    /// The last frame, from the lower left corner.
    virtual std::span<const Color32> Pixels() const = 0;
};

}
