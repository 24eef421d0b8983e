#include "engine/drawing/Renderer.h"

#include <GLES3/gl3.h>

#include "engine/cameras/Volume.h"
#include "engine/core/Exceptions.h"
#include "engine/core/MemoryAhead.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/GraphicsProgram.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureStore.h"
#include "engine/drawing/Screen.h"
#include "engine/drawing/ScreenArea.h"
#include "engine/drawing/SoftView.h"
#include "engine/drawing/StillInterface.h"
#include "engine/time/Clock.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiPainter.h"

namespace merivo {

void Picture::Changed() {
    version++;
    if (uploaded) DisplayList::TouchLooks();
}

namespace {

void CheckTarget(int width, int height) {
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        throw InvalidOperationException("The driver has no memory for " + std::to_string(width) + " × " +
                                        std::to_string(height) + " pixels.");
}

/// What a camera draws to: colour and depth. A graphics card takes several samples for each pixel, so that every edge
/// is soft; the processor has no time for that.
class CameraTarget {
public:
    CameraTarget() = default;
    CameraTarget(const CameraTarget&) = delete;
    ~CameraTarget() { Release(); }

    void Begin(int newWidth, int newHeight) {
        if (newWidth != width || newHeight != height) {
            Release();
            width = newWidth;
            height = newHeight;
            Make();
        }
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glViewport(0, 0, width, height);
    }
    /// To the same place of another target.
    void CopyTo(unsigned other, const IntRect& part) const {
        int right = part.x + part.width, top = part.y + part.height;
        glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, other);
        glBlitFramebuffer(part.x, part.y, right, top, part.x, part.y, right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }

private:
    void Make() {
        int samples = 0;
        if (!GraphicsContext::IsSoftware()) glGetIntegerv(GL_MAX_SAMPLES, &samples);
        samples = std::min(samples, 4);
        glGenFramebuffers(1, &framebuffer);
        glGenRenderbuffers(2, buffers);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        auto attach = [&](unsigned buffer, GLenum format, GLenum place) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
        };
        attach(buffers[0], GL_RGBA8, GL_COLOR_ATTACHMENT0);
        attach(buffers[1], GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
        CheckTarget(width, height);
    }
    void Release() {
        if (!framebuffer) return;
        glDeleteFramebuffers(1, &framebuffer);
        glDeleteRenderbuffers(2, buffers);
        framebuffer = 0;
    }

    int width = 0, height = 0;
    unsigned framebuffer = 0, buffers[2] = {};
};

/// What the screen shows, kept from frame to frame.
struct ScreenTarget {
    int width = 0, height = 0;
    unsigned framebuffer = 0, texture = 0;

    static ScreenTarget& Get() {
        static auto& target = *new ScreenTarget;
        return target;
    }

    /// True when it has nothing to keep.
    bool Fit(int newWidth, int newHeight) {
        if (newWidth == width && newHeight == height) return false;
        width = newWidth;
        height = newHeight;
        if (!framebuffer) glGenFramebuffers(1, &framebuffer);
        if (texture) glDeleteTextures(1, &texture);
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
        CheckTarget(width, height);
        return true;
    }
    void Put(std::span<const Color32> colors, const IntRect& part) const {
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexSubImage2D(GL_TEXTURE_2D, 0, part.x, part.y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        colors.data());
    }
    IntRect Whole() const { return {0, 0, width, height}; }
};

/// Where a camera looks from and to. It sees the same as before when this and the scene are the same.
struct View {
    int camera;
    Matrix projection;
    Color background;
    const void* target;
    int width, height;
    bool isStale = true;

    bool IsOnScreen() const { return !target; }
    bool Equals(const View& other) const {
        return camera == other.camera && projection == other.projection && background == other.background &&
               target == other.target && width == other.width && height == other.height;
    }
};

struct State {
    std::function<void()> present;
    std::unique_ptr<SceneDrawer> scene;
    unsigned version = 0;    ///< of the display list that was drawn last
    bool isLost = true;      ///< nothing on the screen can stay
    bool isComplete = false; ///< nothing of this picture may come later
    bool isCalm = false;     ///< see `IsCalm`
    ScreenArea unsent;       ///< what the window doesn't have yet

