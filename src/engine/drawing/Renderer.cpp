#include "engine/drawing/Renderer.h"

#include <GLES3/gl3.h>

#include "engine/core/Exceptions.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureStore.h"
#include "engine/drawing/Screen.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/UiPainter.h"

namespace merivo {

void Picture::Changed() {
    version++;
    if (uploaded) DisplayList::TouchLooks();
}

namespace {

struct Shown {
    std::function<void()> present;
    unsigned version = 0; ///< of the display list that the window shows
    Vector2 size;
    std::unique_ptr<SceneDrawer> scene;
};
PerRun<Shown> shown;

/// Draws with several samples for each pixel, so that every edge is soft, and then joins them.
class SoftTarget {
public:
    ~SoftTarget() { Release(); }

    /// `texture` takes the result; without one it stays here.
    void Begin(int newWidth, int newHeight, unsigned texture = 0) {
        if (newWidth != width || newHeight != height) {
            Release();
            width = newWidth;
            height = newHeight;
            Make(texture == 0);
        }
        if (texture) {
            glBindFramebuffer(GL_FRAMEBUFFER, joined);
            glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, 0, 0);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, drawn);
        glViewport(0, 0, width, height);
    }
    void End() {
        // What isn't needed again need not be written back to memory.
        constexpr GLenum used[] = {GL_DEPTH_STENCIL_ATTACHMENT};
        glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, used);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, joined);
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    unsigned Joined() const { return joined; }
    int Width() const { return width; }
    int Height() const { return height; }

private:
    void Make(bool keepsResult) {
        int samples;
        glGetIntegerv(GL_MAX_SAMPLES, &samples);
        samples = std::min(samples, 4);
        glGenFramebuffers(1, &drawn);
        glGenFramebuffers(1, &joined);
        glGenRenderbuffers(3, buffers);

        auto attach = [&](unsigned buffer, GLenum format, GLenum place, int samples) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
        };
        glBindFramebuffer(GL_FRAMEBUFFER, joined);
        if (keepsResult) attach(buffers[0], GL_RGBA8, GL_COLOR_ATTACHMENT0, 0);
        glBindFramebuffer(GL_FRAMEBUFFER, drawn);
        attach(buffers[1], GL_RGBA8, GL_COLOR_ATTACHMENT0, samples);
        attach(buffers[2], GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT, samples);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
            throw InvalidOperationException("The driver has no memory for " + std::to_string(width) + " × " +
                                            std::to_string(height) + " pixels.");
    }
    void Release() {
        if (!drawn) return;
        glDeleteFramebuffers(1, &drawn);
        glDeleteFramebuffers(1, &joined);
        glDeleteRenderbuffers(3, buffers);
        drawn = 0;
    }

    int width = 0, height = 0;
    unsigned drawn = 0, joined = 0, buffers[3] = {};
};

SoftTarget& ScreenTarget() {
    static auto& target = *new SoftTarget;
    return target;
}

void Clear(Color color) {
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void DrawCamera(const Camera& camera) {
    if (camera.Background().a > 0 || camera.Target()) Clear(camera.Background());
    else glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    if (shown->scene) {
        glDisable(GL_BLEND);
        shown->scene->Draw(camera);
        glDisable(GL_CULL_FACE);
    }
    glDepthMask(false); // canvases would hide what they themselves draw later
    UiPainter::Draw(&camera);
    glDepthMask(true);
    glDisable(GL_DEPTH_TEST);
}

}

void Renderer::DrawFrame() {
    GraphicsContext::Require();
    bool isScreen = false;
    auto beginScreen = [&] {
        if (std::exchange(isScreen, true)) return;
        ScreenTarget().Begin(Screen::Width(), Screen::Height());
        Clear(Color::Black());
    };
    for (auto& camera : Camera::All()) {
        if (shown->scene) shown->scene->Prepare(*camera);
        if (auto& texture = camera->Target()) {
            auto& picture = *texture->Content();
            if (!picture.target) picture.target = std::make_shared<SoftTarget>();
            auto& target = *static_cast<SoftTarget*>(picture.target.get());
            target.Begin(texture->Width(), texture->Height(), PictureStore::TargetTexture(picture));
            DrawCamera(*camera);
            target.End();
        } else {
            beginScreen();
            DrawCamera(*camera);
        }
    }
    beginScreen();
    UiPainter::Draw();
    ScreenTarget().End();
}

Ref<Texture> Renderer::TakePicture() {
    DisplayList::BuildMeshes();
    DrawFrame();
    auto& screen = ScreenTarget();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.Joined());
    std::vector<Color32> pixels(static_cast<size_t>(screen.Width()) * screen.Height());
    glReadPixels(0, 0, screen.Width(), screen.Height(), GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    for (auto& pixel : pixels) pixel.a = 255;
    auto picture = New<Texture>();
    picture->SetPixels(screen.Width(), screen.Height(), pixels);
    return picture;
}

void Renderer::CopyToWindow(int width, int height) {
    auto& screen = ScreenTarget();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.Joined());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, screen.Width(), screen.Height(), 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Renderer::SetSceneDrawer(std::unique_ptr<SceneDrawer> drawer) { shown->scene = std::move(drawer); }

void Renderer::SetPresent(std::function<void()> present) { shown->present = std::move(present); }

void Renderer::DrawAgain() { shown->version = 0; }

void Renderer::Step() {
    if (!shown->present) return;
    bool hasCameras = !Camera::All().empty();
    if (!hasCameras && shown->version == DisplayList::Version() && shown->size == Screen::Size()) return;
    DrawFrame();
    shown->version = DisplayList::Version();
    shown->size = Screen::Size();
    shown->present();
}

}
