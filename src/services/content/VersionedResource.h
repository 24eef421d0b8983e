#pragma once

#include <deque>
#include <functional>

#include "engine/core/Shared.h"

namespace merivo {

struct ResourceVersion;

template <class T = void>
class VersionedResource;

/// A request for something of the content, and the version that it was served from.
template <>
class VersionedResource<void> : public Shared {
public:
    VersionedResource(std::string name, std::string language) : name(std::move(name)), language(std::move(language)) {}

    const std::string& Name() const { return name; }
    /// The wanted one; that of the version once there is one.
    const std::string& Language() const { return language; }
    int VersionNumber() const { return versionNumber; }
    /// Below the folder of the product.
    const std::string& VersionPath() const { return versionPath; }
    void SetVersionPath(std::string path);
    void SetVersion(const ResourceVersion& version);

private:
    std::string name, language, versionPath;
    int versionNumber = 0;
};

/// With those who wait for the answer.
template <class T>
class VersionedResource : public VersionedResource<> {
public:
    /// Gets none when the resource can't be had.
    using Callback = std::function<void(const T& resource)>;

    VersionedResource(std::string name, std::string language, Callback callback = {})
        : VersionedResource<>(std::move(name), std::move(language)) {
        if (callback) AddCallback(std::move(callback));
    }

    void AddCallback(Callback callback) { callbacks.push_back(std::move(callback)); }
    bool IsPending() const { return !callbacks.empty(); }

    const T& Resource() const { return resource; }
    /// Answers all who wait, also those who come meanwhile.
    void SetResource(T value) {
        resource = std::move(value);
        while (IsPending()) {
            Callback next = std::move(callbacks.front());
            callbacks.pop_front();
            if (next) next(T(resource));
        }
    }

private:
    T resource{};
    std::deque<Callback> callbacks;
};

}