    std::vector<View> views, viewsBefore;
    std::vector<IntRect> hidden; ///< by canvases, from the cameras of the screen
    CameraTarget below;          ///< what the cameras of the screen see
    SoftView soft;               ///< the same when it is blurred
    float blur = 0;

    int coveredFrames = 0;   ///< since the interface hides all that the cameras see
    bool isBelowOld = false; ///< nobody could see it, so it was left out
    double lastStep = 0;     ///< when it ended
    bool hasWaited = false;

    StillInterface stillInterface;
    int calmFrames = 0; ///< since much of the interface has changed
};
PerRun<State> state;

ptrdiff_t CountOnScreen(const std::vector<View>& views) { return std::ranges::count_if(views, &View::IsOnScreen); }

void Clear(Color color) {
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

View ViewOf(const Camera& camera) {
    Vector2 size = camera.PixelSize();
    return {camera.InstanceId(),      camera.Projection(),
            camera.Background(),      camera.Target() ? camera.Target()->Content().get() : nullptr,
            static_cast<int>(size.x), static_cast<int>(size.y)};
}

/// Solid things hide them; they would hide what they themselves draw later.
void BeginCanvases() {
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(false);
}

void EndCanvases() {
    glDepthMask(true);
    glDisable(GL_DEPTH_TEST);
}

/// The target is bound.
void DrawCamera(const Camera& camera, const View& view) {
    if (camera.Background().a > 0 || camera.Target()) Clear(camera.Background());
    else glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    if (state->scene) {
        glDisable(GL_BLEND);
        state->scene->Draw(camera, UiPainter::IsSeenBy(camera));
        glDisable(GL_CULL_FACE);
    }
    BeginCanvases();
    UiPainter::Draw({0, 0, view.width, view.height}, &camera);
    EndCanvases();
}

/// Only what has changed since the last picture of this camera, which is still there. None when that can't be.
std::optional<ScreenArea> DrawChangesOf(const Camera& camera, const ScreenArea& canvases) {
    const bool hasCanvases = UiPainter::IsSeenBy(camera);
    state->below.Begin(Screen::Width(), Screen::Height());
    auto changes = state->scene->DrawChanges(camera, hasCanvases, canvases, state->hidden);
    if (!changes || !hasCanvases) return changes;
    BeginCanvases();
    for (auto& part : changes->Parts()) UiPainter::Draw(part, &camera);
    EndCanvases();
    return changes;
}

void DrawIntoTexture(const Camera& camera, const View& view) {
    struct TextureTarget : CameraTarget {
        unsigned texture = 0;
        ~TextureTarget() {
            if (texture) glDeleteFramebuffers(1, &texture);
        }
    };
    Picture& picture = *camera.Target()->Content();
    if (!picture.target) picture.target = std::make_shared<TextureTarget>();
    auto& target = *static_cast<TextureTarget*>(picture.target.get());
    if (!target.texture) glGenFramebuffers(1, &target.texture);
    unsigned texture = PictureStore::TargetTexture(picture);
    target.Begin(view.width, view.height);
    DrawCamera(camera, view);
    glBindFramebuffer(GL_FRAMEBUFFER, target.texture);
    glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, 0, 0);
    target.CopyTo(target.texture, {0, 0, view.width, view.height});
    picture.Changed();
}

/// One step of it. Later: the menu shows no world. False when all is done.
bool CompileProgramsOfCameras() {
    static int step = 0;
    if (step == 5) return false;
    switch (step++) {
        case 0:
            SoftView::Compile();
            break;
        case 1: // drivers leave much of it until a program draws for the first time, which would hold up the first quiz
            state->soft.Begin(Screen::Width(), Screen::Height());
            state->soft.Blur(0);
            break;
        case 2:
            if (state->scene) state->scene->Compile();
            break;
        case 3: // the first canvas in the world would wait for it
            state->below.Begin(Screen::Width(), Screen::Height());
            BeginCanvases();
            UiPainter::Compile();
            EndCanvases();
            break;
        case 4: // and here the first quiz
            UiPainter::CompileMasks();
    }
    glReleaseShaderCompiler();
    return true;
}

/// For cameras that nobody can see yet: one thing in each frame, and none in a frame that is long already, unless the
/// one before was too. True when all is done.
bool PrepareSomeOfWorld() {
    constexpr double LongFrame = 0.025;
    state->hasWaited = !state->hasWaited && Clock::RealTime() - state->lastStep > LongFrame;
    return !state->hasWaited && !CompileProgramsOfCameras() && state->scene->PrepareSome();
}

/// Why the cameras of the screen have to draw.
struct ScreenNews {
    bool isAny = false;
    bool isOtherView = false; ///< all looks different, not only things and canvases in it
    ScreenArea canvases;      ///< those that look different
};

/// Notes for each camera whether it sees something new since the last call, such as canvases that look different in
/// these places.
ScreenNews TakeNews(const std::vector<Ref<Camera>>& cameras, bool areAllStale, std::span<const Bounds> canvases) {
    auto &views = state->views, &before = state->viewsBefore;
    views.swap(before);
    views.clear();
    ScreenNews news;
    for (auto& camera : cameras) {
        View& view = views.emplace_back(ViewOf(*camera));
        const bool hasChanged = state->scene && state->scene->HasChanged(*camera);
        const bool isOther =
            areAllStale || std::ranges::none_of(before, [&](auto& known) { return known.Equals(view); });
        ScreenArea seen;
        for (auto& space : canvases) seen.Add(Composition::PixelsIn(*camera, space));
        view.isStale = hasChanged || isOther || !seen.IsEmpty();
        if (!view.IsOnScreen()) continue;
        for (auto& part : seen.Parts()) news.canvases.Add(part);
        news.isAny |= view.isStale;
        news.isOtherView |= isOther;
    }
    // One that has gone leaves its picture.
    news.isOtherView |= CountOnScreen(views) != CountOnScreen(before);
    news.isOtherView |= std::exchange(state->blur, Volume::Blur()) != Volume::Blur();
    news.isOtherView |= state->isBelowOld;
    auto hidden = UiPainter::Hidden();
    news.isAny |= news.isOtherView || hidden != state->hidden;
    state->hidden = std::move(hidden);
    return news;
}

/// Some of what a world needs that the interface covers. True when it is time to draw it all the same.
///
/// A menu before its picture needs neither memory nor programs for a world. Once there is one, it is also drawn while
/// the loading screen covers it, which would else stop when it begins to fade; one thing after the other, so that it
/// doesn't stop now. For that a picture now and then will do, and whatever covers it has the time.
bool PrepareBehindCover() {
    constexpr int betweenPictures = 30;
    return state->scene && !state->scene->IsEmpty() && PrepareSomeOfWorld() &&
           state->coveredFrames % betweenPictures == 1;
}

void PrepareFor(const Camera& camera) {
    while (CompileProgramsOfCameras()) {
    }
    if (state->scene) state->scene->Prepare(camera, state->isComplete);
}

/// What the cameras of the screen have drawn.
struct Drawn {
    ScreenArea area;
    bool isRestKept = false;         ///< it is a part of a picture that else stays
    std::span<const Color32> pixels; ///< the whole picture, if this frame has it in memory
};

/// What lies below the interface. Only what has changed, if the rest can stay.
Drawn DrawBelow(const std::vector<Ref<Camera>>& cameras, const ScreenNews& news) {
    const bool isPictureKept =
        state->scene && !news.isOtherView && state->blur == 0 && CountOnScreen(state->views) == 1;
    bool isBegun = false;
    for (size_t i = 0; i < cameras.size(); i++) {
        const Camera& camera = *cameras[i];
        if (camera.Target()) continue;
        PrepareFor(camera);
        if (isPictureKept)
            if (auto changes = DrawChangesOf(camera, news.canvases))
                return {*changes, true, state->scene->Pixels(camera)};
        state->below.Begin(Screen::Width(), Screen::Height());
        if (!std::exchange(isBegun, true)) Clear(Color::Black());
        DrawCamera(camera, state->views[i]);
    }
    const IntRect whole = ScreenTarget::Get().Whole();
    if (isBegun && state->blur > 0) {
        state->below.CopyTo(state->soft.Begin(Screen::Width(), Screen::Height()), whole);
        state->soft.Blur(state->blur);
    }
    Drawn drawn;
    drawn.area.Add(whole);
    return drawn;
}

/// Lets those draw that see something new.
Drawn DrawCameras(const std::vector<Ref<Camera>>& cameras, bool areAllStale, std::span<const Bounds> canvases) {
    const ScreenNews news = TakeNews(cameras, areAllStale, canvases);
    const bool isCovered = UiPainter::Covers(ScreenTarget::Get().Whole());
    state->coveredFrames = isCovered ? state->coveredFrames + 1 : 0;
    state->isBelowOld = news.isAny && isCovered && !PrepareBehindCover();
    for (size_t i = 0; i < cameras.size(); i++) {
        if (!cameras[i]->Target() || !state->views[i].isStale) continue;
        PrepareFor(*cameras[i]);
        DrawIntoTexture(*cameras[i], state->views[i]);
    }
    return news.isAny && !state->isBelowOld ? DrawBelow(cameras, news) : Drawn();
}

/// What is so small moves well enough in half as many frames: the bubbles in the bar of points, a blinking cursor.
bool IsSmall(const ScreenArea& area) {
    constexpr int partOfScreen = 50;
    int64_t pixels = 0;
    for (auto& part : area.Parts()) pixels += int64_t{part.width} * part.height;
    return pixels * partOfScreen <= int64_t{Screen::Width()} * Screen::Height();
}

/// What had to be drawn since people stir behind it, and looks as before: next time that takes no driver. Not while
/// panels move, which would be in vain.
void KeepInterface(std::span<const IntRect> drawn, const ScreenArea& changed) {
    constexpr int restBefore = 10; // frames
    if (state->calmFrames < restBefore) return;
    for (auto& part : drawn) {
        auto isWithin = [&](const IntRect& other) { return !Contains({}, Overlap(part, other)); };
        if (std::ranges::none_of(changed.Parts(), isWithin)) state->stillInterface.Keep(part);
    }
}

/// Puts the screen together where it has changed: the interface over `pixels`, or over what the cameras have drawn.
/// False when that is nowhere.
bool Compose(const ScreenArea& changed, const ScreenArea& changedInterface, std::span<const Color32> pixels) {
    auto& screen = ScreenTarget::Get();
    const bool hasCameras = CountOnScreen(state->views) > 0;
    std::vector<IntRect> parts;
    for (auto& added : changed.Parts())
        if (IntRect part = Overlap(added, screen.Whole()); part.width > 0 && part.height > 0) parts.push_back(part);
    for (auto& part : parts) state->unsent.Add(part);
    // All copies first: each waits for whatever has been drawn.
    auto isMixed = [&](const IntRect& part) { return !pixels.empty() && state->stillInterface.Has(part); };
    const auto mixed = std::ranges::partition(parts, std::not_fn(isMixed));
    for (auto& part : mixed) screen.Put(state->stillInterface.Over(pixels, part), part);
    const bool hasChanged = !parts.empty();
    parts.erase(mixed.begin(), mixed.end());
    if (hasCameras)
        for (auto& part : parts) {
            if (UiPainter::Covers(part)) continue;
            if (state->blur > 0) state->soft.CopyTo(screen.framebuffer, part);
            else state->below.CopyTo(screen.framebuffer, part);
        }
    glBindFramebuffer(GL_FRAMEBUFFER, screen.framebuffer);
    glViewport(0, 0, screen.width, screen.height);
    for (auto& part : parts) {
        if (!hasCameras && !UiPainter::Covers(part)) {
            glEnable(GL_SCISSOR_TEST);
            glScissor(part.x, part.y, part.width, part.height);
            Clear(Color::Black());
            glDisable(GL_SCISSOR_TEST);
        }
        UiPainter::Draw(part);
    }
    if (!pixels.empty()) KeepInterface(parts, changedInterface);
    return hasChanged;
}

/// Of the screen, where it isn't as it was. False when it is.
bool DrawChanges() {
    GraphicsContext::Require();
    Renderer::Prepare();
    auto& screen = ScreenTarget::Get();
    bool isLost = screen.Fit(Screen::Width(), Screen::Height()) | std::exchange(state->isLost, false);
    auto [area, inWorld, isEverywhere] = UiPainter::Update();
    auto interface = area;
    Drawn below;
    if (auto& cameras = Camera::All(); !cameras.empty() || !state->views.empty()) {
        const bool isInterfaceCalm = IsSmall(area) && !isLost;
        state->calmFrames = isInterfaceCalm ? state->calmFrames + 1 : 0;
        below = DrawCameras(cameras, isLost || isEverywhere, inWorld);
        for (auto& part : state->hidden) below.area.Remove(part);
        for (auto& part : below.area.Parts()) area.Add(part);
        state->isCalm = isInterfaceCalm && (below.isRestKept || below.area.IsEmpty());
        auto shown = UiPainter::Update().screen; // by those who show the textures of cameras
        for (auto& part : shown.Parts()) {
            area.Add(part);
            interface.Add(part);
        }
    }
    if (isLost) {
        area.Clear();
        area.Add(screen.Whole());
        interface = area;
    }
    state->stillInterface.Fit(screen.width, screen.height);
    for (auto& part : interface.Parts()) state->stillInterface.Forget(part);
    state->version = DisplayList::Version();
    return Compose(area, interface, below.pixels);
}

}

void Renderer::Prepare() {
    static bool isReady = false;
    if (std::exchange(isReady, true)) return;
    // All at once, before pictures take memory: the driver's compiler needs much, and then gives it back.
    ScreenTarget::Get().Fit(1, 1);
    UiPainter::Compile();
    glReleaseShaderCompiler();
}

void Renderer::DrawFrame() { DrawChanges(); }

Ref<Texture> Renderer::TakePicture() {
    // What has changed since the frame may not have its place yet. Drawn like that, it would also stay like that:
    // nobody hears of a size that is back before the next frame.
    Canvas::FitAll();
    Layout::Update();
    DisplayList::BuildMeshes();
    state->isComplete = true;
    DrawChanges();
    state->isComplete = false;
    auto& screen = ScreenTarget::Get();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.framebuffer);
    auto texture = New<Texture>(screen.width, screen.height);
    auto& pixels = texture->Content()->bitmap.colors;
    glReadPixels(0, 0, screen.width, screen.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    for (auto& pixel : pixels) pixel.a = 255;
    return texture;
}

/// Pixel by pixel. The driver's own way would do, but one that draws by the processor compiles it anew in each process,
/// which takes 40 ms; programs it keeps.
static void CopyPixels(unsigned texture, const ScreenArea& area) {
    constexpr const char* wholeTarget = R"(
        void main() {
            vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4.0 - 1.0;
            gl_Position = vec4(corner, 0.0, 1.0);
        })";
    constexpr const char* samePixel = R"(
        uniform sampler2D pixels;
        out vec4 color;
        void main() { color = texelFetch(pixels, ivec2(gl_FragCoord.xy), 0); })";
    static const auto& copying = *new GraphicsProgram(wholeTarget, samePixel, {});
    copying.Use();
    glBindTexture(GL_TEXTURE_2D, texture);
    glDisable(GL_BLEND);
    glEnable(GL_SCISSOR_TEST);
    for (auto& [x, y, columns, rows] : area.Parts()) {
        glScissor(x, y, columns, rows);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }
    glDisable(GL_SCISSOR_TEST);
}

