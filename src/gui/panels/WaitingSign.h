#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Tells of a wait, such as a ring that turns: short ones pass without it.
class WaitingSign final : public Component {
    TYPE(WaitingSign, Component)
    static void Describe(TypeBuilder<WaitingSign>& type) { type.Field("seconds", &WaitingSign::seconds); }

protected:
    void Enabled() override;
    void Update() override;

private:
    void SetSeen(bool value);

    float seconds = 0.3f; ///< until somebody wonders
    double begin = 0;
    bool isSeen = false;
};

}
