#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Tells how keys get back to the shop, while a control beside it has them.
class KeysHint final : public Component {
    TYPE(KeysHint, Component)
    static void Describe(TypeBuilder<KeysHint>& type);

protected:
    void Update() override;

private:
    bool isShown = false;
};

}
