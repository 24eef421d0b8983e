#include "services/Services.h"

#include "engine/scene/Scene.h"
#include "services/config/ApplicationEvents.h"
#include "services/config/Deeplink.h"
#include "services/startup/AutoInitializer.h"
#include "services/startup/TypeVisitor.h"

namespace merivo {

void AddServices() {
    Scenes::BeforeFirst(&TypeVisitor::VisitTypes);
    Scenes::BeforeFirst(&Deeplink::Init);
    Scenes::BeforeFirst(&AutoInitializer::SelfInitialize);

    Scenes::AfterFirst(&ApplicationEventHelper::Init);
}

}
