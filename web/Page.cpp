/*
 * Drives one WebKitGTK view in an undecorated window and connects it to a HiddenScreen through
 * WebMessages. Hear turns incoming messages into calls on the view or into made-up GDK events,
 * while signal handlers and a custom input method context send news back with Tell. A load passes
 * through Decide, which notes the destination, then Changed, which reports the start, runs the
 * timer and reports the end. The hasFailed flag links the failure handlers to Changed, so a failed
 * load isn't also reported as finished.
 */
#include "Page.h"

#include <cstring>

#include "HiddenScreen.h"

using merivo::WebMessage;

namespace {

/// Hears where the page wants text, and gives it what no key types: the results of input methods.
struct Writing {
    // Must stay the first member: GObject treats the instance as its parent type, and the casts in
    // the callbacks rely on both sharing one address.
    WebKitInputMethodContext base;
    // Not owned. It is null until Page's constructor sets it, and Report uses it unchecked.
    HiddenScreen* screen;
    bool isEditing;
    GdkRectangle caret;
};
struct WritingClass {
    WebKitInputMethodContextClass base;
};
G_DEFINE_TYPE(Writing, writing, WEBKIT_TYPE_INPUT_METHOD_CONTEXT)

void Report(Writing* writing) {
    writing->screen->Tell(
        {WebMessage::Editing, writing->isEditing, writing->caret.x, writing->caret.y, writing->caret.height});
}
// Nothing to set, since GObject fills new instances with zeros: not editing, caret at 0, 0.
void writing_init(Writing*) {}
void writing_class_init(WritingClass* type) {
    auto& base = type->base;
    base.set_enable_preedit = [](WebKitInputMethodContext*, gboolean) {};
    // WebKit may pass null for what it doesn't want. The text is a fresh copy because the caller
    // frees it. It is always empty, as unfinished input is never shown in the page.
    base.get_preedit = [](WebKitInputMethodContext*, gchar** text, GList** underlines, guint* cursor) {
        if (text) *text = g_strdup("");
        if (underlines) *underlines = nullptr;
        if (cursor) *cursor = 0;
    };
    // FALSE leaves the key unused here, so the events from Page::Key go on to the page as ordinary
    // keys.
    base.filter_key_event = [](WebKitInputMethodContext*, GdkEventKey*) -> gboolean { return FALSE; };
    base.notify_focus_in = [](WebKitInputMethodContext* context) {
        auto* writing = reinterpret_cast<Writing*>(context);
        writing->isEditing = true;
        Report(writing);
    };
    base.notify_focus_out = [](WebKitInputMethodContext* context) {
        auto* writing = reinterpret_cast<Writing*>(context);
        writing->isEditing = false;
        Report(writing);
    };
    base.notify_cursor_area = [](WebKitInputMethodContext* context, int x, int y, int width, int height) {
        auto* writing = reinterpret_cast<Writing*>(context);
        GdkRectangle caret{x, y, width, height};
        // The rectangle is four ints without padding, so comparing bytes compares values. Repeats
        // of the same area are not reported.
        if (std::memcmp(&caret, &writing->caret, sizeof caret) == 0) return;
        // Kept even while nothing is being edited, so that the next focus-in reports the latest
        // place.
        writing->caret = caret;
        if (writing->isEditing) Report(writing);
    };
    base.notify_surrounding = [](WebKitInputMethodContext*, const gchar*, guint, guint, guint) {};
    base.reset = [](WebKitInputMethodContext*) {};
}

std::string UriOf(WebKitWebView* view) {
    // The address can be null before anything was loaded, and a std::string must not be built from
    // null.
    const char* uri = webkit_web_view_get_uri(view);
    return uri ? uri : "";
}

bool StartsWithAny(const char* uri, std::initializer_list<const char*> starts) {
    return std::ranges::any_of(starts,
                               [&](auto* start) { return g_ascii_strncasecmp(uri, start, std::strlen(start)) == 0; });
}
/// Pages come from the web alone: no local files, no programs of the device.
bool IsFromWeb(const char* uri) { return StartsWithAny(uri, {"https://", "http://"}); }
/// What a page may hold in its frames, which can't be told apart from the page here.
bool IsMadeByPage(const char* uri) { return StartsWithAny(uri, {"about:blank", "about:srcdoc", "blob:", "data:"}); }

}

