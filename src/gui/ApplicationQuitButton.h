#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Makes the button beside it end the app, without a question and without telling anybody.
class ApplicationQuitButton final : public Component {
    TYPE(ApplicationQuitButton, Component)
public:
    void QuitApplication();

protected:
    void Enabled() override;
    void Disabled() override;
};

}
