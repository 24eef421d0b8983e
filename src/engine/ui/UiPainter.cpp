/*
 * Draws the pieces of the composition with as few OpenGL calls as their order allows. Update
 * uploads the vertices and indices that changed; Draw then sends a Pass through the pieces, which
 * gathers neighbours into one range of indices and draws it when program, texture, canvas or range
 * break off. A mask sends what follows into a layer of its own, which is later drawn back through
 * the shape of the mask. Pieces that hide others let a pass start later, and tell callers what is
 * covered.
 */
#include "engine/ui/UiPainter.h"

#include <GLES3/gl3.h>

#include <cstddef>
#include <optional>

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/GraphicsProgram.h"
#include "engine/drawing/PictureStore.h"
#include "engine/drawing/Screen.h"

namespace merivo {

namespace {

PerRun<Composition> composition;
int drawCalls = 0;

// The colour is multiplied by its alpha here, as the blending in `Begin` expects: half transparent
// white becomes 0.5 in all four parts. `scale` applies to the place within a picture, not to its
// layer in z.
constexpr const char* VertexSource = R"(
    uniform mat4 projection;
    uniform float scale;
    in vec3 position;
    in vec3 uv;
    in vec4 color;
    out vec3 place;
    out vec4 tint;
    void main() {
        place = vec3(uv.xy * scale, uv.z);
        tint = vec4(color.rgb * color.a, color.a);
        gl_Position = projection * vec4(position, 1.0);
    })";

/// What it takes on the graphics card, made once.
struct Tools {
    struct Program : GraphicsProgram {
        explicit Program(const std::string& fragmentSource)
            : GraphicsProgram(VertexSource, fragmentSource, {"position", "uv", "color"}) {}
        int projection = Uniform("projection"), scale = Uniform("scale");
    };
    Program pictures{R"(
        uniform sampler2DArray pictures;
        in vec3 place;
        in vec4 tint;
        out vec4 color;
        void main() {
            // A little sharper than the rule: smaller copies come in only when the larger one would flicker.
            color = texture(pictures, place, -0.5) * tint;
        })"};
    /// Lets through what was drawn apart, as far as the shape of the mask covers it. Few screens need it.
    struct MaskProgram : Program {
        // Reads the layer at the very pixel that is drawn, which works because layers keep the
        // pixel positions of their target. Its colours are already multiplied by alpha, so one
        // factor serves all four parts.
        MaskProgram()
            : Program(R"(
        uniform sampler2DArray pictures;
        uniform sampler2D masked;
        in vec3 place;
        in vec4 tint;
        out vec4 color;
        void main() {
            color = texelFetch(masked, ivec2(gl_FragCoord.xy), 0) * (texture(pictures, place, -0.5).a * tint.a);
        })") {
            // A uniform is set for the program in use. The layer comes from texture unit 1, while
            // `pictures` stays at the default, unit 0.
            Use();
            glUniform1i(Uniform("masked"), 1);
        }
    };
    // Compiled at the first call, so that it costs nothing where no mask is drawn.
    const Program& Masks() {
        if (!masks) masks.emplace();
        return *masks;
    }
    std::optional<MaskProgram> masks;
    /// Large areas mostly have one colour, and where the processor draws, looking it up takes most of the time.
    Program colors{R"(
        in vec4 tint;
        out vec4 color;
        void main() { color = tint; })"};
    unsigned layout = 0, buffers[2] = {};

    // The vertex array remembers the index buffer, and for each attribute the vertex buffer that
    // is bound at that moment, so it has to be bound before them. The attributes 0 to 2 stand in
    // the order of the names given to the programs.
    Tools() {
        glGenVertexArrays(1, &layout);
        glGenBuffers(2, buffers);
        glBindVertexArray(layout);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        using Vertex = Composition::Vertex;
        auto part = [](unsigned index, int count, GLenum type, size_t offset) {
            glEnableVertexAttribArray(index);
            // Bytes are normalized: 255 reaches the shader as 1.0.
            glVertexAttribPointer(index, count, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex),
                                  reinterpret_cast<const void*>(offset));
        };
        part(0, 3, GL_FLOAT, offsetof(Vertex, position));
        part(1, 3, GL_FLOAT, offsetof(Vertex, uv));
        part(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
        glBufferData(GL_ARRAY_BUFFER, 3 * sizeof(Vertex), nullptr, GL_DYNAMIC_DRAW); // for `Compile`
    }

    static Tools& Get() {
        // Never destroyed, so that no graphics call runs while the program ends.
        static auto& tools = *new Tools;
        return tools;
    }
};