struct Page::Signals {
    // TRUE tells WebKit that the decision was made here; FALSE leaves it to the default handling.
    static gboolean Decide(WebKitWebView*, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type, Page* page) {
        if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE) {
            auto* response = WEBKIT_RESPONSE_POLICY_DECISION(decision);
            if (webkit_response_policy_decision_is_mime_type_supported(response)) return FALSE;
            webkit_policy_decision_ignore(decision); // it would become a download
            return TRUE;
        }
        auto* action =
            webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
        const char* uri = webkit_uri_request_get_uri(webkit_navigation_action_get_request(action));
        if (type == WEBKIT_POLICY_DECISION_TYPE_NEW_WINDOW_ACTION) {
            // There is only this one.
            if (IsFromWeb(uri)) webkit_web_view_load_uri(page->view, uri);
        } else if (IsFromWeb(uri) || IsMadeByPage(uri)) {
            page->destination = uri;
            return FALSE;
        }
        webkit_policy_decision_ignore(decision);
        return TRUE;
    }

    static void Changed(WebKitWebView* view, WebKitLoadEvent event, Page* page) {
        // The start sets the timer; commit and finish remove it. A redirect leaves it running, so
        // a chain shares one allowance: with 30 seconds of patience and a redirect after 10, 20
        // remain.
        if (event != WEBKIT_LOAD_REDIRECTED) page->WaitForAnswer(event == WEBKIT_LOAD_STARTED);
        if (event == WEBKIT_LOAD_STARTED) {
            page->hasFailed = false;
            // The view still has the address of the page before.
            page->screen.Tell({.kind = WebMessage::Started, .text = page->destination});
        } else if (event == WEBKIT_LOAD_FINISHED && !page->hasFailed) {
            auto* resource = webkit_web_view_get_main_resource(view);
            auto* response = resource ? webkit_web_resource_get_response(resource) : nullptr;
            // An error page from the server is still an answer, so a 404 arrives as Finished with
            // 404. The status is 0 when there is no response to ask.
            int status = response ? static_cast<int>(webkit_uri_response_get_status_code(response)) : 0;
            page->screen.Tell({.kind = WebMessage::Finished, .a = status, .text = UriOf(view)});
        }
    }

    // Returning TRUE keeps WebKit from showing its own error page. The flag is set before the
    // early return, so a cancelled load ends with neither Failed nor Finished.
    static gboolean Failed(WebKitWebView*, WebKitLoadEvent, const char*, GError* error, Page* page) {
        page->hasFailed = true; // "finished" follows all the same
        // Another load has taken its place, or the page may not go there.
        if (g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED) ||
            g_error_matches(error, WEBKIT_POLICY_ERROR, WEBKIT_POLICY_ERROR_FRAME_LOAD_INTERRUPTED_BY_POLICY_CHANGE))
            return TRUE;
        page->screen.Tell({.kind = WebMessage::Failed, .a = error->code, .text = error->message});
        return TRUE;
    }
    static gboolean FailedToTrust(WebKitWebView*, const char*, GTlsCertificate*, GTlsCertificateFlags flags,
                                  Page* page) {
        page->hasFailed = true;
        // The flags are a bit set, so several reasons can arrive in one number: unknown issuer (1)
        // and expired (8) give 9.
        page->screen.Tell(
            {.kind = WebMessage::Failed, .a = static_cast<int>(flags), .text = "The certificate can't be trusted."});
        return TRUE;
    }
    static void Died(WebKitWebView*, WebKitWebProcessTerminationReason reason, Page* page) {
        // WebKit's reasons count from 0, so a crash gives -2, exceeded memory -3 and termination
        // through the API -4. This sits between -1 for a refused address and -5 for a timeout; a
        // further reason would collide with the latter.
        page->screen.Tell(
            {.kind = WebMessage::Failed, .a = -2 - static_cast<int>(reason), .text = "The page's process has ended."});
    }

    static gboolean Deny(WebKitWebView*, WebKitPermissionRequest* request, Page*) {
        webkit_permission_request_deny(request);
        return TRUE;
    }
    static gboolean NoFile(WebKitWebView*, WebKitFileChooserRequest* request, Page*) {
        webkit_file_chooser_request_cancel(request);
        return TRUE;
    }
    // TRUE counts as handled, which suppresses WebKit's own menu, print dialog or fullscreen.
    static gboolean Refuse() { return TRUE; }
    static void NoDownload(WebKitWebContext*, WebKitDownload* download, Page*) { webkit_download_cancel(download); }
};

