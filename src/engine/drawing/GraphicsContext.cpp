#include "engine/drawing/GraphicsContext.h"

// Without it, EGL's headers bring those of the window system.
#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>

#include <future>

#include "engine/core/Exceptions.h"

namespace merivo {

static EGLDisplay OpenDisplay() {
    EGLDisplay display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    return display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr) ? display : EGL_NO_DISPLAY;
}

static std::future<EGLDisplay> loading;

void GraphicsContext::LoadDriver() {
    if (!exists && !loading.valid()) loading = std::async(std::launch::async, OpenDisplay);
}

void GraphicsContext::AwaitDriver() {
    if (loading.valid()) loading.wait();
}

void GraphicsContext::Require() {
    if (exists) return;
    auto check = [](bool succeeded, const char* step) {
        if (!succeeded)
            throw NotSupportedException(std::string("There is no graphics driver to draw with: ") + step + ".");
    };
    EGLDisplay display = loading.valid() ? loading.get() : OpenDisplay();
    check(display != EGL_NO_DISPLAY, "EGL doesn't start without a screen");
    check(eglBindAPI(EGL_OPENGL_ES_API), "it lacks OpenGL ES");
    const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
    EGLConfig config;
    EGLint count = 0;
    check(eglChooseConfig(display, wanted, &config, 1, &count) && count > 0, "it lacks OpenGL ES 3");
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    EGLContext context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
    check(context != EGL_NO_CONTEXT && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context),
          "no context can be made");
    exists = true;
}

bool GraphicsContext::IsSoftware() {
    Require();
    static const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return renderer.find("llvmpipe") != renderer.npos || renderer.find("softpipe") != renderer.npos;
}

}
