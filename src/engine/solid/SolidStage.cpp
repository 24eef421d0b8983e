/*
 * Keeps a list of the enabled stages and finds the one an object stands on by walking up through
 * its parents.
 */
#include "engine/solid/SolidStage.h"

#include "engine/core/PerRun.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

static PerRun<std::vector<SolidStage*>> stages;

void SolidStage::Describe(TypeBuilder<SolidStage>& type) { type.Field("ambientColor", &SolidStage::ambientColor); }

void SolidStage::Enabled() { stages->push_back(this); }

void SolidStage::Disabled() { std::erase(*stages, this); }

Ref<SolidStage> SolidStage::Of(const SceneObject& object) {
    if (stages->empty()) return {}; // asked for everything that is shown, in each frame
    // Starts at the object itself, so a stage's host stands on its own stage; of nested stages,
    // the innermost wins.
    for (const SceneObject* place = &object; place; place = place->Parent())
        for (auto* stage : *stages)
            if (&stage->Host() == place) return stage;
    return {};
}

}
