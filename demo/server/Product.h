#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>

#include "Http.h"
#include "Json.h"

namespace demo {

/// The folder that a content author writes. It is read anew for each request, so that saving a file is all there is to
/// do.
class Product {
public:
    /// `address` stands for "{server}" in the backend's documents, and in XML.
    Product(const std::filesystem::path& folder, std::string address);

    /// What the learning backend knows, from `backend/NAME.json`.
    Json Document(const std::string& name) const;
    Json Scenarios() const { return Document("product")["scenarios"]; }

    /// Whatever lies below `/content/` (the manifest and the files it names) and below `/pages/`.
    Response File(const std::string& path);

private:
    struct Version {
        std::filesystem::file_time_type time;
        uintmax_t size, delivered;
        uint32_t number;
    };

    std::string Text(const std::filesystem::path& file) const;
    Response Deliver(const std::filesystem::path& folder, const std::string& name) const;
    std::string Manifest();
    Version VersionOf(const std::filesystem::directory_entry& file);
    std::set<std::string> Languages() const;

    std::filesystem::path folder;
    std::string address;
    std::map<std::filesystem::path, Version> versions;
};

}
