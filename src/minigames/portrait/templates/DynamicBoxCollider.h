#pragma once

#include "engine/scene/Component.h"

namespace merivo::portrait {

/// Keeps the box beside it as large as its rectangle.
class DynamicBoxCollider final : public Component {
    TYPE(DynamicBoxCollider, Component)
    static void Describe(TypeBuilder<DynamicBoxCollider>& type);

public:
    void DoSizing();
    void RunOnce() { DoSizing(); }

protected:
    void Created() override;
    void Update() override;

private:
    bool onAwake = false, onUpdate = false;
};

}
