#pragma once

#include "binding/scene/IInitializable.h"
#include "engine/scene/Component.h"

namespace merivo::portrait {

/// Lets its rectangle fill the room between its anchors, once.
class CenterRectOnStart final : public Component, public IInitializable {
    TYPE(CenterRectOnStart, Component)
    static void Describe(TypeBuilder<CenterRectOnStart>& type);

public:
    void Center();
    void Initialize() override { Center(); }

protected:
    void Started() override { Center(); }

private:
    bool centered = false;
};

}
