/*
 * Keeps the lists from which the live camera is chosen, and moves a camera after its targets.
 * Created and Destroyed keep one list, Enabled and Disabled the other, from which Highest picks.
 * CameraBrain calls Move for the live one only, so the others stand still until they are shown.
 */
#include "engine/cameras/VirtualCamera.h"

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct Cameras {
    std::vector<Ref<VirtualCamera>> all, enabled;
};
PerRun<Cameras> cameras;

}

void VirtualCamera::Describe(TypeBuilder<VirtualCamera>& type) {
    type.Field("priority", &VirtualCamera::priority)
        .Field("fieldOfView", &VirtualCamera::fieldOfView)
        .Field("follow", &VirtualCamera::follow)
        .Field("followOffset", &VirtualCamera::followOffset)
        .Field("headingBias", &VirtualCamera::headingBias)
        .Field("lookAt", &VirtualCamera::lookAt)
        .Field("aimOffset", &VirtualCamera::aimOffset)
        .Field("damping", &VirtualCamera::damping)
        .AtMostOnePerObject();
}

void VirtualCamera::Created() { cameras->all.push_back(this); }
void VirtualCamera::Destroyed() { std::erase(cameras->all, this); }

void VirtualCamera::Enabled() {
    cameras->enabled.push_back(this);
    isFresh = true;
}
void VirtualCamera::Disabled() { std::erase(cameras->enabled, this); }

const std::vector<Ref<VirtualCamera>>& VirtualCamera::All() { return cameras->all; }

Ref<VirtualCamera> VirtualCamera::Highest() {
    auto& enabled = cameras->enabled;
    // The first of equals wins in this search, so going backwards favours the one enabled last. An
    // empty list gives rend.
    auto highest =
        std::max_element(enabled.rbegin(), enabled.rend(), [](auto& a, auto& b) { return a->priority < b->priority; });
    return highest != enabled.rend() ? *highest : nullptr;
}

void VirtualCamera::Move(float deltaTime) {
    auto& host = Host();
    // The same time covers the same share of the way at any frame rate: with a damping of 0.3, a
    // tenth of a second covers about 0.28.
    float share = isFresh || damping <= 0 ? 1 : 1 - std::exp(-deltaTime / damping);
    // Clears the mark, so this must come after share has read it. A fresh camera aims exactly,
    // without patience.
    const float slack = std::exchange(isFresh, false) ? 0 : patience;
    if (follow) {
        // Placed before it is turned, because the aim is measured from the new position.
        Vector3 place = follow->Position() + Quaternion::About({0, 1, 0}, headingBias) * followOffset;
        host.SetPosition(Lerp(host.Position(), place, share));
    }
    if (lookAt) {
        Vector3 way = lookAt->Position() - host.Position();
        // So close there is no direction to look in.
        if (way.Length() < 1e-3f) return;
        // Seen from someone who faces the camera: heads that turn away would swing it about.
        Vector3 offset{aimOffset.x, aimOffset.y, std::min(aimOffset.z, way.Length() / 2)};
        Quaternion aim = Quaternion::Looking(way + Quaternion::Looking(-way) * offset);
        if (slack > 0) {
            const float angle = AngleBetween(host.Rotation(), aim);
            constexpr float Unseen = 0.02f; // else it would creep on for seconds
            if (angle < slack + Unseen) return;
            // Turns only by what exceeds the patience: at 10 degrees with a patience of 4, a full
            // share turns by 6 and leaves 4.
            share *= 1 - slack / angle;
        }
        host.SetRotation(Slerp(host.Rotation(), aim, share));
    }
}

}
