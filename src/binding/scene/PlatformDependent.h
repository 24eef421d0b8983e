#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Flags.
enum class SupportedPlatform { None = 0, Windows = 1, Mac = 2, Android = 4, Ios = 8, WebGL = 16 };

/// Switches its object off where the app runs on another platform than these.
class PlatformDependent : public Component {
    TYPE(PlatformDependent, Component)
    static void Describe(TypeBuilder<PlatformDependent>& type);

public:
    SupportedPlatform supportedPlatforms = SupportedPlatform::None;

    /// Whether it has one of these.
    bool HasFlag(SupportedPlatform flag) const { return static_cast<int>(flag) & static_cast<int>(supportedPlatforms); }
    void CheckPlatform();

protected:
    void Created() override { CheckPlatform(); }
    void Started() override { CheckPlatform(); }
};

}
