#pragma once

#include <webkit2/webkit2.h>

#include "engine/web/WebChannel.h"

class HiddenScreen;

/// The window with the page, and what it may do.
class Page {
public:
    explicit Page(HiddenScreen& screen);

    void Hear(const merivo::WebMessage& message);

private:
    struct Signals;

    void Resize(int width, int height, int density);
    void Focus(bool hasFocus);
    void Key(GdkEventType type, unsigned symbol, int modifiers);
    void Type(const std::string& text);
    void WaitForAnswer(bool waits);
    void Clear(WebKitWebsiteDataTypes types);

    HiddenScreen& screen;
    GtkWidget* window;
    WebKitWebView* view;
    WebKitInputMethodContext* writing;
    std::string destination; ///< of the navigation that was allowed last
    bool hasFailed = false;
    int patience = 30; ///< seconds
    unsigned timer = 0;
};
