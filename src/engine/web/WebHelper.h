#pragma once

#include <sys/types.h>

#include "engine/web/WebBrowser.h"

namespace merivo {

/// The running program that shows pages, and the memory that it draws into. It ends with this object.
class WebHelper final : public WebBrowser {
public:
    /// Throws when the program isn't there.
    WebHelper();
    ~WebHelper() override;
    WebHelper(const WebHelper&) = delete;

    void Send(const WebMessage& message) override { channel.Send(message); }
    WebChannel::Result Receive(WebMessage& message) override { return channel.Receive(message); }

    void Resize(int width, int height, float density) override;
    int Width() const override { return width; }
    int Height() const override { return height; }
    std::span<const Color32> Pixels() const override { return {pixels, static_cast<size_t>(width) * height}; }

private:
    void ForgetMemory();

    WebChannel channel;
    pid_t process = 0;
    std::string folder;
    const Color32* pixels = nullptr;
    int width = 0, height = 0;
};

}
