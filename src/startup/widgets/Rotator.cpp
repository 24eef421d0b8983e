/*
 * Each update adds a turn about the object's own axes: 0.5 over 0.02 seconds makes 3.6 degrees.
 */
#include "startup/widgets/Rotator.h"

#include "engine/time/Clock.h"

namespace merivo {

void Rotator::Describe(TypeBuilder<Rotator>& type) { type.Field("rotation", &Rotator::rotation); }

void Rotator::Update() {
    auto turn = Quaternion::Euler(rotation * (Clock::DeltaTime() * 360));
    Host().SetLocalRotation(Host().LocalRotation() * turn);
}

}
