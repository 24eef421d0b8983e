#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Lowers the learner's eyes to what has to be cleared away at their feet, where they would neither see nor reach it.
/// Stands beside the camera that they look through.
class FloorGaze final : public Component {
    TYPE(FloorGaze, Component)

protected:
    void Created() override;
    void Update() override;

private:
    /// In degrees below the horizon.
    float WantedPitch() const;

    float restingPitch = 0, wanted = 0, pitch = 0, speed = 0;
    double nextLook = 0;
};

}
