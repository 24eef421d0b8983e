#pragma once

#include <filesystem>

#include "engine/audio/AudioClip.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/resources/Resources.h"
#include "foundation/execution/Execute.h"
#include "services/config/App.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/ResourceExceptions.h"
#include "services/content/ResourceLoader.h"
#include "services/content/VersionHandler.h"

namespace merivo::content {

enum class Purpose { Use, Cache };
/// Where a file that should lie on the device may still come from.
enum class Fallback { None, Web };

/// A resource that somebody asked for. Who asks for the same one meanwhile gets the same promise.
template <class T>
struct Order : Shared {
    Order(std::string name, std::string language, Purpose purpose)
        : name(std::move(name)), language(std::move(language)), purpose(purpose) {}
    const std::string name, language;
    Purpose purpose;
    Fallback fallback = Fallback::None;
    Ref<HttpRequest> request; ///< while it is fetched
    int cuts = 0;             ///< of the connection
    bool isKept = false;      ///< the device has it, and nobody wants more
    bool isEmpty = false;     ///< the text has nothing in it, on the server
    std::exception_ptr problem;
    Promise<T> answer;

    /// Before the manifests were there. A text that was wanted so early stays for all who ask again, unless it came
    /// from the package in want of another.
    bool isEarly = !VersionHandler::HasFetchedVersions();
    int edition = 0; ///< of the server's content, when it was answered
};

inline bool IsThere(const std::string& text) { return !text.empty(); }
template <class T>
bool IsThere(const Ref<T>& object) {
    return IsAlive(object);
}

/// The package's own copy lies in this folder, under the resource's name without these endings.
inline std::string PackagedPath(const std::string& folder, std::string name,
                                std::initializer_list<std::string_view> endings) {
    for (auto ending : endings)
        for (size_t at; (at = name.find(ending)) != name.npos;) name.erase(at, ending.size());
    return Files::Join("Versioned/" + folder, name).value_or("");
}

template <class T>
Ref<T> Decoded(const std::string& file, const std::string& name) {
    auto object = New<T>();
    object->SetName(name);
    return object->Decode(file) ? object : nullptr;
}

/// What only goes into the cache isn't decoded, but a look at its ends tells another answer or half a file.
inline bool IsBetween(std::string_view begin, std::string_view content, std::string_view end) {
    content = content.substr(0, content.find_last_not_of(" \t\r\n") + 1);
    return content.starts_with(begin) && content.ends_with(end);
}

// What differs between the kinds of resources.

struct AnyKind {
    static constexpr AssetBundleBuildTarget Target = AssetBundleBuildTarget::None;
    static constexpr bool TellsWhyItFailed = false;
    /// No run can do without.
    static constexpr bool IsVital = false;
    static constexpr bool HasLanguages = true;
    /// Whatever the app brings along.
    static constexpr bool IsOnlyOnServer = false;
    static bool IsPackagedOnly(std::string_view) { return false; }
    static bool MayBeFetched() { return true; }
    static void TellOfUnknown(const std::string&) {}
    static void TellOfFile(const std::string&) {}
    static void TellOfBrought(const std::string&) {}
    static void TellOfFallback(const std::string&) {}
    static void TellOfDownload(const std::string&) {}
    /// Nothing could be made of what the device has, if it has anything.
    static void TellOfFailure(const std::string&) {}
    static bool Save(const std::string& file, const std::string& content, const std::optional<std::string>&) {
        return Files::Write(file, content, Survives::Kills);
    }
};

inline void WarnOfUnknown(const std::string& name) {
    Console::Warning("Resource '" + name + "' not defined in 'versions', attempt load from disk.");
}

struct TextKind : AnyKind {
    using Result = std::string;
    static constexpr auto Turn = VersionHandler::Kind::Text;
    static constexpr std::string_view DownloadLine = "Download versioned text: ";
    static constexpr bool IsVital = true;

    static void TellOfUnknown(const std::string& name) {
        if (App::Config::GetContentSource() == ContentSource::Server) WarnOfUnknown(name);
    }
    static void TellOfBrought(const std::string& name) { Console::Log("Loading " + name + " from streaming assets"); }
    static void TellOfFallback(const std::string& name) {
        if (Allow(VersionHandler::GetDebugLevel(), DebugLevel::Warning))
            Console::Warning("Resource " + name + " not embedded, attempting to download.");
    }
    static Result Package(const Order<Result>& order) { return VersionedText::Packaged(order.name); }
    static Result Decode(const std::string& file, const std::string&) { return file; }
    static bool IsWhole(const std::string& file) { return !file.empty(); }
    /// Only its readers can tell whether a text is good, so the one before stays until the next.
    static bool Save(const std::string& file, const std::string& content, const std::optional<std::string>& replaced) {
        // The app can have been killed after it had written the file and before it listed it.
        if (replaced.value_or(file) == file && Files::Exists(file) && Files::Read(file) == content) return true;
        std::string former = VersionHandler::FormerFile(file);
        Files::MakeFolderFor(file);
        std::error_code isFirst;
        std::filesystem::remove(former, isFirst);
        if (replaced) std::filesystem::create_hard_link(*replaced, former, isFirst);
        return Files::Write(file, content, Survives::Kills);
    }
};

struct TextureKind : AnyKind {
    using Result = Ref<Texture>;
    static constexpr auto Turn = VersionHandler::Kind::Texture;
    static constexpr std::string_view DownloadLine = "Download texture: ";

