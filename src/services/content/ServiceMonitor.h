#pragma once

#include "engine/promises/Promise.h"
#include "engine/scene/Component.h"

namespace merivo {

class HttpRequest;

/// Asks the learning backend and the content server again and again whether they work. The app counts as offline while
/// the backend doesn't.
class ServiceMonitor : public Component {
    TYPE(ServiceMonitor, Component)
public:
    /// Before the first scene.
    static void Initialize();
    /// Somebody sits there who can't go on without them: they are asked again every few seconds.
    static void SetAwaited(bool value);

    static bool IsEnabled() { return true; }
    // As of the last check; false before the first one has ended.
    static bool IsApiServiceAvailable();
    static bool IsContentServiceAvailable();
    static bool HasCheckedApiServiceAvailability();
    static bool HasCheckedContentServiceAvailability();
    /// Whether both work, once both have been asked.
    static Promise<bool> CheckServicesAvailable();

private:
    void Started() override;
    static Routine CheckServices();
};

}
