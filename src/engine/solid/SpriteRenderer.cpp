#include "engine/solid/SpriteRenderer.h"

#include "engine/core/PerRun.h"

namespace merivo {

static PerRun<std::vector<SpriteRenderer*>> shown;

void SpriteRenderer::Describe(TypeBuilder<SpriteRenderer>& type) {
    type.Field("sprite", &SpriteRenderer::sprite).Field("color", &SpriteRenderer::color);
}

const std::vector<SpriteRenderer*>& SpriteRenderer::Shown() { return *shown; }

void SpriteRenderer::Enabled() { shown->push_back(this); }

void SpriteRenderer::Disabled() { std::erase(*shown, this); }

}
