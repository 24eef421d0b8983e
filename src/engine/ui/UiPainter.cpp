#include "engine/ui/UiPainter.h"

#include <GLES3/gl3.h>

#include <cstddef>

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsProgram.h"
#include "engine/drawing/PictureStore.h"
#include "engine/drawing/Screen.h"
#include "engine/ui/Composition.h"

namespace merivo {

namespace {

PerRun<Composition> composition;
int drawCalls = 0;

/// What it takes on the graphics card, made once.
struct Tools {
    GraphicsProgram program{R"(
        uniform mat4 projection;
        in vec3 position;
        in vec3 uv;
        in vec4 color;
        out vec3 place;
        out vec4 tint;
        void main() {
            place = uv;
            tint = vec4(color.rgb * color.a, color.a);
            gl_Position = projection * vec4(position, 1.0);
        })",
                            R"(
        uniform sampler2DArray pictures;
        in vec3 place;
        in vec4 tint;
        out vec4 color;
        void main() {
            // A little sharper than the rule: smaller copies come in only when the larger one would flicker.
            color = texture(pictures, place, -0.5) * tint;
        })",
                            {"position", "uv", "color"}};
    int projection = program.Uniform("projection");
    unsigned layout = 0, buffers[2] = {};

    Tools() {
        glGenVertexArrays(1, &layout);
        glGenBuffers(2, buffers);
        glBindVertexArray(layout);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        using Vertex = Composition::Vertex;
        auto part = [](unsigned index, int count, GLenum type, size_t offset) {
            glEnableVertexAttribArray(index);
            glVertexAttribPointer(index, count, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex),
                                  reinterpret_cast<const void*>(offset));
        };
        part(0, 3, GL_FLOAT, offsetof(Vertex, position));
        part(1, 3, GL_FLOAT, offsetof(Vertex, uv));
        part(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
    }
};

template <class Item>
void Upload(unsigned buffer, GLenum kind, const std::vector<Item>& items, Composition::Change change,
            uint32_t Composition::Slot::* first, uint32_t Composition::Slot::* room) {
    if (change == Composition::Change::None) return;
    auto size = [](size_t count) { return static_cast<GLsizeiptr>(count * sizeof(Item)); };
    glBindBuffer(kind, buffer);
    if (change == Composition::Change::All)
        return glBufferData(kind, size(items.size()), items.data(), GL_DYNAMIC_DRAW);
    for (auto& slot : composition->Changes())
        if (slot.*room > 0) glBufferSubData(kind, size(slot.*first), size(slot.*room), items.data() + slot.*first);
}

void Prepare(Composition::Purpose purpose, int depth) {
    using enum Composition::Purpose;
    // Marking counts the samples inside the shape one up; the soft edge of a picture covers some of a pixel's samples.
    bool shows = purpose == Show;
    glColorMask(shows, shows, shows, shows);
    if (purpose == Cut) glEnable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    else glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    glStencilFunc(GL_EQUAL, purpose == Restore ? depth + 1 : depth, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, shows ? GL_KEEP : purpose == Cut ? GL_INCR : GL_DECR);
}

}

int UiPainter::DrawCalls() { return drawCalls; }

void UiPainter::Draw(const Camera* camera) {
    static auto& tools = *new Tools;
    glBindVertexArray(tools.layout);
    auto change = composition->Update();
    Upload(tools.buffers[0], GL_ARRAY_BUFFER, composition->Vertices(), change, &Composition::Slot::firstVertex,
           &Composition::Slot::vertexRoom);
    Upload(tools.buffers[1], GL_ELEMENT_ARRAY_BUFFER, composition->Indices(), change, &Composition::Slot::firstIndex,
           &Composition::Slot::indexRoom);

    tools.program.Use();
    Vector2 screen = Screen::Size();
    constexpr float depth = 1e5f; // turned panels reach out of the plane
    Matrix projection = camera ? camera->Projection() : Matrix::Orthographic(0, screen.x, 0, screen.y, -depth, depth);
    glUniformMatrix4fv(tools.projection, 1, GL_FALSE, &projection.m[0][0]);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_STENCIL_TEST);

    drawCalls = 0;
    for (auto& draw : composition->Draws()) {
        bool isSeen = !draw.canvas                               ? !camera
                      : draw.canvas->Mode() == CanvasMode::World ? camera != nullptr
                                                                 : camera && draw.canvas->ViewCamera() == camera;
        if (!isSeen || draw.count == 0) continue;
        Prepare(draw.purpose, draw.depth);
        glBindTexture(GL_TEXTURE_2D_ARRAY, draw.texture ? draw.texture : PictureStore::SharedTexture());
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(draw.count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(size_t{draw.first} * sizeof(uint32_t)));
        drawCalls++;
    }
    Prepare(Composition::Purpose::Show, 0);
    glDisable(GL_STENCIL_TEST);
    glBindVertexArray(0);
}

}
