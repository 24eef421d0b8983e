/*
 * Runs a small Wayland display inside the process, so that web pages draw into memory shared with
 * the app instead of onto a real screen. A client's commit is copied into its surface, the changed
 * area is blended into the frame, and the app is told; its answer lets the clients draw again. In
 * the other direction, the app's messages become pointer, touch and size events. The tables of
 * requests reach the one State through a global pointer. After the constructor, the display's loop
 * works on a thread of its own, and State is used from there without locks.
 */
#include "HiddenScreen.h"

#include <sys/mman.h>
#include <unistd.h>
#include <wayland-server.h>

#include <list>

#include "xdg-shell-server.h"

using merivo::WebMessage;

namespace {

// A rectangle whose right and bottom edges lie outside it: with x = 0 and width = 10, it contains
// 9.9 but not 10. A width or height of zero or less means empty.
struct Box {
    int x = 0, y = 0, width = 0, height = 0;

    bool IsEmpty() const { return width <= 0 || height <= 0; }
    int Right() const { return x + width; }
    int Bottom() const { return y + height; }
    bool Contains(double px, double py) const { return px >= x && py >= y && px < Right() && py < Bottom(); }
    Box Moved(int dx, int dy) const { return {x + dx, y + dy, width, height}; }
    // Boxes that don't meet give a negative size, which counts as empty: 0 to 10 cut with 20 to 30
    // has a width of 10 - 20 = -10.
    Box Cut(const Box& other) const {
        int left = std::max(x, other.x), top = std::max(y, other.y);
        return {left, top, std::min(Right(), other.Right()) - left, std::min(Bottom(), other.Bottom()) - top};
    }
    // Grows to the smallest box around both, including what lies between them: {0, 0, 10, 10} and
    // {20, 0, 5, 5} make {0, 0, 25, 10}. Empty boxes are left out, as their position would stretch
    // the result.
    void Add(const Box& other) {
        if (other.IsEmpty()) return;
        if (IsEmpty()) {
            *this = other;
            return;
        }
        int left = std::min(x, other.x), top = std::min(y, other.y);
        *this = {left, top, std::max(Right(), other.Right()) - left, std::max(Bottom(), other.Bottom()) - top};
    }
};

// What a client draws on. Its resource owns it: it is made in create_surface and deleted when the
// resource goes. Requests fill the fields that wait, and Commit makes them count.
struct Surface {
    HiddenScreen* screen = nullptr;
    wl_resource* resource = nullptr;

    // Waits for the commit
    wl_resource* newBuffer = nullptr;
    // Kept apart from newBuffer because attaching no buffer is a change as well: it takes the
    // content away.
    bool hasNewBuffer = false;
    Box newDamage;
    std::vector<wl_resource*> newCallbacks;

    Box size; ///< of the content, in its own space
    // A copy of the client's buffer without gaps between rows, so pixel (x, y) is at y *
    // size.width + x.
    std::vector<uint32_t> pixels;

    // Its part
    Surface* parent = nullptr; ///< of popups and sub-surfaces
    int x = 0, y = 0;          ///< seen from the parent
    Box geometry;              ///< without shadows
    wl_resource *xdgSurface = nullptr, *topLevel = nullptr, *popup = nullptr, *subsurface = nullptr;
    // Tells whether the window or popup has had its first configure event; until then, a commit is
    // answered with one.
    bool isConfigured = false;
    bool isOwn = false; ///< of this process: one that a page has taken over must not draw over the rest

    /// The pointer's picture is a surface too, and nobody asks for it here.
    bool IsSeen() const { return isOwn && (topLevel || popup || subsurface); }
};

// Collects a client's wishes for the place of a popup; get_popup reads them once.
struct Positioner {
    Box anchor;
    int width = 1, height = 1, offsetX = 0, offsetY = 0;
    uint32_t side = 0, gravity = 0;
};

// Nothing checks the type here: T has to be what was given to Make for this resource.
template <class T>
T* Of(wl_resource* resource) {
    return static_cast<T*>(wl_resource_get_user_data(resource));
}

// The real tidying happens in the function that was set for the resource's end. It runs here as
// well as when the client goes away.
void Destroy(wl_client*, wl_resource* resource) { wl_resource_destroy(resource); }

// The argument list is open so that one function fits requests of different shapes. A request that
// needs no answer still needs a function in its table.
template <class... Args>
void Ignore(wl_client*, wl_resource*, Args...) {}

}

struct HiddenScreen::State {
    HiddenScreen& owner;
    // Gets the messages that the screen doesn't handle itself, and Resize in addition. It is
    // called on the display's thread.
    std::function<void(WebMessage)> other;
    wl_display* display = wl_display_create();
    // Is taken from the display, so it has to be declared after it.
    wl_event_loop* loop = wl_display_get_event_loop(display);
    wl_event_source* timer = nullptr;

