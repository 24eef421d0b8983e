/*
 * Renderers enter themselves in a shared list when enabled and leave it when disabled, so Shown
 * needs no search through the scene.
 */
#include "engine/solid/SpriteRenderer.h"

#include "engine/core/PerRun.h"

namespace merivo {

static PerRun<std::vector<SpriteRenderer*>> sprites;

void SpriteRenderer::Describe(TypeBuilder<SpriteRenderer>& type) {
    type.Field("sprite", &SpriteRenderer::sprite).Field("color", &SpriteRenderer::color);
}

const std::vector<SpriteRenderer*>& SpriteRenderer::Shown() { return *sprites; }

void SpriteRenderer::Enabled() { sprites->push_back(this); }

void SpriteRenderer::Disabled() { std::erase(*sprites, this); }

}
