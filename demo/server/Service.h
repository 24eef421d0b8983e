#pragma once

#include "Backend.h"
#include "Control.h"

namespace demo {

struct Options {
    uint16_t port = 0;
    std::filesystem::path content;
    std::filesystem::path state;
    bool isControlled = false;
    bool logs = false;
};

/// Plays everything that the app talks to.
class Service {
public:
    Service(const Options& options, const std::string& address);

    Response Answer(const Request& request);

private:
    Response CarryOut(const Request& request);
    Response StoreEvent(const Request& request);
    Response StoreOpinion(const Request& request);
    /// A text of the pages, as a browser shows it.
    Response TextPage(const Request& request);

    bool logs;
    std::optional<Control> control;
    Settings settings;
    Product product;
    Database database;
    Accounts accounts;
    Backend backend;
};

}
