/*
 * Ties the services to each other and to the load of the first scene. Nothing is loaded here,
 * callbacks are merely handed over: the texts' reader goes to ResourceProvider, a visitor to
 * TypeVisitor, and the rest to Scenes, to run before or after that scene. TypeVisitor::VisitTypes
 * is itself among them, so the visitor has to be added by then.
 */
#include "services/Services.h"

#include "engine/scene/Scene.h"
#include "services/backend/ApiEnvironment.h"
#include "services/backend/Playthrough.h"
#include "services/config/ApplicationEvents.h"
#include "services/config/Deeplink.h"
#include "services/content/ResourceProvider.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "services/startup/AutoInitializer.h"
#include "services/startup/TypeVisitor.h"
#include "services/texts/Localizer.h"
#include "services/texts/Texts.h"

namespace merivo {

void AddServices() {
    ResourceProvider::AddReader({"Texts.HandleTextsReady",
                                 std::string(Texts::ConsumerId),
                                 {"Texts", AccessMoment::BeforeLogin, false, false},
                                 &Texts::HandleTextsReady,
                                 {},
                                 {},
                                 true});

    // Types are passed over; the null pointer that ends the visit is the signal to start the
    // provider, which has its reader from above by then.
    TypeVisitor::Add([](const Type* type) {
        if (!type) ResourceProvider::Start(); // all have been seen
    });

    Scenes::BeforeFirst(&ApiEnvironment::Init);
    Scenes::BeforeFirst(&Localizer::AutoInit);
    Scenes::BeforeFirst(&ServiceMonitor::Initialize);
    Scenes::BeforeFirst(&TypeVisitor::VisitTypes);
    Scenes::BeforeFirst(&Deeplink::Init);
    Scenes::BeforeFirst(&AutoInitializer::SelfInitialize);

    Scenes::AfterFirst(&VersionHandler::SelfInit);
    Scenes::AfterFirst(&ApplicationEventHelper::Init);
    Scenes::AfterFirst(&Playthrough::Init);
}

}
