#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class Button;

/// Makes the button beside it end the app, without a question and without telling anybody.
class ApplicationQuitButton final : public Component {
    TYPE(ApplicationQuitButton, Component)
public:
    /// Made when there is none.
    Ref<Button> GetButton() const;
    void QuitApplication();

protected:
    void Enabled() override;
    void Disabled() override;
};

}
