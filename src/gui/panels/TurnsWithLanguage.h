#pragma once

#include "engine/ui/UiRect.h"
#include "services/texts/Localizer.h"

namespace merivo {

/// Where the learner's language is read from right to left, all that lies below it is on the other side.
class TurnsWithLanguage final : public Component, public ILocalizable {
    TYPE(TurnsWithLanguage, Component)
    static void Describe(TypeBuilder<TurnsWithLanguage>& type) { type.Needs<UiRect>(); }

public:
    void Localize() override;

protected:
    void Created() override { Localizer::Register(*this); }
};

}
