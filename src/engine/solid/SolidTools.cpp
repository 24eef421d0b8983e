/*
 * Sets up what drawing solids needs on the graphics card: shader programs, buffers, the light
 * texture and one vertex layout each for still and moving points. The programs for coloured points
 * share a vertex shader, which PointShader extends with text for picture coordinates. MakeLayout
 * numbers the attributes in the order of Attributes, so that list, the layout and DrawnPoint must
 * change together.
 */
#include "engine/solid/SolidTools.h"

#include <GLES3/gl3.h>

#include <cstddef>

#include "engine/solid/StillRoom.h"

namespace merivo {

static constexpr std::initializer_list<const char*> Attributes = {"position", "color", "normal", "uv"};

/// `declarations` and `more` are what a program adds.
static std::string PointShader(const std::string& declarations = "", const std::string& more = "") {
    // The rim is light from the sky on surfaces seen at a grazing angle: side is 0 when they face
    // the eye and 1 when edge-on, and its power of 3.5 keeps the rim narrow, as 0.5 gives only
    // about 0.09. Normals that point up get all of it, level ones 35 percent. The limit of half
    // the way to white keeps bright colours from overflowing. The tint leaves with its alpha
    // multiplied in.
    return declarations + R"(
        uniform mat4 projection;
        uniform vec3 eye;
        uniform vec3 sky;
        in vec3 position;
        in vec4 color;
        in vec4 normal;
        out mediump vec4 tint;
        void main() {
            float side = 1.0 - clamp(dot(normal.xyz, normalize(eye - position)), 0.0, 1.0);
            float rim = side * side * side * sqrt(side) * (0.35 + 0.65 * max(normal.y, 0.0)) * normal.w;
            vec3 lit = color.rgb + rim * min(sky, 0.5 - 0.5 * color.rgb); // as it comes out of the tone curve
            tint = vec4(lit * color.a, color.a);
            gl_Position = projection * vec4(position, 1.0);
            )" +
           more + "}";
}

SolidTools& SolidTools::Get() {
    // Never deleted, so no destructor runs at exit. The first call makes objects of the driver and
    // therefore needs a current GL context.
    static auto& tools = *new SolidTools;
    return tools;
}

// In pictured, a texel that is all zero turns white with ground 1 and leaves the bare tint; with
// ground 0 it stays clear. Shadow slides each point along the sun to the floor: at 2 above it,
// with along.x 0.5, it lands 1 towards negative x. The lift of 0.006 keeps it from fighting the
// floor for depth. Places beside the limits count as sunless and give white. Touch fades to white
// at distance 1 from the middle.
SolidTools::SolidTools()
    : plain{{PointShader(), R"(
        in mediump vec4 tint;
        out mediump vec4 color;
        void main() { color = tint; })",
             Attributes}},
      pictured{{PointShader("in vec2 uv; uniform vec4 frame; out vec2 place;", "place = frame.xy + uv * frame.zw;"),
                R"(
        uniform mediump sampler2DArray pictures;
        uniform float layer;
        in mediump vec4 tint;
        in vec2 place;
        out mediump vec4 color;
        uniform mediump float ground; // 1 where the surface shows through the picture, not what is behind it
        void main() {
            vec4 picture = texture(pictures, vec3(place, layer));
            color = (picture + (1.0 - picture.a) * ground) * tint;
        })",
                Attributes}},
      mapped{{PointShader("in vec2 uv; out vec2 place;", "place = uv;"), R"(
        uniform mediump sampler2DArray pictures;
        in mediump vec4 tint;
        in vec2 place;
        out mediump vec4 color;
        // The alpha of the light picture means something else.
        void main() { color = vec4(texture(pictures, vec3(place, 0.0)).rgb * tint.rgb, 1.0); })",
              Attributes}},
      shadow{{R"(
        uniform mat4 projection;
        uniform vec3 along; // how far a unit of height throws it, and the height of the floor
        uniform vec2 zero, x, z;
        in vec3 position;
        out vec2 place;
        void main() {
            vec2 floor = position.xz - along.xy * (position.y - along.z);
            place = zero + x * floor.x + z * floor.y;
            gl_Position = projection * vec4(floor.x, along.z + 0.006, floor.y, 1.0);
        })",
              R"(
        uniform mediump sampler2DArray pictures;
        uniform mediump vec3 shade;
        uniform vec4 limits;
        in vec2 place;
        out mediump vec4 color;
        void main() {
            bool isBeside = any(lessThan(place, limits.xy)) || any(greaterThan(place, limits.zw));
            float sun = isBeside ? 0.0 : texture(pictures, vec3(place, 0.0)).a;
            color = vec4(mix(vec3(1.0), shade, sun), 1.0);
        })",
              Attributes}},
      touch{{R"(
        uniform mat4 projection;
        in vec3 position;
        in vec4 color;
        in vec2 uv;
        out vec2 place;
        out mediump float dark;
        void main() {
            place = uv;
            dark = color.a;
            gl_Position = projection * vec4(position, 1.0);
        })",
             R"(
        in vec2 place;
        in mediump float dark;
        out mediump vec4 color;
        void main() {
            float near = max(1.0 - dot(place, place), 0.0);
            color = vec4(1.0 - vec3(0.65, 0.88, 1.0) * (near * near * dark), 1.0);
        })",
             Attributes}} {
    glGenBuffers(1, &stillPoints);
    glGenBuffers(1, &movingPoints);
    glGenBuffers(1, &indices);
    glGenTextures(1, &lightMap);
    stillLayout = MakeLayout(stillPoints);
    movingLayout = MakeLayout(movingPoints);
    // The index buffer binding belongs to the bound layout, so a later bind would otherwise alter
    // movingLayout.
    glBindVertexArray(0);
}

unsigned SolidTools::MakeLayout(unsigned points) const {
    unsigned layout;
    glGenVertexArrays(1, &layout);
    glBindVertexArray(layout);
    glBindBuffer(GL_ARRAY_BUFFER, points);
    // The layout remembers this binding, so both layouts read the same index buffer. The point
    // buffer is remembered by the glVertexAttribPointer calls instead and must be bound before
    // them.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    auto part = [](unsigned index, int count, GLenum type, size_t offset) {
        glEnableVertexAttribArray(index);
        // Bytes are normalised, so a colour of 255 arrives as 1.0 and a normal of 127 as 1.0;
        // floats pass unchanged.
        glVertexAttribPointer(index, count, type, type != GL_FLOAT, sizeof(DrawnPoint),
                              reinterpret_cast<const void*>(offset));
    };
    part(0, 3, GL_FLOAT, offsetof(DrawnPoint, at));
    part(1, 4, GL_UNSIGNED_BYTE, offsetof(DrawnPoint, color));
    part(2, 4, GL_BYTE, offsetof(DrawnPoint, normal));
    part(3, 2, GL_FLOAT, offsetof(DrawnPoint, uv));
    return layout;
}

}
