/*
 * Messages about one run go out over the event bus together with the scenario they concern, so
 * that sender and listeners needn't know each other. The nested classes are only declared inside
 * the base and defined below it, since they derive from it and need it complete.
 */
#pragma once

#include "foundation/events/EventMessage.h"
#include "model/scenarios/Scenario.h"

namespace merivo {

/// The stages of a run, from the card that was pressed to the way back.
class ModuleEvent : public EventMessage {
    TYPE(ModuleEvent, EventMessage)
public:
    // The type is spelled with its namespace because the accessor Scenario() hides the bare name
    // within this class.
    explicit ModuleEvent(Ref<merivo::Scenario> scenario) : scenario(std::move(scenario)) {}
    const Ref<merivo::Scenario>& Scenario() const { return scenario; }

    class Selected;
    class Started;
    class Ended;
    class Reset; ///< nothing of the run stays
    class Certified;

private:
    Ref<merivo::Scenario> scenario;
};

class ModuleEvent::Selected final : public ModuleEvent {
    TYPE(Selected, ModuleEvent)
public:
    using ModuleEvent::ModuleEvent;
};

class ModuleEvent::Started final : public ModuleEvent {
    TYPE(Started, ModuleEvent)
public:
    using ModuleEvent::ModuleEvent;
};

class ModuleEvent::Ended final : public ModuleEvent {
    TYPE(Ended, ModuleEvent)
public:
    Ended(Ref<merivo::Scenario> scenario, int playTimeInSeconds, bool wasQuit)
        : ModuleEvent(std::move(scenario)), playTimeInSeconds(playTimeInSeconds), wasQuit(wasQuit) {}
    const int playTimeInSeconds;
    const bool wasQuit;
};

// A restart publishes this without an Ended before it, so clean-up that must also happen then
// belongs to a listener of Reset.
class ModuleEvent::Reset final : public ModuleEvent {
    TYPE(Reset, ModuleEvent)
public:
    using ModuleEvent::ModuleEvent;
};

class ModuleEvent::Certified final : public ModuleEvent {
    TYPE(Certified, ModuleEvent)
public:
    Certified(Ref<merivo::Scenario> scenario, bool firstCertification)
        : ModuleEvent(std::move(scenario)), firstCertification(firstCertification) {}
    const bool firstCertification;
};

}
