#pragma once

#include "engine/events/Event.h"
#include "services/config/ProjectSettings.h"

namespace merivo {

/// Which server the content comes from, and where the product's content lies on it. The launch arguments "test" and
/// "dev" choose another one than production.
class DataStore {
public:
    /// Local for a project whose content comes from no server.
    static ContentServer Server();
    static void SetServer(ContentServer value);
    /// Who plays content that isn't out yet may do more than learners.
    static bool IsForTesters() { return Server() != ContentServer::Production; }

    /// "data-prod", "data-test" or "data-dev". Throws while the server is Local.
    static std::string ContentEnvironmentPathName();
    /// "https://host/data-prod/", for the products of all companies. Throws while the server is Local.
    static std::string DataUrl();
    /// "https://host/data-prod/Acme/Demo". Throws while the server is Local.
    static std::string ModuleContentUrl();
    /// The address of the host, without a "/" at its end.
    static void SetContentBaseUrl(std::string url);
    static IEngineEvent<>& BaseUrlChanged();
};

}