void Renderer::CopyToWindow(int width, int height, bool isKept) {
    auto& screen = ScreenTarget::Get();
    ScreenArea unsent = std::exchange(state->unsent, {});
    glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    if (width != screen.width || height != screen.height) {
        glBlitFramebuffer(0, 0, screen.width, screen.height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        return;
    }
    if (!isKept) {
        unsent.Clear();
        unsent.Add(screen.Whole());
    }
    glViewport(0, 0, width, height);
    CopyPixels(screen.texture, unsent);
}

void Renderer::SetSceneDrawer(std::unique_ptr<SceneDrawer> drawer) {
    state->scene = std::move(drawer);
    state->isLost = true;
}

void Renderer::SetPresent(std::function<void()> present) {
    state->present = std::move(present);
    if (state->present) MemoryAhead::Keep(); // the first frame needs much
}

void Renderer::DrawAgain() { state->isLost = true; }

bool Renderer::IsCalm() { return state->isCalm; }

void Renderer::Step() {
    state->isCalm = false;
    if (!state->present) return;
    MemoryAhead::Keep();
    auto& screen = ScreenTarget::Get();
    bool isSame = state->version == DisplayList::Version() && !state->isLost && screen.width == Screen::Width() &&
                  screen.height == Screen::Height();
    if (isSame && Camera::All().empty() && state->views.empty()) return;
    if (DrawChanges()) state->present();
    state->lastStep = Clock::RealTime();
}

}
