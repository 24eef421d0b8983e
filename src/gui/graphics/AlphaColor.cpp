/*
 * Turns a gradient, whose colours and alphas have separate keys, into one list of stops that have
 * both. Colour keys make the first stops, the ends are filled in, alpha keys then set or insert
 * stops, and whatever still lacks an alpha gets it from its neighbours. The order matters, as the
 * later steps rely on stops at 0 and 100.
 */
#include "gui/graphics/AlphaColor.h"

namespace merivo {

static int PositionOf(float time) { return std::clamp(static_cast<int>(time * 100), 0, 100); }

static float ShareOf(int position, int from, int to) {
    return static_cast<float>(position - from) / static_cast<float>(to - from);
}

AlphaColor::Stops AlphaColor::CreateDictionaryFromGradient(const Gradient& gradient,
                                                           std::optional<Color> overrideColor) {
    auto& alphas = gradient.alphaKeys;
    const float firstAlpha = alphas.empty() ? 1 : alphas.front().alpha;
    const float lastAlpha = alphas.empty() ? 1 : alphas.back().alpha;

    Stops stops;
    for (auto& [color, time] : gradient.colorKeys) {
        // Times are cut to whole hundredths, so 0.501 and 0.509 both fall on 50; the first colour
        // key there wins, whereas the last alpha key does.
        auto& stop = stops[PositionOf(time)];
        if (!stop) stop = std::make_shared<AlphaColor>(AlphaColor{color, {}});
    }
    if (stops.empty()) stops[0] = std::make_shared<AlphaColor>(AlphaColor{Color::White(), {}});
    if (!stops.contains(0)) {
        auto first = stops.begin()->second;
        first->alpha = firstAlpha;
        stops[0] = first;
    }
    if (!stops.contains(100)) {
        auto last = stops.rbegin()->second;
        last->alpha = lastAlpha;
        stops[100] = last;
    }

    for (auto& [alpha, time] : alphas) {
        const int position = PositionOf(time);
        if (!stops.contains(position)) {
            // Both neighbours exist because 0 and 100 are taken. An alpha key at 0.25 between
            // colours at 0 and 1 gets a colour a quarter of the way along.
            auto after = stops.upper_bound(position), before = std::prev(after);
            const Color color =
                Lerp(before->second->color, after->second->color, ShareOf(position, before->first, after->first));
            stops[position] = std::make_shared<AlphaColor>(AlphaColor{color, {}});
        }
        stops[position]->alpha = alpha;
    }

    for (auto stop = stops.begin(); stop != stops.end(); ++stop) {
        auto& [position, own] = *stop;
        if (own->alpha) continue;
        if (position == 0 || position == 100) {
            own->alpha = position == 0 ? firstAlpha : lastAlpha;
            continue;
        }
        // Going upwards, the stop before has its alpha by now. Between alpha 1 at 0 and alpha 0 at
        // 100, a colour stop at 40 gets 1 + (0 - 1) * 0.4 = 0.6.
        auto before = std::prev(stop), after = std::next(stop);
        while (!after->second->alpha && after->first < 100) ++after;
        if (!after->second->alpha) after->second->alpha = lastAlpha;
        const float from = *before->second->alpha, to = *after->second->alpha;
        own->alpha = from + (to - from) * ShareOf(position, before->first, after->first);
    }
    if (overrideColor)
        for (auto& [position, stop] : stops) stop->color = *overrideColor;
    return stops;
}

Gradient GradientBetween(Color start, Color end) { return {{{start, 0}, {end, 1}}, {{start.a, 0}, {end.a, 1}}}; }

}