Page::Page(HiddenScreen& screen) : screen(screen) {
    // Cookies and cache end with the program: the next learner on the device has nothing to do with them.
    auto* context = webkit_web_context_new_with_website_data_manager(webkit_website_data_manager_new_ephemeral());
    // Has to come before the first web process is started, hence before the view exists.
    webkit_web_context_set_sandbox_enabled(context, TRUE);
    webkit_web_context_set_cache_model(context, WEBKIT_CACHE_MODEL_DOCUMENT_BROWSER);
    g_signal_connect(context, "download-started", G_CALLBACK(Signals::NoDownload), this);

    auto* settings = webkit_settings_new_with_settings(
        "enable-webgl", FALSE, "enable-media-stream", FALSE, "enable-webrtc", FALSE, "enable-page-cache", FALSE,
        "enable-developer-extras", FALSE, "javascript-can-open-windows-automatically", FALSE,
        "allow-file-access-from-file-urls", FALSE, "hardware-acceleration-policy",
        WEBKIT_HARDWARE_ACCELERATION_POLICY_NEVER, nullptr);

    view = WEBKIT_WEB_VIEW(g_object_new(WEBKIT_TYPE_WEB_VIEW, "web-context", context, "settings", settings, nullptr));
    writing = WEBKIT_INPUT_METHOD_CONTEXT(g_object_new(writing_get_type(), nullptr));
    // Must precede handing the context to the view, whose focus callbacks report through this
    // pointer.
    reinterpret_cast<Writing*>(writing)->screen = &screen;
    webkit_web_view_set_input_method_context(view, writing);

    // G_CALLBACK erases the handler's type, so the compiler won't notice a wrong signature.
    // Handlers that need the page take it as their last parameter, where GObject puts the user
    // data.
    auto on = [&](const char* signal, auto* handler) { g_signal_connect(view, signal, G_CALLBACK(handler), this); };
    on("decide-policy", Signals::Decide);
    on("load-changed", Signals::Changed);
    on("load-failed", Signals::Failed);
    on("load-failed-with-tls-errors", Signals::FailedToTrust);
    on("web-process-terminated", Signals::Died);
    on("permission-request", Signals::Deny);
    on("run-file-chooser", Signals::NoFile);
    for (const char* signal : {"context-menu", "print", "enter-fullscreen"}) on(signal, Signals::Refuse);

    window = gtk_window_new(GTK_WINDOW_TOPLEVEL);
    gtk_window_set_decorated(GTK_WINDOW(window), FALSE);
    gtk_container_add(GTK_CONTAINER(window), GTK_WIDGET(view));
    // Key and Focus address the window; GTK passes their events on to the widget that holds the
    // focus.
    gtk_widget_grab_focus(GTK_WIDGET(view));
    // Comes last, when the view and its handlers are ready for messages.
    screen.Tell({.kind = WebMessage::Hello, .text = webkit_settings_get_user_agent(settings)});
}

void Page::Hear(const WebMessage& message) {
    switch (message.kind) {
        case WebMessage::Resize:
            Resize(message.a, message.b, message.c);
            break;
        case WebMessage::Load:
            // Seconds to wait for an answer. Zero or less keeps the former value.
            if (message.a > 0) patience = message.a;
            // Checked here as well because Decide refuses silently and would let "data:" or
            // "about:blank" pass.
            if (IsFromWeb(message.text.c_str())) webkit_web_view_load_uri(view, message.text.c_str());
            else
                screen.Tell({.kind = WebMessage::Failed, .a = -1, .text = "Only http and https addresses are opened."});
            break;
        case WebMessage::Stop:
            webkit_web_view_stop_loading(view);
            break;
        case WebMessage::SetUserAgent:
            webkit_settings_set_user_agent(webkit_web_view_get_settings(view), message.text.c_str());
            break;
        case WebMessage::SetLanguage: {
            // WebKit expects a list ended by null; here it holds one language.
            const char* languages[] = {message.text.c_str(), nullptr};
            webkit_web_context_set_preferred_languages(webkit_web_view_get_context(view), languages);
            break;
        }
        case WebMessage::ClearCookies:
            Clear(WEBKIT_WEBSITE_DATA_COOKIES);
            break;
        case WebMessage::ClearCache:
            // Everything but cookies, so local storage and databases go along with the cache.
            Clear(static_cast<WebKitWebsiteDataTypes>(WEBKIT_WEBSITE_DATA_ALL & ~WEBKIT_WEBSITE_DATA_COOKIES));
            break;
        case WebMessage::Visible:
            gtk_widget_set_visible(window, message.a);
            break;
        case WebMessage::Focus:
            Focus(message.a);
            break;
        case WebMessage::Type:
            Type(message.text);
            break;
        case WebMessage::KeyDown:
            Key(GDK_KEY_PRESS, static_cast<unsigned>(message.a), message.b);
            break;
        case WebMessage::KeyUp:
            Key(GDK_KEY_RELEASE, static_cast<unsigned>(message.a), message.b);
            break;
        default:
            break;
    }
}