/// Takes what is below a mask until it goes through its shape. One for each mask that lies within another.
class MaskedLayer {
public:
    // The texture reaches from 0 to the far corner of the part, so that pixels keep their
    // positions. It never shrinks: at 300 × 200, a part 100 wide at x = 250 that isn't higher than
    // 200 makes it 350 × 200.
    void Begin(const IntRect& part) {
        if (part.x + part.width > width || part.y + part.height > height)
            Grow(std::max(width, part.x + part.width), std::max(height, part.y + part.height));
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glScissor(part.x, part.y, part.width, part.height);
        glClearColor(0, 0, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    unsigned Framebuffer() const { return framebuffer; }
    unsigned Texture() const { return texture; }

private:
    void Grow(int newWidth, int newHeight) {
        width = newWidth;
        height = newHeight;
        // The size of a texture from glTexStorage2D is final, so a larger one has to replace it.
        // The framebuffer stays and gets the new one attached.
        if (texture) glDeleteTextures(1, &texture);
        else glGenFramebuffers(1, &framebuffer);
        // On unit 1, so that the pictures bound to unit 0 are left alone.
        glActiveTexture(GL_TEXTURE1);
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        // With a single fixed level the texture is complete, though no filter is set.
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
        glActiveTexture(GL_TEXTURE0);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    }

    int width = 0, height = 0;
    unsigned framebuffer = 0, texture = 0;
};

// `depth` is the number of masks that are already open. A layer holds plain handles, so growing
// the list copies them and deletes nothing on the graphics card. A reference holds until a deeper
// layer is asked for the first time.
MaskedLayer& LayerAt(size_t depth) {
    static auto& layers = *new std::vector<MaskedLayer>;
    if (depth >= layers.size()) layers.resize(depth + 1);
    return layers[depth];
}

// Writes the whole list into new storage, or just the room of each changed piece into the present
// one. The pointers to members choose between vertices and indices: indices from 60 on with room
// for 12 go to byte 240 and take 48 bytes.
template <class Item>
void Upload(unsigned buffer, GLenum kind, const std::vector<Item>& items, Composition::Change change,
            uint32_t Composition::Piece::* first, uint32_t Composition::Piece::* room) {
    auto size = [](size_t count) { return static_cast<GLsizeiptr>(count * sizeof(Item)); };
    glBindBuffer(kind, buffer);
    if (change == Composition::Change::All)
        return glBufferData(kind, size(items.size()), items.data(), GL_DYNAMIC_DRAW);
    for (size_t changed : composition->Changes()) {
        auto& piece = composition->Pieces()[changed];
        if (piece.*room > 0) glBufferSubData(kind, size(piece.*first), size(piece.*room), items.data() + piece.*first);
    }
}

/// Below so many pixels a call of its own costs more than it saves.
constexpr int LargeForColors = 40 * 40;

/// Calls `action` with each piece that hides others, and the whole pixels where it does.
void ForEachCover(auto action) {
    auto& pieces = composition->Pieces();
    for (size_t i = 0; i < pieces.size(); i++) {
        auto& piece = pieces[i];
        // The shape of a mask may cut what lies within it, so none of that counts as hiding.
        // `piece` remains the opening one for the lines below.
        if (piece.purpose == Composition::Purpose::OpenMask) i = piece.last;
        if (piece.solid.width <= 0 || piece.canvas) continue;
        constexpr float most = 0.01f;
        const Vector2 min = piece.solid.Min(), max = piece.solid.Max();
        // Rounded inwards, since a pixel that is covered in part still shows what is below, but
        // with a little tolerance: 10.005 to 99.5 becomes 10 to 99, which is 89 pixels.
        const int left = static_cast<int>(std::ceil(min.x - most)), low = static_cast<int>(std::ceil(min.y - most));
        action(piece, IntRect{left, low, static_cast<int>(std::floor(max.x + most)) - left,
                              static_cast<int>(std::floor(max.y + most)) - low});
    }
}

/// The last piece that hides all others within a part of the screen.
const Composition::Piece* FindCover(const IntRect& part) {
    const Composition::Piece* cover = nullptr;
    ForEachCover([&](auto& piece, const IntRect& hidden) {
        if (Contains(hidden, part)) cover = &piece;
    });
    return cover;
}

// No canvas stands for what lies over the screen, which is drawn without a camera. Canvases in the
// world show for every camera, others for their own.
bool IsSeen(const Canvas* canvas, const Camera* camera) {
    if (!canvas) return !camera;
    return camera && (canvas->Mode() == CanvasMode::World || canvas->ViewCamera() == camera);
}

/// Goes through the pieces in their order, and draws those together that follow each other.
class Pass {
public:
    // Takes whatever framebuffer is bound now as the outermost target. The list of targets is
    // shared, so one pass has to end before the next is made.
    Pass(const IntRect& part, const Camera* camera) : camera(camera) {
        int bound;
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &bound);
        targets.clear();
        targets.push_back({static_cast<unsigned>(bound), part});
        if (camera) projection = camera->Projection();
        else {
            constexpr float depth = 1e5f; // turned panels reach out of the plane
            Vector2 screen = Screen::Size();
            projection = Matrix::Orthographic(0, screen.x, 0, screen.y, -depth, depth);
        }
    }

    void Run() {
        auto& pieces = composition->Pieces();
        auto* cover = camera ? nullptr : FindCover(targets[0].part);
        // Nothing before the cover can be seen. A cover never lies within a mask, so the walk
        // can't begin between an opening piece and its closing one.
        for (size_t i = cover ? cover - pieces.data() : 0; i < pieces.size(); i++) {
            auto& piece = pieces[i];
            if (!IsSeen(piece.canvas, camera)) continue;
            IntRect seen = Overlap(PixelsOf(piece.bounds), targets.back().part);
            bool isSeen = seen.width > 0 && seen.height > 0;
            switch (piece.purpose) {
                case Composition::Purpose::Show:
                    if (isSeen && piece.vertexCount > 0) Add(piece, &ProgramFor(piece, seen));
                    break;
                case Composition::Purpose::OpenMask:
                    // A mask out of view is skipped up to its closing piece, because Close takes
                    // away a target that Open has to have added.
                    if (isSeen) Open(seen);
                    else i = piece.last;
                    break;
                case Composition::Purpose::CloseMask:
                    Close(piece);
                    break;
            }
        }
        Flush();
    }

private:
    static const Tools::Program& ProgramFor(const Composition::Piece& piece, const IntRect& seen) {
        auto& tools = Tools::Get();
        // Only what is in view counts: a wide plain panel of which 30 × 30 pixels are seen stays
        // with `pictures`, where it can share a call.
        bool isLarge = GraphicsContext::IsSoftware() && seen.width * seen.height > LargeForColors;
        return piece.isPlain && isLarge ? tools.colors : tools.pictures;
    }

    // Pieces join only when their indices follow without a gap. If 0 to 59 are waiting, a piece
    // that starts at 60 is added; if one with room for 12 was skipped there, the next starts at 72
    // and begins a new call. Rooms are summed up, so the whole room of a piece is drawn.
    void Add(const Composition::Piece& piece, const Tools::Program* with) {
        if (count > 0 && (program != with || piece.texture != texture || piece.canvas != canvas ||
                          piece.firstIndex != first + count))
            Flush();
        if (count == 0) {
            program = with;
            texture = piece.texture;
            canvas = piece.canvas;
            first = piece.firstIndex;
        }
        count += piece.indexRoom;
    }

    void Flush() {
        if (count == 0) return;
        program->Use();
        // The matrix differs from canvas to canvas, which is why `Add` doesn't mix them.
        Matrix place = canvas ? projection * Composition::ToWorld(*canvas) : projection;
        glUniformMatrix4fv(program->projection, 1, GL_FALSE, &place.m[0][0]);
        // 0 stands for the shared pictures, which come with a scale; a texture of its own is used
        // as it is.
        auto shared = texture ? PictureStore::SharedTexture{texture, 1} : PictureStore::Shared();
        glUniform1f(program->scale, shared.scale);
        glBindTexture(GL_TEXTURE_2D_ARRAY, shared.texture);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(size_t{first} * sizeof(uint32_t)));
        count = 0;
        drawCalls++;
    }