    static bool MayBeFetched() { return !App::State::IsOffline(); }
    static void TellOfFile(const std::string& file) { VersionHandler::Tell("Get texture from disk: " + file); }
    static void TellOfDownload(const std::string& name) { VersionHandler::Tell("Texture downloaded: " + name); }
    static Result Package(const Order<Result>& order) {
        const std::string path = PackagedPath("Images", order.name, {".png", ".jpg"});
        VersionHandler::Tell("Loading texture from resources: " + path);
        return Resources::Load<Texture>(path);
    }
    static Result Decode(const std::string& file, const std::string& name) {
        return IsWholePicture(file) ? Open(file, name, ReadableCopy::Drop) : Result();
    }
    /// A menu has many more pictures than it shows at first.
    static Result DecodeLater(const std::string& file, const std::string& name) {
        return IsWhole(file) ? Open(file, name, ReadableCopy::Keep) : Result();
    }
    static Result Open(const std::string& file, const std::string& name, ReadableCopy readableCopy) {
        try {
            auto texture = ResourceLoader::ToTexture(file, name, readableCopy);
            texture->SetName(name);
            return texture;
        } catch (const InvalidResourceException&) {
            return {}; // there may be another one
        }
    }
    static bool IsWhole(const std::string& file) {
        return IsBetween("\x89PNG", file, "IEND\xae\x42\x60\x82") || IsBetween("\xff\xd8", file, "");
    }
    static bool Save(const std::string& file, const std::string& content, const std::optional<std::string>& replaced) {
        Console::Warning("Writing to disk: " + file);
        return AnyKind::Save(file, content, replaced);
    }
};

struct AudioKind : AnyKind {
    using Result = Ref<AudioClip>;
    static constexpr auto Turn = VersionHandler::Kind::Audio;
    static constexpr std::string_view DownloadLine = "Download audioclip: ";
    static constexpr bool TellsWhyItFailed = true;

    static void TellOfFile(const std::string& file) { VersionHandler::Tell("Get audioclip from disk: " + file); }
    static Result Package(const Order<Result>& order) {
        for (auto& folder : {"/" + order.language, "/" + App::Config::FallbackLanguage(), std::string()}) {
            const std::string path = PackagedPath("Sounds" + folder, order.name, {".mp3", ".ogg"});
            auto clip = Resources::Load<AudioClip>(path);
            VersionHandler::Tell("Get audioclip from resources: " + path + " " + (clip ? clip->ToText() : ""));
            if (clip) return clip;
        }
        return {};
    }
    /// A spoken line takes half a frame, music several: they are decoded beside them.
    static Result Decode(const std::string& file, const std::string& name) {
        constexpr size_t line = 16 << 10;
        if (file.size() < line) return Decoded<AudioClip>(file, name);
        auto clip = New<AudioClip>();
        clip->SetName(name);
        clip->DecodeWhenNeeded([file = std::make_shared<const std::string>(file)] { return file; });
        clip->Prepare();
        return clip;
    }
    /// Until it is known whether it can be played.
    static Promise<Result> Await(const Result& clip) {
        if (!clip || !clip->IsPreparing()) return Promise<Result>::Resolved(clip);
        return Execute::Promise::OnCondition([clip] { return !clip->IsPreparing(); }).Then([clip] {
            return clip->LoadState() == AudioClipLoadState::Loaded ? clip : Result();
        });
    }
    static bool IsWhole(const std::string& file) { return IsBetween("RIFF", file, "") || IsBetween("OggS", file, ""); }
    static bool IsPackagedOnly(std::string_view path) { return path.find(".mp3") != path.npos; }
};

inline PerRun<std::map<std::string, std::string>>
    bundleNames; ///< what the bundles of these resources are called themselves

struct BundleKind : AnyKind {
    using Result = Ref<AssetBundleProxy>;
    static constexpr auto Turn = VersionHandler::Kind::Bundle;
    static constexpr std::string_view DownloadLine = "Download versioned asset-bundle: ";
    static constexpr AssetBundleBuildTarget Target = VersionHandler::BuildTarget;
    static constexpr bool HasLanguages = false, IsOnlyOnServer = true;
    static constexpr bool TellsWhyItFailed = true, IsVital = true;

    static void TellOfUnknown(const std::string& name) { WarnOfUnknown(name); }
    static void TellOfFailure(const std::string& name) {
        auto* local = VersionHandler::GetLocalResourceVersion(name, "", Target);
        auto file = local ? VersionHandler::CacheFile(*local) : std::nullopt;
        if (file && Files::Exists(*file)) Console::Log("Failed to load AssetBundle!");
    }
    static Result Package(const Order<Result>&) { return {}; }
    static Result Decode(const std::string& file, const std::string& name) {
        auto bundle = AssetBundle::Load(file, name);
        if (!bundle) return {};
        (*bundleNames)[name] = bundle->Name();
        return AssetBundleProxy::GetOrCreate(bundle);
    }
    static bool IsWhole(const std::string& file) { return IsBetween("{", file, "}"); }
    static Result FindLoaded(const std::string& name) {
        auto proxy = AssetBundleProxy::Find((*bundleNames)[name]);
        if (proxy) Console::Warning("VersionHandler ~ AssetBundle '" + name + "' already loaded");
        return proxy;
    }
    static bool Save(const std::string& file, const std::string& content, const std::optional<std::string>& replaced) {
        VersionHandler::Tell("Writing asset bundle to disk: " + file);
        return AnyKind::Save(file, content, replaced);
    }
};

}
