#include "minigames/framework/landscape/PanelsOfAllKinds.h"

#include "engine/core/PerRun.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

static PerRun<std::vector<std::string>> kindPanels;

void PanelsOfAllKinds::Describe(TypeBuilder<PanelsOfAllKinds>& type) {
    type.Field("except", &PanelsOfAllKinds::except);
}

void PanelsOfAllKinds::Add(std::string panel) { kindPanels->push_back(std::move(panel)); }

void PanelsOfAllKinds::Created() {
    for (auto& panel : *kindPanels)
        if (std::ranges::find(except, panel) == except.end())
            Instantiate(Resources::Load<SceneObject>("Templates/Minigames/" + panel), &Host());
}

}
