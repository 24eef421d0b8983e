/*
 * Delivers the files of a product folder and reads its JSON documents. File decodes a path and
 * hands it to Deliver, which looks only below the folder it is given; for Versions.xml it can
 * build a manifest instead, from Languages and VersionOf. Text puts the server's address into
 * documents and XML files, so sizes and version numbers are taken after that step. Documents are
 * read anew at each call, while versions are remembered between manifests.
 */
#include "Product.h"

#include <iostream>

#include "Files.h"
#include "Secrets.h"

namespace demo {

namespace fs = std::filesystem;

// canonical throws if the folder doesn't exist, and gives an absolute path without symbolic links.
Product::Product(const fs::path& folder, std::string address)
    : folder(fs::canonical(folder)), address(std::move(address)) {
    if (!fs::is_directory(folder / "content"))
        throw std::runtime_error(folder.string() + " is no product: it has no folder named content.");
}

/// What the server itself needs of the documents. A list has one example.
static Json FormOf(const std::string& document) {
    if (document == "avatars") return Json::parse(R"([{"avatars": [{"id": 0, "url": ""}]}])");
    if (document == "colleagues") return Json::parse(R"([{"id": 0, "scores": {}}])");
    if (document == "learners") return Json::parse(R"([{"username": ""}])");
    if (document == "product") return Json::parse(R"({"schedule": {"id": 0}, "scenarios": [{"id": 0, "token": ""}]})");
    return nullptr;
}

static void Check(const Json& found, const Json& form, const std::string& place) {
    // A null form accepts anything, which also covers documents without a form.
    if (form.is_null()) return;
    if (found.type_name() != std::string(form.type_name()))
        throw std::runtime_error(place + " must be of the type " + form.type_name() + ", not " + found.type_name());
    // Each element is held against the one example, so an empty list passes.
    if (form.is_array())
        for (size_t i = 0; i < found.size(); ++i) Check(found[i], form[0], place + "[" + std::to_string(i) + "]");
    // A missing member is read as null and fails by its type: "colleagues[2].id must be of the
    // type number, not null". Members that the form doesn't name are ignored.
    if (form.is_object())
        for (auto& [name, part] : form.items()) Check(found.value(name, Json()), part, place + "." + name);
}

std::string Product::Text(const fs::path& file) const {
    static const std::string placeholder = "{server}";
    std::string text = ReadFile(file);
    for (size_t at = text.find(placeholder); at != std::string::npos; at = text.find(placeholder, at)) {
        text.replace(at, placeholder.size(), address);
    }
    return text;
}

Json Product::Document(const std::string& name) const {
    fs::path file = folder / "backend" / (name + ".json");
    // Stands outside the try, since ReadFile already names the file in its exception.
    std::string text = Text(file);
    try {
        Json document = Json::parse(text);
        Check(document, FormOf(name), name);
        return document;
    } catch (const std::exception& problem) {
        throw std::runtime_error(file.string() + ": " + problem.what());
    }
}

static std::string TypeOf(const fs::path& file) {
    static const std::map<std::string, std::string> types = {{".css", "text/css"},
                                                             {".html", "text/html; charset=utf-8"},
                                                             {".jpg", "image/jpeg"},
                                                             {".json", "application/json"},
                                                             {".ogg", "audio/ogg"},
                                                             {".png", "image/png"},
                                                             {".txt", "text/plain; charset=utf-8"},
                                                             {".wav", "audio/wav"},
                                                             {".xml", "application/xml"}};
    auto type = types.find(file.extension().string());
    return type == types.end() ? "application/octet-stream" : type->second;
}

static Response Missing() { return {.status = 404, .body = "Not found", .type = "text/plain"}; }

Response Product::Deliver(const fs::path& folder, const std::string& name) const {
    // Normalizing resolves "..": from "/p/content", the name "../backend/a.json" leads to
    // "/p/backend/a.json". The comparison goes part by part and stops at "content", so the answer
    // is 404. For the same reason "/p/content2" isn't inside "/p/content".
    fs::path file = (folder / name).lexically_normal();
    bool isInside = std::mismatch(folder.begin(), folder.end(), file.begin(), file.end()).first == folder.end();
    if (!isInside || !fs::is_regular_file(file)) return Missing();
    return {.body = file.extension() == ".xml" ? Text(file) : ReadFile(file), .type = TypeOf(file)};
}

Response Product::File(const std::string& path) {
    // Decoding comes first, so that Deliver checks the name that is really opened, including an
    // encoded "..".
    std::string name = Decode(path);
    if (name.starts_with("/pages/")) return Deliver(folder / "pages", name.substr(7));

    // With the key "acme" and the token "t1" this is "/acme/t1/", and a full root is
    // "/content/data-prod/acme/t1/".
    std::string names =
        "/" + Document("company").value("name_key", "") + "/" + Document("product").value("token", "") + "/";
    // All three names lead to the same content folder.
    for (std::string server : {"data-prod", "data-test", "data-dev"}) {
        std::string root = "/content/" + server + names;
        if (!name.starts_with(root)) continue;
        name.erase(0, root.size());
        // A Versions.xml that lies in the folder goes before the generated one.
        if (name == "Versions.xml" && !fs::exists(folder / "content" / name)) {
            std::string manifest = Manifest();
            return {.body = manifest, .type = "application/xml", .headers = {{"ETag", '"' + Digest(manifest) + '"'}}};
        }
        return Deliver(folder / "content", name);
    }
    return Missing();
}

std::set<std::string> Product::Languages() const {
    fs::path config = folder / "content" / "MerivoProjectConfig.json";
    // A missing or unreadable configuration isn't an error: the result is null or discarded, no
    // object, and so there are no languages.
    Json document = fs::exists(config) ? Json::parse(ReadFile(config), nullptr, false) : Json();
    std::set<std::string> languages;
    if (!document.is_object()) return languages;
    for (const Json& language : document.value("languages", Json::array()))
        if (language.is_string()) languages.insert(language);
    return languages;
}

Product::Version Product::VersionOf(const fs::directory_entry& file) {
    // A reference into the cache; a file not seen before gets a new entry, which is filled below.
    Version& known = versions[file.path()];
    if (known.time == file.last_write_time() && known.size == file.file_size()) return known;
    // What is delivered: the address of this server may be another one the next time.
    std::string text = file.path().extension() == ".xml" ? Text(file) : ReadFile(file);
    // Keeps two sizes: the one on disk shows whether the file changed, the delivered one goes into
    // the manifest. They differ when an address was put in.
    known = {file.last_write_time(), file.file_size(), text.size(), 0};
    // The content decides, not the time: a fresh checkout must not make every learner download everything again.
    known.number = static_cast<uint32_t>(std::stoul(Digest(text).substr(0, 7), nullptr, 16));
    // Copied because erasing the entry would leave the reference without an object.
    Version version = known;
    // Two saves may carry the same time.
    if (fs::file_time_type::clock::now() - known.time < std::chrono::seconds(2)) versions.erase(file.path());
    return version;
}

// Begins with a space, so that attributes can simply be strung together: the value "a&b" under
// "name" gives ` name="a&amp;b"`.
static std::string Attribute(const std::string& name, const std::string& value) {
    std::string text = " " + name + "=\"";
    for (char character : value) {
        switch (character) {
            case '&':
                text += "&amp;";
                break;
            case '<':
                text += "&lt;";
                break;
            case '"':
                text += "&quot;";
                break;
            default:
                text += character;
        }
    }
    return text + "\"";
}

std::string Product::Manifest() {
    const std::set<std::string> languages = Languages();
    // A set sorts the lines, so the order in which the directory is walked changes neither the
    // text nor its ETag.
    std::set<std::string> entries;
    std::map<std::string, std::string> owners;
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(folder / "content")) {
        std::string name = file.path().stem().string();
        // Leaves out directories, hidden files and the "~" copies of editors.
        if (!file.is_regular_file() || name.starts_with(".") || file.path().extension().string().ends_with("~"))
            continue;

        fs::path path = file.path().lexically_relative(folder / "content");
        std::string identity = Attribute("name", name);
        // With "de" among the languages, "de/audio/hello.ogg" gets the name "hello" and the
        // language "de"; "audio" adds nothing.
        for (const fs::path& part : path.parent_path()) {
            if (languages.contains(part.string())) identity += Attribute("language", part.string());
        }
        if (path.extension() == ".bundle") identity += Attribute("buildTarget", "Android");
        // Files in different folders can end up with the same attributes. That only causes a
        // warning, and both stay in the manifest, as their paths differ.
        if (auto [owner, isNew] = owners.emplace(identity, path.string()); !isNew) {
            std::cerr << "Two files are called" << identity << ": " << owner->second << " and " << path.string()
                      << "\n";
        }
        Version version = VersionOf(file);
        entries.insert("  <Version" + Attribute("path", path.generic_string()) + identity +
                       Attribute("versionnumber", std::to_string(version.number)) +
                       Attribute("size", std::to_string(version.delivered)) + "/>\n");
    }
    std::string text = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Versions>\n";
    for (const std::string& entry : entries) text += entry;
    return text + "</Versions>\n";
}

}
