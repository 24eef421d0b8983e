#pragma once

#include <set>

#include "engine/records/Scalars.h"
#include "engine/time/Clock.h"
#include "foundation/execution/WorkBatcher.h"
#include "foundation/networking/EngineWebException.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/config/DeveloperSettings.h"
#include "services/content/Kinds.h"

namespace merivo::content {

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
        if (Has(*order, found) || order->isKept) {
            missed->erase(order->name);
            return order->answer.Resolve(found);
        }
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
    /// rarely come twice, but what was published since does.
    static Promise<Ref<HttpRequest>> Fetch(const OrderRef& order, const ResourceVersion& version) {
        return Request(order, version)
            .Then([order, version](const Ref<HttpRequest>& first) {
                const bool isRight = IsAsAnnounced(version, first->Body());
                return isRight ? Promise<Ref<HttpRequest>>::Resolved(first) : FetchAgain(order, version, first);
            })
            .Finally([order] {
                order->request = nullptr;
                Kind::TellOfDownload(order->name);
            });
    }

    /// Some servers add the time of day to each text, and its reader finds out whether it is good. Half a sound can be
    /// played, and would be kept.
    static Promise<Ref<HttpRequest>> FetchAgain(const OrderRef& order, const ResourceVersion& version,
                                                const Ref<HttpRequest>& first) {
        return Request(order, version).Then([first, version](const Ref<HttpRequest>& second) {
            if (isText || IsAsAnnounced(version, second->Body()) || second->Body() == first->Body()) return second;
            throw InvalidResourceException(second->Url() + " is something else each time");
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

using TextStore = Store<TextKind>;
using TextureStore = Store<TextureKind>;
using AudioStore = Store<AudioKind>;
using BundleStore = Store<BundleKind>;

}
