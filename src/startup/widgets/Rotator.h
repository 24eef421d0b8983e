#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Turns its object on and on, by so many turns a second about each of its axes.
class Rotator final : public Component {
    TYPE(Rotator, Component)
    static void Describe(TypeBuilder<Rotator>& type);

protected:
    void Update() override;

private:
    Vector3 rotation;
};

}
