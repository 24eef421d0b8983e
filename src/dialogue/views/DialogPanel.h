#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Shows the panel beside it while a dialogue runs.
class DialogPanel final : public Component {
    TYPE(DialogPanel, Component)
protected:
    void Created() override;

private:
    void Show();
    void Hide();
};

}
