#pragma once

#include <sys/types.h>

#include <deque>

#include "engine/web/WebBrowser.h"

namespace merivo {

/// The running program that shows pages, and the memory that it draws into. It ends with this object.
class WebHelper final : public WebBrowser {
public:
    /// Throws when the program isn't there.
    WebHelper();
    ~WebHelper() override;
    WebHelper(const WebHelper&) = delete;

    /// What the program has no time for now waits for it.
    void Send(const WebMessage& message) override;
    WebChannel::Result Receive(WebMessage& message) override;

    void Resize(int width, int height, float density) override;
    int Width() const override { return width; }
    int Height() const override { return height; }
    std::span<const Color32> Pixels() const override { return {pixels, static_cast<size_t>(width) * height}; }

private:
    void ForgetMemory();
    void SendWaiting();

    WebChannel channel;
    std::deque<WebMessage> waiting; ///< their files are ours
    pid_t process = 0;
    std::string folder;
    const Color32* pixels = nullptr;
    int width = 0, height = 0;
};

}