    // What is waiting belongs to the outer target, so it has to be drawn first. `part` is already
    // cut to that of the outer target, so a mask within a mask never reaches beyond it.
    void Open(const IntRect& part) {
        Flush();
        auto& layer = LayerAt(targets.size() - 1);
        layer.Begin(part);
        targets.push_back({layer.Framebuffer(), part});
    }

    // Draws the rest into the layer, then goes back to the target outside. After `pop_back` the
    // number of targets is what it was in `Open`, so both find the same layer.
    void Close(const Composition::Piece& shape) {
        Flush();
        targets.pop_back();
        auto& [framebuffer, part] = targets.back();
        auto& layer = LayerAt(targets.size() - 1);
        // The target changes before the layer is read: a texture must not be read while it is
        // drawn into.
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glScissor(part.x, part.y, part.width, part.height);
        glActiveTexture(GL_TEXTURE1);
        // Bound anew each time, since a layer that grew in between leaves its own texture on this
        // unit.
        glBindTexture(GL_TEXTURE_2D, layer.Texture());
        glActiveTexture(GL_TEXTURE0);
        // Without a shape nothing of the layer is shown. The outer target is already bound again,
        // so the pass can go on.
        if (shape.vertexCount == 0) return;
        Add(shape, &Tools::Get().Masks());
        Flush();
    }

