#pragma once

#include "engine/scene/Component.h"
#include "gui/motion/TweenEnumConverter.h"

namespace merivo {

class RichTextUi;

/// Enlarges the text beside it for a moment, whenever it is told that the value in it has changed.
class BulgeRichTextEffect final : public Component {
    TYPE(BulgeRichTextEffect, Component)
    static void Describe(TypeBuilder<BulgeRichTextEffect>& type);

public:
    void OnChanged();

protected:
    void Enabled() override;

private:
    float defaultFontSize = 22, bulgeAmount = 4, duration = 0.3f;
    Easing easing = Easing::OutCubic;
    bool isDebugEnabled = false;
    double nextValidChangeTime = 0;
    Ref<Tween> activeTween;
};

/// Tints the text beside it for a moment.
class ColorRichTextEffect final : public Component {
    TYPE(ColorRichTextEffect, Component)
    static void Describe(TypeBuilder<ColorRichTextEffect>& type);

public:
    void OnChanged() { OnChanged(targetColor); }
    /// One that still runs begins anew, with its own colour.
    void OnChanged(Color color);

protected:
    void Created() override { StartColor(); }

private:
    Color StartColor();

    Color targetColor = Color::Clear();
    std::optional<Color> startColor; ///< of the text
    float duration = 0;
    Easing easing = Easing::OutCubic;
    bool isDebugEnabled = false;
    Ref<Tween> activeTween;
};

}
