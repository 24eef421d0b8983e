#pragma once

#include <map>
#include <nlohmann/json_fwd.hpp>
#include <optional>

#include "engine/scene/SceneObject.h"

namespace merivo {

/// Makes objects of one class out of files, such as textures out of pictures.
struct AssetLoader {
    const Type* type;
    std::vector<std::string> endings; ///< of the files: ".png"
    /// Throws what is wrong with a file, which is logged with its name; or says it itself and returns none.
    std::function<Ref<Object>(const std::string& content)> load;
    /// In its place, for files that most runs never need: the object reads its own when it does.
    std::function<Ref<Object>(std::function<std::string()> read)> loadLater = {};
};

/// A place that objects are loaded from by name, each of them once: the package, or a bundle.
class AssetSource {
public:
    virtual ~AssetSource();

    /// None when it is missing or broken. Templates are found as `SceneObject`, or by the class of one of their
    /// components: documents, and what a loader makes of other files. Other classes have a loader, or are read from a
    /// document with their fields.
    template <class T>
    Ref<T> Load(std::string_view name) {
        return As<T>(Load(TypeOf<T>(), name));
    }
    Ref<Object> Load(const Type& type, std::string_view name);
    /// To be changed and built in elsewhere. None also while the template is being read itself. Most templates of a
    /// scene are needed once: so the first copy of a document is what was read, and only a second one makes it stay.
    Ref<SceneObject> CopyTemplate(std::string_view name);

    /// Parses the templates that a scene names, and those that they name, on all processors: that is a third of what
    /// reading it takes. They stay until the next `UnloadUnused`. Those that others are made of come last.
    std::vector<std::string> ReadAhead(const nlohmann::ordered_json& scene);
    /// Takes them from the end of the list and builds them, so that whoever wants them finds them. False when so many,
    /// or a model, have taken the time: then there are others left.
    bool BuildAhead(std::vector<std::string>& names, double end);

    /// Forgets what nobody else holds.
    void UnloadUnused();
    /// Destroys all that was loaded from here.
    void DestroyAll();

    static void AddLoader(AssetLoader loader);

protected:
    virtual std::optional<std::string> Read(const std::string& name, const std::vector<std::string>& endings) = 0;
    virtual bool Has(const std::string& name, const std::vector<std::string>& endings) {
        return Read(name, endings).has_value();
    }
    /// Put before the names of documents in the log.
    std::string logName;

private:
    struct Entry {
        Ref<Object> object; ///< none when it is broken
        bool isComplete = false;
        bool isDocument = false;
        bool isGivenOut = false; ///< others than its copies may know it
        int copies = 0;          ///< where the first one was the object itself, there is none until it is read again
    };
    Entry* Find(const Type& type, const std::string& name);
    static const AssetLoader* FindLoader(const Type& type);
    Ref<Object> ReadWith(const AssetLoader& loader, const std::string& file, const std::string& name);
    void ReadTemplate(Entry& entry, const std::string& json, const std::string& name);

    std::map<std::pair<std::string, const Type*>, Entry> entries;
    std::map<std::string, std::shared_ptr<const nlohmann::ordered_json>> ahead;
};

}
