#pragma once

#include <memory>
#include <nlohmann/json_fwd.hpp>

#include "engine/scene/SceneObject.h"

namespace merivo {

class AssetSource;

/// Makes objects of JSON documents, by the descriptions of their classes; assets/README.md tells authors what they can
/// write. Each fault is logged with the document's name and its place, and the rest is read all the same.
class SceneReader {
public:
    /// A template: objects in no scene, whose hooks don't run. None when the text is no JSON.
    static Ref<SceneObject> ReadTemplate(std::string_view json, std::string documentName,
                                         AssetSource* nearby = nullptr);
    /// Lays what the document says over the fields of an object that is no part of a scene, such as a settings record.
    static void ReadFields(std::string_view json, Object& object, std::string documentName,
                           AssetSource* nearby = nullptr);

    // Piece by piece, for large documents.
    /// What the document names is looked for in `nearby` first, then in the package.
    explicit SceneReader(std::string documentName, AssetSource* nearby = nullptr);
    ~SceneReader();
    /// Builds the objects with their components. False when the text is no JSON.
    bool Open(std::string_view json);
    void Open(std::shared_ptr<const nlohmann::ordered_json> parsed);
    /// The same, but leaves that to `Continue`.
    bool Begin(std::string_view json);
    /// The objects without parent. Those that nobody takes are destroyed with the reader.
    const std::vector<Ref<SceneObject>>& TakeRoots();
    /// Builds as many objects as the time allows, and then fills in the fields of their components. Always does some of
    /// it; false once all is done.
    bool Continue(double seconds);
    float Progress() const;
    /// In all objects that it has built.
    size_t CountComponents() const;

private:
    void Begin(std::shared_ptr<const nlohmann::ordered_json> parsed);

    struct Document;
    std::unique_ptr<Document> document;
};

}