    /// From the lowest to the topmost.
    std::list<Surface*> surfaces;
    std::vector<wl_resource*> callbacks; ///< wait for the next frame
    std::vector<wl_resource*> pointers, keyboards, touches, outputs;

    // The app's memory
    uint32_t* frame = nullptr;
    int width = 800, height = 600;
    // Needed to unmap the old memory once width and height have changed.
    size_t frameBytes = 0;
    // What has changed since the last frame was written, in places on the screen.
    Box damage;
    // True from telling the app of a frame until Taken or Resize arrives. In between, the frame
    // must not be written to, and changes gather in damage.
    bool isBeingRead = false;

    // The pointer
    Surface* under = nullptr;
    // How many buttons are held. While it is above zero, the pointer stays with its surface.
    int buttons = 0;
    // The surface on which each finger came down, or null if there was none or it has gone since.
    std::map<int, Surface*> fingers;

    explicit State(HiddenScreen& owner) : owner(owner) {}

    static uint32_t Now() {
        using namespace std::chrono;
        // Cut to 32 bits, so it starts again from 0 after about 49 days; it is good for
        // differences, not as a time of day.
        return static_cast<uint32_t>(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
    }
    uint32_t Serial() { return wl_display_next_serial(display); }

    // Frames

    static std::pair<int, int> PlaceOf(const Surface& surface) {
        // Adds up the offsets from the surface to its outermost parent. Take a window with
        // geometry at 10 and a popup with x = 50 and geometry at 5: 50 - 5 + 10 for the popup and
        // -10 for the window make 45, so the popup's visible part begins at 50.
        int x = 0, y = 0;
        for (auto* part = &surface; part; part = part->parent) {
            x += part->x;
            y += part->y;
            // Places are seen from the visible part.
            if (part->xdgSurface) x -= part->geometry.x, y -= part->geometry.y;
            // A popup's place counts from the visible part of its parent. This cancels what the
            // parent takes off in the next round; sub-surfaces count from the parent's full
            // surface and go without it.
            if (part->popup && part->parent) x += part->parent->geometry.x, y += part->parent->geometry.y;
        }
        return {x, y};
    }

    // Takes an area in the surface's own space and notes it in that of the screen. It uses the
    // surface's present place and role, so it has to be called before these are changed or
    // cleared.
    void Damage(const Surface& surface, const Box& area) {
        if (!surface.IsSeen()) return;
        auto [x, y] = PlaceOf(surface);
        damage.Add(area.Moved(x, y).Cut({0, 0, width, height}));
    }

    void Commit(Surface& surface) {
        // Comes first, so that callbacks are answered also for a commit that carries no new
        // picture.
        callbacks.insert(callbacks.end(), surface.newCallbacks.begin(), surface.newCallbacks.end());
        surface.newCallbacks.clear();
        // The first commit of a window or popup asks for its size. The client has to wait for this
        // answer before it attaches a buffer.
        if (surface.xdgSurface && !surface.isConfigured) return Configure(surface);
        if (std::exchange(surface.hasNewBuffer, false)) Take(surface);
        surface.newDamage = {};
        // Needed even when nothing was drawn: it then sets the timer that answers the callbacks.
        ShowChanges();
    }

    void Take(Surface& surface) {
        wl_resource* resource = std::exchange(surface.newBuffer, nullptr);
        auto* buffer = resource ? wl_shm_buffer_get(resource) : nullptr;
        // Reached when the content was taken away, or when the buffer is not in shared memory and
        // can't be read here. In both cases the surface becomes empty.
        if (!buffer) {
            // Uses the old size, so it has to come before the size is cleared; otherwise the old
            // picture would stay in the frame.
            Damage(surface, surface.size);
            surface.size = {};
            surface.pixels = {};
            if (resource) wl_buffer_send_release(resource);
            return;
        }
        Box size{0, 0, wl_shm_buffer_get_width(buffer), wl_shm_buffer_get_height(buffer)};
        // Clients may report damage that reaches beyond the buffer; only rows and columns within
        // it may be copied.
        Box changed = surface.newDamage.Cut(size);
        if (size.width != surface.size.width || size.height != surface.size.height) {
            // The old area is noted before the size changes, so that what lies beneath comes back
            // where the surface has shrunk. The new buffer is then copied as a whole.
            Damage(surface, surface.size);
            surface.size = changed = size;
            surface.pixels.assign(static_cast<size_t>(size.width) * size.height, 0);
        }
        bool hasAlpha = wl_shm_buffer_get_format(buffer) == WL_SHM_FORMAT_ARGB8888;
        // Counts bytes and may be more than four times the width, so rows are found in bytes and
        // then read as pixels.
        int stride = wl_shm_buffer_get_stride(buffer);
        // Until the matching end, libwayland deals with a client that makes its memory smaller
        // while it is being read.
        wl_shm_buffer_begin_access(buffer);
        auto* from = static_cast<const char*>(wl_shm_buffer_get_data(buffer));
        for (int y = changed.y; y < changed.Bottom(); y++) {
            auto* row = reinterpret_cast<const uint32_t*>(from + static_cast<size_t>(y) * stride) + changed.x;
            auto* to = &surface.pixels[static_cast<size_t>(y) * size.width + changed.x];
            // With alpha the pixels are taken as they are. In the other case the top byte has no
            // meaning, so it is set to opaque.
            if (hasAlpha) std::copy_n(row, changed.width, to);
            else
                for (int x = 0; x < changed.width; x++) to[x] = row[x] | 0xff000000;
        }
        wl_shm_buffer_end_access(buffer);
        // The pixels are copied, so the client may draw into its buffer again at once.
        wl_buffer_send_release(resource);
        Damage(surface, changed);
    }

    /// Writes what has changed for the app, unless it still reads.
    void ShowChanges() {
        // The damage is kept, and Taken calls this again.
        if (isBeingRead) return;
        Box area = std::exchange(damage, Box{}).Cut({0, 0, width, height});
        // With nothing to draw, the app gets no frame and sends no Taken, so a timer of 16
        // milliseconds lets waiting clients go on.
        if (area.IsEmpty() || !frame) {
            if (!callbacks.empty()) wl_event_source_timer_update(timer, 16);
            return;
        }
        // Goes from the lowest to the topmost, as blending needs what is beneath to be there
        // already.
        for (auto* surface : surfaces) {
            if (!surface->IsSeen()) continue;
            auto [left, top] = PlaceOf(*surface);
            Box part = surface->size.Moved(left, top).Cut(area);
            if (part.IsEmpty()) continue;
            for (int y = part.y; y < part.Bottom(); y++) {
                auto* from = &surface->pixels[static_cast<size_t>(y - top) * surface->size.width + (part.x - left)];
                // The app's rows run from bottom to top: with a height of 600, row 0 of the screen
                // is row 599 of the frame.
                auto* to = frame + static_cast<size_t>(height - 1 - y) * width + part.x;
                // Windows are the ground and replace what was there; popups and sub-surfaces are
                // blended over it.
                if (surface->topLevel)
                    for (int x = 0; x < part.width; x++) to[x] = Turned(from[x]) | 0xff000000;
                else
                    for (int x = 0; x < part.width; x++) to[x] = Over(Turned(from[x]), to[x]);
            }
        }
        isBeingRead = true;
        // Told in the app's direction too: an area from y = 10 with a height of 20 on a screen of
        // 600 begins at 600 - 30 = 570.
        owner.Tell({WebMessage::Frame, area.x, height - area.Bottom(), area.width, area.height});
    }
    /// The app has red in the lowest byte, the window system blue.
    static uint32_t Turned(uint32_t color) {
        // Red and blue change places while alpha and green stay: 0xff112233 becomes 0xff332211.
        return (color & 0xff00ff00) | (color >> 16 & 0xff) | (color & 0xff) << 16;
    }
    // Expects colors already multiplied by their alpha, so the upper one is added as it is. With
    // alpha 0x80, clear is 127: a byte of 0x80 over 0 stays 0x80, and 0 over 0xff becomes 127. The
    // minimum keeps a sum above 255 from running into the next byte.
    static uint32_t Over(uint32_t color, uint32_t below) {
        uint32_t clear = 255 - (color >> 24), sum = 0;
        if (clear == 0) return color;
        for (int shift = 0; shift < 32; shift += 8)
            sum |= std::min(255u, (color >> shift & 0xff) + (below >> shift & 0xff) * clear / 255) << shift;
        return sum | 0xff000000;
    }

    /// Lets the page draw the next frame.
    void FrameIsOver() {
        // The list is emptied before the loop, since destroying a callback runs a function that
        // erases it from this very list.
        for (auto* callback : std::exchange(callbacks, {})) {
            wl_callback_send_done(callback, Now());
            wl_resource_destroy(callback);
        }
    }

    // Windows

    void Configure(Surface& surface) {
        surface.isConfigured = true;
        // A window is told to fill the screen and to be active. Popups have had their size in
        // get_popup and need just the last event.
        if (surface.topLevel) {
            wl_array states;
            wl_array_init(&states);
            for (uint32_t value : {XDG_TOPLEVEL_STATE_ACTIVATED, XDG_TOPLEVEL_STATE_MAXIMIZED})
                *static_cast<uint32_t*>(wl_array_add(&states, sizeof value)) = value;
            xdg_toplevel_send_configure(surface.topLevel, width, height, &states);
            wl_array_release(&states);
            // Tells the window's client that it has the keyboard, with no key held.
            for (auto* keyboard : keyboards) {
                if (!HasSameOwner(keyboard, &surface)) continue;
                wl_array none;
                wl_array_init(&none);
                wl_keyboard_send_enter(keyboard, Serial(), surface.resource, &none);
            }
        }
        // Has to come last, as it closes the group of events above.
        xdg_surface_send_configure(surface.xdgSurface, Serial());
    }

    // Takes over the file of the app's new memory. The windows are asked for the new size and draw
    // it in later commits; until then the old pixels are shown in the new frame.
    void Resize(int newWidth, int newHeight, int file) {
        // Needs the old frameBytes, so it has to come before the next line.
        if (frame) munmap(frame, frameBytes);
        frameBytes = static_cast<size_t>(newWidth) * newHeight * 4;
        void* memory = mmap(nullptr, frameBytes, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
        // The mapping stays valid after the file is closed.
        close(file);
        // Without memory, ShowChanges writes nothing until another Resize brings some.
        frame = memory == MAP_FAILED ? nullptr : static_cast<uint32_t*>(memory);
        width = newWidth;
        height = newHeight;
        damage = {0, 0, width, height};
        // The new memory has not been told to the app as a frame yet, so there is no Taken to wait
        // for.
        isBeingRead = false;
        for (auto* surface : surfaces)
            if (surface->topLevel) Configure(*surface);
        ShowChanges();
    }

    // Pointers

    Surface* FindAt(double x, double y) {
        // Goes backwards, so that the topmost surface wins. Its whole size counts, shadows
        // included, as input regions are ignored.
        for (auto i = surfaces.rbegin(); i != surfaces.rend(); ++i) {
            auto [left, top] = PlaceOf(**i);
            if ((*i)->IsSeen() && (*i)->size.Contains(x - left, y - top)) return *i;
        }
        return nullptr;
    }
    static wl_fixed_t Local(double value, int start) { return wl_fixed_from_double(value - start); }
    /// The page's own process has pointers too.
    static bool HasSameOwner(wl_resource* one, const Surface* surface) {
        // Events may name only surfaces of the client they are sent to. Without a surface the
        // answer is no, so a pointer over nothing sends nothing.
        return surface && wl_resource_get_client(one) == wl_resource_get_client(surface->resource);
    }
    template <class Function>
    void EachPointer(const Surface* at, Function call) {
        for (auto* pointer : pointers) {
            if (!HasSameOwner(pointer, at)) continue;
            call(pointer);
            // Closes the group, so that the client takes the events of one call together.
            wl_pointer_send_frame(pointer);
        }
    }

    void MovePointer(double x, double y) {
        // While a button is held, the surface it was pressed on keeps the pointer, even outside
        // its edges, so that dragging a scroll bar or marking text goes on.
        Surface* now = buttons > 0 ? under : FindAt(x, y);
        if (now != under) LeavePointer();
        if (!now) return;
        auto [left, top] = PlaceOf(*now);
        // After LeavePointer, under is null, so a change of surface counts as an entry. The enter
        // event has to reach the client before the first motion.
        bool enters = std::exchange(under, now) != now;
        EachPointer(now, [&](wl_resource* pointer) {
            if (enters) wl_pointer_send_enter(pointer, Serial(), now->resource, Local(x, left), Local(y, top));
            wl_pointer_send_motion(pointer, Now(), Local(x, left), Local(y, top));
        });
    }
    void LeavePointer() {
        if (auto* old = std::exchange(under, nullptr))
            EachPointer(old, [&](wl_resource* pointer) { wl_pointer_send_leave(pointer, Serial(), old->resource); });
    }
    void PressPointer(int button, bool isDown) {
        constexpr uint32_t codes[] = {0x110, 0x111, 0x112};
        // A release without a press that was seen must not make the count negative, as later
        // presses would then not hold the surface.
        buttons = std::max(0, buttons + (isDown ? 1 : -1));
        EachPointer(under, [&](wl_resource* pointer) {
            // A number outside 0 to 2 is taken as the nearest of them.
            wl_pointer_send_button(pointer, Serial(), Now(), codes[std::clamp(button, 0, 2)], isDown);
        });
    }
    void ScrollPointer(int right, int up) {
        // Wayland counts downwards, hence the sign: 120 up is sent as -12, and 120 to the right as
        // 12.
        EachPointer(under, [&](wl_resource* pointer) {
            // Ten units to a notch.
            if (up)
                wl_pointer_send_axis(pointer, Now(), WL_POINTER_AXIS_VERTICAL_SCROLL, wl_fixed_from_double(-up / 10.0));
            if (right)
                wl_pointer_send_axis(pointer, Now(), WL_POINTER_AXIS_HORIZONTAL_SCROLL,
                                     wl_fixed_from_double(right / 10.0));
        });
    }
    void Touch(const WebMessage& message) {
        int finger = message.c;
        // The surface is chosen when the finger comes down and kept until it is lifted, wherever
        // it moves in between.
        if (message.kind == WebMessage::TouchDown) fingers[finger] = FindAt(message.a, message.b);
        Surface* surface = fingers[finger];
        // Nobody was under the finger, or the surface has gone since then.
        if (!surface) return;
        auto [left, top] = PlaceOf(*surface);
        auto x = Local(message.a, left), y = Local(message.b, top);
        for (auto* touch : touches) {
            if (!HasSameOwner(touch, surface)) continue;
            if (message.kind == WebMessage::TouchDown)
                wl_touch_send_down(touch, Serial(), Now(), surface->resource, finger, x, y);
            else if (message.kind == WebMessage::TouchMove) wl_touch_send_motion(touch, Now(), finger, x, y);
            else wl_touch_send_up(touch, Serial(), Now(), finger);
            wl_touch_send_frame(touch);
        }
        // Comes after the loop, which still needs the surface to send the end of the touch.
        if (message.kind == WebMessage::TouchUp) fingers.erase(finger);
    }

    void Hear(WebMessage& message) {
        switch (message.kind) {
            case WebMessage::Resize:
                Resize(message.a, message.b, message.file);
                // The file in the message has been mapped and closed by now, so what is passed on
                // is of use for the size.
                other(message);
                break;
            case WebMessage::Taken:
                // Has to come before ShowChanges, which would otherwise return at once. Clients
                // are let go first, and then what has gathered in the meantime is shown.
                isBeingRead = false;
                FrameIsOver();
                ShowChanges();
                break;
            case WebMessage::Move:
                MovePointer(message.a, message.b);
                break;
            case WebMessage::Press:
            case WebMessage::Release:
                // A press finds its surface here because no button is counted yet. For a release
                // the button still counts, so it reaches the surface that got the press.
                MovePointer(message.a, message.b);
                PressPointer(message.c, message.kind == WebMessage::Press);
                break;
            case WebMessage::Leave:
                LeavePointer();
                break;
            case WebMessage::Scroll:
                MovePointer(message.a, message.b);
                ScrollPointer(message.c, message.d);
                break;
            case WebMessage::TouchDown:
            case WebMessage::TouchMove:
            case WebMessage::TouchUp:
                Touch(message);
                break;
            default:
                other(std::move(message));
        }
    }

    // Has to run before the surface is deleted: it clears the pointers to it from the list, the
    // pointer, the fingers and its children.
    void Forget(Surface& surface) {
        Damage(surface, surface.size);
        // Comes after Damage and before ShowChanges, so that the area is drawn again without the
        // surface.
        surfaces.remove(&surface);
        if (under == &surface) under = nullptr;
        for (auto& [finger, touched] : fingers)
            if (touched == &surface) touched = nullptr;
        for (auto* child : surfaces)
            if (child->parent == &surface) child->parent = nullptr;
        ShowChanges();
    }
    /// On top of all others.
    void Show(Surface& surface) {
        // Keeps the surface from being listed twice, which would draw it twice.
        surfaces.remove(&surface);
        surfaces.push_back(&surface);
    }

    void AddGlobals();
};

namespace {

// The tables below hold plain functions without data of their own, so they reach the state through
// this. It is set before the first global is offered.
HiddenScreen::State* screen; // one in a process

// Makes an object at a client's request, with the version of the object it was asked through. The
// function for its end also runs when the client disconnects, so it has to remove what still
// points to the resource.
wl_resource* Make(wl_client* client, const wl_interface& type, wl_resource* like, uint32_t id, const void* requests,
                  void* data = nullptr, wl_resource_destroy_func_t end = nullptr) {
    wl_resource* made = wl_resource_create(client, &type, wl_resource_get_version(like), id);
    wl_resource_set_implementation(made, requests, data, end);
    return made;
}

void Erase(std::vector<wl_resource*>& list, wl_resource* resource) { std::erase(list, resource); }

// What a window is made of

const struct wl_region_interface region = {Destroy, Ignore, Ignore};

// Attach, damage and frame merely gather in the surface; commit puts them to use together, so a
// half-finished picture is not shown.
const struct wl_surface_interface surfaceRequests = {
    .destroy = Destroy,
    .attach =
        [](wl_client*, wl_resource* resource, wl_resource* buffer, int32_t, int32_t) {
            Of<Surface>(resource)->newBuffer = buffer;
            Of<Surface>(resource)->hasNewBuffer = true;
        },
    .damage = [](wl_client*, wl_resource* resource, int32_t x, int32_t y, int32_t width,
                 int32_t height) { Of<Surface>(resource)->newDamage.Add({x, y, width, height}); },
    .frame =
        [](wl_client* client, wl_resource* resource, uint32_t id) {
            auto* callback = wl_resource_create(client, &wl_callback_interface, 1, id);
            wl_resource_set_implementation(callback, nullptr, nullptr, [](wl_resource* gone) {
                // Before the commit the callback waits in its surface, afterwards in the screen's
                // list, so both are searched.
                Erase(screen->callbacks, gone);
                for (auto* surface : screen->surfaces) Erase(surface->newCallbacks, gone);
            });
            Of<Surface>(resource)->newCallbacks.push_back(callback);
        },
    .set_opaque_region = Ignore,
    .set_input_region = Ignore,
    .commit = [](wl_client*, wl_resource* resource) { screen->Commit(*Of<Surface>(resource)); },
    .set_buffer_transform = Ignore,
    .set_buffer_scale = Ignore,
    .damage_buffer = [](wl_client*, wl_resource* resource, int32_t x, int32_t y, int32_t width,
                        int32_t height) { Of<Surface>(resource)->newDamage.Add({x, y, width, height}); },
    .offset = Ignore,
};

const struct wl_compositor_interface compositor = {
    .create_surface =
        [](wl_client* client, wl_resource* resource, uint32_t id) {
            auto* surface = new Surface;
            surface->resource =
                Make(client, wl_surface_interface, resource, id, &surfaceRequests, surface, [](wl_resource* gone) {
                    // Forget still reads the surface, so it has to come before the delete.
                    screen->Forget(*Of<Surface>(gone));
                    delete Of<Surface>(gone);
                });
            pid_t process;
            wl_client_get_credentials(client, &process, nullptr, nullptr);
            // Compares the process at the other end of the connection with this one. Surfaces of
            // other processes are kept but not shown and get no pointer.
            surface->isOwn = process == getpid();
            screen->surfaces.push_back(surface);
        },
    .create_region = [](wl_client* client, wl_resource* resource,
                        uint32_t id) { Make(client, wl_region_interface, resource, id, &region); },
};

// Requests to change the order are ignored: a sub-surface goes on top when it gets its role, and
// set_position takes effect at once.
const struct wl_subsurface_interface subsurface = {
    .destroy = Destroy,
    .set_position =
        [](wl_client*, wl_resource* resource, int32_t x, int32_t y) {
            if (auto* surface = Of<Surface>(resource)) surface->x = x, surface->y = y;
        },
    .place_above = Ignore,
    .place_below = Ignore,
    .set_sync = Ignore,
    .set_desync = Ignore,
};

const struct wl_subcompositor_interface subcompositor = {
    .destroy = Destroy,
    .get_subsurface =
        [](wl_client* client, wl_resource* resource, uint32_t id, wl_resource* child, wl_resource* parent) {
            auto* surface = Of<Surface>(child);
            surface->parent = Of<Surface>(parent);
            surface->subsurface =
                Make(client, wl_subsurface_interface, resource, id, &subsurface, surface, [](wl_resource* gone) {
                    // Looks for the resource in the list instead of using its data, since the
                    // surface may have been deleted first.
                    for (auto* surface : screen->surfaces)
                        if (surface->subsurface == gone) surface->subsurface = nullptr;
                });
            screen->Show(*surface);
        },
};

// Windows and menus

const struct xdg_positioner_interface positioner = {
    .destroy = Destroy,
    .set_size =
        [](wl_client*, wl_resource* resource, int32_t width, int32_t height) {
            Of<Positioner>(resource)->width = width;
            Of<Positioner>(resource)->height = height;
        },
    .set_anchor_rect = [](wl_client*, wl_resource* resource, int32_t x, int32_t y, int32_t width,
                          int32_t height) { Of<Positioner>(resource)->anchor = {x, y, width, height}; },
    .set_anchor = [](wl_client*, wl_resource* resource, uint32_t side) { Of<Positioner>(resource)->side = side; },
    .set_gravity = [](wl_client*, wl_resource* resource, uint32_t to) { Of<Positioner>(resource)->gravity = to; },
    .set_constraint_adjustment = Ignore,
    .set_offset =
        [](wl_client*, wl_resource* resource, int32_t x, int32_t y) {
            Of<Positioner>(resource)->offsetX = x;
            Of<Positioner>(resource)->offsetY = y;
        },
    .set_reactive = Ignore,
    .set_parent_size = Ignore,
    .set_parent_configure = Ignore,
};

/// -1, 0 or 1 for each axis. The numbers of anchors and gravities are the same.
std::pair<int, int> Towards(uint32_t side) {
    // In the order of the protocol's numbers: 6, for example, is the bottom left and gives -1 and
    // 1. Numbers above 8 are taken as 8.
    constexpr std::pair<int, int> all[] = {{0, 0},   {0, -1}, {0, 1},  {-1, 0}, {1, 0},
                                           {-1, -1}, {-1, 1}, {1, -1}, {1, 1}};
    return all[std::min(side, 8u)];
}

// A page's wishes for its title, size or state change nothing; the size of a window comes from
// Configure.
const struct xdg_toplevel_interface topLevel = {Destroy, Ignore, Ignore, Ignore, Ignore, Ignore, Ignore,
                                                Ignore,  Ignore, Ignore, Ignore, Ignore, Ignore, Ignore};
const struct xdg_popup_interface popup = {Destroy, Ignore, Ignore};

const struct xdg_surface_interface xdgSurface = {
    .destroy = Destroy,
    .get_toplevel =
        [](wl_client* client, wl_resource* resource, uint32_t id) {
            auto* surface = Of<Surface>(resource);
            surface->topLevel =
                Make(client, xdg_toplevel_interface, resource, id, &topLevel, surface, [](wl_resource* gone) {
                    for (auto* surface : screen->surfaces)
                        if (surface->topLevel == gone) surface->topLevel = nullptr;
                });
        },
    .get_popup =
        [](wl_client* client, wl_resource* resource, uint32_t id, wl_resource* parent, wl_resource* place) {
            auto* surface = Of<Surface>(resource);
            auto& wanted = *Of<Positioner>(place);
            // Has to be set before the popup is shown, as PlaceOf follows it to find the place on
            // the screen.
            surface->parent = parent ? Of<Surface>(parent) : nullptr;
            surface->popup = Make(client, xdg_popup_interface, resource, id, &popup, surface, [](wl_resource* gone) {
                for (auto* surface : screen->surfaces)
                    if (surface->popup == gone) surface->popup = nullptr;
            });
            auto [sideX, sideY] = Towards(wanted.side);
            auto [toX, toY] = Towards(wanted.gravity);
            // The side picks a point on the anchor and the gravity the direction in which the
            // popup grows. With an anchor at 100, 80 wide, and a popup of 200, the right side
            // gives 180. Gravity to the right keeps 180; to the left it makes 180 - 200 = -20,
            // which is then moved to 0.
            int x =
                wanted.anchor.x + wanted.anchor.width * (sideX + 1) / 2 + wanted.width * (toX - 1) / 2 + wanted.offsetX;
            int y = wanted.anchor.y + wanted.anchor.height * (sideY + 1) / 2 + wanted.height * (toY - 1) / 2 +
                    wanted.offsetY;
            // Made no larger than the screen first, so that the upper limit of the clamps below
            // can't fall under 0.
            int height = std::min(wanted.height, screen->height), width = std::min(wanted.width, screen->width);
            surface->x = std::clamp(x, 0, screen->width - width);
            surface->y = std::clamp(y, 0, screen->height - height);
            screen->Show(*surface);
            // Gives the place and size after the corrections. The event that closes the group
            // follows from Configure at the popup's first commit.
            xdg_popup_send_configure(surface->popup, surface->x, surface->y, width, height);
        },
    .set_window_geometry = [](wl_client*, wl_resource* resource, int32_t x, int32_t y, int32_t width,
                              int32_t height) { Of<Surface>(resource)->geometry = {x, y, width, height}; },
    .ack_configure = Ignore,
};

const struct xdg_wm_base_interface shell = {
    .destroy = Destroy,
    .create_positioner =
        [](wl_client* client, wl_resource* resource, uint32_t id) {
            // The positioner belongs to its resource and is deleted with it.
            Make(client, xdg_positioner_interface, resource, id, &positioner, new Positioner,
                 [](wl_resource* gone) { delete Of<Positioner>(gone); });
        },
    .get_xdg_surface =
        [](wl_client* client, wl_resource* resource, uint32_t id, wl_resource* of) {
            auto* surface = Of<Surface>(of);
            // Lets the next commit be answered with a configure event, also for a surface that had
            // a role before.
            surface->isConfigured = false;
            surface->xdgSurface =
                Make(client, xdg_surface_interface, resource, id, &xdgSurface, surface, [](wl_resource* gone) {
                    for (auto* surface : screen->surfaces)
                        if (surface->xdgSurface == gone) surface->xdgSurface = nullptr;
                });
        },
    .pong = Ignore,
};

// Pointer, keys and touch

const struct wl_pointer_interface pointer = {Ignore, Destroy};
const struct wl_keyboard_interface keyboard = {Destroy};
const struct wl_touch_interface touch = {Destroy};

// The pointers, keyboards and touches that clients ask for are listed until their resources end.
// They hold no surface; HasSameOwner matches them by client when an event is sent.
const struct wl_seat_interface seat = {
    .get_pointer =
        [](wl_client* client, wl_resource* resource, uint32_t id) {
            screen->pointers.push_back(Make(client, wl_pointer_interface, resource, id, &pointer, nullptr,
                                            [](wl_resource* gone) { Erase(screen->pointers, gone); }));
        },
    .get_keyboard =
        [](wl_client* client, wl_resource* resource, uint32_t id) {
            screen->keyboards.push_back(Make(client, wl_keyboard_interface, resource, id, &keyboard, nullptr,
                                             [](wl_resource* gone) { Erase(screen->keyboards, gone); }));
        },
    .get_touch =
        [](wl_client* client, wl_resource* resource, uint32_t id) {
            screen->touches.push_back(Make(client, wl_touch_interface, resource, id, &touch, nullptr,
                                           [](wl_resource* gone) { Erase(screen->touches, gone); }));
        },
    .release = Destroy,
};

const struct wl_output_interface output = {Destroy};

// GTK wants these to be there; nothing is copied or dragged.

const struct wl_data_source_interface dataSource = {Ignore, Destroy, Ignore};
const struct wl_data_device_interface dataDevice = {Ignore, Ignore, Destroy};
const struct wl_data_device_manager_interface dataManager = {
    .create_data_source = [](wl_client* client, wl_resource* resource,
                             uint32_t id) { Make(client, wl_data_source_interface, resource, id, &dataSource); },
    .get_data_device = [](wl_client* client, wl_resource* resource, uint32_t id,
                          wl_resource*) { Make(client, wl_data_device_interface, resource, id, &dataDevice); },
};

// The type and the table are template arguments because the function given to libwayland can't
// capture them. The greeting travels as the data pointer instead and runs as soon as a client has
// bound the object.
template <const wl_interface& type, const auto& requests>
void Offer(int version, void (*greet)(wl_resource*) = nullptr) {
    wl_global_create(screen->display, &type, version, reinterpret_cast<void*>(greet),
                     [](wl_client* client, void* data, uint32_t version, uint32_t id) {
                         auto* made = wl_resource_create(client, &type, static_cast<int>(version), id);
                         wl_resource_set_implementation(made, &requests, nullptr, nullptr);
                         if (data) reinterpret_cast<void (*)(wl_resource*)>(data)(made);
                     });
}

}

// The numbers are the highest versions a client may bind. Raising one lets clients send newer
// requests, so the tables need functions for them first.
void HiddenScreen::State::AddGlobals() {
    // Lets clients share memory for their buffers, the kind that Take can read.
    wl_display_init_shm(display);
    Offer<wl_compositor_interface, compositor>(4);
    Offer<wl_subcompositor_interface, subcompositor>(1);
    Offer<wl_data_device_manager_interface, dataManager>(3);
    Offer<xdg_wm_base_interface, shell>(1);
    Offer<wl_output_interface, output>(2, [](wl_resource* made) {
        wl_output_send_geometry(made, 0, 0, 300, 200, 0, "", "", 0);
        // A fixed size that doesn't follow the app's; windows learn the real one from Configure.
        wl_output_send_mode(made, WL_OUTPUT_MODE_CURRENT, 8192, 8192, 60000);
        wl_output_send_scale(made, 1);
        wl_output_send_done(made);
    });
    Offer<wl_seat_interface, seat>(5, [](wl_resource* made) {
        // Clients ask for pointers, keyboards and touches according to what is announced here.
        wl_seat_send_capabilities(made,
                                  WL_SEAT_CAPABILITY_POINTER | WL_SEAT_CAPABILITY_KEYBOARD | WL_SEAT_CAPABILITY_TOUCH);
        wl_seat_send_name(made, "app");
    });
}

HiddenScreen::HiddenScreen(int appSocket, std::function<void(WebMessage)> other)
    : app(appSocket), state(std::make_unique<State>(*this)) {
    // Has to come before AddGlobals, which already uses the pointer to reach the display.
    screen = state.get();
    state->other = std::move(other);
    state->AddGlobals();
    // Made without being started; ShowChanges sets it when callbacks wait and there is nothing to
    // draw.
    state->timer = wl_event_loop_add_timer(
        state->loop,
        [](void* data) {
            static_cast<State*>(data)->FrameIsOver();
            return 0;
        },
        state.get());
    const char* name = wl_display_add_socket_auto(state->display);
    if (!name) throw std::runtime_error("There is no place for the hidden screen's socket.");
    // Clients opened from here on, in this process or in those it starts, find the display by this
    // name, so the screen has to be made before them.
    setenv("WAYLAND_DISPLAY", name, 1);
    wl_event_loop_add_fd(
        state->loop, appSocket, WL_EVENT_READABLE,
        [](int, uint32_t, void* data) {
            auto& state = *static_cast<State*>(data);
            // Several messages may be waiting, so it reads until there is nothing left.
            for (WebMessage message;;) {
                auto result = state.owner.app.Receive(message);
                if (result == merivo::WebChannel::Result::Gone) _exit(0); // nobody is left to see the page
                if (result == merivo::WebChannel::Result::Nothing) return 0;
                state.Hear(message);
            }
        },
        state.get());
    // Comes last, when the globals, the timer and the app's socket are in place. From here on,
    // messages are heard and passed on in this thread.
    thread = std::thread([this] { wl_display_run(state->display); });
}

// The thread works on the state, so it has to be over before the members are destroyed.
HiddenScreen::~HiddenScreen() {
    wl_display_terminate(state->display);
    thread.join();
}
