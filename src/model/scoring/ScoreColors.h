#pragma once

#include "engine/math/Color.h"
#include "services/config/Settings.h"

namespace merivo {

/// The colours in which scores and answers are shown. The theme of the app can set them.
class ScoreColors : public SettingsAsset {
    TYPE(ScoreColors, SettingsAsset)
    static void Describe(TypeBuilder<ScoreColors>& type);

public:
    Color positive = Color::Green(), neutral = Color::Yellow(), negative = Color::Red();
    Color primary, primaryContent, secondary;
};

}
