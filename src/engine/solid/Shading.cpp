/*
 * Turns points with normals into finished screen colours. Illumination::Present gathers the lamps
 * and ambient light of one stage, and Matter takes over a material; both hold their colours in
 * linear form, because light can only be added and multiplied there. Shade then goes through the
 * points in blocks: ambient light first, then the lamps, then what depends on the eye. Only the
 * last step multiplies by the surface colour and converts to bytes. Nothing is kept between calls.
 */
#include "engine/solid/Shading.h"

#include <cstring>

#include "engine/math/Wide.h"
#include "engine/scene/SceneObject.h"
#include "engine/solid/Light.h"
#include "engine/solid/SolidStage.h"

namespace merivo {

// A channel of 0.5 becomes about 0.218. Toned, or the plain power for unlit matter, later undoes
// this.
Vector3 ToLinear(Color color) { return {std::pow(color.r, 2.2f), std::pow(color.g, 2.2f), std::pow(color.b, 2.2f)}; }

Illumination Illumination::Present(const SolidStage* stage) {
    Illumination light;
    // The order of Light::Shown() matters: the first lamp that belongs to this stage lands in slot
    // 0, the only one that Shade dims by `sun` and uses for shine.
    for (auto* lamp : Light::Shown())
        if (light.lampCount < static_cast<int>(light.lamps.size()) && SolidStage::Of(lamp->Host()) == stage)
            light.lamps[light.lampCount++] = {-lamp->Host().Forward(), ToLinear(lamp->GetColor())};
    // A stage has one ambient colour for above and below, so there the direction of a normal makes
    // no difference to the ambient part.
    light.sky = ToLinear(stage ? stage->AmbientColor() : AmbientLight::Present().sky);
    light.ground = ToLinear(stage ? stage->AmbientColor() : AmbientLight::Present().ground);
    return light;
}

Matter::Matter(const Material* material) {
    // Without a material the defaults of the members stay: white, lit, softness 0.22 and gloss
    // 0.1.
    if (!material) return;
    auto& surface = material->GetSurface();
    color = ToLinear(surface.color);
    glow = ToLinear(surface.glow);
    softness = surface.softness;
    gloss = surface.gloss;
    isLit = surface.isLit;
}

// Only new entries of `sun` start at 1; those already there keep their values. `sky` is left
// alone, so whoever fills it must give it its own size.
void PointLists::Resize(size_t count) {
    for (auto* list : {&x, &y, &z, &nx, &ny, &nz}) list->resize(count);
    sun.resize(count, 1);
}

// What follows runs for each point of each person in each frame. Loops are plain, so that the compiler can do several
// points at once.

namespace {

/// Points that are worked on together, so that what is in between stays near the processor.
constexpr size_t Block = 128;
/// Where little of the sky is open, surfaces light each other: so much of what one gives back meets the next. It is
/// warm, as floors and shelves are.
constexpr Vector3 Bounce{0.74f, 0.6f, 0.48f};

inline float Clamped(float value) { return std::min(std::max(value, 0.0f), 1.0f); }

// Rises from 0 at `from` to 1 at `to`, flat at both ends. The two must differ, as their distance
// is a divisor.
inline float Smooth(float from, float to, float value) {
    float share = Clamped((value - from) / (to - from));
    return share * share * (3 - 2 * share);
}

/// `base` to the power of `exponent`, for bases from 0 to 1, good to a hundredth.
inline float Power(float base, float exponent) {
    int32_t bits;
    std::memcpy(&bits, &base, sizeof bits);
    int32_t mantissaBits = (bits & 0x7fffff) | 0x3f800000;
    float mantissa;
    std::memcpy(&mantissa, &mantissaBits, sizeof mantissa);
    // An estimate of the base-2 logarithm: the exponent bits give the whole part, a parabola over
    // the mantissa the rest. For 0.5 that is 126 - 128 + 1.005, about -0.995.
    float log = static_cast<float>((bits >> 23) - 128) + ((-0.33582878f * mantissa + 2) * mantissa - 0.65871759f);
    // The floor of -30 keeps the exponent built below from leaving its bits. For -3.4, `whole` is
    // -4 and `rest` 0.6; taking one off after the cut towards zero keeps `rest` from being
    // negative.
    float result = std::max(log * exponent, -30.0f), whole = static_cast<float>(static_cast<int32_t>(result)) - 1;
    float rest = result - whole;
    int32_t scaleBits = (static_cast<int32_t>(whole) + 127) << 23;
    float scale;
    std::memcpy(&scale, &scaleBits, sizeof scale);
    return scale * (1 + rest * (0.6565f + rest * 0.3435f));
}

/// From light to what a screen shows: straight up to 0.6, so that colours come out as chosen, then a soft shoulder.
inline float Toned(float light) {
    float over = std::max(light - 0.6f, 0.0f) * 2.5f;
    // The shoulder leaves 0.6 with the same slope of 1 and nears 1 without passing it: light of 1
    // comes out at about 0.85.
    light = std::min(light, 0.6f) + 0.4f - 0.4f / (1 + over * (1 + over * (0.48f + 0.235f * over)));
    float root = std::sqrt(std::max(light, 0.0f)), fourth = std::sqrt(root);
    return Clamped(0.585122381f * root + 0.783140355f * fourth - 0.368262736f * std::sqrt(fourth)); // to 1 ÷ 2.2
}

// Light in red, green and blue is multiplied by the surface colour at the end, the extra lists are
// added as they are. One block is reused for all rounds, so each round has to set every list anew.
struct LitBlock {
    float nx[Block], ny[Block], nz[Block];
    float red[Block], green[Block], blue[Block];
    float key[Block]; ///< of the first lamp
    float extraRed[Block], extraGreen[Block], extraBlue[Block];
};

}

WIDE void Shade(const Illumination& light, const Matter& matter, const ColorLists& colors, const PointLists& points,
                size_t first, size_t count, const Vector3* eye, Color32* result) {
    LitBlock b;
    Vector3 span = light.sky - light.ground;
    const float soft = matter.softness, gloss = matter.gloss;
    // With 300 points the rounds take 128, 128 and 44. The lists are read from `first` on, while
    // `result` is filled from its beginning.
    for (size_t start = first; start < first + count; start += Block) {
        const size_t size = std::min(Block, first + count - start);
        const float *x = &points.x[start], *y = &points.y[start], *z = &points.z[start];
        const float *px = &points.nx[start], *py = &points.ny[start], *pz = &points.nz[start];
        const float* sun = &points.sun[start];
        const float *red = &colors.red[start], *green = &colors.green[start], *blue = &colors.blue[start];
        Color32* out = result + (start - first);

        if (!matter.isLit) {
            for (size_t i = 0; i < size; i++) {
                auto shown = [](float value) { return static_cast<uint8_t>(std::pow(value, 1 / 2.2f) * 255 + 0.5f); };
                out[i] = Color32(shown(Clamped(red[i] * matter.color.x)), shown(Clamped(green[i] * matter.color.y)),
                                 shown(Clamped(blue[i] * matter.color.z)));
            }
            continue;
        }

        for (size_t i = 0; i < size; i++) {
            // The tiny addend keeps a normal of length 0 from dividing by zero; it stays 0 and
            // gets light halfway between ground and sky.
            float scale = 1 / std::sqrt(px[i] * px[i] + py[i] * py[i] + pz[i] * pz[i] + 1e-12f);
            b.nx[i] = px[i] * scale;
            b.ny[i] = py[i] * scale;
            b.nz[i] = pz[i] * scale;
            float up = b.ny[i] * 0.5f + 0.5f;
            b.red[i] = light.ground.x + span.x * up;
            b.green[i] = light.ground.y + span.y * up;
            b.blue[i] = light.ground.z + span.z * up;
            // Stays 1 when there is no lamp, so that the warm tint at the end falls away.
            b.key[i] = 1;
            b.extraRed[i] = matter.glow.x;
            b.extraGreen[i] = matter.glow.y;
            b.extraBlue[i] = matter.glow.z;
        }
        // Must come before the lamps, since it scales all light gathered so far and is meant for
        // the ambient part alone.
        if (!points.sky.empty()) {
            const float* sky = &points.sky[start];
            // Sums up endless bounces: half open with a `back` of 0.74 gives 0.5 / 0.63, about
            // 0.79, in place of 0.5. `back` has to stay below 1, or the divisor can reach 0.
            auto bounced = [](float open, float back) { return open / (1 - back * (1 - open)); };
            for (size_t i = 0; i < size; i++) {
                b.red[i] *= bounced(sky[i], Bounce.x * red[i] * matter.color.x);
                b.green[i] *= bounced(sky[i], Bounce.y * green[i] * matter.color.y);
                b.blue[i] *= bounced(sky[i], Bounce.z * blue[i] * matter.color.z);
            }
        }
        for (int k = 0; k < light.lampCount; k++) {
            const auto lamp = light.lamps[k];
            const float shadow = k == 0 ? 1 : 0;
            for (size_t i = 0; i < size; i++) {
                // With a softness of 0.22, a surface edge-on to the lamp (d = 0) still gets about
                // 0.086 of its light. The shadow fades in between d = -0.15 and 0.15, so at 0 a
                // `sun` of 0 takes only half, and surfaces turned away are not darkened twice.
                float d = b.nx[i] * lamp.towards.x + b.ny[i] * lamp.towards.y + b.nz[i] * lamp.towards.z;
                // Wrapped, so that round shapes have no hard edge between light and shade.
                float key = Smooth(-soft, 1, d) * (1 + (sun[i] - 1) * shadow * Smooth(-0.15f, 0.15f, d));
                b.red[i] += lamp.color.x * key;
                b.green[i] += lamp.color.y * key;
                b.blue[i] += lamp.color.z * key;
                b.key[i] = k == 0 ? key : b.key[i];
            }
        }
        if (eye) {
            const auto lamp = light.lamps[0]; // black when there is none
            for (size_t i = 0; i < size; i++) {
                float vx = eye->x - x[i], vy = eye->y - y[i], vz = eye->z - z[i];
                float scale = 1 / std::sqrt(vx * vx + vy * vy + vz * vz + 1e-12f);
                vx *= scale, vy *= scale, vz *= scale;
                // 0 where the surface faces the eye, 1 at the outline. The rim takes its power of
                // 3.5, stronger where normals point up.
                float edge = 1 - std::max(b.nx[i] * vx + b.ny[i] * vy + b.nz[i] * vz, 0.0f);
                float rim = edge * edge * edge * std::sqrt(std::max(edge, 0.0f)) *
                            (0.35f + 0.65f * std::max(b.ny[i], 0.0f)) * 0.26f;
                float hx = lamp.towards.x + vx, hy = lamp.towards.y + vy, hz = lamp.towards.z + vz;
                float half =
                    (b.nx[i] * hx + b.ny[i] * hy + b.nz[i] * hz) / std::sqrt(hx * hx + hy * hy + hz * hz + 1e-12f);
                // Gloss from 0 to 1 moves the exponent from 12 to 220, so highlights get smaller
                // as they get brighter.
                float shine = Power(std::min(std::max(half, 1e-3f), 1.0f), 12 + 208 * gloss) * (0.03f + 0.87f * gloss) *
                              sun[i] * 1.3f;
                b.extraRed[i] += rim * light.sky.x * (0.2f + red[i] * matter.color.x) + shine * lamp.color.x;
                b.extraGreen[i] += rim * light.sky.y * (0.2f + green[i] * matter.color.y) + shine * lamp.color.y;
                b.extraBlue[i] += rim * light.sky.z * (0.2f + blue[i] * matter.color.z) + shine * lamp.color.z;
            }
        }
        uint32_t packed[Block];
        for (size_t i = 0; i < size; i++) {
            float shade = (1 - b.key[i]) * soft; // which stays warm
            // In full shade with a softness of 0.22, red gains about 2.2 percent while green loses
            // 0.9 and blue 1.8.
            float r = red[i] * matter.color.x * b.red[i] * (1 + 0.10f * shade) + b.extraRed[i];
            float g = green[i] * matter.color.y * b.green[i] * (1 - 0.04f * shade) + b.extraGreen[i];
            float w = blue[i] * matter.color.z * b.blue[i] * (1 - 0.08f * shade) + b.extraBlue[i];
            // Toned ends at 1, so each value is at most 255 and can't spill into the next channel.
            // Red takes the lowest byte, and the top one is always full.
            packed[i] = static_cast<uint32_t>(static_cast<int32_t>(Toned(r) * 255 + 0.5f)) |
                        static_cast<uint32_t>(static_cast<int32_t>(Toned(g) * 255 + 0.5f)) << 8 |
                        static_cast<uint32_t>(static_cast<int32_t>(Toned(w) * 255 + 0.5f)) << 16 | 0xff000000u;
        }
        std::memcpy(static_cast<void*>(out), packed, size * sizeof(uint32_t));
    }
}

}
