#include <sys/prctl.h>
#include <unistd.h>

#include <csignal>

#include "HiddenScreen.h"
#include "Page.h"

/// merivo-web SOCKET RUNTIME-FOLDER shows web pages for the app at the other end of the socket.
int main(int count, char** arguments) {
    if (count != 3) return 2;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    setenv("XDG_RUNTIME_DIR", arguments[2], 1);
    setenv("GDK_BACKEND", "wayland", 1);
    setenv("GTK_A11Y", "none", 1);
    setenv("NO_AT_BRIDGE", "1", 1);
    setenv("GIO_USE_PORTALS", "0", 1);
    setenv("GSETTINGS_BACKEND", "memory", 1);
    setenv("GTK_USE_PORTAL", "0", 1);
    for (const char* name : {"DISPLAY", "DBUS_SESSION_BUS_ADDRESS", "GTK_MODULES", "GTK_THEME"}) unsetenv(name);

    static Page* page = nullptr;
    struct Call {
        merivo::WebMessage message;
    };
    HiddenScreen screen(std::atoi(arguments[1]), [](merivo::WebMessage message) {
        // Not g_main_context_invoke: that runs it here as long as the main loop doesn't.
        g_idle_add_full(
            G_PRIORITY_DEFAULT,
            [](gpointer data) -> gboolean {
                page->Hear(static_cast<Call*>(data)->message);
                return G_SOURCE_REMOVE;
            },
            new Call{std::move(message)}, [](gpointer data) { delete static_cast<Call*>(data); });
    });
    if (!gtk_init_check(&count, &arguments)) return 3;
    // What browsers say to those who look into their insides.
    if (!std::freopen("/dev/null", "w", stderr)) return 3;
    page = new Page(screen);
    gtk_main();
}
