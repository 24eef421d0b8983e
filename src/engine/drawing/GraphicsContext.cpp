#include "engine/drawing/GraphicsContext.h"

// Without it, EGL's headers bring those of the window system.
#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>
#include <link.h>
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <future>
#include <span>

#include "engine/core/Exceptions.h"

namespace merivo {

/// What the system reads only to load the driver's compiler was a fourth of the app's memory in the menu. Whatever is
/// needed again comes back from the system's cache.
static void UnmapCompiler() {
    auto unmap = [](dl_phdr_info* library, size_t, void*) {
        if (std::string_view(library->dlpi_name).find("libLLVM") == std::string_view::npos) return 0;
        const uintptr_t page = getpagesize();
        for (auto& part : std::span(library->dlpi_phdr, library->dlpi_phnum)) {
            if (part.p_type != PT_LOAD || part.p_flags & PF_W) continue;
            const uintptr_t start = library->dlpi_addr + part.p_vaddr, whole = start / page * page;
            madvise(reinterpret_cast<void*>(whole), start + part.p_memsz - whole, MADV_DONTNEED);
        }
        return 0;
    };
    dl_iterate_phdr(unmap, nullptr);
}

static EGLDisplay OpenDisplay() {
    EGLDisplay display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    const bool isOpen = display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr);
    UnmapCompiler();
    return isOpen ? display : EGL_NO_DISPLAY;
}

static void Demand(bool succeeded, const char* step) {
    if (!succeeded) throw NotSupportedException(std::string("There is no graphics driver to draw with: ") + step + ".");
}

static EGLContext MakeContext(EGLDisplay display) {
    Demand(display != EGL_NO_DISPLAY, "EGL doesn't start without a screen");
    Demand(eglBindAPI(EGL_OPENGL_ES_API), "it lacks OpenGL ES");
    const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
    EGLConfig config;
    EGLint count = 0;
    Demand(eglChooseConfig(display, wanted, &config, 1, &count) && count > 0, "it lacks OpenGL ES 3");
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    return eglCreateContext(display, config, EGL_NO_CONTEXT, version);
}

/// A thread has to let go of it before another takes it.
static void Use(EGLDisplay display, EGLContext context) {
    Demand(context != EGL_NO_CONTEXT && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context),
           "no context can be made");
}

/// None when only the driver was loaded.
static std::future<EGLContext> loading;

void GraphicsContext::LoadDriver(std::function<void()> prepare) {
    if (isHere || loading.valid()) return;
    loading = std::async(std::launch::async, [prepare = std::move(prepare)]() -> EGLContext {
        EGLDisplay display = OpenDisplay();
        if (!prepare) return EGL_NO_CONTEXT;
        EGLContext context = MakeContext(display);
        Use(display, context);
        isHere = true;
        prepare();
        malloc_trim(0); // what it has freed would else stay with this thread
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        return context;
    });
}

void GraphicsContext::AwaitDriver() {
    if (loading.valid()) loading.wait();
}

void GraphicsContext::Require() {
    if (isHere) return;
    EGLContext context = loading.valid() ? loading.get() : EGL_NO_CONTEXT;
    EGLDisplay display = OpenDisplay();
    Use(display, context != EGL_NO_CONTEXT ? context : MakeContext(display));
    isHere = true;
}

bool GraphicsContext::IsSoftware() {
    Require();
    static const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return renderer.find("llvmpipe") != renderer.npos || renderer.find("softpipe") != renderer.npos;
}

}
