/*
 * Reads a clip's keys at a time and looks clips up by name. `At` picks the two keys around the
 * time and leaves the blend to the `Between` that fits the value's type.
 */
#include "engine/solid/AnimationClip.h"

namespace merivo {

static Vector3 Between(const Vector3& from, const Vector3& to, float share) { return Lerp(from, to, share); }

/// Keys lie so near each other that a straight line does.
static Quaternion Between(const Quaternion& from, const Quaternion& to, float share) {
    // A quaternion and its negative turn alike, so a negative dot product flips `to` and the blend
    // takes the shorter way round.
    float sign = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w < 0 ? -share : share, rest = 1 - share;
    return Quaternion{from.x * rest + to.x * sign, from.y * rest + to.y * sign, from.z * rest + to.z * sign,
                      from.w * rest + to.w * sign}
        .Normalized();
}

template <class T>
T Keys<T>::At(float time) const {
    // The first key later than `time`: with times 0, 1, 3 and time 2 that is index 2, and the
    // share is 0.5. A time right on a key counts as past it, so the divisor below is above zero.
    auto next = static_cast<size_t>(std::ranges::upper_bound(times, time) - times.begin());
    if (next == 0) return values.front();
    if (next == times.size() || isStepped) return values[next - 1];
    return Between(values[next - 1], values[next], (time - times[next - 1]) / (times[next] - times[next - 1]));
}
template struct Keys<Vector3>;
template struct Keys<Quaternion>;

void ModelClips::Describe(TypeBuilder<ModelClips>& type) { type.Field("clips", &ModelClips::clips); }

Ref<AnimationClip> ModelClips::Find(std::string_view name) const {
    auto found = std::ranges::find(clips, name, [](auto& clip) -> std::string_view { return clip->Name(); });
    return found != clips.end() ? *found : nullptr;
}

}
