#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Shows a sprite in the world, from both sides and in its own colours, around the pivot at the place of its object.
class SpriteRenderer final : public Component {
    TYPE(SpriteRenderer, Component)
    static void Describe(TypeBuilder<SpriteRenderer>& type);

public:
    const Ref<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(const Ref<Sprite>& value) { sprite = value; }
    const Color& GetColor() const { return color; }
    void SetColor(Color value) { color = value; }

    /// The enabled ones on active objects.
    static const std::vector<SpriteRenderer*>& Shown();

protected:
    void Enabled() override;
    void Disabled() override;

private:
    Ref<Sprite> sprite;
    Color color = Color::White();
};

}