    const Camera* camera;
    Matrix projection;
    struct Target {
        unsigned framebuffer;
        IntRect part;
    };
    static inline std::vector<Target> targets; // kept, so that a frame needs no new memory

    const Tools::Program* program = nullptr;
    unsigned texture = 0;
    const Canvas* canvas = nullptr;
    uint32_t first = 0, count = 0;
};

}

bool UiPainter::IsSeenBy(const Camera& camera) {
    return std::ranges::any_of(composition->Pieces(), [&](auto& piece) {
        return piece.vertexCount > 0 && IsSeen(piece.canvas, &camera) &&
               Composition::PixelsIn(camera, piece.space).width > 0;
    });
}

bool UiPainter::Covers(const IntRect& part) { return FindCover(part); }

std::vector<IntRect> UiPainter::Hidden() {
    constexpr int fewest = 100 * 40; // pixels
    std::vector<IntRect> hidden;
    ForEachCover([&](auto&, const IntRect& cover) {
        const IntRect seen = Overlap(cover, {0, 0, Screen::Width(), Screen::Height()});
        // No rectangle in the list lies within another, whichever came first, though they may
        // overlap. The size is compared after cutting to the screen; exactly 100 × 40 is still
        // enough.
        if (seen.width * seen.height < fewest ||
            std::ranges::any_of(hidden, [&](auto& other) { return Contains(other, seen); }))
            return;
        std::erase_if(hidden, [&](auto& other) { return Contains(seen, other); });
        hidden.push_back(seen);
    });
    return hidden;
}

/// Of drawing into a part of the bound target.
static void Begin(const IntRect& part) {
    glBindVertexArray(Tools::Get().layout);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_SCISSOR_TEST);
    glScissor(part.x, part.y, part.width, part.height);
}

// The vertex array is let go, so that whoever binds an index buffer next doesn't change it.
static void End() {
    glDisable(GL_SCISSOR_TEST);
    glBindVertexArray(0);
}

/// Drivers leave much of it until a program draws for the first time: here triangles without an extent.
static void DrawNothing(const Tools::Program& program) {
    constexpr float flat[16] = {};
    program.Use();
    glUniformMatrix4fv(program.projection, 1, GL_FALSE, flat);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

void UiPainter::Compile() {
    auto& tools = Tools::Get();
    Begin({0, 0, 1, 1});
    glBindTexture(GL_TEXTURE_2D_ARRAY, PictureStore::Shared().texture);
    DrawNothing(tools.pictures);
    DrawNothing(tools.colors);
    End();
}

// A layer remains the bound framebuffer afterwards, so callers have to bind their own target
// before they draw.
void UiPainter::CompileMasks() {
    constexpr IntRect some{0, 0, 3, 3}; // some drivers tell sizes like those of screens from powers of two
    LayerAt(0).Begin(some);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, LayerAt(0).Texture());
    glActiveTexture(GL_TEXTURE0);
    LayerAt(1).Begin(some);
    Begin(some);
    glBindTexture(GL_TEXTURE_2D_ARRAY, PictureStore::Shared().texture);
    DrawNothing(Tools::Get().Masks());
    End();
}

int UiPainter::DrawCalls() { return drawCalls; }

// Has to run before `Draw`, which takes its ranges from the pieces and expects the buffers to
// match them.
Composition::Difference UiPainter::Update() {
    auto& tools = Tools::Get();
    auto change = composition->Update();
    if (change != Composition::Change::None) {
        // The binding of the index buffer belongs to the vertex array, so `Upload` needs this one
        // bound.
        glBindVertexArray(tools.layout);
        Upload(tools.buffers[0], GL_ARRAY_BUFFER, composition->Vertices(), change, &Composition::Piece::firstVertex,
               &Composition::Piece::vertexRoom);
        Upload(tools.buffers[1], GL_ELEMENT_ARRAY_BUFFER, composition->Indices(), change,
               &Composition::Piece::firstIndex, &Composition::Piece::indexRoom);
        glBindVertexArray(0);
    }
    return composition->TakeDifference();
}

// `Begin` comes first, since the pass relies on its vertex array, blending and scissor test. Each
// mask that is opened is closed again, so the target bound before is bound at the end.
void UiPainter::Draw(const IntRect& part, const Camera* camera) {
    Begin(part);
    drawCalls = 0;
    Pass(part, camera).Run();
    End();
}

}