void Page::WaitForAnswer(bool waits) {
    // The id is nonzero just while a timeout is pending. Zeroing it keeps a source from being
    // removed twice.
    if (timer) g_source_remove(std::exchange(timer, 0u));
    if (!waits) return;
    timer = g_timeout_add_seconds(
        static_cast<unsigned>(patience),
        [](gpointer data) -> gboolean {
            auto& page = *static_cast<Page*>(data);
            // Returning G_SOURCE_REMOVE ends this source, so its id must be forgotten before
            // stopping the load, which can lead back to WaitForAnswer.
            page.timer = 0;
            // The timeout is told once: stopping causes a cancellation, which Failed keeps to
            // itself.
            page.screen.Tell({.kind = WebMessage::Failed, .a = -5, .text = "timeout"});
            webkit_web_view_stop_loading(page.view);
            return G_SOURCE_REMOVE;
        },
        this);
}

void Page::Resize(int, int, int density) {
    // The hidden screen tells the window its size.
    webkit_web_view_set_zoom_level(view, density / 1000.0);
    gtk_widget_show_all(window);
}

void Page::Focus(bool hasFocus) {
    auto* event = gdk_event_new(GDK_FOCUS_CHANGE);
    // gdk_event_free releases the window, so the event needs its own reference. The window must
    // already be realized, as it is after Resize, or there is no GdkWindow to refer to.
    event->focus_change.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(window)));
    event->focus_change.in = hasFocus;
    gdk_event_set_device(event, gdk_seat_get_keyboard(gdk_display_get_default_seat(gdk_display_get_default())));
    gtk_main_do_event(event);
    gdk_event_free(event);
}

void Page::Key(GdkEventType type, unsigned symbol, int modifiers) {
    auto* event = gdk_event_new(type);
    event->key.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(window)));
    event->key.keyval = symbol;
    // Event times are in milliseconds, the clock in microseconds. The 32 bits wrap after about 49
    // days.
    event->key.time = static_cast<guint32>(g_get_monotonic_time() / 1000);
    // Bit 1 is Shift and bit 2 is Control, so 3 means both.
    event->key.state = (modifiers & 1 ? GDK_SHIFT_MASK : 0) | (modifiers & 2 ? GDK_CONTROL_MASK : 0);
    GdkKeymapKey* keys = nullptr;
    int count = 0;
    auto* keymap = gdk_keymap_get_for_display(gdk_display_get_default());
    // Takes the first physical key that yields the symbol. If the layout has none, the keycode
    // stays 0 and the symbol alone is sent.
    if (gdk_keymap_get_entries_for_keyval(keymap, symbol, &keys, &count) && count > 0)
        event->key.hardware_keycode = static_cast<guint16>(keys[0].keycode);
    g_free(keys);
    gdk_event_set_device(event, gdk_seat_get_keyboard(gdk_display_get_default_seat(gdk_display_get_default())));
    gtk_main_do_event(event);
    gdk_event_free(event);
}

void Page::Type(const std::string& text) {
    // Pages expect a key for each letter; longer texts come from input methods.
    if (g_utf8_strlen(text.c_str(), -1) == 1) {
        unsigned symbol = gdk_unicode_to_keyval(g_utf8_get_char(text.c_str()));
        Key(GDK_KEY_PRESS, symbol, 0);
        Key(GDK_KEY_RELEASE, symbol, 0);
    } else {
        // The view listens for this signal on its input method context and inserts the text where
        // the page is being edited.
        g_signal_emit_by_name(writing, "committed", text.c_str());
    }
}

void Page::Clear(WebKitWebsiteDataTypes types) {
    // A timespan of 0 means data of any age. The clearing runs asynchronously, and without a
    // callback its end isn't reported.
    webkit_website_data_manager_clear(webkit_web_view_get_website_data_manager(view), types, 0, nullptr, nullptr,
                                      nullptr);
}
