/*
 * Chooses the content server and builds the addresses of the content from it. One Store holds the
 * chosen server, an address that may replace the deployment's, and the event for a change of that
 * address. The server starts from the launch arguments or else from the project's content source,
 * and can be set later. The addresses are put together anew on each call, so a change shows at the
 * next one.
 */
#include "services/backend/DataStore.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/records/Scalars.h"
#include "services/config/App.h"
#include "services/config/DeploymentSettings.h"

namespace merivo {

/// The first of the two launch arguments counts, also when nobody can read it.
static std::optional<ContentServer> ServerOfLaunch() {
    // With "test" given as "false" and "dev" as "true" the answer is Production: "dev" is looked
    // at only when "test" is missing.
    for (auto [name, server] : {std::pair("test", ContentServer::Test), std::pair("dev", ContentServer::Dev)}) {
        auto text = App::TryGetArg(name);
        if (!text) continue;
        if (EqualsIgnoringCase(*text, "true")) return server;
        if (EqualsIgnoringCase(*text, "false")) return ContentServer::Production;
        Console::Warning(std::string("Invalid argument parameter for ") + name + ": " + *text);
        break;
    }
    return {};
}

static bool IsContentFromServer() { return App::Config::GetContentSource() == ContentSource::Server; }

namespace {

struct Store {
    ContentServer server =
        ServerOfLaunch().value_or(IsContentFromServer() ? ContentServer::Production : ContentServer::Local);
    std::optional<std::string> contentRoot; ///< in place of the deployment's
    Event<> baseUrlChanged;
};
PerRun<Store> store;

}

static const std::string& ContentRoot() {
    return store->contentRoot ? *store->contentRoot : Settings::Get<DeploymentSettings>().contentRoot;
}

// Without content from a server the stored choice, even one from the launch arguments, has no
// effect.
ContentServer DataStore::Server() { return IsContentFromServer() ? store->server : ContentServer::Local; }

void DataStore::SetServer(ContentServer value) {
    if (value == store->server) return;
    // Relies on Local being the lowest enumerator and Dev the highest.
    if (value < ContentServer::Local || value > ContentServer::Dev)
        return Console::Warning("Tried to set undefined ContentServer value: " +
                                std::to_string(static_cast<int>(value)));
    Console::Warning("DataStore.ContentServer Set: " + Value(store->server).ToText() + " -> " + Value(value).ToText());
    store->server = value;
}

std::string DataStore::ContentEnvironmentPathName() {
    switch (Server()) {
        case ContentServer::Test:
            return "data-test";
        case ContentServer::Production:
            return "data-prod";
        case ContentServer::Dev:
            return "data-dev";
        case ContentServer::Local:
            break;
    }
    throw ArgumentOutOfRangeException("Invalid Data-Environment value: " + Value(Server()).ToText());
}

std::string DataStore::DataUrl() { return ContentRoot() + "/" + ContentEnvironmentPathName() + "/"; }

std::string DataStore::ModuleContentUrl() {
    return DataUrl() + App::Info::DataCompanyName() + "/" + App::Info::ProductName();
}

void DataStore::SetContentBaseUrl(std::string url) {
    if (url.find_first_not_of(" \t\r\n") == url.npos) throw ArgumentNullException("url");
    // Compared with the address in effect: while no other is set, passing the deployment's own
    // changes nothing and raises no event.
    if (url == ContentRoot()) return;
    store->contentRoot = std::move(url);
    // Raised once the address is stored, so a listener that asks for DataUrl() gets the new one.
    store->baseUrlChanged.Invoke();
}

IEngineEvent<>& DataStore::BaseUrlChanged() { return store->baseUrlChanged; }

}
