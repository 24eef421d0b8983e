/*
 * Softens a picture by drawing it through a chain of ever smaller textures and back up again.
 * Begin makes the chain and hands out the framebuffer of its largest level, the caller draws into
 * that, Blur works on it in place, and CopyTo brings the result elsewhere. The two filter programs
 * are shared by all views, while each view owns its textures and framebuffers.
 */
#include "engine/drawing/SoftView.h"

#include <GLES3/gl3.h>

#include <cmath>

#include "engine/drawing/GraphicsProgram.h"

namespace merivo {

namespace {

// One triangle with the corners (-1, -1), (3, -1) and (-1, 3) covers the whole viewport, and
// `place` runs from 0 to 1 over its visible part. The corners come from gl_VertexID, so no vertex
// buffer is needed.
constexpr const char* WholeScreen = R"(
    out vec2 place;
    void main() {
        place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
        gl_Position = vec4(place * 2.0 - 1.0, 0.0, 1.0);
    })";

/// Half the size and back in a few steps, each of which looks at some neighbours: as soft as a wide filter, for a tenth
/// of its work.
struct Filters {
    struct Filter {
        GraphicsProgram program;
        int step = program.Uniform("pixel");
    };
    // The weights add up to 1 (0.5 + 4 × 0.125), so brightness stays the same however many steps
    // follow each other.
    Filter smaller{{WholeScreen,
                    R"(
        uniform mediump sampler2D picture;
        uniform vec2 pixel;
        in vec2 place;
        out mediump vec4 color;
        void main() {
            color = texture(picture, place) * 0.5 + 0.125 * (
                texture(picture, place + pixel) + texture(picture, place - pixel) +
                texture(picture, place + vec2(pixel.x, -pixel.y)) + texture(picture, place - vec2(pixel.x, -pixel.y)));
        })",
                    {}}};
    // Here, too, the weights add up to 1: 4 / 12 + 4 / 6.
    Filter larger{{WholeScreen,
                   R"(
        uniform mediump sampler2D picture;
        uniform vec2 pixel;
        in vec2 place;
        out mediump vec4 color;
        void main() {
            vec2 x = vec2(pixel.x, 0.0), y = vec2(0.0, pixel.y);
            color = (texture(picture, place - x * 2.0) + texture(picture, place + x * 2.0) +
                     texture(picture, place - y * 2.0) + texture(picture, place + y * 2.0)) / 12.0 +
                    (texture(picture, place + x + y) + texture(picture, place - x - y) +
                     texture(picture, place + x - y) + texture(picture, place - x + y)) / 6.0;
        })",
                   {}}};

    // Made at the first call and never destroyed, so nothing of it is torn down at exit, when the
    // context may be gone.
    static Filters& Get() {
        static auto& filters = *new Filters;
        return filters;
    }
};

}

void SoftView::Compile() { Filters::Get(); }

// The same size keeps its textures. Another one needs new ones, as storage from glTexStorage2D
// can't be resized.
unsigned SoftView::Begin(int width, int height) {
    if (width == levels[0].width && height == levels[0].height) return levels[0].framebuffer;
    Release();
    for (auto& level : levels) {
        level.width = width;
        level.height = height;
        glGenTextures(1, &level.texture);
        glBindTexture(GL_TEXTURE_2D, level.texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
        for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        // The filters look beyond the edge. Repeating, the default, would bring in colours from
        // the opposite side.
        for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
        glGenFramebuffers(1, &level.framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, level.framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, level.texture, 0);
        // 1280 × 720 ends at 80 × 45. A side stops at 1, since a texture can't have a side of 0.
        width = std::max(1, width / 2);
        height = std::max(1, height / 2);
    }
    // After a new start the smallest level is still bound, so the caller has to bind this one.
    return levels[0].framebuffer;
}

// Strength decides how far down the chain goes: 0.5 gives 2, so the levels are drawn 0, 1, 2, 1,
// 0. The result replaces the sharp picture, and a second call without a new one softens it
// further.
void SoftView::Blur(float strength) {
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glBindVertexArray(0);
    glActiveTexture(GL_TEXTURE0);
    auto draw = [&](const Filters::Filter& filter, const Level& from, const Level& to) {
        filter.program.Use();
        // Half a pixel of the source, so that linear filtering mixes neighbours within a single
        // look.
        glUniform2f(filter.step, 0.5f / static_cast<float>(from.width), 0.5f / static_cast<float>(from.height));
        glBindTexture(GL_TEXTURE_2D, from.texture);
        glBindFramebuffer(GL_FRAMEBUFFER, to.framebuffer);
        glViewport(0, 0, to.width, to.height);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    };
    int deepest = std::clamp(static_cast<int>(std::lround(strength * 4)), 1, 4);
    for (int i = 0; i < deepest; i++) draw(Filters::Get().smaller, levels[i], levels[i + 1]);
    for (int i = deepest; i > 0; i--) draw(Filters::Get().larger, levels[i], levels[i - 1]);
}

void SoftView::CopyTo(unsigned other, const IntRect& part) const {
    int right = part.x + part.width, top = part.y + part.height;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, levels[0].framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, other);
    glBlitFramebuffer(part.x, part.y, right, top, part.x, part.y, right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

// Forgetting the sizes makes the next Begin build everything anew. A view that was never used
// makes no OpenGL calls here.
void SoftView::Release() {
    for (auto& level : levels) {
        if (level.framebuffer) glDeleteFramebuffers(1, &level.framebuffer);
        if (level.texture) glDeleteTextures(1, &level.texture);
        level = {};
    }
}

}
