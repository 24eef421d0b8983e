#include "services/content/VersionedResources.h"

#include <filesystem>
#include <fstream>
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

/// A resource that somebody asked for. Who asks for the same one meanwhile gets the same promise.
template <class T>
struct Order : Shared {
    Order(std::string name, std::string language, Purpose purpose)
        : name(std::move(name)), language(std::move(language)), purpose(purpose) {}
    const std::string name, language;
    Purpose purpose;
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

void Tell(const std::string& line) {
    if (Allow(VersionHandler::GetDebugLevel(), DebugLevel::Verbose)) Console::Log(line);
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
    static bool IsPackagedOnly(std::string_view) { return false; }
    static void TellOfUnknown(const std::string&) {}
    static void TellOfFile(const std::string&) {}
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

    static void TellOfFile(const std::string& file) { Tell("Get texture from disk: " + file); }
    static Result Package(const Order<Result>& order) {
        const std::string path = PackagedPath("Images", order.name, {".png", ".jpg"});
        Tell("Loading texture from resources: " + path);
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

    static void TellOfFile(const std::string& file) { Tell("Get audioclip from disk: " + file); }
    static Result Package(const Order<Result>& order) {
        for (auto& folder : {"/" + order.language, "/" + App::Config::FallbackLanguage(), std::string()}) {
            const std::string path = PackagedPath("Sounds" + folder, order.name, {".mp3", ".ogg"});
            auto clip = Resources::Load<AudioClip>(path);
            Tell("Get audioclip from resources: " + path + " " + (clip ? clip->ToText() : ""));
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
    static constexpr bool HasLanguages = false;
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
        Tell("Writing asset bundle to disk: " + file);
        return AnyKind::Save(file, content, replaced);
    }
};

template <class Kind>
class Store {
    using T = typename Kind::Result;
    using OrderRef = Ref<Order<T>>;
    static constexpr bool isText = std::is_same_v<Kind, TextKind>, isTexture = std::is_same_v<Kind, TextureKind>;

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
            .Then([order] { return Bring(order); })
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

private:
    enum class Fallback { None, Web };

    static void Answer(const OrderRef& order, const T& found) {
        order->edition = VersionHandler::Edition();
        if (!isText || !order->isEarly || !IsThere(found)) std::erase(*open, order);
        if (IsThere(found) || order->isKept || order->isEmpty) return order->answer.Resolve(found);
        missing->insert(order->name);
        order->answer.Reject(MissingResourceException(order->name, order->problem));
    }

    static Promise<T> Bring(const OrderRef& order) {
        // Somebody may have been publishing when the app asked what there is.
        const bool isMissed = Kind::IsVital && VersionHandler::HasServerVersions() && missing->contains(order->name) &&
                              !VersionHandler::ServerVersions().Find(order->name, order->language, Kind::Target);
        return (isMissed ? VersionHandler::Refresh(VersionHandler::Manifest::Incomplete) : Promise<>::Resolved())
            .Then([order] { return BringListed(order); });
    }

    static Promise<T> BringListed(const OrderRef& order) {
        if (isText && App::Config::GetContentSource() == ContentSource::StreamingAssets)
            Console::Log("Loading " + order->name + " from streaming assets");
        auto* found = VersionHandler::ServerVersions().Find(order->name, order->language, Kind::Target);
        if (!found) {
            Kind::TellOfUnknown(order->name);
            T loaded = FindLoaded(*order);
            return IsThere(loaded) ? Promise<T>::Resolved(loaded) : ReadLater(order, Fallback::None);
        }
        ResourceVersion version = *found;
        if (Kind::IsPackagedOnly(version.path)) return Promise<T>::Resolved(Kind::Package(*order));
        const bool isNew = VersionHandler::ShouldDownload(version);
        if (!isNew && order->purpose == Purpose::Cache && FindFile(*order)) {
            order->isKept = true;
            return Promise<T>::Resolved(T());
        }
        if (T loaded = FindLoaded(*order); IsThere(loaded)) return Promise<T>::Resolved(loaded);
        if (isNew) return Download(order, version);
        return ReadLater(order, Fallback::Web).Then([order, version](const T& read) {
            if (IsThere(read) || order->isEmpty || (isTexture && App::State::IsOffline()))
                return Promise<T>::Resolved(read);
            if (isText && Allow(VersionHandler::GetDebugLevel(), DebugLevel::Warning))
                Console::Warning("Resource " + order->name + " not embedded, attempting to download.");
            return Download(order, version);
        });
    }

    static T FindLoaded(const Order<T>& order) {
        if constexpr (requires { Kind::FindLoaded(order.name); }) return Kind::FindLoaded(order.name);
        else return {};
    }

    /// Many pictures at once would hold the frame up.
    static Promise<T> ReadLater(const OrderRef& order, Fallback fallback) {
        return WorkBatcher::Enqueue([order, fallback] { return Read(*order, fallback); })
            .Then([order, fallback](const T& read) {
                return Await(read).Then([order, fallback, read](const T& found) {
                    return IsThere(read) && !IsThere(found) ? ReadPackaged(*order, fallback) : found;
                });
            });
    }

    static Promise<T> Await(const T& found) {
        if constexpr (requires { Kind::Await(found); }) return Kind::Await(found);
        else return Promise<T>::Resolved(found);
    }

    static std::optional<std::string> FindFile(const Order<T>& order) {
        return VersionHandler::FindFile(order.name, order.language, Kind::Target);
    }

    static T Read(Order<T>& order, Fallback fallback) {
        if (App::Config::GetContentSource() == ContentSource::StreamingAssets) return ReadBrought(order);
        if (auto file = FindFile(order); file && !Kind::IsPackagedOnly(*file)) {
            Kind::TellOfFile(*file);
            if (T found = ReadFile(order); IsThere(found) || order.isEmpty) return found;
        }
        Kind::TellOfFailure(order.name);
        return ReadPackaged(order, fallback);
    }

    static T ReadFile(Order<T>& order) {
        auto content = VersionHandler::ReadFile(order.name, order.language, Kind::Target);
        order.isEmpty = isText && content && content->empty();
        return content ? Reopen(*content, order.name) : T();
    }

    /// The app brings its files along, and takes them as others take those of the server.
    static T ReadBrought(Order<T>& order) {
        auto* version = VersionHandler::GetLocalResourceVersion(order.name, order.language, Kind::Target);
        if (!version) return {};
        if (Kind::IsPackagedOnly(version->path)) return Kind::Package(order);
        const std::string file = VersionHandler::GetDownloadUrl(*version);
        Tell(std::string(Kind::DownloadLine) + file);
        T found = ReadFile(order);
        if (isTexture) Tell("Texture downloaded: " + order.name);
        if (Kind::TellsWhyItFailed && !IsThere(found)) Console::Error(file + " can't be read.");
        return found;
    }

    static T ReadPackaged(Order<T>& order, Fallback fallback) {
        T found = Kind::Package(order);
        if constexpr (isText)
            if (IsThere(found) && App::Config::GetContentSource() == ContentSource::Server) {
                order.isEarly = false;
                Tell("Got text from resources: " + order.name +
                     "(fallbackToWeb: " + (fallback == Fallback::Web ? "True" : "False") + ")\n" + found);
            }
        return found;
    }

    /// What was good when it came.
    static T Reopen(const std::string& file, const std::string& name) {
        if constexpr (requires { Kind::DecodeLater(file, name); }) return Kind::DecodeLater(file, name);
        else return Kind::Decode(file, name);
    }

    static Promise<Ref<HttpRequest>> Request(const OrderRef& order, const ResourceVersion& version) {
        auto request = order->request = VersionHandler::CreateRequest(version);
        request->SetInBackground(order->purpose == Purpose::Cache);
        Tell(std::string(Kind::DownloadLine) + request->Url());
        return VersionHandler::Download(request);
    }

    /// Where something else comes than was announced, it is asked for once more: the page of a proxy or half a file
    /// rarely come twice, but what was published since does.
    static Promise<Ref<HttpRequest>> Fetch(const OrderRef& order, const ResourceVersion& version) {
        return Request(order, version).Then([order, version](const Ref<HttpRequest>& first) {
            if (IsAsAnnounced(version, first->Body())) return Promise<Ref<HttpRequest>>::Resolved(first);
            return Request(order, version).Then([first, version](const Ref<HttpRequest>& second) {
                if (IsAsAnnounced(version, second->Body()) || second->Body() == first->Body()) return second;
                throw InvalidResourceException(second->Url() + " is something else each time");
            });
        });
    }

    static bool IsAsAnnounced(const ResourceVersion& version, const std::string& body) {
        return version.size <= 0 || version.size == std::ssize(body);
    }

    /// Half a style sheet is one, too, and so is the excuse of a server: a text that isn't as announced is fetched
    /// again at the next start, and so is an empty one.
    static ResourceVersion AsItCame(ResourceVersion version, const std::string& body) {
        if (isText && (body.empty() || !IsAsAnnounced(version, body)))
            version.versionNumber = ResourceVersion::NoVersion;
        return version;
    }

    static Promise<T> Download(const OrderRef& order, const ResourceVersion& version) {
        return Fetch(order, version)
            .Finally([order] {
                if (isTexture) Tell("Texture downloaded: " + order->name);
            })
            .Then([order, version](const Ref<HttpRequest>& request) {
                order->request = nullptr;
                const bool isForUse = isText || order->purpose == Purpose::Use;
                const bool isPage = HttpRequestHelper::IsWebPage(request->Body()) && !version.path.ends_with(".html");
                auto decoded =
                    isForUse && !isPage ? Await(Kind::Decode(request->Body(), order->name)) : Promise<T>::Resolved(T());
                return decoded.Then([order, version, request, isForUse, isPage](const T& found) {
                    // Only what can be used takes the place of what was there.
                    auto& body = request->Body();
                    order->isEmpty = isText && body.empty();
                    const bool isEmptied = order->isEmpty && IsAsAnnounced(version, body);
                    if (isPage || !(isForUse ? IsThere(found) || isEmptied : Kind::IsWhole(body)))
                        throw InvalidResourceException(request->Url() + " can't be used");
                    const ResourceVersion kept = VersionHandler::WithOwnPlace(AsItCame(version, body));
                    auto file = VersionHandler::CacheFile(kept);
                    if (file && Kind::Save(*file, body, VersionHandler::CounterpartFile(kept)))
                        VersionHandler::UpdateLocalVersion(kept, body);
                    order->isKept = !isForUse;
                    return found;
                });
            })
            .Catch([order, version](const std::exception_ptr& failure) {
                order->request = nullptr;
                order->problem = failure;
                const Ref<HttpRequest> request = RequestOf(failure);
                if (!request) Console::Error(MessageOf(failure));
                else if (Kind::TellsWhyItFailed) Console::Error(request->Error());
                return FindOther(order, version, request);
            });
    }

    /// None when the answer came, but can't be used.
    static Ref<HttpRequest> RequestOf(const std::exception_ptr& failure) {
        Ref<HttpRequest> request;
        HandleAs<EngineWebException>(failure, [&](auto& web) { request = web.Request(); });
        return request;
    }

    static Promise<T> FindOther(const OrderRef& order, const ResourceVersion& failed, const Ref<HttpRequest>& request) {
        // Authors may have moved the file since the app has asked what there is.
        const bool isMoved = request && request->IsHttpError() && Settings::Get<DeveloperSettings>().bringNewContent;
        return (isMoved ? VersionHandler::FetchServerVersions() : Promise<>::Resolved()).Then([order, failed, request] {
            auto* found = VersionHandler::ServerVersions().Find(order->name, order->language, Kind::Target);
            if (found && (found->path != failed.path || found->versionNumber != failed.versionNumber))
                return Download(order, ResourceVersion(*found));
            if (order->purpose == Purpose::Cache) return Promise<T>::Resolved(T());
            return ReadLater(order, Fallback::None).Then([order, failed, request](const T& older) {
                constexpr int patience = 2;
                const bool wasCut =
                    request && request->IsNetworkError() && !WebRequestPromiseExtensions::IsTimedOut(*request);
                if (IsThere(older) || !Kind::IsVital || !wasCut || order->cuts++ == patience)
                    return Promise<T>::Resolved(older);
                return Execute::Promise::OnCondition([end = Clock::RealTime() + 1] { return Clock::RealTime() > end; })
                    .Then([order, failed] { return Download(order, failed); });
            });
        });
    }

    static inline PerRun<std::vector<OrderRef>> open;
    static inline PerRun<std::set<std::string>> missing; ///< could not be had when somebody asked before
};

PerRun<std::map<std::string, Promise<>>> videoDownloads; ///< by their files

Promise<> DownloadVideo(const ResourceVersion& version) {
    auto file = VersionHandler::CacheFile(version);
    if (!file) return Promise<>::Rejected(MissingResourceException(version.name));
    if (auto running = videoDownloads->find(*file); running != videoDownloads->end()) return running->second;
    auto request = VersionHandler::CreateRequest(version);
    std::string fetched = *file + ".fetched";
    request->SetFile(fetched);
    return (*videoDownloads)[*file] = VersionHandler::Download(request)
                                          .Then([version, file, fetched, request] {
                                              std::string start(1024, '\0');
                                              std::ifstream(fetched).read(start.data(), std::ssize(start));
                                              std::error_code isMissing;
                                              auto size = std::filesystem::file_size(fetched, isMissing);
                                              if (HttpRequestHelper::IsWebPage(start) || isMissing ||
                                                  static_cast<int64_t>(size) < version.size) {
                                                  Files::Delete(fetched);
                                                  throw InvalidResourceException(request->Url() + " is no video");
                                              }
                                              if (!Files::Replace(*file, fetched, Survives::Kills))
                                                  throw InvalidResourceException("There is no room for " + *file);
                                              VersionHandler::UpdateLocalVersion(version);
                                              Console::Log("Updated local version of video: " + *file);
                                          })
                                          .Finally([file] { videoDownloads->erase(*file); });
}

std::string LocateVideo(const std::string& name, const std::string& language) {
    if (App::Config::GetContentSource() == ContentSource::StreamingAssets) {
        auto* brought = VersionHandler::GetLocalResourceVersion(name, language);
        return brought ? VersionHandler::GetDownloadUrl(*brought) : throw MissingResourceException(name);
    }
    auto* version = VersionHandler::ServerVersions().Find(name, language);
    if (!version || !VersionHandler::ShouldDownload(*version)) {
        if (auto file = VersionHandler::FindFile(name, language)) return *file;
        ResourceVersion listed;
        listed.path = VersionHandler::FileName(name);
        std::error_code isMissing;
        if (std::filesystem::file_size(VersionHandler::CacheFile(listed).value_or(""), isMissing) == 0 && !isMissing)
            Console::Warning("File existed, but it seems to be empty. I will have to download from the web.");
    }
    if (!version) throw MissingResourceException(name);
    // It is played from the server while it comes.
    DownloadVideo(*version).Catch([name](const std::exception_ptr& failure) {
        Console::Warning("The video " + name + " isn't kept on the device: " + MessageOf(failure));
    });
    return VersionHandler::GetDownloadUrl(*version);
}

Promise<std::string> FindVideo(const std::string& name, const std::string& language) {
    return VersionHandler::VersionsLoaded(VersionHandler::Kind::Video).Then([=] {
        return LocateVideo(name, language);
    });
}

/// Before it is answered, it tells which version that will be.
void TakeVersion(VersionHandler::Kind kind, const Ref<VersionedResource<>>& resource) {
    VersionHandler::VersionsLoaded(kind).Then([resource] {
        if (auto* version = VersionHandler::GetServerResourceVersion(*resource)) return resource->SetVersion(*version);
        if (App::Config::GetContentSource() != ContentSource::StreamingAssets) return;
        if (auto* brought = VersionHandler::GetLocalResourceVersion(*resource)) resource->SetVersionPath(brought->path);
    });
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

template <class Kind, class Handle>
void Serve(const Ref<Handle>& resource) {
    const Purpose purpose = resource->IsPending() ? Purpose::Use : Purpose::Cache;
    const std::string wantedLanguage = resource->Language();
    TakeVersion(Kind::Turn, resource);
    AnswerWith(resource, Store<Kind>::Get(resource->Name(), purpose, wantedLanguage));
}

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
void VersionHandler::GetTexture(const Ref<VersionedTexture>& resource) { Serve<TextureKind>(resource); }
void VersionHandler::GetAudioClip(const Ref<VersionedAudioClip>& resource) { Serve<AudioKind>(resource); }
void VersionHandler::GetAssetBundle(const Ref<VersionedAssetBundle>& resource) { Serve<BundleKind>(resource); }
void VersionHandler::GetVideo(const Ref<VersionedVideo>& resource) {
    const std::string wantedLanguage = resource->Language();
    TakeVersion(Kind::Video, resource);
    AnswerWith(resource, FindVideo(resource->Name(), wantedLanguage));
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
void VersionHandler::GetVideo(const std::string& name, VersionedVideo::Callback callback) {
    GetVideo(New<VersionedVideo>(name, App::State::Language(), std::move(callback)));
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
    Tell("Loading resource " + name + " as text-asset from resources: " + path);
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

Promise<std::string> VersionedVideo::Get(const std::string& name) { return FindVideo(name, App::State::Language()); }

Promise<> VersionedVideo::Cache(const std::string& name) {
    return VersionHandler::CacheVideo(name, App::State::Language());
}

bool VersionedVideo::IsCached(const std::string& name,
                              const std::function<void(const std::string&, bool)>& onComplete) {
    return VersionHandler::IsVideoCached(name, App::State::Language(), onComplete);
}

static MissingResourceException NoSuchVideo() {
    return MissingResourceException("No server resource for: Core.Utilities.VersionedVideo");
}

Promise<> VersionHandler::DownloadVideo(const Ref<VersionedVideo>& resource) {
    if (App::Config::GetContentSource() != ContentSource::Server) {
        resource->SetResource(GetDownloadUrl(*resource)); // it lies there already
        return Promise<>::Resolved();
    }
    auto* version = GetServerResourceVersion(*resource);
    if (!version) {
        resource->SetResource("");
        return Promise<>::Rejected(NoSuchVideo());
    }
    Promise<> download = merivo::DownloadVideo(*version);
    resource->SetVersion(*version);
    resource->SetResource(GetDownloadUrl(*version));
    return download;
}

Promise<> VersionHandler::CacheVideo(const std::string& name, const std::string& language) {
    auto* version = ServerVersions().Find(name, language);
    if (!version) return Promise<>::Rejected(NoSuchVideo());
    if (!ShouldDownload(*version) && FindFile(name, language))
        return Promise<>::Rejected(InvalidResourceException("This resource is not a downloaded resource"));
    return merivo::DownloadVideo(*version);
}

bool VersionHandler::IsVideoCached(const std::string& name, const std::string& language,
                                   const std::function<void(const std::string&, bool)>& onComplete) {
    auto* version = ServerVersions().Find(name, language);
    const std::string file = version ? CacheFile(*version).value_or("") : GetLocalDataPath("");
    Tell("Checking cache for Video: " + file);
    const bool isCached = version && Files::Exists(file);
    Tell(isCached ? "Cache found" : "No cache found");
    if (onComplete) onComplete(file, isCached);
    return isCached;
}

}
