#include "services/content/VersionedResources.h"

#include <filesystem>
#include <set>

#include "engine/audio/AudioClip.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/records/Scalars.h"
#include "engine/resources/Resources.h"
#include "engine/time/Clock.h"
#include "foundation/execution/Execute.h"
#include "foundation/execution/WorkBatcher.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/networking/EngineWebException.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/config/App.h"
#include "services/config/DeveloperSettings.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/ResourceExceptions.h"
#include "services/content/ResourceLoader.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"

namespace merivo {

namespace {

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

bool IsThere(const std::string& text) { return !text.empty(); }
template <class T>
bool IsThere(const Ref<T>& object) {
    return IsAlive(object);
}

/// The package's own copy lies in this folder, under the resource's name without these endings.
std::string PackagedPath(const std::string& folder, std::string name, std::initializer_list<std::string_view> endings) {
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
bool IsBetween(std::string_view begin, std::string_view content, std::string_view end) {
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

void WarnOfUnknown(const std::string& name) {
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

PerRun<std::map<std::string, std::string>> bundleNames; ///< what the bundles of these resources are called themselves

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

/// The way of a resource, from whoever asks for it to where it is found.
template <class Kind>
class Store {
    using T = typename Kind::Result;
    using OrderRef = Ref<Order<T>>;
    /// It can be empty, and nobody but its reader knows whether it is good.
    static constexpr bool isText = std::is_same_v<Kind, TextKind>;

public:
    static Promise<T> Get(const std::string& name, Purpose purpose,
                          const std::string& wantedLanguage = App::State::Language()) {
        const std::string language = Kind::HasLanguages ? wantedLanguage : "";
        Forget([](auto& answered) { return answered.edition != VersionHandler::Edition(); });
        for (auto& order : *open)
            if (order->name == name && order->language == language) {
                if (purpose == Purpose::Use) order->purpose = purpose;
                if (purpose == Purpose::Use && order->request) order->request->SetInBackground(false);
                return order->answer;
            }
        auto order = New<Order<T>>(name, language, purpose);
        open->push_back(order);
        VersionHandler::VersionsLoaded(Kind::Turn)
            .Then([order] { return AskForMissed(*order); })
            .Then([order] { return GetFromSource(order); })
            .Then([order](const T& found) { Answer(order, found); },
                  [order](const std::exception_ptr& failure) {
                      Console::Exception(failure);
                      Answer(order, T());
                  });
        return order->answer;
    }

    /// What was answered, and stayed.
    static void Forget(const std::function<bool(const Order<T>& answered)>& isOver) {
        std::erase_if(*open, [&](auto& order) { return !order->answer.IsPending() && isOver(*order); });
    }

    // The steps. Each gives what it has found, or what the next one finds.

    static Promise<T> GetFromSource(const OrderRef& order) {
        const ContentSource source = App::Config::GetContentSource();
        if (source == ContentSource::Server || Kind::IsOnlyOnServer) return GetFromServer(order);
        return source == ContentSource::Resources ? GetFromResources(order) : GetFromStreamingAssets(order);
    }

    static Promise<T> GetFromServer(const OrderRef& order) {
        auto* listed = FindListed(*order);
        if (!listed) {
            Kind::TellOfUnknown(order->name);
            return GetFromDisk(order, Fallback::None);
        }
        if (VersionHandler::ShouldDownload(*listed)) return Download(order, *listed);
        if (order->purpose == Purpose::Use || !FindFile(*order)) return GetFromDisk(order, Fallback::Web);
        order->isKept = true;
        return Resolved(T());
    }

    static Promise<T> GetFromDisk(const OrderRef& order, Fallback fallback) {
        if (T loaded = FindLoaded(*order); IsThere(loaded)) return Resolved(loaded);
        order->fallback = fallback;
        return Later(order, &ReadFile)
            .Then([order](const T& found) { return Has(*order, found) ? Resolved(found) : GetFromResources(order); })
            .Then([order](const T& found) { return Has(*order, found) ? Resolved(found) : FallBack(order); });
    }

    static Promise<T> GetFromResources(const OrderRef& order) { return Later(order, &ReadPackaged); }

    /// The app brings its files along, and takes them as others take those of the server.
    static Promise<T> GetFromStreamingAssets(const OrderRef& order) {
        Kind::TellOfBrought(order->name);
        return Later(order, &ReadBrought);
    }

    static Promise<T> DownloadListed(const OrderRef& order) {
        const bool isBrought = App::Config::GetContentSource() == ContentSource::StreamingAssets;
        if (isBrought && !Kind::IsOnlyOnServer) return Later(order, &ReadBrought);
        auto* listed = FindListed(*order);
        return listed ? Download(order, *listed) : Resolved(T());
    }

    static Promise<T> Download(const OrderRef& order, const ResourceVersion& version) {
        if (Kind::IsPackagedOnly(version.path)) return Resolved(Kind::Package(*order));
        if (T loaded = FindLoaded(*order); IsThere(loaded)) return Resolved(loaded);
        return Fetch(order, version)
            .Then([order, version](const Ref<HttpRequest>& answer) { return Accept(order, version, answer); })
            .Catch([order, version](const std::exception_ptr& failure) { return Replace(order, version, failure); });
    }

    static T ReadPackaged(Order<T>& order) {
        T found = Kind::Package(order);
        if constexpr (isText)
            if (IsThere(found) && App::Config::GetContentSource() == ContentSource::Server) {
                order.isEarly = false;
                VersionHandler::Tell("Got text from resources: " + order.name + "(fallbackToWeb: " +
                                     (order.fallback == Fallback::Web ? "True" : "False") + ")\n" + found);
            }
        return found;
    }

private:
    static Promise<T> Resolved(const T& found) { return Promise<T>::Resolved(found); }
    /// Also a text with nothing in it.
    static bool Has(const Order<T>& order, const T& found) { return IsThere(found) || order.isEmpty; }

    static void Answer(const OrderRef& order, const T& found) {
        order->edition = VersionHandler::Edition();
        if (!isText || !order->isEarly || !IsThere(found)) std::erase(*open, order);
        if (Has(*order, found) || order->isKept) return order->answer.Resolve(found);
        missed->insert(order->name);
        order->answer.Reject(MissingResourceException(order->name, order->problem));
    }

    static const ResourceVersion* FindListed(const Order<T>& order) {
        return VersionHandler::ServerVersions().Find(order.name, order.language, Kind::Target);
    }
    static std::optional<std::string> FindFile(const Order<T>& order) {
        return VersionHandler::FindFile(order.name, order.language, Kind::Target);
    }
    static T FindLoaded(const Order<T>& order) {
        if constexpr (requires { Kind::FindLoaded(order.name); }) return Kind::FindLoaded(order.name);
        else return {};
    }

    /// Somebody may have been publishing when the app asked what there is.
    static Promise<> AskForMissed(const Order<T>& order) {
        const bool isMissed = Kind::IsVital && VersionHandler::HasServerVersions() && missed->contains(order.name);
        if (!isMissed || FindListed(order)) return Promise<>::Resolved();
        return VersionHandler::Refresh(VersionHandler::Manifest::Incomplete);
    }

    /// Many pictures at once would hold the frame up.
    static Promise<T> Later(const OrderRef& order, T (*read)(Order<T>&)) {
        return WorkBatcher::Enqueue([order, read] { return read(*order); }).Then(&Await);
    }
    static Promise<T> Await(const T& found) {
        if constexpr (requires { Kind::Await(found); }) return Kind::Await(found);
        else return Resolved(found);
    }

    static T ReadFile(Order<T>& order) {
        auto file = FindFile(order);
        if (file && !Kind::IsPackagedOnly(*file)) {
            Kind::TellOfFile(*file);
            if (T found = Reopen(order); Has(order, found)) return found;
        }
        Kind::TellOfFailure(order.name);
        return {};
    }

    static T ReadBrought(Order<T>& order) {
        auto* version = VersionHandler::GetLocalResourceVersion(order.name, order.language, Kind::Target);
        if (!version) return {};
        if (Kind::IsPackagedOnly(version->path)) return Kind::Package(order);
        const std::string file = VersionHandler::GetDownloadUrl(*version);
        VersionHandler::Tell(std::string(Kind::DownloadLine) + file);
        T found = Reopen(order);
        Kind::TellOfDownload(order.name);
        if (Kind::TellsWhyItFailed && !IsThere(found)) Console::Error(file + " can't be read.");
        return found;
    }

    /// What was good when it came.
    static T Reopen(Order<T>& order) {
        auto content = VersionHandler::ReadFile(order.name, order.language, Kind::Target);
        order.isEmpty = isText && content && content->empty();
        if (!content) return {};
        if constexpr (requires { Kind::DecodeLater(*content, order.name); })
            return Kind::DecodeLater(*content, order.name);
        else return Kind::Decode(*content, order.name);
    }

    /// The device should have had it.
    static Promise<T> FallBack(const OrderRef& order) {
        if (order->fallback == Fallback::None || !Kind::MayBeFetched()) return Resolved(T());
        Kind::TellOfFallback(order->name);
        return DownloadListed(order);
    }

    // A download.

    /// Where something else comes than was announced, it is asked for once more: the page of a proxy or half a file
    /// rarely come twice.
    static Promise<Ref<HttpRequest>> Fetch(const OrderRef& order, const ResourceVersion& version) {
        return Request(order, version)
            .Then([order, version](const Ref<HttpRequest>& first) {
                const bool isRight = IsAsAnnounced(version, first->Body());
                return isRight ? Promise<Ref<HttpRequest>>::Resolved(first) : Request(order, version);
            })
            .Finally([order] {
                order->request = nullptr;
                Kind::TellOfDownload(order->name);
            });
    }

    static Promise<Ref<HttpRequest>> Request(const OrderRef& order, const ResourceVersion& version) {
        auto request = order->request = VersionHandler::CreateRequest(version);
        request->SetInBackground(order->purpose == Purpose::Cache);
        VersionHandler::Tell(std::string(Kind::DownloadLine) + request->Url());
        return VersionHandler::Download(request);
    }

    static bool IsAsAnnounced(const ResourceVersion& version, const std::string& body) {
        return version.size <= 0 || version.size == std::ssize(body);
    }

    /// Only what can be used takes the place of what was there.
    static Promise<T> Accept(const OrderRef& order, const ResourceVersion& version, const Ref<HttpRequest>& answer) {
        auto& body = answer->Body();
        if (HttpRequestHelper::IsWebPage(body) && !version.path.ends_with(".html")) Refuse(*answer);
        if (!isText && order->purpose == Purpose::Cache) {
            if (!Kind::IsWhole(body)) Refuse(*answer);
            Keep(version, body);
            order->isKept = true;
            return Resolved(T());
        }
        return Await(Kind::Decode(body, order->name)).Then([order, version, answer](const T& found) {
            order->isEmpty = isText && answer->Body().empty() && IsAsAnnounced(version, "");
            if (!Has(*order, found)) Refuse(*answer);
            Keep(version, answer->Body());
            return found;
        });
    }
    [[noreturn]] static void Refuse(const HttpRequest& answer) {
        throw InvalidResourceException(answer.Url() + " can't be used");
    }

    static void Keep(const ResourceVersion& version, const std::string& body) {
        ResourceVersion kept = VersionHandler::WithOwnPlace(version);
        // Half a style sheet is one, too, and so is the excuse of a server: a text that isn't as announced is fetched
        // again at the next start, and so is an empty one.
        if (isText && (body.empty() || !IsAsAnnounced(version, body))) kept.versionNumber = ResourceVersion::NoVersion;
        auto file = VersionHandler::CacheFile(kept);
        if (file && Kind::Save(*file, body, VersionHandler::CounterpartFile(kept)))
            VersionHandler::UpdateLocalVersion(kept, body);
    }

    // After one that failed.

    static Promise<T> Replace(const OrderRef& order, const ResourceVersion& failed, const std::exception_ptr& failure) {
        order->problem = failure;
        Ref<HttpRequest> request; // none when the answer came, but can't be used
        HandleAs<EngineWebException>(failure, [&](auto& web) { request = web.Request(); });
        if (!request) Console::Error(MessageOf(failure));
        else if (Kind::TellsWhyItFailed) Console::Error(request->Error());

        // Authors may have moved the file since the app has asked what there is.
        const bool isMoved = request && request->IsHttpError() && Settings::Get<DeveloperSettings>().bringNewContent;
        const bool wasCut = request && request->IsNetworkError() && !WebRequestPromiseExtensions::IsTimedOut(*request);
        return (isMoved ? VersionHandler::FetchServerVersions() : Promise<>::Resolved()).Then([order, failed, wasCut] {
            auto* listed = FindListed(*order);
            if (listed && (listed->path != failed.path || listed->versionNumber != failed.versionNumber))
                return Download(order, *listed);
            return order->purpose == Purpose::Use ? GetOlder(order, failed, wasCut) : Resolved(T());
        });
    }

    /// What no run can do without is worth another try, once the connection has had a moment.
    static Promise<T> GetOlder(const OrderRef& order, const ResourceVersion& failed, bool wasCut) {
        return GetFromDisk(order, Fallback::None).Then([order, failed, wasCut](const T& older) {
            constexpr int patience = 2;
            if (Has(*order, older) || !Kind::IsVital || !wasCut || order->cuts++ == patience) return Resolved(older);
            return Execute::Promise::OnCondition([end = Clock::RealTime() + 1] { return Clock::RealTime() > end; })
                .Then([order, failed] { return Download(order, failed); });
        });
    }

    static inline PerRun<std::vector<OrderRef>> open;
    static inline PerRun<std::set<std::string>> missed; ///< could not be had when somebody asked before
};

/// Before it is answered, it tells which version that will be.
void TellVersion(const Ref<VersionedResource<>>& resource) {
    if (auto* version = VersionHandler::GetServerResourceVersion(*resource)) return resource->SetVersion(*version);
    if (App::Config::GetContentSource() != ContentSource::StreamingAssets) return;
    if (auto* brought = VersionHandler::GetLocalResourceVersion(*resource)) resource->SetVersionPath(brought->path);
}

template <class Handle, class T>
void AnswerWith(const Ref<Handle>& resource, const Promise<T>& promise) {
    promise.Then(
        [resource](const T& found) {
            // None only says that the device has the newest one already.
            if (IsThere(found) || resource->IsPending()) resource->SetResource(found);
        },
        [resource](const std::exception_ptr&) { resource->SetResource(T()); });
}

template <class Kind>
using OrderOf = Ref<Order<typename Kind::Result>>;

template <class Kind>
OrderOf<Kind> OrderFor(const VersionedResource<typename Kind::Result>& resource) {
    const Purpose purpose = resource.IsPending() ? Purpose::Use : Purpose::Cache;
    return New<Order<typename Kind::Result>>(resource.Name(), resource.Language(), purpose);
}

template <class Kind, class Handle>
void Serve(const Ref<Handle>& resource) {
    auto order = OrderFor<Kind>(*resource);
    VersionHandler::VersionsLoaded(Kind::Turn).Then([resource] { TellVersion(resource); });
    AnswerWith(resource, Store<Kind>::Get(order->name, order->purpose, order->language));
}

/// A single step of the way.
template <class Kind, class Handle, class... Arguments>
void Take(Promise<typename Kind::Result> (*step)(const OrderOf<Kind>&, Arguments...), const Ref<Handle>& resource,
          Arguments... arguments) {
    auto order = OrderFor<Kind>(*resource);
    TellVersion(resource);
    AnswerWith(resource, step(order, arguments...));
}

template <class Kind, class Handle>
bool TakePackaged(const Ref<Handle>& resource) {
    auto found = Store<Kind>::ReadPackaged(*OrderFor<Kind>(*resource));
    if (IsThere(found)) resource->SetResource(found);
    return IsThere(found);
}

constexpr Fallback FallbackTo(bool web) { return web ? Fallback::Web : Fallback::None; }

}

void VersionedResource<>::SetVersionPath(std::string path) {
    versionPath = std::move(path);
    std::ranges::replace(versionPath, '\\', '/');
}

void VersionedResource<>::SetVersion(const ResourceVersion& version) {
    SetVersionPath(version.path);
    language = version.language.value_or("");
    versionNumber = version.versionNumber;
}

void VersionHandler::GetText(const Ref<VersionedText>& resource) { Serve<TextKind>(resource); }
void VersionHandler::GetTextFromServer(const Ref<VersionedText>& resource) {
    Take<TextKind>(&Store<TextKind>::GetFromServer, resource);
}
void VersionHandler::GetTextFromDisk(const Ref<VersionedText>& resource, bool fallbackToWeb) {
    Take<TextKind>(&Store<TextKind>::GetFromDisk, resource, FallbackTo(fallbackToWeb));
}
bool VersionHandler::GetTextFromResources(const Ref<VersionedText>& resource) {
    return TakePackaged<TextKind>(resource);
}
void VersionHandler::GetTextFromStreamingAssets(const Ref<VersionedText>& resource) {
    Take<TextKind>(&Store<TextKind>::GetFromStreamingAssets, resource);
}
void VersionHandler::DownloadText(const Ref<VersionedText>& resource) {
    Take<TextKind>(&Store<TextKind>::DownloadListed, resource);
}

void VersionHandler::GetTexture(const Ref<VersionedTexture>& resource) { Serve<TextureKind>(resource); }
void VersionHandler::GetTextureFromServer(const Ref<VersionedTexture>& resource) {
    Take<TextureKind>(&Store<TextureKind>::GetFromServer, resource);
}
void VersionHandler::GetTextureFromDisk(const Ref<VersionedTexture>& resource, bool fallbackToWeb) {
    Take<TextureKind>(&Store<TextureKind>::GetFromDisk, resource, FallbackTo(fallbackToWeb));
}
bool VersionHandler::GetTextureFromResources(const Ref<VersionedTexture>& resource) {
    return TakePackaged<TextureKind>(resource);
}
void VersionHandler::GetTextureFromStreamingAssets(const Ref<VersionedTexture>& resource) {
    Take<TextureKind>(&Store<TextureKind>::GetFromStreamingAssets, resource);
}
void VersionHandler::DownloadTexture(const Ref<VersionedTexture>& resource) {
    Take<TextureKind>(&Store<TextureKind>::DownloadListed, resource);
}

void VersionHandler::GetAudioClip(const Ref<VersionedAudioClip>& resource) { Serve<AudioKind>(resource); }
void VersionHandler::GetAudioClipFromServer(const Ref<VersionedAudioClip>& resource) {
    Take<AudioKind>(&Store<AudioKind>::GetFromServer, resource);
}
void VersionHandler::GetAudioFromDisk(const Ref<VersionedAudioClip>& resource, bool fallbackToWeb) {
    Take<AudioKind>(&Store<AudioKind>::GetFromDisk, resource, FallbackTo(fallbackToWeb));
}
bool VersionHandler::GetAudioClipFromResources(const Ref<VersionedAudioClip>& resource) {
    return TakePackaged<AudioKind>(resource);
}
void VersionHandler::GetAudioClipFromStreamingAssets(const Ref<VersionedAudioClip>& resource) {
    Take<AudioKind>(&Store<AudioKind>::GetFromStreamingAssets, resource);
}
void VersionHandler::DownloadAudioClip(const Ref<VersionedAudioClip>& resource) {
    Take<AudioKind>(&Store<AudioKind>::DownloadListed, resource);
}
void VersionHandler::DownloadAudioClipFromDisk(const Ref<VersionedAudioClip>& resource, const std::string& file) {
    auto content = Files::Read(file);
    AnswerWith(resource, AudioKind::Await(content ? AudioKind::Decode(*content, resource->Name()) : nullptr));
}

void VersionHandler::GetAssetBundle(const Ref<VersionedAssetBundle>& resource) { Serve<BundleKind>(resource); }
void VersionHandler::DownloadAssetBundle(const Ref<VersionedAssetBundle>& resource) {
    Take<BundleKind>(&Store<BundleKind>::DownloadListed, resource);
}
void VersionHandler::DownloadAssetBundleFromDisk(const Ref<VersionedAssetBundle>& resource, bool fallbackToWeb) {
    Take<BundleKind>(&Store<BundleKind>::GetFromDisk, resource, FallbackTo(fallbackToWeb));
}

void VersionHandler::GetText(const std::string& name, VersionedText::Callback callback) {
    GetText(New<VersionedText>(name, App::State::Language(), std::move(callback)));
}
void VersionHandler::GetTexture(const std::string& name, VersionedTexture::Callback callback) {
    GetTexture(New<VersionedTexture>(name, App::State::Language(), std::move(callback)));
}
void VersionHandler::GetAudioClip(const std::string& audioName, VersionedAudioClip::Callback callback) {
    GetAudioClip(New<VersionedAudioClip>(audioName, App::State::Language(), std::move(callback)));
}
void VersionHandler::GetAssetBundle(const std::string& name, VersionedAssetBundle::Callback callback) {
    GetAssetBundle(New<VersionedAssetBundle>(name, std::move(callback)));
}

Promise<std::string> VersionedText::Get(const std::string& name) { return Store<TextKind>::Get(name, Purpose::Use); }
void VersionedText::Cache(const std::string& name) { Store<TextKind>::Get(name, Purpose::Cache); }

void VersionedText::GiveWay(const std::string& name, const std::string& text, const std::exception_ptr& failure) {
    Store<TextKind>::Forget([&](auto& order) { return order.name == name; });
    std::string file = VersionHandler::FileName(name);
    bool isCancelled = HandleAs<CancelledException>(failure, [](auto&) {});
    if (isCancelled || !VersionHandler::TakeBack(name, text)) std::rethrow_exception(failure);
    Console::Error(file + " can't be read, so the one before it is used: " + MessageOf(failure));
}

std::string VersionedText::Packaged(const std::string& name) {
    const std::string path = PackagedPath("Texts", name, {".xml", ".json"});
    VersionHandler::Tell("Loading resource " + name + " as text-asset from resources: " + path);
    return Resources::LoadText(path).value_or("");
}

Promise<Ref<Texture>> VersionedTexture::Get(const std::string& name) {
    return Store<TextureKind>::Get(name, Purpose::Use);
}
void VersionedTexture::Cache(const std::string& name) { Store<TextureKind>::Get(name, Purpose::Cache); }

Promise<Ref<Sprite>> VersionedSprite::Get(const std::string& name) {
    return VersionedTexture::Get(name).Then([](const Ref<Texture>& texture) { return New<Sprite>(texture); });
}

Promise<Ref<Sprite>> VersionedSprite::GetEventually(const std::string& name, double pause) {
    return Get(name)
        .Then([=, language = App::State::Language()](const Ref<Sprite>& sprite) {
            // A slow one must not come after that of the language which was chosen meanwhile.
            if (language == App::State::Language()) return Promise<Ref<Sprite>>::Resolved(sprite);
            return GetEventually(name, pause);
        })
        .Catch<MissingResourceException>([=](const MissingResourceException& missing) {
            if (!VersionHandler::MayExist(name)) throw missing;
            auto isWorthATry = [pause, since = Clock::RealTime(), wasAway = false]() mutable {
                bool isThere = ServiceMonitor::IsContentServiceAvailable() && VersionHandler::HasServerVersions();
                wasAway |= !isThere;
                return isThere && (wasAway || Clock::RealTime() - since > pause);
            };
            return Execute::Promise::OnCondition(isWorthATry).Then([=] { return GetEventually(name, 2 * pause); });
        });
}

Promise<Ref<AudioClip>> VersionedAudioClip::Get(const std::string& name) {
    return Store<AudioKind>::Get(name, Purpose::Use);
}
void VersionedAudioClip::Cache(const std::string& name) { Store<AudioKind>::Get(name, Purpose::Cache).MarkHandled(); }

Promise<Ref<AssetBundleProxy>> VersionedAssetBundle::Get(const std::string& name) {
    return Store<BundleKind>::Get(name, Purpose::Use);
}
void VersionedAssetBundle::Cache(const std::string& name) {
    Store<BundleKind>::Get(name, Purpose::Cache).MarkHandled();
}

}
